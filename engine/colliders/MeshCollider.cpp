/*
 * Answers ray and ball casts against the triangles of enabled colliders. Each collider keeps a
 * Solid, its triangles in world space, which InWorld builds at the first test and again when the
 * mesh was set or the transform's version has changed. Both public casts hand a test to TestAll,
 * which asks each enabled collider for its nearest hit and keeps the nearest of these, sorted, in
 * the caller's span.
 */
#include "engine/colliders/MeshCollider.h"

#include <algorithm>
#include <optional>

#include "engine/Transform.h"
#include "physics/collision/Mesh.h"
#include "physics/collision/SphereMeshSweep.h"

namespace Pendra::Engine {

using TorvekPhysics::BoundingBox;
using TorvekPhysics::BufferPool;
using TorvekPhysics::Triangle;

// The mesh's triangles where they stand in the world, with a tree over them.
struct MeshCollider::Solid {
    // Declared before the mesh that is built from it, so that it is destroyed after it.
    BufferPool pool;
    std::optional<TorvekPhysics::Mesh> mesh;  // none without triangles
    std::uint32_t version = 0;                // of the place that it was built for

    Solid(const Engine::Mesh& source, const Engine::Transform& place);

    std::optional<Hit> Raycast(float3 origin, float3 direction, float distance) const;
    std::optional<Hit> SphereCast(float3 origin, float radius, float3 direction, float distance) const;
};

MeshCollider::Solid::Solid(const Engine::Mesh& source, const Engine::Transform& place) : version(place.Version()) {
    const auto indices = source.Triangles();
    const int count = static_cast<int>(indices.size() / 3);
    if (count == 0) {
        return;
    }
    const float3 scale = place.LossyScale();
    // An odd number of negative scales turns the winding round by itself, so the corners then keep
    // their order: {-3, 1, 3} has the product -9.
    const bool isMirrored = scale.x * scale.y * scale.z < 0;
    const auto triangles = pool.Take<Triangle>(count);
    for (int i = 0; i < count; ++i) {
        const auto corner = [&](int k) {
            return place.TransformPoint(source.Positions()[indices[static_cast<std::size_t>(3 * i + k)]]);
        };
        // Scenes wind triangles the other way round than the physics engine.
        triangles[i] =
            isMirrored ? Triangle{corner(0), corner(1), corner(2)} : Triangle{corner(2), corner(1), corner(0)};
    }
    // The scale is one because TransformPoint has already applied the object's own.
    mesh.emplace(triangles, float3{1, 1, 1}, pool);
}

std::optional<MeshCollider::Hit> MeshCollider::Solid::Raycast(float3 origin, float3 direction, float distance) const {
    struct Nearest final : TorvekPhysics::IShapeRayHitHandler {
        void OnRayHit(const TorvekPhysics::RayData& ray, float& maximumT, float t, float3 normal, int) override {
            if (t <= maximumT) {
                // Lowering maximumT lets later triangles count only if they are as near or nearer.
                maximumT = t;
                hit = {.point = ray.Origin + ray.Direction * t, .normal = normal, .distance = t};
            }
        }
        std::optional<Hit> hit;
    } nearest;
    if (mesh) {
        mesh->RayTest({}, {.Origin = origin, .Direction = direction}, distance, nearest);
    }
    return nearest.hit;
}

std::optional<MeshCollider::Hit> MeshCollider::Solid::SphereCast(float3 origin, float radius, float3 direction,
                                                                 float distance) const {
    struct Nearest {
        const TorvekPhysics::Mesh& mesh;
        float3 origin, direction;
        float radius;
        std::optional<Hit> hit{};

        void TestLeaf(int triangle, float& maximumT) {
            const auto impact = TorvekPhysics::CollisionDetection::SweepTasks::FindImpact(
                mesh.Triangles[triangle], origin, direction, radius, maximumT);
            if (impact) {
                maximumT = impact->T;
                // The normal points from the touched point to the ball's middle. Should the two
                // coincide, there is no such direction, and the way back along the cast is used.
                const float3 normal = NormalizeOr(impact->Position - impact->Nearest, -direction);
                hit = {.point = impact->Nearest, .normal = normal, .distance = impact->T};
            }
        }
    };
    if (!mesh) {
        return std::nullopt;
    }
    const float3 reach{radius, radius, radius};
    Nearest nearest{*mesh, origin, direction, radius};
    // The box encloses the ball at its start and is swept along the way; TestLeaf then tests the
    // triangles that it may meet.
    mesh->Sweep(BoundingBox{origin - reach, origin + reach}, direction, distance, nearest);
    return nearest.hit;
}

// Defaulted here, where Solid is complete, since the unique_ptr needs that to delete it.
MeshCollider::MeshCollider() = default;
MeshCollider::~MeshCollider() = default;

void MeshCollider::SetMesh(Ref<Engine::Mesh> value) {
    mesh = value;
    // The version tells only of the place, so a new or changed mesh has to drop the solid here.
    solid.reset();
}

const MeshCollider::Solid& MeshCollider::InWorld() {
    if (!solid || solid->version != Transform().Version()) {
        static const Engine::Mesh nothing;
        solid = std::make_unique<Solid>(mesh ? *mesh : nothing, Transform());
    }
    return *solid;
}

template <class Test>
std::size_t MeshCollider::TestAll(std::span<Hit> hits, Test test) {
    std::size_t count = 0;
    for (MeshCollider* collider : AllEnabled()) {
        auto hit = test(collider->InWorld());
        if (!hit) {
            continue;
        }
        hit->collider = collider;
        // Equal distances go behind those already there. With room for two, distances of 10, 8 and
        // 7 give {10}, {8, 10} and {7, 8}: the shift overwrites the farthest. When there is no
        // room, a hit that belongs behind the last is dropped, which also covers an empty span.
        const auto place = std::ranges::upper_bound(hits.first(count), hit->distance, {}, &Hit::distance);
        if (count < hits.size()) {
            ++count;
        } else if (place == hits.end()) {
            continue;
        }
        const auto end = hits.begin() + static_cast<std::ptrdiff_t>(count);
        std::move_backward(place, end - 1, end);
        *place = *hit;
    }
    return count;
}

std::size_t MeshCollider::RaycastAll(float3 origin, float3 direction, float distance, std::span<Hit> hits) {
    return TestAll(hits, [&](const Solid& solid) { return solid.Raycast(origin, direction, distance); });
}

std::size_t MeshCollider::SphereCastAll(float3 origin, float radius, float3 direction, float distance,
                                        std::span<Hit> hits) {
    if (radius <= 0) {
        return RaycastAll(origin, direction, distance, hits);
    }
    return TestAll(hits, [&](const Solid& solid) { return solid.SphereCast(origin, radius, direction, distance); });
}

}  // namespace Pendra::Engine
