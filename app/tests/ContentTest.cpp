/*
 * Loads every regular file in the content folder and fails with its path if that throws. The test
 * walks the folder and hands each relative path to Load, whose first part decides how the file is
 * loaded. A file in a folder that Load has no branch for throws, so a new content folder needs a
 * branch there.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "app/GameContent.h"
#include "engine/Content.h"
#include "engine/DataAsset.h"
#include "engine/PersistentFolder.h"
#include "engine/TestScene.h"
#include "engine/rendering/Rendering.h"
#include "engine/rendering/Shader.h"
#include "engine/tests/TestFolder.h"

namespace Pendra::Puttwave {
namespace {

using namespace Engine;

// Loads the file as the game would. Whatever is wrong in it is thrown or logged.
void Load(const std::filesystem::path& file) {
    // For "scenes/lake/A.json" the part is "scenes" and the name is "A", so folders in between
    // don't matter.
    const std::string part = file.begin()->string(), name = file.stem().string();
    if (part == "scenes") {
        SceneManager::Load(name);
        Application::PlayFrame(1.0f / 60);
    } else if (part == "templates") {
        Instantiate(FindTemplate(name));
        Application::PlayFrame(1.0f / 60);
    } else if (part == "data") {
        DataAssets::GetAny(name);
    } else if (part == "shaders") {
        const bool isWhole = Content::Read(Content::Folder() / file).find("void main") != std::string::npos;
        if (isWhole) {  // not a piece that others include
            Shader::Named(name).Use();
        }
    } else {
        throw std::runtime_error("nothing loads files of this folder");
    }
}

TEST(Content, EveryFileLoads) {
    const TestFolder playersFiles;
    PersistentFolder::Move(playersFiles.Path());
    RegisterGameContent();
    const Rendering rendering({.size = {64, 64}});
    int count = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(Content::Folder())) {
        if (entry.is_regular_file()) {
            // Made anew for each file and destroyed before the next one.
            TestScene scene;
            SCOPED_TRACE(entry.path());
            EXPECT_NO_THROW(Load(std::filesystem::relative(entry.path(), Content::Folder())));
            ++count;
        }
    }
    // Without this, an empty content folder would pass, since the loop would have nothing to
    // check.
    EXPECT_GT(count, 10);
}

}  // namespace
}  // namespace Pendra::Puttwave
