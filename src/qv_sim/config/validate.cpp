#include "qv_sim/config/validate.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/files.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/weapons.hpp"

namespace qv_sim::config {

namespace {

bool least_common_multiple_fits(Ticks a, Ticks b, Ticks c) {
    constexpr std::uint64_t most = std::numeric_limits<std::uint32_t>::max();
    if (a == 0 || b == 0 || c == 0) return false;
    auto of_two = std::lcm<std::uint64_t, std::uint64_t>(a, b);
    return of_two <= most && std::lcm<std::uint64_t, std::uint64_t>(of_two, c) <= most;
}

// The stamina that a tick of rest restores, in sixtieths of a point.
double rest_per_tick(float stamina_rest_gain) {
    double gain = qv_base::round_half_away(double(stamina_rest_gain) * stamina_per_point / ticks_per_second);
    return qv_base::saturate<std::uint32_t>(gain);
}

// Metres that the slowest bullet flies in a tick.
float slowest_bullet(const WeaponsConfig& weapons) {
    float slowest = std::numeric_limits<float>::infinity();
    for (const auto& [kind, firearm] : weapons.firearms)
        if (!firearm.beam_range) slowest = std::min(slowest, firearm.bullet_speed / ticks_per_second);
    return slowest;
}

bool check_human_ultimate(const Config& config, Rules& rules) {
    auto humans = config.races.races.find(Race::Humans);
    if (humans == config.races.races.end()) return true;
    float gap = humans->second.ultimate.gap;
    float slowest = slowest_bullet(config.weapons);
    return rules.holds(slowest >= gap, "races[Humans].ultimate.gap",
                       "a bullet turns {} m from the muzzle, further than the slowest flies in a tick, {} m "
                       "(bullet_speed in weapons.ron; R-ULT-05)",
                       gap, slowest);
}

bool check_layouts(const Config& config, Rules& rules) {
    for (std::size_t i = 0; i < biome_count; ++i)
        if (!check(config.templates[i], Biome(i), config.biomes.layout_variants, config.arena.room_flat_size,
                   rules.of(layout_files[i])))
            return false;
    return true;
}

}  // namespace

// Paths are searched on cells of half a metre, so a gate needs some width to spare.
constexpr float gate_clearance = 0.8f;

bool check_between_documents(const Config& config, Rules& rules) {
    const auto& [flow, arena, fighter, weapons, biomes, races, perception, templates, modes, guardian] = config;
    float width = 2 * fighter.capsule_radius;
    float highest_jump = fighter.jump_height / biomes.regolith.gravity_factor;
    return rules.of(fighter_file)
               .holds(arena.gate_width > width, "capsule_radius",
                      "a fighter {} m wide does not fit through a gate {} m wide in arena.ron (R-ARENA-03, R-FTR-04)",
                      width, arena.gate_width) &&
           rules.of(arena_file)
               .holds(arena.gate_width >= width + gate_clearance, "gate_width",
                      "a gate {} m wide leaves less than {} m beside a fighter {} m wide: no way through is found",
                      arena.gate_width, gate_clearance, width) &&
           rules.of(fighter_file)
               .holds(arena.wall_height > highest_jump, "jump_height",
                      "a jump reaching {} m (in the Regolith, gravity x{} from biomes.ron) clears the {} m seam wall "
                      "from arena.ron (R-ARENA-03, R-GRAV-02)",
                      highest_jump, biomes.regolith.gravity_factor, arena.wall_height) &&
           rules.of(weapons_file)
               .holds(weapons.loot.medkit_heal <= fighter.max_health, "loot.medkit_heal",
                      "heals {} HP, more than max_health = {} HP in fighter.ron (R-LOOT-03)", weapons.loot.medkit_heal,
                      fighter.max_health) &&
           rules.of(biomes_file)
               .regen_within_health("lagoon.water_regen", biomes.lagoon.water_regen, fighter.max_health,
                                    "R-RACE-05, max_health in fighter.ron") &&
           rules.holds(least_common_multiple_fits(fighter.regen.every, fighter.home_regen.every,
                                                  biomes.lagoon.water_regen.every),
                       "lagoon.water_regen.every",
                       "the times of regen, home_regen (fighter.ron) and lagoon.water_regen, {}, {} and {}, have a "
                       "least common multiple of more than u32",
                       fighter.regen.every, fighter.home_regen.every, biomes.lagoon.water_regen.every) &&
           rules.whole_sixtieths("server_room.charge_factor",
                                 double(biomes.server_room.charge_factor) * rest_per_tick(fighter.stamina_rest_gain),
                                 "R-RACE-07, stamina_rest_gain in fighter.ron") &&
           rules.holds(
               biomes.forge.forge_magazines <= weapons.max_magazines, "forge.forge_magazines",
               "{} magazines is above the ammunition limit of {} magazines in weapons.ron (R-RACE-06, R-WPN-04)",
               biomes.forge.forge_magazines, weapons.max_magazines) &&
           check_human_ultimate(config, rules.of(races_file)) &&
           rules.of(weapons_file)
               .holds(weapons.loot.min_spawn_distance <= arena.room_flat_size / 2, "loot.min_spawn_distance",
                      "{} m is more than half of a floor of {} m in arena.ron (R-LOOT-01)",
                      weapons.loot.min_spawn_distance, arena.room_flat_size) &&
           check_layouts(config, rules);
}

std::optional<ConfigError> validate(const Config& config) {
    Rules rules;
    check(config.flow, rules.of(match_file)) && check(config.arena, rules.of(arena_file)) &&
        check(config.fighter, rules.of(fighter_file)) && check(config.weapons, rules.of(weapons_file)) &&
        check(config.biomes, rules.of(biomes_file)) && check(config.races, rules.of(races_file)) &&
        check(config.perception, rules.of(perception_file)) && check(config.modes, rules.of(modes_file)) &&
        check(*config.modes.tutorial.course, config.arena, rules.of(tutorial_file)) &&
        check(config.guardian, rules.of(guardian_file)) && check_between_documents(config, rules);
    return std::move(rules.broken);
}

}  // namespace qv_sim::config
