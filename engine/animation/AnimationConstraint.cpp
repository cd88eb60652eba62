/*
 * Bends a limb towards its target over the pose of the clips, then mixes back by weight.
 */
#include "engine/animation/AnimationConstraint.h"

#include "engine/animation/Animator.h"

namespace Pendra::Engine {

void TwoBoneConstraint::ProcessAnimation(const Animator& animator) {
    // With Weight 0.8 and a release value of 0.25, 0.6 remains.
    const float weight = Weight * (ReleasedBy.empty() ? 1 : 1 - animator.Value(ReleasedBy));
    if (!(weight > 0) || !Tip || !Target || !Tip->Parent() || !Tip->Parent()->Parent()) return;

    Engine::Transform &tip = *Tip, &middle = *tip.Parent(), &root = *middle.Parent();
    // Kept before Reach turns the bones, as the other end of the mix below.
    const quaternion free[] = {root.LocalRotation(), middle.LocalRotation(), tip.LocalRotation()};
    std::optional<float3> hint;
    if (Hint) hint = Hint->Position() - root.Position();
    TwoBoneLimb{&root, &middle, &tip, Bend}.Reach(Target->Position(), hint);
    // After Reach, because turning the upper bones turns the tip along.
    tip.SetRotation(Target->Rotation());

    if (weight < 1) {
        Engine::Transform* const bones[] = {&root, &middle, &tip};
        for (int i = 0; i < 3; ++i) {
            bones[i]->SetLocalRotation(Slerp(free[i], bones[i]->LocalRotation(), weight));
        }
    }
}

}  // namespace Pendra::Engine
