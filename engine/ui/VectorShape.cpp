/*
 * Turns shapes made of paths, circles and boxes into an image with smooth edges. For each shape,
 * Paint() has Trace() collect contours in an OutlineBuilder, which scales to pixels and turns the
 * y axis round. Fill() then colours the inside, and Stroke() has FreeType widen the contours and
 * passes the result to Fill() as well. Shapes blend over what is already there, so their order
 * counts. SpreadColors() comes last because it needs the final alpha. A path that Fault() reports
 * makes Paint() throw.
 */
#include "engine/ui/VectorShape.h"

#include <ft2build.h>
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <memory>
#include <span>
#include <stdexcept>

#include "base/Text.h"
#include "engine/ui/FontLibrary.h"

namespace Pendra::Engine {
namespace {

// Collects curves in the form that the rasteriser and the stroker read: 26.6 fixed point, y up.
class OutlineBuilder {
public:
    OutlineBuilder(float scale, float height) : scale(scale), height(height) {}

    void MoveTo(float2 point) {
        Close();
        start = points.size();
        Add(point, FT_CURVE_TAG_ON);
    }
    void LineTo(float2 point) { Add(point, FT_CURVE_TAG_ON); }
    void QuadraticTo(float2 control, float2 point) {
        Add(control, FT_CURVE_TAG_CONIC);
        Add(point, FT_CURVE_TAG_ON);
    }
    void CubicTo(float2 first, float2 second, float2 point) {
        Add(first, FT_CURVE_TAG_CUBIC);
        Add(second, FT_CURVE_TAG_CUBIC);
        Add(point, FT_CURVE_TAG_ON);
    }
    // Notes the index of the contour's last point, which is how FT_Outline tells contours apart.
    // closed grows in step with contours, since Stroke() looks it up by the same index. A call
    // without new points changes nothing, so the one that follows a Z adds no second contour.
    void Close(bool isClosed = false) {
        if (points.size() > start) {
            contours.push_back(static_cast<short>(points.size() - 1));
            closed.push_back(isClosed);
            start = points.size();
        }
    }
    void Ellipse(float2 middle, float radius) {
        const float c = radius * 0.5522848f;
        MoveTo(middle + float2{radius, 0});
        CubicTo(middle + float2{radius, c}, middle + float2{c, radius}, middle + float2{0, radius});
        CubicTo(middle + float2{-c, radius}, middle + float2{-radius, c}, middle + float2{-radius, 0});
        CubicTo(middle + float2{-radius, -c}, middle + float2{-c, -radius}, middle + float2{0, -radius});
        CubicTo(middle + float2{c, -radius}, middle + float2{radius, -c}, middle + float2{radius, 0});
        Close(true);
    }
    void Box(float2 min, float2 size, float radius) {
        // The radius is held to half the shorter side: a box of 56 by 40 with radius 30 gets r =
        // 20. k counts from the box's corner, while c in Ellipse() counts from the arc's end, so
        // the two factors add up to 1.
        const float r = std::min({radius, size.x / 2, size.y / 2}), k = r * 0.4477152f;
        const float2 max = min + size;
        MoveTo({min.x + r, min.y});
        LineTo({max.x - r, min.y});
        CubicTo({max.x - k, min.y}, {max.x, min.y + k}, {max.x, min.y + r});
        LineTo({max.x, max.y - r});
        CubicTo({max.x, max.y - k}, {max.x - k, max.y}, {max.x - r, max.y});
        LineTo({min.x + r, max.y});
        CubicTo({min.x + k, max.y}, {min.x, max.y - k}, {min.x, max.y - r});
        LineTo({min.x, min.y + r});
        CubicTo({min.x, min.y + k}, {min.x + k, min.y}, {min.x + r, min.y});
        Close(true);
    }

