// A golfer who plays a hole again and again for whoever watches. He walks up, waits, swings and cheers, and the views
// change with him.
#pragma once

#include <initializer_list>

#include "engine/Routine.h"
#include "engine/Transform.h"
#include "engine/animation/Animator.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/sound/AudioSource.h"

namespace Pendra::Puttwave {

// Sits beside the golfer's Animator. He faces the ball, and the hole lies to his left.
class PracticeRound : public Engine::Component, public Engine::ClipEventListener {
public:
    // The clips' event at which the club meets the ball.
    void OnClipEvent(const std::string& name) override;

    static constexpr auto Fields() {
        using This = PracticeRound;
        return FieldsOf<Component>(Field{"ball", &This::ball}, Field{"hole", &This::hole}, Field{"fans", &This::fans},
                                   Field{"club", &This::club}, Field{"walk", &This::walk}.Between(0, 100),
                                   Field{"walkView", &This::walkView}, Field{"waitView", &This::waitView},
                                   Field{"swingView", &This::swingView}, Field{"flightView", &This::flightView},
                                   Field{"cheerView", &This::cheerView}, Field{"confetti", &This::confetti},
                                   Field{"sound", &This::sound}, Field{"hitClip", &This::hitClip},
                                   Field{"bounceClip", &This::bounceClip}, Field{"holeClip", &This::holeClip},
                                   Field{"applauseClip", &This::applauseClip});
    }

private:
    void Start() override;

    Engine::Routine Play();
    void PlaceBall();
    Engine::Routine WalkUp();
    Engine::Routine Wait();
    Engine::Routine Swing();
    Engine::Routine Fly(float3 from, float3 to);
    Engine::Routine Cheer();

    void ChangeTo(const char* state, float seconds = 0.25f);
    // The fans stand below one object, each with an Animator.
    void LetFans(std::initializer_list<const char*> states);
    void Hear(const Ref<const Engine::AudioClip>& clip, float volume = 1);
    void Show(const Ref<Engine::VirtualCamera>& view);

    Ref<Engine::Transform> ball, hole, fans;
    std::string club;  // a template
    float walk = 5;    // metres

    Ref<Engine::VirtualCamera> walkView, waitView, swingView, flightView, cheerView;

    Ref<Engine::ParticleSystem> confetti;
    Ref<Engine::AudioSource> sound;
    Ref<const Engine::AudioClip> hitClip, bounceClip, holeClip, applauseClip;

    float3 stance{}, tee{};
    bool isBallInHole = false;
};

}  // namespace Pendra::Puttwave
