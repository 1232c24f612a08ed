#include "qv_sim/config/biomes.hpp"

#include "qv_sim/config/edited.hpp"

namespace qv_sim::config {
namespace {

TEST(Biomes, EveryRuleReportsItsError) {
    expect_errors(
        "biomes.ron",
        {
            {"layout_variants: 4", "layout_variants: 0", "`layout_variants`: must be above zero, got 0 (R-BIOME-04)"},
            {"conceal_time: 10.0", "conceal_time: 0", "`forest.conceal_time`: must be longer than zero (R-BIOME-05)"},
            {"calm_regen_factor: 1.5", "calm_regen_factor: inf",
             "`forest.calm_regen_factor`: must be a finite number above zero, got inf (R-BIOME-02)"},
            {"speed_factor: 0.66", "speed_factor: 1.5",
             "`lagoon.speed_factor`: must lie in (0, 1], got 1.5 (GDD section 3)"},
            {"hp: 2.5", "hp: 2.125",
             "`lagoon.water_regen.hp`: must be a whole number of hundredths of an HP above zero, got 2.125 "
             "(R-RACE-05)"},
            {"heat_factor: 1.25", "heat_factor: 4.5", "`forge.heat_factor`: must lie in [1, 4], got 4.5 (R-RACE-06)"},
            {"bounces: 1", "bounces: 2", "`crystal_canyon.bounces`: must be 0 or 1, got 2 (R-BIOME-08)"},
            {"skin_cooldown: 3.0", "skin_cooldown: 0",
             "`crystal_canyon.skin_cooldown`: must be longer than zero (R-RACE-02)"},
            {"mirages: 2", "mirages: 8", ""},
            {"mirages: 2", "mirages: 9", "`mycelium.mirages`: must be from 0 to 8, got 9 (R-BIOME-09)"},
            {"bot_aim_error_factor: 2.0", "bot_aim_error_factor: 0.5",
             "`mycelium.bot_aim_error_factor`: must be a finite number of at least 1, got 0.5 (GDD section 3)"},
            {"gravity_factor: 0.4", "gravity_factor: 0",
             "`regolith.gravity_factor`: must lie in (0, 1], got 0 (R-GRAV-02)"},
            {"phase_cooldown: 0.5", "phase_cooldown: 0",
             "`regolith.phase_cooldown`: must be longer than zero (R-RACE-04)"},
            {"charge_factor: 2.0", "charge_factor: 0.5",
             "`server_room.charge_factor`: must be a finite number of at least 1, got 0.5 (R-RACE-07)"},
            {"(0.1, 0.2)", "(0.2, 0.2)", ""},
            {"(0.1, 0.2)", "(0.3, 0.2)",
             "`server_room.track_share`: must be two shares 0 <= from <= to <= 1, got (0.3, 0.2) (R-BIOME-11)"},
            {"range: 7.0", "range: 4.0",
             "`reactor.rings[1].range`: must be finite and above the ring inside, 4, got 4 (R-BIOME-12)"},
            {"charge_range: 1.0", "charge_range: 0",
             "`reactor.charge_range`: must be a finite number above zero, got 0 (R-RACE-08)"},
            {"sight_range: 6.0", "sight_range: -1",
             "`abode.sight_range`: must be a finite number above zero, got -1 (R-BIOME-13)"},
            {"(0.5, 0.25, 0.12)", "(0.5, 0.25, 1.5)",
             "`garden.vine_chances[2]`: must lie in [0, 1], got 1.5 (R-BIOME-14)"},
            {"tile_cooldown: 5.0", "tile_cooldown: 0",
             "`quantum_field.tile_cooldown`: must be longer than zero (R-BIOME-15)"},
            {"ghost_time: 2.0", "ghost_time: 0", "`quantum_field.ghost_time`: must be longer than zero (R-RACE-11)"},
            {"run_turn: 45.0", "run_turn: 90", "`labyrinth.run_turn`: must lie in (0, 90) degrees, got 90 (R-RACE-12)"},
            {"run_turn: 45.0", "run_turn: 89.9", ""},
        });
}

TEST(Biomes, TheReactorHasARing) {
    constexpr std::string_view rings = R"([
            (range: 4.0, damage: 3),
            (range: 7.0, damage: 2),
            (range: 9.0, damage: 1),
        ])";
    expect_errors("biomes.ron", {{rings, "[(range: 4.0, damage: 3)]", ""},
                                 {rings, "[]", "`reactor.rings`: must name at least one ring (R-BIOME-12)"}});
}

}  // namespace
}  // namespace qv_sim::config
