/*
 * Brings a content group from the source folder to the device in small pieces, one budget per
 * frame. The first Continue lists the source's files and keeps those that are missing; CopyPiece
 * then works through them from the back of the list into a folder beside the group's own. When
 * none is left, Finish moves the new files into place, makes the group available and sets its
 * mark. Exceptions on the way end the download with an error text, and what was copied whole
 * counts as present in the next attempt.
 */
#include "engine/GroupDownload.h"

#include <algorithm>
#include <array>
#include <set>
#include <stdexcept>
#include <utility>

#include "base/Text.h"
#include "engine/Content.h"
#include "engine/Downloads.h"
#include "engine/PersistentFolder.h"

namespace Pendra::Engine {
namespace {

namespace fs = std::filesystem;

// At 4096 bytes charged for even the smallest file, a frame finishes at most 64 files; of a large
// one it copies four pieces of 64 KiB.
constexpr std::size_t bytesPerFrame = 256 * 1024;

// Any other name could lead out of the folder of the downloads.
bool CanBeGroup(const std::string& name) {
    // Refuses the empty name, "..", ".new" and "a/b", for example. FilesOf throws on such a name,
    // while Delete ignores it.
    return !name.empty() && name.front() != '.' && name.find('/') == name.npos;
}

fs::path FolderOf(const std::string& group) {
    return fs::path(PersistentFolder::Path()) / "Downloads" / group;
}

// Where a group's new files wait until all of them are there, so that the old ones can be used meanwhile.
fs::path NewFolderOf(const std::string& group) {
    // concat extends the last part of the path, so the group "a" gets "Downloads/a.new" beside
    // "Downloads/a", not inside it.
    return FolderOf(group).concat(".new");
}

// Stands beside a group that is on the device as a whole, so that it can be used while its source is out of reach.
fs::path MarkOf(const std::string& group) {
    return FolderOf(group).concat(".complete");
}

// None when the source is out of reach but the whole group is on the device.
std::optional<std::vector<GroupFile>> FilesOf(const std::string& group) {
    if (!CanBeGroup(group)) {
        throw std::runtime_error(Quoted(group) + " can't be the name of a content group");
    }
    const fs::path source = fs::path(Downloads::Source()) / group;
    if (!fs::is_directory(source)) {
        // The mark alone vouches for the files here, since there is no source to compare them
        // with.
        if (fs::exists(MarkOf(group))) {
            return std::nullopt;
        }
        throw std::runtime_error("There is no content group " + source.string());
    }
    std::vector<GroupFile> files;
    for (const auto& entry : fs::recursive_directory_iterator(source)) {
        if (entry.is_regular_file()) {
            files.push_back({entry.path().lexically_relative(source), entry.file_size(), entry.last_write_time()});
        }
    }
    return files;
}

std::vector<GroupFile> MissingOf(const std::string& group, std::vector<GroupFile> files) {
    // Files in the waiting folder count as present, which is what lets an interrupted download go
    // on.
    std::erase_if(files,
                  [&](const GroupFile& file) { return file.IsIn(FolderOf(group)) || file.IsIn(NewFolderOf(group)); });
    return files;
}

std::int64_t TotalSize(const std::vector<GroupFile>& files) {
    std::uintmax_t size = 0;
    for (const GroupFile& file : files) {
        size += file.size;
    }
    return static_cast<std::int64_t>(size);
}

// The groups that are on the device as a whole and whose content can be found by name.
std::set<std::string> available;

void MakeAvailable(const std::string& group) {
    Content::AddFolder(FolderOf(group));
    available.insert(group);
}

void MakeUnavailable(const std::string& group) {
    // Only a group that was added is removed from Content, so a call for another one does nothing.
    if (available.erase(group)) {
        Content::RemoveFolder(FolderOf(group));
    }
}

}  // namespace

bool GroupFile::IsIn(const fs::path& folder) const {
    std::error_code error;
    // With an error code these calls don't throw: for a missing file, file_size returns the
    // largest number there is, which doesn't match.
    return fs::file_size(folder / path, error) == size && fs::last_write_time(folder / path, error) == time;
}

void GroupDownload::Continue() {
    try {
        // The listing happens here and not in the constructor, so that its exceptions end in the
        // catch below.
        if (!std::exchange(begun, true)) {
            files = FilesOf(group);
            // Without a source list nothing is missing, and the download goes straight to Finish.
            missing = MissingOf(group, files.value_or(std::vector<GroupFile>()));
            size = TotalSize(missing);
        }
        for (std::size_t budget = bytesPerFrame; budget > 0 && !missing.empty();) {
            // CopyPiece returns at least 1 and at most the budget it got, so the loop ends and the
            // unsigned budget can't wrap.
            budget -= CopyPiece(budget);
        }
        if (missing.empty()) {
            Finish();
        }
    } catch (const std::exception& exception) {
        error = exception.what();
        // A failed download is done as well; callers tell it from a good one by Error.
        done = true;
    }
}

fs::path GroupDownload::Original() const {
    return fs::path(Downloads::Source()) / group / missing.back().path;
}
fs::path GroupDownload::Copy() const {
    return NewFolderOf(group) / missing.back().path;
}

// Returns how much of the frame's budget it took.
std::size_t GroupDownload::CopyPiece(std::size_t budget) {
    constexpr std::size_t costOfAnyFile = 4096;
    // The streams stay open from frame to frame, so closed ones mean that the last entry of
    // missing has yet to be begun.
    if (!in.is_open()) {
        fs::create_directories(Copy().parent_path());
        // A new stream, for the old one would take the last file's end for this one's.
        in = std::ifstream(Original(), std::ios::binary);
        out = std::ofstream(Copy(), std::ios::binary);
    }
    std::array<char, 64 * 1024> piece;
    in.read(piece.data(), static_cast<std::streamsize>(std::min(budget, piece.size())));
    const std::streamsize read = in.gcount();
    out.write(piece.data(), read);
    // Reading past the end sets both the fail and the end flag, which is normal. A source that
    // couldn't be opened fails without the end flag and is caught here.
    if (!out || (!in && !in.eof())) {
        throw std::runtime_error("The content file " + Original().string() + " can't be copied to the device");
    }
    copied += read;
    // A file of exactly 65536 bytes fills the first piece without meeting its end; the next call
    // reads 0 bytes, sees the end and finishes it.
    if (in.eof()) {
        FinishFile();
    }
    return std::min(budget, std::max(costOfAnyFile, static_cast<std::size_t>(read)));
}

void GroupDownload::FinishFile() {
    in.close();
    out.close();
    // Closing writes out what is still buffered, so a full disk may show only now.
    if (!out) {
        throw std::runtime_error("The device has no room for " + Original().string());
    }
    if (fs::file_size(Copy()) != missing.back().size) {
        throw std::runtime_error("The content file " + Original().string() + " changed while it was copied");
    }
    // This is what makes the copy count as whole for IsIn, so it comes last, after the closing and
    // the size check. After pop_back, Original and Copy speak of the next file.
    fs::last_write_time(Copy(), missing.back().time);
    missing.pop_back();
}

void GroupDownload::Finish() {
    if (files) {
        // The group is withdrawn and unmarked before its files change. If the move is cut short,
        // no mark claims a complete group, and the next attempt finds its files in either folder.
        MakeUnavailable(group);
        fs::remove(MarkOf(group));
        PutInPlace();
    }
    if (!available.contains(group)) {
        MakeAvailable(group);
        // Opening the stream is enough to create the mark; its content is never read.
        std::ofstream mark(MarkOf(group));
    }
    done = true;
}

void GroupDownload::PutInPlace() {
    const fs::path folder = FolderOf(group), newFolder = NewFolderOf(group);
    fs::create_directories(folder);
    // Comes before the moves, so that an old file makes way where the source now has a folder of
    // that name.
    RemoveWhatTheSourceLacks(folder);
    for (const GroupFile& file : *files) {
        // Files that were up to date all along have nothing waiting and stay where they are.
        if (!file.IsIn(folder) && fs::exists(newFolder / file.path)) {
            fs::create_directories((folder / file.path).parent_path());
            fs::rename(newFolder / file.path, folder / file.path);
        }
    }
    // Also clears leftovers of earlier attempts that the source no longer has.
    fs::remove_all(newFolder);
}

void GroupDownload::RemoveWhatTheSourceLacks(const fs::path& folder) const {
    // Paths are gathered first and removed after the walk, since a directory iterator needn't cope
    // with changes under way. With a, b and c on the device and a and c at the source, b remains
    // in the set and is deleted.
    std::set<fs::path> surplus;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file()) {
            surplus.insert(entry.path());
        }
    }
    for (const GroupFile& file : *files) {
        surplus.erase(folder / file.path);
    }
    for (const fs::path& path : surplus) {
        fs::remove(path);
    }
}

std::int64_t GroupDownload::MissingBytes(const std::string& group) {
    // Gives 0 for a complete group whose source is out of reach, and throws if there is neither a
    // source nor a mark.
    return TotalSize(MissingOf(group, FilesOf(group).value_or(std::vector<GroupFile>())));
}

bool GroupDownload::IsAvailable(const std::string& group) {
    return available.contains(group);
}

void GroupDownload::Delete(const std::string& group) {
    if (CanBeGroup(group)) {
        std::error_code error;
        MakeUnavailable(group);
        // The mark goes before the files, so that a deletion cut short doesn't leave a part that
        // passes for the whole.
        fs::remove(MarkOf(group), error);
        fs::remove_all(FolderOf(group), error);
        fs::remove_all(NewFolderOf(group), error);
    }
}

}  // namespace Pendra::Engine
