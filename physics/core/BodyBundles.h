// Bodies side by side, one a lane: what the solver and the collision tests read and write four or eight at a time.
#pragma once

#include "physics/core/BodyTypes.h"
#include "physics/math/BufferPool.h"
#include "physics/math/QuaternionWide.h"
#include "physics/math/Symmetric3x3Wide.h"
#include "physics/math/Vector3Wide.h"

namespace TorvekPhysics {

using TorvekUtilities::Symmetric3x3Of;

template <class Float>
struct BodyVelocitiesOf {
    Vector3Of<Float> Linear, Angular;
};
using BodyVelocities = BodyVelocitiesOf<float4>;

template <class Float>
struct BodyInertiasOf {
    Symmetric3x3Of<Float> InverseInertiaTensor;
    Float InverseMass;
};
using BodyInertias = BodyInertiasOf<float4>;

template <class Float>
struct RigidPosesOf {
    Vector3Of<Float> Position;
    QuaternionOf<Float> Orientation;
};
using RigidPoses = RigidPosesOf<float4>;

[[gnu::always_inline]] inline RigidPoses Broadcast(const RigidPose& pose) {
    return {Broadcast(pose.Position), Broadcast(pose.Orientation)};
}
[[gnu::always_inline]] inline void WriteFirst(const RigidPose& pose, RigidPoses& poses) {
    WriteFirst(pose.Position, poses.Position);
    WriteFirst(pose.Orientation, poses.Orientation);
}
[[gnu::always_inline]] inline RigidPose ReadFirst(const RigidPoses& poses) {
    return RigidPose(ReadFirst(poses.Position), ReadFirst(poses.Orientation));
}

namespace Details {

// A record of 32 bytes is two rows of four words; `Words` holds those of several records, word k of record i in lane i
// of entry k.
template <class Float>
struct Words {
    Float At[8];
};

[[gnu::always_inline]] inline float4 LoadRow(const void* record, int row) {
    float4 words;
    __builtin_memcpy(&words, static_cast<const float*>(__builtin_assume_aligned(record, 32)) + 4 * row, sizeof(words));
    return words;
}
[[gnu::always_inline]] inline void StoreRow(float4 words, void* record, int row) {
    __builtin_memcpy(static_cast<float*>(__builtin_assume_aligned(record, 32)) + 4 * row, &words, sizeof(words));
}

// Each half of eight lanes by itself.
[[gnu::always_inline]] inline void Transpose(float8& a, float8& b, float8& c, float8& d) {
    const float8 lowAB = __builtin_shufflevector(a, b, 0, 8, 1, 9, 4, 12, 5, 13);
    const float8 lowCD = __builtin_shufflevector(c, d, 0, 8, 1, 9, 4, 12, 5, 13);
    const float8 highAB = __builtin_shufflevector(a, b, 2, 10, 3, 11, 6, 14, 7, 15);
    const float8 highCD = __builtin_shufflevector(c, d, 2, 10, 3, 11, 6, 14, 7, 15);
    a = __builtin_shufflevector(lowAB, lowCD, 0, 1, 8, 9, 4, 5, 12, 13);
    b = __builtin_shufflevector(lowAB, lowCD, 2, 3, 10, 11, 6, 7, 14, 15);
    c = __builtin_shufflevector(highAB, highCD, 0, 1, 8, 9, 4, 5, 12, 13);
    d = __builtin_shufflevector(highAB, highCD, 2, 3, 10, 11, 6, 7, 14, 15);
}

template <class Float, class Record>
[[gnu::always_inline]] inline Words<Float> GatherAllLanes(const Record* records, const IntOf<Float>& indices) {
    using ::Transpose;
    static_assert(sizeof(Record) == 32);
    Words<Float> words;
    for (int row = 0; row < 2; ++row) {
        for (int i = 0; i < 4; ++i) {
            const float4 low = LoadRow(records + indices[i], row);
            if constexpr (LaneCount<Float> == 8) {
                words.At[4 * row + i] = Join(low, LoadRow(records + indices[i + 4], row));
            } else {
                words.At[4 * row + i] = low;
            }
        }
        Float* const columns = words.At + 4 * row;
        Transpose(columns[0], columns[1], columns[2], columns[3]);
    }
    return words;
}

// Lanes from `count` on are zero; their indices are not read.
template <class Float, class Record>
[[gnu::always_inline]] inline Words<Float> Gather(const Record* records, IntOf<Float> indices, int count) {
    if (count >= LaneCount<Float>) [[likely]]
        return GatherAllLanes<Float>(records, indices);
    alignas(32) static constexpr float nothing[8]{};
    Words<Float> words{};
    for (int i = 0; i < LaneCount<Float>; ++i) {
        const auto* const record = i < count ? reinterpret_cast<const float*>(records + indices[i]) : nothing;
        for (int k = 0; k < 8; ++k) words.At[k][i] = record[k];
    }
    return words;
}

template <class Float, class Record>
[[gnu::always_inline]] inline void Scatter(Words<Float> words, Record* records, const IntOf<Float>& indices,
                                           int count) {
    using ::Transpose;
    for (int row = 0; row < 2; ++row) {
        Float* const columns = words.At + 4 * row;
        Transpose(columns[0], columns[1], columns[2], columns[3]);
        for (int i = 0; i < LaneCount<Float>; ++i) {
            if (i >= count) break;
            if constexpr (LaneCount<Float> == 8) {
                StoreRow(i < 4 ? LowHalf(columns[i & 3]) : HighHalf(columns[i & 3]), records + indices[i], row);
            } else {
                StoreRow(columns[i], records + indices[i], row);
            }
        }
    }
}

}  // namespace Details

// Gathers read the bodies whose indices stand in the first `count` lanes and leave zeros in the others.
template <class Float>
[[gnu::always_inline]] inline BodyVelocitiesOf<Float> GatherVelocities(const BodyVelocity* velocities,
                                                                       IntOf<Float> bodies, int count) {
    const Details::Words<Float> words = Details::Gather<Float>(velocities, bodies, count);
    return {{words.At[0], words.At[1], words.At[2]}, {words.At[4], words.At[5], words.At[6]}};
}
template <class Float>
[[gnu::always_inline]] inline BodyInertiasOf<Float> GatherInertias(const BodyInertia* inertias, IntOf<Float> bodies,
                                                                   int count) {
    const Details::Words<Float> words = Details::Gather<Float>(inertias, bodies, count);
    return {{words.At[0], words.At[1], words.At[2], words.At[3], words.At[4], words.At[5]}, words.At[6]};
}
template <class Float>
[[gnu::always_inline]] inline RigidPosesOf<Float> GatherPoses(const RigidPose* poses, IntOf<Float> bodies, int count) {
    const Details::Words<Float> words = Details::Gather<Float>(poses, bodies, count);
    return {{words.At[0], words.At[1], words.At[2]}, {words.At[4], words.At[5], words.At[6], words.At[7]}};
}

// Writes the first `count` lanes back. Two lanes that name one body would lose a change: the solver's batches
// exclude that.
template <class Float>
[[gnu::always_inline]] inline void ScatterVelocities(const BodyVelocitiesOf<Float>& source, BodyVelocity* velocities,
                                                     IntOf<Float> bodies, int count) {
    const Float nothing{};
    Details::Scatter<Float>({{source.Linear.X, source.Linear.Y, source.Linear.Z, nothing, source.Angular.X,
                              source.Angular.Y, source.Angular.Z, nothing}},
                            velocities, bodies, count);
}

}  // namespace TorvekPhysics
