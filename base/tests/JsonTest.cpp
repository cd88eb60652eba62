/*
 * Checks how records become JSON and come back. The types at the top describe their members
 * through Fields, NamesOf and KindsOf, which ToJson and FromJson follow in both directions. The
 * tests then cover the exact text that is written, the round trip, the loose forms accepted by
 * default and refused when strict, and the wording of errors. ErrorOf turns a failed read into its
 * message so that many cases fit in one table.
 */
#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "base/JsonRecords.h"
#include "base/OrderedMap.h"

namespace Pendra {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

// Counting starts at 1, so a value-initialized Club is 0 and has no name: it is written as a
// number.
enum class Club { Driver = 1, Fairway, Putter };
// Names are given to consecutive values from Driver on, so their order must match the enum:
// Fairway is 2, Putter is 3.
constexpr auto NamesOf(Club) {
    return EnumNames(Club::Driver, "Driver", "Fairway", "Putter");
}

struct Hole {
    float radius = 1;
    float3 position{};
    bool operator==(const Hole&) const = default;
    static constexpr auto Fields() {
        return FieldsOf(Field{"radius", &Hole::radius}.Between(0, 10), Field{"position", &Hole::position});
    }
};

// Brings together the kinds of member that the conversion must handle: optional values, enums,
// lists, both sorts of map, an array of fixed size, a pointer and a date.
struct Bag {
    std::optional<int> count;
    std::optional<std::string> note;
    Club club{};
    Club number = Club::Putter;
    std::vector<std::optional<Club>> clubs;
    OrderedMap<std::string, float> lengths;
    std::map<Club, int> byClub;
    std::array<int, 2> pair{};
    std::shared_ptr<Hole> hole;
    DateTime bought;

    // The order here is the order in the text. An absent note is left out, while an absent count
    // is written as null. "stick" is accepted when reading, but "club" is what gets written.
    static constexpr auto Fields() {
        return FieldsOf(Field{"count", &Bag::count}, Field{"note", &Bag::note}.OmittedWhenAbsent(),
                        Field{"club", &Bag::club}.AlsoNamed("stick"), Field{"number", &Bag::number}.EnumsAsNumbers(),
                        Field{"clubs", &Bag::clubs}, Field{"lengths", &Bag::lengths}, Field{"byClub", &Bag::byClub},
                        Field{"pair", &Bag::pair}, Field{"hole", &Bag::hole}, Field{"bought", &Bag::bought});
    }
};

struct Level {
    std::vector<Hole> holes;
    // Required refuses a null as well as a missing member.
    static constexpr auto Fields() { return FieldsOf(Field{"holes", &Level::holes}.Required()); }
};

// Being abstract, a Shape can't be created itself: the reader has to pick a derived kind from the
// text.
struct Shape {
    virtual ~Shape() = default;
    virtual bool Rolls() const = 0;
    int material = 0;
    static constexpr auto Fields() { return FieldsOf(Field{"material", &Shape::material}); }
};
struct Ball : Shape {
    bool Rolls() const override { return true; }
    float radius = 0;
    // Naming the base puts its fields before the own ones, so material comes ahead of radius.
    static constexpr auto Fields() { return FieldsOf<Shape>(Field{"radius", &Ball::radius}); }
};
// Has no Fields of its own and uses those inherited from Shape.
struct Plane : Shape {
    bool Rolls() const override { return false; }
};
// The "$type" member carries the kind's name, both when a shape is written and when it is read
// through a pointer to Shape.
constexpr auto KindsOf(const Shape*) {
    return Kinds("$type", Kind<Ball>{"Ball"}, Kind<Plane>{"Plane"});
}

// Gives the message of the JsonError, or "no error" when reading succeeds. Exceptions of other
// types pass through and fail the test.
template <class T>
std::string ErrorOf(std::string_view text, JsonReading reading = {}) {
    try {
        FromJson<T>(text, std::move(reading));
    } catch (const JsonError& error) {
        return error.what();
    }
    return "no error";
}

TEST(Json, WritesEveryFieldInOrder) {
    EXPECT_EQ(ToJson(Bag()),
              R"({"count":null,"club":0,"number":3,"clubs":[],"lengths":{},"byClub":{},"pair":[0,0],"hole":null,)"
              R"("bought":"0001-01-01T00:00:00"})");
    // Capital letters apply to the components of float3 only; "radius" and "position" stay as
    // declared.
    EXPECT_EQ(ToJson(Level{{Hole{2, {0, 0.1f, -3}}}}, {.indented = true, .capitalComponents = true}), R"({
  "holes": [
    {
      "radius": 2.0,
      "position": {
        "X": 0.0,
        "Y": 0.1,
        "Z": -3.0
      }
    }
  ]
})");
}

