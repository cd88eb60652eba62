// A table that records and data assets keep: in files an object with one member for each key.
#pragma once

#include "base/OrderedMap.h"

namespace Pendra::Utilities {

template <class Key, class Value>
class SerializableDictionary : public OrderedMap<Key, Value> {
public:
    using OrderedMap<Key, Value>::OrderedMap;

    // Throws when the key is there already; [key] = value replaces what it has.
    void Add(const Key& key, Value value) {
        if (this->contains(key)) {
            throw std::invalid_argument("The dictionary has the key already");
        }
        (*this)[key] = std::move(value);
    }
};

}  // namespace Pendra::Utilities
