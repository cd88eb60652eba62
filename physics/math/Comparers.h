// How the containers and sorts ask about keys. A comparer is a small value with const (or static) functions:
//   int Hash(const T& item);                 equal items have equal hashes
//   bool Equals(const T& a, const T& b);
//   int Compare(const T& a, const T& b);     negative when a comes first, 0 when equal, positive when b comes first
#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <functional>

namespace TorvekUtilities::Collections {

template <class Comparer, class T>
concept IEqualityComparerRef = requires(const Comparer comparer, const T& a, const T& b) {
    { comparer.Hash(a) } -> std::convertible_to<int>;
    { comparer.Equals(a, b) } -> std::convertible_to<bool>;
};

template <class Comparer, class T>
concept IComparerRef = requires(const Comparer comparer, const T& a, const T& b) {
    { comparer.Compare(a, b) } -> std::convertible_to<int>;
};

// For numbers: their own order, and small integers as their own hash.
template <class T>
    requires std::is_arithmetic_v<T>
struct PrimitiveComparer {
    static int Hash(const T& item) { return static_cast<int>(std::hash<T>()(item)); }
    static bool Equals(const T& a, const T& b) { return a == b; }
    static int Compare(const T& a, const T& b) { return (a > b) - (a < b); }
};

namespace HashHelper {

// Spreads neighbouring hashes over the whole table.
constexpr std::uint32_t Rehash(int hash) {
    const std::uint32_t x = static_cast<std::uint32_t>(hash) * 0x3A8F05C5u;
    return std::rotl(x, 6) ^ std::rotl(x, 13) ^ std::rotl(x, 25);
}

}  // namespace HashHelper

}  // namespace TorvekUtilities::Collections
