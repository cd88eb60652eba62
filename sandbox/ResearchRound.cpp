/*
 * Leads the player through a list of holes. PlayHole replaces the scene and the research object,
 * aims and hands both to the camera. From then on the stop event decides how it goes on:
 * celebrate, bring the ball back or aim anew. ShowState remembers the lie while the ball is ready,
 * and BringBallBack relies on it.
 */
#include "sandbox/ResearchRound.h"

#include <cmath>

#include "engine/SceneManager.h"
#include "engine/rendering/Camera.h"
#include "golf/gameplay/GolfBall.h"
#include "golf/gameplay/GolfHole.h"
#include "sandbox/ShotAim.h"

namespace Pendra::RD::Oskrel {

namespace {

// Players are shown yards.
std::string Yards(float metres) {
    return std::to_string(std::lround(metres * 1.2f)) + " yd";
}

// The hole is seen through the round's own camera, so those that its scene brings along must not
// draw too.
void SwitchOffCameras(const Engine::Scene& scene) {
    for (const Engine::GameObject* object : scene.RootObjects()) {
        for (Engine::Camera* camera : object->GetComponentsInChildren<Engine::Camera>()) {
            camera->SetEnabled(false);
        }
    }
}

}  // namespace

void ResearchRound::Start() {
    shootButton->OnClick.Add(this, &ResearchRound::Shoot);
    nextButton->OnClick.Add(this, &ResearchRound::PlayNextHole);
    PlayHole(0);
}

void ResearchRound::PlayHole(int index) {
    // A celebration or a return still waiting would otherwise act on the next hole.
    StopAllRoutines();
    // There is nothing to clear away before the first hole.
    if (research) {
        Engine::Destroy(research->GameObject());
        Engine::SceneManager::Unload(*holeScene);
    }
    current = index;
    // Throws if there is no such hole, also when the list is empty.
    const ResearchHole& hole = holes.at(static_cast<std::size_t>(index));
    holeScene = &Engine::SceneManager::Load(hole.scene, Engine::LoadMode::Additive);
    SwitchOffCameras(*holeScene);

    research = &Engine::Instantiate(*researchTemplate);
    // The order matters: waking creates the physics world from this data, and GolfPhysics() can't
    // be used before. The template therefore has to be inactive.
    research->SetPhysicsLevelData(hole.level);
    research->GameObject().SetActive(true);
    research->GolfPhysics().OnGolfBallStop().Add(this, &ResearchRound::HandleStop);
    research->GolfPhysics().SetBallPosition(research->GolfPhysics().BallPosition());  // learns what it lies on
    // Before the camera follows, since it jumps to a place that depends on the target.
    AimAtHole();
    ballCamera->Follow(*research, *research->Target().GetComponent<ShotAim>());
    message->SetText("");
    ShowState();
}

// A tenth short of it, since the ball rolls on about as far.
void ResearchRound::AimAtHole() {
    const float3 place = Lerp(research->GolfPhysics().BallPosition(), research->GolfPhysics().HolePosition(), 0.9f);
    research->Target().GetComponent<ShotAim>()->PlaceAt({place.x, place.z});
}

void ResearchRound::ShowState() {
    const bool isReady = research->IsBallReady();
    shootButton->SetInteractable(isReady);
    hint->SetText(isReady ? Hint() : "");
    // Not updated while the ball moves or is lost, so it still holds the state before the shot.
    if (isReady) {
        lastLie = research->BallPhysics().State();
    }
    const Physics::GolfPhysics& physics = research->GolfPhysics();
    const float toHole = Distance(physics.BallPosition(), physics.HolePosition());
    const std::string lie = isReady ? ", " + physics.BallMaterial().name : "";
    title->SetText(holes[static_cast<std::size_t>(current)].name + "\n<size=42>" + Yards(toHole) + " to the hole" +
                   lie);
}

std::string ResearchRound::Hint() const {
    const Engine::Transform& target = research->Target();
    return target.GetComponent<ShotAim>()->IsAiming()
               ? Yards(Distance(research->GolfPhysics().BallPosition(), target.Position()))
               : "Drag to aim";
}

void ResearchRound::Shoot() {
    // The ball leaves in the next physics step, not within this call.
    research->ShootBall();
}

void ResearchRound::HandleStop() {
    if (research->BallPhysics().IsInHole()) {
        StartRoutine(CelebrateHole());
    } else if (research->BallPhysics().HasTouchedWater()) {
        research->Ball().GetComponent<Puttwave::GolfBall>()->SetIsVisible(false);
        StartRoutine(BringBallBack("Splash!\nPlay it again"));
    } else if (research->IsBallLost()) {
        StartRoutine(BringBallBack("Out of bounds!\nPlay it again"));
    } else {
        AimAtHole();
    }
}

Engine::Routine ResearchRound::CelebrateHole() {
    message->SetText("In the hole!");
    Engine::FindObjectOfType<Puttwave::GolfHole>()->ShowBallInHoleParticles();
    co_await Seconds(3);
    PlayNextHole();
}

// The text is taken by value, because the routine still runs when the caller's string is gone.
Engine::Routine ResearchRound::BringBallBack(std::string told) {
    message->SetText(told);
    co_await Seconds(1.6);
    message->SetText("");

    // The physics must be set back too, since each physics step copies its position to the visible
    // ball.
    research->GolfPhysics().GolfPhysicsWorld().GolfBallPhysics().SetState(lastLie);
    auto& ball = *research->Ball().GetComponent<Puttwave::GolfBall>();
    ball.SetPosition(lastLie.position);
    ball.SetIsVisible(true);
    // After the move, or the trail would stretch from where the ball was lost to the old lie.
    ball.ClearTrail();
}

}  // namespace Pendra::RD::Oskrel
