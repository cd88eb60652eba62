/*
 * Checks how a level is written to JSON and read back, and the small queries on its parts.
 * LevelWithEverything serves the tests that write, while those that read start from the smallest
 * accepted document, Least, into which Document and ImportWith put changes. The tests of foliage,
 * bounds and spawn points then look at the behaviour of the loaded types themselves.
 */
#include "golf/physics/PhysicsLevel.h"

#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include "base/Json.h"

namespace Pendra::Physics {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr float3 Above{1, 2, 3};
constexpr quaternion Turned{0.5f, 0.5f, 0.5f, 0.5f};

// Fills the lists and sets the single values too, so that a member lost in writing or reading
// makes the round trip differ. A new member of the level should get a value here.
PhysicsLevel LevelWithEverything() {
    PhysicsLevel level;
    level.levelSurfaces.push_back({"Fairway", 1, {{0, 0, 0}, {0.1f, 0, 0}, {0, 0, 1}}, {}, quaternion(), {0, 1, 2}});
    level.sphereShapes = {{Above, 2, 1}};
    level.boxShapes = {{Above, Turned, {4, 5, 6}, 1}};
    level.capsuleShapes = {{Above, Turned, 0.5f, 3, 1}};
    level.spawnPoints.points = {{Above, 0, "Tee3", 1, true, false}};
    level.physicsMaterials = {{}, {.name = "Sand", .canBounceOn = false, .clubTypeByte = 3}};
    level.foliages = {{-1, 0.5f, {{Above, 2}}}};
    level.spacialCellSize = 10;
    level.bounds.boundsGroups = {{{{0, 0, 0}, {9, 0, 0}, {0, 0, 9}}}};
    level.physicsHole = {0.3f, Above, {1, 2.5f, 3}};
    level.killZoneYPosition = -10;
    return level;
}

// What a document must contain. It lacks levelSurfaces, spacialCellSize and killZoneYPosition,
// which are optional, and the outer braces, which Document adds.
constexpr std::string_view Least = R"("sphereShapes": [], "boxShapes": [], "capsuleShapes": [],
    "spawnPoints": {"points": []}, "physicsMaterials": [], "foliages": [], "bounds": {"boundsGroups": []},
    "physicsHole": {})";

// The least document, with one text in it replaced or with more members.
std::string Document(std::string_view replaced, std::string_view by) {
    std::string text = "{" + std::string(Least) + "}";
    // Changes the first occurrence only. An empty text is found at 0, so replacing it by nothing
    // leaves the document as it is; a text that does not occur makes replace throw.
    return text.replace(text.find(replaced), replaced.size(), by);
}
PhysicsLevel ImportWith(const std::string& members) {
    // The members go right behind the outer brace and get their comma here, so they must be
    // neither empty nor end in one.
    return PhysicsLevel::Import(Document("{", "{" + members + ","));
}

TEST(PhysicsLevel, ReadsBackAsItWasWritten) {
    const PhysicsLevel level = LevelWithEverything();
    EXPECT_TRUE(Same(PhysicsLevel::Import(PhysicsLevel::Export(level)), level));
}

TEST(PhysicsLevel, WritesTheMembersThatOthersRead) {
    std::string text = PhysicsLevel::Export(LevelWithEverything());
    // Without blanks and line breaks the comparisons do not depend on the layout of the output.
    std::erase_if(text, [](char letter) { return letter == ' ' || letter == '\n'; });
    // These texts fix the spelling, the case and the order of the keys. Renaming or reordering
    // them, tranlsation included, breaks readers that rely on this form.
    EXPECT_THAT(text, HasSubstr(R"("tranlsation":{"X":0.0,"Y":0.0,"Z":0.0},"rotation":{"W":1.0,"X":0.0,)"));
    EXPECT_THAT(text, HasSubstr(R"("boxShapes":[{"scale":{"X":4.0,"Y":5.0,"Z":6.0},"materialIndex":1,"position":)"));
    EXPECT_THAT(text, HasSubstr(R"("foliages":[{"Fragments":[{"Position":{"X":1.0,"Y":2.0,"Z":3.0},"Radius":2.0}],)"));
}

TEST(PhysicsLevel, TakesAbsentMembersAtTheirDefaults) {
    // Unknown keys such as spawnPointz are skipped. So is translation, which is not the key the
    // level uses, and the surface therefore stays at the origin.
    const PhysicsLevel level = ImportWith(R"("levelSurfaces": [{"vertices": [{"Y": 2}], "translation": {"X": 1}}],
        "spawnPointz": 1, "killZoneYPosition": -3)");
    ASSERT_EQ(level.levelSurfaces.size(), 1u);
    EXPECT_THAT(level.levelSurfaces[0].vertices, ElementsAre(float3{0, 2, 0}));
    EXPECT_EQ(level.levelSurfaces[0].tranlsation, float3());
    // An absent rotation does not mean the same everywhere: surfaces and boxes get four zeros,
    // while spheres get the default quaternion, with W = 1.
    EXPECT_EQ(level.levelSurfaces[0].rotation, (quaternion{0, 0, 0, 0}));
    EXPECT_EQ(level.physicsHole.radius, 1);
    EXPECT_EQ(level.killZoneYPosition, -3);

    const PhysicsLevel shapes = PhysicsLevel::Import(
        Document(R"("sphereShapes": [], "boxShapes": [])", R"("sphereShapes": [{}], "boxShapes": [{}])"));
    EXPECT_EQ(shapes.sphereShapes[0].rotation, quaternion());
    EXPECT_EQ(shapes.boxShapes[0].rotation, (quaternion{0, 0, 0, 0}));
}

