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

// One record a lane, wherever they lie.
template <class Float>
[[gnu::always_inline]] inline Words<Float> ReadRecords(const void* const (&records)[LaneCount<Float>]) {
    Words<Float> words;
    for (int row = 0; row < 2; ++row) {
        for (int i = 0; i < 4; ++i) {
            if constexpr (LaneCount<Float> == 16) {
                words.At[4 * row + i] = Join(Join(LoadRow(records[i], row), LoadRow(records[i + 4], row)),
                                             Join(LoadRow(records[i + 8], row), LoadRow(records[i + 12], row)));
            } else if constexpr (LaneCount<Float> == 8) {
                words.At[4 * row + i] = Join(LoadRow(records[i], row), LoadRow(records[i + 4], row));
            } else {
                words.At[4 * row + i] = LoadRow(records[i], row);
            }
        }
        Float* const columns = words.At + 4 * row;
        Transpose(columns[0], columns[1], columns[2], columns[3]);
    }
    return words;
}

// Lanes from `count` on are zero; their indices are not read.
template <class Float, class Record>
[[gnu::always_inline]] inline Words<Float> Gather(const Record* records, const IntOf<Float>& indices, int count) {
    static_assert(sizeof(Record) == 32);
    alignas(32) static constexpr float nothing[8]{};
    const void* lanes[LaneCount<Float>];
    for (int i = 0; i < LaneCount<Float>; ++i) {
        lanes[i] = i < count ? static_cast<const void*>(records + indices[i]) : nothing;
    }
    return ReadRecords<Float>(lanes);
}

// Only the first `count` records are written.
template <class Float>
[[gnu::always_inline]] inline void WriteRecords(Words<Float> words, void* const (&records)[LaneCount<Float>],
                                                int count) {
    for (int row = 0; row < 2; ++row) {
        Float* const columns = words.At + 4 * row;
        Transpose(columns[0], columns[1], columns[2], columns[3]);
        for (int i = 0; i < LaneCount<Float> && i < count; ++i) {
            if constexpr (LaneCount<Float> == 16) {
                const float8 half = i < 8 ? LowHalf(columns[i & 3]) : HighHalf(columns[i & 3]);
                StoreRow((i & 4) == 0 ? LowHalf(half) : HighHalf(half), records[i], row);
            } else if constexpr (LaneCount<Float> == 8) {
                StoreRow(i < 4 ? LowHalf(columns[i & 3]) : HighHalf(columns[i & 3]), records[i], row);
            } else {
                StoreRow(columns[i], records[i], row);
            }
        }
    }
}

// The records of four words by lane become bundles, and back.
template <class Float>
[[gnu::always_inline]] inline BodyVelocitiesOf<Float> ToVelocities(const Words<Float>& words) {
    return {{words.At[0], words.At[1], words.At[2]}, {words.At[4], words.At[5], words.At[6]}};
}
template <class Float>
[[gnu::always_inline]] inline BodyInertiasOf<Float> ToInertias(const Words<Float>& words) {
    return {{words.At[0], words.At[1], words.At[2], words.At[3], words.At[4], words.At[5]}, words.At[6]};
}
template <class Float>
[[gnu::always_inline]] inline RigidPosesOf<Float> ToPoses(const Words<Float>& words) {
    return {{words.At[0], words.At[1], words.At[2]}, {words.At[4], words.At[5], words.At[6], words.At[7]}};
}
template <class Float>
[[gnu::always_inline]] inline Words<Float> ToWords(const BodyVelocitiesOf<Float>& v) {
    const Float nothing{};
    return {{v.Linear.X, v.Linear.Y, v.Linear.Z, nothing, v.Angular.X, v.Angular.Y, v.Angular.Z, nothing}};
}
template <class Float>
[[gnu::always_inline]] inline Words<Float> ToWords(const BodyInertiasOf<Float>& inertias) {
    const auto& tensor = inertias.InverseInertiaTensor;
    return {{tensor.XX, tensor.YX, tensor.YY, tensor.ZX, tensor.ZY, tensor.ZZ, inertias.InverseMass, Float{}}};
}
template <class Float>
[[gnu::always_inline]] inline Words<Float> ToWords(const RigidPosesOf<Float>& poses) {
    const auto& [position, orientation] = poses;
    return {{position.X, position.Y, position.Z, Float{}, orientation.X, orientation.Y, orientation.Z, orientation.W}};
}

}  // namespace Details

// Gathers read the bodies whose indices stand in the first `count` lanes and leave zeros in the others.
template <class Float>
[[gnu::always_inline]] inline BodyVelocitiesOf<Float> GatherVelocities(const BodyVelocity* velocities,
                                                                       const IntOf<Float>& bodies, int count) {
    return Details::ToVelocities(Details::Gather<Float>(velocities, bodies, count));
}
template <class Float>
[[gnu::always_inline]] inline BodyInertiasOf<Float> GatherInertias(const BodyInertia* inertias,
                                                                   const IntOf<Float>& bodies, int count) {
    return Details::ToInertias(Details::Gather<Float>(inertias, bodies, count));
}
template <class Float>
[[gnu::always_inline]] inline RigidPosesOf<Float> GatherPoses(const RigidPose* poses, const IntOf<Float>& bodies,
                                                              int count) {
    return Details::ToPoses(Details::Gather<Float>(poses, bodies, count));
}

// Writes the first `count` lanes back. Two lanes that name one body would lose a change: the solver's batches
// exclude that.
template <class Float>
[[gnu::always_inline]] inline void ScatterVelocities(const BodyVelocitiesOf<Float>& source, BodyVelocity* velocities,
                                                     const IntOf<Float>& bodies, int count) {
    void* lanes[LaneCount<Float>];
    for (int i = 0; i < LaneCount<Float>; ++i) lanes[i] = velocities + bodies[i];
    Details::WriteRecords(Details::ToWords(source), lanes, count);
}

}  // namespace TorvekPhysics
