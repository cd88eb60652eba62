// One group of downloadable content on its way to the device, and what is there of it; for Downloads.
#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string>
#include <vector>

namespace Pendra::Engine {

// A file as the source has it. A copy is whole and up to date when it is of the same size and time.
struct GroupFile {
    std::filesystem::path path;  // within the group
    std::uintmax_t size;
    std::filesystem::file_time_type time;

    bool IsIn(const std::filesystem::path& folder) const;
};

// Copies what is missing of one group. An interrupted download goes on with the next file.
class GroupDownload {
public:
    explicit GroupDownload(std::string group) : group(std::move(group)) {}

    void Continue();  // in each frame until it is done

    bool IsDone() const { return done; }
    const std::string& Error() const { return error; }
    std::int64_t Size() const { return size; }
    std::int64_t CopiedBytes() const { return copied; }

    // How many bytes of a group are not on the device yet, or have changed since.
    static std::int64_t MissingBytes(const std::string& group);
    // Whether the group is on the device as a whole and its content can be found by name.
    static bool IsAvailable(const std::string& group);
    static void Delete(const std::string& group);

private:
    std::filesystem::path Original() const;  // of the file that is being copied
    std::filesystem::path Copy() const;
    std::size_t CopyPiece(std::size_t budget);
    void FinishFile();
    void Finish();
    void PutInPlace();
    void RemoveWhatTheSourceLacks(const std::filesystem::path& folder) const;

    std::string group;
    std::optional<std::vector<GroupFile>> files;
    std::vector<GroupFile> missing;
    std::int64_t size = 0, copied = 0;
    std::ifstream in;
    std::ofstream out;
    std::string error;
    bool begun = false, done = false;
};

}  // namespace Pendra::Engine
