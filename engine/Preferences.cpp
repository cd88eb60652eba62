/*
 * Keeps the preferences in a map in memory and mirrors it to a JSON file. Each access goes through
 * CurrentStore, which loads the file when it is first needed, and each change writes the whole map
 * again.
 */
#include "engine/Preferences.h"

#include <map>
#include <variant>

#include "base/Files.h"
#include "base/JsonRecords.h"
#include "engine/Log.h"
#include "engine/PersistentFolder.h"
#include "engine/SavedFile.h"

namespace Pendra::Engine {

using Preference = std::variant<float, std::string>;

}  // namespace Pendra::Engine

namespace Pendra {

template <>
struct JsonForm<Engine::Preference> {
    // The kind of the JSON value decides the type: a string becomes a text, everything else is
    // read as a number.
    static void Read(const JsonValue& json, Engine::Preference& value) {
        if (json.IsString()) {
            value = json.Text();
        } else {
            value = json.IsNull() ? 0 : json.SingleNumber();  // a number that is not finite is written as null
        }
    }
    static void Write(JsonWriter& json, const Engine::Preference& value) {
        // Only the bare value is written, without a tag for its type, which is why Read can go by
        // the kind alone.
        std::visit([&](const auto& held) { WriteJson(json, held); }, value);
    }
};

}  // namespace Pendra

namespace Pendra::Engine {
namespace {

using Values = std::map<std::string, Preference, std::less<>>;

struct Store {
    std::string path;
    Values values;
};

Store& CurrentStore() {
    static Store store;
    std::string path = PersistentFolder::Path() + "/preferences.json";
    // The path is compared at each access, so after PersistentFolder::Move the values of the new
    // folder replace those in memory. At the first call the stored path is empty and differs, too.
    if (store.path != path) {
        const auto saved = ReadSaved<Values>(path);
        // Without saved values the store starts empty. The file was read before this line moves
        // the path away.
        store = {std::move(path), saved ? std::move(*saved) : Values()};
    }
    return store;
}

void Write(const Store& store) {
    // A slider changes its value in every frame, too often to wait for the device each time.
    if (!ReplaceFile(store.path, ToJson(store.values, {.indented = true}), Flush::No)) {
        LogWarning("The preferences can't be written to " + store.path);
    }
}

template <class T>
T Get(std::string_view key, T fallback) {
    const Values& values = CurrentStore().values;
    const auto found = values.find(key);
    // get_if gives null for the other type, so GetNumber on a key that holds a text returns the
    // fallback.
    const T* value = found == values.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : std::move(fallback);
}

void Set(std::string_view key, Preference value) {
    Store& store = CurrentStore();
    // try_emplace copies the value and leaves an existing entry alone, so the old and the new
    // value can still be compared below. Setting 0.5 over 0.5 writes nothing.
    const auto [held, isNew] = store.values.try_emplace(std::string(key), value);
    if (isNew || held->second != value) {
        held->second = std::move(value);
        Write(store);
    }
}

}  // namespace

bool Preferences::Has(std::string_view key) {
    return CurrentStore().values.contains(key);
}

float Preferences::GetNumber(std::string_view key, float fallback) {
    return Get<float>(key, fallback);
}

std::string Preferences::GetText(std::string_view key, std::string fallback) {
    return Get<std::string>(key, std::move(fallback));
}

void Preferences::SetNumber(std::string_view key, float value) {
    Set(key, value);
}

void Preferences::SetText(std::string_view key, std::string value) {
    Set(key, std::move(value));
}

void Preferences::Remove(std::string_view key) {
    Store& store = CurrentStore();
    // A missing key leaves the file untouched.
    if (const auto found = store.values.find(key); found != store.values.end()) {
        store.values.erase(found);
        Write(store);
    }
}

void Preferences::Clear() {
    Store& store = CurrentStore();
    store.values.clear();
    Write(store);
}

}  // namespace Pendra::Engine
