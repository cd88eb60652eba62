/*
 * Shows a text by keeping a TextLayout that is built when first needed. Changes to the text, font,
 * size or tags drop it through TextChanged, while a new room or look just arranges it again.
 * Measuring needs the shaped text alone; drawing and finding characters go through ArrangedIn. The
 * layout is mutable, so const methods may rebuild or rearrange it.
 */
#include "engine/ui/TextWidget.h"

#include "engine/GameObject.h"

namespace Pendra::Engine {
namespace {

// The distances on the shared texture run from 0 to 1 over a quarter of the font's size.
constexpr float distancePerSize = 4;

}  // namespace

TextWidget::TextWidget() {
    color = Hex(0x1F2C44);
}
TextWidget::~TextWidget() = default;

void TextWidget::TextChanged() {
    // References from Shaped or ArrangedIn end here, so none may be kept across a setter.
    layout.reset();
    ContentChanged();
}

void TextWidget::SetText(std::string value) {
    // The same text keeps its layout and is not shaped again.
    if (value == text) return;
    text = std::move(value);
    TextChanged();
}

Ref<Font> TextWidget::Font() const {
    // The fallback is looked up at each call and not stored, so font stays empty until one is set.
    return font ? font : Ref<Engine::Font>(&DataAssets::Get<Engine::Font>("GameFont"));
}
void TextWidget::SetFont(Ref<Engine::Font> value) {
    font = value;
    TextChanged();
}
void TextWidget::SetFontMaterial(Ref<Engine::FontMaterial> value) {
    // The layout stays, because the material is used in Draw alone and moves no glyph.
    fontMaterial = value;
    LookChanged();
}
void TextWidget::SetFontSize(float value) {
    if (value == fontSize) return;
    fontSize = value;
    TextChanged();
}
void TextWidget::SetHasTags(bool value) {
    hasTags = value;
    TextChanged();
}

TextLayout::Options TextWidget::Options() const {
    return {.wraps = wraps, .smallestSize = smallestSize, .alignment = align, .lineSpacing = lineSpacing};
}

TextLayout& TextWidget::Shaped() const {
    if (!layout) {
        layout = std::make_unique<TextLayout>(text, *Font(), fontSize, hasTags);
        // 0 marks a layout that was not arranged yet. ArrangedIn tests for it by itself, since
        // otherwise a new layout with an unchanged look and size would keep its glyphs at zero.
        arrangedLook = 0;
    }
    return *layout;
}

const TextLayout& TextWidget::ArrangedIn(float2 size) const {
    TextLayout& shaped = Shaped();
    if (arrangedLook != Look() || arrangedLook == 0 || arrangedIn != size) {
        shaped.Arrange(size, Options());
        arrangedLook = Look();
        arrangedIn = size;
    }
    return shaped;
}

float TextWidget::NaturalWidth() const {
    return Shaped().NaturalWidth();
}
float TextWidget::ContentWidth() const {
    return NaturalWidth();
}
float TextWidget::ContentHeight(float width) const {
    return Shaped().HeightIn(width, Options());
}

// Characters are counted in the text without its tags. If the font joined several into one glyph,
// one from its middle gets the place of the next glyph.
float2 TextWidget::PlaceOfCharacter(std::size_t character) const {
    const float2 size = RectTransform().Size();
    const TextLayout& arranged = ArrangedIn(size);
    // Where an empty text would stand; with glyphs, it moves along to the end of the last one.
    float2 end{size.x * ShareOf(align).x, size.y / 2};
    for (const TextLayout::Glyph& glyph : arranged.Glyphs()) {
        if (glyph.shaped.character >= character) return glyph.pen;
        end = glyph.pen + float2{glyph.shaped.advance * glyph.size * arranged.Scale(), 0};
    }
    return end;
}

std::size_t TextWidget::CharacterAt(float x) const {
    const TextLayout& arranged = ArrangedIn(RectTransform().Size());
    for (const TextLayout::Glyph& glyph : arranged.Glyphs()) {
        // The glyph's middle decides: for one at 10 that is 8 wide, 13 gives its own character and
        // 15 goes on to the next glyph. Only x is compared, which suits a text of one line.
        if (x < glyph.pen.x + glyph.shaped.advance * glyph.size * arranged.Scale() / 2) return glyph.shaped.character;
    }
    return text.size();
}

void TextWidget::Draw(Brush& brush, float2 size) const {
    static const Engine::FontMaterial plain;
    const Engine::FontMaterial& material = fontMaterial ? *fontMaterial : plain;
    const TextLayout& arranged = ArrangedIn(size);
    const Engine::Font& typeface = *Font();
    const float capHeight = typeface.CapHeight();

    // All shadows first, then all outlines, so that no letter is covered by its neighbour's.
    const auto drawAll = [&](float2 offset, float reach, float softness, const auto& colorOf) {
        for (const TextLayout::Glyph& glyph : arranged.Glyphs()) {
            if (glyph.isBlank) continue;
            const Engine::Font::Picture picture = typeface.PictureOf(glyph.shaped);
            if (picture.isEmpty) continue;
            // Pictures and offsets are in shares of the font's size; this turns them into canvas
            // units.
            const float unit = glyph.size * arranged.Scale();
            const float2 pen = glyph.pen + (glyph.shaped.offset + offset) * unit;
            const TextLayout::Look& look = arranged.LookOf(glyph);
            const auto colorAt = [&](float height) {
                // The gradient runs from the base line to the height of the capitals, and the
                // clamp gives parts below or above the colour of the nearer end.
                Engine::Color result = colorOf(look, std::clamp(height / capHeight, 0.0f, 1.0f));
                result.a *= look.alpha.value_or(1);
                return result;
            };
            // A lower edge makes the letter wider: a reach of 0.05 of the size is 0.2 in distance,
            // so the edge drops from 0.5 to 0.3.
            brush.Draw(Brush::Letter{.area = {pen + picture.area.min * unit, pen + picture.area.max * unit},
                                     .from = picture.from,
                                     .top = colorAt(picture.area.max.y),
                                     .bottom = colorAt(picture.area.min.y),
                                     .edge = 0.5f - reach * distancePerSize,
                                     .softness = softness * distancePerSize});
        }
    };
    // Shadows and outlines fade with the widget's own alpha and with alpha tags, but ignore colour
    // tags. The result holds a copy of the colour, as the parameter is gone by the time it is
    // called.
    const auto faded = [&](Engine::Color one) {
        one.a *= color.a;
        return [one](const TextLayout::Look&, float) { return one; };
    };
    if (material.ShadowColor.a > 0) {
        // Reaches as far as the outline, so the shadow is that of the outlined letter.
        drawAll(material.ShadowOffset, material.OutlineWidth, material.ShadowSoftness, faded(material.ShadowColor));
    }
    if (material.OutlineWidth > 0) drawAll({}, material.OutlineWidth, 0, faded(material.OutlineColor));
    // The letters come last, on top of their outlines. A colour tag replaces the widget's colour,
    // its alpha included, before the material's gradient tints it.
    drawAll({}, 0, 0, [&](const TextLayout::Look& look, float height) {
        return look.color.value_or(color) * Lerp(material.BottomColor, material.Color, height);
    });
}

}  // namespace Pendra::Engine
