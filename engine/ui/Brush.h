// How graphics draw: with flat shapes that all share one shader and one texture, so that a whole canvas is a few draw
// calls.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/rendering/FlatBatch.h"
#include "engine/ui/Rectangle.h"

namespace Pendra::Engine {

// Moves and turns on a plane: what remains of a transform when one looks straight at the canvas.
struct Placement2 {
    float2 right{1, 0}, up{0, 1}, origin{};

    constexpr float2 Point(float2 p) const { return right * p.x + up * p.y + origin; }
    constexpr float2 Direction(float2 d) const { return right * d.x + up * d.y; }
    constexpr Placement2 operator*(const Placement2& inner) const {
        return {Direction(inner.right), Direction(inner.up), Point(inner.origin)};
    }
    // The box around a rectangle after the transformation.
    Rectangle Around(const Rectangle& rectangle) const;
    // Where a point comes from; far away if everything is squeezed into a line.
    float2 Inverse(float2 point) const;

    bool operator==(const Placement2&) const = default;
};

struct BoxLook {
    Color top{}, bottom{};
    float radius = 0;     // of the corners
    float thickness = 0;  // of a frame; 0 fills the box
    float softness = 0;   // over which the edge fades, outwards and inwards
};

class Brush {
public:
    explicit Brush(FlatBatch& batch) : batch(&batch) {}

    // --- Where and how everything is drawn from now on; set by the canvas
    struct Surroundings {
        Placement2 placement;
        Rectangle clip;
        Color tint;
        float grey = 0;             // how much colour is lost, from 0 to 1
        bool isSilhouette = false;  // only the tint's colour is seen
        const Material* material = nullptr;
        float pixelsPerUnit = 1;

        bool operator==(const Surroundings&) const = default;
    };
    void SetSurroundings(const Surroundings& value) { surroundings = value; }

    // --- For graphics, in the space of their rectangle

    // How large things appear on the screen.
    float PixelsPerUnit() const { return surroundings.pixelsPerUnit; }

    void Box(const Rectangle& area, const BoxLook& look);
    // `from` lies on the texture, from 0 to 1. None is the shared one (Atlas.h).
    void Picture(const Rectangle& area, const Rectangle& from, Color color, float cornerRadius = 0,
                 Ref<Texture> texture = {});
    // A letter of the shared texture: `edge` tells how far from the letter's outline (0.5) its edge is drawn, and
    // `softness` over how much of the distance it fades.
    struct Letter {
        Rectangle area, from;
        Color top, bottom;
        float edge = 0.5f, softness = 0;
    };
    void Draw(const Letter& letter);

    // The points p with Dot(p, normal) >= distance.
    struct HalfPlane {
        float2 normal{};
        float distance = 0;
    };
    // What lies in all of them, at most three.
    using Region = std::vector<HalfPlane>;
    // From now on only what lies in one of these parts is drawn; without any everything is.
    void SetRegions(std::span<const Region> value) { regions.assign(value.begin(), value.end()); }

private:
    void Add(std::span<const FlatVertex, 4> corners, Ref<Texture> texture);
    FlatVertex Corner(float2 position, float2 coordinate, Color color, float4 shape, float4 detail) const;

    FlatBatch* batch;
    Surroundings surroundings;
    std::vector<Region> regions;
};

}  // namespace Pendra::Engine
