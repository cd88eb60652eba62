// Base of what is drawn with a material: one that it shares with others, or a copy of its own.
#pragma once

#include <memory>

#include "engine/rendering/Material.h"

namespace Pendra::Engine {

class MaterialUser {
public:
    // None is the default one. The material's owner must outlive this object or destroy the material.
    Ref<const Engine::Material> SharedMaterial() const { return material; }
    void SetSharedMaterial(Ref<const Engine::Material> value);
    // A copy of its own, made at the first call, for colours and values that nobody else shows. It replaces the shared
    // one until another is set.
    Engine::Material& Material();

protected:
    ~MaterialUser() = default;

    // The material to use where none is set.
    virtual const Engine::Material& DefaultMaterial() const = 0;
    // Null where none is set.
    const Engine::Material* ChosenMaterial() const { return ownMaterial ? ownMaterial.get() : material.Get(); }
    const Engine::Material& DrawnMaterial() const;

    Ref<const Engine::Material> material;  // for the list of fields

private:
    std::unique_ptr<Engine::Material> ownMaterial;
};

}  // namespace Pendra::Engine
