/*
 * Checks the order of a state machine's events and its answer to a state it doesn't have.
 * Listeners write to heard when a state is entered or left, and the list is compared at the end.
 */
#include "core/StateMachine.h"

#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include "engine/TestScene.h"

namespace Pendra::Utilities {
namespace {

using testing::ElementsAre;

struct Aiming : StateMachine::State {};
struct Flying : StateMachine::State {};

TEST(StateMachine, LeavesOneStateBeforeItEntersTheNext) {
    Engine::TestScene scene;
    std::vector<std::string> heard;
    StateMachine::StateMachine::StatesByType states;
    states[typeid(Aiming)] = std::make_unique<Aiming>();
    states[typeid(Flying)] = std::make_unique<Flying>();
    states[typeid(Aiming)]->OnStateEnter.Add([&] { heard.push_back("aim"); });
    states[typeid(Aiming)]->OnStateExit.Add([&] { heard.push_back("stop aiming"); });
    states[typeid(Flying)]->OnStateEnter.Add([&] { heard.push_back("fly"); });
    // The machine takes over the map, so the states and their listeners are set up before.
    StateMachine::StateMachine machine(std::move(states));
    EXPECT_EQ(machine.CurrentState(), nullptr);

    machine.ChangeState(typeid(Aiming));
    // Changing to the current state does nothing: "aim" is heard once.
    machine.ChangeState(typeid(Aiming));
    machine.ChangeState(typeid(Flying));
    machine.ChangeState(nullptr);
    EXPECT_EQ(machine.CurrentState(), nullptr);
    machine.ChangeState(machine.GetState(typeid(Aiming)));
    EXPECT_THAT(heard, ElementsAre("aim", "stop aiming", "fly", "aim"));

    // No such state was handed over, so the machine stays in Aiming and logs an error.
    machine.ChangeState(typeid(StateMachine::EmptyState));
    EXPECT_EQ(machine.CurrentState(), machine.GetState(typeid(Aiming)));
    EXPECT_THAT(scene.TakeErrors(), ElementsAre("State:Pendra::Utilities::StateMachine::EmptyState doesn't exist!"));
}

}  // namespace
}  // namespace Pendra::Utilities
