// What a canvas shows and what the player's fingers meet, and the parts that change how that is done.
#pragma once

#include "engine/Component.h"
#include "engine/rendering/Color.h"
#include "engine/ui/Brush.h"
#include "engine/ui/RectTransform.h"

namespace Pendra::Engine {

// Base of everything that is drawn in a rectangle. The children of its object are drawn over it, later ones on top.
class Graphic : public Component {
public:
    Engine::RectTransform& RectTransform() const { return Engine::RectTransform::Of(GameObject()); }

    Engine::Color Color() const { return color; }
    void SetColor(Engine::Color value);

    // Whether a touch ends here instead of reaching what lies below.
    bool CatchesTouches() const { return touchable; }
    void SetCatchesTouches(bool value) { touchable = value; }

    // Draws into the rectangle, whose lower left corner is at zero.
    virtual void Draw(Brush& brush, float2 size) const = 0;
    // A chance to draw with a material of its own.
    virtual void ChangeSurroundings(Brush::Surroundings&) const {}
    // The size that a layout asks for.
    virtual float ContentWidth() const { return 0; }
    virtual float ContentHeight(float /*width*/) const { return 0; }

    // Another number for every look of every graphic.
    std::uint64_t Look() const { return look; }
    // Changes when a graphic was switched off or destroyed, so that nobody goes on with a list of them.
    static std::uint64_t GoneCount() { return goneCount; }

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"color", &Graphic::color}, Field{"touchable", &Graphic::touchable});
    }

protected:
    void OnEnable() override;
    void OnDisable() override;

    void LookChanged();
    void ContentChanged();  // with it, maybe, the size that it asks for

    Engine::Color color{};
    bool touchable = false;

private:
    std::uint64_t look = 0;
    static inline std::uint64_t goneCount = 0;
};

// Catches touches and shows nothing: makes a small button easier to hit, or keeps fingers from what lies below.
class TouchArea : public Graphic {
public:
    TouchArea() { touchable = true; }
    void Draw(Brush&, float2) const override {}
};

// Cuts off whatever its children would draw outside the rectangle; touches end there too.
class Mask : public Component {
public:
    // Below 0 it shows as much beyond the sides, such as the shadows of a list's items.
    const Engine::Margins& Margin() const { return margin; }

    static constexpr auto Fields() { return FieldsOf<Component>(Field{"margin", &Mask::margin}); }

private:
    void OnEnable() override;
    void OnDisable() override;

    Engine::Margins margin;
};

// Draws the graphic of its object a second time below it, in one colour.
class DropShadow : public Component {
public:
    float2 Offset() const { return offset; }
    void SetOffset(float2 value);
    Engine::Color Color() const { return color; }
    void SetColor(Engine::Color value);

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"offset", &DropShadow::offset}, Field{"color", &DropShadow::color});
    }

private:
    void OnEnable() override;
    void OnDisable() override;

    float2 offset{0, -6};
    Engine::Color color{0, 0, 0, 0.35f};
};

// Keeps its rectangle inside the part of the screen that no notch or rounded corner covers.
class SafeArea : public Component {
private:
    void OnEnable() override;
    void LateUpdate() override;

    Rectangle shares;
};

}  // namespace Pendra::Engine
