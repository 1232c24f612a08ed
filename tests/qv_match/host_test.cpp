#include "qv_match/host.hpp"

#include <gtest/gtest.h>

#include "qv_match/journal.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/state/digest.hpp"

namespace qv_match {

namespace {

MatchSpec match_of(GameMode mode, std::vector<Seat> seats = {{}}) {
    MatchSpec spec{.seed = 11, .mode = mode, .seats = std::move(seats)};
    spec.fill(RuleSet::shared(), Pilot::Gunner);
    return spec;
}

Host host_of(MatchSpec spec) {
    auto host = Host::make(std::move(spec), RuleSet::shared());
    if (!host) throw std::runtime_error(host.error().text);
    return std::move(*host);
}

}  // namespace

TEST(Host, bots_play_a_match_to_its_end) {
    Host host = host_of(match_of(GameMode::BattleRoyale, {}));
    const sim::Results* results = nullptr;
    while (!results && host.sim.tick < 60 * 60 * 30) results = host.step();
    ASSERT_TRUE(results);
    EXPECT_EQ(results->rows.size(), host.sim.fighters.size());
    const Tick end = host.sim.tick;
    EXPECT_EQ(host.step(), results);
    EXPECT_EQ(host.sim.tick, end);
    EXPECT_TRUE(host.events.empty());
}

}  // namespace qv_match
