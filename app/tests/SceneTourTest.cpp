// The whole game at work: holes come and go behind the loading screen, with sound.
#include <gtest/gtest.h>

#include <algorithm>

#include "app/GameContent.h"
#include "core/audio/AudioSystem.h"
#include "core/debugging/DebugWidgets.h"
#include "core/scenes/SceneSystem.h"
#include "engine/PersistentFolder.h"
#include "engine/TestScene.h"
#include "engine/rendering/Rendering.h"
#include "engine/sound/SoundDevice.h"
#include "engine/tests/TestFolder.h"
#include "engine/ui/ButtonWidget.h"

namespace Pendra::Puttwave {
namespace {

using Engine::SceneManager;

TEST(SceneTour, GoesFromHoleToHoleWithSound) {
    // Gives the persistent folder a place of its own for the test, before any scene is loaded.
    const Engine::TestFolder playersFiles;
    Engine::PersistentFolder::Move(playersFiles.Path());
    RegisterGameContent();
    const Engine::Rendering rendering({.size = {64, 64}});
    const Engine::SoundDevice device(Engine::SoundOutput::None);
    Engine::TestScene scene;
    SceneManager::Load("SceneTour");

    // Each round waits until its hole is the active scene and then clicks a button to go on. The
    // click in the first round is what brings the second hole.
    for (const char* hole : {"SandpiperHole", "HeronLakeHole"}) {
        bool wasLoadingShown = false;
        float progress = 0, loudest = 0;
        // Ends as soon as the hole is active, and after 200 frames at the latest, so a tour that
        // is stuck fails below instead of hanging.
        for (int frame = 0; frame < 200 && SceneManager::ActiveScene().Name() != hole; ++frame) {
            scene.PlayFrame();
            // Remembered over all frames, because the loading screen has to be gone again by the
            // end.
            wasLoadingShown = wasLoadingShown || SceneManager::Find("Loading");
            if (const auto* loader = Scenes::SceneSystem::Instance()->RunnigSceneLoader()) {
                // The highest value is kept, since there may be no loader left to ask once the
                // hole is active.
                progress = std::max(progress, loader->Progress());
            }
            // The device has no speakers, but its last frame of samples can still be measured.
            loudest = std::max(loudest, std::ranges::max(device.LastFrame()));
        }
        // Gives the loading screen a few frames to go away before that is checked.
        scene.PlayFrames(3);
        EXPECT_EQ(SceneManager::ActiveScene().Name(), hole);
        EXPECT_TRUE(wasLoadingShown);
        EXPECT_EQ(SceneManager::Find("Loading"), nullptr);
        EXPECT_EQ(progress, 1);
        EXPECT_GT(loudest, 0.01f);
        Engine::FindObjectOfType<Engine::ButtonWidget>()->Click();
    }
    EXPECT_EQ(SceneManager::Find("SandpiperHole"), nullptr);

    const auto audio = Audio::AudioSystem::Instance();
    // This button has to mute the music and leave the other sounds on.
    Engine::FindObjectOfType<Debugging::UIDebugToggle>()->GetComponent<Engine::ButtonWidget>()->Click();
    EXPECT_TRUE(audio->Music().IsMuted());
    EXPECT_FALSE(audio->Sound().IsMuted());
}

}  // namespace
}  // namespace Pendra::Puttwave
