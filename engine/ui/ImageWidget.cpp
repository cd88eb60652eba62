/*
 * Paints a sprite or a plain box into the widget's rectangle, cut down to the filled part. Draw
 * first sets the regions on the brush, then paints the whole picture, so that the regions do the
 * cutting. A material of its own is either folded into the surroundings as grey and tint or takes
 * the place of theirs.
 */
#include "engine/ui/ImageWidget.h"

#include <cmath>
#include <numbers>

namespace Pendra::Engine {
namespace {

// A half-plane keeps the points whose dot product with its direction is at least its limit. A
// quarter from the left at width 200 gives (-1, 0) and -50, which keeps x up to 50.
std::vector<Brush::Region> FilledPart(Fill fill, float amount, float2 size) {
    switch (fill) {
        case Fill::FromLeft:
            return {{{{-1, 0}, -amount * size.x}}};
        case Fill::FromRight:
            return {{{{1, 0}, (1 - amount) * size.x}}};
        case Fill::FromBottom:
            return {{{{0, -1}, -amount * size.y}}};
        case Fill::FromTop:
            return {{{{0, 1}, (1 - amount) * size.y}}};
        default:
            break;
    }
    // The first half of the turn lies on one side of the upright through the middle, the second on the other.
    const float side = fill == Fill::Clockwise ? 1 : -1, angle = amount * 2 * std::numbers::pi_v<float>;
    const float2 middle = size / 2, back{-side * std::cos(angle), std::sin(angle)};
    const Brush::HalfPlane first{{side, 0}, side * middle.x}, second{{-side, 0}, -side * middle.x};
    // The edge that turns with the amount. Clockwise at 0.25 the direction is (0, 1), which leaves
    // the upper right quarter of the rectangle.
    const Brush::HalfPlane upToNow{back, Dot(back, middle)};
    if (amount <= 0.5f) return {{first, upToNow}};
    // Half-planes of one region cut each other down, while regions add up: the whole first half
    // and the begun second one.
    return {{first}, {second, upToNow}};
}

// The smaller scale lets both sides fit: a picture of 50 by 50 in an area of 200 by 100 is doubled
// and lies from x 50 to 150.
Rectangle InProportion(const Rectangle& area, float2 picture) {
    const float scale = std::min(area.Size().x / picture.x, area.Size().y / picture.y);
    const float2 half = picture * scale / 2;
    return {area.Center() - half, area.Center() + half};
}

}  // namespace

void ImageWidget::SetSprite(Ref<Engine::Sprite> value) {
    if (value == sprite) return;
    sprite = value;
    // The sprite's size is what a layout asks for, so the rectangle must hear of it; a fill amount
    // changes only the look.
    ContentChanged();
}

void ImageWidget::SetFillAmount(float value) {
    if (value == fillAmount) return;
    fillAmount = value;
    LookChanged();
}

const Engine::Material& ImageWidget::DefaultMaterial() const {
    static const Engine::Material plain("Interface");
    return plain;
}

// What the plain shader can do is drawn together with everything else.
void ImageWidget::ChangeSurroundings(Brush::Surroundings& surroundings) const {
    const Engine::Material* own = ChosenMaterial();
    if (!own) return;
    if (&own->Shader() == &surroundings.material->Shader() && !own->MainTexture()) {
        surroundings.grey = std::max(surroundings.grey, own->Float("_Grey"));
        surroundings.tint = surroundings.tint * own->Color();
    } else {
        surroundings.material = own;
    }
}

void ImageWidget::Draw(Brush& brush, float2 size) const {
    if (color.a <= 0 || fillAmount <= 0) return;
    if (fillAmount < 1) brush.SetRegions(FilledPart(fill, fillAmount, size));
    const Rectangle area{{}, size};
    if (!sprite) {
        brush.Box(area, {.top = color, .bottom = color, .radius = cornerRadius});
    } else if (sprite->KeepsProportions() && !stretches) {
        sprite->Draw(brush, InProportion(area, sprite->Size()), color, cornerRadius);
    } else {
        sprite->Draw(brush, area, color, cornerRadius);
    }
}

}  // namespace Pendra::Engine
