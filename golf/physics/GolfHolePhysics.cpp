/*
 * Ends a shot in the hole: a ball whose position lies within the hole's sphere is marked,
 * announced and then stopped.
 */
#include "golf/physics/GolfHolePhysics.h"

#include "golf/physics/GolfPhysicsWorld.h"

namespace Pendra::Physics {

GolfHolePhysics::GolfHolePhysics(GolfPhysicsWorld& physicsWorld, const PhysicsHole& hole)
    : physicsWorld(physicsWorld),
      position(hole.position),
      entrancePosition(hole.entrancePosition),
      radiusSquared(hole.radius * hole.radius) {}

void GolfHolePhysics::PhysicsUpdate() {
    GolfBallPhysics& ball = physicsWorld.GolfBallPhysics();
    if (IsPositionInsideHole(ball.Position())) {
        // Marked before the event, so that whoever hears it already finds the ball in the hole.
        ball.SetInHole();
        OnGolfBallEnter.Raise();
        ball.StopBall();
    }
}

}  // namespace Pendra::Physics
