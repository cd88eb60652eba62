// Pair records into lanes, and manifolds out of them: whole rows of 16 bytes, turned by transposes.
#pragma once

#include <cstring>
#include <utility>

#include "physics/collision/CollisionBatcher.h"

namespace TorvekPhysics::CollisionDetection {

// Up to four floats of every record, from number `Start` on, into columns of their own.
template <int Start, int Width, class Float>
[[gnu::always_inline]] inline void GatherColumns(const void* const (&records)[LaneCount<Float>], Float* columns) {
    const auto load = [&](int lane) __attribute__((always_inline)) {
        float4 row{};
        std::memcpy(&row, static_cast<const float*>(records[lane]) + Start, Width * sizeof(float));
        return row;
    };
    Float rows[4];
    for (int i = 0; i < 4; ++i) {
        if constexpr (LaneCount<Float> == 16) {
            rows[i] = ::Join(::Join(load(i), load(i + 4)), ::Join(load(i + 8), load(i + 12)));
        } else if constexpr (LaneCount<Float> == 8) {
            rows[i] = ::Join(load(i), load(i + 4));
        } else {
            rows[i] = load(i);
        }
    }
    ::Transpose(rows[0], rows[1], rows[2], rows[3]);
    for (int i = 0; i < Width; ++i) columns[Start + i] = rows[i];
}

// Floats that lie behind each other in several records, side by side: float k of record i in lane i of entry k. `Wide`
// is made of nothing but lane vectors.
template <class Wide, class Float>
[[gnu::always_inline]] inline Wide GatherFloats(const void* const (&records)[LaneCount<Float>]) {
    constexpr int floatCount = sizeof(Wide) / sizeof(Float);
    struct Columns {
        Float At[floatCount];
    } columns;
    [&]<int... Row>(std::integer_sequence<int, Row...>) __attribute__((always_inline)) {
        (GatherColumns<4 * Row, (floatCount - 4 * Row < 4 ? floatCount - 4 * Row : 4)>(records, columns.At), ...);
    }(std::make_integer_sequence<int, (floatCount + 3) / 4>());
    return std::bit_cast<Wide>(columns);
}

// The manifolds of the first `count` lanes, each with the contacts that exist packed to the front.
template <int Slots, class Float>
[[gnu::always_inline]] inline void ScatterManifolds(const ContactManifoldOf<Slots, Float>& manifold,
                                                    const Vector3Of<Float>& offsetB, int count,
                                                    ConvexPairResult* results) {
    // Four numbers of each lane behind each other. Transposing works within every group of four lanes.
    struct Rows {
        Float Columns[4];

        [[gnu::always_inline]] void Set(const Vector3Of<Float>& xyz, Float w) {
            Columns[0] = xyz.X, Columns[1] = xyz.Y, Columns[2] = xyz.Z, Columns[3] = w;
            ::Transpose(Columns[0], Columns[1], Columns[2], Columns[3]);
        }
        [[gnu::always_inline]] void Write(int lane, std::size_t size, void* target) const {
            std::memcpy(target, reinterpret_cast<const float*>(&Columns[lane & 3]) + (lane & ~3), size);
        }
    };
    Rows offsets, normals, contacts[Slots];
    offsets.Set(offsetB, Float{});
    normals.Set(manifold.Normal, Float{});
    for (int slot = 0; slot < Slots; ++slot) contacts[slot].Set(manifold.OffsetA[slot], manifold.Depth[slot]);

    for (int lane = 0; lane < count; ++lane) {
        ConvexContactManifold& target = results[lane].Manifold;
        offsets.Write(lane, sizeof(float3), &target.OffsetB);
        normals.Write(lane, sizeof(float3), &target.Normal);
        int used = 0;
        for (int slot = 0; slot < Slots; ++slot) {
            contacts[slot].Write(lane, sizeof(float4), &target.Contacts[used]);  // with its depth
            target.Contacts[used].FeatureId = manifold.FeatureId[slot][lane];
            used -= manifold.Exists[slot][lane];
        }
        target.Count = used;
    }
}

// What pair records hold in a row, from the offset on.
template <class Float>
struct OffsetLanes {
    Vector3Of<Float> OffsetB;
    Float SpeculativeMargin;
};
template <class Float>
struct OneOrientationLanes {
    Vector3Of<Float> OffsetB;
    Float SpeculativeMargin;
    QuaternionOf<Float> OrientationB;
};
template <class Float>
struct TwoOrientationLanes {
    Vector3Of<Float> OffsetB;
    Float SpeculativeMargin;
    QuaternionOf<Float> OrientationA, OrientationB;
};

// One pair a lane. Lanes without a pair repeat the last one.
template <class Float, class Pair>
struct PairBundle {
    const Pair* Lanes[LaneCount<Float>];

    [[gnu::always_inline]] PairBundle(const Pair* pairs, int count) {
        for (int i = 0; i < LaneCount<Float>; ++i) Lanes[i] = pairs + (i < count ? i : count - 1);
    }

    // Reads from the field on, or from where it points.
    template <class Wide, class Field>
    [[gnu::always_inline]] Wide Read(Field Pair::* field) const {
        const void* records[LaneCount<Float>];
        for (int i = 0; i < LaneCount<Float>; ++i) {
            if constexpr (std::is_pointer_v<Field>) {
                records[i] = Lanes[i]->*field;
            } else {
                records[i] = &(Lanes[i]->*field);
            }
        }
        return GatherFloats<Wide, Float>(records);
    }
};

// Tests `count` pairs of one kind, a bundle of lanes at a time.
template <class Float, class Tester, class ShapeA, class ShapeB, class Pair>
void TestPairs(const Pair* pairs, int count, ConvexPairResult* results) {
    constexpr int lanes = LaneCount<Float>;
    for (int start = 0; start < count; start += lanes) {
        const int used = count - start < lanes ? count - start : lanes;
        const PairBundle<Float, Pair> bundle(pairs + start, used);
        const auto a = bundle.template Read<typename ShapeA::template Wide<Float>>(&Pair::A);
        const auto b = bundle.template Read<typename ShapeB::template Wide<Float>>(&Pair::B);

        if constexpr (Pair::PairType == CollisionTaskPairType::SpherePair) {
            const auto pair = bundle.template Read<OffsetLanes<Float>>(&Pair::OffsetB);
            const auto manifold = Tester::Test(a, b, pair.SpeculativeMargin, pair.OffsetB);
            ScatterManifolds(manifold, pair.OffsetB, used, results + start);
        } else if constexpr (Pair::PairType == CollisionTaskPairType::SphereIncludingPair) {
            auto pair = bundle.template Read<OneOrientationLanes<Float>>(&Pair::OffsetB);
            auto manifold = Tester::Test(a, b, pair.SpeculativeMargin, pair.OffsetB, pair.OrientationB);
            manifold.ApplyFlipMask(pair.OffsetB, bundle.template Read<IntOf<Float>>(&Pair::FlipMask));
            ScatterManifolds(manifold, pair.OffsetB, used, results + start);
        } else {
            auto pair = bundle.template Read<TwoOrientationLanes<Float>>(&Pair::OffsetB);
            auto manifold =
                Tester::Test(a, b, pair.SpeculativeMargin, pair.OffsetB, pair.OrientationA, pair.OrientationB);
            if constexpr (Pair::PairType == CollisionTaskPairType::StandardPair) {
                manifold.ApplyFlipMask(pair.OffsetB, bundle.template Read<IntOf<Float>>(&Pair::FlipMask));
            }
            ScatterManifolds(manifold, pair.OffsetB, used, results + start);
        }
    }
}

}  // namespace TorvekPhysics::CollisionDetection
