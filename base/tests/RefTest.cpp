/*
 * Checks that a Ref reads as null from the moment its object ends, whether by destruction or by an
 * early EndRefs, and that neither reused memory nor a copy revives it. The small types cover an
 * object that is Referable itself, one reached through an interface, and a type that is only
 * declared.
 */
#include "base/Ref.h"

#include <gtest/gtest.h>

#include <memory>
#include <optional>

namespace Pendra {
namespace {

struct Named {
    virtual ~Named() = default;
    int name = 0;
};

// Makes the protected EndRefs callable from a test.
struct Ball : Referable {
    using Referable::EndRefs;
};

struct NamedBall : Ball, Named {};

struct NeverDefined;

// Has only to compile: a Ref member must not need the complete type.
struct HoldsWhatItDoesNotKnow {
    Ref<NeverDefined> unknown;
};

TEST(Ref, ReadsAsNullOnceTheObjectIsDestroyed) {
    auto ball = std::make_unique<Ball>();
    const Ref<Ball> ref = ball.get();
    const Ref<const Referable> base = ref;
    EXPECT_EQ(ref, ball.get());
    EXPECT_EQ(base, ref);

    ball.reset();
    EXPECT_EQ(ref, nullptr);
    EXPECT_EQ(base, Ref<Ball>());
    EXPECT_THROW(*ref, std::logic_error);

    // New objects may get the old address and the old counting place. If ref noted 0, the
    // destructor raised the count to 1, so a new object there notes 1 and ref still reads as null.
    const Ball reusesTheMemory[4];
    for (const Ball& other : reusesTheMemory) {
        const Ref<const Ball> otherRef = &other;
        EXPECT_EQ(ref, nullptr);
        EXPECT_EQ(otherRef, &other);
    }
}

TEST(Ref, EndsBeforeTheMemoryIsFreedWhenTheOwnerSaysSo) {
    Ball ball;
    const Ref<Ball> before = &ball;
    ball.EndRefs();
    EXPECT_FALSE(before);
    // A Ref made after the end never takes the object's address.
    EXPECT_FALSE(Ref<Ball>(&ball));
}

TEST(Ref, TellsACopyFromItsOriginal) {
    std::optional<Ball> original(std::in_place);
    const Ref<Ball> ref = &*original;
    const Ball copy = *original;
    original.reset();
    EXPECT_FALSE(ref);
    EXPECT_TRUE(Ref(&copy));
}

TEST(Ref, HoldsAnInterfaceOfAReferableObject) {
    auto ball = std::make_unique<NamedBall>();
    ball->name = 7;
    // Named is not Referable, so the Ref finds the counting place by a dynamic_cast to the whole
    // object's Referable part. Both Refs then note the same place and hold the same Named pointer.
    const Ref<Named> fromInterface = static_cast<Named*>(ball.get());
    const Ref<Named> fromRef = Ref<NamedBall>(ball.get());
    EXPECT_EQ(fromInterface->name, 7);
    EXPECT_EQ(fromInterface, fromRef);
    ball.reset();
    EXPECT_FALSE(fromInterface);
}

}  // namespace
}  // namespace Pendra
