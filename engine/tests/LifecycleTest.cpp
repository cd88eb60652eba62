/*
 * Checks when components wake, update, switch off and end, also while they destroy one another,
 * and then how they are searched for and how the clock runs. The test components either write the
 * names of their hooks into one list or run a function that the test put into them. TestScene
 * plays frames on demand, after which a test compares the list or its counters with what it
 * expects. The list is shared by the tests, so it is emptied whenever it is read.
 */
#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include <functional>

#include "engine/TestScene.h"

namespace Pendra::Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::vector<std::string> calls;

// Hands out the entries and leaves an empty list, so two calls in a row show just what happened
// between them.
std::vector<std::string> TakeCalls() {
    return std::exchange(calls, {});
}

class Recorder : public Component {
    void Awake() override { Write("Awake"); }
    void OnEnable() override { Write("OnEnable"); }
    void Start() override { Write("Start"); }
    void FixedUpdate() override { Write("FixedUpdate"); }
    void Update() override { Write("Update"); }
    void LateUpdate() override { Write("LateUpdate"); }
    void OnDisable() override { Write("OnDisable"); }
    void OnDestroy() override { Write("OnDestroy"); }
    void OnApplicationPause(bool paused) override { Write(paused ? "Pause" : "Resume"); }
    void OnApplicationQuit() override { Write("Quit"); }

protected:
    virtual void Write(const std::string& hook) { calls.push_back(hook); }
};

// Writes only when it wakes and is enabled, with its object's name.
class Sleeper : public Component {
    void Awake() override { calls.push_back(Name() + " awakes"); }
    void OnEnable() override { calls.push_back(Name() + " is enabled"); }
};

class EarlySleeper : public Sleeper {
public:
    // A lower number goes first: this component wakes before those of its parents, although it
    // sits deepest in the hierarchy.
    static constexpr int ExecutionOrder = -1000;
};

// Runs whatever function a test has put into it. On an active object Awake runs within
// AddComponent, so awake has to be set while the object is still switched off.
class Actor : public Component {
public:
    std::function<void()> awake, update, destroy;

private:
    void Awake() override { Run(awake); }
    void Update() override { Run(update); }
    void OnDestroy() override { Run(destroy); }

    static void Run(const std::function<void()>& action) {
        // Calling an empty std::function would throw, and most tests set just one of the three.
        if (action) {
            action();
        }
    }
};

TEST(Lifecycle, CallsTheHooksInOrder) {
    TestScene scene;
    TakeCalls();
    auto& recorder = scene.Add<Recorder>();
    EXPECT_THAT(TakeCalls(), ElementsAre("Awake", "OnEnable"));
    scene.PlayFrame();
    // Start waits for the first frame and comes before its FixedUpdate, while Awake and OnEnable
    // have run within Add.
    EXPECT_THAT(TakeCalls(), ElementsAre("Start", "FixedUpdate", "Update", "LateUpdate"));
    recorder.SetEnabled(false);
    scene.PlayFrame();
    recorder.SetEnabled(true);
    scene.PlayFrame();
    // The frame played while the component was disabled adds nothing, and Start does not come a
    // second time.
    EXPECT_THAT(TakeCalls(), ElementsAre("OnDisable", "OnEnable", "FixedUpdate", "Update", "LateUpdate"));
    Application::SetPaused(true);
    Application::SetPaused(false);
    Application::Quit();
    EXPECT_THAT(TakeCalls(), ElementsAre("Pause", "Resume", "Quit"));
    const Ref<Recorder> ref = &recorder;
    Destroy(recorder.GameObject());
    // The Ref is empty as soon as Destroy returns, without waiting for the next frame.
    EXPECT_FALSE(ref);
    scene.PlayFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("OnDisable", "OnDestroy"));
}

