// A list that saves itself to a file of the player after every change, such as the items not looked at yet.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "core/debugging/CollectionText.h"
#include "core/storage/PersistentDataUtility.h"

namespace Pendra::Cache {

template <class T>
class CacheList {
public:
    // Makes the file if there is none.
    explicit CacheList(std::string fileName) : fileName(std::move(fileName)) { Load(); }
    virtual ~CacheList() = default;

    int Count() const { return static_cast<int>(cacheList.size()); }
    const std::vector<T>& Values() const { return cacheList; }
    bool Contains(const T& item) const { return std::ranges::find(cacheList, item) != cacheList.end(); }

    // Each of these writes the file once.
    void Add(const T& item) {
        cacheList.push_back(item);
        Save();
    }
    void Add(const std::vector<T>& items) {
        cacheList.insert(cacheList.end(), items.begin(), items.end());
        Save();
    }
    void Clear() {
        cacheList.clear();
        Save();
    }
    // The first that is equal. False if there is none.
    bool Remove(const T& item) {
        const bool removed = RemoveFirst(item);
        Save();
        return removed;
    }
    // The first that is equal to each.
    void Remove(const std::vector<T>& items) {
        for (const T& item : items) {
            RemoveFirst(item);
        }
        Save();
    }
    bool RemoveAll(const T& item) {
        const auto removed = std::erase(cacheList, item);
        Save();
        return removed > 0;
    }

    // False, and nothing is written, when the list has it already.
    bool AddUnique(const T& item) {
        const bool isNew = !Contains(item);
        if (isNew) {
            Add(item);
        }
        return isNew;
    }

    std::string ToString() const { return "[CacheList]: " + Utilities::CollectionToString(cacheList); }

protected:
    void Save() const { Utilities::PersistentDataUtility::SaveObjectToPersistentDataPath(cacheList, fileName); }
    void Load() {
        if (Utilities::PersistentDataUtility::Exists(fileName)) {
            cacheList = Utilities::PersistentDataUtility::LoadObjectFromPersistentDataPath<std::vector<T>>(fileName);
        } else {
            Save();
        }
    }

private:
    bool RemoveFirst(const T& item) {
        const auto found = std::ranges::find(cacheList, item);
        const bool isPresent = found != cacheList.end();
        if (isPresent) {
            cacheList.erase(found);
        }
        return isPresent;
    }

    std::string fileName;
    std::vector<T> cacheList;
};

}  // namespace Pendra::Cache
