/*
 * Checks clip events, blending, posing by hand, limbs, the golfer's own content and the filming of
 * a model. The first fixture builds a small model whose arm height shows where its clip is, and
 * steps a TestScene by frames or seconds. Its states have to be filled in before AddModel, because
 * the animator takes them over as it awakes. The golfer's tests load the game's registered content
 * instead and pose the model moment by moment with the animator switched off.
 */
#include <gtest/gtest.h>

#include <deque>

#include "engine/TestScene.h"
#include "engine/animation/AnimationConstraint.h"
#include "engine/animation/AnimationContent.h"
#include "engine/animation/AnimationCurve.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ModelFilm.h"
#include "engine/rendering/Rendering.h"
#include "engine/rendering/RenderingContent.h"
#include "engine/rendering/SkinnedMeshRenderer.h"

namespace Pendra::Engine {

struct Listener : Component, ClipEventListener {
    void OnClipEvent(const std::string& name) override {
        heard.push_back(name);
        // The name is recorded first, so it counts whatever the handler does to the model. Most
        // tests set no handler, and calling an empty std::function would throw.
        if (onEvent) onEvent();
    }

    std::vector<std::string> heard;
    std::function<void()> onEvent;
};

class Animation : public testing::Test {
protected:
    // The bone "Arm" rises as high, in metres, as the clip is long in seconds.
    AnimationClip& AddClip(float length, bool loops, std::vector<ClipEvent> events) {
        AnimationClip& clip = clips.emplace_back();
        // Two keyframes, at 0 and at the clip's length: a clip of 2 seconds brings the arm from 0
        // to 2, and half-way it stands at 1.
        clip.Describe(
            {length,
             loops,
             std::move(events),
             {{0, {{"Arm", {{{0, 0, 0}}, {}, {}}}}, {}}, {length, {{"Arm", {{{0, length, 0}}, {}, {}}}}, {}}}});
        return clip;
    }
    // The animator awakes with its states.
    Animator& AddModel() {
        GameObject& object = scene.AddObject("Model");
        // Inactive while it is built, so that the animator awakes only at the end, when its
        // states, the bones and the listener are all there.
        object.SetActive(false);
        arm = &scene.AddObject("Arm", &object.Transform()).Transform();
        foot = &object.Transform();
        // Each bone hangs below the one before, beginning at the model itself, so `foot` ends as
        // "LeftFoot", 1.2 below the model. The leg is straight at first.
        for (const char* name : {"LeftUpperLeg", "LeftLowerLeg", "LeftFoot"}) {
            foot = &scene.AddObject(name, foot.Get()).Transform();
            foot->SetLocalPosition({0, -0.4f, 0});
        }
        auto& animator = object.AddComponent<Animator>();
        animator.SetStates(&states);
        listener = &object.AddComponent<Listener>();
        object.SetActive(true);
        return animator;
    }
    static int Hash(const char* state) { return Animator::StringToHash(state); }

