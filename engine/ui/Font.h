// Typefaces as data assets. The files are looked for by name in content/fonts/ and among the system's fonts.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/DataAsset.h"
#include "engine/rendering/Color.h"
#include "engine/ui/Rectangle.h"

namespace Pendra::Engine {

// A letter in its place. Lengths are shares of the font's size.
struct PlacedGlyph {
    std::uint32_t glyph = 0;
    std::uint16_t face = 0;       // of the font's files
    std::uint32_t character = 0;  // the first byte in the text that it stands for
    float advance = 0;
    float2 offset{};
};

class Font : public DataAsset {
public:
    Font();
    ~Font() override;

    // The glyphs of a line from left to right, with the font's kerning. What the first file lacks comes from the next.
    std::vector<PlacedGlyph> Shape(std::string_view text) const;

    // The glyph's picture of distances: where it lies on the shared texture, and its place beside the pen.
    struct Picture {
        Rectangle from, area;
        bool isEmpty = false;
    };
    Picture PictureOf(const PlacedGlyph& glyph) const;

    // The height of capital letters: what looks centred.
    float CapHeight() const;

    static constexpr auto Fields() { return FieldsOf<DataAsset>(Field{"files", &Font::files}.Required()); }

private:
    struct Face;
    const std::vector<Face>& Faces() const;
    std::size_t FaceFor(char32_t character, std::size_t current) const;
    // Adds the glyphs of a part of the text that one file has.
    void ShapeRun(std::string_view text, std::size_t begin, std::size_t end, std::size_t face,
                  std::vector<PlacedGlyph>& glyphs) const;

    std::vector<std::string> files;
    mutable std::vector<Face> faces;
};

// How letters are painted; texts may change it at any time.
class FontMaterial : public DataAsset {
public:
    // Multiplied with the text's own colour.
    Engine::Color Color{}, BottomColor{};
    // Widths and lengths are shares of the font's size; an outline reaches up to 0.1.
    Engine::Color OutlineColor{0, 0, 0, 1};
    float OutlineWidth = 0;
    Engine::Color ShadowColor{0, 0, 0, 0};
    float2 ShadowOffset{0, -0.06f};
    float ShadowSoftness = 0;

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(
            Field{"color", &FontMaterial::Color}, Field{"bottomColor", &FontMaterial::BottomColor},
            Field{"outlineColor", &FontMaterial::OutlineColor},
            Field{"outlineWidth", &FontMaterial::OutlineWidth}.Between(0, 0.1),
            Field{"shadowColor", &FontMaterial::ShadowColor}, Field{"shadowOffset", &FontMaterial::ShadowOffset},
            Field{"shadowSoftness", &FontMaterial::ShadowSoftness}.Between(0, 0.1));
    }
};

}  // namespace Pendra::Engine
