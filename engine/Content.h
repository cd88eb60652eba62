// The game's content: text files in the folder content/, found by name wherever they lie below a part of it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Pendra::Engine {

// The parts are the folders right below content/, such as "scenes" or "templates". A file's name is unique in its part.
class Content {
public:
    // Where the game's own content lies: found beside the program or above it, or given by PUTTWAVE_CONTENT.
    static const std::string& Folder();
    static void SetFolder(std::string folder);
    // Further folders with the same parts, such as downloaded ones. The game's own content is looked at first.
    static void AddFolder(std::string folder);
    static void RemoveFolder(const std::string& folder);

    // The path of the file part/.../name.json, empty if there is none.
    static std::string Find(std::string_view part, std::string_view name);
    // The names in a part, sorted.
    static std::vector<std::string> Names(std::string_view part);

    // The whole file. Throws std::runtime_error if it can't be read.
    static std::string Read(const std::string& path);
};

}  // namespace Pendra::Engine
