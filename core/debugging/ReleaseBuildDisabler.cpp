/*
 * In a release build, switches off the listed objects and components when it wakes; other builds
 * leave them as they are.
 */
#include "core/debugging/ReleaseBuildDisabler.h"

#include "core/debugging/Build.h"

namespace Pendra::Utilities {

void ReleaseBuildDisabler::Awake() {
    if (isReleaseBuild) {
        for (const auto& object : gameObjectsToDisable) {
            object->SetActive(false);
        }
        for (const auto& component : componentsToDisable) {
            component->SetEnabled(false);
        }
    }
}

}  // namespace Pendra::Utilities
