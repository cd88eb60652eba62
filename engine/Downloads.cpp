#include "engine/Downloads.h"

#include <array>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <optional>
#include <set>
#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/Application.h"
#include "engine/Content.h"
#include "engine/DataAsset.h"
#include "engine/Log.h"
#include "engine/PersistentFolder.h"
#include "engine/SceneManager.h"
#include "engine/Templates.h"

namespace Pendra::Engine {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t bytesPerFrame = 256 * 1024;

std::string source;

fs::path FolderOf(const std::string& group) {
    return fs::path(PersistentFolder::Path()) / "Downloads" / group;
}

// Where a group's new files wait until all of them are there, so that the old ones can be used meanwhile.
fs::path NewFolderOf(const std::string& group) {
    return FolderOf(group).concat(".new");
}

// Stands beside a group that is on the device as a whole, so that it can be used while its source is out of reach.
fs::path MarkOf(const std::string& group) {
    return FolderOf(group).concat(".complete");
}

// A file as the source has it. A copy is whole and up to date when it is of the same size and time.
struct GroupFile {
    fs::path path;  // within the group
    std::uintmax_t size;
    fs::file_time_type time;

    bool IsIn(const fs::path& folder) const {
        std::error_code error;
        return fs::file_size(folder / path, error) == size && fs::last_write_time(folder / path, error) == time;
    }
};

// None when the source is out of reach but the whole group is on the device.
std::optional<std::vector<GroupFile>> FilesOf(const std::string& group) {
    if (group.empty() || group.front() == '.' || group.find('/') != group.npos) {
        throw std::runtime_error("\"" + group + "\" can't be the name of a content group");
    }
    const fs::path source = fs::path(Downloads::Source()) / group;
    if (!fs::is_directory(source)) {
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
    if (available.erase(group)) {
        Content::RemoveFolder(FolderOf(group));
    }
}

// Copies what is missing of one group. An interrupted download goes on with the next file.
class GroupDownload {
public:
    explicit GroupDownload(std::string group) : group(std::move(group)) {}

    bool IsDone() const { return done; }
    const std::string& Error() const { return error; }
    std::int64_t Size() const { return size; }
    std::int64_t CopiedBytes() const { return copied; }

    void Continue() {
        try {
            if (!std::exchange(begun, true)) {
                files = FilesOf(group);
                missing = MissingOf(group, files.value_or(std::vector<GroupFile>()));
                size = TotalSize(missing);
            }
            for (std::size_t budget = bytesPerFrame; budget > 0 && !missing.empty();) {
                budget -= CopyPiece(budget);
            }
            if (missing.empty()) {
                Finish();
            }
        } catch (const std::exception& exception) {
            error = exception.what();
            done = true;
        }
    }

private:
    fs::path Original() const { return fs::path(Downloads::Source()) / group / missing.back().path; }
    fs::path Copy() const { return NewFolderOf(group) / missing.back().path; }

    // Returns how much of the frame's budget it took.
    std::size_t CopyPiece(std::size_t budget) {
        constexpr std::size_t costOfAnyFile = 4096;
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
        if (!out || (!in && !in.eof())) {
            throw std::runtime_error("The content file " + Original().string() + " can't be copied to the device");
        }
        copied += read;
        if (in.eof()) {
            FinishFile();
        }
        return std::min(budget, std::max(costOfAnyFile, static_cast<std::size_t>(read)));
    }

    void FinishFile() {
        in.close();
        out.close();
        if (!out) {
            throw std::runtime_error("The device has no room for " + Original().string());
        }
        if (fs::file_size(Copy()) != missing.back().size) {
            throw std::runtime_error("The content file " + Original().string() + " changed while it was copied");
        }
        fs::last_write_time(Copy(), missing.back().time);
        missing.pop_back();
    }

    void Finish() {
        if (files) {
            MakeUnavailable(group);
            fs::remove(MarkOf(group));
            PutInPlace();
        }
        if (!available.contains(group)) {
            MakeAvailable(group);
            std::ofstream mark(MarkOf(group));
        }
        done = true;
    }

    void PutInPlace() {
        const fs::path folder = FolderOf(group), newFolder = NewFolderOf(group);
        fs::create_directories(folder);
        RemoveWhatTheSourceLacks(folder);
        for (const GroupFile& file : *files) {
            if (!file.IsIn(folder) && fs::exists(newFolder / file.path)) {
                fs::create_directories((folder / file.path).parent_path());
                fs::rename(newFolder / file.path, folder / file.path);
            }
        }
        fs::remove_all(newFolder);
    }

    void RemoveWhatTheSourceLacks(const fs::path& folder) const {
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

    std::string group;
    std::optional<std::vector<GroupFile>> files;
    std::vector<GroupFile> missing;
    std::int64_t size = 0, copied = 0;
    std::ifstream in;
    std::ofstream out;
    std::string error;
    bool begun = false, done = false;
};

std::vector<ContentOperationHandle> operations;
std::map<std::string, GroupDownload> downloads;  // each serves all operations that wait for its group

void RaiseCompleted(ContentOperation& operation) {
    try {
        operation.Completed.Raise(operation);
    } catch (const std::exception& exception) {
        LogError(std::string("A handler of completed content: ") + exception.what());
    }
}

// A group that is in use is not compared with its source for each thing that is loaded from it.
std::string UnlessAvailable(std::string group) {
    return available.contains(group) ? "" : std::move(group);
}

}  // namespace

float ContentOperation::DownloadProgress() const {
    return downloadDone ? 1 : size > 0 ? static_cast<float>(downloadedBytes) / static_cast<float>(size) : 0;
}

const std::string& Downloads::Source() {
    if (source.empty()) {
        const char* named = std::getenv("PUTTWAVE_DOWNLOADS");
        source = named && *named ? named : Content::Folder() + "/downloads";
    }
    return source;
}

void Downloads::SetSource(std::string folder) {
    source = std::move(folder);
}

ContentOperationHandle Downloads::GetSize(std::string group) {
    return Start("", [group](ContentOperation& operation) {
        operation.size = TotalSize(MissingOf(group, FilesOf(group).value_or(std::vector<GroupFile>())));
        return true;
    });
}

ContentOperationHandle Downloads::Download(std::string group) {
    return Start(std::move(group), [](ContentOperation&) { return true; });
}

void Downloads::Delete(const std::string& group) {
    std::error_code error;
    MakeUnavailable(group);
    fs::remove(MarkOf(group), error);
    fs::remove_all(FolderOf(group), error);
    fs::remove_all(NewFolderOf(group), error);
}

ContentOperationHandle Downloads::LoadTemplate(std::string group, std::string name) {
    return Start(UnlessAvailable(std::move(group)), [name](ContentOperation& operation) {
        operation.asset = Templates::Find(name);
        if (!operation.asset) {
            throw std::runtime_error("There is no template \"" + name + "\"");
        }
        return true;
    });
}

ContentOperationHandle Downloads::LoadDataAsset(std::string group, std::string name) {
    return Start(UnlessAvailable(std::move(group)), [name](ContentOperation& operation) {
        operation.asset = &DataAssets::GetAny(name);
        return true;
    });
}

ContentOperationHandle Downloads::LoadScene(std::string group, std::string name, LoadMode mode) {
    return Start(UnlessAvailable(std::move(group)),
                 [name, mode, loading = std::shared_ptr<SceneOperation>()](ContentOperation& operation) mutable {
                     if (!loading) {
                         loading = SceneManager::LoadAsync(name, mode);
                     }
                     operation.progress = loading->Progress();
                     operation.scene = loading->LoadedScene();
                     operation.error = loading->Error();
                     return loading->IsDone();
                 });
}

ContentOperationHandle Downloads::UnloadScene(Scene& scene) {
    return Start("", [unloading = SceneManager::UnloadAsync(scene)](ContentOperation& operation) {
        operation.progress = unloading->Progress();
        operation.error = unloading->Error();
        return unloading->IsDone();
    });
}

ContentOperationHandle Downloads::Start(std::string group, std::function<bool(ContentOperation&)> step) {
    [[maybe_unused]] static const EventHandle everyFrame =
        Application::Stage(FrameStage::Input).Add([] { Downloads::Continue(); });

    auto operation = std::make_shared<ContentOperation>();
    operation->downloadDone = group.empty();
    operation->group = std::move(group);
    operation->step = std::move(step);
    return operations.emplace_back(std::move(operation));
}

void Downloads::Continue() {
    for (const ContentOperationHandle& operation : operations) {
        if (!operation->downloadDone) {
            downloads.try_emplace(operation->group, operation->group);
        }
    }
    for (auto& [group, download] : downloads) {
        download.Continue();
    }
    // Whoever hears that an operation is complete may start others.
    for (const ContentOperationHandle& operation : std::vector(operations)) {
        Continue(*operation);
        if (operation->done) {
            std::erase(operations, operation);
            RaiseCompleted(*operation);
        }
    }
    std::erase_if(downloads, [](const auto& download) { return download.second.IsDone(); });
}

void Downloads::Continue(ContentOperation& operation) {
    if (!operation.downloadDone) {
        const GroupDownload& download = downloads.at(operation.group);
        operation.size = download.Size();
        operation.downloadedBytes = download.CopiedBytes();
        operation.error = download.Error();
        operation.downloadDone = download.IsDone() && download.Error().empty();
        operation.done = download.IsDone() && !operation.downloadDone;
    }
    if (operation.downloadDone) {
        try {
            operation.done = operation.step(operation);
        } catch (const std::exception& exception) {
            operation.error = exception.what();
            operation.done = true;
        }
        operation.progress = operation.done ? 1 : operation.progress;
    }
    if (!operation.error.empty() && operation.done) {
        LogWarning("Content could not be had: " + operation.error);
    }
}

}  // namespace Pendra::Engine
