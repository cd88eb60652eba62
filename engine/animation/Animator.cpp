/*
 * Plays the states of a model and writes the mixed pose to its bones. Bind looks up all names once
 * and gives each bone and value a fixed place, so that poses are plain lists in the same order and
 * can be mixed place by place. The list of playing states is a stack of cross-fades, with the
 * current state last. Each evaluation advances them, drops those that are fully covered, applies
 * the pose, lets constraints and foot placement correct it, and raises the clip events at the end.
 */
#include "engine/animation/Animator.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "engine/Application.h"
#include "engine/Clock.h"
#include "engine/Easing.h"
#include "engine/GameObject.h"
#include "engine/animation/AnimationConstraint.h"

namespace Pendra::Engine {

int Animator::StringToHash(std::string_view state) {
    std::uint32_t hash = 0x811C9DC5;
    // Unsigned throughout, so that overflow wraps around and letters beyond ASCII give the same
    // hash whether or not char is signed.
    for (const char letter : state) hash = (hash ^ static_cast<unsigned char>(letter)) * 0x01000193;
    return static_cast<int>(hash);
}

void Animator::Awake() {
    // Static, so that the first Animator to awake adds the update for all of them, and only once.
    [[maybe_unused]] static const EventHandle everyFrame =
        Application::Stage(FrameStage::Animation).Add(&Animator::UpdateAll);
    Bind();
    if (!bound.empty()) {
        playing = {Enter(bound.front(), 0)};
        // Poses the model at once instead of leaving it at rest until the next frame.
        Evaluate();
    }
}

void Animator::UpdateAll() {
    const float seconds = Clock::DeltaTime();
    const std::vector<Ref<Animator>> all(AllEnabled().begin(), AllEnabled().end());  // listeners may destroy some
    for (const Ref<Animator>& animator : all) {
        // Asked again at each turn, as an earlier one's listeners may also have disabled this one.
        if (animator && animator->IsActiveAndEnabled()) animator->Evaluate(seconds);
    }
}

// --- States and their bones

void Animator::Bind() {
    // The places in bones and values run parallel to the clip's tracks, and the states are kept by
    // pointer. So neither the states nor their clips may change once they are bound.
    if (!states) return;
    for (const AnimationState& state : states->States) {
        BoundState added{&state, StringToHash(state.name), {}, {}, {}};
        for (const auto& track : state.clip->Bones()) added.bones.push_back(BoneNamed(track.name));
        for (const auto& track : state.clip->Values()) added.values.push_back(ValueNamed(track.name));
        for (const auto& [name, value] : state.values) added.heldValues.emplace_back(ValueNamed(name), value);
        bound.push_back(std::move(added));
    }
    // Limbs that constraints or SetFoot may turn get a place even if no clip moves them. Each pose
    // then sets them back to rest first; otherwise one frame's turn would be the next one's start.
    // Inactive constraints count too, since they may be switched on later.
    for (const char* foot : {"LeftFoot", "RightFoot"}) AddLimb(HumanBone(foot));
    for (const auto* constraint : GetComponentsInChildren<TwoBoneConstraint>(Inactive::Include)) {
        AddLimb(constraint->Tip);
    }
}

void Animator::AddLimb(Ref<Engine::Transform> tip) {
    if (!tip || !tip->Parent() || !tip->Parent()->Parent()) return;
    for (Engine::Transform* bone : {tip.Get(), tip->Parent(), tip->Parent()->Parent()}) PlaceOf(*bone);
}

std::size_t Animator::BoneNamed(const std::string& name) {
    Engine::Transform* const bone = Transform().FindInTree(name);
    if (!bone) throw std::runtime_error("A clip moves " + Quoted(name) + ", which the model does not have");
    return PlaceOf(*bone);
}

// The first call for a bone records its present local values as its rest pose, so it has to happen
// before any pose is applied.
std::size_t Animator::PlaceOf(Engine::Transform& bone) {
    const auto known = std::ranges::find(rest.bones, &bone, [](const Bone& each) { return each.transform.Get(); });
    if (known == rest.bones.end()) {
        rest.bones.push_back({&bone, bone.LocalPosition(), bone.LocalScale(), bone.LocalRotation()});
        return rest.bones.size() - 1;
    }
    return static_cast<std::size_t>(known - rest.bones.begin());
}

std::size_t Animator::ValueNamed(const std::string& name) {
    const auto known = std::ranges::find(valueNames, name);
    const auto place = static_cast<std::size_t>(known - valueNames.begin());
    // The three lists grow together, so that one place is good for all of them.
    if (known == valueNames.end()) {
        valueNames.push_back(name);
        rest.values.push_back(0);
        shownValues.push_back(0);
    }
    return place;
}

const Animator::BoundState* Animator::FindState(int hash) const {
    const auto found = std::ranges::find(bound, hash, &BoundState::hash);
    return found == bound.end() ? nullptr : &*found;
}

Animator::StateInfo Animator::CurrentState() const {
    if (playing.empty()) return {};
    const Playing& current = playing.back();
    const float length = current.state->state->Length();
    // The time as a share of the length, 0.3 of 1.2 being 0.25. An empty state gives 0 rather than
    // a division by zero.
    return {current.state->hash, length > 0 ? current.time / length : 0, length};
}

// --- What the game asks for

// Events before the start time have passed already; one right at the state's beginning is still to come.
Animator::Playing Animator::Enter(const BoundState& bound, float time) {
    const AnimationState& state = *bound.state;
    const float length = state.Length();
    Playing entered{&bound};
    // A loop takes any time, also a negative one: -0.3 in a length of 1.2 becomes 0.9. Others stop
    // at their ends.
    entered.time =
        state.Loops() && length > 0 ? time - std::floor(time / length) * length : std::clamp(time, 0.0f, length);
    const float inClip = state.from + entered.time;
    const auto& events = state.clip->Events();
    const auto next = std::ranges::find_if(events, [&](const ClipEvent& event) {
        return event.time > inClip || (entered.time == 0 && event.time == inClip);
    });
    entered.nextEvent = static_cast<std::size_t>(next - events.begin());
    return entered;
}

void Animator::Play(int state, float normalizedTime) {
    // An unknown state changes nothing; what is playing goes on. The start is a share of the
    // length here, but seconds in CrossFade.
    if (const BoundState* found = FindState(state)) {
        playing = {Enter(*found, normalizedTime * found->state->Length())};
    }
}

void Animator::CrossFade(int state, float seconds, float offset) {
    const BoundState* found = FindState(state);
    if (!found) return;
    // Without a duration there is nothing to mix with, so the new state stands alone.
    if (!(seconds > 0)) playing.clear();
    playing.push_back(Enter(*found, offset));
    playing.back().fade = std::max(seconds, 0.0f);
}

void Animator::SetTrigger(const std::string& name) {
    if (!states) return;
    const auto found = states->Triggers.find(name);
    if (found != states->Triggers.end()) CrossFade(StringToHash(found->second.state), found->second.seconds);
}

// --- The pose

void Animator::Evaluate(float seconds) {
    if (playing.empty()) return;
    std::vector<std::string> passed;
    for (Playing& each : playing) {
        // Only the current state's events are heard. Those that fade out still move past theirs,
        // but silently.
        Advance(each, seconds * Speed, &each == &playing.back() && seconds > 0 ? &passed : nullptr);
        // Not multiplied by Speed: a cross-fade takes the time that was asked for even if the
        // model plays slowly.
        each.faded += seconds;
    }
    // Searched from the newest: the first that is fully faded in hides all before it. If B is done
    // in A, B, C, then A goes and B becomes the ground that C fades in over.
    const auto covering = std::ranges::find_if(playing.rbegin(), playing.rend(),
                                               [](const Playing& each) { return each.faded >= each.fade; });
    if (covering != playing.rend()) playing.erase(playing.begin(), covering.base() - 1);

    ApplyPose();
    // Last, when the list of playing states is no longer being walked, because a listener may
    // start another state or destroy the model.
    Raise(passed);
}

void Animator::Advance(Playing& each, float seconds, std::vector<std::string>* passed) const {
    const AnimationState& state = *each.state->state;
    const float length = state.Length();
    const auto& events = state.clip->Events();
    const auto passUpTo = [&](float time) {
        // Event times count from the clip's beginning, the state's time from its own. With from
        // 0.5 and to 1, an event at 1.2 is never reached.
        for (; each.nextEvent < events.size() && events[each.nextEvent].time <= state.from + time; ++each.nextEvent) {
            if (passed) passed->push_back(events[each.nextEvent].name);
        }
    };
    each.time += seconds * state.speed;
    if (state.Loops()) {
        // Each full round passes its remaining events before the next begins. At 1.1 of 1.2, a
        // step of 0.2 passes those up to 1.2, starts again with the first, and ends at 0.1. This
        // needs a length above 0.
        for (; each.time >= length; each.time -= length) {
            passUpTo(length);
            each.nextEvent = 0;
        }
    }
    each.time = std::clamp(each.time, 0.0f, length);
    passUpTo(each.time);
}

void Animator::Sample(const Playing& each, Pose& pose) const {
    const AnimationClip& clip = *each.state->state->clip;
    const float time = each.state->state->from + each.time;
    // Begins at rest, so that bones this clip does not move go back there instead of staying where
    // another state left them.
    pose = rest;
    for (std::size_t i = 0; i < clip.Bones().size(); ++i) {
        const AnimationClip::Track& track = clip.Bones()[i];
        Bone& bone = pose.bones[each.state->bones[i]];
        switch (track.part) {
            case AnimationClip::Part::Position:
                bone.position = track.At(time);
                break;
            case AnimationClip::Part::Rotation:
                // The curves run through angles for each axis; only the result becomes a
                // quaternion.
                bone.rotation = EulerDegrees(track.At(time));
                break;
            case AnimationClip::Part::Scale:
                bone.scale = track.At(time);
                break;
        }
    }
    for (std::size_t i = 0; i < clip.Values().size(); ++i) {
        pose.values[each.state->values[i]] = clip.Values()[i].curves[0].Evaluate(time);
    }
    // After the clip's own values, so that the held ones win.
    for (const auto& [place, value] : each.state->heldValues) pose.values[place] = value;
}

void Animator::ApplyPose() {
    Pose pose, next;
    Sample(playing.front(), pose);
    for (std::size_t i = 1; i < playing.size(); ++i) {
        // Never divides by 0: a state without a fade comes in only after the list was cleared and
        // is therefore the first, which this loop leaves out. Each state is mixed over the result
        // of all before it.
        const float share = EaseInAndOut(playing[i].faded / playing[i].fade);
        Sample(playing[i], next);
        for (std::size_t bone = 0; bone < pose.bones.size(); ++bone) {
            Bone& mixed = pose.bones[bone];
            mixed.position = Lerp(mixed.position, next.bones[bone].position, share);
            mixed.rotation = Slerp(mixed.rotation, next.bones[bone].rotation, share);
            mixed.scale = Lerp(mixed.scale, next.bones[bone].scale, share);
        }
        for (std::size_t value = 0; value < pose.values.size(); ++value) {
            pose.values[value] = Lerp(pose.values[value], next.values[value], share);
        }
    }

    for (const Bone& bone : pose.bones) {
        // A bone may be destroyed after Bind. Its entry stays, so that the places of the others
        // still hold.
        if (!bone.transform) continue;
        bone.transform->SetLocalPosition(bone.position);
        bone.transform->SetLocalRotation(bone.rotation);
        bone.transform->SetLocalScale(bone.scale);
    }
    // Before the constraints, which ask for these values through Value, as TwoBoneConstraint does
    // for its release.
    shownValues = std::move(pose.values);
    for (AnimationConstraint* constraint : GetComponentsInChildren<AnimationConstraint>()) {
        if (constraint->Enabled()) constraint->ProcessAnimation(*this);
    }
    // After the constraints, so that what listeners do to the feet has the last word in this
    // evaluation.
    PlaceFeet.Raise();
}

// A listener may destroy the model; then it hears no more.
void Animator::Raise(const std::vector<std::string>& events) {
    const Ref<Animator> self = this;
    for (const std::string& event : events) {
        if (!self) return;
        // Looked up anew for each event, as the one before may have added or removed listeners.
        for (ClipEventListener* listener : GetComponents<ClipEventListener>()) listener->OnClipEvent(event);
    }
}

float Animator::Value(std::string_view name) const {
    const auto found = std::ranges::find(valueNames, name);
    // A name that no state uses gives 0.
    return found == valueNames.end() ? 0 : shownValues[static_cast<std::size_t>(found - valueNames.begin())];
}

// --- The human body

Ref<Engine::Transform> Animator::HumanBone(std::string_view name) const {
    const auto renamed = humanBones.find(name);
    // A name without an entry in humanBones is looked for as it is; the result is null if the
    // model has no such bone.
    return Transform().FindInTree(renamed == humanBones.end() ? name : renamed->second);
}

void Animator::SetFoot(Foot foot, float3 position, quaternion rotation) {
    const Ref<Engine::Transform> bone = HumanBone(foot == Foot::Left ? "LeftFoot" : "RightFoot");
    if (!bone || !bone->Parent() || !bone->Parent()->Parent()) return;
    // The two bones above the foot are turned first. They carry the foot along, so its own
    // rotation is set afterwards. Both last until the next pose is applied.
    TwoBoneLimb{bone->Parent()->Parent(), bone->Parent(), bone}.Reach(position);
    bone->SetRotation(rotation);
}

}  // namespace Pendra::Engine
