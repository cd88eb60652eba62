// The list of what the content groups hold, written when they are put together.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/time/TimeData.h"
#include "engine/DataAsset.h"

namespace Pendra::Assets {

// One asset within a group. DebugPrintGroups shows the id, path, address and labels, but neither
// the guid nor the two flags.
struct AssetGroupEntry {
    std::int32_t id = 0;
    std::string guid;
    std::string assetPath;
    bool isScene = false;
    bool isSubAsset = false;
    std::string address;  // by which the asset is found
    std::vector<std::string> labels;

    // Ties each name to its member. A new member has to be added here as well before it can be
    // reached by name.
    static constexpr auto Fields() {
        return FieldsOf(Field{"id", &AssetGroupEntry::id}, Field{"guid", &AssetGroupEntry::guid},
                        Field{"assetPath", &AssetGroupEntry::assetPath}, Field{"isScene", &AssetGroupEntry::isScene},
                        Field{"isSubAsset", &AssetGroupEntry::isSubAsset}, Field{"address", &AssetGroupEntry::address},
                        Field{"labels", &AssetGroupEntry::labels});
    }
};

// Owns its entries by value, so copying a group copies all of them.
struct AssetGroup {
    std::vector<AssetGroupEntry> entries;
    bool isDefault = false;
    std::string guid;
    std::string name;

    static constexpr auto Fields() {
        return FieldsOf(Field{"entries", &AssetGroup::entries}, Field{"isDefault", &AssetGroup::isDefault},
                        Field{"guid", &AssetGroup::guid}, Field{"name", &AssetGroup::name});
    }
};

// Which build of the groups it is, and when it was made.
class AssetBakeInfo {
public:
    int BuildID() const { return buildID; }
    void Update();  // for the next build
    std::string ToString() const;

    // Being a member of the class, this can hand out pointers to the private fields below.
    static constexpr auto Fields() {
        return FieldsOf(Field{"buildID", &AssetBakeInfo::buildID}, Field{"timeData", &AssetBakeInfo::timeData});
    }

private:
    // The first call of Update makes this 2.
    std::int32_t buildID = 1;
    // A new object carries the time of its creation until Update or a loaded value replaces it.
    Time::TimeData timeData = Time::TimeData::UtcNow();
};

// The asset that holds all groups together with the stamp of their bake.
class AssetGroupsData : public Engine::DataAsset {
public:
    // One line for each group, headed by its index, then an indented line for each of its entries.
    std::string DebugPrintGroups() const;

    // Naming DataAsset as the base puts its fields together with these two.
    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"assetBakeInfo", &AssetGroupsData::assetBakeInfo},
                                   Field{"assetGroups", &AssetGroupsData::assetGroups});
    }

    AssetBakeInfo assetBakeInfo;
    std::vector<AssetGroup> assetGroups;
};

}  // namespace Pendra::Assets
