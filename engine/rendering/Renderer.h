// Base of the components that cameras see.
#pragma once

#include <memory>
#include <vector>

#include "engine/rendering/ListedComponent.h"
#include "engine/rendering/Painter.h"

namespace Pendra::Engine {

// What a light-baking tool noted about a renderer. Levels of detail take it over from one another.
struct BakedLighting {
    int lightProbeUsage = 0;
    int lightmapIndex = -1;  // none
    float4 lightmapScaleOffset{1, 1, 0, 0};
    int realtimeLightmapIndex = -1;
    float4 realtimeLightmapScaleOffset{1, 1, 0, 0};
};

class Renderer : public ListedComponent<Renderer> {
public:
    // Adds what a view sees of this to the frame.
    virtual void Collect(const View& view, std::vector<DrawItem>& items) = 0;

    // What all users of a material share; none is the plain lit one. Its owner must outlive the renderer or destroy it.
    Ref<const Engine::Material> SharedMaterial() const { return material; }
    void SetSharedMaterial(Ref<const Engine::Material> value);
    // A copy of its own, made at the first call, for colours and values that nobody else shows. It replaces the shared
    // one until another is set.
    Engine::Material& Material();

    bool CastsShadows() const { return castsShadows; }
    void SetCastsShadows(bool value) { castsShadows = value; }

    Engine::BakedLighting BakedLighting;

    // Whether a level of detail other than this one's is shown to the view that is drawn.
    bool IsHiddenByDetail() const { return hiddenByDetail; }

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"material", &Renderer::material},
                                   Field{"castsShadows", &Renderer::castsShadows});
    }

protected:
    // The material to use where none is set.
    virtual const Engine::Material& DefaultMaterial() const;
    const Engine::Material& DrawnMaterial() const;
    // An item with the material, layer and shadow of this renderer.
    DrawItem ItemOf(Mesh& mesh, const Matrix& placement) const;

private:
    friend class DetailGroup;

    Ref<const Engine::Material> material;
    std::unique_ptr<Engine::Material> ownMaterial;
    bool castsShadows = true;
    bool hiddenByDetail = false;
};

}  // namespace Pendra::Engine
