/*
 * Checks in which order an Event calls its handlers and what happens when they change the event,
 * free it or throw while it is being raised. Handlers write a name and the value they got to a
 * shared log, and each test compares the log with the calls it expects. Handlers come as methods
 * of a Listener, as free functions, or as functions tied to an owner.
 */
#include "base/Event.h"

#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace Pendra {
namespace {

using testing::ElementsAre;

struct Log : std::vector<std::string> {
    void Write(const std::string& line) { push_back(line); }
};

// Deriving from Referable lets the event notice that the listener is gone. HearToo negates the
// value, so the log tells the two methods apart: "a1" from Hear, "a-1" from HearToo.
struct Listener : Referable {
    explicit Listener(std::function<void(int)> reaction) : reaction(std::move(reaction)) {}
    void Hear(int value) { reaction(value); }
    void HearToo(int value) { reaction(-value); }

    std::function<void(int)> reaction;
};

struct EventTest : testing::Test {
    // The function keeps a pointer to the fixture, so it must not be called after the test has
    // ended.
    std::function<void(int)> Writes(const std::string& name) {
        return [this, name](int value) { log.Write(name + std::to_string(value)); };
    }

    Event<int> event;
    Log log;
};

TEST_F(EventTest, CallsHandlersInTheOrderInWhichTheyWereAdded) {
    Listener a(Writes("a")), b(Writes("b"));
    event.Add(&a, &Listener::Hear);
    event.Add(Writes("free"));
    event.Add(&b, &Listener::Hear);
    event.Add(&a, &Listener::HearToo);
    event.Raise(1);
    EXPECT_THAT(log, ElementsAre("a1", "free1", "b1", "a-1"));
}

// Hear is added twice and removed once, so one call of it remains. Removing the handler of b,
// which was never added, changes nothing.
TEST_F(EventTest, RemovesExactlyTheHandlerThatIsNamed) {
    Listener a(Writes("a")), b(Writes("b"));
    event.Add(&a, &Listener::Hear);
    event.Add(&a, &Listener::Hear);
    event.Add(&a, &Listener::HearToo);
    const EventHandle free = event.Add(Writes("free"));
    event.Remove(&a, &Listener::Hear);
    event.Remove(&b, &Listener::Hear);
    event.Remove(free);
    event.Raise(1);
    EXPECT_THAT(log, ElementsAre("a1", "a-1"));
}

// The nested Raise(0) reaches "second" and the new "next" but not "first", which is already
// running for RaiseOnce. The outer call then goes on to "second" with 1 and leaves out "next",
// which alone is left for Raise(2).
TEST_F(EventTest, RaisedOnceKeepsOnlyHandlersAddedMeanwhile) {
    event.Add([&](int value) {
        log.Write("first" + std::to_string(value));
        event.Add(Writes("next"));
        event.Raise(0);
    });
    event.Add(Writes("second"));
    event.RaiseOnce(1);
    event.Raise(2);
    EXPECT_THAT(log, ElementsAre("first1", "second0", "next0", "second1", "next2"));
}

TEST_F(EventTest, DropsHandlersOfDestroyedOwners) {
    auto listener = std::make_unique<Listener>(Writes("a"));
    event.Add(listener.get(), &Listener::Hear);
    event.Add(listener.get(), Writes("owned"));
    listener.reset();
    // The event counts as empty before any raise has had a chance to drop the dead handlers.
    EXPECT_TRUE(event.Empty());
    event.Raise(1);
    EXPECT_THAT(log, ElementsAre());
}

// Handlers added during a raise wait for the next one, but removed ones are skipped at once. The
// inner Raise(2) therefore calls third and the 20 late ones, and the outer raise goes on with
// third alone.
TEST_F(EventTest, GoesThroughTheListAsItStoodWhenRaisingBegan) {
    Listener second(Writes("second")), third(Writes("third")), late(Writes("late"));
    Listener first([&](int value) {
        log.Write("first");
        event.Remove(&first, &Listener::Hear);
        event.Remove(&second, &Listener::Hear);
        for (int i = 0; i < 20; ++i) {  // the list outgrows its memory
            event.Add(&late, &Listener::Hear);
        }
        if (value == 1) {
            event.Raise(2);
        }
    });
    event.Add(&first, &Listener::Hear);
    event.Add(&second, &Listener::Hear);
    event.Add(&third, &Listener::Hear);

    event.Raise(1);
    EXPECT_EQ(log.front(), "first");
    EXPECT_EQ(log[1], "third2");
    EXPECT_EQ(log.back(), "third1");
    // One "first", one "third2", twenty "late2" and one "third1".
    EXPECT_EQ(log.size(), 1 + 1 + 20 + 1);
}

// The handler's captured text must outlive the event that stored it, since it is read after the
// reset. The text is long enough to need memory of its own, so that a handler freed too early is
// likely to show. The second handler must not be called any more.
TEST_F(EventTest, AHandlerMayFreeTheSender) {
    auto sender = std::make_unique<Event<std::string>>();
    sender->Add([&, text = std::string("a text too long to lie inside its string")](const std::string& argument) {
        sender.reset();
        log.Write(text + argument);
    });
    sender->Add([&](const std::string&) { log.Write("never"); });
    sender->Raise("!");
    EXPECT_THAT(log, ElementsAre("a text too long to lie inside its string!"));
}

// The list follows the order of adding, and its entries may be called in any order. An entry taken
// before Remove does nothing once its handler is removed, so the call with 3 leaves no line.
TEST_F(EventTest, ListsHandlersThatCanBeCalledAlone) {
    EXPECT_TRUE(event.Handlers().empty());
    Listener a(Writes("a"));
    event.Add(&a, &Listener::Hear);
    const EventHandle free = event.Add(Writes("free"));
    const auto handlers = event.Handlers();
    ASSERT_EQ(handlers.size(), 2);
    handlers[1](1);
    handlers[0](2);
    event.Remove(free);
    handlers[1](3);
    EXPECT_THAT(log, ElementsAre("free1", "a2"));
}

// The exception reaches the caller of Raise, and the event must not stay in a state of being
// raised: removing, adding and raising work as before.
TEST_F(EventTest, GoesOnAfterAHandlerThrew) {
    const EventHandle failing = event.Add([](int) { throw std::runtime_error("failed"); });
    EXPECT_THROW(event.Raise(1), std::runtime_error);
    event.Remove(failing);
    event.Add(Writes("a"));
    event.Raise(2);
    EXPECT_THAT(log, ElementsAre("a2"));
}

}  // namespace
}  // namespace Pendra
