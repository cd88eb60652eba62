/*
 * Answers the shot, bounce and stop events of the golf physics with sounds and particles. Start
 * subscribes the handlers, and each of them first moves this object to the ball and then chooses
 * by the ball's speed, ground and state.
 */
#include "sandbox/BallEffects.h"

#include <algorithm>

#include "engine/Transform.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/sound/AudioSource.h"
#include "sandbox/RDPhysicsResearch.h"

namespace Pendra::RD::Oskrel {

void BallEffects::Start() {
    Physics::GolfPhysics& physics = research->GolfPhysics();
    physics.OnGolfBallShot().Add(this, &BallEffects::HandleShot);
    physics.OnGolfBallBounce().Add(this, &BallEffects::HandleBounce);
    physics.OnGolfBallStop().Add(this, &BallEffects::HandleStop);
}

void BallEffects::MoveToBall() {
    Transform().SetPosition(research->GolfPhysics().BallPosition());
}

void BallEffects::HandleShot() {
    MoveToBall();
    sound->PlayOneShot(*hitClip);
}

void BallEffects::HandleBounce() {
    MoveToBall();
    const Physics::GolfBallPhysics& ball = research->BallPhysics();
    const float speed = Length(ball.Velocity());
    // Full volume from a speed of 10 on; a speed of 4 gives 0.4.
    sound->PlayOneShot(*bounceClip, std::min(speed / 10, 1.0f));
    const bool isSwallowed = !ball.PhysicsMaterial().canBounceOn;  // as by sand, which leaves it hardly any speed
    // Slow bounces throw up nothing, except on ground that swallows the ball.
    if ((speed > 3 || isSwallowed) && !ball.HasTouchedWater()) {
        (IsOnGrass() ? grass : dust)->Play();
    }
}

bool BallEffects::IsOnGrass() const {
    const std::string& ground = research->BallPhysics().PhysicsMaterial().name;
    // Matched by name. A ground that is not in the list, or an empty list, means dust.
    return std::ranges::any_of(grassyGrounds, [&](const auto& each) { return each->materialName == ground; });
}

void BallEffects::HandleStop() {
    MoveToBall();
    // Water goes first, so a wet ball never sounds as if holed. Other stops are silent.
    if (research->BallPhysics().HasTouchedWater()) {
        splash->Play();
        sound->PlayOneShot(*splashClip);
    } else if (research->BallPhysics().IsInHole()) {
        sound->PlayOneShot(*holeClip);
    }
}

}  // namespace Pendra::RD::Oskrel
