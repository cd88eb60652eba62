// A scene on its way in or out, wherever it comes from.
#pragma once

#include <concepts>
#include <memory>
#include <string>

#include "engine/Downloads.h"
#include "engine/SceneManager.h"

namespace Pendra::Scenes {

class ISceneOperation : public Referable {
public:
    virtual bool IsDone() const = 0;
    virtual float Progress() const = 0;     // from 0 to 1
    virtual std::string Error() const = 0;  // why it failed; empty if it did not

    Event<ISceneOperation&> OnComplete;  // raised once, also after a failure
};

// Of a scene that ships with the game, or of a downloadable one. The work goes on when nobody holds this any more.
template <class Operation>
class SceneOperationOf : public ISceneOperation {
public:
    explicit SceneOperationOf(std::shared_ptr<Operation> begun) : operation(std::move(begun)) {
        if constexpr (std::same_as<Operation, Engine::ContentOperation>) {
            needsDownload = !operation->IsDownloadDone();
        }
        operation->Completed.Add(this, [this](Operation&) { OnComplete.Raise(*this); });
    }
    bool IsDone() const override { return operation->IsDone(); }
    float Progress() const override {
        if constexpr (std::same_as<Operation, Engine::ContentOperation>) {
            if (needsDownload) {
                return (operation->DownloadProgress() + operation->Progress()) / 2;
            }
        }
        return operation->Progress();
    }
    std::string Error() const override { return operation->Error(); }

private:
    std::shared_ptr<Operation> operation;
    bool needsDownload = false;  // then that is the first half of the progress
};
using SceneAsyncOperation = SceneOperationOf<Engine::SceneOperation>;
using SceneAsyncOperationHandle = SceneOperationOf<Engine::ContentOperation>;

}  // namespace Pendra::Scenes
