#include "core/pooling/PoolingSystem.h"

namespace Pendra::Pooling {

Pool* PoolingSystem::Register(Engine::GameObject* original, int startPoolSize) {
    if (!original) {
        return nullptr;
    }
    std::unique_ptr<Pool>& pool = pools[original];
    if (pool && pool->Original()) {  // else a new object stands where a destroyed template stood
        return nullptr;
    }
    pool = std::make_unique<Pool>(*original, startPoolSize);
    return pool.get();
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
