#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/TestScene.h"

namespace Pendra::Engine {
namespace {

using testing::ElementsAre;

std::vector<std::string> calls;

class Recorder : public Component {
    void Awake() override { calls.push_back("Awake"); }
    void OnEnable() override { calls.push_back("OnEnable"); }
    void Start() override { calls.push_back("Start"); }
    void FixedUpdate() override { calls.push_back("FixedUpdate"); }
    void Update() override { calls.push_back("Update"); }
    void LateUpdate() override { calls.push_back("LateUpdate"); }
    void OnDisable() override { calls.push_back("OnDisable"); }
    void OnDestroy() override { calls.push_back("OnDestroy"); }
};

std::vector<std::string> TakeCalls() {
    return std::exchange(calls, {});
}

TEST(Lifecycle, CallsTheHooksInOrder) {
    TestScene scene;
    TakeCalls();
    auto& recorder = scene.Add<Recorder>();
    EXPECT_THAT(TakeCalls(), ElementsAre("Awake", "OnEnable"));
    scene.PlayFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("Start", "FixedUpdate", "Update", "LateUpdate"));
    recorder.SetEnabled(false);
    scene.PlayFrame();
    recorder.SetEnabled(true);
    scene.PlayFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("OnDisable", "OnEnable", "FixedUpdate", "Update", "LateUpdate"));
    const Ref<Recorder> ref = &recorder;
    Destroy(recorder.GameObject());
    EXPECT_FALSE(ref);
    EXPECT_THAT(TakeCalls(), ElementsAre("OnDisable", "OnDestroy"));
    scene.PlayFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre());
}

}  // namespace
}  // namespace Pendra::Engine
