// Steps through text in UTF-8 by whole characters. Bytes that are no UTF-8 count as characters of their own.
#pragma once

#include <cstddef>
#include <string_view>

namespace Pendra::Engine {

constexpr bool ContinuesCharacter(char byte) {
    return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}

// The character at the place, which moves behind it.
constexpr char32_t NextCharacter(std::string_view text, std::size_t& place) {
    const auto first = static_cast<unsigned char>(text[place++]);
    const int more = first >= 0xF0 && first < 0xF8 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
    if (more == 0 || first >= 0xF8) return first < 0x80 ? first : 0xFFFD;
    char32_t character = first & (0x3Fu >> more);
    for (int i = 0; i < more; ++i) {
        if (place == text.size() || !ContinuesCharacter(text[place])) return 0xFFFD;
        character = character << 6 | (static_cast<unsigned char>(text[place++]) & 0x3Fu);
    }
    return character;
}

// Where the character before the place begins.
constexpr std::size_t PreviousCharacter(std::string_view text, std::size_t place) {
    while (place > 0 && ContinuesCharacter(text[--place])) {
    }
    return place;
}

constexpr std::size_t CountCharacters(std::string_view text) {
    std::size_t count = 0;
    for (const char byte : text) count += !ContinuesCharacter(byte);
    return count;
}

}  // namespace Pendra::Engine