TEST(Json, ReadsBackWhatItWrote) {
    Bag bag;
    bag.count = -3;
    // A quote, a letter outside ASCII, a line break, a backslash and a control character: each
    // must survive the trip through a JSON string.
    bag.note = "\"Ä\n\\\x01";
    bag.club = Club::Fairway;
    // Club{77} has no name, so it travels as the number 77; as a key of byClub, Club{9} becomes
    // the string "9".
    bag.clubs = {Club::Driver, std::nullopt, Club{77}};
    // "z" stands before "a" on purpose: OrderedMap must keep this order, where a sorted map would
    // swap them.
    bag.lengths = {{"z", 1.5f}, {"a", 2}};
    bag.byClub = {{Club::Putter, 4}, {Club{9}, 5}};
    bag.pair = {1, 2};
    bag.hole = std::make_shared<Hole>(Hole{0.3f, {1, 2, 3}});
    bag.bought = DateTime({.year = 2024, .month = 2, .day = 29}, DateTimeKind::Utc);

    for (const bool indented : {false, true}) {
        const std::string text = ToJson(bag, {.indented = indented});
        const auto read = FromJson<Bag>(text);
        // Bag has no comparison of its own, so SameFields goes by the described fields.
        EXPECT_TRUE(SameFields(bag, read)) << text;
        EXPECT_EQ(ToJson(read, {.indented = indented}), text);
    }
    const std::string text = ToJson(bag);
    EXPECT_THAT(text,
                HasSubstr(R"("clubs":["Driver",null,77],"lengths":{"z":1.5,"a":2.0},"byClub":{"Putter":4,"9":5})"));
}

TEST(Json, WritesFloatsInTheShortestFormThatReadsBack) {
    for (const auto& [value, text] : std::vector<std::pair<float, std::string>>{
             {2, "2.0"},
             {-0.0f, "-0.0"},
             {0.1f, "0.1"},
             {1.0f / 3, "0.33333334"},
             {16777216, "16777216.0"},
             {1e20f, "1e+20"},
             {7.038531e-26f, "7.038531e-26"},  // as a double it lies midway between two floats
             {std::numeric_limits<float>::denorm_min(), "1e-45"},
             {std::numeric_limits<float>::max(), "3.4028235e+38"},
         }) {
        EXPECT_EQ(ToJson(value), text);
        // Since -0.0 equals 0.0, this line can't see a lost sign; the comparison of texts above
        // does.
        EXPECT_EQ(FromJson<float>(text), value);
    }
    EXPECT_EQ(ToJson(0.1), "0.1");
    // JSON has no way to write a number that is not finite.
    EXPECT_EQ(ToJson(std::nanf("")), "null");
}

// A number counts as whole by its value, not its form: 2.0, 1e3 and the quoted "7.0" all pass. The
// 64-bit limits must stay exact, which a detour through double would lose; one more than the
// largest signed value is refused rather than wrapped.
TEST(Json, ReadsWholeNumbersInAnyFormUpToTheLimitsOfTheirType) {
    EXPECT_EQ(FromJson<std::vector<int>>(R"([2.0, -0, 1e3, -2147483648, "7.0"])"),
              (std::vector{2, 0, 1000, std::numeric_limits<int>::min(), 7}));
    EXPECT_EQ(ToJson(FromJson<std::vector<std::int64_t>>("[-9223372036854775808,9223372036854775807]")),
              "[-9223372036854775808,9223372036854775807]");
    EXPECT_EQ(ToJson(FromJson<std::uint64_t>("18446744073709551615")), "18446744073709551615");
    EXPECT_THROW(FromJson<std::int64_t>("9223372036854775808"), JsonError);
    EXPECT_THROW(FromJson<std::uint64_t>("-1"), JsonError);
}

// Without strict, unknown members are skipped, the case of names is ignored, and numbers may stand
// in quotes. A number without a name is kept for an enum, and a null component leaves its 0.
TEST(Json, ReadsWhatOthersWriteLoosely) {
    const auto bag = FromJson<Bag>(R"({"unknown":[{}], "COUNT":"12", "stick":"putter", "number":9, "clubs":null,
                                       "hole":{"radius":"2.5","position":{"Y":4,"Z":null}}})");
    EXPECT_EQ(bag.count, 12);
    EXPECT_EQ(bag.club, Club::Putter);
    EXPECT_EQ(bag.number, Club{9});
    EXPECT_EQ(FromJson<float>("null"), 0);  // written for a number that was not finite
    EXPECT_EQ(*bag.hole, (Hole{2.5f, {0, 4, 0}}));
}

