#include "sandbox/ShotAim.h"

#include <algorithm>
#include <optional>

#include "engine/Clock.h"
#include "engine/Transform.h"
#include "engine/input/Input.h"
#include "engine/rendering/Camera.h"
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

std::optional<float2> PlaceAtHeight(const Engine::Ray& ray, float height) {
    const float distance = (height - ray.origin.y) / ray.direction.y;
    const float3 place = ray.origin + ray.direction * distance;
    return distance > 0 ? std::optional(float2{place.x, place.z}) : std::nullopt;
}

}  // namespace

bool ShotAim::IsAiming() const {
    return Engine::Clock::Time() - lastMove < 1.8;
}

void ShotAim::Update() {
    const float2 move = MoveByKeys() + MoveByPointer();
    const bool isMoved = move.x != 0 || move.y != 0;
    if (!research->IsBallReady() || !(isMoved || isDragging)) {
        return;
    }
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
    const float length = std::clamp(Length(way), configuration.minShotRange + 0.2f, configuration.maxShotRange - 1);
    const float2 reached = float2{ball.x, ball.z} + NormalizeOr(way, {0, 1}) * length;

    constexpr float aboveAll = 300;
    const float3 above{reached.x, aboveAll, reached.y};
    if (const auto ground = research->GolfPhysics().Raycast(above, {0, -1, 0}, 2 * aboveAll)) {
        Transform().SetPosition(ground->position);
    }
}

float2 ShotAim::MoveByKeys() const {
    const auto axis = [](Key less, Key more) {
        return static_cast<float>(Input::Devices()[more].IsPressed - Input::Devices()[less].IsPressed);
    };
    const float3 ball = research->GolfPhysics().BallPosition(), target = Transform().Position();
    const float2 way{target.x - ball.x, target.z - ball.z};
    const float2 ahead = NormalizeOr(way, {0, 1}), right{ahead.y, -ahead.x};
    const float speed = 4 + 0.25f * Length(way);  // metres per second
    return (ahead * axis(Key::Down, Key::Up) + right * axis(Key::Left, Key::Right)) *
           (speed * Engine::Clock::DeltaTime());
}

// The ground under the pointer stays under it.
float2 ShotAim::MoveByPointer() {
    const Pointer pointer = CurrentPointer();
    if (pointer.hasJustPressed) {
        isDragging = !Engine::PointerInput::IsOver(pointer.position);
    }
    isDragging &= pointer.isDown;
    const Engine::Camera* camera = Engine::Camera::Main();
    if (!isDragging || !camera) {
        return {};
    }
    const float height = Transform().Position().y;
    const auto from = PlaceAtHeight(camera->ScreenPointToRay(pointer.position - pointer.delta), height);
    const auto to = PlaceAtHeight(camera->ScreenPointToRay(pointer.position), height);
    if (!from || !to) {
        return {};
    }
    constexpr float farthest = 15;  // near the horizon a small move would go a long way
    const float2 move = *to - *from;
    return move * std::min(1.0f, farthest / std::max(Length(move), 1e-6f));
}

}  // namespace Pendra::RD::Oskrel
