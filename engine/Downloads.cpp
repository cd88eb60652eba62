/*
 * Runs operations on downloadable content a little further in every frame. Start only queues an
 * operation; Continue advances the downloads first and then the operations, whose steps run once
 * their group is there. Operations that wait for the same group share one download. An operation
 * that is done leaves the queue before its Completed event is raised.
 */
#include "engine/Downloads.h"

#include <cstdlib>
#include <map>
#include <stdexcept>
#include <utility>
#include <vector>

#include "base/Text.h"
#include "engine/Application.h"
#include "engine/Content.h"
#include "engine/DataAsset.h"
#include "engine/GroupDownload.h"
#include "engine/Log.h"
#include "engine/SceneManager.h"
#include "engine/Templates.h"

namespace Pendra::Engine {
namespace {

std::string source;

std::vector<ContentOperationHandle> operations;
std::map<std::string, GroupDownload> downloads;  // each serves all operations that wait for its group

// A group that is in use is not compared with its source for each thing that is loaded from it.
std::string UnlessAvailable(std::string group) {
    return GroupDownload::IsAvailable(group) ? "" : std::move(group);
}

}  // namespace

float ContentOperation::DownloadProgress() const {
    // With 50 of 200 bytes copied this is 0.25. While the size is still 0 it gives 0, which also
    // avoids a division by zero.
    return downloadDone ? 1 : size > 0 ? static_cast<float>(downloadedBytes) / static_cast<float>(size) : 0;
}

const std::string& Downloads::Source() {
    if (source.empty()) {
        const char* named = std::getenv("PUTTWAVE_DOWNLOADS");
        // Worked out at the first call and then kept, so a later change of the environment
        // variable has no effect. An empty variable counts as none.
        source = named && *named ? named : Content::Folder() + "/downloads";
    }
    return source;
}

void Downloads::SetSource(std::string folder) {
    source = std::move(folder);
}

ContentOperationHandle Downloads::GetSize(std::string group) {
    // The group is not passed to Start, because that would download it; the step only measures
    // what is missing.
    return Start("", [group](ContentOperation& operation) {
        operation.size = GroupDownload::MissingBytes(group);
        return true;
    });
}

ContentOperationHandle Downloads::Download(std::string group) {
    // The download is all there is to do, so the step is done at once.
    return Start(std::move(group), [](ContentOperation&) { return true; });
}

void Downloads::Delete(const std::string& group) {
    GroupDownload::Delete(group);
}

ContentOperationHandle Downloads::LoadTemplate(std::string group, std::string name) {
    return Start(UnlessAvailable(std::move(group)), [name](ContentOperation& operation) {
        // Looked up in the step and not before, because the template may only be found once the
        // group has been downloaded.
        operation.asset = Templates::Find(name);
        if (!operation.asset) {
            throw std::runtime_error("There is no template " + Quoted(name));
        }
        return true;
    });
}

ContentOperationHandle Downloads::LoadDataAsset(std::string group, std::string name) {
    return Start(UnlessAvailable(std::move(group)), [name](ContentOperation& operation) {
        // What GetAny throws for a missing or faulty asset is caught in Continue and becomes the
        // operation's error.
        operation.asset = &DataAssets::GetAny(name);
        return true;
    });
}

ContentOperationHandle Downloads::LoadScene(std::string group, std::string name, LoadMode mode) {
    return Start(UnlessAvailable(std::move(group)),
                 [name, mode, loading = std::shared_ptr<SceneOperation>()](ContentOperation& operation) mutable {
                     // The first call starts loading and the later ones only follow it. The handle
                     // lives in the lambda between frames, which is why the lambda is mutable.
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
    // Unlike loading, unloading begins right here, while the scene reference is sure to be valid;
    // the step only watches it.
    return Start("", [unloading = SceneManager::UnloadAsync(scene)](ContentOperation& operation) {
        operation.progress = unloading->Progress();
        operation.error = unloading->Error();
        return unloading->IsDone();
    });
}

ContentOperationHandle Downloads::Start(std::string group, std::function<bool(ContentOperation&)> step) {
    // Being static, the handler is added just once, at the first operation, however many follow.
    [[maybe_unused]] static const EventHandle everyFrame =
        Application::Stage(FrameStage::Input).Add([] { Downloads::Continue(); });

    auto operation = std::make_shared<ContentOperation>();
    // Without a group there is nothing to wait for, and the step runs at the next Continue.
    operation->downloadDone = group.empty();
    operation->group = std::move(group);
    operation->step = std::move(step);
    return operations.emplace_back(std::move(operation));
}

void Downloads::Continue() {
    for (const ContentOperationHandle& operation : operations) {
        if (!operation->downloadDone) {
            // Does nothing if the group is already being downloaded, so a second operation joins
            // in at the current state.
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
            CallLogged("A handler of completed content", [&] { operation->Completed.Raise(*operation); });
        }
    }
    // Only now, after the waiting operations have seen the result. A failed download goes as well,
    // so a later request for the group begins a new one.
    std::erase_if(downloads, [](const auto& download) { return download.second.IsDone(); });
}

void Downloads::Continue(ContentOperation& operation) {
    if (!operation.downloadDone) {
        // The entry exists, because the other Continue makes one for an operation that still waits
        // before it comes here.
        const GroupDownload& download = downloads.at(operation.group);
        operation.size = download.Size();
        operation.downloadedBytes = download.CopiedBytes();
        operation.error = download.Error();
        operation.downloadDone = download.IsDone() && download.Error().empty();
        // A download that ended with an error completes the operation without running its step.
        operation.done = download.IsDone() && !operation.downloadDone;
    }
    // Not an else: the step runs in the same frame in which the download is finished.
    if (operation.downloadDone) {
        try {
            operation.done = operation.step(operation);
        } catch (const std::exception& exception) {
            operation.error = exception.what();
            // An exception ends the operation, so that the step is not tried again in every frame
            // and the other operations go on.
            operation.done = true;
        }
        operation.progress = operation.done ? 1 : operation.progress;
    }
    if (!operation.error.empty() && operation.done) {
        LogWarning("Content could not be had: " + operation.error);
    }
}

}  // namespace Pendra::Engine