    // Lends the vectors' memory without a copy, so the result holds until the next point or
    // contour is added.
    FT_Outline Outline() {
        return {static_cast<short>(contours.size()),
                static_cast<short>(points.size()),
                points.data(),
                tags.data(),
                contours.data(),
                FT_OUTLINE_NONE};
    }
    const std::vector<bool>& Closed() const { return closed; }

private:
    // The sheet's y points down and FreeType's up, hence height - y. With scale 2 and height 64,
    // the point (8, 8) becomes (1024, 7168), which is 16 pixels from the left and 112 from below.
    void Add(float2 point, char tag) {
        points.push_back({std::lround(point.x * scale * 64), std::lround((height - point.y) * scale * 64)});
        tags.push_back(tag);
    }

    float scale, height;
    std::vector<FT_Vector> points;
    std::vector<char> tags;
    std::vector<short> contours;
    std::vector<bool> closed;
    std::size_t start = 0;
};

// Reads the commands of a path; throws std::invalid_argument.
class PathReader {
public:
    PathReader(std::string_view text, OutlineBuilder& out) : text(text), out(out) {}

    void Read() {
        while (SkipBlanks(), !text.empty()) {
            const char next = text.front();
            // Numbers without a letter repeat the last command. After Z they are refused: Z reads
            // none, so the loop would go on forever at the same place.
            if (std::strchr("MmLlHhVvCcSsQqTtZz", next)) {
                command = next;
                text.remove_prefix(1);
            } else if (!command || command == 'Z' || command == 'z') {
                Fail();
            }
            Run();
        }
        out.Close();
    }

private:
    [[noreturn]] void Fail() const {
        throw std::invalid_argument("the path can't be read from " + Quoted(text.substr(0, 12)));
    }

    void SkipBlanks() {
        while (!text.empty() && (text.front() == ' ' || text.front() == ',' || text.front() == '\n')) {
            text.remove_prefix(1);
        }
    }
    // from_chars stops where the number ends, so "1-1" gives 1 and then -1 without a blank. It
    // also accepts "nan" and "inf", hence the check for a finite value. The text moves on after
    // the checks, so Fail() quotes the number that was refused.
    float Number() {
        SkipBlanks();
        float value = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
        if (error != std::errc() || !std::isfinite(value) || std::abs(value) > 10000) Fail();
        text.remove_prefix(static_cast<std::size_t>(end - text.data()));
        return value;
    }
    // Relative points count from here, which Run() moves after reading a whole curve. The control
    // points and the end of a c therefore all count from the curve's start.
    float2 Point() {
        const float x = Number(), y = Number();
        return isRelative ? here + float2{x, y} : float2{x, y};
    }

    void Run() {
        isRelative = command >= 'a';
        const char kind = isRelative ? static_cast<char>(command - 'a' + 'A') : command;
        float2 control = here;  // as if the last curve ended straight
        switch (kind) {
            case 'M':
                out.MoveTo(here = start = Point());
                command = isRelative ? 'l' : 'L';  // further points are joined by lines
                break;
            case 'L':
                out.LineTo(here = Point());
                break;
            case 'H':
                here.x = Number() + (isRelative ? here.x : 0);
                out.LineTo(here);
                break;
            case 'V':
                here.y = Number() + (isRelative ? here.y : 0);
                out.LineTo(here);
                break;
            case 'C':
            case 'S': {
                // S mirrors the last control point about the current point, so that the curve goes
                // on without a kink: at (9, 7) with the last control point at (8, 6), first
                // becomes (10, 8).
                const float2 first = kind == 'C' ? Point() : here * 2 - lastControl;
                control = Point();
                const float2 end = Point();
                out.CubicTo(first, control, end);
                here = end;
                break;
            }
            case 'Q':
            case 'T': {
                control = kind == 'Q' ? Point() : here * 2 - lastControl;
                const float2 end = Point();
                out.QuadraticTo(control, end);
                here = end;
                break;
            }
            default:
                out.Close(true);
                here = start;
                break;
        }
        const bool isCurve = kind == 'C' || kind == 'S' || kind == 'Q' || kind == 'T';
        // After a command that draws no curve this is the current point, and mirroring it in S or
        // T yields the same point again.
        lastControl = isCurve ? control : here;
    }

