// Base of the game's shared systems: components that other code reaches through one well-known instance.
#pragma once

#include "engine/Component.h"

namespace Pendra::Utilities {

// class TimeSystem : public SingletonMonoBehaviour<TimeSystem>
// Of several that want to be the instance, the one that woke last is it.
template <class T>
class SingletonMonoBehaviour : public Engine::Component {
public:
    // Null while there is none. Nothing is made on demand: a scene must hold the system.
    static Ref<T> Instance() { return instance; }
    static bool InstanceExists() { return instance != nullptr; }

    static bool IsApplicationQuitting() { return isApplicationQuitting; }

    static constexpr auto Fields() {
        return FieldsOf<Component>(
            Field{"automaticallyAssignAsInstance", &SingletonMonoBehaviour::automaticallyAssignAsInstance});
    }

protected:
    // In place of Awake, which belongs to this class.
    virtual void OnAwake() {}
    void OnApplicationQuit() override { isApplicationQuitting = true; }

private:
    void Awake() final {
        isApplicationQuitting = false;
        if (automaticallyAssignAsInstance) {
            instance = static_cast<T*>(this);
        }
        OnAwake();
    }

    static inline Ref<T> instance;
    static inline bool isApplicationQuitting = false;

    bool automaticallyAssignAsInstance = false;
};

}  // namespace Pendra::Utilities
