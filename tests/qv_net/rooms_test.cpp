#include <gtest/gtest.h>

#include "qv_net/bad_line.hpp"

namespace qv_net::test {
namespace {

struct Lobby : testing::Test {
    Connections world{good_line};
    RoomCode code = 0;

    Client& newcomer() {
        auto& client = world.add_client();
        world.run(second / 2);
        return client;
    }
    // The answer to a request: a room error, or none.
    std::optional<RoomFault> ask(Client& client, RoomOp op) {
        client.events.clear();
        client.ask(std::move(op), world.now);
        world.run(second / 2);
        const auto error = heard<RoomError>(client.events);
        return error ? std::optional(error->fault) : std::nullopt;
    }
    Client& host(std::uint8_t seats, std::string name = "Bob", bool is_private = false) {
        auto& client = newcomer();
        EXPECT_EQ(ask(client, CreateRoom{seats, is_private, {std::move(name), {}}}), std::nullopt);
        code = client.room()->room;
        return client;
    }
    Client& guest(std::string name = "Bob") {
        auto& client = newcomer();
        EXPECT_EQ(ask(client, JoinRoom{code, {std::move(name), {}}}), std::nullopt);
        return client;
    }
    void start_match() { EXPECT_EQ(world.server.start_match(code, {.spec = {1}}, world.server_now()), std::nullopt); }
};

TEST_F(Lobby, GuestsFindAPlaceAndAName) {
    auto& bob = host(3);
    auto& second_bob = guest("bob  ");
    guest("   ");
    ASSERT_EQ(bob.room()->members.size(), 3u);
    EXPECT_EQ(bob.room()->members[1].name, "bob2");
    EXPECT_EQ(bob.room()->members[2].name, "");
    EXPECT_EQ(second_bob.room()->own, 1);
    EXPECT_EQ(ask(newcomer(), JoinRoom{code, {}}), RoomFault::full);

    EXPECT_EQ(ask(second_bob, LeaveRoom{}), std::nullopt);
    EXPECT_EQ(guest("Zoe").room()->own, 1);
    EXPECT_EQ(ask(second_bob, LeaveRoom{}), RoomFault::not_in_room);
}

TEST_F(Lobby, WhatIsNotAllowedIsRefused) {
    auto& owner = host(4);
    auto& guest = this->guest();
    EXPECT_EQ(ask(owner, CreateRoom{.seats = 2}), RoomFault::already_in_room);
    EXPECT_EQ(ask(guest, SetOptions{{1}}), RoomFault::not_owner);
    EXPECT_EQ(ask(guest, StartMatch{}), RoomFault::not_owner);
    world.server.set_room_summary(code, 0, false);
    EXPECT_EQ(ask(owner, StartMatch{}), RoomFault::bad_settings);
    EXPECT_EQ(ask(owner, SetOptions{{1}}), std::nullopt);
    EXPECT_EQ(ask(owner, StartMatch{}), std::nullopt);
    start_match();
    EXPECT_EQ(ask(owner, SetOptions{{2}}), RoomFault::in_match);
    EXPECT_EQ(ask(newcomer(), JoinRoom{code, {}}), RoomFault::in_match);
    auto& other = newcomer();
    EXPECT_EQ(ask(other, JoinRoom{1, {}}), RoomFault::not_found);
    EXPECT_EQ(ask(other, CreateRoom{.seats = 25}), RoomFault::bad_value);
    EXPECT_EQ(ask(other, ChooseRace{1}), RoomFault::not_in_room);
}

TEST_F(Lobby, TheNextInLineOwnsTheRoom) {
    auto& owner = host(4);
    auto& second = guest("Ann");
    guest("Cid");
    EXPECT_EQ(ask(owner, LeaveRoom{}), std::nullopt);
    EXPECT_EQ(second.room()->owner, 1);
    EXPECT_EQ(ask(second, SetOptions{{1}}), std::nullopt);
    for (auto& client : world.clients) client->close();
    world.run(qv_net::second);
    EXPECT_TRUE(world.server.rooms().empty());
}

TEST_F(Lobby, OpenRoomsAreListed) {
    host(4, "Open");
    host(4, "Hidden", true);
    host(1, "Full");
    auto& client = newcomer();
    client.list_rooms();
    world.run(second / 2);
    const auto list = heard<RoomList>(client.events);
    ASSERT_TRUE(list);
    ASSERT_EQ(list->rooms.size(), 1u);
    EXPECT_EQ(list->rooms[0].name, "Open");
}

// Nobody could prove that the seat is his, so it would only be in the way.
TEST_F(Lobby, WithoutAMatchNoSeatIsKept) {
    host(2);
    guest();
    world.net.lines[client_address(1)].lost = 1000;
    world.run(20 * second);
    EXPECT_EQ(guest("Ann").room()->own, 1);
}

TEST_F(Lobby, ALostPlayerComesBack) {
    auto& owner = host(3);
    auto& lost = guest("Ann");
    start_match();
    world.run(4 * second);
    ASSERT_TRUE(lost.match());
    lost.events.clear();

    world.net.lines[client_address(1)].lost = 1000;
    world.run(6 * second);
    const auto gone = heard<SeatGone>(world.server.events);
    ASSERT_TRUE(gone);
    EXPECT_EQ(gone->seat, 1);
    EXPECT_TRUE(heard<Reconnecting>(lost.events));
    EXPECT_EQ(world.server.send_news(code, 1, Bytes{1}), SendResult::gone);

    world.net.lines.clear();
    world.run(second);
    const auto back = heard<SeatReturned>(world.server.events);
    ASSERT_TRUE(back);
    EXPECT_TRUE(back->from_bot && back->in_match);
    EXPECT_EQ(heard<Resumed>(lost.events)->first_tick, back->tick);

    // The match ends while the host is disconnected. Until then the room waits for him, and afterwards his seat does.
    world.net.lines[client_address(0)].lost = 1000;
    world.run(6 * second);
    EXPECT_EQ(lost.room()->members.size(), 1u);
    EXPECT_EQ(lost.room()->owner, 0);
    world.server.end_match(code, {.finished = true, .winner = 1, .tick = 900, .digest = 5});
    world.run(second);
    EXPECT_TRUE(heard<MatchOver>(lost.events));
    EXPECT_EQ(heard<Outcome>(lost.events)->winner, 1);
    EXPECT_EQ(lost.room()->owner, 1);
    EXPECT_EQ(lost.room()->members.size(), 1u);
    world.net.lines.clear();
    world.run(second);
    EXPECT_TRUE(heard<Outcome>(owner.events));
    EXPECT_EQ(lost.room()->members.size(), 2u);
}

TEST_F(Lobby, PlayersKeepTimeWithAServerThatWasAsleep) {
    host(4);
    for (int i = 1; i < 4; ++i) guest();
    start_match();
    world.net.line.jitter = 40'000;
    world.run(20 * second);
    world.net.line.lost = 1000;
    world.run(second / 10);  // until everything on its way has arrived
    world.now += 30 * second;
    world.server_slept += 30 * second;
    world.run(second);
    world.net.line.lost = 0;
    world.run(3 * second);
    const auto due = ticks_due(world.server.room(code)->match->start_at, world.server_now(), qv_base::never);
    for (const auto& client : world.clients) EXPECT_NEAR(client->match()->stamped(), due, 12);
}

TEST_F(Lobby, AMatchKeepsTimeWithAServerThatWasAsleepBefore) {
    host(2);
    guest();
    world.now += 8 * second;
    world.server_slept += 8 * second;
    start_match();
    world.run(3 * second);
    const auto due = ticks_due(world.server.room(code)->match->start_at, world.server_now(), qv_base::never);
    for (const auto& client : world.clients) EXPECT_NEAR(client->match()->stamped(), due, 12);
}

TEST_F(Lobby, AFullServerIsAskedAgainForASeat) {
    world.server = Server({.max_sessions = 2, .max_sessions_per_ip = 1, .key = {{1, 1}}});
    host(2);
    auto& lost = guest();
    start_match();
    world.run(second);
    world.net.lines[client_address(1)].lost = 1000;
    world.run(6 * second);
    auto& another = newcomer();
    world.net.lines.clear();
    world.run(10 * second);
    another.close();
    world.run(second);
    EXPECT_TRUE(heard<Resumed>(lost.events));
    EXPECT_EQ(world.server.counters.refused_per_ip, 0u) << "asking used up the entries of his address";
}

// When a router restarts, all players behind it come back from other ports, while the server still has their old
// connections.
TEST_F(Lobby, ALanPartyComesBackWholeWhenItsRouterRestarts) {
    int restarts = 0;
    world.address_of = [&](int i) { return ipv4(10, 1, 1, 1, static_cast<std::uint16_t>(1000 * (restarts + 1) + i)); };
    const auto party = world.server.settings().max_sessions_per_ip;
    const auto connect_all = [&] {
        world.clients.clear();
        for (std::size_t i = 0; i < party; ++i) world.add_client();
        world.run(second);
        for (const auto& client : world.clients) EXPECT_EQ(client->phase(), Client::Phase::connected) << restarts;
    };
    connect_all();
    while (restarts < 2) {
        ++restarts;
        world.run(11 * second);  // until they notice
        connect_all();
    }

    EXPECT_EQ(ask(*world.clients[0], CreateRoom{.seats = static_cast<std::uint8_t>(party)}), std::nullopt);
    code = world.clients[0]->room()->room;
    for (std::size_t i = 1; i < party; ++i) EXPECT_EQ(ask(*world.clients[i], JoinRoom{code, {}}), std::nullopt);
    start_match();
    world.run(second);
    while (restarts < 4) {
        ++restarts;
        world.run(4 * second);
        for (const auto& client : world.clients) EXPECT_TRUE(heard<Resumed>(client->events)) << restarts;
    }
}

TEST_F(Lobby, ALateStartIsIgnored) {
    auto& owner = host(2);
    start_match();
    const Mail late = world.server.outgoing.back();
    world.run(second);
    world.server.end_match(code, {});
    world.run(second);
    owner.receive(world.now, server_address, late.bytes);
    EXPECT_FALSE(owner.match());

    start_match();
    world.run(second);
    const auto match = owner.match()->start().match;
    owner.receive(world.now, server_address, late.bytes);
    EXPECT_EQ(owner.match()->start().match, match);
}

TEST_F(Lobby, AMatchThatALateStartBeginsAgainEndsAgain) {
    auto& owner = host(2);
    start_match();
    const Mail late = world.server.outgoing.back();
    world.run(second);
    world.server.end_match(code, {});
    world.server.poll(world.now);
    const Mail outcome = world.server.outgoing.back();  // overtakes the state of the room
    for (const Mail& mail : {outcome, late}) owner.receive(world.now, server_address, mail.bytes);
    EXPECT_TRUE(heard<Outcome>(owner.events));
    EXPECT_TRUE(owner.match());
    world.run(2 * second);
    EXPECT_FALSE(owner.match());
    EXPECT_TRUE(heard<Outcome>(owner.events));
}

// Datagrams may overtake each other, but nobody can join a match before he has his seat.
TEST_F(Lobby, AReturningPlayerHearsOfHisSeatBeforeTheMatch) {
    host(2);
    auto& lost = guest("Ann");
    start_match();
    world.run(second);
    for (Tick tick = 1; tick <= 8; ++tick) {
        world.net.lines[client_address(1)] = {.lost = 1000};
        world.run(6 * second);
        lost.events.clear();
        world.net.lines[client_address(1)] = {.delay = 10'000, .jitter = 100'000};
        while (!heard<SeatReturned>(world.server.events)) world.run(1'000);
        world.server.send_match(code, 1, tick, Bytes{1});
        world.run(second);
        EXPECT_TRUE(heard<Resumed>(lost.events)) << tick;
        EXPECT_TRUE(heard<SavedState>(lost.events)) << tick;
    }
}

TEST_F(Lobby, NobodyTakesAnothersSeat) {
    host(3);
    guest("Ann");
    start_match();
    world.run(second);
    for (const std::uint64_t secret : {std::uint64_t{0}, std::uint64_t{1}}) {
        auto& thief = world.add_client();
        thief.return_to({.server = server_address, .room = code, .seat = 1, .secret = secret}, world.now);
        world.run(second);
        EXPECT_EQ(heard<RejoinFailed>(thief.events)->fault, RoomFault::not_found);
    }
    EXPECT_EQ(world.server.counters.returns_refused, 2u);
}

// The program was restarted, with what it had saved about its seat.
TEST_F(Lobby, AnotherConnectionTakesOverASeat) {
    host(3);
    auto& old = guest("Ann");
    start_match();
    world.run(second);
    const auto& start = old.match()->start();
    auto& anew = world.add_client();
    anew.return_to({server_address, start.room, start.seat, start.match, start.secret}, world.now);
    old.events.clear();
    world.run(second);
    EXPECT_EQ(heard<LinkClosed>(old.events)->reason, ByeReason::replaced);
    EXPECT_TRUE(heard<MatchStart>(anew.events));
    EXPECT_TRUE(heard<Resumed>(anew.events));
}

// Even if the news of the end overtakes that of his room.
TEST_F(Lobby, APlayerWhoReturnsForTheEndHearsOfHisRoomFirst) {
    host(2);
    Client* player = &guest("Ann");
    for (int i = 0; i < 20; ++i) {
        start_match();
        world.run(second);
        const auto start = player->match()->start();
        player = &world.add_client();
        world.net.lines[client_address(static_cast<int>(world.clients.size()) - 1)] = {.delay = 10'000,
                                                                                       .jitter = 100'000};
        player->return_to({server_address, start.room, start.seat, start.match, start.secret}, world.now);
        while (!heard<SeatReturned>(world.server.events)) world.run(1'000);
        world.server.end_match(code, {.finished = true});
        world.run(3 * second);
        const auto is_news = [](const ClientEvent& event) {
            return std::holds_alternative<RoomState>(event) || std::holds_alternative<Outcome>(event);
        };
        const auto first = std::ranges::find_if(player->events, is_news);
        ASSERT_NE(first, player->events.end());
        EXPECT_TRUE(std::holds_alternative<RoomState>(*first)) << i;
        EXPECT_TRUE(heard<Outcome>(player->events)) << i;
    }
}

TEST_F(Lobby, NobodyTriesTheCodesOfAllRooms) {
    world.server = Server({.max_sessions_per_ip = 1, .key = {{1, 1}}});
    host(4, "Hidden", true);
    auto& thief = newcomer();
    for (RoomCode guess = 1; guess <= 30; ++guess) thief.ask(JoinRoom{guess, {}}, world.now);
    thief.ask(JoinRoom{code, {}}, world.now);
    world.run(10 * second);
    const auto refused = std::ranges::count_if(
        thief.events, [](const ClientEvent& event) { return std::holds_alternative<RoomError>(event); });
    EXPECT_NEAR(static_cast<double>(refused), 13, 1);
    EXPECT_EQ(guest("Ann").room()->members.size(), 2u) << "another machine isn't slowed down";
    world.run(20 * second);
    EXPECT_EQ(thief.room()->room, code) << "patience is rewarded";
}

TEST_F(Lobby, RepeatedRequestsGetTheSameAnswer) {
    auto& owner = host(4);
    world.net.lines[client_address(0)].duplicated = 1000;
    EXPECT_EQ(ask(owner, LeaveRoom{}), std::nullopt);
    world.run(second);
    EXPECT_EQ(heard<RoomError>(owner.events), std::nullopt);
}

}  // namespace
}  // namespace qv_net::test
