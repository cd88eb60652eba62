// Components that mark what of a hole's scene the ball feels. Each turns its object into a record of the level's
// physics, in the world's measures.
#pragma once

#include <optional>
#include <span>

#include "engine/Component.h"
#include "golf/data/PhysicsLevelData.h"

namespace Pendra::Engine {
class MeshRenderer;
}

namespace Pendra::Physics {

using Materials = std::span<const Ref<PhysicsMaterialData>>;  // of the level; records tell their place in it

class BaseExporter : public Engine::Component {
public:
    // Whether filters may leave it out.
    bool IsFiltrable() const { return isFiltrable; }
    void SetIsFiltrable(bool value) { isFiltrable = value; }

    static constexpr auto Fields() { return FieldsOf<Component>(Field{"isFiltrable", &BaseExporter::isFiltrable}); }

private:
    bool isFiltrable = true;
};

// A base for those that are made of something.
class SolidExporter : public BaseExporter {
public:
    Ref<PhysicsMaterialData> MaterialData() const { return materialData; }
    void SetMaterialData(Ref<PhysicsMaterialData> value) { materialData = value; }

    static constexpr auto Fields() {
        return FieldsOf<BaseExporter>(Field{"materialData", &SolidExporter::materialData});
    }

private:
    Ref<PhysicsMaterialData> materialData;
};

// Ground. Its object may be moved and scaled but not turned, and must not stand under scaled parents.
class PhysicsLevelSurfaceExporter : public SolidExporter {
public:
    // None where there is no mesh.
    std::optional<PhysicsLevelSurfaceData> Export(Materials materials) const;

    static constexpr auto Fields() {
        return FieldsOf<SolidExporter>(Field{"meshFilter", &PhysicsLevelSurfaceExporter::meshFilter});
    }

private:
    Ref<Engine::MeshRenderer> meshFilter;  // what is exported; none stands for the one on the same object
};

// A simple shape: its centre lies beside the object's place, in the object's own measures.
class ShapeExporter : public SolidExporter {
public:
    float3 RealPosition() const;
    quaternion RealRotation() const;

    static constexpr auto Fields() { return FieldsOf<SolidExporter>(Field{"center", &ShapeExporter::center}); }

protected:
    float3 Scale() const;
    float MaxRadius() const;  // the largest scale along any axis

private:
    float3 center{};
};

class SphereShapeExporter : public ShapeExporter {
public:
    float RealRadius() const { return radius * MaxRadius(); }
    SphereShapeData Export(Materials materials) const;

    static constexpr auto Fields() {
        return FieldsOf<ShapeExporter>(Field{"radius", &SphereShapeExporter::radius}.Between(0, 1e4));
    }

private:
    float radius = 0.5f;
};

class BoxShapeExporter : public ShapeExporter {
public:
    float3 RealScale() const { return size * Scale(); }
    BoxShapeData Export(Materials materials) const;

    static constexpr auto Fields() { return FieldsOf<ShapeExporter>(Field{"size", &BoxShapeExporter::size}); }

private:
    float3 size{1, 1, 1};
};

class CapsuleShapeExporter : public ShapeExporter {
public:
    float RealRadius() const { return radius * MaxRadius(); }
    float RealLength() const { return length * Scale().y; }
    CapsuleShapeData Export(Materials materials) const;

    static constexpr auto Fields() {
        return FieldsOf<ShapeExporter>(Field{"radius", &CapsuleShapeExporter::radius}.Between(0, 1e4),
                                       Field{"length", &CapsuleShapeExporter::length}.Between(0, 1e4));
    }

private:
    float radius = 0.5f;
    float length = 0.5f;
};

// Whose slowing of the ball counts: that of each foliage, or one for all.
enum class FoliageAccelerationSource { Foliage, Global };
constexpr auto NamesOf(FoliageAccelerationSource) {
    return EnumNames(FoliageAccelerationSource::Foliage, "Foliage", "Global");
}

// Crowns of trees and bushes: spheres in the object's own space.
class FoliageExporter : public BaseExporter {
public:
    float Acceleration() const { return acceleration; }
    float SpeedMultiplier() const { return speedMultiplier; }
    float AverageScale() const;
    // The given values count for a global source.
    FoliageData Export(FoliageAccelerationSource source, float globalAcceleration, float globalSpeedMultiplier) const;

    static constexpr auto Fields() {
        return FieldsOf<BaseExporter>(Field{"acceleration", &FoliageExporter::acceleration},
                                      Field{"speedMultiplier", &FoliageExporter::speedMultiplier},
                                      Field{"fragments", &FoliageExporter::fragments});
    }

private:
    float acceleration = 0;     // metres per second squared
    float speedMultiplier = 1;  // per second
    std::vector<FoliageFragmentData> fragments;
};

}  // namespace Pendra::Physics
