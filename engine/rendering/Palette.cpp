/*
 * Looks up colours by name in the palette asset and converts colours from and to JSON text.
 * Reading takes a leading '#' as the sign of a hexadecimal code and anything else as a palette
 * name. Writing produces a code, so a name does not survive being read and written back.
 */
#include "engine/rendering/Palette.h"

#include <charconv>

#include "base/Json.h"
#include "base/Text.h"

namespace Pendra {

namespace Engine {

Engine::Color Palette::Color(const std::string& name) {
    const auto& colors = DataAssets::Get<Palette>("Palette").colors;
    const auto found = colors.find(name);
    if (found == colors.end()) throw std::runtime_error("The palette has no colour " + Quoted(name));
    return found->second;
}

}  // namespace Engine

void JsonForm<Engine::Color>::Read(const JsonValue& json, Engine::Color& value) {
    const std::string& text = json.Text();
    if (!text.starts_with('#')) {
        try {
            value = Engine::Palette::Color(text);
        } catch (const std::runtime_error& error) {
            json.Fail(error.what());
        }
        return;
    }
    std::uint32_t digits = 0;
    const char *begin = text.data() + 1, *end = text.data() + text.size();
    const auto [read, error] = std::from_chars(begin, end, digits, 16);
    // The number must use up the whole text, and its length is checked separately because
    // from_chars also accepts fewer digits.
    if (error != std::errc() || read != end || (end - begin != 6 && end - begin != 8)) {
        json.Fail("expected a colour such as \"#40A0F0\"");
    }
    // Six digits become opaque: 40A0F0 turns into 40A0F0FF, so the lowest byte is the alpha in
    // both forms.
    if (end - begin == 6) digits = digits << 8 | 255;
    Engine::Color32 color = Engine::Hex(digits >> 8);
    color.a = static_cast<std::uint8_t>(digits);
    value = color;
}

void JsonForm<Engine::Color>::Write(JsonWriter& json, const Engine::Color& value) {
    constexpr char digits[] = "0123456789ABCDEF";
    const Engine::Color32 color = value;
    std::string text = "#";
    for (const std::uint8_t channel : {color.r, color.g, color.b, color.a}) {
        text += digits[channel >> 4];
        text += digits[channel & 15];
    }
    if (color.a == 255) text.resize(7);
    json.Text(text);
}

}  // namespace Pendra
