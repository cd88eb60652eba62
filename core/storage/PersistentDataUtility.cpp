/*
 * Keeps the player's files in one folder for each account provider and remembers the provider in
 * use in a JSON file beside those folders. Paths inside a provider's folder come from GetPath,
 * which asks LastUsedAccountProvider; that reads the disk once for a persistent folder and then
 * answers from memory. SetAccountProvider changes the remembered value along with the file.
 * Linking has a fixed order: rename the local folder, save the provider, make the local folder
 * anew. FindProvider relies on that order to finish the change at the next start.
 */
#include "core/storage/PersistentDataUtility.h"

#include <filesystem>

#include "base/Files.h"
#include "engine/Log.h"
#include "engine/PersistentFolder.h"

namespace Pendra::Utilities {
namespace {

namespace fs = std::filesystem;
using enum AccountProviderType;

// --- The folders of the two providers

std::string FolderOf(AccountProviderType provider) {
    return Engine::PersistentFolder::Path() + "/" + std::string(NameOf(provider));
}

bool HasFolder(AccountProviderType provider) {
    std::error_code error;
    return fs::is_directory(FolderOf(provider), error);
}

void CreateFolder(AccountProviderType provider) {
    std::error_code error;
    fs::create_directory(FolderOf(provider), error);
}

// In one step, so that nothing can leave a player's files spread over two folders.
bool RenameInternalToGameService() {
    std::error_code error;
    fs::rename(FolderOf(Internal), FolderOf(GameService), error);
    if (error) {
        Engine::LogError("The player's files can't be handed to the game service: " + error.message());
    }
    return !error;
}

// --- The provider in use

struct AccountProvider {
    AccountProviderType providerType = Internal;

    static constexpr auto Fields() { return FieldsOf(Field{"providerType", &AccountProvider::providerType}); }
};

std::string ProviderFile() {
    return Engine::PersistentFolder::Path() + "/lastUsedAccountProviderFilename.json";
}

// The provider is stored by its name, unlike the enums in saved records, which are numbers. False
// if the file was not replaced.
bool SaveProvider(AccountProviderType provider) {
    return ReplaceFile(ProviderFile(), ToJson(AccountProvider{provider}, {.indented = true}));
}

AccountProviderType ReadProvider() {
    try {
        const std::string text = ReadFile(ProviderFile()).value_or("");
        const auto provider = FromJson<AccountProvider>(text).providerType;
        // A number outside the enum, such as 7, counts as Internal too.
        return provider == GameService ? GameService : Internal;
    } catch (const JsonError& error) {
        Engine::LogError(std::string("The account provider is not known; the local one is used. ") + error.what());
        return Internal;
    }
}

// The local player's folder is renamed first and made anew last, so its absence tells of a change that was cut short.
AccountProviderType FinishChangeToGameService() {
    // If the provider can't be saved, Internal stays missing, and the next start tries again.
    if (SaveProvider(GameService)) {
        CreateFolder(Internal);
    }
    return GameService;
}

AccountProviderType FindProvider() {
    if (HasFolder(GameService) && !HasFolder(Internal)) {
        return FinishChangeToGameService();
    }
    // Needed even while the game service is in use: without this folder the next start would take
    // the state for an unfinished change and switch to GameService.
    CreateFolder(Internal);
    std::error_code error;
    if (!fs::exists(ProviderFile(), error)) {
        SaveProvider(Internal);
        return Internal;
    }
    return ReadProvider();
}

// Returns a reference so that SetAccountProvider can change the remembered value. A different path
// of the persistent folder makes it read the disk again.
AccountProviderType& LastUsedAccountProvider() {
    static AccountProviderType provider;
    static std::string folder;  // that it was read from
    if (folder != Engine::PersistentFolder::Path()) {
        folder = Engine::PersistentFolder::Path();
        provider = FindProvider();
    }
    return provider;
}

}  // namespace

bool PersistentDataUtility::HasGameSeviceFolder() {
    return HasFolder(GameService);
}

void PersistentDataUtility::SetAccountProvider(bool usedGameService, bool willAccountBeRestored) {
    // This comes before the folders are checked, since it may make Internal, which the rename
    // needs, or finish a change that was cut short.
    AccountProviderType& provider = LastUsedAccountProvider();
    if (usedGameService && !willAccountBeRestored && !HasGameSeviceFolder()) {
        // When the rename fails, the provider stays as it was, so the files can still be found
        // where they are.
        if (RenameInternalToGameService()) {
            provider = FinishChangeToGameService();
        }
        return;
    }
    provider = usedGameService ? GameService : Internal;
    SaveProvider(provider);
}

void PersistentDataUtility::MoveAllFromInternalToGameService() {
    if (!HasGameSeviceFolder()) {
        RenameInternalToGameService();
        CreateFolder(Internal);
        return;
    }
    std::error_code error;
    // The provider in use is not changed here. Subfolders stay in Internal, and so does a file
    // whose rename fails; the loop goes on with the next one.
    for (const auto& entry : fs::directory_iterator(FolderOf(Internal), error)) {
        const fs::path target = FolderOf(GameService) / entry.path().filename();
        if (entry.is_regular_file(error) && !fs::exists(target, error)) {
            fs::rename(entry.path(), target, error);
        }
    }
}

// --- Files

std::string PersistentDataUtility::GetPath(std::string_view filename, bool ignoreSubfolder) {
    if (ignoreSubfolder) {
        return Engine::PersistentFolder::Path() + "/" + std::string(filename);
    }
    const AccountProviderType provider = LastUsedAccountProvider();
    // After a change of provider the folder may not exist yet. Even a mere Exists makes it.
    CreateFolder(provider);
    return FolderOf(provider) + "/" + std::string(filename);
}

bool PersistentDataUtility::Exists(std::string_view filename, bool ignoreSubfolder) {
    std::error_code error;
    return fs::exists(GetPath(filename, ignoreSubfolder), error);
}

void PersistentDataUtility::DeleteObjectFromPersistentDataPath(std::string_view filename) {
    std::error_code error;
    // Removing a file that isn't there is no error.
    fs::remove(GetPath(filename, false), error);
}

void PersistentDataUtility::Write(const std::string& text, const std::string& path) {
    if (!ReplaceFile(path, text)) {
        Engine::LogWarning("The file " + path + " can't be written; what it held stays");
    }
}

}  // namespace Pendra::Utilities
