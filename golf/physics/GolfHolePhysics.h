// The hole: takes the ball that comes near enough.
#pragma once

#include "base/Event.h"
#include "math/Vectors.h"

namespace Pendra::Physics {

class GolfPhysicsWorld;
struct PhysicsHole;

class GolfHolePhysics {
public:
    Event<> OnGolfBallEnter;  // comes before the ball's stop, and again in each step in which the ball lies inside

    GolfHolePhysics(GolfPhysicsWorld& physicsWorld, const PhysicsHole& hole);

    // Called after the ball's rules in each step.
    void PhysicsUpdate();

    bool IsPositionInsideHole(float3 place) const { return LengthSquared(place - position) <= radiusSquared; }
    float3 Position() const { return position; }
    void SetPosition(float3 value) { position = value; }
    float3 EntrancePosition() const { return entrancePosition; }

private:
    GolfPhysicsWorld& physicsWorld;
    float3 position;
    float3 entrancePosition;
    float radiusSquared;
};

}  // namespace Pendra::Physics
