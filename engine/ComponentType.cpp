/*
 * Numbers the component types and works out the offsets that ComponentCast remembers for them.
 */
#include "engine/ComponentType.h"

#include "engine/Component.h"

namespace Pendra::Engine {

int NextComponentTypeIndex() {
    static int next = 0;
    return next++;
}

void ComponentCast::Learn(Component& component, std::size_t index) const {
    if (index >= offsets.size()) {
        offsets.resize(index + 1, unknown);
    }
    void* part = slow(component);
    // A failed cast is remembered too, as other, so the slow cast is not repeated for that type.
    offsets[index] = part ? static_cast<char*>(part) - reinterpret_cast<char*>(&component) : other;
}

}  // namespace Pendra::Engine
