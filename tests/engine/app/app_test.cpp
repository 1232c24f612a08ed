#include "engine/app/app.hpp"

#include <gtest/gtest.h>

namespace engine::app {
namespace {

struct Log {
    std::string text;
};
struct Thing {};

void say(const ecs::View& view, const char* what) { view.write<Log>()->edit().text += what; }
void named_system(const ecs::View&) {}

TEST(Frame, RunsItsPhasesInOrderAndStartsUpOnce) {
    App app;
    app.world.insert(Log{});
    app.add(Phase::last, "end", [](const ecs::View& view) { say(view, "last\n"); });
    app.add(Phase::update, "one", [](const ecs::View& view) {
        say(view, "update ");
        view.spawn(Thing{});
    });
    app.add(Phase::update, "two", [](const ecs::View& view) { say(view, view.count<Thing>() > 0 ? "sees " : "- "); });
    app.add(Phase::startup, "start", [](const ecs::View& view) { say(view, "start "); });
    app.add<named_system>(Phase::render);
    app.frame();
    app.frame();
    EXPECT_EQ(app.world.get<Log>()->text, "start update sees last\nupdate sees last\n");
    EXPECT_NE(app.order().find("Update / update\n    one\n    two\nPostUpdate"), std::string::npos) << app.order();
    EXPECT_NE(app.order().find("Render / render\n    named_system\n"), std::string::npos) << app.order();
}

TEST(Frame, FixedUpdatesFollowTheClock) {
    using namespace std::chrono_literals;
    App app;
    app.world.insert(Log{});
    app.world.need<Clock>().step = 10ms;
    app.add(Phase::fixed_loop, "loop", [](const ecs::View& view) { say(view, "|"); });
    app.add(Phase::fixed_update, "tick", [](const ecs::View& view) { say(view, "t"); });
    for (auto delta : {0ms, 9ms, 1ms, 35ms, 5ms}) {
        app.world.need<Clock>().next_delta = delta;
        app.frame();
    }
    EXPECT_EQ(app.world.get<Log>()->text, "|||t|ttt|t");
    EXPECT_EQ(app.world.get<Clock>()->elapsed, 50ms);
    EXPECT_EQ(app.world.get<Clock>()->overstep(), 0);
}

TEST(Frame, APauseIsMeasuredInFullButNotCaughtUp) {
    using namespace std::chrono_literals;
    Clock clock;
    app::advance(clock, 3s);
    EXPECT_EQ(clock.passed, 3s);
    EXPECT_EQ(clock.delta, clock.longest_delta);
}

TEST(Frame, TheFirstExitCounts) {
    App app;
    app.add(Phase::update, "end", [](const ecs::View& view) {
        ask_to_exit(view, 3);
        ask_to_exit(view, 0);
    });
    EXPECT_EQ(app.run(), 3);
}

}  // namespace
}  // namespace engine::app
