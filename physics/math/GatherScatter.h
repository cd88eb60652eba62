// A bundle holds several elements side by side: a plain struct of lane vectors only, with element i in lane i of each
// of them. So lane i of its k-th float4 is word 4 k + i, whatever the fields are called.
#pragma once

#include <cstddef>
#include <cstring>
#include <type_traits>

#include "math/Lanes.h"

namespace TorvekUtilities {

// Where element number e of an array of bundles lies.
namespace BundleIndexing {

struct BundleLocation {
    int BundleIndex, IndexInBundle;
};

constexpr BundleLocation GetBundleIndices(int linearIndex) {
    return {linearIndex >> 2, linearIndex & 3};
}
// How many bundles hold so many elements.
constexpr int GetBundleCount(int elementCount) {
    return (elementCount + 3) >> 2;
}

}  // namespace BundleIndexing

namespace GatherScatter {

// One lane to read or write.
template <FloatLanes Float>
[[gnu::always_inline]] inline float& Get(Float& vector, int index) {
    return reinterpret_cast<float*>(&vector)[index];
}
template <FloatLanes Float>
[[gnu::always_inline]] inline const float& Get(const Float& vector, int index) {
    return reinterpret_cast<const float*>(&vector)[index];
}
template <IntLanes Int>
[[gnu::always_inline]] inline int& Get(Int& vector, int index) {
    return reinterpret_cast<int*>(&vector)[index];
}
template <IntLanes Int>
[[gnu::always_inline]] inline const int& Get(const Int& vector, int index) {
    return reinterpret_cast<const int*>(&vector)[index];
}

// Bits pass unchanged, whether the lanes hold floats or integers.
template <class Bundle>
[[gnu::always_inline]] inline void CopyLane(const Bundle& source, int sourceIndex, Bundle& target, int targetIndex) {
    static_assert(std::is_trivially_copyable_v<Bundle> && sizeof(Bundle) % sizeof(float4) == 0);
    const auto* from = reinterpret_cast<const std::byte*>(&source) + 4 * sourceIndex;
    auto* to = reinterpret_cast<std::byte*>(&target) + 4 * targetIndex;
    for (std::size_t offset = 0; offset < sizeof(Bundle); offset += sizeof(float4)) {
        std::memcpy(to + offset, from + offset, 4);
    }
}

template <class Bundle>
[[gnu::always_inline]] inline void ClearLane(Bundle& bundle, int index) {
    static_assert(std::is_trivially_copyable_v<Bundle> && sizeof(Bundle) % sizeof(float4) == 0);
    auto* to = reinterpret_cast<std::byte*>(&bundle) + 4 * index;
    for (std::size_t offset = 0; offset < sizeof(Bundle); offset += sizeof(float4)) {
        std::memset(to + offset, 0, 4);
    }
}

// Two bundles as one of eight lanes, and back.
template <template <class> class Bundle>
[[gnu::always_inline]] inline Bundle<float8> Join(const Bundle<float4>& low, const Bundle<float4>& high) {
    static_assert(sizeof(Bundle<float8>) == 2 * sizeof(Bundle<float4>));
    Bundle<float8> joined;
    for (std::size_t offset = 0; offset < sizeof(low); offset += sizeof(float4)) {
        auto* to = reinterpret_cast<std::byte*>(&joined) + 2 * offset;
        std::memcpy(to, reinterpret_cast<const std::byte*>(&low) + offset, sizeof(float4));
        std::memcpy(to + sizeof(float4), reinterpret_cast<const std::byte*>(&high) + offset, sizeof(float4));
    }
    return joined;
}
template <template <class> class Bundle>
[[gnu::always_inline]] inline void Split(const Bundle<float8>& joined, Bundle<float4>& low, Bundle<float4>& high) {
    static_assert(sizeof(Bundle<float8>) == 2 * sizeof(Bundle<float4>));
    for (std::size_t offset = 0; offset < sizeof(low); offset += sizeof(float4)) {
        const auto* from = reinterpret_cast<const std::byte*>(&joined) + 2 * offset;
        std::memcpy(reinterpret_cast<std::byte*>(&low) + offset, from, sizeof(float4));
        std::memcpy(reinterpret_cast<std::byte*>(&high) + offset, from + sizeof(float4), sizeof(float4));
    }
}

}  // namespace GatherScatter

}  // namespace TorvekUtilities

namespace TorvekPhysics {
namespace BundleIndexing = TorvekUtilities::BundleIndexing;
namespace GatherScatter = TorvekUtilities::GatherScatter;
}  // namespace TorvekPhysics
