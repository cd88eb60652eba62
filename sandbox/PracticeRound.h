// A golfer who plays a hole again and again for whoever watches. He walks up, waits, swings and cheers, and the views
// change with him.
#pragma once

#include <initializer_list>

#include "engine/Routine.h"
#include "engine/Transform.h"
#include "engine/animation/Animator.h"
#include "engine/cameras/VirtualCamera.h"

namespace Pendra::Puttwave {

// Sits beside the golfer's Animator. He faces the ball, and the hole lies to his left.
class PracticeRound : public Engine::Component, public Engine::ClipEventListener {
public:
    // The clips' event at which the club meets the ball.
    void OnClipEvent(const std::string& name) override;

    static constexpr auto Fields() {
        return FieldsOf<Component>(
            Field{"ball", &PracticeRound::ball}, Field{"fans", &PracticeRound::fans},
            Field{"hole", &PracticeRound::hole}, Field{"club", &PracticeRound::club},
            Field{"walk", &PracticeRound::walk}.Between(0, 100), Field{"walkView", &PracticeRound::walkView},
            Field{"waitView", &PracticeRound::waitView}, Field{"swingView", &PracticeRound::swingView},
            Field{"flightView", &PracticeRound::flightView}, Field{"cheerView", &PracticeRound::cheerView});
    }

private:
    void Start() override;

    Engine::Routine Play();
    Engine::Routine WalkUp();
    Engine::Routine Fly(float3 from, float3 to);
    void ChangeTo(const char* state, float seconds = 0.25f);
    // The fans stand below one object, each with an Animator.
    void LetFans(std::initializer_list<const char*> states);
    void Show(const Ref<Engine::VirtualCamera>& view);

    Ref<Engine::Transform> ball, hole, fans;
    std::string club;  // a template
    float walk = 5;    // metres

    Ref<Engine::VirtualCamera> walkView, waitView, swingView, flightView, cheerView;

    float3 stance{}, tee{};
    bool isBallInHole = false;
};

}  // namespace Pendra::Puttwave