TEST(Lifecycle, WakesAnObjectAtItsFirstActivationBeforeThatCallReturns) {
    TestScene scene;
    GameObject& parent = scene.AddObject("Parent");
    parent.SetActive(false);
    GameObject& child = scene.AddObject("Child", &parent.Transform());
    child.AddComponent<Sleeper>();
    parent.AddComponent<Sleeper>();
    GameObject& early = scene.AddObject("Early", &child.Transform());
    early.AddComponent<EarlySleeper>();
    EXPECT_THAT(TakeCalls(), ElementsAre());

    parent.SetActive(true);
    // Waking is finished for the whole tree before the first OnEnable. Within both rounds the
    // execution order decides first, then the hierarchy: Parent comes before Child although its
    // component was added later.
    EXPECT_THAT(TakeCalls(), ElementsAre("Early awakes", "Parent awakes", "Child awakes", "Early is enabled",
                                         "Parent is enabled", "Child is enabled"));
    parent.SetActive(false);
    parent.SetActive(true);
    // Awake happens once in a component's life; switching on again brings OnEnable alone.
    EXPECT_THAT(TakeCalls(), ElementsAre("Early is enabled", "Parent is enabled", "Child is enabled"));
}

TEST(Lifecycle, LetsAnObjectSwitchOffAnotherBeforeItWakes) {
    TestScene scene;
    GameObject& root = scene.AddObject("Root");
    root.SetActive(false);
    auto& actor = root.AddComponent<Actor>();
    GameObject& never = scene.AddObject("Never", &root.Transform());
    never.AddComponent<Sleeper>();
    // Root wakes before its child, so this runs while Never still waits for its turn. Never must
    // then be passed over, although it was active when the activation began.
    actor.awake = [&] { never.SetActive(false); };
    root.SetActive(true);
    EXPECT_THAT(TakeCalls(), ElementsAre());
}

TEST(Lifecycle, LogsWhatLeavesAHookAndGoesOn) {
    TestScene scene;
    auto& failing = scene.Add<Actor>();
    failing.update = [] { throw std::runtime_error("no ball"); };
    int frames = 0;
    scene.Add<Actor>().update = [&] { ++frames; };
    scene.PlayFrame();
    EXPECT_EQ(frames, 1);
    // The text names the class, the object and the hook. The exception costs the failing component
    // this update but doesn't keep the second actor from its own.
    EXPECT_THAT(scene.TakeErrors(), ElementsAre("Actor on \"Actor\", Update: no ball"));
}

// Every way in which the objects of a frame can change under its feet.
TEST(Lifecycle, SurvivesObjectsThatDestroyOneAnotherWhileTheyAreUpdated) {
    TestScene scene;
    std::vector<Ref<Actor>> actors;
    for (int i = 0; i < 6; ++i) {
        actors.push_back(&scene.Add<Actor>());
    }
    int later = 0, fromDestroyed = 0;
    actors[0]->update = [&] { Destroy(actors[0]->GameObject()); };
    actors[1]->update = [&] {
        // The object is fetched first, because actors[1] is empty once the component is destroyed.
        // Destroying a component leaves its object active.
        const GameObject& object = actors[1]->GameObject();
        Destroy(actors[1]);  // alone
        EXPECT_TRUE(object.ActiveInHierarchy());
        EXPECT_EQ(object.GetComponent<Actor>(), nullptr);
    };
    // Actor 3 would be updated later in this same frame and must be skipped. The actor added here
    // has its first update a frame later.
    actors[2]->update = [&] {
        Destroy(actors[3]);
        scene.Add<Actor>().update = [&] { ++later; };
    };
    actors[3]->update = [&] { ++fromDestroyed; };
    actors[4]->update = [&] { actors[4]->GameObject().SetActive(false); };
    // Takes the object when the function is made, since actors[5] may be empty by the time it
    // runs. Destroying the object from its component's own OnDestroy must not end the component
    // twice.
    actors[5]->destroy = [&, &object = actors[5]->GameObject()] { Destroy(object); };
    actors[5]->update = [&] { Destroy(actors[5]); };

    scene.PlayFrame();
    EXPECT_EQ(later, 0);
    scene.PlayFrame();
    // Actor 2 runs again in the second frame: it destroys an empty Ref, which is allowed, and adds
    // another actor that still has to wait. So later is 1, not 2.
    EXPECT_EQ(later, 1);
    EXPECT_EQ(fromDestroyed, 0);
    EXPECT_FALSE(actors[0] || actors[1] || actors[3] || actors[5]);
    EXPECT_TRUE(actors[2] && actors[4]);
}

