/*
 * Turns a tagged text into glyphs once and then places them in rooms of different sizes. TagReader
 * separates the plain text from spans of size and look, and the constructor shapes each paragraph
 * and ties its glyphs to those spans. Measuring, fitting and arranging all break lines through
 * Break, so they agree on where lines end. Arrange stores the scale and each glyph's pen, which
 * hold until it is called again; the measuring methods change nothing.
 */
#include "engine/ui/TextLayout.h"

#include <charconv>
#include <limits>
#include <stdexcept>

#include "engine/rendering/Palette.h"

namespace Pendra::Engine {
namespace {

// A line whose largest letter has size 40 is 48 units high at a line spacing of 1.
constexpr float lineHeight = 1.2f;  // of the font's size

std::optional<float> NumberFrom(std::string_view text) {
    float value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text has to be a number: "18" passes, "18px" does not. The range below also drops
    // 0, negative numbers, infinity and NaN.
    const bool isWhole = error == std::errc() && end == text.data() + text.size();
    return isWhole && value > 0 && value < 10000 ? std::optional(value) : std::nullopt;
}

std::optional<std::uint32_t> HexFrom(std::string_view text, std::size_t digits) {
    std::uint32_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
    // The exact count of digits keeps the six and eight digit colours apart and refuses short
    // forms such as "FFF".
    const bool isWhole = error == std::errc() && end == text.data() + text.size() && text.size() == digits;
    return isWhole ? std::optional(value) : std::nullopt;
}

std::optional<Color> ColorFrom(std::string_view text) {
    if (!text.starts_with('#')) {
        try {
            return Palette::Color(std::string(text));
        } catch (const std::runtime_error&) {
            // A name that the palette throws on makes the tag unknown, so it is shown as text and
            // the layout goes on.
            return std::nullopt;
        }
    }
    text.remove_prefix(1);
    if (const auto rgb = HexFrom(text, 6)) return Hex(*rgb);
    if (const auto rgba = HexFrom(text, 8)) {
        // For #11223380 the shift leaves 0x112233 and the low byte gives an alpha of 0x80.
        Color32 color = Hex(*rgba >> 8);
        color.a = static_cast<std::uint8_t>(*rgba);
        return color;
    }
    return std::nullopt;
}

// Takes the tags out of a text and remembers from where on each holds.
class TagReader {
public:
    // Holds from begin, an index into the plain text, up to the begin of the next span.
    struct Span {
        std::size_t begin;
        float size;
        TextLayout::Look look;
    };

    // The first span starts at 0, so every character has one. When a '<' opens no valid tag, that
    // one character is copied and reading goes on right behind it, so "<<size=18>" shows one '<'
    // and still sets the size.
    TagReader(std::string_view text, float fontSize, bool hasTags) : spans{{0, fontSize, {}}} {
        while (!text.empty()) {
            const std::size_t end = hasTags && text.front() == '<' ? text.find('>') : text.npos;
            if (end != text.npos && Read(text.substr(1, end - 1))) {
                text.remove_prefix(end + 1);
            } else {
                plain += text.front();
                text.remove_prefix(1);
            }
        }
    }

    std::string plain;
    std::vector<Span> spans;

private:
    // Nothing is stored before a tag proves valid, so a refused one leaves no trace. Sizes and
    // colours have stacks of their own, each holding the value to return to: tags of the two kinds
    // may overlap, and an end tag without a start is refused.
    bool Read(std::string_view tag) {
        Span next = spans.back();
        next.begin = plain.size();
        if (tag.starts_with("size=")) {
            const auto size = NumberFrom(tag.substr(5));
            if (!size) return false;
            sizes.push_back(next.size);
            next.size = *size;
        } else if (tag.starts_with("color=")) {
            const auto color = ColorFrom(tag.substr(6));
            if (!color) return false;
            colors.push_back(next.look.color);
            next.look.color = color;
        } else if (tag.starts_with("alpha=#")) {
            const auto alpha = HexFrom(tag.substr(7), 2);
            if (!alpha) return false;
            next.look.alpha = static_cast<float>(*alpha) / 255;
        } else if (tag == "/size" && !sizes.empty()) {
            next.size = sizes.back();
            sizes.pop_back();
        } else if (tag == "/color" && !colors.empty()) {
            next.look.color = colors.back();
            colors.pop_back();
        } else {
            return false;
        }
        // Several spans may begin at the same character; the last of them holds, as each starts as
        // a copy of the one before.
        spans.push_back(next);
        return true;
    }

