/*
 * Keeps the registered component classes in two tables that Add fills together: a map from name to
 * type, and a vector that holds the functions of a class at its type's index. A lookup by name
 * goes through the map to the type, and from there to the vector.
 */
#include "engine/ComponentRegistry.h"

#include <map>
#include <stdexcept>

namespace Pendra::Engine {
namespace {

struct Registered {
    std::map<std::string_view, const ComponentType*> byName;
    std::vector<RegisteredComponent> byType;
};

Registered& All() {
    static Registered all;
    return all;
}

}  // namespace

void ComponentRegistry::Add(const RegisteredComponent& component) {
    Registered& all = All();
    const auto [known, isNew] = all.byName.emplace(component.type->name, component.type);
    // emplace keeps an entry that is already there, so a class registered twice finds its own type
    // and passes, while a second class of that name is refused before byType changes.
    if (known->second != component.type) {
        throw std::logic_error("Two classes of components are called " + std::string(component.type->name));
    }
    const auto index = static_cast<std::size_t>(component.type->index);
    if (index >= all.byType.size()) {
        all.byType.resize(index + 1);
    }
    all.byType[index] = component;
}

const RegisteredComponent* ComponentRegistry::Find(std::string_view name) {
    const auto found = All().byName.find(name);
    return found == All().byName.end() ? nullptr : Find(*found->second);
}

const RegisteredComponent* ComponentRegistry::Find(const ComponentType& type) {
    const auto& byType = All().byType;
    const auto index = static_cast<std::size_t>(type.index);
    // Enlarging the vector can leave blanks: if index 5 is added first, 0 to 4 have a null type
    // and count as not found.
    return index < byType.size() && byType[index].type ? &byType[index] : nullptr;
}

std::vector<std::string_view> ComponentRegistry::Names() {
    std::vector<std::string_view> names;
    for (const auto& [name, type] : All().byName) {
        names.push_back(name);
    }
    return names;
}

}  // namespace Pendra::Engine
