// Reading back the files in which the game keeps what a player has, did and chose. Included only by source files that
// load them, since it reads records.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/JsonRecords.h"

namespace Pendra::Engine {

// None when there is no such file, or when it can't be read; then it is kept aside.
std::optional<std::string> ReadSavedText(const std::string& path);

// Logs the fault and renames the file, so that the next save does not destroy what it held.
void KeepSavedFileAside(const std::string& path, const std::string& fault);

// Null when there is no such file, or when it can't be read or understood; then it is kept aside.
template <class T>
std::unique_ptr<T> ReadSaved(const std::string& path) {
    if (const auto text = ReadSavedText(path)) {
        try {
            auto saved = std::make_unique<T>();
            const JsonDocument document(*text, {.source = path});
            ReadJson(document.Root(), *saved);
            return saved;
        } catch (const JsonError& error) {
            KeepSavedFileAside(path, error.what());
        }
    }
    return nullptr;
}

}  // namespace Pendra::Engine
