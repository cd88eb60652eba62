/*
 * Enters and removes components in constant time within their group, leaving gaps that Close
 * removes before a run.
 */
#include "engine/HookList.h"

#include "engine/Component.h"

namespace Pendra::Engine {

void HookList::Add(Component& component) {
    // A group made during a run has a count of 0, so that run skips it.
    Group& group = groups.try_emplace(component.type->executionOrder, number).first->second;
    component.places[number] = static_cast<std::uint32_t>(group.components.size());
    group.components.push_back(&component);
}

void HookList::Remove(Component& component) {
    Group& group = groups.at(component.type->executionOrder);
    // Erasing would shift the places of others and upset a running loop.
    group.components[component.places[number]] = nullptr;
    ++group.gaps;
}

void HookList::Group::Close() {
    if (gaps > 0) {
        std::erase(components, nullptr);
        for (std::uint32_t place = 0; place < components.size(); ++place) {
            // Closing up moves components, so their remembered places are renewed.
            components[place]->places[number] = place;
        }
        gaps = 0;
    }
}

}  // namespace Pendra::Engine
