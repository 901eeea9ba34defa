/*
 * Checks named events: who is called, in which order, and what happens when listeners or the event
 * go away. Events are global and found by name without regard to case, so each test deletes its
 * own.
 */
#include "Quessa/Kernel/Events.h"

#include <gtest/gtest.h>

TEST(Events, CallEveryListenerInTheOrderTheyCame) {
    qkCreateEvent("Greeting");
    std::string heard;
    qkAddEventCallback("greeting", [&](const qkEvent& event) { heard += event.m_sText; });
    qkAddEventCallback("GREETING", [&](const qkEvent& event) {
        ASSERT_TRUE(event.Data<int>());
        // The data is given out only as the type it was raised with; another type gets null.
        EXPECT_FALSE(event.Data<float>());
        heard += std::to_string(*event.Data<int>());
        EXPECT_TRUE(qkIsRaisingEvent());
    });
    EXPECT_TRUE(qkGenerateEvent("greeting", "hello", 7));
    EXPECT_EQ(heard, "hello7");
    EXPECT_FALSE(qkIsRaisingEvent());
    // This removes the listeners but keeps the event.
    qkFlushEventQueue("Greeting");
    EXPECT_TRUE(qkGenerateEvent("greeting", "anybody?")) << "the event itself stays";
    EXPECT_EQ(heard, "hello7");
    qkDeleteEvent("greeting");
    EXPECT_FALSE(qkGenerateEvent("greeting"));
    EXPECT_FALSE(qkAddEventCallback("greeting", [](const qkEvent&) {}));
}

TEST(Events, LiveAsLongAsSomebodyWhoCreatedThem) {
    qkCreateEvent("shared");
    qkCreateEvent("shared");
    int calls = 0;
    qkAddEventCallback("shared", [&](const qkEvent&) { ++calls; });
    // Created twice, the event needs two deletions; the first leaves its listener in place.
    qkDeleteEvent("shared");
    EXPECT_TRUE(qkGenerateEvent("shared"));
    EXPECT_EQ(calls, 1);
    qkDeleteEvent("shared");
    EXPECT_FALSE(qkDeleteEvent("shared"));
}

TEST(Events, BearListenersThatLeaveWhileTheyAreCalled) {
    qkCreateEvent("farewell");
    std::string called;
    // Declared ahead because the first listener captures it by reference; its number is filled in
    // before the event is raised.
    qkEventListener third = 0;
    qkEventListener first = qkAddEventCallback("farewell", [&](const qkEvent&) {
        called += '1';
        qkRemoveEventClient(first);
        qkRemoveEventClient(third);
    });
    qkAddEventCallback("farewell", [&](const qkEvent&) {
        called += '2';
        // Deleting the event in mid-call stops the round, so the fourth is not reached.
        qkDeleteEvent("farewell");
    });
    third = qkAddEventCallback("farewell", [&](const qkEvent&) { called += '3'; });
    qkAddEventCallback("farewell", [&](const qkEvent&) { called += '4'; });
    qkGenerateEvent("farewell");
    EXPECT_EQ(called, "12");
    qkRemoveEventClient(third);
}
