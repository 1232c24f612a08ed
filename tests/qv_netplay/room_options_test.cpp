#include "qv_netplay/room_options.hpp"

#include <algorithm>
#include <gtest/gtest.h>
#include <set>

#include "qv_base/hash.hpp"
#include "qv_match/host.hpp"
#include "qv_match/seating.hpp"
#include "qv_netplay/server_lines.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/event.hpp"

namespace qv_netplay {
namespace {

const RuleSet& rules() { return RuleSet::shared(); }

TEST(RoomOptions, TravelInAFewBytes) {
    EXPECT_EQ(RoomOptions{}.to_bytes(), (qv_base::Bytes{3, 4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 255}));
    const RoomOptions all{.seed = 258, .cube = 3, .mode = 0, .teams = 2, .pilot = Pilot::Hard};
    const auto bytes = all.to_bytes();
    EXPECT_EQ(bytes, (qv_base::Bytes{4, 5, 2, 1, 0, 0, 0, 0, 0, 0, 3, 0, 2}));
    EXPECT_EQ(RoomOptions::read(bytes, Pilot::Easy).to_bytes(), bytes);
    EXPECT_EQ(RoomOptions::read(std::span(bytes).first(12), Pilot::Easy).pilot, Pilot::Easy);
}

TEST(RoomOptions, WhatIsNotPlayedIsExplained) {
    const struct {
        RoomOptions options;
        std::string_view why;
        std::uint8_t summary;
    } cases[] = {
        {{}, "", 0x40},
        {{.cube = 4, .mode = 0, .teams = 2}, "", 0xE0},
        {{.mode = 99}, "тип игры № 99 серверу неизвестен; у сервера есть: br, dm", 0x7F},
        {{.mode = 1, .teams = 2}, "тип игры dm не играется командами по 2: только по 1", 0x61},
        {{.cube = 6}, "на Кубе 6×6×6 эта сборка ещё не играет", 0},
        {{.cube = 11}, "Куба с ребром 11 нет: ребро от 2 до 4", 0},
    };
    for (const auto& c : cases) {
        const auto game = resolve(c.options, {}, rules());
        EXPECT_EQ(game.has_value(), c.why.empty());
        const auto why = game ? "" : game.error();
        EXPECT_TRUE(why.starts_with(c.why)) << why;
        EXPECT_EQ(summary_of(c.options, {}), c.summary);
    }
}

TEST(RoomOptions, PlayersGetTheirRaceWhileItLasts) {
    const auto seed = 5;
    auto spec = room_match_spec(seed, {}, Pilot::Easy, {GameMode::Deathmatch}, rules());
    const auto count = spec.seats.size();
    EXPECT_TRUE(std::ranges::all_of(spec.seats, &qv_match::Seat::is_bot));

    std::vector<qv_net::RoomMember> members;
    for (std::uint8_t i = 0; i < 6; ++i) members.push_back({i, 3, "x"});
    members.push_back({200, 1, "too far"});
    spec = room_match_spec(seed, members, Pilot::Easy, {GameMode::Deathmatch}, rules());
    EXPECT_EQ(spec.seats.size(), count);
    const auto lucky =
        std::ranges::count_if(spec.seats, [](const auto& seat) { return seat.race == qv_match::Race{2}; });
    EXPECT_GT(lucky, 0);
    EXPECT_LT(lucky, 6);
    EXPECT_TRUE(qv_match::Host::make(spec, rules()));
}

// Whatever players choose, their battle begins, and everybody gets their race if possible.
TEST(RoomOptions, FullRoomsPlayTheRacesTheyAskFor) {
    std::uint64_t dice = 1;
    const auto below = [&](int end) { return static_cast<int>(qv_base::mix64(dice += qv_base::splitmix_step) % end); };
    for (const auto mode : qv_sim::config::modes_with(&qv_sim::config::GameTraits::multiplayer))
        for (int room = 0; room < 400; ++room) {
            const auto cube = static_cast<std::uint8_t>(2 + below(3));
            const auto teams = static_cast<std::uint8_t>(1 + below(qv_sim::config::traits_of(mode).largest_team));
            const int players = 1 + below(24), choices = 1 + below(13);  // few favourites, or all
            std::vector<qv_net::RoomMember> members;
            for (int i = 0; i < players; ++i)
                members.push_back({static_cast<std::uint8_t>(i), static_cast<std::uint8_t>(below(choices)), ""});
            const auto spec = room_match_spec(dice, members, Pilot::Easy, {mode, cube, teams}, rules());
            const auto fighters = qv_match::fighter_races(spec, rules());
            const auto seated = qv_match::seat_fighters(spec, qv_match::setup_of(spec, rules(), {}));
            ASSERT_TRUE(seated) << seated.error().text;

            std::set<int> homes;  // six races find room on six faces: those that were chosen first
            for (const auto& member : members)
                if (member.race > 0 && homes.size() < 6) homes.insert(member.race);
            for (int race = 1; race <= 12; ++race) {
                const auto there = std::ranges::count(fighters, qv_match::Race(race - 1));
                const auto wanted = std::ranges::count(members, race, &qv_net::RoomMember::race);
                const auto got = std::ranges::count_if(members, [&](const auto& member) {
                    return member.race == race && fighters[(*seated)[member.seat]] == qv_match::Race(race - 1);
                });
                EXPECT_EQ(got, std::min(wanted, there));
                EXPECT_TRUE(there > 0 || !homes.contains(race));
            }
        }
}

TEST(ServerLines, TellWhatHappened) {
    const auto peer = qv_net::ipv4(10, 0, 0, 1, 5000);
    const struct {
        ServerEvent event;
        std::string_view line;
    } cases[] = {
        {ClientLeft{peer, qv_net::ByeReason::timeout}, "ушёл 10.0.0.1:5000 (Timeout)"},
        {RoomCreated{7, false, "Bob"}, "комната 7 создана (закрытая, вход по коду), хозяин Bob"},
        {MatchStarted{7, "br", 3, 9, 1, 23, 4, {"Bob"}},
         "бой начат: комната 7, тип br, Куб 3×3×3, зерно 9, игроков 1, ботов 23, опережение на старте 4, игроки: Bob"},
        {MatchEnded{.room = 7, .seed = 9, .players = 1, .bots = 23, .ticks = 60, .winner = 3, .digest = 255},
         "бой окончен: комната 7, зерно 9, игроков 1, ботов 23, передано ботам 0, возвращено 0, тактов 60, итог: "
         "прерван, хеш 00000000000000ff"},
        {SeatBack{7, 2, peer, 300}, "комната 7: игрок места 2 вернулся (10.0.0.1:5000), снова ведёт его с такта 300"},
    };
    for (const auto& c : cases) EXPECT_EQ(line_of(c.event), c.line);
}

}  // namespace
}  // namespace qv_netplay
