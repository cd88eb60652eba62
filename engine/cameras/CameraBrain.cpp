/*
 * Once a frame the target groups move first, then the enabled virtual cameras work out their
 * states, and then the brains read them; another order would show places from the frame before.
 * Each brain keeps a list of views, the oldest in front and the active one at the back. ChooseView
 * appends to it, and Advance refreshes the states, drops what is fully covered and folds the rest
 * into one picture for Show.
 */
#include "engine/cameras/CameraBrain.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Application.h"
#include "engine/Clock.h"
#include "engine/Easing.h"
#include "engine/cameras/TargetGroup.h"
#include "engine/rendering/Camera.h"

namespace Pendra::Engine {

namespace {

// Around the vertical axis through the subject, so that a flight to its other side doesn't lead through it.
float3 Orbit(float3 from, float3 to, float t) {
    const float fromAngle = std::atan2(from.x, from.z);
    // The remainder takes the shorter way round: from 170 to -170 degrees the difference is -340,
    // which becomes a turn of 20.
    const float turn = std::remainder(std::atan2(to.x, to.z) - fromAngle, 2 * std::numbers::pi_v<float>);
    const float angle = fromAngle + turn * t;
    const float radius = Lerp(Length(float2{from.x, from.z}), Length(float2{to.x, to.z}), t);
    return {radius * std::sin(angle), Lerp(from.y, to.y, t), radius * std::cos(angle)};
}

CameraState Blend(const CameraState& from, const CameraState& to, float t) {
    CameraState blended = to;
    blended.position = Lerp(from.position, to.position, t);
    blended.rotation = Slerp(from.rotation, to.rotation, t);
    blended.fieldOfView = Lerp(from.fieldOfView, to.fieldOfView, t);
    blended.subject.reset();
    // Without a subject on both sides there is nothing to turn about, so the straight blend
    // stands. It carries no subject, so a further blend on top of it is straight as well.
    if (!from.subject || !to.subject) return blended;

    const float3 subject = Lerp(*from.subject, *to.subject, t);
    const float3 fromOffset = from.position - *from.subject, toOffset = to.position - *to.subject;
    const float nearest = std::min(Length(fromOffset), Length(toOffset));
    if (!(nearest > 0.01f)) return blended;
    // The nearer the two subjects, the more the flight is a turn about them.
    const float sameness = std::max(0.0f, 1 - Distance(*from.subject, *to.subject) / nearest);
    // Subjects 2 m apart with the nearer camera 8 m away give 1 - 2/8, three quarters of the orbit
    // and a quarter of the straight line. Once they are as far apart as that camera is away, only
    // the line remains.
    blended.position = Lerp(blended.position, subject + Orbit(fromOffset, toOffset, t), sameness);

    // The subject moves on the screen from the place where one view has it to where the other one has it.
    const float3 towards = subject - blended.position;
    if (Length(towards) > 0.01f) {
        // How far each view is turned away from looking straight at its subject. Put back onto the
        // new line of sight, it yields exactly the old rotation at 0 and the new one at 1.
        const quaternion aside = Slerp(Conjugate(LookRotation(-fromOffset)) * from.rotation,
                                       Conjugate(LookRotation(-toOffset)) * to.rotation, t);
        blended.rotation = Normalize(LookRotation(towards) * aside);
        blended.subject = subject;
    }
    return blended;
}

}  // namespace

void CameraBrain::Awake() {
    // Being static, it subscribes once, however many brains awake; the one handler serves them
    // all.
    [[maybe_unused]] static const EventHandle everyFrame =
        Application::Stage(FrameStage::Cameras).Add(&CameraBrain::UpdateCameras);
}

void CameraBrain::UpdateCameras() {
    const float seconds = Clock::DeltaTime();
    for (TargetGroup* group : TargetGroup::AllEnabled()) group->UpdateCenter();
    for (VirtualCamera* camera : VirtualCamera::AllEnabled()) camera->UpdateState(seconds);
    for (CameraBrain* brain : std::vector(AllEnabled())) {  // listeners may switch brains
        brain->ChooseView();
        brain->Advance(seconds);
    }
}

bool CameraBrain::IsLive(const VirtualCamera& camera) const {
    return std::ranges::any_of(views, [&](const View& view) { return view.camera == &camera; });
}

void CameraBrain::ChooseView() {
    VirtualCamera* best = nullptr;
    for (VirtualCamera* camera : VirtualCamera::AllEnabled()) {
        // Not just greater: among equals the later one in the list wins.
        if (!best || camera->Priority >= best->Priority) best = camera;
    }
    const Ref<VirtualCamera> outgoing = ActiveCamera();
    if (!best || outgoing == best) return;

    const float seconds = outgoing ? BlendSeconds(*outgoing, *best) : 0;
    if (seconds <= 0) views.clear();
    // Added before the event is raised, so that listeners already find the new view active. After
    // a cut it is alone, with a duration of 0.
    views.push_back({best, best->State(), 0, seconds});
    CameraActivated.Raise(best, outgoing);
}

float CameraBrain::BlendSeconds(const VirtualCamera& from, const VirtualCamera& to) const {
    const auto fits = [](const std::string& name, const VirtualCamera& camera) {
        return name == "*" || name == camera.Name();
    };
    // The order of the list matters: an entry from "*" to "*" at its head hides all that follow.
    const auto found = std::ranges::find_if(
        Blends, [&](const CameraBlend& blend) { return fits(blend.from, from) && fits(blend.to, to); });
    return found == Blends.end() ? 0 : found->seconds;
}

void CameraBrain::Advance(float seconds) {
    if (views.empty()) return;
    std::size_t first = 0;
    for (std::size_t i = 0; i < views.size(); ++i) {
        View& view = views[i];
        // After A, B and A again, the older A keeps its last state, since only the newest entry
        // follows the camera.
        const bool startedAnew = std::any_of(views.begin() + static_cast<std::ptrdiff_t>(i) + 1, views.end(),
                                             [&](const View& later) { return later.camera == view.camera; });
        if (view.camera && !startedAnew) {
            // One that was switched off goes on moving while it is still seen.
            if (!view.camera->IsActiveAndEnabled()) view.camera->UpdateState(seconds);
            view.state = view.camera->State();
        }
        // A finished view hides everything below it, so the last finished one becomes the new
        // bottom.
        if (view.elapsed >= view.duration) first = i;
    }
    views.erase(views.begin(), views.begin() + static_cast<std::ptrdiff_t>(first));

    CameraState shown = views.front().state;
    for (std::size_t i = 1; i < views.size(); ++i) {
        // Views above the bottom are unfinished, so their durations are above 0 and the division
        // holds.
        shown = Blend(shown, views[i].state, EaseInAndOut(views[i].elapsed / views[i].duration));
    }
    Show(shown);
    // Counted after showing, so a new blend starts its first frame at 0.
    for (View& view : views) view.elapsed += seconds;
}

void CameraBrain::Show(const CameraState& state) {
    Transform().SetPositionAndRotation(state.position, state.rotation);
    if (auto* camera = GetComponent<Camera>()) {
        camera->FieldOfView = state.fieldOfView;
        camera->FarClip = state.farClip;
    }
}

}  // namespace Pendra::Engine
