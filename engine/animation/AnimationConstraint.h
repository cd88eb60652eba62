// What is worked out after the clips of a model have posed it: hands that hold on to a club, feet that stand.
#pragma once

#include "engine/animation/TwoBoneLimb.h"

namespace Pendra::Engine {

class Animator;

// On the animated object or below it. They are called in hierarchy order at each evaluation of the pose, so that one
// may read what those before it have left.
class AnimationConstraint : public Component {
public:
    virtual void ProcessAnimation(const Animator& animator) = 0;
};

// Brings the end of a limb to a target, and turns it as the target is turned.
class TwoBoneConstraint : public AnimationConstraint {
public:
    Ref<Engine::Transform> Tip;  // the two joints are its parents
    Ref<Engine::Transform> Target;
    Ref<Engine::Transform> Hint;  // what the middle joint points to; none: it stays on its side
    float3 Bend{0, 0, 1};         // as in TwoBoneLimb
    float Weight = 1;
    std::string ReleasedBy;  // a value of the clips: at 1 the limb goes its own way

    void ProcessAnimation(const Animator& animator) override;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"tip", &TwoBoneConstraint::Tip}, Field{"target", &TwoBoneConstraint::Target},
                                   Field{"hint", &TwoBoneConstraint::Hint}, Field{"bend", &TwoBoneConstraint::Bend},
                                   Field{"weight", &TwoBoneConstraint::Weight}.Between(0, 1),
                                   Field{"releasedBy", &TwoBoneConstraint::ReleasedBy});
    }
};

}  // namespace Pendra::Engine
