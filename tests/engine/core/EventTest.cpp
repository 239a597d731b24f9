#include "engine/core/Event.h"

#include <gtest/gtest.h>
#include <string>

using namespace engine;

TEST(Event, HandlersMayChangeTheListThatCallsThem) {
    std::string heard;
    auto event = std::make_unique<Event<int>>();
    EventToken last;
    event->Add([&](int n) {
        heard += "a" + std::to_string(n);
        event->Remove(last);
        event->Add([&](int) { heard += "new"; });
    });
    event->Add([&](int) { heard += "b"; });
    last = event->Add([&](int) { heard += "c"; });
    (*event)(1);
    EXPECT_EQ(heard, "a1b");
    (*event)(2);
    EXPECT_EQ(heard, "a1ba2bnew");
    event->Add([&](int) { event.reset(); });
    (*event)(3);
    EXPECT_EQ(event, nullptr);
}

// Removing a handler may destroy the screen that it kept alive, which then removes its other handlers.
TEST(Event, AHandlersEndMayRemoveOthers) {
    struct Screen {
        Event<>& event;
        EventToken token = event.Add([] {});
        ~Screen() { event.Remove(token); }
    };
    Event<> event;
    EventToken held = event.Add([screen = std::make_shared<Screen>(event)] {});
    event.Remove(held);
    EXPECT_TRUE(event.Empty());
    event.Add([screen = std::make_shared<Screen>(event)] {});
    event.Clear();
    EXPECT_TRUE(event.Empty());
}