TEST(PhysicsLevel, RefusesDocumentsThatLackWhatALevelNeeds) {
    // Each pair spoils one thing: a required member is missing, null or of the wrong type. Leaving
    // out levelSurfaces is allowed, but null is not. The last pair removes the first closing
    // brace, that of spawnPoints, so the braces no longer match.
    const struct {
        std::string_view replaced, by;
    } faults[] = {
        {R"("bounds")", R"("limits")"},
        {R"("foliages": [])", R"("foliages": null)"},
        {R"("foliages": [])", R"("foliages": [{"Acceleration": 1}])"},
        {R"("points": [])", ""},
        {R"("sphereShapes": [])", R"("sphereShapes": 7)"},
        {"{", R"({"levelSurfaces": null, )"},
        {"}", ""},
    };
    // The unchanged document must be accepted first, or the refusals below could have some other
    // cause.
    ASSERT_NO_THROW(PhysicsLevel::Import(Document("", "")));
    for (const auto& fault : faults) {
        EXPECT_THROW(PhysicsLevel::Import(Document(fault.replaced, fault.by)), JsonError) << fault.by;
    }
}

// A fragment asks the foliage it belongs to for its speed multiplier. After a copy it must ask the
// new foliage, or a change to the copy would show in the wrong level.
TEST(Foliage, FragmentsBelongToTheirOwnFoliageAlsoInACopy) {
    const PhysicsLevel read = PhysicsLevel::Import(PhysicsLevel::Export(LevelWithEverything()));
    PhysicsLevel copy = read;
    copy.foliages[0].SpeedMultiplier = 0.25f;
    // Makes room for 100, which moves the foliage to new storage; the fragments must follow it
    // there.
    copy.foliages.reserve(100);
    EXPECT_EQ(read.foliages[0].Fragments[0].SpeedMultiplier(), 0.5f);
    EXPECT_EQ(copy.foliages[0].Fragments[0].SpeedMultiplier(), 0.25f);
}

// Three groups: an empty one, a square, and a triangle with an extra corner at (24, 4) on its
// slanted side. The point (21, 5) lies within the triangle's bounding box but beyond that side, so
// testing the box alone would not do.
TEST(PhysicsLevelBounds, HoldWhatLiesInOneOfTheirPolygons) {
    const PhysicsLevelBounds bounds{
        {{}, {{{0, 0, 0}, {10, 5, 0}, {10, 0, 10}, {0, 0, 10}}}, {{{20, 0, 0}, {30, 0, 0}, {30, 0, 10}, {24, 0, 4}}}}};
    // Height plays no part, as the point at 90 shows. Of two opposite edges one counts as inside
    // and the other does not: z = 10 is in bounds, z = 0 is not.
    const struct {
        float3 point;
        bool isInBounds;
    } cases[] = {
        {{5, 0, 5}, true},  {{5, 90, 5}, true}, {{15, 0, 5}, false}, {{5, 0, -1}, false},
        {{5, 0, 10}, true}, {{5, 0, 0}, false}, {{29, 0, 5}, true},  {{21, 0, 5}, false},
    };
    for (const auto& [point, isInBounds] : cases) {
        EXPECT_EQ(bounds.IsInBounds(point), isInBounds) << point.x << " " << point.z;
    }
    // Without a polygon no place is in bounds.
    EXPECT_FALSE(PhysicsLevelBounds().IsInBounds({0, 0, 0}));
}

TEST(PhysicsSpawnPointSet, FindsPointsByHashAndByTheBeginningOfIt) {
    PhysicsSpawnPointSet set;
    for (const char* hash : {"Tee1", "Fairway1", "Tee2", "Tee12"}) {
        set.points.push_back({.hash = hash});
    }
    // The result points into the set's own list, so it holds only until that list is changed. Case
    // matters in the comparison.
    EXPECT_EQ(set.GetPoint("Tee2"), &set.points[2]);
    EXPECT_EQ(set.GetPoint("tee2"), nullptr);
    // Tee1, Tee2 and Tee12 begin with the text; Fairway1 does not.
    EXPECT_THAT(set.GetGroup("Tee"), testing::SizeIs(3));

    std::vector<PhysicsSpawnPoint> two(2);
    // The caller's buffer sets the limit: of three matches the first two are stored, in list
    // order, and the count is of those stored. An empty buffer gives 0.
    EXPECT_EQ(set.GetGroupNonAlloc("Tee", two), 2);
    EXPECT_EQ(two[1].hash, "Tee2");
    EXPECT_EQ(set.GetGroupNonAlloc("Tee", {}), 0);
}

}  // namespace
}  // namespace Pendra::Physics
