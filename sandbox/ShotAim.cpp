/*
 * Turns keys and pointer drags into a move in metres over the ground, as seen from the ball, and
 * puts the target there. Update adds up both moves each frame and hands the new place to PlaceAt,
 * which keeps it within the shot's range and drops it onto the ground. Moves grow with the
 * distance from ball to target, so far targets do not feel slow.
 */
#include "sandbox/ShotAim.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Transform.h"
#include "engine/input/Input.h"
#include "engine/rendering/Screen.h"
#include "engine/ui/PointerInput.h"
#include "sandbox/RDPhysicsResearch.h"

namespace Pendra::RD::Oskrel {

namespace {

using Engine::Input, Engine::Key;

// The finger, or else the mouse with its button down.
struct Pointer {
    bool isDown = false, hasJustPressed = false;
    float2 position{}, delta{};
};
Pointer CurrentPointer() {
    const Engine::TouchControl& touch = Input::Devices().PrimaryTouch();
    if (touch.IsInProgress()) {
        return {touch.Press.IsPressed, touch.Press.WasPressedThisFrame, touch.Position, touch.Delta};
    }
    const Engine::Mouse& mouse = Input::Devices().Mouse();
    const Engine::ButtonControl& button = mouse[Engine::MouseButton::Left];
    return {button.IsPressed, button.WasPressedThisFrame, mouse.Position, mouse.Delta};
}

}  // namespace

bool ShotAim::IsAiming() const {
    return Engine::Clock::Time() - lastMove < 1.8;
}

void ShotAim::Update() {
    const float2 move = MoveByKeys() + MoveByPointer();
    const bool isMoved = move.x != 0 || move.y != 0;
    // The moves are read before this check, so isDragging follows presses and releases even while
    // the ball is not ready.
    if (!research->IsBallReady() || !(isMoved || isDragging)) {
        return;
    }
    // Renewed during a drag without movement too, so a finger held still counts as aiming.
    lastMove = Engine::Clock::Time();
    if (isMoved) {
        const float3 place = Transform().Position();
        PlaceAt(float2{place.x, place.z} + move);
    }
}

void ShotAim::PlaceAt(float2 place) {
    const Physics::GolfPhysicsConfiguration& configuration = research->GolfPhysics().Configuration();
    const float3 ball = research->GolfPhysics().BallPosition();
    const float2 way = place - float2{ball.x, ball.z};
    // The margins keep the target off both limits of the range. std::clamp needs the lower bound
    // not to exceed the upper one.
    const float length = std::clamp(Length(way), configuration.minShotRange + 0.2f, configuration.maxShotRange - 1);
    const float2 reached = float2{ball.x, ball.z} + NormalizeOr(way, {0, 1}) * length;

    constexpr float aboveAll = 300;
    const float3 above{reached.x, aboveAll, reached.y};
    // The ray starts at 300 and reaches down to -300. Where it hits nothing, the target stays
    // where it was.
    if (const auto ground = research->GolfPhysics().Raycast(above, {0, -1, 0}, 2 * aboveAll)) {
        Transform().SetPosition(ground->position);
    }
}

float2 ShotAim::MoveByKeys() const {
    const auto axis = [](Key less, Key more) {
        return static_cast<float>(Input::Devices()[more].IsPressed - Input::Devices()[less].IsPressed);
    };
    // With the target 40 metres away this gives 4 + 10 = 14.
    const float speed = 4 + 0.25f * ShotLength();  // metres per second
    return OverGround({axis(Key::Left, Key::Right), axis(Key::Down, Key::Up)}) * (speed * Engine::Clock::DeltaTime());
}

// The target keeps about under the finger where it is seen from above. Behind the ball the same move leads as far:
// there the ground under the finger may lie at the horizon.
float2 ShotAim::MoveByPointer() {
    const Pointer pointer = CurrentPointer();
    if (pointer.hasJustPressed) {
        // Decided once, at the press: one that starts on the interface never becomes a drag, even
        // if it slides off.
        isDragging = !Engine::PointerInput::IsOver(pointer.position);
    }
    isDragging &= pointer.isDown;
    if (!isDragging) {
        return {};
    }
    const float2 share = pointer.delta / static_cast<float>(Engine::Screen::Size().y);
    // At 40 metres this is 24, so dragging a tenth of the screen's height moves the target 2.4
    // metres sideways or 3.6 ahead.
    const float screen = 12 + 0.3f * ShotLength();  // metres
    return OverGround({share.x * screen, share.y * screen * 1.5f});
}

float ShotAim::ShotLength() const {
    return Distance(research->GolfPhysics().BallPosition(), Transform().Position());
}

float2 ShotAim::OverGround(float2 move) const {
    const float3 way = Transform().Position() - research->GolfPhysics().BallPosition();
    // A quarter turn: facing +Z, (0, 1), the right is +X, (1, 0).
    const float2 ahead = NormalizeOr(float2{way.x, way.z}, {0, 1}), right{ahead.y, -ahead.x};
    return right * move.x + ahead * move.y;
}

}  // namespace Pendra::RD::Oskrel
