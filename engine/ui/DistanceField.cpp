/*
 * Computes a letter's distance field from its outline. MeasureDistances lays a sheet of pixels
 * around the outline with a margin of the reach, then asks two questions of each pixel: how far
 * the outline is, from straight segments, and whether the pixel lies inside, from the text
 * library's own coverage. Distance and side together become the alpha. Both answers use the same
 * sheet, with the lowest row first, so that equal indexes mean equal pixels.
 */
#include "engine/ui/DistanceField.h"

#include <ft2build.h>
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "engine/Segment.h"
#include "engine/ui/FontLibrary.h"

namespace Pendra::Engine {
namespace {

struct Segment {
    float2 from, to;
};

// Curves become a few straight lines, which at this size nobody can tell from them.
class Flattener {
public:
    // Fills the segments while constructing. FreeType calls back for each piece and closes every
    // contour with a line to its start; each callback returns 0, as any other value would stop the
    // walk.
    explicit Flattener(FT_Outline& outline) {
        FT_Outline_Funcs calls{};
        calls.move_to = [](const FT_Vector* to, void* user) { return Self(user).here = Pixels(*to), 0; };
        calls.line_to = [](const FT_Vector* to, void* user) { return Self(user).LineTo(Pixels(*to)), 0; };
        calls.conic_to = [](const FT_Vector* control, const FT_Vector* to, void* user) {
            // The start is copied, because LineTo moves it along while the curve is still being
            // sampled.
            const float2 from = Self(user).here, middle = Pixels(*control), end = Pixels(*to);
            Self(user).CurveTo([&](float t) { return Lerp(Lerp(from, middle, t), Lerp(middle, end, t), t); });
            return 0;
        };
        calls.cubic_to = [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* user) {
            const float2 a = Self(user).here, b = Pixels(*first), c = Pixels(*second), d = Pixels(*to);
            Self(user).CurveTo([&](float t) {
                const float2 ab = Lerp(a, b, t), bc = Lerp(b, c, t), cd = Lerp(c, d, t);
                return Lerp(Lerp(ab, bc, t), Lerp(bc, cd, t), t);
            });
            return 0;
        };
        FT_Outline_Decompose(&outline, &calls, this);
    }

    std::vector<Segment> segments;

private:
    static Flattener& Self(void* user) { return *static_cast<Flattener*>(user); }
    // FreeType counts in 64ths, so 96 becomes 1.5 pixels.
    static float2 Pixels(const FT_Vector& v) { return float2{static_cast<float>(v.x), static_cast<float>(v.y)} / 64; }

    void LineTo(float2 to) {
        if (to != here) segments.push_back({here, to});
        here = to;
    }
    template <class Curve>
    void CurveTo(Curve curve) {
        constexpr int steps = 8;
        for (int i = 1; i <= steps; ++i) LineTo(curve(static_cast<float>(i) / steps));
    }

