#include "golf/gameplay/GolfHole.h"

#include "engine/GameObject.h"
#include "engine/rendering/ParticleSystem.h"

namespace Pendra::Puttwave {

void GolfHole::SetParticlesActive(bool active) {
    if (ballInHoleParticles) {
        ballInHoleParticles->GameObject().SetActive(active);
    }
}

void GolfHole::SetFlagInWindDirection(float x, float z) {
    // Its right side points against the wind, so that the cloth, which lies to the left, blows with it.
    if (flagTransform && (x != 0 || z != 0)) {
        flagTransform->SetRotation(LookRotation({z, 0, -x}));
    }
}

bool GolfHole::Raycast(const Engine::Ray& ray, float3& position) const {
    position = {};
    const float3 target = targetTransform->Position();
    const float distance = (target.y - ray.origin.y) / ray.direction.y;
    if (!(distance >= 0 && std::isfinite(distance))) {
        return false;
    }
    position = ray.origin + ray.direction * distance;
    return LengthSquared(position - target) < holeSize * holeSize;
}

Physics::PhysicsHoleData GolfHole::Export() const {
    return {holeRadius, Transform().Position(), targetTransform->Position()};
}

}  // namespace Pendra::Puttwave
