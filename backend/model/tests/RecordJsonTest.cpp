// What the records look like on the wire.
#include <gtest/gtest.h>

#include "backend/model/ItemDefinitions.h"
#include "backend/model/MonetaryValueDto.h"
#include "base/JsonRecords.h"

namespace Pendra::BackendAPI::Model {
namespace {

TEST(RecordJson, TellsAbsentFromZero) {
    // The outer braces fill the optional, the inner ones the record, so the record is present with
    // one absent number.
    const UpgradeCostDto cost{.MonetaryValue = {{.SoftCurrency = 0}}};
    EXPECT_EQ(ToJson(cost), R"({"monetaryValue":{"softCurrency":0,"hardCurrency":null},"cards":null})");
    EXPECT_EQ(FromJson<UpgradeCostDto>(ToJson(cost)), cost);
    EXPECT_EQ(ToJson(BallDefinitionDto()),
              R"({"rarity":0,"id":null,"name":null,"guidelineLength":null,"windResistance":null})");
}

TEST(RecordJson, KeepsNamesAlsoInThePlayersFiles) {
    JsonWriter json({});
    json.SetEnumsAsNumbers(true);
    // The setting does not reach this enum: Epic is still written by name, and only 9, which has
    // no name, falls back to its number.
    WriteJson(json, std::vector{CardRarity::Epic, CardRarity{9}});
    EXPECT_EQ(json.Written(), R"(["Epic",9])");
}

TEST(RecordJson, ReadsWhatABackendMaySend) {
    // Reading forgives the case of keys and names, takes a number in quotes and skips unknown
    // keys.
    const auto ball =
        FromJson<BallDefinitionDto>(R"({"Rarity":"epic","id":"comet","windResistance":"4","isNew":true})");
    EXPECT_EQ(ball, (BallDefinitionDto{.Rarity = CardRarity::Epic, .Id = "comet", .WindResistance = 4}));
    EXPECT_EQ(FromJson<BallDefinitionDto>(R"({"rarity":9})").Rarity, CardRarity{9});
    // An unknown number is kept, but an unknown name has no value to stand for it.
    EXPECT_THROW(FromJson<BallDefinitionDto>(R"({"rarity":"mythic"})"), JsonError);
    EXPECT_THROW(FromJson<BallDefinitionDto>(R"({"rarity":null})"), JsonError);
}

}  // namespace
}  // namespace Pendra::BackendAPI::Model
