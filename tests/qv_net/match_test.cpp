#include <gtest/gtest.h>

#include "qv_net/bad_line.hpp"

namespace qv_net::test {
namespace {

// The network of a match without the match: the server takes every command at its tick, and sends some states and news.
struct Play {
    Connections world;
    RoomCode code = 0;
    Tick tick = 0;
    std::vector<std::map<Tick, Command>> stamped;  // by client
    std::size_t taken = 0, missed = 0, wrong = 0;
    std::vector<std::uint32_t> news;  // the number of the next, by client

    Play(int players, Line line, ServerSettings settings = {}) : world(good_line, settings) {
        for (int i = 0; i < players; ++i) world.add_client();
        world.run(second);
        world.clients[0]->ask(CreateRoom{.seats = static_cast<std::uint8_t>(players)}, world.now);
        world.run(second);
        code = world.clients[0]->room()->room;
        for (int i = 1; i < players; ++i)
            world.clients[static_cast<std::size_t>(i)]->ask(JoinRoom{code, {}}, world.now);
        world.run(second);
        world.net.line = line;
        world.run(5 * second);  // so that the pings can measure the line
        stamped.resize(static_cast<std::size_t>(players));
        news.resize(static_cast<std::size_t>(players));
        EXPECT_EQ(world.server.start_match(code, {.spec = {1}}, world.now), std::nullopt);
        world.net.bytes_up = world.net.bytes_down = 0;
    }

