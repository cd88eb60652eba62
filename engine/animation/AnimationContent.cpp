/*
 * Teaches the JSON reader to fill clips and films, and registers the animation components and
 * assets. Both forms are read into a plain Description first, which the object then works into its
 * own shape.
 */
#include "engine/animation/AnimationContent.h"

#include "engine/ComponentRegistry.h"
#include "engine/DataAssetFiles.h"
#include "engine/animation/AnimationConstraint.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ModelFilm.h"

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

// As ModelFilm.h tells.
template <>
struct JsonForm<Engine::ModelFilm> {
    static void Read(const JsonValue& json, Engine::ModelFilm& film) {
        Engine::ModelFilm::Description description;
        ReadJson(json, description);
        try {
            film.Film(description);
        } catch (const std::runtime_error& error) {
            // What the film objects to is reported through the JSON value that it was read from.
            json.Fail(error.what());
        }
    }
};

void Engine::RegisterAnimationContent() {
    // AnimationConstraint itself is abstract, so only the class derived from it is registered.
    ComponentRegistry::Register<Animator, TwoBoneConstraint>();
    RegisterDataAssets<AnimationClip, AnimationStates, ModelFilm>();
}

}  // namespace Pendra
