/*
 * Plays one hole in an endless chain of routines. Start notes where golfer and ball stand, then
 * Play puts the ball back and awaits the walk, the wait, the swing and the cheer in turn. The
 * flight runs beside this chain: an event of the swing's clip starts Fly, which reports its end
 * through isBallInHole. Without that event Play stays at its wait for the flag.
 */
#include "sandbox/PracticeRound.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/GameObject.h"
#include "engine/SceneManager.h"

namespace Pendra::Puttwave {

using Engine::Clock;

namespace {

constexpr float walkSpeed = 1.5f;  // metres per second, as the clip steps

// The ball's way as it comes down, bounces and rolls out: each part ends at a share of the whole distance.
struct Leap {
    // The height is the peak above the tee, and a height of 0 means rolling.
    float end, height, seconds;
};
// For a hole 100 metres away the ball lands at 84, 93 and 96 metres and then rolls the rest, in
// 3.9 seconds altogether. The ends must rise, and the last must be 1 to reach the hole.
constexpr Leap leaps[] = {{0.84f, 7, 2.1f}, {0.93f, 0.8f, 0.7f}, {0.96f, 0.12f, 0.3f}, {1, 0, 0.8f}};

}  // namespace

void PracticeRound::Start() {
    // Kept because WalkUp and Fly move both, and each round starts from here again.
    stance = Transform().Position();
    tee = ball->Position();
    if (!club.empty()) {
        Engine::Instantiate(Engine::FindTemplate(club), GetComponent<Engine::Animator>()->HumanBone("Club").Get());
    }
    StartRoutine(Play());
}

void PracticeRound::ChangeTo(const char* state, float seconds) {
    GetComponent<Engine::Animator>()->CrossFade(Engine::Animator::StringToHash(state), seconds);
}

// Deals the states out in turn: of three, the first and the fourth fan get the same. The growing
// offset keeps fans with equal clips out of step. The list must not be empty, as its size divides.
void PracticeRound::LetFans(std::initializer_list<const char*> states) {
    if (!fans) return;
    std::size_t number = 0;
    for (Engine::Animator* fan : fans->GetComponentsInChildren<Engine::Animator>()) {
        const char* state = states.begin()[number % states.size()];
        fan->CrossFade(Engine::Animator::StringToHash(state), 0.3f, 0.37f * static_cast<float>(number));
        ++number;
    }
}

void PracticeRound::Hear(const Ref<const Engine::AudioClip>& clip, float volume) {
    if (sound && clip) sound->PlayOneShot(*clip, volume);
}

// Leaves one view enabled. If the wanted one isn't set, the others go off all the same.
void PracticeRound::Show(const Ref<Engine::VirtualCamera>& view) {
    for (const auto& each : {walkView, waitView, swingView, flightView, cheerView}) {
        if (each) each->SetEnabled(each == view);
    }
}

Engine::Routine PracticeRound::Play() {
    for (;;) {
        PlaceBall();
        LetFans({"Idle"});
        co_await WalkUp();
        co_await Wait();
        co_await Swing();
        // Swing returns before the club meets the ball, so the flight is awaited by its flag.
        co_await Until([this] { return isBallInHole; });
        co_await Cheer();
    }
}

void PracticeRound::PlaceBall() {
    ball->GameObject().SetActive(false);  // its trail doesn't come along
    ball->SetPosition(tee);
    ball->GameObject().SetActive(true);
    // Still set from the round before, it would let Play cheer without waiting for the flight.
    isBallInHole = false;
}

Engine::Routine PracticeRound::WalkUp() {
    Show(walkView);
    ChangeTo("WalkLong", 0);
    const float3 forward = Rotate(Transform().Rotation(), {0, 0, 1});
    // The distance shrinks after the wait, by the same DeltaTime that the check below adds back.
    // The sum is thus the distance of the frame before, which tells the frame that crosses 0.25.
    for (float left = walk; left > 0; left -= walkSpeed * Clock::DeltaTime()) {
        // The last step is already half a stop.
        if (left < 0.25f && left + walkSpeed * Clock::DeltaTime() >= 0.25f) ChangeTo("IdleBriefcaseLong", 0.4f);
        Transform().SetPosition(stance - forward * left);
        co_await NextFrame();
    }
    // The loop ends without showing the last partial step, so he is put exactly on his place.
    Transform().SetPosition(stance);
}

Engine::Routine PracticeRound::Wait() {
    Show(waitView);
    co_await Seconds(1.6);
    ChangeTo("IdleLong", 0.6f);
    co_await Seconds(1.8);
}

Engine::Routine PracticeRound::Swing() {
    Show(swingView);
    ChangeTo("SwingLong", 0.5f);
    GetComponent<Engine::Animator>()->Speed = 0;  // he stands over the ball
    co_await Seconds(1.6);
    // At speed 0 the shot's clip would never get to its event.
    GetComponent<Engine::Animator>()->Speed = 1;
    ChangeTo("ShotLong", 0.1f);
}

void PracticeRound::OnClipEvent(const std::string& name) {
    if (name != "Ball hitted") return;
    Hear(hitClip);
    StartRoutine(Fly(tee, hole->Position()));
}

// The places are taken by value, since the routine outlives the call that starts it.
Engine::Routine PracticeRound::Fly(float3 from, float3 to) {
    Show(flightView);
    float start = 0;
    for (const Leap& leap : leaps) {
        for (float passed = 0; passed < leap.seconds; passed += Clock::DeltaTime()) {
            const float t = passed / leap.seconds;
            // Halfway through its time the rolling ball has made 0.75 of its way, and it ends at
            // rest.
            const float share = leap.height > 0 ? t : t * (2 - t);  // rolling, it slows down
            float3 place = Lerp(from, to, start + (leap.end - start) * share);
            // A parabola that is 0 at both ends and peaks at half time: with a height of 7, a
            // quarter of the time gives 5.25.
            place.y = from.y + 4 * leap.height * t * (1 - t);
            ball->SetPosition(place);
            co_await NextFrame();
        }
        start = leap.end;
        // The landings get quieter, with volumes of 1, 0.4 and 0.06.
        if (leap.height > 0) Hear(bounceClip, std::min(leap.height / 2, 1.0f));
    }
    Hear(holeClip);
    ball->SetPosition(to - float3{0, 0.2f, 0});
    co_await Seconds(0.6);
    isBallInHole = true;
}

Engine::Routine PracticeRound::Cheer() {
    Show(cheerView);
    LetFans({"Happy", "Clap", "Clap"});
    Hear(applauseClip);
    if (confetti) confetti->Play();
    ChangeTo("FistPumpLong");
    co_await Seconds(2.5);
    ChangeTo("IdleBriefcaseLong");
    co_await Seconds(2);
}

}  // namespace Pendra::Puttwave
