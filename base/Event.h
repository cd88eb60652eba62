// Events: an object announces what happened, and whoever added a handler hears of it.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/Ref.h"

namespace Pendra {

// Names one added handler, for Remove.
enum class EventHandle : std::uint64_t { None = 0 };

// The part of an event that does not depend on its arguments.
class EventHandlers {
public:
    struct Handler {
        virtual ~Handler() = default;
        virtual bool Is(const void* /*ownerObject*/, const void* /*method*/, const void* /*methodType*/) const {
            return false;
        }

        EventHandle handle{};
        Ref<const Referable> owner;
        bool hasOwner = false;
        bool removed = false;
    };

    EventHandle Add(std::unique_ptr<Handler> handler);
    void Remove(EventHandle handle);
    void Remove(const void* ownerObject, const void* method, const void* methodType);
    void Clear();
    bool Empty() const;

    // Holds the handlers still while an event calls them: what is added or removed meanwhile changes no position.
    class Raising {
    public:
        explicit Raising(const std::shared_ptr<EventHandlers>& handlers)
            : handlers(handlers), count(handlers->handlers.size()) {
            ++handlers->raisingDepth;
        }
        ~Raising();
        Raising(const Raising&) = delete;

        // The next handler to call, or null after the last.
        Handler* Next();

    private:
        std::shared_ptr<EventHandlers> handlers;
        std::size_t count;
        std::size_t next = 0;
    };

private:
    static bool Lapsed(const Handler& handler) { return handler.removed || (handler.hasOwner && !handler.owner); }
    void Sweep();

    std::vector<std::unique_ptr<Handler>> handlers;
    std::uint64_t lastHandle = 0;
    int raisingDepth = 0;
};

// Calls its handlers in the order in which they were added, on the list as it stood when raising began: one added
// meanwhile waits for the next time, one removed meanwhile is not called any more. A handler whose owner is destroyed
// is dropped. A handler may destroy the sender; when that frees the event itself, the remaining handlers are not
// called.
template <class... Args>
class Event {
public:
    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;
    ~Event() { Clear(); }

    // The handler is a member function of the owner or anything else that can be called with the event's arguments.
    // It is dropped when the owner is destroyed. Added twice, it is called twice.
    template <std::derived_from<Referable> Owner, class Function>
    EventHandle Add(Owner* owner, Function handler) {
        std::unique_ptr<Handler> added;
        if constexpr (std::is_member_function_pointer_v<Function>) {
            added = std::make_unique<MethodHandler<Owner, Function>>(owner, handler);
        } else {
            added = std::make_unique<FunctionHandler<Function>>(std::move(handler));
        }
        added->owner = owner;
        added->hasOwner = true;
        return OwnHandlers().Add(std::move(added));
    }

    // For a handler without an owner: whoever adds it removes it before what it refers to is gone.
    template <std::invocable<const Args&...> Function>
    EventHandle Add(Function handler) {
        return OwnHandlers().Add(std::make_unique<FunctionHandler<Function>>(std::move(handler)));
    }

    // Removes the member function once, the last added first. What was never added is no error.
    template <std::derived_from<Referable> Owner, class Method>
        requires std::is_member_function_pointer_v<Method>
    void Remove(Owner* owner, Method method) {
        if (handlers) {
            handlers->Remove(owner, &method, &methodType<Owner, Method>);
        }
    }
    void Remove(EventHandle handle) {
        if (handlers) {
            handlers->Remove(handle);
        }
    }
    void Clear() {
        if (handlers) {
            handlers->Clear();
        }
    }

    bool Empty() const { return !handlers || handlers->Empty(); }

    // The list as it stands now, each handler to be called alone. One that is removed later does nothing any more.
    std::vector<std::function<void(Args...)>> Handlers() const {
        std::vector<std::function<void(Args...)>> list;
        if (handlers) {
            EventHandlers::Raising all(handlers);
            while (const EventHandlers::Handler* handler = all.Next()) {
                list.push_back([handlers = handlers, handle = handler->handle](Args... args) {
                    EventHandlers::Raising raising(handlers);
                    while (auto* handler = static_cast<Handler*>(raising.Next())) {
                        if (handler->handle == handle) {
                            handler->Call(args...);
                        }
                    }
                });
            }
        }
        return list;
    }

    void Raise(Args... args) const {
        if (handlers) {
            EventHandlers::Raising raising(handlers);
            while (auto* handler = static_cast<Handler*>(raising.Next())) {
                handler->Call(args...);
            }
        }
    }

    // For handlers that wait for something to happen once: each is dropped before it is called.
    void RaiseOnce(Args... args) const {
        if (handlers) {
            EventHandlers::Raising raising(handlers);
            while (auto* handler = static_cast<Handler*>(raising.Next())) {
                handler->removed = true;
                handler->Call(args...);
            }
        }
    }

private:
    struct Handler : EventHandlers::Handler {
        virtual void Call(const Args&... args) = 0;
    };

    template <class Owner, class Method>
    static constexpr char methodType = 0;  // its address tells the types apart

    template <class Owner, class Method>
    struct MethodHandler : Handler {
        MethodHandler(Owner* object, Method method) : object(object), method(method) {}
        void Call(const Args&... args) override { (object->*method)(args...); }
        bool Is(const void* ownerObject, const void* otherMethod, const void* type) const override {
            return ownerObject == object && type == &methodType<Owner, Method> &&
                   *static_cast<const Method*>(otherMethod) == method;
        }

        Owner* object;
        Method method;
    };

    template <class Function>
    struct FunctionHandler : Handler {
        explicit FunctionHandler(Function function) : function(std::move(function)) {}
        void Call(const Args&... args) override { function(args...); }

        Function function;
    };

    EventHandlers& OwnHandlers() {
        if (!handlers) {
            handlers = std::make_shared<EventHandlers>();
        }
        return *handlers;
    }

    std::shared_ptr<EventHandlers> handlers;  // none before the first handler; a raise under way keeps them too
};

}  // namespace Pendra
