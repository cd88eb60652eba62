// A map that keeps its pairs in the order in which they were added. Finds a key by looking through them: for the tens
// or hundreds of pairs of a record, not for many thousands.
#pragma once

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <stdexcept>
#include <utility>
#include <vector>

namespace Pendra {

template <class Key, class Value>
class OrderedMap {
public:
    using key_type = Key;
    using mapped_type = Value;
    using value_type = std::pair<Key, Value>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> pairs) {
        for (const auto& [key, value] : pairs) {
            (*this)[key] = value;
        }
    }

    auto begin() { return pairs.begin(); }
    auto end() { return pairs.end(); }
    auto begin() const { return pairs.begin(); }
    auto end() const { return pairs.end(); }
    std::size_t size() const { return pairs.size(); }
    bool empty() const { return pairs.empty(); }
    void clear() { pairs.clear(); }

    template <class Wanted>
    auto find(const Wanted& key) const {
        return std::find_if(begin(), end(), [&](const auto& pair) { return pair.first == key; });
    }
    template <class Wanted>
    auto find(const Wanted& key) {
        return std::find_if(begin(), end(), [&](const auto& pair) { return pair.first == key; });
    }
    template <class Wanted>
    bool contains(const Wanted& key) const {
        return find(key) != end();
    }

    template <class Wanted>
    const Value& at(const Wanted& key) const {
        const auto found = find(key);
        if (found == end()) {
            throw std::out_of_range("The map has no such key");
        }
        return found->second;
    }

    // Adds the key at the end when it is missing.
    Value& operator[](const Key& key) {
        const auto found = find(key);
        return found != end() ? found->second : pairs.emplace_back(key, Value{}).second;
    }

    template <class Wanted>
    bool erase(const Wanted& key) {
        const auto found = find(key);
        const bool isPresent = found != end();
        if (isPresent) {
            pairs.erase(found);
        }
        return isPresent;
    }

    // The same pairs in the same order.
    bool operator==(const OrderedMap&) const = default;

private:
    std::vector<value_type> pairs;
};

}  // namespace Pendra
