/*
 * Tests how a type batch grows, shrinks and closes holes, with three-contact constraints as the
 * example. The fixture gives each constraint a handle, bodies and an impulse that follow from its
 * number, so a test can tell after a move whether all its data came along. Nothing is solved here.
 */
#include "physics/constraints/TypeProcessor.h"

#include <gtest/gtest.h>

#include "physics/constraints/ContactConstraints.h"
#include "physics/core/ConstraintSet.h"

namespace TorvekPhysics::Constraints {
namespace {

using Contact::Contact3;

struct TypeProcessorTest : testing::Test {
    BufferPool pool;
    Buffer<ConstraintLocation> locations = pool.Take<ConstraintLocation>(32);
    const TypeProcessor& processor = Contact3::TypeProcessor();
    TypeBatch batch;

    // Constraint i has the handle i, the bodies 10 i and 10 i + 1 and the impulse i in its first row.
    void Add(int count) {
        for (int i = 0; i < count; ++i) {
            const int bodies[2] = {10 * i, 10 * i + 1};
            // Allocate may move the buffers, which is why Impulse reads the batch's pointer anew
            // on each call.
            const int index = processor.Allocate(batch, {i}, bodies, pool);
            locations[i] = {0, 0, Contact3::ConstraintTypeId, index};
            Impulse(index) = float(i);
        }
    }
    float& Impulse(int index) {
        auto* bundles = reinterpret_cast<Contact3::AccumulatedImpulses*>(batch.AccumulatedImpulses.Memory);
        return GatherScatter::Get(bundles[index / 4].Tangent.X, index % 4);
    }
    int FirstBody(int index) const {
        // Room for four is required whatever the type; Contact3 fills two.
        int bodies[4];
        processor.EnumerateConnectedBodyIndices(batch, index, bodies);
        return bodies[0];
    }
    ~TypeProcessorTest() override { batch.Dispose(pool); }
};

TEST_F(TypeProcessorTest, KeepsConstraintsWhileItGrows) {
    processor.Initialize(batch, 8, pool);
    Add(9);
    EXPECT_EQ(batch.IndexToHandle.Length(), 16);
    EXPECT_EQ(batch.BundleCount(), 3);
    for (int i = 0; i < 9; ++i) {
        EXPECT_EQ(batch.IndexToHandle[i].Value, i);
        EXPECT_EQ(FirstBody(i), 10 * i);
        EXPECT_EQ(Impulse(i), float(i));
    }
}

// A wish for 0 still leaves room for the one constraint held, and 5 is rounded up to 8. With seven
// constraints a wish for 2 ends at 8.
TEST_F(TypeProcessorTest, NeverShrinksBelowItsConstraints) {
    batch.TypeId = Contact3::ConstraintTypeId;
    Add(1);
    EXPECT_EQ(batch.IndexToHandle.Length(), 4);
    for (const auto& [desired, capacity] : {std::pair(0, 1), {5, 8}, {2, 2}}) {
        processor.Resize(batch, desired, pool);
        EXPECT_EQ(batch.IndexToHandle.Length(), capacity);
    }
    Add(6);
    processor.Resize(batch, 2, pool);
    EXPECT_EQ(batch.IndexToHandle.Length(), 8);
}

TEST_F(TypeProcessorTest, MovesTheLastConstraintIntoAHole) {
    processor.Initialize(batch, 8, pool);
    Add(7);
    processor.Remove(batch, 2, locations);
    EXPECT_EQ(batch.ConstraintCount, 6);
    EXPECT_EQ(batch.IndexToHandle[2].Value, 6);
    EXPECT_EQ(FirstBody(2), 60);
    EXPECT_EQ(Impulse(2), 6);
    EXPECT_EQ(locations[6].IndexInTypeBatch, 2);

    // Index 5 is now the last, so nothing moves and the location stays. The next constraint gets
    // this same lane, which held the impulse 5.
    processor.Remove(batch, 5, locations);
    EXPECT_EQ(locations[5].IndexInTypeBatch, 5);
    const int bodies[2] = {1, 2};
    EXPECT_EQ(processor.Allocate(batch, {9}, bodies, pool), 5);
    EXPECT_EQ(Impulse(5), 0) << "the lane of a removed constraint was not cleared";
}

}  // namespace
}  // namespace TorvekPhysics::Constraints
