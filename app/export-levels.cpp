// Writes the physics of holes from their scenes, for the game and for the servers that solve its shots.
#include <cstdio>
#include <exception>
#include <string_view>

#include "app/GameContent.h"
#include "base/Files.h"
#include "engine/Application.h"
#include "engine/Component.h"
#include "engine/Content.h"
#include "engine/DataAssetFiles.h"
#include "engine/SceneManager.h"
#include "golf/gameplay/PhysicsLevelExporter.h"

namespace Pendra::Puttwave {
namespace {

using Physics::PhysicsLevel, Physics::PhysicsLevelData, Physics::PhysicsLevelExporter;

constexpr const char* usage =
    "export-levels [--documents FOLDER] SCENE...\n"
    "Writes content/data/levels/NAME.json for each scene, and FOLDER/NAME.json as solve-shot reads it.";

// The path is printed only once the file is written. A failure ends the whole run, but the files
// of earlier scenes stay.
void Write(const std::string& path, const std::string& text) {
    if (!ReplaceFile(path, text)) {
        throw std::runtime_error("Can't write " + path);
    }
    std::printf("%s\n", path.c_str());
}

// No folder means no document.
void ExportLevel(const char* scene, const std::string& documentFolder) {
    // The exporter is an object in the scene, so the scene has to be loaded before the search.
    Engine::SceneManager::Load(scene);
    const PhysicsLevelExporter* exporter = Engine::FindObjectOfType<PhysicsLevelExporter>();
    if (!exporter) {
        throw std::runtime_error(std::string("There is no PhysicsLevelExporter in ") + scene);
    }
    const PhysicsLevelData level = exporter->Export();
    // The file is named after the exported level, not after the scene on the command line. The
    // outer key tells the type of the data asset.
    Write(Engine::Content::Folder() + "/data/levels/" + level.Name() + ".json",
          "{\"PhysicsLevelData\":" + ToJson(level, {.listedComponents = true}) + "}\n");
    // This document is made from the built PhysicsLevel instead of its data asset, since
    // solve-shot reads its file with PhysicsLevel::Import.
    if (!documentFolder.empty()) {
        Write(documentFolder + "/" + level.Name() + ".json", PhysicsLevel::Export(level.CreatePhysicsLevel()));
    }
}

}  // namespace
}  // namespace Pendra::Puttwave

int main(int count, char** arguments) {
    using namespace Pendra;
    // With "--documents out A" the count is 4, the folder is argument 2 and the first scene is
    // argument 3.
    const bool hasDocuments = count > 2 && std::string_view(arguments[1]) == "--documents";
    const int firstScene = hasDocuments ? 3 : 1;
    // The count is compared first, so arguments[1] is known to exist when its first character is
    // read. "--documents out" without a scene has a count of 3 and ends here too.
    if (firstScene >= count || (!hasDocuments && arguments[1][0] == '-')) {
        std::fprintf(stderr, "%s\n", Puttwave::usage);
        return 2;
    }
    try {
        Puttwave::RegisterGameContent();
        for (int i = firstScene; i < count; ++i) {
            Puttwave::ExportLevel(arguments[i], hasDocuments ? arguments[2] : "");
        }
        Engine::Application::Reset();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
