// What the engine knows about each class of component, worked out by the compiler.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Pendra::Engine {

class Component;

// The hooks that cost something when they are called: only a class that overrides one is called for it.
struct Hooks {
    bool awake = false, onEnable = false, start = false, fixedUpdate = false, update = false, lateUpdate = false,
         onDisable = false, onDestroy = false;

    template <class T>
    static consteval Hooks Of();
};

struct ComponentType {
    std::string_view name;  // of the class, without its namespaces
    int index;              // counts up from 0
    int executionOrder;  // hooks of a lower order are called first; `static constexpr int ExecutionOrder` of the class
    Hooks hooks;
    Component* (*create)();  // null for a class that can't be made, such as an abstract one
};

int NextComponentTypeIndex();

template <class T>
consteval std::string_view ClassName() {
    constexpr std::string_view function = __PRETTY_FUNCTION__;
    constexpr std::size_t begin = function.find("[T = ") + 5;
    std::string_view name = function.substr(begin, function.rfind(']') - begin);
    const std::size_t arguments = name.find('<');
    const std::size_t colons = name.substr(0, arguments).rfind("::");
    return colons == name.npos ? name : name.substr(colons + 2);
}

template <class T>
const ComponentType& TypeOf() {
    static const ComponentType type{
        .name = ClassName<T>(),
        .index = NextComponentTypeIndex(),
        .executionOrder =
            [] {
                if constexpr (requires { T::ExecutionOrder; }) {
                    return T::ExecutionOrder;
                }
                return 0;
            }(),
        .hooks = Hooks::Of<T>(),
        .create = []() -> Component* (*)() {
            if constexpr (std::is_default_constructible_v<T>) {
                return []() -> Component* { return new T; };
            } else {
                return nullptr;
            }
        }(),
    };
    return type;
}

// Turns components into what a caller looks for (a class, a base or an interface). The compiler's own cast walks the
// family tree each time; this remembers for every type of component how far the wanted part lies from its start.
class ComponentCast {
public:
    using Slow = void* (*)(Component&);

    constexpr explicit ComponentCast(Slow slow) : slow(slow) {}

    // Null when the component is no such thing.
    void* operator()(Component& component, int typeIndex) const {
        const auto index = static_cast<std::size_t>(typeIndex);
        if (index >= offsets.size() || offsets[index] == unknown) {
            Learn(component, index);
        }
        const std::ptrdiff_t offset = offsets[index];
        return offset == other ? nullptr : reinterpret_cast<char*>(&component) + offset;
    }

    template <class T>
    static const ComponentCast To;

private:
    template <class T>
    static void* Dynamic(Component& component) {
        return dynamic_cast<T*>(&component);
    }
    void Learn(Component& component, std::size_t index) const;

    static constexpr std::ptrdiff_t unknown = PTRDIFF_MIN, other = PTRDIFF_MAX;

    Slow slow;
    mutable std::vector<std::ptrdiff_t> offsets;
};

template <class T>
inline constinit const ComponentCast ComponentCast::To{&Dynamic<T>};

}  // namespace Pendra::Engine