TEST(Lifecycle, AHandlerMayDestroyTheSenderWhichThenGoesOn) {
    struct Sender : Component {
        Event<> event;
        int afterwards = 0;
        void Send() {
            // The handler destroys this component during the call. Its memory has to last longer,
            // because Send still writes a member and the test reads it afterwards.
            event.Raise();
            ++afterwards;
        }
    };
    TestScene scene;
    auto& sender = scene.Add<Sender>();
    sender.event.Add([&] { Destroy(sender.GameObject()); });
    sender.Send();
    EXPECT_EQ(sender.afterwards, 1);
    scene.PlayFrame();
}

TEST(Lifecycle, EndsWhatIsAddedBelowADyingObject) {
    TestScene scene;
    auto& actor = scene.Add<Actor>();
    Ref<GameObject> late;
    // The new object is added below one that is ending already. It has to end too, or it would be
    // left with a parent that is gone.
    actor.destroy = [&] { late = &scene.AddObject("Late", &actor.Transform()); };
    Destroy(actor.GameObject());
    EXPECT_FALSE(late);
}

TEST(Lifecycle, ADyingObjectDoesNotComeBackWithItsParent) {
    TestScene scene;
    GameObject& parent = scene.AddObject("Parent");
    auto& dying = scene.AddObject("Dying", &parent.Transform()).AddComponent<Actor>();
    // Switching the parent off and on would normally enable its children again; a child in the
    // middle of its OnDestroy has to be left out.
    dying.destroy = [&] {
        parent.SetActive(false);
        parent.SetActive(true);
    };
    dying.update = [] { ADD_FAILURE() << "updated after its end"; };
    Destroy(dying.GameObject());
    scene.PlayFrame();
}

TEST(Lifecycle, AnObjectMayEndWhileItMovesToAnotherScene) {
    TestScene scene;
    GameObject& off = scene.AddObject("Off");
    off.SetActive(false);
    auto& moved = scene.AddObject("Moved", &off.Transform()).AddComponent<Actor>();
    // Moved hasn't woken yet, as its parent is off. The move takes it out from under that parent,
    // so it wakes and destroys itself before the move is complete. Neither scene may list it then,
    // and moving it once more is an error.
    moved.awake = [&] { Destroy(moved.GameObject()); };
    SceneManager::DontDestroyOnLoad(moved.GameObject());
    EXPECT_THAT(SceneManager::ActiveScene().RootObjects(), ElementsAre(&off));
    EXPECT_THAT(SceneManager::Find("Persistent")->RootObjects(), ElementsAre());
    EXPECT_THROW(SceneManager::DontDestroyOnLoad(moved.GameObject()), std::logic_error);
}

TEST(Lifecycle, DestroysLaterInGameTime) {
    TestScene scene;
    const Ref<GameObject> object = &scene.AddObject();
    Destroy(*object, 0.5f);
    // 0.45 seconds are less than the delay of 0.5; with the next 0.1 the time reaches 0.55.
    scene.PlaySeconds(0.45);
    EXPECT_TRUE(object);
    scene.PlaySeconds(0.1);
    EXPECT_FALSE(object);
}

TEST(Lifecycle, RunsPostedFunctionsAtTheNextFrame) {
    TestScene scene;
    int runs = 0;
    PostToMain([&] {
        ++runs;
        // A function posted while posted ones run waits for the following frame. Otherwise runs
        // would be 2 after the first, and a function that posts itself would hold up the frame for
        // ever.
        PostToMain([&] { ++runs; });
    });
    EXPECT_EQ(runs, 0);
    scene.PlayFrame();
    EXPECT_EQ(runs, 1);
    scene.PlayFrame();
    EXPECT_EQ(runs, 2);
}

