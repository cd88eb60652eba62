// A kind of match that players can enter.
#pragma once

#include <cstdint>
#include <string>

#include "core/records/ContentRecords.h"
#include "engine/DataAsset.h"

namespace Pendra::Puttwave {

class MatchData : public Engine::DataAsset, public Core::IHasID {
public:
    // The asset's name while it has no id of its own.
    const std::string& ID() const override { return id.empty() ? Name() : id; }
    void SetID(std::string value) override { id = std::move(value); }

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"id", &MatchData::id}, Field{"matchName", &MatchData::matchName},
                                   Field{"masteryLevel", &MatchData::masteryLevel});
    }

    std::string matchName = "defaultMatchName";
    std::int32_t masteryLevel = 1;  // that a player needs

private:
    std::string id;
};

}  // namespace Pendra::Puttwave