    std::vector<float> sizes;
    std::vector<std::optional<Color>> colors;
};

}  // namespace

TextLayout::TextLayout(std::string_view text, const Font& font, float fontSize, bool hasTags)
    : font(&font), fontSize(fontSize) {
    const TagReader tags(text, fontSize, hasTags);
    // Looks run parallel to the spans, so a span's index serves as the glyph's look.
    for (const TagReader::Span& span : tags.spans) looks.push_back(span.look);

    const std::string_view plain = tags.plain;
    std::size_t span = 0;
    // The <= lets an empty text, or the empty rest behind a final newline, pass through once as a
    // paragraph.
    for (std::size_t begin = 0; begin <= plain.size();) {
        const std::size_t end = std::min(plain.find('\n', begin), plain.size());
        for (PlacedGlyph& shaped : font.Shape(plain.substr(begin, end - begin))) {
            // Shape counts from the paragraph's start, so this makes it an index into the whole
            // plain text. The span below moves forward only, so glyphs must come in the order of
            // their characters.
            shaped.character += static_cast<std::uint32_t>(begin);
            while (span + 1 < tags.spans.size() && tags.spans[span + 1].begin <= shaped.character) ++span;
            const char first = plain[shaped.character];
            glyphs.push_back({.shaped = shaped,
                              .size = tags.spans[span].size,
                              .look = static_cast<std::uint16_t>(span),
                              .mayBreakAfter = first == ' ' || first == '-',
                              .isBlank = first == ' '});
        }
        if (end < plain.size()) {
            // The newline stays as a blank glyph that tells Break where to end a line, and its
            // size gives an empty paragraph its height.
            glyphs.push_back({.shaped = {.character = static_cast<std::uint32_t>(end)},
                              .size = tags.spans[span].size,
                              .isBlank = true,
                              .endsParagraph = true});
        }
        begin = end + 1;
    }
}

// Fills lines greedily and steps back to the last break when a glyph does not fit. With glyphs 1
// wide and a width of 4, "to be" overflows at 'e'; the line ends behind the first space with a
// width of 2, and the next starts again at 'b'.
TextLayout::Lines TextLayout::Break(float width, float atScale, bool wraps) const {
    Lines result;
    Line line{0, 0, 0, 0};
    std::size_t breakAt = 0;  // behind the last place where the line may end
    float pen = 0;
    const auto finish = [&](std::size_t end) {
        line.end = end;
        line.width = 0;
        // A line without glyphs takes the font's size, so even an empty text has a height.
        line.size = line.begin == end ? fontSize : 0;
        float reached = 0;
        for (std::size_t i = line.begin; i < end; ++i) {
            reached += glyphs[i].shaped.advance * glyphs[i].size * atScale;
            // Blanks at the end are left out, so they do not shift a centred or right-aligned
            // line.
            if (!glyphs[i].isBlank) line.width = reached;
            line.size = std::max(line.size, glyphs[i].size);
        }
        result.lines.push_back(line);
        // breakAt equal to line.begin means that this line has no place to break yet.
        line.begin = breakAt = end;
        pen = 0;
    };

    for (std::size_t i = 0; i < glyphs.size(); ++i) {
        const Glyph& glyph = glyphs[i];
        if (glyph.endsParagraph) {
            finish(i + 1);
            continue;
        }
        pen += glyph.shaped.advance * glyph.size * atScale;
        // Blanks may hang over the edge. The first glyph of a line stays even when it is too wide,
        // since otherwise the loop would not get on. The 0.01 absorbs rounding.
        if (wraps && pen > width + 0.01f && !glyph.isBlank && i > line.begin) {
            if (breakAt == line.begin) {
                result.brokeWord = true;
                breakAt = i;
            }
            i = breakAt;
            finish(breakAt);
            // Must follow finish, which sets the pen to 0; the glyph at i is already the first of
            // the new line.
            pen = glyphs[i].shaped.advance * glyphs[i].size * atScale;
        }
        // Reads glyphs[i] again because i may have moved back since glyph was taken.
        if (glyphs[i].mayBreakAfter) breakAt = i + 1;
    }
    finish(glyphs.size());
    return result;
}

float TextLayout::HeightOf(const Lines& lines, float atScale, float lineSpacing) const {
    float height = 0;
    for (const Line& line : lines.lines) height += line.size * lineHeight * lineSpacing * atScale;
    return height;
}

float TextLayout::NaturalWidth() const {
    float width = 0;
    // Without wrapping the width of 0 plays no part.
    for (const Line& line : Break(0, 1, false).lines) width = std::max(width, line.width);
    return width;
}

float TextLayout::HeightIn(float width, const Options& options) const {
    // Measured at full size, so shrinking to smallestSize is not taken into account.
    return HeightOf(Break(width, 1, options.wraps), 1, options.lineSpacing);
}

float TextLayout::FittingScale(float2 room, const Options& options) const {
    const auto fits = [&](float atScale) {
        const Lines lines = Break(room.x, atScale, options.wraps);
        // A word cut in two counts as not fitting, so the text shrinks before words are broken.
        bool isNarrow = !lines.brokeWord;
        for (const Line& line : lines.lines) isNarrow = isNarrow && line.width <= room.x + 0.01f;
        return isNarrow && HeightOf(lines, atScale, options.lineSpacing) <= room.y + 0.01f;
    };
    if (options.smallestSize <= 0 || options.smallestSize >= fontSize || fits(1)) return 1;
    // Halves the range eight times: from 0.5 to 1 it ends about 0.002 wide. low is either a scale
    // that fitted or the smallest one allowed, which is used even if the text is still too large.
    float low = options.smallestSize / fontSize, high = 1;
    for (int i = 0; i < 8; ++i) {
        const float middle = (low + high) / 2;
        (fits(middle) ? low : high) = middle;
    }
    return low;
}

void TextLayout::Arrange(float2 room, const Options& options) {
    scale = FittingScale(room, options);
    const Lines lines = Break(room.x, scale, options.wraps);
    const float2 share = ShareOf(options.alignment);
    const float height = HeightOf(lines, scale, options.lineSpacing);
    // In a room 100 high, centred text of 60 starts at 80. Text of 140 starts at 120 and spills
    // over equally at both ends.
    float top = room.y - (room.y - height) * (1 - share.y);
    for (const Line& line : lines.lines) {
        const float ownHeight = line.size * lineHeight * options.lineSpacing * scale;
        // Centres the capitals in the line: with a line of 48 and capitals of 28, the base line is
        // 38 below the top, which leaves 10 above and below them.
        const float baseLine = top - (ownHeight + font->CapHeight() * line.size * scale) / 2;
        float x = (room.x - line.width) * share.x;
        for (std::size_t i = line.begin; i < line.end; ++i) {
            glyphs[i].pen = {x, baseLine};
            x += glyphs[i].shaped.advance * glyphs[i].size * scale;
        }
        top -= ownHeight;
    }
}

}  // namespace Pendra::Engine