// Not a Component, yet GetComponent has to find objects by it.
struct Target {
    virtual ~Target() = default;
};
struct Ball : Component {};
struct HeavyBall : Ball, Target {};

TEST(Search, FindsComponentsByClassBaseAndInterfaceInHierarchyOrder) {
    TestScene scene;
    GameObject& root = scene.AddObject("Root");
    GameObject& off = scene.AddObject("Off", &root.Transform());
    GameObject& last = scene.AddObject("Last", &root.Transform());
    off.SetActive(false);
    auto& inOff = off.AddComponent<HeavyBall>();
    auto& inLast = last.AddComponent<HeavyBall>();
    // Added last but found first, since the hierarchy sets the order and not the time of adding.
    auto& inRoot = root.AddComponent<Ball>();

    EXPECT_EQ(root.GetComponent<Ball>(), &inRoot);
    EXPECT_EQ(root.GetComponent<HeavyBall>(), nullptr);
    // The Target part of a HeavyBall may lie at another address than the whole, so the cast yields
    // the pointer to compare with.
    EXPECT_EQ(last.GetComponent<Target>(), static_cast<Target*>(&inLast));
    EXPECT_THAT(root.GetComponentsInChildren<Ball>(), ElementsAre(&inRoot, &inLast));
    EXPECT_THAT(root.GetComponentsInChildren<Ball>(Inactive::Include), ElementsAre(&inRoot, &inOff, &inLast));
    EXPECT_EQ(root.GetComponentInChildren<Target>(), static_cast<Target*>(&inLast));
    // This search starts at the object itself and goes upwards, so the root comes last.
    EXPECT_THAT(last.GetComponentsInParent<Ball>(), ElementsAre(&inLast, &inRoot));
    EXPECT_THAT(FindObjectsOfType<Ball>(), ElementsAre(&inRoot, &inLast));
    EXPECT_EQ(last.GetComponent<Transform>(), &last.Transform());
}

TEST(Clock, PlaysOneFixedStepForEverySixtiethOfASecond) {
    struct Counter : Component {
        int steps = 0;
        void FixedUpdate() override {
            ++steps;
            EXPECT_EQ(Clock::DeltaTime(), Clock::FixedDeltaTime());
        }
    };
    TestScene scene;
    auto& counter = scene.Add<Counter>();
    scene.PlaySeconds(60);
    // 60 seconds times 60 steps, exactly: rounding in the frame times must not lose or add a step.
    // The single long frame of 0.1 seconds then plays 6 steps at once.
    EXPECT_EQ(counter.steps, 3600);
    scene.PlayFrame(0.1f);
    EXPECT_EQ(counter.steps, 3606);
    Clock::SetTimeScale(0);
    scene.PlaySeconds(1);
    EXPECT_EQ(counter.steps, 3606);
    EXPECT_EQ(Clock::DeltaTime(), 0);
    // Game time stops at 60 + 0.1 seconds, while unscaled time also counts the second played at
    // scale 0.
    EXPECT_NEAR(Clock::Time(), 60.1, 1e-4);
    EXPECT_NEAR(Clock::UnscaledTime(), 61.1, 1e-4);
}

TEST(Clock, GoesOnFromTheDateThatIsSet) {
    TestScene scene;
    Clock::SetNow(*DateTime::FromText("2024-02-28T23:59:30Z"));
    scene.PlaySeconds(60);
    // 30 seconds to midnight and 30 beyond lead to the 29th, as 2024 is a leap year. The first 16
    // characters leave out the seconds.
    EXPECT_EQ(Clock::UtcNow().ToText().substr(0, 16), "2024-02-29T00:00");
}

}  // namespace
}  // namespace Pendra::Engine
