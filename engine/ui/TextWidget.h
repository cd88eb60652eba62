// Shows a text, with the tags of TextLayout.h.
#pragma once

#include <memory>

#include "engine/ui/Graphic.h"
#include "engine/ui/TextLayout.h"

namespace Pendra::Engine {

class TextWidget : public Graphic {
public:
    TextWidget();
    ~TextWidget() override;

    const std::string& Text() const { return text; }
    void SetText(std::string value);
    // The game's typeface unless another is set.
    Ref<Engine::Font> Font() const;
    void SetFont(Ref<Engine::Font> value);
    Ref<Engine::FontMaterial> FontMaterial() const { return fontMaterial; }
    void SetFontMaterial(Ref<Engine::FontMaterial> value);
    float FontSize() const { return fontSize; }
    void SetFontSize(float value);
    // Shows tags as they are, as for what a player typed.
    void SetHasTags(bool value);

    // What the text would take up if nothing wrapped.
    float NaturalWidth() const;
    // Where a character begins, from the rectangle's lower left corner; the text's length names the end.
    float2 PlaceOfCharacter(std::size_t character) const;
    std::size_t CharacterAt(float x) const;

    void Draw(Brush& brush, float2 size) const override;
    float ContentWidth() const override;
    float ContentHeight(float width) const override;

    static constexpr auto Fields() {
        return FieldsOf<Graphic>(
            Field{"text", &TextWidget::text}, Field{"font", &TextWidget::font},
            Field{"fontMaterial", &TextWidget::fontMaterial}, Field{"fontSize", &TextWidget::fontSize}.Between(1, 1000),
            Field{"smallestSize", &TextWidget::smallestSize}.Between(0, 1000), Field{"align", &TextWidget::align},
            Field{"wraps", &TextWidget::wraps}, Field{"lineSpacing", &TextWidget::lineSpacing}.Between(0.1, 10));
    }

private:
    TextLayout& Shaped() const;
    const TextLayout& ArrangedIn(float2 size) const;
    TextLayout::Options Options() const;
    void TextChanged();

    std::string text;
    Ref<Engine::Font> font;
    Ref<Engine::FontMaterial> fontMaterial;
    float fontSize = 40;
    float smallestSize = 0;  // a text that does not fit shrinks down to it
    Alignment align = Alignment::Center;
    bool wraps = true;
    float lineSpacing = 1;
    bool hasTags = true;

    mutable std::unique_ptr<TextLayout> layout;  // none before it is needed
    mutable std::uint64_t arrangedLook = 0;
    mutable float2 arrangedIn{};
};

}  // namespace Pendra::Engine
