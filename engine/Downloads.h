// Content that does not ship with the game. It lies in groups: folders with the same parts as content/, which are
// copied to the device, a piece in every frame, when something in them is wanted. From then on their scenes, templates
// and data assets are found by name like all others.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/Event.h"
#include "base/Ref.h"

namespace Pendra::Engine {

class DataAsset;
class GameObject;
class Scene;
enum class LoadMode : bool;

// Work on downloadable content that takes several frames, the first of them the next. A routine waits for it with
// `co_await Until([operation] { return operation->IsDone(); })`. It goes on when nobody holds it any more.
class ContentOperation {
public:
    bool IsDone() const { return done; }
    bool Succeeded() const { return done && error.empty(); }
    const std::string& Error() const { return error; }  // why it failed, for developers

    bool IsDownloadDone() const { return downloadDone; }  // as soon as the group is known to be on the device
    float DownloadProgress() const;                       // from 0 to 1
    float Progress() const { return progress; }           // of what follows the download, from 0 to 1

    // What came of it, each for the operations that have such a result.
    std::int64_t Size() const { return size; }
    Referable* Asset() const { return asset.Get(); }
    Scene* LoadedScene() const { return scene.Get(); }

    // Raised once, also after a failure.
    Event<ContentOperation&> Completed;

private:
    friend class Downloads;

    std::function<bool(ContentOperation&)> step;  // in each frame after the download, until it returns true
    std::string group;                            // to download first; empty for none
    std::int64_t size = 0, downloadedBytes = 0;
    float progress = 0;
    bool downloadDone = false, done = false;
    std::string error;
    Ref<Referable> asset;
    Ref<Scene> scene;
};

using ContentOperationHandle = std::shared_ptr<ContentOperation>;

class Downloads {
public:
    // The folder that holds the groups: content/downloads/, unless PUTTWAVE_DOWNLOADS or SetSource names another.
    static const std::string& Source();
    static void SetSource(std::string folder);

    // How many bytes of the group are not on the device yet, or have changed since.
    static ContentOperationHandle GetSize(std::string group);
    static ContentOperationHandle Download(std::string group);
    // Deletes what was downloaded. What is loaded stays.
    static void Delete(const std::string& group);

    // Download the group first if need be.
    static ContentOperationHandle LoadTemplate(std::string group, std::string name);
    static ContentOperationHandle LoadDataAsset(std::string group, std::string name);
    static ContentOperationHandle LoadScene(std::string group, std::string name, LoadMode mode);
    static ContentOperationHandle UnloadScene(Scene& scene);

private:
    static ContentOperationHandle Start(std::string group, std::function<bool(ContentOperation&)> step);
    static void Continue();
    static void Continue(ContentOperation& operation);
};

}  // namespace Pendra::Engine
