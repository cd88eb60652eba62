// Moves the bones of a model through its animation states.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "engine/ListedComponent.h"
#include "engine/Transform.h"
#include "engine/animation/AnimationStates.h"

namespace Pendra::Engine {

// Hears the events of the clips: a component on the animator's object.
class ClipEventListener {
public:
    virtual void OnClipEvent(const std::string& name) = 0;

protected:
    ~ClipEventListener() = default;
};

enum class Foot { Left, Right };

// The bones are the objects below it, found by their names. Switched on, it plays in every frame after the routines;
// switched off, it holds its pose until Evaluate is called.
class Animator : public ListedComponent<Animator> {
public:
    // States are named by a number, so that a caller looks each name up once.
    static int StringToHash(std::string_view state);

    struct StateInfo {
        int hash = 0;
        float normalizedTime = 0;  // 0 at the start, 1 at the end
        float length = 0;          // seconds
    };
    // Takes effect when the model awakes; files set it in the field "states".
    void SetStates(Ref<AnimationStates> value) { states = value; }

    // The state that it is in, or on its way to.
    StateInfo CurrentState() const;
    bool HasState(int hash) const { return FindState(hash) != nullptr; }

    // A state that the model does not have changes nothing.
    void Play(int state, float normalizedTime = 0);
    // Blends over so many seconds, entering the state at an offset in seconds. The states that are left move on
    // meanwhile but raise no events any more, so that each event comes once.
    void CrossFade(int state, float seconds, float offset = 0);
    void SetTrigger(const std::string& name);

    float Speed = 1;

    // Moves on by so many seconds and poses the model now.
    void Evaluate(float seconds = 0);

    // What the clips say of a named value; 0 where they say nothing.
    float Value(std::string_view name) const;

    // The object that stands for a bone of the human body, such as "LeftFoot", or null.
    Ref<Engine::Transform> HumanBone(std::string_view name) const;

    // Raised at each evaluation when the clips and constraints have posed the model: the moment to set the feet down.
    Event<> PlaceFeet;
    // For a handler of PlaceFeet: the place of the foot's bone. The leg follows.
    void SetFoot(Foot foot, float3 position, quaternion rotation);

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"states", &Animator::states}, Field{"speed", &Animator::Speed},
                                   Field{"humanBones", &Animator::humanBones});
    }

private:
    // A bone that clips move, with its place where they say nothing of it.
    struct Bone {
        Ref<Engine::Transform> transform;
        float3 position{}, scale{1, 1, 1};
        quaternion rotation{};
    };
    // A state with the places of its clip's tracks in the lists of bones and values.
    struct BoundState {
        const AnimationState* state;
        int hash;
        std::vector<std::size_t> bones, values;
        std::vector<std::pair<std::size_t, float>> heldValues;
    };
    struct Playing {
        const BoundState* state;
        float time = 0;  // seconds into the state
        std::size_t nextEvent = 0;
        float faded = 0, fade = 0;  // seconds
    };
    struct Pose {
        std::vector<Bone> bones;
        std::vector<float> values;
    };

    void Awake() override;
    static void UpdateAll();

    void Bind();
    std::size_t BoneNamed(const std::string& name);
    std::size_t PlaceOf(Engine::Transform& bone);  // in the list of bones
    // Limbs that are bent after the clips begin each pose anew, also where no clip moves them.
    void AddLimb(Ref<Engine::Transform> tip);
    std::size_t ValueNamed(const std::string& name);
    const BoundState* FindState(int hash) const;
    static Playing Enter(const BoundState& state, float time);

    void Advance(Playing& playing, float seconds, std::vector<std::string>* passed) const;
    void Sample(const Playing& playing, Pose& pose) const;
    void ApplyPose();
    void Raise(const std::vector<std::string>& events);

    Ref<AnimationStates> states;
    std::map<std::string, std::string, std::less<>> humanBones;  // to the model's own names, where they differ

    Pose rest;
    std::vector<std::string> valueNames;
    std::vector<float> shownValues;
    std::vector<BoundState> bound;
    std::vector<Playing> playing;  // the last is the current one, those before it fade out
};

}  // namespace Pendra::Engine
