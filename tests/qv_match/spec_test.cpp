#include "qv_match/spec.hpp"

#include <gtest/gtest.h>

#include "qv_match/rules.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_match {

using qv_base::Bytes;

namespace {

Bytes with(Bytes bytes, std::size_t at, std::uint8_t byte) {
    bytes[at] = byte;
    return bytes;
}

}  // namespace

TEST(MatchSpec, IsAFewBytesAndReadsBack) {
    const MatchSpec spec{.seed = 300,
                         .size = 4,
                         .team_size = 2,
                         .mode = GameMode::Deathmatch,
                         .seats = {{.race = Race::Geodes, .team = 2},
                                   {.kind = SeatKind::bot, .pilot = Pilot::Normal},
                                   {.kind = SeatKind::external}},
                         .fingerprint = 127};
    const Bytes bytes{'Q', 'V', 'M', 'S', 1, 0, 0xAC, 2, 0x12, 1, 3, 1, 3, 1, 2, 0, 0, 0, 2, 4, 0, 0, 3, 127};
    EXPECT_EQ(spec.to_bytes(), bytes);
    EXPECT_EQ(MatchSpec::from_bytes(bytes), spec);
}

TEST(MatchSpec, SaysWhatIsWrongWithBytes) {
    const Bytes good = MatchSpec{.seats = {{.race = Race::Humans, .kind = SeatKind::bot}}}.to_bytes();
    const struct {
        Bytes bytes;
        std::string_view text;
    } cases[] = {
        {{'Q', 'V', 'M', 'S', 1}, "not a match spec"},
        {with(good, 0, 'X'), "not a match spec"},
        {with(good, 4, 2), "match spec format 2, this build reads 1"},
        {with(good, 7, 9), "match spec does not decode: bad value"},         // a Cube of edge 11
        {with(good, 9, 200), "match spec does not decode: unexpected end"},  // 200 seats
        {with(good, 10, 2), "match spec does not decode: bad option"},
        {with(good, 11, 12), "match spec does not decode: bad value"},  // a thirteenth race
        {with(good, 13, 4), "match spec does not decode: bad value"},   // a fifth kind of seat
        {with(good, 14, 6), "match spec does not decode: bad value"},   // a seventh pilot
    };
    for (const auto& [bytes, text] : cases) {
        const auto read = MatchSpec::from_bytes(bytes);
        ASSERT_FALSE(read) << text;
        EXPECT_EQ(read.error().text, text);
    }
    for (std::size_t size = 6; size < good.size(); ++size)
        EXPECT_FALSE(MatchSpec::from_bytes(std::span(good).first(size))) << size;
}

TEST(MatchSpec, SeatsABotWhereverNobodyElseSits) {
    MatchSpec spec{.seats = {{.race = Race::Plants}}};
    spec.fill(RuleSet::shared(), Pilot::Hard);
    EXPECT_EQ(spec.seats.size(), 24u);
    EXPECT_EQ(spec.seats.front(), (Seat{.race = Race::Plants}));
    EXPECT_EQ(spec.seats.back(), (Seat{.kind = SeatKind::bot, .pilot = Pilot::Hard}));

    spec.mode = GameMode::Single;
    spec.fill(RuleSet::shared(), Pilot::Hard);
    EXPECT_EQ(spec.seats.size(), 1u);

    spec.mode = GameMode::Training;
    spec.fill(RuleSet::shared(), Pilot::Hard);
    EXPECT_EQ(spec.seats.size(), 21u);
    EXPECT_EQ(spec.seats.back().pilot, Pilot::Idle);
}

}  // namespace qv_match
