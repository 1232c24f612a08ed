#include "qv_sim/config/races.hpp"

#include <algorithm>
#include <cmath>

#include "qv_base/invariant.hpp"
#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

const RaceConfig& RacesConfig::race(Race race) const {
    auto found = races.find(race);
    if (found == races.end()) qv_base::invariant_broken(fmt::format("the settings name no race {}", shown(race)));
    return found->second;
}

std::optional<qv_cube::Face> RacesConfig::home_face(Race race) const {
    auto found = races.find(race);
    if (found == races.end()) return std::nullopt;
    auto face = std::ranges::find(face_biomes, found->second.home_biome);
    if (face == face_biomes.end()) return std::nullopt;
    return qv_cube::Face(face - face_biomes.begin());
}

namespace {

bool check_homes(const RacesConfig& config, Rules& rules) {
    for (std::size_t i = 0; i < race_count; ++i)
        if (!rules.holds(config.races.contains(Race(i)), "races",
                         "{} is not named; every race has a home biome (R-BIOME-01)", Race(i)))
            return false;
    std::map<Biome, Race> home_to;
    for (const auto& [race, entry] : config.races) {
        auto [earlier, is_new] = home_to.try_emplace(entry.home_biome, race);
        if (!rules.holds(is_new, fmt::format("races[{}].home_biome", shown(race)),
                         "{} is already home to {}; each biome is home to exactly one race (R-BIOME-01)",
                         entry.home_biome, earlier->second))
            return false;
    }
    return true;
}

// What an ultimate doesn't use may be anything.
bool check(Race race, const RaceUltimate& ultimate, Rules& rules) {
    constexpr std::string_view code = "R-ULT-05";
    auto radius = [&] { return rules.positive("radius", ultimate.radius, code); };
    auto damage = [&] { return rules.above_zero("damage", ultimate.damage, code); };
    auto count = [&] { return rules.above_zero("count", ultimate.count, code); };
    auto period = [&] { return rules.longer_than_zero("period", ultimate.period, code); };
    auto slower = [&] { return rules.share("speed", ultimate.speed, code); };
    auto faster = [&] {
        return rules.positive("speed", ultimate.speed, code) &&
               rules.holds(ultimate.speed <= 10, "speed", "must not exceed 10, got {} ({})", ultimate.speed, code);
    };
    auto shot_factor = [&] {
        return rules.holds(ultimate.shot_factor >= 1 && ultimate.shot_factor <= 4, "shot_factor",
                           "must lie in [1, 4], got {} ({})", ultimate.shot_factor, code);
    };
    switch (race) {
        case Race::Humans: return rules.positive("gap", ultimate.gap, code);
        case Race::Reptilians: return rules.share("harm_share", ultimate.harm_share, code) && shot_factor();
        case Race::Robots: return radius() && damage() && period();
        case Race::Geodes: return slower();
        case Race::Mycelians:
            return count() && radius() && damage() && period() &&
                   rules.holds(ultimate.period_most >= ultimate.period, "period_most",
                               "must not be below period, got {} < {} ticks ({})", ultimate.period_most.count,
                               ultimate.period.count, code);
        case Race::Selenites: return radius() && damage() && slower();
        case Race::Plants: return radius() && damage() && period();
        case Race::Quantums:
            return radius() && damage() && rules.unit_interval("harm_share", ultimate.harm_share, code);
        case Race::Cybers:
            return count() && damage() && rules.above_zero("health", ultimate.health, code) && faster() &&
                   rules.positive("gap", ultimate.gap, code);
        case Race::Isotopes: return radius() && damage();
        case Race::Cult: return damage() && shot_factor() && rules.share("keep_share", ultimate.keep_share, code);
        case Race::Minotaurs:
            return faster() && damage() && rules.longer_than_zero("knees_time", ultimate.knees_time, code);
    }
    return true;
}

bool check(const RadiationProof& proof, Rules& rules) {
    return rules.holds(std::isfinite(proof.stamina_rest) && proof.stamina_rest >= 1, "stamina_rest",
                       "must be a finite number not below 1, got {} (R-RACE-13)", proof.stamina_rest) &&
           rules.unit_interval("stamina_outburst", proof.stamina_outburst, "R-RACE-13");
}

}  // namespace

bool check(const RacesConfig& config, Rules& rules) {
    if (!rules.holds(config.fighters_per_race >= 1 && config.fighters_per_race <= 4, "fighters_per_race",
                     "must be from 1 to 4, got {} (R-FTR-01)", config.fighters_per_race) ||
        !check_homes(config, rules))
        return false;
    for (const auto& [race, entry] : config.races) {
        if (!check(race, entry.ultimate, rules)) return rules.prefix_error("races[{}].ultimate.", race);
        if (entry.radiation_proof && !check(*entry.radiation_proof, rules))
            return rules.prefix_error("races[{}].radiation_proof.", race);
    }
    return true;
}

}  // namespace qv_sim::config