    void step_match() {
        const auto* match = &*world.server.room(code)->match;
        for (; tick < ticks_due(match->start_at, world.now, 108'000); ++tick) {
            for (const auto& [seat, place] : world.server.room(code)->places) {
                const auto command = world.server.take_input(code, seat, tick);
                const auto sent = stamped[seat].find(tick);
                if (command) {
                    ++taken;
                    wrong += sent == stamped[seat].end() || sent->second != *command;
                } else {
                    ++missed;
                }
                if (tick % 7 == 0) world.server.send_news(code, seat, Bytes(20, static_cast<std::uint8_t>(tick)));
                const std::vector<std::uint8_t> record(30, 1);
                const std::vector<ByteView> records(6, record);
                if (tick % 3 == 0)
                    world.server.send_state(code, seat, {.tick = tick, .own = record, .records = records});
            }
        }
    }

    void run(Time duration) {
        for (const Time end = world.now + duration; world.now < end;) {
            for (std::size_t i = 0; i < world.clients.size(); ++i) {
                auto& client = *world.clients[i];
                client.command = {.wish = {world.now / second % 2 ? 1.0f : 0.0f, 0},
                                  .look = {static_cast<float>(world.now % 1000) / 1000, 0, 1},
                                  .reload = world.now / 100'000 % 10 == 0};
            }
            world.step();
            step_match();
            for (std::size_t i = 0; i < world.clients.size(); ++i) {
                auto& client = *world.clients[i];
                if (client.match())
                    for (int k = client.stamped; k > 0; --k) {
                        const auto at = client.match()->stamped() - static_cast<Tick>(k);
                        stamped[i][at] = *client.match()->command(at);
                    }
                while (auto told = heard<News>(client.events)) EXPECT_EQ(told->number, news[i]++);
            }
            Time next = std::min(world.next(), end);
            if (const auto* room = world.server.room(code); room && room->match)
                next = std::min(next, tick_time(room->match->start_at, tick));
            world.now = std::max(next, world.now + 1);
        }
    }
};

TEST(NetMatch, CommandsArriveInTimeOverABadLine) {
    Play play(8, bad_line);
    play.run(60 * second);
    EXPECT_EQ(play.wrong, 0u);
    EXPECT_GT(play.taken, 8u * 55 * 60);
    EXPECT_LT(play.missed, play.taken / 500);  // of the first moments, mostly
    for (const auto told : play.news) EXPECT_GT(told, play.tick / 7 - 30);
    EXPECT_EQ(play.world.server.sessions(), 8u);
    for (const auto& client : play.world.clients) EXPECT_LE(client->match()->stamped(), play.tick + 12);
}

TEST(NetMatch, APressIsTakenOnce) {
    MatchStart start{.lead = 2};
    LinkClock clock;
    clock.sample(0, 1, 1);
    Timeline timeline({}, start, clock, 1);
    const Command press{.look = {1, 0, 0}, .fire = true, .use_ability = true};
    EXPECT_GT(timeline.stamp(press, clock, second / 10), 6);  // a slow frame
    EXPECT_EQ(*timeline.command(0), press);
    EXPECT_EQ(*timeline.command(1), (Command{.look = {1, 0, 0}, .fire = true}));
    EXPECT_EQ(timeline.stamp(press, clock, second / 10), 0);
}

TEST(NetMatch, AClockThatStoodStillIsNoticedAtOnce) {
    LinkClock clock;
    for (Time now = second; now < 20 * second; now += second) clock.sample(20'000, now, now);
    clock.sample(50'000, 18 * second, 20 * second);
    EXPECT_NEAR(static_cast<double>(clock.offset()), -2e6, 25'000);
}

TEST(NetMatch, ALongGapStillFits) {
    Timeline timeline({}, MatchStart{}, LinkClock{}, 1);
    for (Time now = 1; now < 8 * second; now += 16'000)
        timeline.stamp({.look = {static_cast<float>(now), 1, 2}, .jump = true}, LinkClock{}, now);
    const auto input = timeline.pack({}, LinkClock{}, 8 * second);
    ASSERT_EQ(input.runs.size(), 2u);
    EXPECT_EQ(input.runs[0].first, 0u);
    EXPECT_EQ(input.runs[1].first + input.runs[1].count, timeline.stamped());
    const auto bytes = write_message(1, input);
    ASSERT_TRUE(bytes);
    EXPECT_GT(bytes->size(), 1100u);
}

TEST(NetMatch, AWholeMatchArrivesInParts) {
    Play play(1, {.delay = 20'000, .jitter = 30'000, .lost = 300});
    play.run(6 * second);
    Bytes match(20'000);
    for (std::size_t i = 0; i < match.size(); ++i) match[i] = static_cast<std::uint8_t>(i * i >> 3);
    EXPECT_EQ(play.world.server.send_match(play.code, 0, 100, match), SendResult::sent);
    play.world.clients[0]->events.clear();
    std::vector<SavedState> got;
    for (int i = 0; i < 600; ++i) {
        play.world.run(5'000);
        while (auto state = heard<SavedState>(play.world.clients[0]->events)) got.push_back(*state);
    }
    ASSERT_EQ(got.size(), 1u);
    EXPECT_EQ(got[0].bytes, match);
    EXPECT_EQ(play.world.server.send_match(play.code, 0, 1, Bytes(73'601)), SendResult::too_long);
}

TEST(NetMatch, AStateIsSplitWhereItMustBe) {
    Play play(1, good_line);
    play.run(4 * second);
    auto& client = *play.world.clients[0];
    const auto parts_of = [&](std::size_t records, std::size_t size) {
        const Bytes record(size, 1);
        const std::vector<ByteView> all(records, record);
        client.events.clear();
        const auto sent = play.world.server.send_state(play.code, 0, {.tick = ++play.tick, .records = all});
        if (sent != SendResult::sent) return -1;
        play.world.run(50'000);
        int parts = 0;
        while (heard<Snapshot>(client.events)) ++parts;
        return parts;
    };
    EXPECT_EQ(parts_of(0, 1), 1);
    EXPECT_EQ(parts_of(65, 10), 2);
    EXPECT_EQ(parts_of(600, 63), -1);
    EXPECT_EQ(play.world.server.send_news(play.code, 0, Bytes(128)), SendResult::too_long);
}

TEST(NetMatch, AClientThatTakesNoNewsIsDropped) {
    Play play(1, good_line, {.event_capacity = 3});
    for (int i = 0; i < 3; ++i) play.world.server.send_news(play.code, 0, Bytes{1});
    EXPECT_EQ(play.world.server.send_news(play.code, 0, Bytes{1}), SendResult::overflow);
    EXPECT_EQ(play.world.server.sessions(), 0u);
    EXPECT_TRUE(play.world.server.room(play.code));  // the seat waits
}

}  // namespace
}  // namespace qv_net::test
