/*
 * Plays the PhysicsResearch scene and checks what follows a shot: where the ball goes, which
 * effects appear and what the camera sees. Each test loads the scene into its own TestScene and
 * moves time on with PlaySeconds. Shots go through ShootAt, which uses the aim and the button of
 * the scene, so the controls are tested along with the physics.
 */
#include <gtest/gtest.h>

#include <set>

#include "app/GameContent.h"
#include "engine/TestScene.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/ui/ButtonWidget.h"
#include "sandbox/RDPhysicsResearch.h"
#include "sandbox/ShotAim.h"

namespace Pendra::Puttwave {
namespace {

using RD::Oskrel::RDPhysicsResearch, RD::Oskrel::ShotAim;

// Aims at the x and z of the place, whose height is ignored, and clicks the buttons called Shoot.
// If there is none, nothing is shot.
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
    // Shows that the ball did leave the tee. Otherwise the last check, that it lies there again,
    // would pass without a shot.
    EXPECT_GT(Distance(research.Ball().Position(), tee), 20);
    // The times add up: 4.3 seconds after the shot the ball lies still but isn't ready, and after
    // 10 seconds it is back within a centimetre-sized 0.01 of the tee.
    scene.PlaySeconds(2.3);
    EXPECT_TRUE(research.BallPhysics().IsStopped());
    EXPECT_FALSE(research.IsBallReady()) << "nobody aims from the bottom of the pond";
    scene.PlaySeconds(5.7);
    EXPECT_TRUE(research.IsBallReady());
    EXPECT_LT(Distance(research.Ball().Position(), tee), 0.01f);

    ShootAt(research.GolfPhysics().HolePosition());
    scene.PlaySeconds(12);
    // A ball in the hole has to swap the scenes: the first hole is gone and the next one is there.
    EXPECT_FALSE(Engine::SceneManager::Find("SandpiperHole"));
    EXPECT_TRUE(Engine::SceneManager::Find("HeronLakeHole"));
}

TEST(PhysicsResearch, ThrowsUpWhatTheBallLandsOn) {
    Engine::TestScene scene;
    RegisterGameContent();
    Engine::SceneManager::Load("PhysicsResearch");
    scene.PlaySeconds(0.5);
    const float3 bunker{-9.5f, 0, 91.5f}, green{0, 0, 93};
    for (const auto& [place, thrown] : {std::pair(bunker, "Dust"), std::pair(green, "Grass")}) {
        ShootAt(place);
        std::set<std::string> seen;
        // Looks 80 times, 0.1 seconds apart, for 8 seconds in all, since an effect may have
        // particles only for a short while.
        for (int i = 0; i < 80; ++i) {
            scene.PlaySeconds(0.1);
            for (const Engine::ParticleSystem* effect : Engine::FindObjectsOfType<Engine::ParticleSystem>()) {
                if (effect->ParticleCount() > 0) {
                    seen.insert(effect->Name());
                }
            }
        }
        // The sets have to be equal, so a second effect fails the test just as a missing one does.
        EXPECT_EQ(seen, std::set<std::string>{thrown});
    }
}

TEST(PhysicsResearch, SeesTheBallOverTheLipOfABunker) {
    Engine::TestScene scene;
    RegisterGameContent();
    Engine::SceneManager::Load("PhysicsResearch");
    scene.PlaySeconds(0.1);
    Physics::GolfPhysics& physics = Engine::FindObjectOfType<RDPhysicsResearch>()->GolfPhysics();
    // A ray from a height of 50 straight down finds the ground at this spot, and the ball is set
    // 0.05 above it. The result is used unchecked, so the spot has to have ground.
    physics.SetBallPosition(physics.Raycast({-10.2f, 50, 93.6f}, {0, -1, 0}, 100)->position + float3{0, 0.05f, 0});
    Engine::FindObjectOfType<ShotAim>()->PlaceAt({5, 100});
    scene.PlaySeconds(6);

    const float3 ball = physics.BallPosition() + float3{0, 0.1f, 0};
    // The ray starts 0.1 above the ball's position and is just as long as the way to the camera,
    // so only what stands between the two can block it.
    const float3 way = Engine::Camera::Main()->Transform().Position() - ball;
    EXPECT_FALSE(physics.Raycast(ball, Normalize(way), Length(way)));
}

}  // namespace
}  // namespace Pendra::Puttwave