    float2 here{};
};

float SquaredDistance(float2 point, const Segment& segment) {
    return LengthSquared(point - Lerp(segment.from, segment.to, NearestShare(point, segment.from, segment.to)));
}

// The pixels of a field, counted from the letter's origin.
struct Sheet {
    int left, bottom, width, height;
};

// The first and the last of a row of pixels that lie within reach of a line, which goes so far along the row.
std::pair<int, int> Reached(float from, float to, int reach, int start, int count) {
    // Both ends are inclusive and counted from the sheet's start. From 2.3 to 5.1 with reach 4,
    // start -4 and count 20 gives 2 - 4 + 4 = 2 and 6 + 4 + 4 = 14.
    return {std::max(static_cast<int>(std::floor(std::min(from, to))) - reach - start, 0),
            std::min(static_cast<int>(std::ceil(std::max(from, to))) + reach - start, count - 1)};
}

// From the middle of each pixel to the outline, squared; at most the reach.
std::vector<float> SquaredDistances(FT_Outline& outline, const Sheet& sheet, int reach) {
    // Starting at the squared reach caps the result, so each segment needs to visit only the
    // pixels near it. Roots are left to MeasureDistances, one for each pixel.
    std::vector<float> squares(static_cast<std::size_t>(sheet.width * sheet.height), static_cast<float>(reach * reach));
    // The loop binds to a member of the temporary, which keeps the whole Flattener alive until the
    // loop ends.
    for (const Segment& segment : Flattener(outline).segments) {
        const auto [left, right] = Reached(segment.from.x, segment.to.x, reach, sheet.left, sheet.width);
        const auto [bottom, top] = Reached(segment.from.y, segment.to.y, reach, sheet.bottom, sheet.height);
        for (int y = bottom; y <= top; ++y) {
            for (int x = left; x <= right; ++x) {
                const float2 point{static_cast<float>(x + sheet.left) + 0.5f,
                                   static_cast<float>(y + sheet.bottom) + 0.5f};
                float& square = squares[static_cast<std::size_t>(y * sheet.width + x)];
                square = std::min(square, SquaredDistance(point, segment));
            }
        }
    }
    return squares;
}

// How much of each pixel lies inside the outline, from 0 to 255. Moves the outline.
std::vector<unsigned char> Coverage(FT_Outline& outline, const Sheet& sheet) {
    std::vector<unsigned char> covered(static_cast<std::size_t>(sheet.width * sheet.height));
    FT_Bitmap bitmap{};
    bitmap.width = static_cast<unsigned>(sheet.width);
    bitmap.rows = static_cast<unsigned>(sheet.height);
    bitmap.pitch = -sheet.width;  // the lowest row first
    bitmap.buffer = covered.data();
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    bitmap.num_grays = 256;
    // Brings the sheet's corner to zero, where the bitmap begins.
    FT_Outline_Translate(&outline, -sheet.left * 64, -sheet.bottom * 64);
    FT_Outline_Get_Bitmap(FontLibrary(), &outline, &bitmap);
    return covered;
}

}  // namespace

DistanceField MeasureDistances(FT_Outline& outline, int reach) {
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    // A space, for example, has no area and yields an empty image, which callers must expect.
    if (box.xMax <= box.xMin || box.yMax <= box.yMin) return {};
    // The shift rounds down, also below zero, and adding 63 first rounds up. With reach 4, xMin =
    // -10 gives left = -1 - 4 = -5, and xMax = 650 gives 11 + 4 = 15, so the width is 20.
    const int left = static_cast<int>(box.xMin >> 6) - reach, bottom = static_cast<int>(box.yMin >> 6) - reach;
    const Sheet sheet{left, bottom, static_cast<int>((box.xMax + 63) >> 6) + reach - left,
                      static_cast<int>((box.yMax + 63) >> 6) + reach - bottom};
    // Must run before Coverage, which shifts the outline away from the coordinates measured here.
    const std::vector<float> squares = SquaredDistances(outline, sheet, reach);
    const std::vector<unsigned char> covered = Coverage(outline, sheet);

    const uint2 size{static_cast<std::uint32_t>(sheet.width), static_cast<std::uint32_t>(sheet.height)};
    DistanceField field{Image(size), {static_cast<float>(left), static_cast<float>(bottom)}};
    for (std::size_t i = 0; i < squares.size(); ++i) {
        // Half the distance as a share of the reach, from 0 to 0.5; the reach must be above zero.
        // With reach 8, a pixel 4 away gets 0.25: alpha 0.75 or 191 inside, 0.25 or 64 outside.
        const float share = std::sqrt(squares[i]) / static_cast<float>(reach) / 2;
        const float alpha = covered[i] >= 128 ? 0.5f + share : 0.5f - share;
        field.image.pixels[i].a = static_cast<std::uint8_t>(alpha * 255 + 0.5f);
    }
    return field;
}

}  // namespace Pendra::Engine
