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

// The rules of the numbers that an ultimate uses; what its race doesn't use may be anything.
struct UltimateRules {
    Race race;
    const RaceUltimate& ultimate;
    Rules& rules;

    std::string field(std::string_view name) const { return fmt::format("races[{}].ultimate.{}", shown(race), name); }
    bool positive(std::string_view name, float value) const { return rules.positive(field(name), value, "R-ULT-05"); }
    bool share(std::string_view name, float value) const { return rules.share(field(name), value, "R-ULT-05"); }
    bool above_zero(std::string_view name, std::uint32_t value) const {
        return rules.above_zero(field(name), value, "R-ULT-05");
    }
    bool longer_than_zero(std::string_view name, Ticks time) const {
        return rules.longer_than_zero(field(name), time, "R-ULT-05");
    }
    bool radius() const { return positive("radius", ultimate.radius); }
    bool damage() const { return above_zero("damage", ultimate.damage); }
    bool count() const { return above_zero("count", ultimate.count); }
    bool period() const { return longer_than_zero("period", ultimate.period); }
    bool shot_factor() const {
        return rules.holds(ultimate.shot_factor >= 1 && ultimate.shot_factor <= 4, field("shot_factor"),
                           "must lie in [1, 4], got {} (R-ULT-05)", ultimate.shot_factor);
    }
    bool period_most() const {
        return rules.holds(ultimate.period_most >= ultimate.period, field("period_most"),
                           "must not be below period, got {} < {} ticks (R-ULT-05)", ultimate.period_most.count,
                           ultimate.period.count);
    }

    bool hold() const {
        switch (race) {
            case Race::Humans:
                return positive("gap", ultimate.gap);
            case Race::Reptilians:
                return share("harm_share", ultimate.harm_share) && shot_factor();
            case Race::Robots:
                return radius() && damage() && period();
            case Race::Geodes:
                return share("speed", ultimate.speed);
            case Race::Mycelians:
                return count() && radius() && damage() && period() && period_most();
            case Race::Selenites:
                return radius() && damage() && share("speed", ultimate.speed);
            case Race::Plants:
                return radius() && damage() && period();
            case Race::Quantums:
                return radius() && damage() &&
                       rules.unit_interval(field("harm_share"), ultimate.harm_share, "R-ULT-05");
            case Race::Cybers:
                return count() && damage() && above_zero("health", ultimate.health) &&
                       positive("speed", ultimate.speed) && positive("gap", ultimate.gap);
            case Race::Isotopes:
                return radius() && damage();
            case Race::Cult:
                return damage() && shot_factor() && share("keep_share", ultimate.keep_share);
            case Race::Minotaurs:
                return positive("speed", ultimate.speed) && damage() &&
                       longer_than_zero("knees_time", ultimate.knees_time);
        }
        return true;
    }
};

bool check(Race race, const RadiationProof& proof, Rules& rules) {
    auto section = fmt::format("races[{}].radiation_proof", shown(race));
    return rules.holds(std::isfinite(proof.stamina_rest) && proof.stamina_rest >= 1, section + ".stamina_rest",
                       "must be a finite number not below 1, got {} (R-RACE-13)", proof.stamina_rest) &&
           rules.unit_interval(section + ".stamina_outburst", proof.stamina_outburst, "R-RACE-13");
}

}  // namespace

bool check(const RacesConfig& config, Rules& rules) {
    if (!rules.holds(config.fighters_per_race >= 1 && config.fighters_per_race <= 4, "fighters_per_race",
                     "must be from 1 to 4, got {} (R-FTR-01)", config.fighters_per_race) ||
        !check_homes(config, rules))
        return false;
    for (const auto& [race, entry] : config.races)
        if (!UltimateRules{race, entry.ultimate, rules}.hold() ||
            (entry.radiation_proof && !check(race, *entry.radiation_proof, rules)))
            return false;
    return true;
}

}  // namespace qv_sim::config
