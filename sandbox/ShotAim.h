// Lets the player move a shot's target over the ground: with the arrow keys, or by dragging it with finger or mouse.
#pragma once

#include "engine/Component.h"
#include "math/Vectors.h"

namespace Pendra::RD::Oskrel {

class RDPhysicsResearch;

// Stands on the target.
class ShotAim : public Engine::Component {
public:
    // The player moves the target, or did so a moment ago.
    bool IsAiming() const;
    // Onto the ground, as far as a shot reaches.
    void PlaceAt(float2 place);

    static constexpr auto Fields() { return FieldsOf<Component>(Field{"research", &ShotAim::research}.Required()); }

private:
    void Update() override;
    // Metres along X and Z in this frame.
    float2 MoveByKeys() const;
    float2 MoveByPointer();
    float ShotLength() const;
    // Metres to the right and ahead, as seen from the ball, along X and Z.
    float2 OverGround(float2 move) const;

    Ref<RDPhysicsResearch> research;
    bool isDragging = false;
    double lastMove = -1000;
};

}  // namespace Pendra::RD::Oskrel
