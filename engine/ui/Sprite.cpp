/*
 * Draws a picture from panel boxes, a texture or vector shapes. Draw asks for them in that order,
 * and Fault reports a sprite that has none or several of them. Shapes are painted at a stepped
 * size and looked up in the shared atlas, a texture with a border is cut into nine parts, and
 * panel layers go straight to the brush.
 */
#include "engine/ui/Sprite.h"

#include <cmath>

#include "engine/ui/Atlas.h"
#include "engine/ui/Brush.h"

namespace Pendra::Engine {
namespace {

// Icons are painted in steps of size, each once; the next larger one is shown a little smaller than it is.
float PaintedLength(float pixels) {
    constexpr float smallest = 32, largest = 1024;
    // For 50 pixels the length goes from 32 over about 45 to 64, so nearby sizes share one
    // painting.
    float length = smallest;
    while (length < pixels && length < largest) length *= 1.41421356f;
    // Rounded because DrawShapes makes this length part of the atlas key.
    return std::round(length);
}

}  // namespace

float2 Sprite::Size() const {
    // A texture's own pixels come before the size field, which belongs to the shapes.
    if (texture) return {static_cast<float>(texture->Size().x), static_cast<float>(texture->Size().y)};
    return shapes.empty() ? float2{} : size;
}

std::string Sprite::Fault() const {
    for (const VectorShape& shape : shapes) {
        if (const std::string fault = shape.Fault(); !fault.empty()) return fault;
    }
    const int kinds = !shapes.empty() + !panel.empty() + (texture ? 1 : 0);
    if (kinds != 1) return "needs either shapes, a panel or a texture";
    // Asked this way round so that a NaN, which fails every one of these comparisons, is refused
    // too.
    if (!(size.x >= 1 && size.y >= 1 && size.x <= 1024 && size.y <= 1024)) return "needs a size between 1 and 1024";
    return {};
}

void Sprite::Draw(Brush& brush, const Rectangle& area, Color color, float cornerRadius) const {
    if (!panel.empty()) {
        DrawPanel(brush, area, color);
    } else if (texture) {
        DrawTexture(brush, area, color, cornerRadius);
    } else if (!shapes.empty()) {
        DrawShapes(brush, area, color, cornerRadius);
    }
}

void Sprite::DrawPanel(Brush& brush, const Rectangle& area, Color color) const {
    // Later layers cover earlier ones, and one without a bottom colour has the same colour
    // throughout.
    for (const PanelLayer& layer : panel) {
        brush.Box(layer.inset.Inside(area), {.top = layer.color * color,
                                             .bottom = layer.bottomColor.value_or(layer.color) * color,
                                             .radius = layer.radius,
                                             .thickness = layer.thickness,
                                             .softness = layer.softness});
    }
}

void Sprite::DrawShapes(Brush& brush, const Rectangle& area, Color color, float cornerRadius) const {
    const float longest = std::max(size.x, size.y);
    // 20 units at 2 pixels each show 40 pixels; that is painted at 45, so a sheet of 64 gets the
    // scale 45 / 64.
    const float shown = brush.PixelsPerUnit() * std::max(area.Size().x, area.Size().y);
    const float length = PaintedLength(shown), scale = length / longest;
    const Rectangle from = Atlas::Shared().Find({order.Number(), static_cast<std::uint64_t>(length)},
                                                [&] { return Paint(shapes, size, scale); });
    brush.Picture(area, from, color, cornerRadius);
}

void Sprite::DrawTexture(Brush& brush, const Rectangle& area, Color color, float cornerRadius) const {
    if (border == Margins{}) {
        brush.Picture(area, {{0, 0}, {1, 1}}, color, cornerRadius, texture);
        return;
    }
    const float2 pixels = Size();
    // Border pixels count as canvas units on the screen. With a border of 8, a texture of 64 by 64
    // and an area 200 wide from 0, x is 0, 8, 192, 200 and u is 0, 0.125, 0.875, 1: the corners
    // keep their size and the middle stretches.
    const Rectangle inner = border.Inside(area), innerFrom = border.Inside({{}, pixels});
    const float x[] = {area.min.x, inner.min.x, inner.max.x, area.max.x};
    const float y[] = {area.min.y, inner.min.y, inner.max.y, area.max.y};
    const float u[] = {0, innerFrom.min.x / pixels.x, innerFrom.max.x / pixels.x, 1};
    const float v[] = {0, innerFrom.min.y / pixels.y, innerFrom.max.y / pixels.y, 1};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            // The radius is 0 because each of the nine parts would otherwise get round corners of
            // its own.
            brush.Picture({{x[column], y[row]}, {x[column + 1], y[row + 1]}},
                          {{u[column], v[row]}, {u[column + 1], v[row + 1]}}, color, 0, texture);
        }
    }
}

}  // namespace Pendra::Engine
