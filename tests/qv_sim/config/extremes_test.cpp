#include <gtest/gtest.h>
#include <vector>

#include "qv_base/log.hpp"
#include "qv_sim/config/odd_documents.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/state/random_play.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_sim::config {
namespace {

// What the checks accept may be odd, but it must not stop a match.
struct Extremes : testing::Test {
    void SetUp() override { qv_base::set_log_level("qv_sim::worldgen", qv_base::LogLevel::off); }
    void TearDown() override { qv_base::set_log_level("qv_sim::worldgen", qv_base::LogLevel::info); }
};

TEST_F(Extremes, AGoodConfigurationCanBeBuilt) {
    struct Case {
        std::string_view name;
        void (*change)(Documents&);
    };
    const Case cases[] = {
        {"the largest floor", [](Documents& it) { it.arena.room_flat_size = 100; }},
        {"sharp edges", [](Documents& it) { it.arena.edge_radius = 1e-30f; }},
        {"a body like a needle", [](Documents& it) { it.fighter.capsule_radius = 1e-30f; }},
        {"a body that fills the gate",
         [](Documents& it) {
             it.fighter.capsule_radius = 2.05f;
             it.fighter.capsule_height = it.fighter.crouch_height = 4.2f;
         }},
        {"items as far as they may be", [](Documents& it) { it.weapons.loot.min_spawn_distance = 10; }},
        {"a row of dust",
         [](Documents& it) {
             it.templates[0].variants[0].pieces = {
                 Row{.item = {PropKind::Wall, ItemBox{{1e-7f, 1e-7f}, {0.3f, 0.3f}, {2, 2}}},
                     .from = {2, 10},
                     .to = {14, 10}}};
         }},
    };
    for (const auto& [name, change] : cases) {
        SCOPED_TRACE(name);
        Documents config = embedded();
        change(config);
        auto fault = validate(config);
        ASSERT_FALSE(fault) << to_text(*fault);
        EXPECT_EQ(worldgen::generate_rooms(2, config, std::vector(24, Biome::Forest), 1).size(), 24u);
        EXPECT_TRUE(worldgen::furnish_room(2, config, 0, Biome::Forest, {}).grid);
    }
}

TEST_F(Extremes, EveryUltimateBegins) {
    struct Case {
        std::string_view name;
        void (*change)(Documents&);
    };
    const Case cases[] = {
        {"a body like a needle", [](Documents& it) { it.fighter.capsule_radius = 1e-30f; }},
        {"more helpers than a match can number",
         [](Documents& it) {
             for (auto& [race, entry] : it.races.races) entry.ultimate.count = 255;
         }},
    };
    for (const auto& [name, change] : cases) {
        SCOPED_TRACE(name);
        Documents documents = embedded();
        change(documents);
        ASSERT_FALSE(validate(documents));
        auto sim = *sim::Sim::with_teams({.config = share(documents), .seed = 1, .mode = GameMode::Deathmatch});
        for (auto& fighter : sim.fighters) {
            fighter.ultimate.charge = game::full_bar(sim);
            EXPECT_TRUE(game::start_ultimate(sim, fighter.number));
        }
        EXPECT_GE(sim.laid->helpers.size(), 3u);
        state::play(sim, 20);
    }
}

// bench_qv_match_odd_rules tries many more.
TEST_F(Extremes, OddNumbersStopNoMatch) {
    constexpr GameMode modes[] = {GameMode::BattleRoyale, GameMode::Deathmatch, GameMode::Training};
    for (std::uint64_t seed = 0; seed < 12; ++seed) {
        std::size_t choices = 0;
        trials::Trial trial(seed, std::nullopt, choices);
        trial.quiet = true;
        const auto config = share(odd_documents(trial));
        const std::uint8_t size = seed % 3 == 0 ? 3 : 2;  // with guardians and without
        auto sim = *sim::Sim::with_teams({.config = config, .seed = seed, .size = size, .mode = modes[seed % 3]});
        ASSERT_NO_THROW(state::play(sim, 200)) << seed;
        for (const auto& fighter : sim.fighters) EXPECT_TRUE(qv_base::is_finite(fighter.motion.position)) << seed;
    }
}

}  // namespace
}  // namespace qv_sim::config
