// Shows a sprite, or without one a plain surface.
#pragma once

#include "engine/rendering/MaterialUser.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Sprite.h"

namespace Pendra::Engine {

// The side from which a fill amount below 1 leaves something over; a circle begins at the top.
enum class Fill : std::uint8_t { FromLeft, FromRight, FromBottom, FromTop, Clockwise, CounterClockwise };
constexpr auto NamesOf(Fill) {
    return EnumNames(Fill::FromLeft, "FromLeft", "FromRight", "FromBottom", "FromTop", "Clockwise", "CounterClockwise");
}

// A material draws the picture in a way of its own.
class ImageWidget : public Graphic, public MaterialUser {
public:
    ImageWidget() { touchable = true; }

    Ref<Engine::Sprite> Sprite() const { return sprite; }
    void SetSprite(Ref<Engine::Sprite> value);
    // From 0 to 1.
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float value);

    void Draw(Brush& brush, float2 size) const override;
    void ChangeSurroundings(Brush::Surroundings& surroundings) const override;
    float ContentWidth() const override { return sprite ? sprite->Size().x : 0; }
    float ContentHeight(float /*width*/) const override { return sprite ? sprite->Size().y : 0; }

    static constexpr auto Fields() {
        return FieldsOf<Graphic>(Field{"sprite", &ImageWidget::sprite}, Field{"material", &ImageWidget::material},
                                 Field{"fill", &ImageWidget::fill},
                                 Field{"fillAmount", &ImageWidget::fillAmount}.Between(0, 1),
                                 Field{"cornerRadius", &ImageWidget::cornerRadius}.Between(0, 10000),
                                 Field{"stretches", &ImageWidget::stretches});
    }

private:
    const Engine::Material& DefaultMaterial() const override;

    Ref<Engine::Sprite> sprite;
    Fill fill = Fill::FromLeft;
    float fillAmount = 1;
    float cornerRadius = 0;
    bool stretches = false;  // or else an icon or a picture keeps its proportions
};

}  // namespace Pendra::Engine
