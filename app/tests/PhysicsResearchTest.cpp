#include <gtest/gtest.h>

#include "app/GameContent.h"
#include "engine/TestScene.h"
#include "engine/ui/ButtonWidget.h"
#include "sandbox/RDPhysicsResearch.h"
#include "sandbox/ShotAim.h"

namespace Pendra::Puttwave {
namespace {

using RD::Oskrel::RDPhysicsResearch, RD::Oskrel::ShotAim;

void ShootAt(float3 place) {
    Engine::FindObjectOfType<ShotAim>()->PlaceAt({place.x, place.z});
    for (Engine::ButtonWidget* button : Engine::FindObjectsOfType<Engine::ButtonWidget>()) {
        if (button->Name() == "Shoot") {
            button->Click();
        }
    }
}

TEST(PhysicsResearch, BringsLostBallsBackAndGoesFromHoleToHole) {
    Engine::TestScene scene;
    RegisterGameContent();
    Engine::SceneManager::Load("PhysicsResearch");
    scene.PlaySeconds(0.5);
    const auto& research = *Engine::FindObjectOfType<RDPhysicsResearch>();
    const float3 tee = research.Ball().Position();

    ShootAt({18, 0, 56});  // the pond
    scene.PlaySeconds(2);
    EXPECT_GT(Distance(research.Ball().Position(), tee), 20);
    scene.PlaySeconds(8);
    EXPECT_LT(Distance(research.Ball().Position(), tee), 0.01f);

    ShootAt(research.GolfPhysics().HolePosition());
    scene.PlaySeconds(12);
    EXPECT_FALSE(Engine::SceneManager::Find("SandpiperHole"));
    EXPECT_TRUE(Engine::SceneManager::Find("HeronLakeHole"));
}

}  // namespace
}  // namespace Pendra::Puttwave
