/*
 * Checks the small helpers for lists, maps, object trees, texts and curves. The cases stand alone
 * and share no state; they mostly pin down the edges, such as empty input, null entries, names in
 * another case and curve positions outside 0 to 1.
 */
#include "core/Extensions.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "core/VectorExtensions.h"
#include "core/debugging/CollectionText.h"
#include "engine/TestScene.h"
#include "engine/Transform.h"

namespace Pendra::Utilities {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

TEST(Extensions, ShuffleGivesEveryOrder) {
    std::set<std::vector<int>> orders;
    // Three elements have 6 orders. The chance that 200 fair shuffles miss one of them is about 1
    // in 10^15.
    for (int i = 0; i < 200; ++i) {
        std::vector<int> list{1, 2, 3};
        Shuffle(list);
        orders.insert(list);
    }
    EXPECT_EQ(orders.size(), 6u);
    std::vector<int> none;
    Shuffle(none);
}

TEST(Extensions, AddsScoresByName) {
    std::map<std::string, int> scores{{"a", 2}, {"b", 3}};
    Add(scores, {{"a", 1}, {"c", 4}});
    EXPECT_THAT(scores, UnorderedElementsAre(std::pair("a", 3), std::pair("b", 3), std::pair("c", 4)));
}

// One Flag lies directly under Course, the other two levels deeper under First and Green.
// Searching by levels meets the upper one; going down First's branch meets the deeper one. Only
// the breadth-first search counts the starting object itself.
TEST(Extensions, FindsTheHighestChildOrTheFirst) {
    Engine::TestScene scene;
    Engine::Transform& course = scene.AddObject("Course").Transform();
    Engine::Transform& first = scene.AddObject("First", &course).Transform();
    Engine::Transform& deep = scene.AddObject("Flag", &scene.AddObject("Green", &first).Transform()).Transform();
    Engine::Transform& high = scene.AddObject("Flag", &course).Transform();

    EXPECT_EQ(FindChildBreadthFirst(course, "Flag"), &high);
    EXPECT_EQ(FindChildDepthFirst(course, "Flag"), &deep);
    EXPECT_EQ(FindChildBreadthFirst(course, "Course"), &course);
    EXPECT_EQ(FindChildDepthFirst(course, "Course"), nullptr);
    EXPECT_EQ(FindChildBreadthFirst(course, "flag"), nullptr);
}

struct Club {
    std::string id;
    const std::string& ID() const { return id; }
    std::string ToString() const { return "<" + id + ">"; }
};

TEST(Extensions, PassesOverMissingRecords) {
    const Club driver{"Driver"}, putter{"Putter"};
    const std::vector<const Club*> bag{&driver, nullptr, &putter};

    // The condition reads club->id without a check, so the null entry must be left out before it
    // is called.
    EXPECT_THAT(FilterWithNullBypass(bag, [](const Club* club) { return club->id != "Driver"; }), ElementsAre(&putter));
    EXPECT_THAT(SelectWithNullBypass(bag, [](const Club* club) { return club ? &club->id : nullptr; }),
                ElementsAre(&driver.id, &putter.id));
    // The null entry counts as one of the 3 and prints as nothing between two tabs.
    EXPECT_EQ(CollectionToString(bag, true), "Collection of Club * with 3 elements:\n\t<Driver>\t\t<Putter>");

    const std::vector<Club> clubs{driver, putter};
    EXPECT_EQ(&Get(clubs, "Putter"), &clubs[1]);
    EXPECT_THROW(Get(clubs, "putter"), std::out_of_range);
}

TEST(Extensions, CapitalisesTexts) {
    EXPECT_EQ(ToUpperFirstLetter("make 3 shots"), "Make 3 shots");
    EXPECT_EQ(ToUpperFirstLetter(""), "");
}

TEST(VectorExtensions, CurvesBeginAndEndAtTheirEnds) {
    const float3 a{0, 0, 0}, b{5, 9, 0}, c{1, 0, 2};
    // Positions outside 0 to 1 are held at the ends. At 0.5 the weights are 1/4, 1/2 and 1/4, so x
    // is 0 + 2.5 + 0.25 = 2.75.
    EXPECT_EQ(QuadraticLerp(a, b, c, -1), a);
    EXPECT_EQ(QuadraticLerp(a, b, c, 2), c);
    EXPECT_EQ(QuadraticLerp(a, b, c, 0.5f), (float3{2.75f, 4.5f, 0.5f}));
    EXPECT_EQ(CubicLerp(a, a, c, c, 0.5f), (float3{0.5f, 0, 1}));
    // The height is ignored: 3 along x and 4 along z give 5.
    EXPECT_EQ(FlatYDistance({0, 5, 0}, {3, -2, 4}), 5);
}

}  // namespace
}  // namespace Pendra::Utilities
