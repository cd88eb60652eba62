// The practice hole plays itself: animation, cameras and effects at work together.
#include <gtest/gtest.h>

#include "app/GameContent.h"
#include "engine/TestScene.h"
#include "engine/cameras/CameraBrain.h"

namespace Pendra::Puttwave {
namespace {

TEST(PracticeHole, IsPlayedFromTheWalkToTheCheersAndAgain) {
    RegisterGameContent();
    Engine::TestScene scene;
    Engine::SceneManager::Load("PracticeHole");
    auto& brain = *Engine::FindObjectOfType<Engine::CameraBrain>();
    // Stays null if no transform is called Ball, which the assertion after the loop reports before
    // the pointer is used.
    const Engine::Transform* ball = nullptr;
    for (const auto* each : Engine::FindObjectsOfType<Engine::Transform>()) {
        if (each->Name() == "Ball") ball = each;
    }
    ASSERT_TRUE(ball);

    std::vector<std::string> views;
    // Starts as true and is set only when the swing view comes up. If that view never comes, the
    // comparison of the views fails instead.
    bool waited = true;  // for the club
    const float3 tee = ball->Position();
    brain.CameraActivated.Add(&brain, [&](Ref<Engine::VirtualCamera> incoming, Ref<Engine::VirtualCamera>) {
        views.push_back(incoming->Name());
        if (incoming->Name() == "Swing view") waited = ball->Position() == tee;
    });
    // Six views make one full round and the start of the next. The limit of 60 seconds ends the
    // test if the hole gets stuck.
    for (int second = 0; second < 60 && views.size() < 6; ++second) scene.PlaySeconds(1);
    EXPECT_EQ(views, (std::vector<std::string>{"Walk view", "Wait view", "Swing view", "Flight view", "Cheer view",
                                               "Walk view"}));
    EXPECT_TRUE(waited);
    // The second walk has begun by now, so the ball has to lie exactly where it started.
    EXPECT_EQ(ball->Position(), tee);
}

}  // namespace
}  // namespace Pendra::Puttwave
