// Visual effects by name. Each request takes a copy from the pool of that effect.
#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/Text.h"
#include "core/pooling/PoolingSystem.h"
#include "core/singletons/SingletonMonoBehaviour.h"
#include "engine/DataAsset.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/rendering/TrailRenderer.h"

namespace Pendra::Graphics {

// Something under a name of its own, or else under the name of its object.
template <class T>
struct Aliased {
    std::string name;
    Ref<T> value;

    std::string Name() const {
        const bool isNamed = name.find_first_not_of(" \t\r\n") != std::string::npos;
        return isNamed || !value ? name : value->Name();
    }

    static constexpr auto Fields() { return FieldsOf(Field{"name", &Aliased::name}, Field{"value", &Aliased::value}); }
};
using ParticleAliased = Aliased<Engine::ParticleSystem>;
using TrailAliased = Aliased<Engine::TrailRenderer>;

class EffectListData : public Engine::DataAsset {
public:
    template <class T>
    using EffectsByName = std::map<std::string, Ref<T>, std::less<>>;

    // Made from the lists when they are first asked for. Names must be there and differ.
    const EffectsByName<Engine::ParticleSystem>& Particles() const { return ByName(particles, particleDictionary); }
    const EffectsByName<Engine::TrailRenderer>& Trails() const { return ByName(trails, trailDictionary); }

    // T is ParticleSystem or TrailRenderer; the place is none, a parent, or a position and a rotation, as for a pool.
    // Throws for a name that is not listed.
    template <class T, class... Place>
    T& Get(std::string_view name, Place&&... place) const {
        if constexpr (std::same_as<T, Engine::ParticleSystem>) {
            return Take(Particles(), name, std::forward<Place>(place)...);
        } else if constexpr (std::same_as<T, Engine::TrailRenderer>) {
            return Take(Trails(), name, std::forward<Place>(place)...);
        } else {
            throw std::invalid_argument("Unsupported effect type: " + std::string(Engine::ClassName<T>()));
        }
    }

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(Field{"particles", &EffectListData::particles},
                                   Field{"trails", &EffectListData::trails});
    }

private:
    template <class T>
    static const EffectsByName<T>& ByName(const std::vector<Aliased<T>>& list, EffectsByName<T>& dictionary) {
        if (dictionary.empty()) {
            for (const Aliased<T>& effect : list) {
                if (effect.Name().empty() || !dictionary.emplace(effect.Name(), effect.value).second) {
                    dictionary.clear();
                    throw std::invalid_argument("Each effect needs a name of its own, unlike " + Quoted(effect.Name()));
                }
            }
        }
        return dictionary;
    }

    template <class T, class... Place>
    static T& Take(const EffectsByName<T>& effects, std::string_view name, Place&&... place) {
        const auto effect = effects.find(name);
        if (effect == effects.end()) {
            throw std::out_of_range("No effect is called " + Quoted(name));
        }
        return Pooling::PoolingSystem::Instance()->Get(*effect->second, std::forward<Place>(place)...);
    }

    std::vector<ParticleAliased> particles;
    std::vector<TrailAliased> trails;
    mutable EffectsByName<Engine::ParticleSystem> particleDictionary;
    mutable EffectsByName<Engine::TrailRenderer> trailDictionary;
};

class GraphicsSystem : public Utilities::SingletonMonoBehaviour<GraphicsSystem> {
public:
    const Ref<EffectListData>& Effects() const { return effects; }

    // As the function of the list.
    template <class T, class... Place>
    T& Get(std::string_view name, Place&&... place) const {
        return effects->Get<T>(name, std::forward<Place>(place)...);
    }

    static constexpr auto Fields() {
        return FieldsOf<SingletonMonoBehaviour>(Field{"effects", &GraphicsSystem::effects});
    }

private:
    Ref<EffectListData> effects;
};

}  // namespace Pendra::Graphics
