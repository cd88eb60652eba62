// The states that an animated model can be in, each with the clip that it plays.
#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "engine/animation/AnimationClip.h"

namespace Pendra::Engine {

struct AnimationState {
    std::string name;
    Ref<AnimationClip> clip;
    float from = 0;           // seconds into the clip
    std::optional<float> to;  // absent: the clip's end
    float speed = 1;
    std::map<std::string, float> values = {};  // hold instead of what the clip says of them

    float Length() const { return std::max((to ? *to : clip->Length()) - from, 0.0f); }
    // Only a whole clip goes round.
    bool Loops() const { return clip->Loops() && from == 0 && !to; }

    static constexpr auto Fields() {
        return FieldsOf(
            Field{"name", &AnimationState::name}.Required(), Field{"clip", &AnimationState::clip}.Required(),
            Field{"from", &AnimationState::from}.Between(0, 3600), Field{"to", &AnimationState::to}.Between(0, 3600),
            Field{"speed", &AnimationState::speed}.Between(0, 100), Field{"values", &AnimationState::values});
    }
};

// A word from the game that leads to a state.
struct AnimationTrigger {
    std::string state;
    float seconds = 0.1f;  // of the cross-fade

    static constexpr auto Fields() {
        return FieldsOf(Field{"state", &AnimationTrigger::state}.Required(),
                        Field{"seconds", &AnimationTrigger::seconds}.Between(0, 60));
    }
};

class AnimationStates : public DataAsset {
public:
    std::vector<AnimationState> States;  // a model begins in the first
    std::map<std::string, AnimationTrigger> Triggers;

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"states", &AnimationStates::States},
                                   Field{"triggers", &AnimationStates::Triggers});
    }
};

}  // namespace Pendra::Engine
