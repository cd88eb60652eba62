/*
 * Checks that local and world values of transforms agree while parents move, change or are
 * destroyed. The tests start from one parent with one child in a fresh TestScene and add others as
 * needed. Values that went through rotations are compared with a small tolerance, order and
 * identity exactly.
 */
#include "engine/Transform.h"

#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include "engine/TestScene.h"

namespace Pendra::Engine {
namespace {

using testing::ElementsAre;

void ExpectNear(float3 actual, float3 expected) {
    EXPECT_LT(Distance(actual, expected), 1e-4f) << actual.x << ", " << actual.y << ", " << actual.z;
}

struct TransformTest : testing::Test {
    TestScene scene;
    // Members are initialised in the order they are declared, so the scene exists before the
    // parent and the parent before the child.
    Transform& parent = scene.AddObject("Parent").Transform();
    Transform& child = scene.AddObject("Child", &parent).Transform();
};

TEST_F(TransformTest, FollowsItsParent) {
    child.SetLocalPosition({0, 0, 2});
    ExpectNear(child.Position(), {0, 0, 2});
    const auto version = child.Version();
    parent.SetPosition({1, 0, 0});
    parent.SetLocalScale({3, 3, 3});
    parent.SetEulerAngles({0, 90, 0});
    // The version has to change although only the parent was touched.
    EXPECT_NE(child.Version(), version);
    // The local 2 along z is scaled to 6, turned onto x by the 90 degrees and moved by 1, which
    // gives 7.
    ExpectNear(child.Position(), {7, 0, 0});
    ExpectNear(child.Forward(), {1, 0, 0});
    ExpectNear(child.InverseTransformPoint(child.TransformPoint({1, 2, 3})), {1, 2, 3});
    child.SetPosition({0, 5, 0});
    ExpectNear(child.Position(), {0, 5, 0});
}

TEST_F(TransformTest, KeepsItsPlaceInTheWorldUnderANewParent) {
    child.SetPositionAndRotation({1, 2, 3}, EulerDegrees({10, 20, 30}));
    Transform& other = scene.AddObject("Other").Transform();
    other.SetPositionAndRotation({4, 5, 6}, EulerDegrees({0, 45, 0}));
    other.SetLocalScale({2, 2, 2});
    child.SetParent(&other);
    ExpectNear(child.Position(), {1, 2, 3});
    ExpectNear(child.EulerAngles(), {10, 20, 30});
    ExpectNear(child.LossyScale(), {1, 1, 1});
    // With false the local values are kept instead of the world ones: the 0.5 that made up for the
    // doubled parent now shows under a parent of scale 1.
    child.SetParent(&parent, false);
    ExpectNear(child.LossyScale(), {0.5f, 0.5f, 0.5f});
    EXPECT_THROW(parent.SetParent(&child), std::invalid_argument);
}

TEST_F(TransformTest, StaysFiniteUnderAParentThatIsScaledToNothing) {
    parent.SetLocalScale({0, 0, 0});
    // No local position can reach this point under a scale of 0; the result has to be a finite 0,
    // not a division by zero that surfaces later.
    child.SetPosition({1, 2, 3});
    child.SetParent(nullptr);
    parent.SetLocalScale({1, 1, 1});
    ExpectNear(child.Position(), {0, 0, 0});
}

TEST_F(TransformTest, LooksAtPointsAlsoStraightUp) {
    for (const float3 point : {float3{3, 0, 0}, {0, 5, 0}, {0, -5, 0}, {1, 2, -3}, {0, 0, -1}}) {
        child.LookAt(point);
        ExpectNear(child.Forward(), Normalize(point));
        // Angles read back must give the same rotation, also straight up and down, where they are
        // not unique.
        ExpectNear(Rotate(EulerDegrees(child.EulerAngles()), {1, 2, 3}), child.TransformDirection({1, 2, 3}));
    }
    const quaternion before = child.Rotation();
    // A point at its own position gives no direction, so the rotation has to stay as it is.
    child.LookAt(child.Position());
    EXPECT_EQ(child.Rotation(), before);
}

TEST_F(TransformTest, KeepsTheOrderOfItsChildren) {
    Transform& second = scene.AddObject("Second", &parent).Transform();
    Transform& third = scene.AddObject("Third", &parent).Transform();
    child.SetAsLastSibling();
    EXPECT_THAT(parent.Children(), ElementsAre(&second, &third, &child));
    third.SetAsFirstSibling();
    EXPECT_THAT(parent.Children(), ElementsAre(&third, &second, &child));
    child.SetSiblingIndex(1);
    EXPECT_THAT(parent.Children(), ElementsAre(&third, &child, &second));
    Destroy(third.GameObject());
    // Child moves up to 0 and second to 1 as soon as third is destroyed.
    EXPECT_EQ(second.SiblingIndex(), 1);
    // The parent loses a child in each round while the loop still walks over what Children()
    // returned.
    for (Transform* each : parent.Children()) {
        Destroy(each->GameObject());
    }
    EXPECT_EQ(parent.ChildCount(), 0);
}

}  // namespace
}  // namespace Pendra::Engine
