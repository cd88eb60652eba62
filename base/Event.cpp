#include "base/Event.h"

#include <algorithm>

namespace Pendra {

EventHandle EventHandlers::Add(std::unique_ptr<Handler> handler) {
    if (handlers.size() == handlers.capacity()) {
        Sweep();  // owners that come and go do not pile up in an event that is seldom raised
    }
    handler->handle = EventHandle{++lastHandle};
    handlers.push_back(std::move(handler));
    return EventHandle{lastHandle};
}

void EventHandlers::Remove(EventHandle handle) {
    for (auto& handler : handlers) {
        if (handler->handle == handle) {
            handler->removed = true;
        }
    }
    Sweep();
}

void EventHandlers::Remove(const void* ownerObject, const void* method, const void* methodType) {
    const auto last = std::find_if(handlers.rbegin(), handlers.rend(), [&](const auto& handler) {
        return !handler->removed && handler->Is(ownerObject, method, methodType);
    });
    if (last != handlers.rend()) {
        (*last)->removed = true;
        Sweep();
    }
}

void EventHandlers::Clear() {
    for (auto& handler : handlers) {
        handler->removed = true;
    }
    Sweep();
}

bool EventHandlers::Empty() const {
    return std::all_of(handlers.begin(), handlers.end(), [](const auto& handler) { return Lapsed(*handler); });
}

// A handler that runs must not be freed under its feet, so nothing goes before the outermost raise has ended.
void EventHandlers::Sweep() {
    if (raisingDepth > 0 ||
        std::none_of(handlers.begin(), handlers.end(), [](const auto& handler) { return Lapsed(*handler); })) {
        return;
    }
    // Freeing a handler can lead back to this event, so what has lapsed is freed last, when the list is whole again.
    auto all = std::exchange(handlers, {});
    for (auto& handler : all) {
        if (!Lapsed(*handler)) {
            handlers.push_back(std::move(handler));
        }
    }
}

EventHandlers::Raising::~Raising() {
    --handlers->raisingDepth;
    handlers->Sweep();
}

EventHandlers::Handler* EventHandlers::Raising::Next() {
    while (next < count) {
        Handler* handler = handlers->handlers[next++].get();
        if (!Lapsed(*handler)) {
            return handler;
        }
    }
    return nullptr;
}

}  // namespace Pendra
