// A small state machine whose states are found by their type and announce what happens to them.
#pragma once

#include <map>
#include <memory>
#include <typeindex>

#include "base/Event.h"

namespace Pendra::Utilities::StateMachine {

class State : public Referable {
public:
    virtual void Enter() { OnStateEnter.Raise(); }
    virtual void LogicUpdate() { OnStateUpdate.Raise(); }
    virtual void Exit() { OnStateExit.Raise(); }

    Event<> OnStateEnter, OnStateUpdate, OnStateExit;
};

// For states that need no behaviour beyond their events.
class EmptyState : public State {};

// Whoever owns the machine calls LogicUpdate of the current state in each frame.
class StateMachine {
public:
    using StatesByType = std::map<std::type_index, std::unique_ptr<State>>;

    explicit StateMachine(StatesByType states) : states(std::move(states)) {}
    virtual ~StateMachine() = default;

    State* CurrentState() const { return currentState.Get(); }  // null at first

    // Leaves the current state and enters the new one; null leaves the machine without a state. The current state
    // again changes nothing.
    virtual void ChangeState(State* newState);
    // A type that the machine does not know is logged and changes nothing.
    virtual void ChangeState(std::type_index type);
    // Null, and logged, for a type that it does not know.
    virtual State* GetState(std::type_index type);

protected:
    const StatesByType& States() const { return states; }

private:
    StatesByType states;
    Ref<State> currentState;
};

}  // namespace Pendra::Utilities::StateMachine
