#include "qv_sim/config/biomes.hpp"

#include <cmath>

#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

namespace {

bool at_least_one(std::string_view field, float value, std::string_view code, Rules& rules) {
    return rules.holds(std::isfinite(value) && value >= 1, field, "must be a finite number of at least 1, got {} ({})",
                       value, code);
}

bool check(const TallGrass& forest, Rules& rules) {
    return rules.positive("forest.grass_sight_range", forest.grass_sight_range, "R-BIOME-05") &&
           rules.longer_than_zero("forest.conceal_time", forest.conceal_time, "R-BIOME-05") &&
           rules.positive("forest.calm_regen_factor", forest.calm_regen_factor, "R-BIOME-02");
}

bool check(const ShallowWater& lagoon, Rules& rules) {
    return rules.share("lagoon.speed_factor", lagoon.speed_factor, "GDD section 3") &&
           rules.positive("lagoon.dive_sight_range", lagoon.dive_sight_range, "R-RACE-05") &&
           rules.longer_than_zero("lagoon.dive_time", lagoon.dive_time, "R-RACE-05") &&
           rules.regen("lagoon.water_regen", lagoon.water_regen, "R-RACE-05");
}

bool check(const LavaCracks& forge, Rules& rules) {
    return rules.above_zero("forge.damage", forge.damage, "GDD section 3") &&
           rules.longer_than_zero("forge.heat_time", forge.heat_time, "R-RACE-06") &&
           rules.holds(forge.heat_factor >= 1 && forge.heat_factor <= 4, "forge.heat_factor",
                       "must lie in [1, 4], got {} (R-RACE-06)", forge.heat_factor) &&
           rules.longer_than_zero("forge.forge_interval", forge.forge_interval, "R-RACE-06") &&
           rules.above_zero("forge.forge_magazines", forge.forge_magazines, "R-RACE-06");
}

bool check(const Ricochet& canyon, Rules& rules) {
    return rules.holds(canyon.bounces <= 1, "crystal_canyon.bounces", "must be 0 or 1, got {} (R-BIOME-08)",
                       canyon.bounces) &&
           rules.share("crystal_canyon.damage_factor", canyon.damage_factor, "GDD section 3") &&
           rules.share("crystal_canyon.skin_factor", canyon.skin_factor, "R-RACE-02") &&
           rules.longer_than_zero("crystal_canyon.skin_cooldown", canyon.skin_cooldown, "R-RACE-02");
}

bool check(const Spores& mycelium, Rules& rules) {
    return rules.longer_than_zero("mycelium.hallucination_duration", mycelium.hallucination_duration,
                                  "GDD section 3") &&
           rules.holds(mycelium.mirages <= 8, "mycelium.mirages", "must be from 0 to 8, got {} (R-BIOME-09)",
                       mycelium.mirages) &&
           at_least_one("mycelium.bot_aim_error_factor", mycelium.bot_aim_error_factor, "GDD section 3", rules);
}

bool check(const LowGravity& regolith, Rules& rules) {
    return rules.share("regolith.gravity_factor", regolith.gravity_factor, "R-GRAV-02") &&
           rules.longer_than_zero("regolith.phase_cooldown", regolith.phase_cooldown, "R-RACE-04");
}

bool check(const LiveTracks& server_room, Rules& rules) {
    auto [from, to] = server_room.track_share;
    return rules.longer_than_zero("server_room.warning", server_room.warning, "R-BIOME-11") &&
           rules.longer_than_zero("server_room.live", server_room.live, "R-BIOME-11") &&
           rules.longer_than_zero("server_room.off", server_room.off, "R-BIOME-11") &&
           rules.above_zero("server_room.damage", server_room.damage, "R-BIOME-11") &&
           at_least_one("server_room.charge_factor", server_room.charge_factor, "R-RACE-07", rules) &&
           rules.holds(0 <= from && from <= to && to <= 1, "server_room.track_share",
                       "must be two shares 0 <= from <= to <= 1, got ({}, {}) (R-BIOME-11)", from, to);
}

bool check(const std::vector<RadiationRing>& rings, Rules& rules) {
    if (!rules.holds(!rings.empty(), "reactor.rings", "must name at least one ring (R-BIOME-12)")) return false;
    float inside = 0;
    for (std::size_t i = 0; i < rings.size(); ++i) {
        auto [range, damage] = rings[i];
        if (!rules.holds(std::isfinite(range) && range > inside, "range",
                         "must be finite and above the ring inside, {}, got {} (R-BIOME-12)", inside, range) ||
            !rules.above_zero("damage", damage, "R-BIOME-12"))
            return rules.prefix_error("reactor.rings[{}].", i);
        inside = range;
    }
    return true;
}

bool check(const RadiationSource& reactor, Rules& rules) {
    return check(reactor.rings, rules) &&
           rules.longer_than_zero("reactor.max_exposure", reactor.max_exposure, "R-BIOME-12") &&
           rules.above_zero("reactor.after_damage", reactor.after_damage, "R-BIOME-12") &&
           rules.longer_than_zero("reactor.geiger_delay", reactor.geiger_delay, "R-BIOME-12") &&
           rules.positive("reactor.charge_range", reactor.charge_range, "R-RACE-08") &&
           rules.longer_than_zero("reactor.shot_exposure", reactor.shot_exposure, "R-RACE-08");
}

bool check(const Thicket& garden, Rules& rules) {
    return rules.positive("garden.sting_range", garden.sting_range, "R-BIOME-14") &&
           rules.above_zero("garden.sting_damage", garden.sting_damage, "R-BIOME-14") &&
           rules.longer_than_zero("garden.sting_interval", garden.sting_interval, "R-BIOME-14") &&
           rules.longer_than_zero("garden.vine_interval", garden.vine_interval, "R-BIOME-14") &&
           rules.unit_interval("garden.vine_chances[0]", garden.vine_chances[0], "R-BIOME-14") &&
           rules.unit_interval("garden.vine_chances[1]", garden.vine_chances[1], "R-BIOME-14") &&
           rules.unit_interval("garden.vine_chances[2]", garden.vine_chances[2], "R-BIOME-14") &&
           rules.longer_than_zero("garden.vine_hold", garden.vine_hold, "R-BIOME-14") &&
           rules.above_zero("garden.vine_damage", garden.vine_damage, "R-BIOME-14");
}

bool check(const QuantumTiles& quantum_field, Rules& rules) {
    return rules.longer_than_zero("quantum_field.tile_cooldown", quantum_field.tile_cooldown, "R-BIOME-15") &&
           rules.longer_than_zero("quantum_field.ghost_time", quantum_field.ghost_time, "R-RACE-11") &&
           rules.positive("quantum_field.wormhole_reach", quantum_field.wormhole_reach, "R-RACE-11");
}

bool check(const Maze& labyrinth, Rules& rules) {
    auto sharp = [&](std::string_view field, float angle) {
        return rules.holds(angle > 0 && angle < 90, field, "must lie in (0, 90) degrees, got {} (R-RACE-12)", angle);
    };
    return rules.longer_than_zero("labyrinth.ram_run", labyrinth.ram_run, "R-RACE-12") &&
           rules.share("labyrinth.run_share", labyrinth.run_share, "R-RACE-12") &&
           sharp("labyrinth.run_turn", labyrinth.run_turn) && sharp("labyrinth.ram_cone", labyrinth.ram_cone) &&
           rules.positive("labyrinth.ram_reach", labyrinth.ram_reach, "R-RACE-12") &&
           rules.above_zero("labyrinth.ram_damage", labyrinth.ram_damage, "R-RACE-12") &&
           rules.longer_than_zero("labyrinth.knees_time", labyrinth.knees_time, "R-RACE-12") &&
           rules.positive("labyrinth.sense_range", labyrinth.sense_range, "R-RACE-12") &&
           rules.positive("labyrinth.fray_regen_factor", labyrinth.fray_regen_factor, "R-BIOME-02");
}

}  // namespace

bool check(const BiomesConfig& biomes, Rules& rules) {
    return rules.above_zero("layout_variants", biomes.layout_variants, "R-BIOME-04") && check(biomes.forest, rules) &&
           check(biomes.lagoon, rules) && check(biomes.forge, rules) && check(biomes.crystal_canyon, rules) &&
           check(biomes.mycelium, rules) && check(biomes.regolith, rules) && check(biomes.server_room, rules) &&
           check(biomes.reactor, rules) &&
           rules.positive("abode.sight_range", biomes.abode.sight_range, "R-BIOME-13") && check(biomes.garden, rules) &&
           check(biomes.quantum_field, rules) && check(biomes.labyrinth, rules);
}

}  // namespace qv_sim::config
