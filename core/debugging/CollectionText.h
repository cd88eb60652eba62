// Lists as text, for logs and notices to developers.
#pragma once

#include <concepts>
#include <ranges>
#include <sstream>
#include <string>
#include <string_view>

#include "base/Enums.h"
#include "engine/ComponentType.h"

namespace Pendra::Utilities {

// Texts and numbers as they are, else what ToString or Name tells; empty for null.
template <class T>
std::string TextOfElement(const T& element) {
    if constexpr (std::convertible_to<const T&, std::string_view>) {
        return std::string(std::string_view(element));
    } else if constexpr (NamedEnum<T>) {
        return TextOf(element);
    } else if constexpr (requires { *element; }) {
        return element ? TextOfElement(*element) : "";
    } else if constexpr (requires { element.ToString(); }) {
        return element.ToString();
    } else if constexpr (requires { element.Name(); }) {
        return std::string(element.Name());
    } else {
        std::ostringstream text;
        text << element;
        return text.str();
    }
}

template <std::ranges::forward_range Collection>
std::string ElementsToString(std::string_view kind, const Collection& collection, bool isInline) {
    using Element = std::ranges::range_value_t<Collection>;
    const std::string_view type =
        std::convertible_to<Element, std::string_view> ? "string" : Engine::ClassName<Element>();
    std::string text = std::string(kind) + " of " + std::string(type) + " with " +
                       std::to_string(std::ranges::distance(collection)) + " elements:\n";
    for (const auto& element : collection) {
        text += (isInline ? "\t" : "\n") + TextOfElement(element);
    }
    return text;
}

// A heading, then each element on a line of its own, or behind a tab.
template <std::ranges::forward_range Array>
std::string ArrayToString(const Array& array, bool isInline = false) {
    return ElementsToString("Array", array, isInline);
}
template <std::ranges::forward_range Collection>
std::string CollectionToString(const Collection& collection, bool isInline = false) {
    return ElementsToString("Collection", collection, isInline);
}

}  // namespace Pendra::Utilities
