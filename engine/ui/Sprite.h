// Pictures of the user interface, kept as data assets. A sprite is one of
//   shapes    an icon (VectorShape.h), sharp at any size
//   panel     rounded boxes laid over one another, which stretch to any size and keep their corners
//   texture   a picture; with a border its corners keep their size too
#pragma once

#include <vector>

#include "engine/DataAsset.h"
#include "engine/rendering/CreationOrder.h"
#include "engine/rendering/Texture.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/VectorShape.h"

namespace Pendra::Engine {

class Brush;

// One box of a panel.
struct PanelLayer {
    Color color{};
    std::optional<Color> bottomColor;  // what the colour has become at the lower end
    float radius = 24;                 // of the corners
    Margins inset;                     // from the sides of the whole; below 0 beyond them
    float thickness = 0;               // of a frame; 0 fills the box
    float softness = 0;                // over which the edge fades, as a shadow's

    static constexpr auto Fields() {
        return FieldsOf(Field{"color", &PanelLayer::color}, Field{"bottomColor", &PanelLayer::bottomColor},
                        Field{"radius", &PanelLayer::radius}.Between(0, 10000), Field{"inset", &PanelLayer::inset},
                        Field{"thickness", &PanelLayer::thickness}.Between(0, 1000),
                        Field{"softness", &PanelLayer::softness}.Between(0, 1000));
    }
};

class Sprite : public DataAsset {
public:
    Sprite() = default;
    // The texture must outlive the sprite or be destroyed, never move.
    explicit Sprite(Ref<Texture> texture) : texture(texture) {}

    // The size that a layout asks for; zero for a panel, which has none of its own.
    float2 Size() const;
    // Whether it must keep its proportions.
    bool KeepsProportions() const { return panel.empty() && border == Margins{}; }
    void Draw(Brush& brush, const Rectangle& area, Color color, float cornerRadius) const;

    // Empty when everything in it can be drawn.
    std::string Fault() const;

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"size", &Sprite::size}, Field{"shapes", &Sprite::shapes},
                                   Field{"panel", &Sprite::panel}, Field{"texture", &Sprite::texture},
                                   Field{"border", &Sprite::border});
    }

private:
    void DrawPanel(Brush& brush, const Rectangle& area, Color color) const;
    void DrawShapes(Brush& brush, const Rectangle& area, Color color, float cornerRadius) const;
    void DrawTexture(Brush& brush, const Rectangle& area, Color color, float cornerRadius) const;

    float2 size{64, 64};  // of the sheet that the shapes are drawn on
    std::vector<VectorShape> shapes;
    std::vector<PanelLayer> panel;
    Ref<Texture> texture;
    Margins border;  // in pixels of the texture
    CreationOrder order;
};

}  // namespace Pendra::Engine

namespace Pendra {

// Files describe it by its fields; a path that can't be read is an error there.
template <>
struct JsonForm<Engine::Sprite> {
    static void Read(const JsonValue& json, Engine::Sprite& sprite);
};

}  // namespace Pendra