// A message has the source, if one is given, then the path to the member, then the complaint. Null
// is refused for club though count would take it, as only count is optional. The key 4294967297 is
// 2^32 + 1 and would pass for Driver if cut to 32 bits. The last cases are refused only because
// reading is strict.
TEST(Json, NamesTheMemberThatIsWrong) {
    const JsonReading strict{.source = "bag.json", .strict = true};
    for (const auto& [error, expected] : std::vector<std::pair<std::string, std::string>>{
             {ErrorOf<Level>(R"({"holes":[{},{"radius":11}]})"), "holes[1].radius: is out of range"},
             {ErrorOf<Level>(R"({"holes":[{"position":{"x":1e39}}]})"), "holes[0].position.x: is too large a number"},
             {ErrorOf<Level>(R"({"holes":null})"), "needs the member \"holes\""},
             {ErrorOf<Level>("{}"), "needs the member \"holes\""},
             {ErrorOf<Bag>(R"({"club":"Spoon"})"), "club: \"Spoon\" is none of the known names"},
             {ErrorOf<Bag>(R"({"club":null})"), "club: expected a whole number from -2147483648 to 2147483647"},
             {ErrorOf<Bag>(R"({"count":2147483648})"), "count: expected a whole number from -2147483648 to 2147483647"},
             {ErrorOf<Bag>(R"({"count":1.5})"), "count: expected a whole number from -2147483648 to 2147483647"},
             {ErrorOf<Bag>(R"({"pair":[1]})"), "pair: expected a list of 2"},
             {ErrorOf<Bag>(R"({"byClub":{"Spoon":1}})"), "byClub.Spoon: is no name that is expected here"},
             {ErrorOf<Bag>(R"({"byClub":{"4294967297":1}})"), "byClub.4294967297: is no name that is expected here"},
             {ErrorOf<Bag>(R"({"bought":"2023-02-29"})"), "bought: expected a date and time"},
             {ErrorOf<Bag>("[]"), "expected an object"},
             {ErrorOf<Bag>(R"({"hole":{"radios":1}})", strict), "bag.json: hole.radios: is unknown here"},
             {ErrorOf<Bag>(R"({"club":"putter"})", strict), "bag.json: club: \"putter\" is none of the known names"},
             {ErrorOf<Bag>(R"({"club":9})", strict), "bag.json: club: is none of the known values"},
             {ErrorOf<Bag>(R"({"count":"1"})", strict),
              "bag.json: count: expected a whole number from -2147483648 to 2147483647"},
         }) {
        EXPECT_EQ(error, expected);
    }
}

// Broken text has its own exception type: an object cut short, a number too large even for a
// double, a byte that is not UTF-8. The 100,000 open brackets must end in that error too, not
// exhaust the stack.
TEST(Json, TellsBrokenTextFromAWrongValue) {
    const std::string deep(100'000, '[');
    for (const std::string& text : {std::string("{\"a\":"), std::string("[1e999]"), std::string("\"\xff\""), deep}) {
        EXPECT_THROW(FromJson<Bag>(text, {.source = "bag.json"}), JsonSyntaxError);
    }
    EXPECT_THAT(ErrorOf<Bag>("{", {.source = "bag.json"}), StartsWith("bag.json: "));
    // Brackets inside a string are plain letters and don't count as nesting.
    EXPECT_NO_THROW(FromJson<std::string>('"' + std::string(1000, '[') + '"'));
}

TEST(Json, TellsKindsOfRecordsApart) {
    const std::string text = R"([{"$type":"Ball","material":2,"radius":0.5},{"$type":"Plane","material":1},null])";
    // Strict reading must accept "$type" although no Fields lists it.
    const auto shapes = FromJson<std::vector<std::shared_ptr<Shape>>>(text, {.strict = true});
    ASSERT_EQ(shapes.size(), 3);
    ASSERT_TRUE(dynamic_cast<Ball*>(shapes[0].get()));
    EXPECT_EQ(dynamic_cast<Ball&>(*shapes[0]).radius, 0.5f);
    EXPECT_EQ(ToJson(shapes), text);

    auto others = FromJson<std::vector<std::shared_ptr<Shape>>>(text);
    // The two lists hold different objects, so Same has to compare what the pointers lead to,
    // including the fields of the derived kind: changing one radius is enough to make them differ.
    EXPECT_TRUE(Same(shapes, others));
    dynamic_cast<Ball&>(*others[0]).radius = 2;
    EXPECT_FALSE(Same(shapes, others));

    const std::string unknown = R"({"$type":"Cone"})";
    // By default a kind that is not listed reads as null instead of failing; strict reading names
    // it in the error.
    EXPECT_EQ(FromJson<std::unique_ptr<Shape>>(unknown), nullptr);
    EXPECT_EQ(ErrorOf<std::unique_ptr<Shape>>(unknown, {.strict = true}), "is of the unknown kind \"Cone\"");
}

}  // namespace
}  // namespace Pendra
