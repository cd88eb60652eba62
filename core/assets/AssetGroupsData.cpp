/*
 * Advances the stamp of a bake and turns the stamp and the groups into readable text.
 */
#include "core/assets/AssetGroupsData.h"

#include <cstdio>

namespace Pendra::Assets {

void AssetBakeInfo::Update() {
    ++buildID;
    timeData = Time::TimeData::UtcNow();
}

std::string AssetBakeInfo::ToString() const {
    char text[96];
    // Two-digit fields are padded with zeros: day 5 of month 3 begins "[05-03-". A text too long
    // for the buffer would be cut, not written past its end.
    std::snprintf(text, sizeof text, "[%d] [%02d-%02d-%d] [%02d:%02d:%02d]", buildID, timeData.Day(), timeData.Month(),
                  timeData.Year(), timeData.Hour(), timeData.Minute(), timeData.Second());
    return text;
}

std::string AssetGroupsData::DebugPrintGroups() const {
    std::string text = "There are " + std::to_string(assetGroups.size()) + " groups:\n";
    for (std::size_t i = 0; i < assetGroups.size(); ++i) {
        text += "[" + std::to_string(i) + "] " + assetGroups[i].name + "\n";
        for (const AssetGroupEntry& entry : assetGroups[i].entries) {
            text += "    [" + std::to_string(entry.id) + "] | " + entry.assetPath + " | " + entry.address + " | ";
            for (const std::string& label : entry.labels) {
                text += label;
            }
            // A dash stands for an empty label list, so the last column is never blank.
            text += entry.labels.empty() ? "-\n" : "\n";
        }
    }
    return text;
}

}  // namespace Pendra::Assets
