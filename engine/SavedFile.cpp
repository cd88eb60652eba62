/*
 * Reads saved files and moves damaged ones out of the way, logging why.
 */
#include "engine/SavedFile.h"

#include <filesystem>

#include "base/Files.h"
#include "engine/Log.h"

namespace Pendra::Engine {

std::optional<std::string> ReadSavedText(const std::string& path) {
    auto text = ReadFile(path);
    std::error_code error;
    // No file at all is normal; the error code keeps exists from throwing.
    if (!text && std::filesystem::exists(path, error)) {
        KeepSavedFileAside(path, path + ": can't be read");
    }
    return text;
}

void KeepSavedFileAside(const std::string& path, const std::string& fault) {
    LogError("A store starts anew; its old file is kept aside. " + fault);
    KeepAside(path);
}

}  // namespace Pendra::Engine