    std::string_view text;
    OutlineBuilder& out;
    char command = 0;
    bool isRelative = false;
    float2 here{}, start{}, lastControl{};
};

void Trace(const VectorShape& shape, OutlineBuilder& out) {
    if (!shape.path.empty()) PathReader(shape.path, out).Read();
    if (shape.circle) out.Ellipse({(*shape.circle)[0], (*shape.circle)[1]}, (*shape.circle)[2]);
    if (shape.box) out.Box({(*shape.box)[0], (*shape.box)[1]}, {(*shape.box)[2], (*shape.box)[3]}, (*shape.box)[4]);
}

// Lays a colour, from top to bottom another, over everything inside the outline.
void Fill(Image& image, FT_Outline outline, Color top, Color bottom) {
    // The callback below is a plain function pointer and can't capture, so this reaches it through
    // user. It may live on the stack because rendering ends before Fill() returns.
    struct Target {
        Image* image;
        Color top, bottom;
        float low, high;
    };
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    Target target{&image, top, bottom, static_cast<float>(box.yMin) / 64, static_cast<float>(box.yMax) / 64};

    FT_Raster_Params parameters{};
    // DIRECT hands spans to the callback instead of writing a bitmap. CLIP keeps them inside the
    // image; without it, a shape that sticks out of the sheet would make At() be called with
    // places outside.
    parameters.flags = FT_RASTER_FLAG_AA | FT_RASTER_FLAG_DIRECT | FT_RASTER_FLAG_CLIP;
    parameters.clip_box = {0, 0, static_cast<FT_Pos>(image.size.x), static_cast<FT_Pos>(image.size.y)};
    parameters.user = &target;
    parameters.gray_spans = [](int y, int count, const FT_Span* spans, void* user) {
        const Target& to = *static_cast<Target*>(user);
        // The lower limit keeps a flat outline from dividing by zero. The colour is taken at the
        // row's middle: with low 0 and high 4, row 0 gets 0.5 / 4 = 0.125 of the top colour.
        const float height = std::max(to.high - to.low, 1e-3f);
        const Color color =
            Lerp(to.bottom, to.top, std::clamp((static_cast<float>(y) + 0.5f - to.low) / height, 0.0f, 1.0f));
        for (const FT_Span& span : std::span(spans, static_cast<std::size_t>(count))) {
            const float share = color.a * static_cast<float>(span.coverage) / 255;
            for (int x = span.x; x < span.x + span.len; ++x) {
                Color32& pixel = to.image->At(static_cast<std::uint32_t>(x), static_cast<std::uint32_t>(y));
                const Color below = pixel;
                // Colours aren't premultiplied, so the new one weighs share / alpha. A share of
                // 0.5 over an opaque pixel gives an even mix; over a clear one it gives alpha 0.5
                // and the pure new colour, without the white of the empty image.
                const float alpha = share + below.a * (1 - share);
                Color mixed = alpha > 0 ? Lerp(below, color, share / alpha) : color;
                mixed.a = alpha;
                pixel = mixed;
            }
        }
    };
    FT_Outline_Render(FontLibrary(), &outline, &parameters);
}

void Stroke(Image& image, const OutlineBuilder& shape, FT_Outline outline, float width, Color color) {
    FT_Stroker made = nullptr;
    if (FT_Stroker_New(FontLibrary(), &made) != 0) throw std::runtime_error("No memory for a stroke");
    const std::unique_ptr<FT_StrokerRec_, void (*)(FT_Stroker)> stroker(made, FT_Stroker_Done);
    FT_Stroker_Set(made, std::lround(width * 32), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);

    // Each contour by itself, because open and closed ones end differently; painted together, because they may overlap.
    std::vector<FT_Vector> points;
    std::vector<char> tags;
    std::vector<short> contours;
    short first = 0;
    for (int i = 0; i < outline.n_contours; ++i) {
        // Indices start at 0 again within the single contour. If contours end at 3 and 7, the
        // second has first = 4 and last = 3. contour points to last, which must therefore live
        // until the parsing is done.
        short last = static_cast<short>(outline.contours[i] - first);
        FT_Outline contour{
            1, static_cast<short>(last + 1), outline.points + first, outline.tags + first, &last, FT_OUTLINE_NONE};
        first = static_cast<short>(outline.contours[i] + 1);
        FT_Stroker_ParseOutline(made, &contour, !shape.Closed()[static_cast<std::size_t>(i)]);

        FT_UInt pointCount = 0, contourCount = 0;
        FT_Stroker_GetCounts(made, &pointCount, &contourCount);
        const std::size_t pointsBefore = points.size(), contoursBefore = contours.size();
        points.resize(pointsBefore + pointCount);
        tags.resize(pointsBefore + pointCount);
        contours.resize(contoursBefore + contourCount);
        // Made after the resizing, which may move the vectors' memory. Export appends behind the
        // counts given here, so they are 0 for the new room.
        FT_Outline stroked{0,
                           0,
                           points.data() + pointsBefore,
                           tags.data() + pointsBefore,
                           contours.data() + contoursBefore,
                           FT_OUTLINE_NONE};
        FT_Stroker_Export(made, &stroked);
        // The exported ends count from the start of stroked: with 20 points before it, an end at 9
        // becomes 29 in the joined outline.
        for (std::size_t j = contoursBefore; j < contours.size(); ++j) {
            contours[j] = static_cast<short>(contours[j] + static_cast<short>(pointsBefore));
        }
    }
    if (points.empty()) return;
    Fill(image,
         {static_cast<short>(contours.size()), static_cast<short>(points.size()), points.data(), tags.data(),
          contours.data(), FT_OUTLINE_NONE},
         color, color);
}

// A clear pixel takes its neighbours' colour, so that smooth sampling mixes no other one into the edge.
void SpreadColors(Image& image) {
    const Image before = image;
    const int width = static_cast<int>(image.size.x), height = static_cast<int>(image.size.y);
    const auto at = [&](int x, int y) {
        return before.At(static_cast<std::uint32_t>(x), static_cast<std::uint32_t>(y));
    };
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (at(x, y).a != 0) continue;
            Color sum{0, 0, 0, 0};
            for (int j = std::max(y - 1, 0); j <= std::min(y + 1, height - 1); ++j) {
                for (int i = std::max(x - 1, 0); i <= std::min(x + 1, width - 1); ++i) {
                    const Color near = at(i, j);
                    // Weighted by alpha, so clear neighbours count for nothing: an opaque red and
                    // a half-clear blue one give two thirds red and one third blue.
                    sum = {sum.r + near.r * near.a, sum.g + near.g * near.a, sum.b + near.b * near.a, sum.a + near.a};
                }
            }
            if (sum.a > 0) {
                image.At(static_cast<std::uint32_t>(x), static_cast<std::uint32_t>(y)) =
                    Color{sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, 0};
            }
        }
    }
}

}  // namespace

