// One pool for each template, made when it is first asked for.
#pragma once

#include <memory>
#include <unordered_map>

#include "core/pooling/Pool.h"
#include "core/singletons/SingletonMonoBehaviour.h"

namespace Pendra::Pooling {

class PoolingSystem : public Utilities::SingletonMonoBehaviour<PoolingSystem> {
public:
    // Null when there is no template or it has a pool already.
    Pool* Register(Engine::GameObject* original, int startPoolSize = 0);

    // As the functions of Pool.
    template <class... Place>
    Engine::GameObject& Get(Engine::GameObject& original, Place&&... place) {
        return PoolOf(original).Get(std::forward<Place>(place)...);
    }
    // The component on the copy that the template has.
    template <std::derived_from<Engine::Component> T, class... Place>
    T& Get(T& original, Place&&... place) {
        return *Get(original.GameObject(), std::forward<Place>(place)...).template GetComponent<T>();
    }

private:
    Pool& PoolOf(Engine::GameObject& original);
    void OnDestroy() override;

    std::unordered_map<const Engine::GameObject*, std::unique_ptr<Pool>> pools;
};

}  // namespace Pendra::Pooling
