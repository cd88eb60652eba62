// A small table kept as two lists side by side, which designers write by hand.
#pragma once

#include <algorithm>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "base/Fields.h"
#include "core/debugging/CollectionText.h"

namespace Pendra::Utilities {

// The lists may differ in length; then only the pairs that both have count. Every search looks through all keys.
template <class TKey, class TValue>
class VellumDictionary {
public:
    int Count() const { return static_cast<int>(Values.size()); }
    bool ContainsKey(const TKey& key) const { return IndexOf(key) < Keys.size(); }
    bool Contains(const std::pair<TKey, TValue>& pair) const {
        const TValue* value = TryGetValue(pair.first);
        return value && *value == pair.second;
    }

    // Throws a std::out_of_range for a key that has no value.
    const TValue& Item(const TKey& key) const { return Values.at(IndexOf(key)); }
    // Adds the key at the end when it is missing.
    void SetItem(const TKey& key, TValue value) {
        if (const std::size_t index = IndexOf(key); index < Keys.size()) {
            Values.at(index) = std::move(value);
        } else {
            Add(key, std::move(value));
        }
    }
    // Null when the key is missing.
    const TValue* TryGetValue(const TKey& key) const { return ContainsKey(key) ? &Item(key) : nullptr; }

    // Throws when the key is there already.
    void Add(const TKey& key, TValue value) {
        if (ContainsKey(key)) {
            throw std::invalid_argument("Key " + TextOfElement(key) + " is already in Map");
        }
        Keys.push_back(key);
        Values.push_back(std::move(value));
    }
    void Add(std::pair<TKey, TValue> pair) { Add(pair.first, std::move(pair.second)); }
    // False when the key is missing.
    bool Remove(const TKey& key) {
        const std::size_t index = IndexOf(key);
        if (index >= Keys.size()) {
            return false;
        }
        Keys.erase(Keys.begin() + static_cast<std::ptrdiff_t>(index));
        if (index < Values.size()) {
            Values.erase(Values.begin() + static_cast<std::ptrdiff_t>(index));
        }
        return true;
    }
    void Clear() {
        Keys.clear();
        Values.clear();
    }

    // Goes through the pairs in the order of the lists.
    class Iterator {
    public:
        std::pair<const TKey&, const TValue&> operator*() const {
            return {dictionary->Keys[index], dictionary->Values[index]};
        }
        Iterator& operator++() {
            ++index;
            return *this;
        }
        bool operator==(const Iterator& other) const { return index == other.index; }

    private:
        friend VellumDictionary;
        Iterator(const VellumDictionary& dictionary, std::size_t index) : dictionary(&dictionary), index(index) {}

        const VellumDictionary* dictionary;
        std::size_t index;
    };
    Iterator begin() const { return {*this, 0}; }
    Iterator end() const { return {*this, std::min(Keys.size(), Values.size())}; }

    static constexpr auto Fields() {
        return FieldsOf(Field{"Keys", &VellumDictionary::Keys}, Field{"Values", &VellumDictionary::Values});
    }

    std::vector<TKey> Keys;
    std::vector<TValue> Values;

private:
    std::size_t IndexOf(const TKey& key) const {
        return static_cast<std::size_t>(std::ranges::find(Keys, key) - Keys.begin());
    }
};

}  // namespace Pendra::Utilities
