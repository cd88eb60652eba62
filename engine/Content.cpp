/*
 * Finds content files by part and name. A part is scanned when it is first asked for, the game's
 * own folder before the further ones, and the resulting map of names to paths is kept in parts.
 * Find and Names answer from that map alone, so whatever changes the list of folders must also
 * clear parts.
 */
#include "engine/Content.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <stdexcept>

#include "base/Files.h"

namespace Pendra::Engine {
namespace {

namespace fs = std::filesystem;

using Part = std::map<std::string, std::string, std::less<>>;  // names and their files

std::string ownFolder;
std::vector<std::string> furtherFolders;
std::map<std::string, Part, std::less<>> parts;  // as far as somebody asked for them

std::string FindOwnFolder() {
    if (const char* given = std::getenv("PUTTWAVE_CONTENT"); given && *given) {
        return given;
    }
    if (fs::is_directory("content")) {
        return "content";
    }
    std::error_code error;
    // Climbs from the program's own path: for /opt/game/bin/app it tries /opt/game/bin, /opt/game,
    // /opt and then /, where no relative path is left and the loop ends. If the link can't be
    // read, the path is empty and the loop is skipped.
    for (fs::path folder = fs::read_symlink("/proc/self/exe", error); folder.has_relative_path();) {
        folder = folder.parent_path();
        if (fs::is_directory(folder / "content")) {
            return folder / "content";
        }
    }
    throw std::runtime_error("The folder content/ is missing; PUTTWAVE_CONTENT may tell where it is");
}

// Collects the files of one folder by themselves first, so that two equal names within it are an
// error, while a name that an earlier folder already gave to the part is not.
void AddFiles(Part& part, const fs::path& folder) {
    Part found;
    std::error_code error;  // for a part that the folder does not have
    for (const auto& entry : fs::recursive_directory_iterator(folder, error)) {
        if (entry.path().extension() == ".json") {
            const auto [other, isNew] = found.emplace(entry.path().stem(), entry.path());
            if (!isNew) {
                throw std::runtime_error("Two files have one name: " + other->second + " and " + entry.path().string());
            }
        }
    }
    // merge leaves names alone that the part already has. If the game and a further folder both
    // have a Grass.json, the game's file stays.
    part.merge(found);
}

// The map is stored only after all folders are scanned, so a scan that throws leaves nothing half
// filled behind. The reference is good until parts is cleared.
const Part& PartNamed(std::string_view name) {
    if (const auto known = parts.find(name); known != parts.end()) {
        return known->second;
    }
    Part part;
    AddFiles(part, fs::path(Content::Folder()) / name);
    for (const std::string& folder : furtherFolders) {
        AddFiles(part, fs::path(folder) / name);
    }
    return parts.emplace(name, std::move(part)).first->second;
}

}  // namespace

const std::string& Content::Folder() {
    if (ownFolder.empty()) {
        ownFolder = FindOwnFolder();
    }
    return ownFolder;
}

void Content::SetFolder(std::string folder) {
    ownFolder = std::move(folder);
    parts.clear();
}

void Content::AddFolder(std::string folder) {
    for (const auto& entry : fs::directory_iterator(folder)) {
        Part part;
        AddFiles(part, entry.path());  // a fault in the folder must not spoil every later search
    }
    // Reached only if no part of the folder has thrown, so a refused folder leaves the list and
    // the known parts as they were.
    furtherFolders.push_back(std::move(folder));
    parts.clear();
}

void Content::RemoveFolder(const std::string& folder) {
    // Compares the text of the paths, so the folder must be written just as it was for AddFolder.
    std::erase(furtherFolders, folder);
    parts.clear();
}

std::string Content::Find(std::string_view part, std::string_view name) {
    const Part& files = PartNamed(part);
    const auto found = files.find(name);
    return found == files.end() ? "" : found->second;
}

std::vector<std::string> Content::Names(std::string_view part) {
    std::vector<std::string> names;
    for (const auto& [name, path] : PartNamed(part)) {
        names.push_back(name);
    }
    return names;
}

std::string Content::Read(const std::string& path) {
    auto text = ReadFile(path);
    if (!text) {
        throw std::runtime_error("The file " + path + " can't be read");
    }
    return std::move(*text);
}

}  // namespace Pendra::Engine
