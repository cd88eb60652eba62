/*
 * Switches between states and finds them by type; a change by type looks the state up and then
 * goes through the change by pointer.
 */
#include "core/StateMachine.h"

#include <cxxabi.h>

#include <cstdlib>
#include <string>

#include "engine/Log.h"

namespace Pendra::Utilities::StateMachine {
namespace {

std::string FullName(std::type_index type) {
    // The demangler allocates with malloc, so free has to release the text. It gives null on
    // failure, and then the raw type name is used.
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           std::free);
    return name ? name.get() : type.name();
}

}  // namespace

void StateMachine::ChangeState(State* newState) {
    if (currentState == newState) {
        return;
    }
    if (currentState) {
        currentState->Exit();
    }
    // Set between Exit and Enter, so code run by Enter already sees the new state.
    currentState = newState;
    if (currentState) {
        currentState->Enter();
    }
}

void StateMachine::ChangeState(std::type_index type) {
    if (State* state = GetState(type)) {
        ChangeState(state);
    }
}

State* StateMachine::GetState(std::type_index type) {
    const auto found = states.find(type);
    if (found == states.end()) {
        Engine::LogError("State:" + FullName(type) + " doesn't exist!");
        return nullptr;
    }
    return found->second.get();
}

}  // namespace Pendra::Utilities::StateMachine
