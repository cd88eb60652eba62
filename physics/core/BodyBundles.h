// Bodies side by side, one a lane: what the solver and the collision tests read and write four or eight at a time.
#pragma once

#include "physics/core/BodyTypes.h"
#include "physics/math/BufferPool.h"
#include "physics/math/QuaternionWide.h"
#include "physics/math/Symmetric3x3Wide.h"
#include "physics/math/Vector3Wide.h"

namespace TorvekPhysics {

using TorvekUtilities::Symmetric3x3Of;

// Lane i of each component belongs to one body. ToVelocities fills the fields by position, so
// their order must stay Linear, then Angular. The record's two padding words have no place here.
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

// ToPoses fills and ToWords unpacks the two fields by position, so both depend on their order.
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

// Row 0 starts at byte 0 of the record and row 1 at byte 16. The record must lie on 32 bytes,
// because the compiler is told so and may choose a load that faults otherwise. Copying with memcpy
// keeps to the aliasing rules whatever type the record has.
[[gnu::always_inline]] inline float4 LoadRow(const void* record, int row) {
    float4 words;
    __builtin_memcpy(&words, static_cast<const float*>(__builtin_assume_aligned(record, 32)) + 4 * row, sizeof(words));
    return words;
}
// Writes 16 bytes and leaves the record's other row alone. The alignment that LoadRow needs is
// needed here too.
[[gnu::always_inline]] inline void StoreRow(float4 words, void* record, int row) {
    __builtin_memcpy(static_cast<float*>(__builtin_assume_aligned(record, 32)) + 4 * row, &words, sizeof(words));
}

// One record a lane, wherever they lie.
template <class Float>
[[gnu::always_inline]] inline Words<Float> ReadRecords(const void* const (&records)[LaneCount<Float>]) {
    Words<Float> words;
    // Each row is a block of four by four: a register is loaded with four words of one record, and
    // the transpose leaves it with one word of four records. With eight lanes the halves of a
    // register carry records i and i + 4, and both are transposed alike. Word 6 of record 5, for
    // example, is loaded into lane 6 of At[5] and ends in lane 5 of At[6].
    for (int row = 0; row < 2; ++row) {
        for (int i = 0; i < 4; ++i) {
            if constexpr (LaneCount<Float> == 8) {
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

// Only the first `count` records are written.
template <class Float>
[[gnu::always_inline]] inline void WriteRecords(Words<Float> words, void* const (&records)[LaneCount<Float>],
                                                int count) {
    // A transpose undoes itself, so the step that made words by lane also makes records again. It
    // overwrites `words`, which is a copy.
    for (int row = 0; row < 2; ++row) {
        Float* const columns = words.At + 4 * row;
        Transpose(columns[0], columns[1], columns[2], columns[3]);
        // With eight lanes, records 0 to 3 are the low halves of the four columns and records 4 to
        // 7 the high halves. A count of 5 thus ends with the high half of column 0.
        for (int i = 0; i < LaneCount<Float> && i < count; ++i) {
            if constexpr (LaneCount<Float> == 8) {
                StoreRow(i < 4 ? LowHalf(columns[i & 3]) : HighHalf(columns[i & 3]), records[i], row);
            } else {
                StoreRow(columns[i], records[i], row);
            }
        }
    }
}

// Sixteen records move whole, two to a vector, which takes fewer steps than rows do.
[[gnu::always_inline]] inline float8 LoadRecord(const void* record) {
    float8 words;
    __builtin_memcpy(&words, __builtin_assume_aligned(record, 32), sizeof(words));
    return words;
}
[[gnu::always_inline]] inline void StoreRecord(float8 words, void* record) {
    __builtin_memcpy(__builtin_assume_aligned(record, 32), &words, sizeof(words));
}
template <>
[[gnu::always_inline]] inline Words<float16> ReadRecords<float16>(const void* const (&records)[16]) {
    // rows[0] takes records 0 to 7 and rows[1] records 8 to 15, with record i in the low half of a
    // vector and record i + 4 in the high half. After the transpose, rows[0][k] consists of four
    // quarters: word k of records 0 to 3, word 4 + k of the same records, then both again for
    // records 4 to 7.
    float16 rows[2][4];
    for (int half = 0; half < 2; ++half) {
        for (int i = 0; i < 4; ++i) {
            rows[half][i] = Join(LoadRecord(records[8 * half + i]), LoadRecord(records[8 * half + i + 4]));
        }
        Transpose(rows[half][0], rows[half][1], rows[half][2], rows[half][3]);
    }
    Words<float16> words;
    for (int i = 0; i < 4; ++i) {
        // The first and third quarters of both vectors give word i of records 0 to 15 in order.
        // The second and fourth give word 4 + i below.
        words.At[i] =
            __builtin_shufflevector(rows[0][i], rows[1][i], 0, 1, 2, 3, 8, 9, 10, 11, 16, 17, 18, 19, 24, 25, 26, 27);
        words.At[4 + i] =
            __builtin_shufflevector(rows[0][i], rows[1][i], 4, 5, 6, 7, 12, 13, 14, 15, 20, 21, 22, 23, 28, 29, 30, 31);
    }
    return words;
}
template <>
[[gnu::always_inline]] inline void WriteRecords<float16>(Words<float16> words, void* const (&records)[16], int count) {
    // Eight records at a time, the shuffles rebuild the quarters that the transpose turns into
    // whole records: word i and word 4 + i of the first four, then the same of the next four.
    for (int half = 0; half < 2; ++half) {
        float16 rows[4];
        for (int i = 0; i < 4; ++i) {
            rows[i] = half == 0 ? __builtin_shufflevector(words.At[i], words.At[4 + i], 0, 1, 2, 3, 16, 17, 18, 19, 4,
                                                          5, 6, 7, 20, 21, 22, 23)
                                : __builtin_shufflevector(words.At[i], words.At[4 + i], 8, 9, 10, 11, 24, 25, 26, 27,
                                                          12, 13, 14, 15, 28, 29, 30, 31);
        }
        Transpose(rows[0], rows[1], rows[2], rows[3]);
        for (int i = 0; i < 8; ++i) {
            // With a count of 11 the first half stores eight records, and the second stops at i =
            // 3.
            if (8 * half + i >= count) break;
            StoreRecord(i < 4 ? LowHalf(rows[i]) : HighHalf(rows[i - 4]), records[8 * half + i]);
        }
    }
}

// Every lane is loaded, so even a lane whose result is not wanted needs the index of a readable
// record.
template <class Float, class Record>
[[gnu::always_inline]] inline Words<Float> Gather(const Record* records, const IntOf<Float>& indices) {
    static_assert(sizeof(Record) == 32);
    const void* lanes[LaneCount<Float>];
    for (int i = 0; i < LaneCount<Float>; ++i) lanes[i] = records + indices[i];
    return ReadRecords<Float>(lanes);
}

// Words by lane become bundles, and back.
template <class Float>
[[gnu::always_inline]] inline BodyVelocitiesOf<Float> ToVelocities(const Words<Float>& words) {
    // Words 3 and 7 are the record's padding and are dropped.
    return {{words.At[0], words.At[1], words.At[2]}, {words.At[4], words.At[5], words.At[6]}};
}
template <class Float>
[[gnu::always_inline]] inline BodyInertiasOf<Float> ToInertias(const Words<Float>& words) {
    // The inverse mass follows the tensor's six words directly, so it is word 6 and only word 7 is
    // padding.
    return {{words.At[0], words.At[1], words.At[2], words.At[3], words.At[4], words.At[5]}, words.At[6]};
}
template <class Float>
[[gnu::always_inline]] inline RigidPosesOf<Float> ToPoses(const Words<Float>& words) {
    return {{words.At[0], words.At[1], words.At[2]}, {words.At[4], words.At[5], words.At[6], words.At[7]}};
}
template <class Float>
[[gnu::always_inline]] inline Words<Float> ToWords(const BodyVelocitiesOf<Float>& v) {
    // Whole rows are stored, padding included, so those words become zero in memory.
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

// Gathers read the body that each lane names.
template <class Float>
[[gnu::always_inline]] inline BodyVelocitiesOf<Float> GatherVelocities(const BodyVelocity* velocities,
                                                                       const IntOf<Float>& bodies) {
    return Details::ToVelocities(Details::Gather<Float>(velocities, bodies));
}
template <class Float>
[[gnu::always_inline]] inline BodyInertiasOf<Float> GatherInertias(const BodyInertia* inertias,
                                                                   const IntOf<Float>& bodies) {
    return Details::ToInertias(Details::Gather<Float>(inertias, bodies));
}
template <class Float>
[[gnu::always_inline]] inline RigidPosesOf<Float> GatherPoses(const RigidPose* poses, const IntOf<Float>& bodies) {
    return Details::ToPoses(Details::Gather<Float>(poses, bodies));
}

// Writes the first `count` lanes back. Two lanes that name one body would lose a change: the solver's batches
// exclude that.
template <class Float>
[[gnu::always_inline]] inline void ScatterVelocities(const BodyVelocitiesOf<Float>& source, BodyVelocity* velocities,
                                                     const IntOf<Float>& bodies, int count) {
    // Addresses are formed for all lanes, but those from `count` on are not written through.
    void* lanes[LaneCount<Float>];
    for (int i = 0; i < LaneCount<Float>; ++i) lanes[i] = velocities + bodies[i];
    Details::WriteRecords(Details::ToWords(source), lanes, count);
}

}  // namespace TorvekPhysics
