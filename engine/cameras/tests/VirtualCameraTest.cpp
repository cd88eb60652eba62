/*
 * Plays small scenes and checks what virtual cameras make of them. The fixture puts a real camera
 * with a CameraBrain into a TestScene; tests add views and targets, play frames, and compare the
 * camera's own transform or a view's State with expected values. Checks on the picture follow a
 * played frame, in which new settings take effect. The path pace and group tests ask their
 * components directly.
 */
#include <gtest/gtest.h>

#include "engine/TestScene.h"
#include "engine/cameras/CameraAim.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/CameraFollow.h"
#include "engine/cameras/CameraPath.h"
#include "engine/cameras/TargetGroup.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Screen.h"

namespace Pendra::Engine {

bool IsFinite(float3 v) {
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

class VirtualCameras : public testing::Test {
protected:
    VirtualCameras() {
        camera = &scene.Add<Camera>();
        brain = &camera->GameObject().AddComponent<CameraBrain>();
        brain->Blends = {{"*", "*", 0.5f}};
    }

    VirtualCamera& AddView(const char* name, float3 position = {}) {
        VirtualCamera& view = scene.AddObject(name).AddComponent<VirtualCamera>();
        view.Transform().SetPosition(position);
        return view;
    }
    Transform& AddTarget(float3 position) {
        Transform& target = scene.AddObject("Target").Transform();
        target.SetPosition(position);
        return target;
    }
    float3 Shown() const { return camera->Transform().Position(); }

    TestScene scene;
    Ref<Camera> camera;
    Ref<CameraBrain> brain;
};

// The odd fractions have no exact binary form, so a camera that was still being mixed would likely
// differ in the last bits, which EXPECT_EQ does not forgive.
TEST_F(VirtualCameras, SettledViewIsCopiedBitForBit) {
    AddView("Tee", {1, 2, 3});
    scene.PlayFrame();

    VirtualCamera& flight = AddView("Flight", {0.1f, 0.7f, -3.3f});
    auto& follow = flight.GameObject().AddComponent<FramingFollow>();
    follow.ScreenY = 0.6f;
    flight.GameObject().AddComponent<CameraAim>().ScreenY = 0.4f;
    flight.Follow = &AddTarget({0.3f, 0.1f, 0.7f});
    flight.LookAt = &AddTarget({17.1f, 3.3f, 91.7f});
    flight.FieldOfView = 47;
    flight.FarClip = 20;
    scene.PlayFrame();
    EXPECT_TRUE(brain->IsBlending());

    scene.PlaySeconds(0.6);
    EXPECT_FALSE(brain->IsBlending());
    for (int frame = 0; frame < 5; ++frame) {
        EXPECT_EQ(Shown(), flight.State().position);
        EXPECT_EQ(camera->Transform().Rotation(), flight.State().rotation);
        EXPECT_EQ(camera->Transform().EulerAngles(), ToEulerDegrees(flight.State().rotation));
        EXPECT_EQ(camera->FieldOfView, 47);
        EXPECT_EQ(camera->FarClip, 20);
        scene.PlayFrame();
    }
}

TEST_F(VirtualCameras, ShowsTheHighestPriorityAndAmongEqualsTheLatest) {
    std::vector<std::string> activations;
    // The text is made inside the callback, so the brain must have begun the blend before it tells
    // its listeners. The outgoing view is null at the first activation.
    brain->CameraActivated.Add(brain.Get(), [&](Ref<VirtualCamera> in, Ref<VirtualCamera> out) {
        activations.push_back((out ? out->Name() : "none") + " to " + in->Name() +
                              (brain->IsBlending() ? " blending" : " cut"));
    });
    // Tee to Hole fits both the first and the last entry; the expected cut shows that the first
    // one counts.
    brain->Blends = {{"Tee", "Hole", 0}, {"*", "Tee", 0.2f}, {"*", "*", 0.5f}};

    VirtualCamera& tee = AddView("Tee");
    scene.PlayFrame();
    VirtualCamera& hole = AddView("Hole", {0, 0, 9});
    // Ghost is added last, but its priority of -1 keeps it behind Hole. The blend of zero seconds
    // shows Hole at z = 9 within the same frame.
    VirtualCamera& ghost = AddView("Ghost");
    ghost.Priority = -1;
    scene.PlayFrame();
    EXPECT_EQ(Shown(), float3(0, 0, 9));

    tee.SetEnabled(false);
    tee.SetEnabled(true);  // again the latest
    scene.PlayFrame();
    EXPECT_TRUE(brain->IsLive(hole)) << "it is still seen in the blend";
    scene.PlaySeconds(0.3);
    EXPECT_FALSE(brain->IsLive(hole));

    hole.SetEnabled(false);
    tee.SetEnabled(false);
    scene.PlayFrame();
    EXPECT_EQ(brain->ActiveCamera(), &ghost);
    ghost.SetEnabled(false);
    scene.PlayFrame();
    EXPECT_EQ(brain->ActiveCamera(), &ghost) << "with nothing better to show, the last view stays";
    EXPECT_EQ(activations, (std::vector<std::string>{"none to Tee cut", "Tee to Hole cut", "Hole to Tee blending",
                                                     "Tee to Ghost blending"}));
}

// Also when the flight is interrupted, turned round, and a view that takes part in it is destroyed.
TEST_F(VirtualCameras, PictureNeverJumpsInABlend) {
    Transform& subject = AddTarget({0, 1, 0});
    std::vector<Ref<VirtualCamera>> views;
    // The places lie at least 7 apart, so a cut would break the limit of 0.7 a frame tenfold. The
    // first and third are on opposite sides of the subject, which makes keeping it in sight
    // hardest.
    for (const float3 place : {float3{0, 2, -5}, float3{5, 3, 0}, float3{0.2f, 2, 5}}) {
        VirtualCamera& view = AddView("View", place);
        view.GameObject().AddComponent<CameraAim>();
        view.LookAt = &subject;
        view.SetEnabled(false);
        views.push_back(&view);
    }
    const auto show = [&](int index) {
        for (const auto& view : views) {
            if (view) view->SetEnabled(false);
        }
        views[index]->SetEnabled(true);
    };
    show(0);
    scene.PlayFrame();
    float3 last = Shown();
    for (int frame = 0; frame < 90; ++frame) {
        if (frame == 0) show(1);
        if (frame == 12) show(2);
        if (frame == 20) show(0);
        if (frame == 24) Destroy(views[1]->GameObject());
        scene.PlayFrame();
        EXPECT_LT(Distance(last, Shown()), 0.7f) << "frame " << frame;
        // A dot product of 0.999 allows about 2.6 degrees between the line of sight and the
        // subject.
        const float3 towards = Normalize(subject.Position() - Shown());
        EXPECT_GT(Dot(towards, camera->Transform().Forward()), 0.999f) << "frame " << frame;
        last = Shown();
    }
    EXPECT_EQ(last, float3(0, 2, -5));
}

TEST_F(VirtualCameras, TargetsAppearAtTheirPlacesOnTheScreen) {
    // Fractions of the screen from its upper left corner: {0.5, 0.7} is in the middle across and
    // below the centre.
    struct {
        float followX, followY, aimX, aimY;
    } const cases[] = {{0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, 0.7f, 0.5f, 0.3f}, {0.3f, 0.6f, 0.6f, 0.4f}};
    for (const auto& wanted : cases) {
        VirtualCamera& view = AddView("Shot", {0, 3, -4});
        auto& follow = view.GameObject().AddComponent<FramingFollow>();
        follow.ScreenX = wanted.followX;
        follow.ScreenY = wanted.followY;
        follow.Distance = 5;
        auto& aim = view.GameObject().AddComponent<CameraAim>();
        aim.ScreenX = wanted.aimX;
        aim.ScreenY = wanted.aimY;
        view.Follow = &AddTarget({2, 0, 1});
        view.LookAt = &AddTarget({60, 4, 200});
        // Views of earlier rounds stay enabled, but the new one is the latest, and with no blends
        // listed it is shown in its first frame.
        brain->Blends.clear();
        scene.PlayFrame();  // a new view stands at once

        const uint2 size = Screen::Size();
        const auto place = [&](const Transform& target) {
            const float3 point = camera->WorldToScreenPoint(target.Position());
            // Screen points count pixels from the bottom, the wanted places from the top. On a
            // screen 1000 high, y = 300 becomes 0.7.
            return float2{point.x / static_cast<float>(size.x), 1 - point.y / static_cast<float>(size.y)};
        };
        EXPECT_NEAR(place(*view.Follow).x, wanted.followX, 1e-3f);
        EXPECT_NEAR(place(*view.Follow).y, wanted.followY, 1e-3f);
        EXPECT_NEAR(place(*view.LookAt).x, wanted.aimX, 1e-3f);
        EXPECT_NEAR(place(*view.LookAt).y, wanted.aimY, 1e-3f);
        EXPECT_NEAR(camera->WorldToScreenPoint(view.Follow->Position()).z, 5, 1e-3f);
    }
}

TEST_F(VirtualCameras, DampedCameraLagsAndCatchesUpAtAnyFrameRate) {
    float3 after[2];
    for (int run = 0; run < 2; ++run) {
        VirtualCamera& view = AddView("View");
        auto& follow = view.GameObject().AddComponent<OffsetFollow>();
        follow.FollowOffset = {0, 0, -2};
        follow.Damping = {1, 1, 1};
        Transform& target = AddTarget({});
        view.Follow = &target;
        scene.PlayFrame();
        EXPECT_EQ(view.State().position, float3(0, 0, -2)) << "a view that is switched on does not slide in";

        target.SetPosition({10, 0, 0});
        // 30 frames of 1/60 and 15 of 1/30 both make half a second. Damping by a fixed share per
        // frame would get further in the first run. The limits leave 5 to 20 percent of the 10
        // units to go.
        for (int frame = 0; frame < (run == 0 ? 30 : 15); ++frame) scene.PlayFrame(run == 0 ? 1 / 60.0f : 1 / 30.0f);
        after[run] = view.State().position;
        EXPECT_GT(after[run].x, 8);
        EXPECT_LT(after[run].x, 9.5f);
    }
    EXPECT_NEAR(after[0].x, after[1].x, 1e-3f);
}

TEST_F(VirtualCameras, ForcedPlaceIsWhereADampedViewStarts) {
    VirtualCamera& view = AddView("View");
    view.SetEnabled(false);
    view.GameObject().AddComponent<OffsetFollow>().Damping = {5, 5, 5};
    view.Follow = &AddTarget({});
    // Without this the view would begin at its offset from the target, {0, 2, -6}. From y = 20 it
    // may sink by less than 1 in the first frame.
    view.ForcePlace({0, 20, 0}, {});
    view.SetEnabled(true);
    scene.PlayFrame();
    EXPECT_GT(view.State().position.y, 19);

    view.SetEnabled(false);
    view.SetEnabled(true);
    scene.PlayFrame();
    EXPECT_EQ(view.State().position, float3(0, 2, -6)) << "switched off and on, it takes up its target at once";
}

TEST_F(VirtualCameras, DeadZoneLetsTheSubjectMove) {
    VirtualCamera& view = AddView("View");
    auto& aim = view.GameObject().AddComponent<CameraAim>();
    aim.HorizontalDamping = aim.VerticalDamping = 0;
    Transform& target = AddTarget({0, 0, 10});
    view.LookAt = &target;
    scene.PlayFrame();
    // Set only after the first frame has aimed at the target. Rising 0.5 at a distance of 10 is
    // about 3 degrees, while the limit of 0.9999999 allows a turn of only about 0.05.
    aim.DeadZoneWidth = aim.DeadZoneHeight = 0.2f;
    const quaternion before = view.State().rotation;
    target.SetPosition({0.1f, 0.5f, 10});
    scene.PlayFrame();
    EXPECT_GT(Dot(before, view.State().rotation), 0.9999999f);
    target.SetPosition({0.1f, 5, 10});
    scene.PlayFrame();
    // The dot product is the cosine of half the turn, so below 0.999 means more than 5 degrees.
    EXPECT_LT(Dot(before, view.State().rotation), 0.999f);
}

// A paused game, targets that coincide with the camera or are missing, paths of one point: all give numbers.
TEST_F(VirtualCameras, NothingBecomesNotANumber) {
    VirtualCamera& still = AddView("Still");
    still.GameObject().AddComponent<CameraAim>();
    // The view looks at itself, so the direction to its target has no length.
    still.LookAt = &still.Transform();
    scene.PlayFrame(0);

    VirtualCamera& framed = AddView("Framed");
    framed.GameObject().AddComponent<FramingFollow>();
    framed.GameObject().AddComponent<CameraAim>();
    Transform& target = AddTarget({});
    framed.Follow = framed.LookAt = &target;
    // Two frames without time: the first starts the view, the second goes on from there with zero
    // seconds passed.
    scene.PlayFrame(0);
    scene.PlayFrame(0);

    VirtualCamera& dolly = AddView("Dolly");
    auto& path = scene.Add<CameraPath>();
    auto& follow = dolly.GameObject().AddComponent<PathFollow>();
    dolly.GameObject().AddComponent<CameraAim>();
    follow.Path = &path;
    dolly.LookAt = &target;
    // No points, one point and two equal ones: none of these paths has a length to travel.
    for (const auto& points : std::vector<std::vector<float3>>{{}, {{1, 2, 3}}, {{1, 2, 3}, {1, 2, 3}}}) {
        path.SetPoints(points);
        scene.PlayFrame(0);
        scene.PlayFrame();
    }
    auto& group = scene.Add<TargetGroup>();
    // The only target present weighs 0 and the other is null, so there is no weight to divide by.
    group.Targets = {{&target, 0, 1}, {nullptr, 1, 1}};
    scene.PlayFrame();

    for (const VirtualCamera* view : {&still, &framed, &dolly}) {
        EXPECT_TRUE(IsFinite(view->State().position)) << view->Name();
        EXPECT_TRUE(IsFinite(Rotate(view->State().rotation, {0, 0, 1}))) << view->Name();
    }
    EXPECT_TRUE(IsFinite(Shown()));
    EXPECT_TRUE(IsFinite(group.Transform().Position()));
}

TEST_F(VirtualCameras, PathIsTravelledAtAnEvenPace) {
    auto& path = scene.Add<CameraPath>();
    // The gaps are 1, 9 and 10 long, so sharing the parameter evenly among them would crawl over
    // the first. Steps of 0.05 must each cover a twentieth of the length, give or take a tenth of
    // that.
    path.SetPoints({{0, 0, 0}, {1, 0, 0}, {10, 0, 0}, {10, 0, 10}});
    path.Transform().SetPosition({0, 5, 0});
    EXPECT_EQ(path.PointAt(0), float3(0, 5, 0));
    EXPECT_EQ(path.PointAt(1), float3(10, 5, 10));
    EXPECT_EQ(path.PointAt(1.5f), path.PointAt(1));
    for (int i = 0; i < 20; ++i) {
        const float step = Distance(path.PointAt(0.05f * i), path.PointAt(0.05f * (i + 1)));
        EXPECT_NEAR(step, path.Length() / 20, path.Length() / 200) << i;
    }

    path.SetPoints({{0, 0, 0}, {0, 0, 4}, {4, 0, 4}, {4, 0, 0}});
    const float open = path.Length();
    path.SetLooped(true);
    // The closing side from {4, 0, 0} back to {0, 0, 0} adds about 4. On a loop 1.25 wraps round
    // to 0.25, where an open path stops at 1.
    EXPECT_GT(path.Length(), open + 3);
    EXPECT_LT(Distance(path.PointAt(1.25f), path.PointAt(0.25f)), 1e-3f);
}

TEST_F(VirtualCameras, GroupStandsAtTheWeightedCentreOfItsTargets) {
    auto& group = scene.Add<TargetGroup>();
    // The weights add up to 9, so x = 9 * 2 / 9 = 2 and y = 9 * 1 / 9 = 1.
    group.Targets = {{&AddTarget({0, 0, 0}), 6, 1}, {&AddTarget({9, 0, 0}), 2, 1}, {&AddTarget({0, 9, 0}), 1, 1}};
    group.UpdateCenter();
    EXPECT_EQ(group.Transform().Position(), float3(2, 1, 0));
}

}  // namespace Pendra::Engine
