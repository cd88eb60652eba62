// The names of an enum's members, listed once beside the enum; texts and files use that list.
//
//     enum class ClubType { Driver = 1, Fairway, Sand };
//     constexpr auto NamesOf(ClubType) { return EnumNames(ClubType::Driver, "Driver", "Fairway", "Sand"); }
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/Text.h"

namespace Pendra {

template <class Enum>
struct EnumName {
    Enum value;
    std::string_view name;
};

// For members that follow one another from the first.
template <class Enum, class... Names>
    requires(std::is_convertible_v<Names, std::string_view> && ...)
constexpr std::array<EnumName<Enum>, sizeof...(Names)> EnumNames(Enum first, Names... names) {
    auto next = static_cast<std::underlying_type_t<Enum>>(first);
    return {EnumName<Enum>{static_cast<Enum>(next++), names}...};
}

// For members with gaps between their values: EnumNames(EnumName{Code::Ok, "Ok"}, EnumName{Code::Lost, "Lost"}).
template <class Enum, class... More>
constexpr std::array<EnumName<Enum>, 1 + sizeof...(More)> EnumNames(EnumName<Enum> first, More... more) {
    return {first, more...};
}

template <class Enum>
concept NamedEnum = std::is_enum_v<Enum> && requires(Enum value) { NamesOf(value); };

// Empty for a value that is no member.
template <NamedEnum Enum>
constexpr std::string_view NameOf(Enum value) {
    for (const auto& member : NamesOf(value)) {
        if (member.value == value) {
            return member.name;
        }
    }
    return {};
}

// The member's name, or the number of a value that is no member.
template <NamedEnum Enum>
std::string TextOf(Enum value) {
    const std::string_view name = NameOf(value);
    return name.empty() ? std::to_string(static_cast<std::underlying_type_t<Enum>>(value)) : std::string(name);
}

template <NamedEnum Enum>
constexpr std::optional<Enum> MemberNamed(std::string_view name) {
    for (const auto& member : NamesOf(Enum{})) {
        if (member.name == name) {
            return member.value;
        }
    }
    return std::nullopt;
}

template <NamedEnum Enum>
constexpr std::optional<Enum> MemberNamedIgnoringCase(std::string_view name) {
    for (const auto& member : NamesOf(Enum{})) {
        if (EqualIgnoringCase(member.name, name)) {
            return member.value;
        }
    }
    return std::nullopt;
}

}  // namespace Pendra
