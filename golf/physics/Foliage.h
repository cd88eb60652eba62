// Trees and bushes: spheres that are not solid but slow the ball that flies through them.
#pragma once

#include <utility>
#include <vector>

#include "base/Fields.h"
#include "math/Vectors.h"

namespace Pendra::Physics {

struct Foliage;

struct FoliageFragment {
    float3 Position{};
    float Radius = 0;
    const Physics::Foliage* Foliage = nullptr;  // that it belongs to

    float Acceleration() const;
    float SpeedMultiplier() const;

    static constexpr auto Fields() {
        return FieldsOf(Field{"Position", &FoliageFragment::Position}, Field{"Radius", &FoliageFragment::Radius});
    }
};

// Its fragments point to it, also in a copy.
struct Foliage {
    std::vector<FoliageFragment> Fragments;
    float Acceleration = 0;     // of a ball within, metres per second squared along its way
    float SpeedMultiplier = 0;  // 1 keeps the ball's speed

    Foliage() = default;
    Foliage(float acceleration, float speedMultiplier, std::vector<FoliageFragment> fragments)
        : Fragments(std::move(fragments)), Acceleration(acceleration), SpeedMultiplier(speedMultiplier) {
        LinkFragments();
    }
    Foliage(const Foliage& other) : Foliage(other.Acceleration, other.SpeedMultiplier, other.Fragments) {}
    Foliage(Foliage&& other) noexcept
        : Foliage(other.Acceleration, other.SpeedMultiplier, std::move(other.Fragments)) {}
    Foliage& operator=(Foliage other) noexcept {
        Fragments = std::move(other.Fragments);
        Acceleration = other.Acceleration;
        SpeedMultiplier = other.SpeedMultiplier;
        LinkFragments();
        return *this;
    }

    void LinkFragments() {
        for (FoliageFragment& fragment : Fragments) {
            fragment.Foliage = this;
        }
    }

    static constexpr auto Fields() {
        return FieldsOf(Field{"Fragments", &Foliage::Fragments}.Required(),
                        Field{"Acceleration", &Foliage::Acceleration},
                        Field{"SpeedMultiplier", &Foliage::SpeedMultiplier});
    }
};

inline float FoliageFragment::Acceleration() const {
    return Foliage->Acceleration;
}
inline float FoliageFragment::SpeedMultiplier() const {
    return Foliage->SpeedMultiplier;
}

}  // namespace Pendra::Physics
