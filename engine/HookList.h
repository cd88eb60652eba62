// The live components that one hook of the frame is called on; for the engine itself.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace Pendra::Engine {

class Component;

// Keeps them by execution order, and within one in the order in which they came. Each component remembers its place,
// so that it leaves at once however long the list is.
class HookList {
public:
    // What leaves during a run is not called any more; what comes waits for the next run.
    template <class Function>
    void ForEach(Function function) {
        for (auto& [order, group] : groups) {
            group.Close();
            group.count = group.components.size();
        }
        for (auto& [order, group] : groups) {
            for (std::size_t i = 0; i < group.count; ++i) {
                if (Component* component = group.components[i]) {
                    function(*component);
                }
            }
        }
    }

    explicit HookList(int number) : number(number) {}

    void Add(Component& component);
    void Remove(Component& component);

private:
    struct Group {
        explicit Group(int number) : number(number) {}
        void Close();  // the gaps

        int number;
        std::vector<Component*> components;  // null where one left
        std::size_t gaps = 0;
        std::size_t count = 0;  // those that the current run calls
    };

    int number;  // of the list, among the places that a component remembers
    std::map<int, Group> groups;
};

}  // namespace Pendra::Engine
