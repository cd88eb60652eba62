// Simple shapes that stand on a hole and that the ball bounces off: stones, posts, walls.
#pragma once

#include "base/Fields.h"
#include "math/Quaternion.h"
#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/Sphere.h"

namespace Pendra::Physics {

// Where a shape of the engine's type T stands. A rotation of all zeros, as documents without one leave it, means none.
template <class T>
struct StaticShape {
    static constexpr float SpeculativeMargin = 0.1f;

    float3 position{};
    quaternion rotation{0, 0, 0, 0};
};

struct SphereShape : StaticShape<TorvekPhysics::Sphere> {
    float radius = 0;
    std::int32_t materialIndex = 0;

    SphereShape() { rotation = quaternion(); }
    SphereShape(float3 position, float radius, std::int32_t materialIndex)
        : StaticShape{position, quaternion()}, radius(radius), materialIndex(materialIndex) {}

    TorvekPhysics::Sphere CreateShape() const { return {radius}; }

    static constexpr auto Fields() {
        return FieldsOf(Field{"radius", &SphereShape::radius}, Field{"materialIndex", &SphereShape::materialIndex},
                        Field{"position", &SphereShape::position}, Field{"rotation", &SphereShape::rotation});
    }
};

struct BoxShape : StaticShape<TorvekPhysics::Box> {
    float3 scale{};  // full width, height and length
    std::int32_t materialIndex = 0;

    BoxShape() = default;
    BoxShape(float3 position, quaternion rotation, float3 scale, std::int32_t materialIndex)
        : StaticShape{position, rotation}, scale(scale), materialIndex(materialIndex) {}

    TorvekPhysics::Box CreateShape() const { return TorvekPhysics::Box(scale.x, scale.y, scale.z); }

    static constexpr auto Fields() {
        return FieldsOf(Field{"scale", &BoxShape::scale}, Field{"materialIndex", &BoxShape::materialIndex},
                        Field{"position", &BoxShape::position}, Field{"rotation", &BoxShape::rotation});
    }
};

struct CapsuleShape : StaticShape<TorvekPhysics::Capsule> {
    float radius = 0;
    float length = 0;  // of the segment within, along Y
    std::int32_t materialIndex = 0;

    CapsuleShape() = default;
    CapsuleShape(float3 position, quaternion rotation, float radius, float length, std::int32_t materialIndex)
        : StaticShape{position, rotation}, radius(radius), length(length), materialIndex(materialIndex) {}

    TorvekPhysics::Capsule CreateShape() const { return TorvekPhysics::Capsule(radius, length); }

    static constexpr auto Fields() {
        return FieldsOf(Field{"radius", &CapsuleShape::radius}, Field{"length", &CapsuleShape::length},
                        Field{"materialIndex", &CapsuleShape::materialIndex},
                        Field{"position", &CapsuleShape::position}, Field{"rotation", &CapsuleShape::rotation});
    }
};

}  // namespace Pendra::Physics
