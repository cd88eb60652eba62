// Small helpers for text.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

namespace Pendra {

constexpr char ToLower(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + ('a' - 'A')) : letter;
}

constexpr char ToUpper(char letter) {
    return letter >= 'a' && letter <= 'z' ? static_cast<char>(letter + ('A' - 'a')) : letter;
}

// Only the letters A to Z have two cases here, whatever the device's language.
constexpr bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return ToLower(x) == ToLower(y); });
}

// For names in messages.
inline std::string Quoted(std::string_view text) {
    return '"' + std::string(text) + '"';
}

}  // namespace Pendra
