/*
 * Settles the folder at the first call of Path, unless Move came before, and keeps it in one
 * string for the whole process. The environment variable wins over the folder that SDL names.
 */
#include "engine/PersistentFolder.h"

#include <SDL.h>

#include <cstdlib>
#include <filesystem>
#include <memory>
#include <stdexcept>

namespace Pendra::Engine {
namespace {

std::string folder;

std::string FindFolder() {
    if (const char* named = std::getenv("PUTTWAVE_DATA"); named && *named) {
        return named;
    }
    const std::unique_ptr<char, decltype(&SDL_free)> systems(SDL_GetPrefPath("", "Puttwave"), SDL_free);
    if (!systems) {
        throw std::runtime_error(
            std::string("There is no folder for the player's files; PUTTWAVE_DATA can name one: ") + SDL_GetError());
    }
    return systems.get();
}

}  // namespace

const std::string& PersistentFolder::Path() {
    if (folder.empty()) {
        Move(FindFolder());
    }
    return folder;
}

void PersistentFolder::Move(std::string path) {
    folder = std::move(path);
    // Callers append "/name", so "/data/" becomes "/data"; a lone "/" stays.
    while (folder.size() > 1 && folder.back() == '/') {
        folder.pop_back();
    }
    // With an error code this call reports failure without throwing, and the path is kept.
    std::error_code error;
    std::filesystem::create_directories(folder, error);
}

}  // namespace Pendra::Engine
