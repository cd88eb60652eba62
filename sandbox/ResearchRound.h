// Plays the physics research hole after hole: loads each with its ball, tells what became of a shot and brings lost
// balls back.
#pragma once

#include "engine/Routine.h"
#include "engine/Scene.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/TextWidget.h"
#include "sandbox/BallCamera.h"
#include "sandbox/RDPhysicsResearch.h"

namespace Pendra::RD::Oskrel {

struct ResearchHole {
    std::string name;
    std::string scene;
    Ref<Physics::PhysicsLevelData> level;

    static constexpr auto Fields() {
        return FieldsOf(Field{"name", &ResearchHole::name}, Field{"scene", &ResearchHole::scene}.Required(),
                        Field{"level", &ResearchHole::level}.Required());
    }
};

class ResearchRound : public Engine::Component {
public:
    void PlayHole(int index);

    static constexpr auto Fields() {
        using This = ResearchRound;
        return FieldsOf<Component>(
            Field{"holes", &This::holes}.Required(), Field{"researchTemplate", &This::researchTemplate}.Required(),
            Field{"ballCamera", &This::ballCamera}.Required(), Field{"shootButton", &This::shootButton}.Required(),
            Field{"nextButton", &This::nextButton}.Required(), Field{"title", &This::title}.Required(),
            Field{"message", &This::message}.Required(), Field{"hint", &This::hint}.Required());
    }

private:
    void Start() override;
    void Update() override { ShowState(); }

    void PlayNextHole() { PlayHole((current + 1) % static_cast<int>(holes.size())); }
    void AimAtHole();
    void ShowState();
    // How to aim, or how far the shot goes while the player does.
    std::string Hint() const;
    void Shoot();
    void HandleStop();
    Engine::Routine CelebrateHole();
    Engine::Routine BringBallBack(std::string told);

    std::vector<ResearchHole> holes;
    Ref<RDPhysicsResearch> researchTemplate;  // switched off, so that it wakes with its level
    Ref<BallCamera> ballCamera;
    Ref<Engine::ButtonWidget> shootButton, nextButton;
    Ref<Engine::TextWidget> title, message, hint;

    int current = 0;
    Ref<Engine::Scene> holeScene;
    Ref<RDPhysicsResearch> research;
    Physics::GolfBallPhysicsState lastLie;  // the ball when it was last ready
};

}  // namespace Pendra::RD::Oskrel
