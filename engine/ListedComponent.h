// For components that others go through in every frame: keeps a list of the enabled ones.
#pragma once

#include <vector>

#include "engine/Component.h"

namespace Pendra::Engine {

// class Light : public ListedComponent<Light>
template <class T>
class ListedComponent : public Component {
public:
    // In the order in which they were enabled.
    static const std::vector<T*>& AllEnabled() { return enabled; }

protected:
    void OnEnable() override { enabled.push_back(static_cast<T*>(this)); }
    void OnDisable() override { std::erase(enabled, static_cast<T*>(this)); }

private:
    static inline std::vector<T*> enabled;
};

}  // namespace Pendra::Engine
