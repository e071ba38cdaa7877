/*
 * Checks in what order an event calls its listeners, that Fire returns true only when listeners
 * were called, and what happens when a listener fires or destroys the event that is calling it.
 */
#include "toolkit/controls/event.h"

#include <gmock/gmock.h>

#include <string>

namespace {

using ::testing::ElementsAre;

TEST(Event, ListenersAreCalledInTheirOrderAndNotAgainFromInside) {
    TRV_Event<int> event;
    EXPECT_FALSE(event.Fire(0));
    std::vector<std::string> calls;
    event.AddListener([&](int value) {
        calls.push_back("first " + std::to_string(value));
        // The event is enabled and has listeners, yet a Fire from inside a call returns false and
        // calls nobody.
        EXPECT_FALSE(event.Fire(value + 1));
    });
    event.AddListener([&](int value) { calls.push_back("second " + std::to_string(value)); });
    EXPECT_TRUE(event.Fire(5));
    EXPECT_THAT(calls, ElementsAre("first 5", "second 5"));

    event.SetEnabled(false);
    EXPECT_FALSE(event.Fire(6));
    event.SetEnabled(true);
    event.RemoveAllHandlers();
    EXPECT_FALSE(event.Fire(7));
    EXPECT_EQ(calls.size(), 2U);
}

TEST(Event, AListenerMayEndTheEventThatCallsIt) {
    auto event = std::make_unique<TRV_Event<int>>();
    int calls = 0;
    const std::string text(100, 'x');
    // The text is a copy held by the listener and is read after the reset, so the listener must
    // outlive the event. The second listener is skipped, which leaves 100 and not 101.
    event->AddListener([&, text](int) {
        event.reset();
        calls += static_cast<int>(text.size());
    });
    event->AddListener([&](int) { ++calls; });
    EXPECT_TRUE(event->Fire(1));
    EXPECT_EQ(calls, 100);
}

}  // namespace