std::string VectorShape::Fault() const {
    OutlineBuilder out(1, 0);
    try {
        PathReader(path, out).Read();
    } catch (const std::invalid_argument& fault) {
        return fault.what();
    }
    return {};
}

Image Paint(const std::vector<VectorShape>& shapes, float2 sheet, float scale) {
    // Rounds up to whole pixels and at least one: a length of 33 at scale 0.5 gives 17.
    const auto pixels = [&](float length) {
        return static_cast<std::uint32_t>(std::max(1.0f, std::ceil(length * scale)));
    };
    Image image({pixels(sheet.x), pixels(sheet.y)}, {255, 255, 255, 0});
    for (const VectorShape& shape : shapes) {
        // The height comes from the rounded image, so that y = 0 meets its upper edge. At scale
        // 0.5, 17 pixels make 34 units for a sheet of 33, and the spare unit lies at the bottom.
        OutlineBuilder builder(scale, static_cast<float>(image.size.y) / scale);
        Trace(shape, builder);
        if (shape.fill.a > 0) Fill(image, builder.Outline(), shape.fill, shape.bottomFill.value_or(shape.fill));
        if (shape.stroke.a > 0) Stroke(image, builder, builder.Outline(), shape.width * scale, shape.stroke);
    }
    SpreadColors(image);
    return image;
}

}  // namespace Pendra::Engine
