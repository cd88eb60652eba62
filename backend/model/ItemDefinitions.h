// The items that exist in the game, as the backend's game configuration describes them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "backend/model/Enumerations.h"
#include "base/Fields.h"

namespace Pendra::BackendAPI::Model {

struct BallDefinitionDto {
    CardRarity Rarity{};
    std::optional<std::string> Id{}, Name{};
    std::optional<std::int32_t> GuidelineLength{}, WindResistance{};  // ratings from 1 to 5

    bool operator==(const BallDefinitionDto&) const = default;

    static constexpr auto Fields() {
        using This = BallDefinitionDto;
        return FieldsOf(Field{"rarity", &This::Rarity}, Field{"id", &This::Id}, Field{"name", &This::Name},
                        Field{"guidelineLength", &This::GuidelineLength},
                        Field{"windResistance", &This::WindResistance});
    }
};

}  // namespace Pendra::BackendAPI::Model
