/*
 * Loads a template from its file when it is first asked for and keeps it asleep in a scene of its
 * own, as the model for copies. Building one may ask for others through these same functions, so a
 * name is entered in the map before its file is read. References in JSON lead either to a template
 * or to the file being built.
 */
#include "engine/Templates.h"

#include <limits>
#include <map>
#include <stdexcept>
#include <string>

#include "base/Text.h"
#include "engine/Content.h"
#include "engine/Lifecycle.h"
#include "engine/ObjectReferences.h"
#include "engine/SceneFile.h"

namespace Pendra::Engine {
namespace {

std::unique_ptr<Scene> scene;                             // never live, so that nothing in it wakes
std::map<std::string, GameObject*, std::less<>> objects;  // null while the file is being read

GameObject* Read(const std::string& name, const std::string& path) {
    if (!scene) {
        scene = std::make_unique<Scene>("Templates");
    }
    SceneFile file(path, *scene);
    try {
        file.Continue(std::numeric_limits<int>::max());
        if (file.Roots().size() != 1) {
            throw JsonError(path + ": a template is one object");
        }
    } catch (...) {
        // Removes what was built so far, which would otherwise stay in the shared scene. Templates
        // read along the way are not among these roots and remain.
        for (GameObject* root : file.Roots()) {
            Destroy(*root);
        }
        throw;
    }
    return objects[name] = file.Roots().front();
}

}  // namespace

GameObject* Templates::Find(std::string_view name) {
    if (const auto known = objects.find(name); known != objects.end()) {
        // If A holds B and B holds A, the second request for A meets the null entry and stops here
        // instead of reading forever.
        if (!known->second) {
            throw JsonError("The template " + Quoted(name) + " contains itself");
        }
        return known->second;
    }
    const std::string path = Content::Find("templates", name);
    if (path.empty()) {
        return nullptr;
    }
    const std::string key(name);
    objects.emplace(key, nullptr);
    try {
        return Read(key, path);
    } catch (...) {
        // If the null stayed, the next request would wrongly report a template that contains
        // itself.
        objects.erase(key);
        throw;
    }
}

GameObject& Templates::Named(const JsonValue& name) {
    GameObject* found = Find(name.Text());
    if (!found) {
        name.Fail("no template is called " + Quoted(name.Text()));
    }
    return *found;
}

void Templates::Reset() {
    // The map goes first, as it points into the scene.
    objects.clear();
    if (scene) {
        Lifecycle::Destroy(std::move(scene));
    }
}

GameObject& ReferencedObject(const JsonValue& json) {
    if (json.IsObject()) {
        const auto name = json.Member("template");
        if (!name || json.Size() != 1) {
            json.Fail("expected the name of an object or {\"template\": \"Name\"}");
        }
        return Templates::Named(*name);
    }
    return json.ContextAs<ReferenceReader>().Find(json);
}

GameObject& FindTemplate(std::string_view name) {
    GameObject* found = Templates::Find(name);
    if (!found) {
        throw std::runtime_error("No template is called " + Quoted(name));
    }
    return *found;
}

}  // namespace Pendra::Engine
