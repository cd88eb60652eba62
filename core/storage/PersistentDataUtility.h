// The game's own files: what a player has and did, one small JSON file for each store. They lie in a folder for the
// account in use, so that linking it to the platform's game service changes all of them together.
//
// Included only by source files that load or save, since it reads and writes records.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "base/JsonRecords.h"
#include "engine/SavedFile.h"

namespace Pendra::Utilities {

enum class AccountProviderType : std::int32_t { Internal, GameService };
constexpr auto NamesOf(AccountProviderType) {
    return EnumNames(AccountProviderType::Internal, "Internal", "GameService");
}

class PersistentDataUtility {
public:
    // A file is a bare name such as "ShopBackendData.json". It lies in the folder of the account provider, or with
    // ignoreSubfolder at the root of the persistent folder.
    //
    // Replaces the file as a whole: whoever reads it finds the old content or the new. What can't be written is logged,
    // and the old file stays.
    template <class T>
    static void SaveObjectToPersistentDataPath(const T& data, std::string_view filename, bool ignoreSubfolder = false) {
        JsonWriter json({.indented = true});
        json.SetEnumsAsNumbers(true);
        WriteJson(json, data);
        Write(json.Written(), GetPath(filename, ignoreSubfolder));
    }

    // A new T when there is no such file, or when it can't be read or understood; then it is also kept aside.
    template <class T>
    static T LoadObjectFromPersistentDataPath(std::string_view filename, bool ignoreSubfolder = false) {
        const auto loaded = Engine::ReadSaved<T>(GetPath(filename, ignoreSubfolder));
        return loaded ? std::move(*loaded) : T();
    }
    // The same for data assets and other objects that are not copied.
    template <class T>
    static std::unique_ptr<T> LoadScriptableObjectFromPresistentDataPath(std::string_view filename,
                                                                         bool ignoreSubfolder = false) {
        auto loaded = Engine::ReadSaved<T>(GetPath(filename, ignoreSubfolder));
        return loaded ? std::move(loaded) : std::make_unique<T>();
    }

    static void DeleteObjectFromPersistentDataPath(std::string_view filename);
    static bool Exists(std::string_view filename, bool ignoreSubfolder = false);

    // Whether this device ever kept files for an account of the game service.
    static bool HasGameSeviceFolder();
    // From now on all files are those of the other provider; what is loaded already stays as it is. The first account
    // of the game service takes the local player's files over, unless its own are about to be restored.
    static void SetAccountProvider(bool usedGameService, bool willAccountBeRestored = false);
    // A file that the game service's folder has already stays where it is.
    static void MoveAllFromInternalToGameService();

private:
    static std::string GetPath(std::string_view filename, bool ignoreSubfolder);
    static void Write(const std::string& text, const std::string& path);
};

}  // namespace Pendra::Utilities
