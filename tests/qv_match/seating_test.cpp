#include "qv_match/seating.hpp"

#include <algorithm>
#include <gtest/gtest.h>

namespace qv_match {

using enum Race;

namespace {

const std::vector<Race> fighters{Humans, Humans, Humans, Robots, Robots, Geodes};
const std::vector<Race> offered{Humans, Robots, Geodes};

std::string refusal(std::vector<Seat> seats) {
    seats.resize(fighters.size());
    const auto seated = seat_fighters(7, seats, fighters, offered);
    return seated ? "seated" : seated.error().text;
}

}  // namespace

TEST(Seating, GivesThoseWhoAskWhatTheyAskForAndDrawsTheRest) {
    std::vector<Seat> seats(6);
    seats[1] = {.race = Robots, .team = 2};
    seats[2] = {.race = Humans, .team = 5};  // the last one there is
    seats[4] = {.race = Geodes};
    const auto seated = seat_fighters(7, seats, fighters, offered);
    ASSERT_TRUE(seated);
    EXPECT_EQ((*seated)[1], 4);
    EXPECT_EQ((*seated)[2], 2);
    EXPECT_EQ((*seated)[4], 5);
    auto all = *seated;
    std::ranges::sort(all);
    EXPECT_EQ(all, (std::vector<FighterId>{0, 1, 2, 3, 4, 5}));
    EXPECT_EQ(seat_fighters(7, seats, fighters, offered), seated);
    EXPECT_NE(seat_fighters(8, seats, fighters, offered), seated);
}

TEST(Seating, SaysWhoGetsNoFighter) {
    EXPECT_EQ(refusal({{.race = Humans, .team = 1}, {.race = Humans, .team = 1}}),
              "seat 1 asks for the fighter of seat 0");
    EXPECT_EQ(refusal({{.race = Geodes}, {.race = Geodes}}), "seat 1: no fighter of its race is left");
    EXPECT_EQ(refusal({{.race = Plants, .team = 1}, {.race = Plants}}), "seated");  // not available: chosen at random
    EXPECT_EQ(seat_fighters(7, std::vector<Seat>(2), fighters, offered).error().text, "2 seats for 6 fighters");
}

TEST(Seating, PairsPlayersInTheOrderOfTheirSeats) {
    const std::vector<Seat> seats{{}, {.kind = SeatKind::bot}, {.kind = SeatKind::remote}, {}};
    EXPECT_EQ(pair_players(seats, std::vector<FighterId>{5, 4, 3, 2}),
              (std::vector{std::pair<FighterId, FighterId>{5, 3}}));
}

}  // namespace qv_match