    TestScene scene;
    // A deque, because the states keep pointers to the clips: adding one at the end leaves the
    // others where they are, while a vector might move them.
    std::deque<AnimationClip> clips;
    AnimationStates states;
    Ref<Transform> arm, foot;
    Ref<Listener> listener;
};

using Names = std::vector<std::string>;

TEST_F(Animation, ClipEventsComeOnceAndInOrder) {
    // Listed out of order on purpose: events must come by time, and the two at 0.5 in the order in
    // which they are given.
    AnimationClip& swing = AddClip(1, false, {{1, "Finished"}, {0, "Begun"}, {0.5f, "Hit"}, {0.5f, "Sound"}});
    AnimationClip& idle = AddClip(1, true, {{0.25f, "Breath"}});
    // The first state, "Idle", is where an animator begins without a call of Play. "Start" ends at
    // 0.4 seconds of the same clip, so only "Begun" lies within it.
    states.States = {{"Idle", &idle, 0, {}, 1}, {"Swing", &swing, 0, {}, 1}, {"Start", &swing, 0, 0.4f, 1}};

    struct {
        const char* name;
        std::function<void(Animator&)> play;
        Names heard;
    } const cases[] = {
        {"played through",
         [&](Animator& animator) {
             animator.Play(Hash("Swing"));
             scene.PlaySeconds(2);
         },
         {"Begun", "Hit", "Sound", "Finished"}},
        {"in one long frame",
         [&](Animator& animator) {
             animator.Play(Hash("Swing"));
             animator.Evaluate(5);
         },
         {"Begun", "Hit", "Sound", "Finished"}},
        {"while it fades in",
         [&](Animator& animator) {
             // 0.7 seconds in, the fade is still going on and "Finished" has not been reached.
             // "Idle" passes its "Breath" at 0.25 meanwhile, but a state that is being left stays
             // silent.
             animator.CrossFade(Hash("Swing"), 0.9f);
             scene.PlaySeconds(0.7);
         },
         {"Begun", "Hit", "Sound"}},
        {"entered behind the first",
         [&](Animator& animator) {
             // Entered at 0.4, behind "Begun", which is therefore skipped and not caught up.
             animator.CrossFade(Hash("Swing"), 0.1f, 0.4f);
             scene.PlaySeconds(1);
         },
         {"Hit", "Sound", "Finished"}},
        {"faded into itself half-way",
         [&](Animator& animator) {
             animator.Play(Hash("Swing"));
             scene.PlaySeconds(0.6);
             const Animator::StateInfo state = animator.CurrentState();
             // CrossFade takes its offset in seconds, so the normalized time is multiplied by the
             // length. Entered again at about 0.6, the state has only "Finished" before it.
             animator.CrossFade(state.hash, 0.3f, state.normalizedTime * state.length);
             scene.PlaySeconds(1);
         },
         {"Begun", "Hit", "Sound", "Finished"}},
        {"faded into itself at the end",
         [&](Animator& animator) {
             animator.Play(Hash("Swing"));
             scene.PlaySeconds(1.5);
             const Animator::StateInfo state = animator.CurrentState();
             // The offset is now the very end, where "Finished" lies. It has been heard already
             // and must not come a second time.
             animator.CrossFade(state.hash, 0.3f, state.normalizedTime * state.length);
             scene.PlaySeconds(1);
         },
         {"Begun", "Hit", "Sound", "Finished"}},
        {"left before the hit",
         [&](Animator& animator) {
             animator.Play(Hash("Swing"));
             scene.PlaySeconds(0.45);
             // "Idle" goes from 0.5 to about 0.9, so it meets no "Breath", and the swing passes
             // its hit unheard while it fades out.
             animator.CrossFade(Hash("Idle"), 0.2f, 0.5f);
             scene.PlaySeconds(0.4);
         },
         {"Begun"}},
        {"only a part of the clip",
         [&](Animator& animator) {
             animator.Play(Hash("Start"));
             scene.PlaySeconds(2);
         },
         {"Begun"}},
        {"posed by hand",
         [&](Animator& animator) {
             // No time passes in these calls, so nothing is raised, even at 0, 0.5 and 1 where
             // events lie.
             for (const float time : {0.0f, 0.5f, 0.7f, 0.3f, 1.0f}) {
                 animator.Play(Hash("Swing"), time);
                 animator.Evaluate();
                 scene.PlayFrame(0);
             }
         },
         {}},
        {"in a loop", [&](Animator&) { scene.PlaySeconds(3); }, {"Breath", "Breath", "Breath"}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        Animator& animator = AddModel();
        each.play(animator);
        EXPECT_EQ(listener->heard, each.heard);
        // The next case builds a new model, with a listener that has heard nothing.
        Destroy(animator.GameObject());
    }
}

TEST_F(Animation, ListenerMayChangeTheStateOrDestroyTheModel) {
    AnimationClip& swing = AddClip(1, false, {{0.5f, "Hit"}, {1, "Finished"}});
    states.States = {{"Swing", &swing, 0, {}, 1}};
    Ref<Animator> animator = &AddModel();
    // The state is entered anew in the midst of raising its event, at the time of that event,
    // which must still be heard once. The clip lasts one second, so the normalized time serves as
    // the offset in seconds.
    listener->onEvent = [&] { animator->CrossFade(Hash("Swing"), 0.1f, animator->CurrentState().normalizedTime); };
    scene.PlaySeconds(1.2);
    EXPECT_EQ(listener->heard, (Names{"Hit", "Finished"}));

    Animator& other = AddModel();
    const Ref<GameObject> object = &other.GameObject();
    int heard = 0;
    listener->onEvent = [&] {
        ++heard;
        Destroy(object);
    };
    // Both events lie within these 5 seconds. The first one destroys the model, and the second
    // must then not be raised.
    other.Evaluate(5);
    EXPECT_EQ(heard, 1);
}

TEST_F(Animation, OffItHoldsThePoseUntilAskedFor) {
    // "Late" begins at 1 second of its clip: its length is 1 and the arm starts at height 1.
    states.States = {{"Rise", &AddClip(2, false, {}), 0, {}, 1}, {"Late", &AddClip(2, false, {}), 1, {}, 1}};
    Animator& animator = AddModel();
    animator.SetEnabled(false);
    scene.PlaySeconds(1);
    EXPECT_EQ(arm->LocalPosition().y, 0);
    animator.Play(Hash("Rise"), 0.5f);
    // Play only chooses the state; the bones move with Evaluate.
    EXPECT_EQ(arm->LocalPosition().y, 0);
    animator.Evaluate();
    EXPECT_NEAR(arm->LocalPosition().y, 1, 1e-5f);
    animator.Play(Hash("Late"), 0);
    animator.Evaluate();
    EXPECT_NEAR(arm->LocalPosition().y, 1, 1e-5f);
    EXPECT_EQ(animator.CurrentState().length, 1);

    animator.Play(Hash("No such state"));
    EXPECT_EQ(animator.CurrentState().hash, Hash("Late"));
    animator.SetEnabled(true);
    scene.PlaySeconds(1);
    EXPECT_NEAR(arm->LocalPosition().y, 2, 1e-3f);
}

TEST_F(Animation, AStateOfAnotherModelIsToldAndNotPlayed) {
    AnimationClip& wave = AddClip(1, false, {});
    // Describes the clip anew, with a single keyframe that holds the arm at 5 and sets a value.
    wave.Describe({1, false, {}, {{0, {{"Arm", {{{0, 5, 0}}, {}, {}}}}, {{"Smile", 1}}}}});
    AnimationClip& wag = AddClip(1, false, {});
    // The model has no bone "Tail".
    wag.Describe({1, false, {}, {{0, {{"Tail", {{{0, 5, 0}}, {}, {}}}}, {}}}});
    states.States = {{"Wave", &wave, 0, {}, 1}, {"Wag", &wag, 0, {}, 1}};
    Animator& animator = AddModel();
    EXPECT_EQ(scene.TakeErrors().size(), 1u);
    EXPECT_EQ(animator.Value("Smile"), 0);
    animator.Play(Hash("Wag"));
    scene.PlayFrame();
    // A hash of 0 is what StateInfo starts with: the animator is in no state at all, not even in
    // "Wave", whose bone the model has.
    EXPECT_EQ(animator.CurrentState().hash, 0);
}

// Also when one fade interrupts another.
TEST_F(Animation, CrossFadeMovesWithoutAJump) {
    AnimationClip& high = AddClip(1, true, {});
    high.Describe({1, true, {}, {{0, {{"Arm", {{{0, 5, 0}}, {}, {}}}}, {}}}});
    // "Low" climbs by only 1 in a second while "High" stands at 5, so a sudden change between them
    // would go far beyond the 0.4 allowed for a frame.
    states.States = {{"Low", &AddClip(100, false, {}), 0, {}, 1}, {"High", &high, 0, {}, 1}};
    states.Triggers = {{"Up", {"High", 0.5f}}};
    Animator& animator = AddModel();
    scene.PlayFrame();
    float last = arm->LocalPosition().y;
    for (int frame = 0; frame < 90; ++frame) {
        if (frame == 10) animator.SetTrigger("Up");
        if (frame == 25) animator.CrossFade(Hash("Low"), 0.5f);
        if (frame == 35) animator.CrossFade(Hash("High"), 0.5f);
        scene.PlayFrame();
        EXPECT_LT(std::abs(arm->LocalPosition().y - last), 0.4f) << frame;
        last = arm->LocalPosition().y;
    }
    // Exactly 5: once the last fade is over, nothing of the states left behind remains in the
    // pose.
    EXPECT_EQ(last, 5);
}

TEST_F(Animation, CurvesStayBetweenTheirKeysAndCloseInALoop) {
    // The steep rise from 1 to 1.2 must not make the level stretches beside it swing out, neither
    // below 0 before it nor above 3 after it.
    const auto still = AnimationCurve::Smooth({{0, 0}, {1, 0}, {1.2f, 3}, {3, 3}, {4, -1}});
    for (float time = 0; time < 1; time += 0.05f) EXPECT_EQ(still.Evaluate(time), 0);
    for (float time = 1; time < 3; time += 0.05f) {
        EXPECT_GE(still.Evaluate(time), 0);
        EXPECT_LE(still.Evaluate(time), 3);
    }
    // The second argument closes the curve after 1 second, so it falls from 2 at 0.7 to 1 at 1.2,
    // which is 0.2 of the next round. At time 0 it is still on that way, where an open curve would
    // hold its first value, 1.
    const auto round = AnimationCurve::Smooth({{0.2f, 1}, {0.7f, 2}}, 1.0f);
    EXPECT_NEAR(round.Evaluate(0), round.Evaluate(0.99999f), 1e-3f);
    EXPECT_GT(round.Evaluate(0), 1.2f) << "on the way from the last key to the first";
}

TEST_F(Animation, LimbReachesItsTargetWithItsOwnLength) {
    Transform& shoulder = scene.AddObject("Shoulder").Transform();
    Transform& elbow = scene.AddObject("Elbow", &shoulder).Transform();
    Transform& hand = scene.AddObject("Hand", &elbow).Transform();
    shoulder.SetPosition({1, 2, 3});
    elbow.SetLocalPosition({0, -0.5f, 0});
    hand.SetLocalPosition({0, -0.4f, 0});
    const TwoBoneLimb arm{&shoulder, &elbow, &hand, {0, 0, -1}};

    struct {
        float3 target;
        float missed;
    } const cases[] = {{{1.3f, 1.5f, 3.2f}, 0}, {{1, 2.6f, 3}, 0},      {{1.2f, 2, 3}, 0},
                       {{1, 0, 3}, 1.1f},       {{1, 2.01f, 3}, 0.09f}, {{1, 2, 3}, 0.1f}};
    for (const auto& each : cases) {
        arm.Reach(each.target, float3{0, -0.2f, -1});
        // The tolerance leaves room for Reach stopping a little short of both limits: 0.9 * 0.9995
        // is 0.89955.
        EXPECT_NEAR(Distance(hand.Position(), each.target), each.missed, 0.002f) << each.target.y;
        EXPECT_NEAR(Distance(shoulder.Position(), elbow.Position()), 0.5f, 1e-5f);
        EXPECT_NEAR(Distance(elbow.Position(), hand.Position()), 0.4f, 1e-5f);
        EXPECT_LE(elbow.Position().z, 3.001f) << "it bends backwards";
    }
}

// Each time from the pose: a foot that is lifted in every frame doesn't climb.
TEST_F(Animation, FeetAreSetDownAfterThePose) {
    states.States = {{"Stand", &AddClip(1, true, {}), 0, {}, 1}};
    Animator& animator = AddModel();
    const float3 lift{0, 0.2f, 0.1f}, standing = foot->Position();
    const quaternion slope = EulerDegrees({10, 0, 0});
    // The handler reads the foot where the pose has put it. The clip doesn't move the leg, so the
    // animator itself has to set it back each time, or three frames would add up to a lift of 0.6.
    animator.PlaceFeet.Add(&animator, [&] { animator.SetFoot(Foot::Left, foot->Position() + lift, slope); });
    scene.PlayFrames(3);
    EXPECT_LT(Distance(foot->Position(), standing + lift), 1e-3f);
    EXPECT_GT(Dot(foot->Rotation(), slope), 0.99999f);
}

// --- The golfer of the game

class Golfer : public testing::Test {
protected:
    Golfer() {
        RegisterAnimationContent();
        RegisterRenderingContent();
        animator = Instantiate(FindTemplate("GolferModel")).GetComponent<Animator>();
        // Off, so that only Evaluate poses it.
        animator->SetEnabled(false);
    }
    ~Golfer() override {
        // This body runs before the members are destroyed, so the scene is still there during both
        // calls.
        Application::Reset();
        DataAssets::Clear();
    }

    float3 PlaceOf(const char* name) const { return animator->HumanBone(name)->Position(); }
    template <class Check>
    void ForEachMoment(const AnimationState& state, Check check) {
        // 61 moments, so that both the start and the very end are posed. The cast keeps the
        // division from being one of integers, which would give 0 up to the last moment.
        for (int moment = 0; moment <= 60; ++moment) {
            animator->Play(Animator::StringToHash(state.name), static_cast<float>(moment) / 60);
            animator->Evaluate();
            SCOPED_TRACE(state.name + " at " + std::to_string(moment) + "/60");
            check();
        }
    }

    TestScene scene;
    Ref<Animator> animator;
};

TEST_F(Golfer, KeepsTheHandsOnTheClubAndTheFeetAboveTheGround) {
    const auto* skin = animator->GetComponentInChildren<SkinnedMeshRenderer>();
    const Mesh& mesh = *skin->Mesh();
    for (const AnimationState& state : DataAssets::Get<AnimationStates>("GolferStates").States) {
        ForEachMoment(state, [&] {
            // Value gives 0 where a clip says nothing, so a hand counts as holding the club unless
            // the clip frees it.
            if (animator->Value("LeftHandFree") == 0) {
                EXPECT_LT(Distance(PlaceOf("LeftHand"), PlaceOf("LeftGrip")), 0.01f);
            }
            if (animator->Value("RightHandFree") == 0) {
                EXPECT_LT(Distance(PlaceOf("RightHand"), PlaceOf("RightGrip")), 0.01f);
            }
            EXPECT_LT(Distance(PlaceOf("LeftFoot"), PlaceOf("LeftAnkle")), 0.01f);
            EXPECT_LT(Distance(PlaceOf("RightFoot"), PlaceOf("RightAnkle")), 0.01f);

            float lowest = 1;
            for (std::size_t i = 0; i < mesh.Positions().size(); ++i) {
                const int bone = mesh.Weights()[i].bones[0];
                // The bind pose takes a vertex into the space of its bone, and the bone's matrix
                // from there into the world. Only the first bone of each vertex is followed, not a
                // blend of several.
                const Matrix placement = skin->Bones()[bone]->LocalToWorld() * mesh.BindPoses[bone];
                lowest = std::min(lowest, TransformPoint(placement, mesh.Positions()[i]).y);
            }
            EXPECT_GT(lowest, -0.012f);
        });
    }
}

// The game enters a shot where the player has drawn the club back to, whatever the club is.
TEST_F(Golfer, HitsTheBallAfterTheSameBackSwingInEveryStance) {
    const auto stateOf = [](const std::string& name) -> const AnimationState& {
        return *std::ranges::find(DataAssets::Get<AnimationStates>("GolferStates").States, name, &AnimationState::name);
    };
    for (const std::string stance : {"None", "Short", "Long"}) {
        const AnimationState &swing = stateOf("Swing" + stance), &shot = stateOf("Shot" + stance);
        EXPECT_EQ(swing.Length(), stateOf("SwingLong").Length()) << stance;
        // Both states share one clip.
        EXPECT_EQ(swing.clip, shot.clip) << stance;
        const auto& events = shot.clip->Events();
        ASSERT_EQ(events.size(), 2u);
        EXPECT_EQ(events[0].name, "Ball hitted");
        // The ball is hit later than the back swing lasts. As entering a state skips the events
        // behind the entry, a hit inside the back swing could be lost when the shot is entered
        // there.
        EXPECT_GT(events[0].time, swing.Length());
        EXPECT_EQ(events[1].name, "Animation finished");
        EXPECT_EQ(events[1].time, shot.Length());
    }
}

// A fan who jumps: in the film's first moments his feet leave the ground, and he always stands in the middle.
TEST(ModelFilm, ShowsTheMomentsInReadingOrder) {
    RegisterAnimationContent();
    RegisterRenderingContent();
    TestScene scene;
    Rendering rendering({.title = "Test", .size = {32, 32}, .multisampled = false});
    // Film returns at once where there is no Rendering, so that has to exist first. Declared after
    // it, the film is also destroyed before it.
    ModelFilm film;
    film.Film({.model = "OrangeFanModel", .state = "Happy", .columns = 4, .rows = 8, .width = 16, .height = 32});
    const auto showsSomething = [&](std::uint32_t moment, std::uint32_t x, std::uint32_t y) {
        // Rows of moments run downwards but y runs upwards: moment 5 is in column 1 of the second
        // row, so its corner is at x 16 and y 192. Each pixel averages four, and two of them give
        // an alpha of 127, so at least three must show something.
        return film.Pixels().At(moment % 4 * 16 + x, (7 - moment / 4) * 32 + y).a > 127;
    };
    EXPECT_EQ(film.Size(), (uint2{64, 256}));
    for (std::uint32_t moment = 0; moment < 32; ++moment) {
        EXPECT_TRUE(showsSomething(moment, 8, 14)) << moment;
        // An empty corner in every moment: the figure doesn't fill its cell to the edge.
        EXPECT_FALSE(showsSomething(moment, 0, 0)) << moment;
    }
    const auto touchesGround = [&](std::uint32_t moment) {
        // Two places in the lowest row, left and right of the middle; one foot there is enough.
        return showsSomething(moment, 6, 0) || showsSomething(moment, 9, 0);
    };
    EXPECT_TRUE(touchesGround(0));
    // Moment 4 is an eighth of the way through the state and moment 8 a quarter, so he is up and
    // down again between them.
    EXPECT_FALSE(touchesGround(4));
    EXPECT_TRUE(touchesGround(8));
    DataAssets::Clear();
}

TEST(AnimationCurve, PassesThroughItsKeysWithTheirSlopes) {
    const AnimationCurve curve{{{0, 1, 0, 0}, {2, 3, 0, 0}}};
    // Outside its keys the curve holds the first or the last value.
    EXPECT_EQ(curve.Evaluate(-1), 1);
    EXPECT_EQ(curve.Evaluate(1), 2);
    EXPECT_EQ(curve.Evaluate(5), 3);
    // A straight line would be at 1.5 here; a slope of 0 at the key keeps the curve below it.
    EXPECT_LT(curve.Evaluate(0.5f), 1.5f) << "it leaves the first key level";
    EXPECT_FLOAT_EQ(AnimationCurve::Linear(0, 0, 4, 1).Evaluate(1), 0.25f);
}

}  // namespace Pendra::Engine
