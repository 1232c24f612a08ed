#include "qv_match/rules.hpp"

#include <algorithm>
#include <gtest/gtest.h>

#include "qv_match/digest_forms.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_match {

namespace {

using qv_base::Bytes;
using qv_sim::config::Race;

template <class Change>
RuleSet changed(Change change) {
    auto config = qv_sim::config::embedded();
    auto bots = std::make_unique<qv_ai::profile::Profiles>(qv_ai::profile::embedded());
    change(config, *bots);
    RuleSet rules = RuleSet::of(share(std::move(config)), *bots);
    static std::vector<std::unique_ptr<qv_ai::profile::Profiles>> kept;
    kept.push_back(std::move(bots));
    return rules;
}

// Which matches a change affects: a letter for each kind.
template <class Change>
std::string reaches(Change change) {
    const RuleSet& before = RuleSet::shared();
    const RuleSet after = changed(change);
    const struct {
        char letter;
        GameMode mode;
        std::uint8_t size, team_size;
    } matches[] = {
        {'b', GameMode::BattleRoyale, 2, 1}, {'B', GameMode::BattleRoyale, 3, 1}, {'2', GameMode::BattleRoyale, 2, 2},
        {'d', GameMode::Deathmatch, 2, 1},   {'D', GameMode::Deathmatch, 3, 1},   {'t', GameMode::Tutorial, 2, 1},
        {'r', GameMode::Training, 2, 1},
    };
    std::string reached;
    for (const auto& [letter, mode, size, team_size] : matches)
        if (before.settings_fingerprint(mode, size, team_size) != after.settings_fingerprint(mode, size, team_size))
            reached += letter;
    return reached;
}

}  // namespace

TEST(RuleSet, AChangedNumberReachesTheMatchesThatKnowIt) {
    EXPECT_EQ(reaches([](auto&, auto&) {}), "");
    EXPECT_EQ(reaches([](auto& config, auto&) { ++config.flow.end_delay.count; }), "bB2dDtr");
    EXPECT_EQ(reaches([](auto& config, auto&) { config.races.races[Race::Isotopes].light_proof ^= true; }), "bB2dDtr");
    EXPECT_EQ(reaches([](auto& config, auto&) { ++config.modes.deathmatch.kills; }), "dD");
    EXPECT_EQ(reaches([](auto& config, auto&) { ++config.modes.battle_royale.fallen.reserve; }), "2");
    EXPECT_EQ(reaches([](auto& config, auto&) { ++config.modes.tutorial.shot_damage; }), "t");
    EXPECT_EQ(reaches([](auto& config, auto&) { ++config.guardian.health; }), "BDr");
    EXPECT_EQ(reaches([](auto& config, auto&) { ++config.weapons.loot.larger_cubes[3].room_grenades; }), "BD");
    EXPECT_EQ(reaches([](auto& config, auto&) { config.modes.deathmatch.name = "Everybody"; }), "");

    EXPECT_EQ(reaches([](auto&, auto& bots) { ++bots.base.memory; }), "bB2dDtr");
    EXPECT_EQ(reaches([](auto&, auto& bots) { bots.modes["dm"].hard.reaction += 1; }), "dD");
    EXPECT_EQ(reaches([](auto&, auto& bots) { bots.sizes[3]["br"].hard.reaction += 1; }), "B");
}

TEST(RuleSet, OffFaceRulesHaveAFixedForm) {
    auto config = qv_sim::config::embedded();
    Bytes bytes;
    write_off_face_rules(bytes, config);
    const Bytes homes{6, 6, 6, 7, 7, 8, 8, 9, 9, 10, 10, 11, 11};
    EXPECT_TRUE(std::ranges::equal(std::span(bytes).first(13), homes));
    EXPECT_EQ(bytes[13], 6);  // ultimates; none of these races has a trait

    config.races.races[Race::Cult].race_trait = qv_sim::config::RaceTrait::WallPhase;
    Bytes with_trait;
    write_off_face_rules(with_trait, config);
    EXPECT_TRUE(std::ranges::equal(std::span(with_trait).subspan(13, 3), Bytes{1, 10, 5}));
}

TEST(RuleSet, SharedRulesBeginWithTheCourseOfAMatch) {
    Bytes bytes;
    write_shared_rules(bytes, *qv_sim::config::shared());
    // 5 s, the scrambles of 5 and 6 moves, 30 s.
    const Bytes start{0, 0, 0, 0, 0, 0, 0x14, 0x40, 2, 5, 6, 0, 0, 0, 0, 0, 0, 0x3E, 0x40};
    EXPECT_TRUE(std::ranges::equal(std::span(bytes).first(start.size()), start));
}

TEST(Genesis, TakesThreeSeconds) { EXPECT_EQ(genesis_seconds(), 3); }

}  // namespace qv_match
