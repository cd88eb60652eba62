// A text with its tags, shaped once and then broken into lines for any size of rectangle.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/ui/Font.h"

namespace Pendra::Engine {

// Tags change how the rest of the text looks, or the part up to their end:
//   <size=18>...</size>   in canvas units
//   <color=Gold>...</color>   a name from the palette, #RRGGBB or #RRGGBBAA
//   <alpha=#00>   from here on
// What is no known tag is shown as it stands.
class TextLayout {
public:
    TextLayout(std::string_view text, const Font& font, float fontSize, bool hasTags = true);

    struct Options {
        bool wraps = true;
        float smallestSize = 0;  // text that does not fit shrinks down to it; 0 keeps the size
        Alignment alignment = Alignment::Center;
        float lineSpacing = 1;
    };
    // Gives every glyph its place in a rectangle of that size, whose lower left corner is at zero.
    void Arrange(float2 room, const Options& options);

    // The longest line if nothing wraps.
    float NaturalWidth() const;
    float HeightIn(float width, const Options& options) const;

    struct Glyph {
        PlacedGlyph shaped;
        float size = 0;  // of the font, before shrinking
        std::uint16_t look = 0;
        bool mayBreakAfter = false, isBlank = false, endsParagraph = false;
        float2 pen{};  // on the base line; set by Arrange
    };
    // What tags changed; what they did not is absent.
    struct Look {
        std::optional<Color> color;
        std::optional<float> alpha;
    };
    const std::vector<Glyph>& Glyphs() const { return glyphs; }
    const Look& LookOf(const Glyph& glyph) const { return looks[glyph.look]; }
    // By how much the last Arrange shrank the text, 1 for not at all.
    float Scale() const { return scale; }

private:
    struct Line {
        std::size_t begin, end;
        float width, size;  // of the largest letter
    };
    struct Lines {
        std::vector<Line> lines;
        bool brokeWord = false;
    };

    Lines Break(float width, float scale, bool wraps) const;
    float HeightOf(const Lines& lines, float scale, float lineSpacing) const;
    float FittingScale(float2 room, const Options& options) const;

    const Font* font;
    float fontSize;
    std::vector<Glyph> glyphs;
    std::vector<Look> looks;
    float scale = 1;
};

}  // namespace Pendra::Engine
