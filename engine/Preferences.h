// The settings of this device: numbers and texts by name, kept in preferences.json in the persistent folder. A change
// is written at once, so that it is found again at the next start whatever happens to this one.
#pragma once

#include <string>
#include <string_view>

namespace Pendra::Engine {

class Preferences {
public:
    static bool Has(std::string_view key);

    // The fallback stands for a key that is missing or holds a value of the other type.
    static float GetNumber(std::string_view key, float fallback = 0);
    static std::string GetText(std::string_view key, std::string fallback = {});
    static void SetNumber(std::string_view key, float value);
    static void SetText(std::string_view key, std::string value);

    static void Remove(std::string_view key);
    static void Clear();
};

}  // namespace Pendra::Engine
