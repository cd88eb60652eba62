// Base of the components that cameras see.
#pragma once

#include <vector>

#include "engine/ListedComponent.h"
#include "engine/rendering/MaterialUser.h"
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

class Renderer : public ListedComponent<Renderer>, public MaterialUser {
public:
    // Adds what a view sees of this to the frame.
    virtual void Collect(const View& view, std::vector<DrawItem>& items) = 0;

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
    const Engine::Material& DefaultMaterial() const override;  // the plain lit one
    // An item with the material, layer and shadow of this renderer.
    DrawItem ItemOf(Mesh& mesh, const Matrix& placement) const;

private:
    friend class DetailGroup;

    bool castsShadows = true;
    bool hiddenByDetail = false;
};

}  // namespace Pendra::Engine
