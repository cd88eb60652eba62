/*
 * Moves the object to the ball, turns the canvas and writes the material's name; without physics,
 * a world or a camera it leaves all as it was.
 */
#include "golf/gameplay/UIDebugMaterial.h"

#include "golf/gameplay/PhysicsSystem.h"

namespace Pendra::Debugging {

void UIDebugMaterial::Update() {
    const auto physics = Physics::PhysicsSystem::Instance();
    const Engine::Camera* seenBy = camera ? camera.Get() : Engine::Camera::Main();
    if (!physics || !physics->GolfPhysics() || !seenBy) {
        return;
    }
    Transform().SetPosition(physics->GolfPhysics()->BallPosition());
    // Read after the move, which may have carried the canvas along.
    const float3 place = canvasTransform->Position();
    canvasTransform->LookAt(place + (place - seenBy->Transform().Position()));
    text->SetText(physics->GolfPhysics()->BallMaterial().name);
}

}  // namespace Pendra::Debugging
