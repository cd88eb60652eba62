#include "core/pooling/PoolingSystem.h"

namespace Pendra::Pooling {

Pool* PoolingSystem::Register(Engine::GameObject* original, int startPoolSize) {
    if (!original) {
        return nullptr;
    }
    if (const auto known = pools.find(original); known != pools.end()) {
        if (known->second->Original()) {
            return nullptr;
        }
        known->second->Clear();  // a new object stands where a destroyed template stood
    }
    return (pools[original] = std::make_unique<Pool>(*original, startPoolSize)).get();
}

Pool& PoolingSystem::PoolOf(Engine::GameObject& original) {
    Register(&original);
    return *pools.at(&original);
}

// Copies in use stay; without a pool they are destroyed when they are given back.
void PoolingSystem::OnDestroy() {
    for (auto& [original, pool] : pools) {
        pool->Clear();
    }
}

}  // namespace Pendra::Pooling
