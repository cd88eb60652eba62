// Helpers for lists, tables, texts and trees of objects.
#pragma once

#include <algorithm>
#include <concepts>
#include <memory>
#include <ranges>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Text.h"
#include "engine/Random.h"

namespace Pendra::Engine {
class Transform;
}

namespace Pendra::Utilities {

// Every order is as likely as the others.
template <std::ranges::random_access_range List>
void Shuffle(List& list) {
    for (int left = static_cast<int>(std::ranges::size(list)); left > 1; --left) {
        std::ranges::swap(list[left - 1], list[Engine::Random::Below(left)]);
    }
}

// Adds each score to the one that goes by the same name.
template <class Scores>
void Add(Scores& scores, const Scores& other) {
    for (const auto& [name, score] : other) {
        scores[name] += score;
    }
}

// Only the letters A to Z have two cases here.
inline std::string ToUpperFirstLetter(std::string text) {
    if (!text.empty()) {
        text.front() = ToUpper(text.front());
    }
    return text;
}

// The parent itself or an object below it, the highest in the tree first; null if none has the name.
Engine::Transform* FindChildBreadthFirst(Engine::Transform& parent, std::string_view name);
// An object below the parent; all below one child come before the next child.
Engine::Transform* FindChildDepthFirst(const Engine::Transform& parent, std::string_view name);

// The results of the function for all elements, without those that are null.
template <std::ranges::input_range Collection, class Select>
auto SelectWithNullBypass(const Collection& collection, Select select) {
    std::vector<std::decay_t<decltype(select(*std::ranges::begin(collection)))>> selected;
    for (const auto& element : collection) {
        if (auto result = select(element)) {
            selected.push_back(std::move(result));
        }
    }
    return selected;
}

// The elements that are not null and for which the condition holds.
template <std::ranges::input_range Collection, class Condition>
auto FilterWithNullBypass(const Collection& collection, Condition condition) {
    std::vector<std::ranges::range_value_t<Collection>> filtered;
    std::ranges::copy_if(collection, std::back_inserter(filtered),
                         [&](const auto& element) { return element && condition(element); });
    return filtered;
}

// The first of these records (or of those that the elements point to) that has the id. Throws if there is none.
template <std::ranges::input_range Collection>
auto& Get(Collection& collection, std::string_view id) {
    const auto found = std::ranges::find_if(collection, [&](const auto& element) {
        if constexpr (requires { element->ID(); }) {
            return element->ID() == id;
        } else {
            return element.ID() == id;
        }
    });
    if (found == std::ranges::end(collection)) {
        throw std::out_of_range("No record has the id " + Quoted(id));
    }
    return *found;
}

}  // namespace Pendra::Utilities
