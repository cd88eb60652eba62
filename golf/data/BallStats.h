// What a ball does for its player.
#pragma once

#include <algorithm>
#include <cstdint>

#include "base/Fields.h"

namespace Pendra::Puttwave::Contents {

// Ratings from 0 to 5; others are taken as the nearest.
class BallStats {
public:
    BallStats() = default;
    constexpr BallStats(int guidelineLength, int windResistance)
        : guidelineLength(std::clamp(guidelineLength, 0, 5)), windResistance(std::clamp(windResistance, 0, 5)) {}

    int GuidelineLength() const { return guidelineLength; }  // of the aiming line
    int WindResistance() const { return windResistance; }

    bool operator==(const BallStats&) const = default;

    static constexpr auto Fields() {
        return FieldsOf(Field{"guidelineLength", &BallStats::guidelineLength}.Between(0, 5),
                        Field{"windResistance", &BallStats::windResistance}.Between(0, 5));
    }

private:
    std::int32_t guidelineLength = 0, windResistance = 0;
};

}  // namespace Pendra::Puttwave::Contents
