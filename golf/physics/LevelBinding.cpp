/*
 * Checks the whole level, then adds its surfaces as meshes and its other shapes as they are, and
 * notes the material of each static under the value of its handle. The checks have to come first,
 * since the later steps index materials and vertices without looking again. Every refusal goes
 * through one helper that builds the message from the member and its fault.
 */
#include "golf/physics/LevelBinding.h"

#include <stdexcept>
#include <string>
#include <unordered_set>

#include "base/Text.h"
#include "golf/physics/PhysicsLevel.h"
#include "physics/collision/Mesh.h"
#include "physics/core/Simulation.h"

namespace Pendra::Physics {

using TorvekPhysics::RigidPose;
using TorvekPhysics::Simulation;
using TorvekPhysics::Triangle;

namespace {

[[noreturn]] void Refuse(const std::string& member, const std::string& fault) {
    throw std::invalid_argument("The physics level's " + member + " " + fault + ".");
}

std::string Element(const char* list, std::size_t index) {
    return std::string(list) + "[" + std::to_string(index) + "]";
}

void CheckMaterials(const std::vector<PhysicsMaterial>& materials) {
    std::unordered_set<std::string> names;
    for (std::size_t i = 0; i < materials.size(); ++i) {
        // Insertion fails for a name already seen, so the later of two equal names is the one
        // reported.
        if (!names.insert(materials[i].name).second) {
            Refuse(Element("physicsMaterials", i) + ".name", Quoted(materials[i].name) + " is taken");
        }
    }
}

template <class T>
void CheckMaterialIndices(const char* list, const std::vector<T>& elements, std::size_t materialCount) {
    for (std::size_t i = 0; i < elements.size(); ++i) {
        // The cast turns a negative index into a huge number, so this one comparison refuses both
        // -1 and an index past the end. With no materials at all, any element is refused.
        if (static_cast<std::size_t>(elements[i].materialIndex) >= materialCount) {
            Refuse(Element(list, i) + ".materialIndex", "names no material");
        }
    }
}

void CheckIndices(const std::vector<PhysicsLevelSurface>& surfaces) {
    for (std::size_t i = 0; i < surfaces.size(); ++i) {
        for (const std::int32_t index : surfaces[i].indices) {
            // Indices count within their own surface, not across the level. Negative ones become
            // huge here too and are refused.
            if (static_cast<std::size_t>(index) >= surfaces[i].vertices.size()) {
                Refuse(Element("levelSurfaces", i) + ".indices", "name a vertex that is not there");
            }
        }
    }
}

void Check(const PhysicsLevel& level) {
    if (level.levelSurfaces.empty()) {
        Refuse("levelSurfaces", "are empty");
    }
    if (level.spawnPoints.points.empty()) {
        Refuse("spawnPoints", "are empty");
    }
    CheckMaterials(level.physicsMaterials);
    const std::size_t materialCount = level.physicsMaterials.size();
    CheckMaterialIndices("levelSurfaces", level.levelSurfaces, materialCount);
    CheckMaterialIndices("sphereShapes", level.sphereShapes, materialCount);
    CheckMaterialIndices("boxShapes", level.boxShapes, materialCount);
    CheckMaterialIndices("capsuleShapes", level.capsuleShapes, materialCount);
    CheckMaterialIndices("spawnPoints.points", level.spawnPoints.points, materialCount);
    CheckIndices(level.levelSurfaces);
    // Written as a negation so that NaN is refused along with zero and negative sizes. Without
    // foliage the size may be anything.
    if (!level.foliages.empty() && !(level.spacialCellSize > 0)) {
        Refuse("spacialCellSize", "must be positive, since there is foliage");
    }
}

// Scenes wind triangles the other way round than the physics engine.
TorvekPhysics::Mesh CreateMesh(const PhysicsLevelSurface& surface, TorvekPhysics::BufferPool& pool) {
    // Whole triangles only: 7 indices give 2 triangles, and the last index is left out.
    const int triangleCount = static_cast<int>(surface.indices.size() / 3);
    const TorvekPhysics::Buffer<Triangle> triangles = pool.Take<Triangle>(triangleCount);
    for (int i = 0; i < triangleCount; ++i) {
        const auto corner = [&](int k) {
            return surface.vertices[static_cast<std::size_t>(surface.indices[static_cast<std::size_t>(3 * i + k)])];
        };
        // Taking the corners backwards flips the winding, so indices 4, 5, 6 become the triangle
        // 6, 5, 4. Without this the faces would point the other way.
        triangles[i] = {corner(2), corner(1), corner(0)};
    }
    return {triangles, {1, 1, 1}, pool};
}

// Documents leave a rotation of all zeros where there is none.
quaternion RotationOrNone(quaternion rotation) {
    return rotation == quaternion{0, 0, 0, 0} ? quaternion() : rotation;
}

}  // namespace

std::vector<const PhysicsMaterial*> BindToSimulation(const PhysicsLevel& level, Simulation& simulation) {
    Check(level);
    std::vector<const PhysicsMaterial*> materials;
    const auto add = [&](const auto& shape, const RigidPose& pose, std::int32_t materialIndex) {
        const TorvekPhysics::StaticHandle handle =
            simulation.Statics.Add({pose, {simulation.Shapes.Add(shape), SphereShape::SpeculativeMargin, {}}});
        const auto place = static_cast<std::size_t>(handle.Value);
        // The list grows to reach the new handle and never shrinks, whatever order handles come
        // in. If it holds 3 entries and the handle is 5, it grows to 6, and places 3 and 4 stay
        // null until a static claims them.
        materials.resize(std::max(materials.size(), place + 1));
        // Points into the level's own vector, so adding or removing materials there later can
        // leave the result dangling.
        materials[place] = &level.physicsMaterials[static_cast<std::size_t>(materialIndex)];
    };
    const auto addShapes = [&](const auto& shapes) {
        for (const auto& shape : shapes) {
            add(shape.CreateShape(), RigidPose(shape.position, RotationOrNone(shape.rotation)), shape.materialIndex);
        }
    };
    for (const PhysicsLevelSurface& surface : level.levelSurfaces) {
        // A surface without a full triangle passes the checks but gets no static. The others take
        // the default pose, because their vertices already stand in place.
        if (surface.indices.size() >= 3) {
            add(CreateMesh(surface, simulation.BufferPool), RigidPose(), surface.materialIndex);
        }
    }
    addShapes(level.sphereShapes);
    addShapes(level.boxShapes);
    addShapes(level.capsuleShapes);
    return materials;
}

}  // namespace Pendra::Physics
