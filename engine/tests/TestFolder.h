// A folder of its own for one test, removed with everything in it.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

namespace Pendra::Engine {

class TestFolder {
public:
    TestFolder() {
        std::string name = std::filesystem::temp_directory_path() / "puttwave-XXXXXX";
        // mkdtemp writes the final name over the X's, so it needs a buffer it may change.
        path = mkdtemp(name.data());
    }
    ~TestFolder() { std::filesystem::remove_all(path); }
    // A copy would remove the same folder a second time, perhaps while the other is still in use.
    TestFolder(const TestFolder&) = delete;

    const std::string& Path() const { return path; }
    std::string operator/(std::string_view file) const { return path + "/" + std::string(file); }

    void Write(std::string_view file, std::string_view text) const {
        const std::filesystem::path target = *this / file;
        std::filesystem::create_directories(target.parent_path());
        // The stream is a temporary that closes at the end of this statement, so the text can be
        // read once Write returns.
        std::ofstream(target, std::ios::binary) << text;
    }

private:
    std::string path;
};

}  // namespace Pendra::Engine
