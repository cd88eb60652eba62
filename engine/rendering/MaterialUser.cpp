/*
 * Picks the material to draw with: the object's own copy, else the shared one, else the default.
 */
#include "engine/rendering/MaterialUser.h"

namespace Pendra::Engine {

void MaterialUser::SetSharedMaterial(Ref<const Engine::Material> value) {
    material = value;
    // Otherwise the own copy would go on hiding the new one.
    ownMaterial.reset();
}

Material& MaterialUser::Material() {
    if (!ownMaterial) ownMaterial = std::make_unique<Engine::Material>(DrawnMaterial());
    return *ownMaterial;
}

const Material& MaterialUser::DrawnMaterial() const {
    const Engine::Material* chosen = ChosenMaterial();
    return chosen ? *chosen : DefaultMaterial();
}

}  // namespace Pendra::Engine
