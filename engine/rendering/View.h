// What a camera sees, from where, and onto what.
#pragma once

#include <array>
#include <optional>

#include "base/Enums.h"
#include "engine/Layer.h"
#include "engine/rendering/Mesh.h"
#include "engine/rendering/Texture.h"

namespace Pendra::Engine {

// What becomes of the target before a camera draws.
enum class ClearFlags { Sky, Color, DepthOnly, Nothing };
constexpr auto NamesOf(ClearFlags) {
    return EnumNames(ClearFlags::Sky, "Sky", "Color", "DepthOnly", "Nothing");
}

struct Ray {
    float3 origin{}, direction{0, 0, 1};
};

struct View {
    float3 position{};
    quaternion rotation{};
    float fieldOfView = 60;      // from bottom to top, in degrees
    float orthographicSize = 0;  // half the height that is seen; 0 for a view with perspective
    float near = 0.1f, far = 1200;
    ClearFlags clear = ClearFlags::Sky;
    Color background{0, 0, 0, 0};
    LayerMask layers = LayerMask::Everything();
    Ref<RenderTexture> target;        // none: the window
    std::optional<float3> subject{};  // no plant hides it

    uint2 TargetSize() const;
    float Aspect() const;  // the target's width by its height
    // Half of what is seen from bottom to top at a distance in front of the viewer.
    float HalfHeightAt(float distance) const;
    Matrix WorldToClip() const;

    // Points on the target in pixels from its lower left corner; z is the distance in front of the viewer.
    float3 WorldToScreen(float3 point) const;
    float3 ScreenToWorld(float3 point) const;
    // Starts on the near plane; the direction has length 1.
    Ray ScreenToRay(float2 point) const;
};

// The space that a matrix maps to the cube from -1 to 1.
class Frustum {
public:
    explicit Frustum(const Matrix& worldToClip);
    // May be wrong about boxes that lie outside near a corner.
    bool Touches(const Bounds& box) const;

private:
    std::array<float4, 6> planes;
};

}  // namespace Pendra::Engine
