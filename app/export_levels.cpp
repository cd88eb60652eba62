// Writes the physics of holes from their scenes: what the phones and the server of a duel share.
#include <cstdio>
#include <exception>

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

using Physics::PhysicsLevelData, Physics::PhysicsLevelExporter;

// Throws if the file can't be replaced, which main turns into exit code 1. Paths on the standard
// output are therefore those of files that were written.
void Write(const std::string& path, const std::string& text) {
    if (!ReplaceFile(path, text)) {
        throw std::runtime_error("Can't write " + path);
    }
    std::printf("%s\n", path.c_str());
}

// Loads the scene, lets its PhysicsLevelExporter gather the level and writes that as a data asset.
// A scene without an exporter throws, and the scenes after it are not exported.
void ExportLevel(const std::string& scene) {
    Engine::SceneManager::Load(scene);
    const PhysicsLevelExporter* exporter = Engine::FindObjectOfType<PhysicsLevelExporter>();
    if (!exporter) {
        throw std::runtime_error("The scene " + scene + " has no PhysicsLevelExporter");
    }
    const PhysicsLevelData level = exporter->Export();
    // The name comes from the level, so two scenes whose levels share a name would write the same
    // file, and the later one would stay.
    Write(Engine::Content::Folder() + "/data/levels/" + level.Name() + ".json",
          "{\"PhysicsLevelData\":" + ToJson(level, {.listedComponents = true}) + "}\n");
}

}  // namespace
}  // namespace Pendra::Puttwave

int main(int count, char** arguments) {
    using namespace Pendra;
    // The count includes the program's own name, so 1 means that no scene was given.
    if (count < 2) {
        std::fprintf(stderr, "export-levels SCENE...\n");
        return 2;
    }
    try {
        Puttwave::RegisterGameContent();
        for (int i = 1; i < count; ++i) {
            Puttwave::ExportLevel(arguments[i]);
        }
        Engine::Application::Reset();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
