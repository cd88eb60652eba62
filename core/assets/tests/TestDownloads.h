// For tests: content groups that a server offers, and a device that has none of them yet.
#pragma once

#include <string>

#include "engine/Content.h"
#include "engine/DataAsset.h"
#include "engine/Downloads.h"
#include "engine/PersistentFolder.h"
#include "engine/tests/TestFolder.h"

namespace Pendra::Assets {

struct TestDownloads {
    TestDownloads() {
        Engine::Content::SetFolder(device / "content");
        Engine::PersistentFolder::Move(device.Path());
        Engine::Downloads::SetSource(server.Path());
    }
    ~TestDownloads() {
        for (const auto& group : std::filesystem::directory_iterator(server.Path())) {
            Engine::Downloads::Delete(group.path().filename());
        }
        Engine::DataAssets::Clear();
        Engine::Content::SetFolder("");
    }
    // Makes the device download the group again.
    static void Refresh(const std::string& group) { Engine::Downloads::Delete(group); }

    Engine::TestFolder server, device;
};

}  // namespace Pendra::Assets
