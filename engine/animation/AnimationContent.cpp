#include "engine/animation/AnimationContent.h"

#include "engine/ComponentRegistry.h"
#include "engine/DataAssetFiles.h"
#include "engine/animation/AnimationConstraint.h"
#include "engine/animation/Animator.h"

namespace Pendra {

// As AnimationClip.h tells.
template <>
struct JsonForm<Engine::AnimationClip> {
    static void Read(const JsonValue& json, Engine::AnimationClip& clip) {
        Engine::AnimationClip::Description description;
        ReadJson(json, description);
        clip.Describe(std::move(description));
    }
};

void Engine::RegisterAnimationContent() {
    ComponentRegistry::Register<Animator, TwoBoneConstraint>();
    RegisterDataAssets<AnimationClip, AnimationStates>();
}

}  // namespace Pendra
