// Data assets: records that designers write as JSON files in content/data/. Each is loaded once and shared by everybody
// who names it, so that two references to one asset are equal.
//
//     {"PhysicsMaterialData": {"bounciness": 0.58, "footsteps": "GrassSteps"}}
//
// is the file Grass.json and the asset "Grass"; another file refers to it by that name.
#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/Fields.h"
#include "base/Ref.h"
#include "engine/ComponentType.h"

namespace Pendra {
class JsonValue;
}

namespace Pendra::Engine {

// Derive a class, list its fields with FieldsOf<DataAsset>(...) and register it (DataAssetFiles.h). Code may also make
// one of its own like any other object; only those from files are shared by name.
class DataAsset : public Referable {
public:
    const std::string& Name() const { return name; }
    void SetName(std::string newName) { name = std::move(newName); }

private:
    std::string name;
};

class DataAssets {
public:
    // Loads the asset when it is first asked for. Throws a std::runtime_error that tells the file and the fault: there
    // is no such asset, it is of another type, or its file is wrong.
    template <class T>
    static T& Get(std::string_view name) {
        DataAsset& asset = GetAny(name);
        if (auto* wanted = dynamic_cast<T*>(&asset)) {
            return *wanted;
        }
        throw std::runtime_error("The data asset " + asset.Name() + " is no " + std::string(ClassName<T>()));
    }
    static DataAsset& GetAny(std::string_view name);

    // Frees all assets; every Ref to them becomes null.
    static void Clear();

    // A class of assets, by which files name it.
    struct Type {
        std::string_view name;
        std::unique_ptr<DataAsset> (*create)();
        void (*read)(const JsonValue& json, DataAsset& asset);
    };
    static void Register(const Type& type);
};

}  // namespace Pendra::Engine
