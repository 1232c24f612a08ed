#include "qv_sim/config/weapons.hpp"

#include <algorithm>
#include <cmath>

#include "qv_cube/shape.hpp"
#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

namespace {

constexpr Ticks longest_fuse{60 * ticks_per_second};
constexpr std::uint8_t smallest_cube = 2;
constexpr std::uint8_t largest_cube = 10;
constexpr std::uint8_t largest_cube_built = 4;

// Item ids have 16 bits. A match may begin with half of them; the rest is for what fighters drop.
constexpr std::uint64_t most_items = 32767;

bool finite_from_zero(float value) { return std::isfinite(value) && value >= 0; }

std::uint32_t rooms_of(std::uint8_t edge) { return std::uint32_t(qv_cube::room_count(edge)); }
std::string cube_name(std::uint8_t edge) { return fmt::format("Cube {0}×{0}×{0}", edge); }

bool check(const MeleeConfig& sword, Rules& rules) {
    return rules.above_zero("sword.damage", sword.damage, "table 9.1") &&
           rules.longer_than_zero("sword.swing_interval", sword.swing_interval, "table 9.1") &&
           rules.positive("sword.arc", sword.arc, "table 9.1") &&
           rules.holds(sword.arc <= 360, "sword.arc", "must not exceed 360 degrees, got {}", sword.arc) &&
           rules.positive("sword.reach", sword.reach, "table 9.1");
}

bool check_listing(const WeaponsConfig& weapons, Rules& rules) {
    if (!rules.holds(!weapons.firearms.contains(Weapon::Sword), "firearms",
                     "the sword is not a firearm and must not be listed"))
        return false;
    for (std::size_t i = 1; i < weapon_count; ++i)
        if (const auto weapon = static_cast<Weapon>(i);
            !rules.holds(weapons.firearms.contains(weapon), "firearms", "{} is missing (table 9.1)", weapon))
            return false;
    return true;
}

bool check(const BloomConfig& bloom, Rules& rules) {
    return rules.positive("bloom.per_shot", bloom.per_shot, "R-WPN-10") &&
           rules.holds(std::isfinite(bloom.max) && bloom.max >= bloom.per_shot, "bloom.max",
                       "must be a finite number of degrees not below per_shot = {}, got {} (R-WPN-10)", bloom.per_shot,
                       bloom.max) &&
           rules.longer_than_zero("bloom.recovery", bloom.recovery, "R-WPN-10");
}

bool check_beam(const FirearmConfig& firearm, Rules& rules) {
    return rules.positive("beam_range", *firearm.beam_range, "R-WPN-09") &&
           rules.holds(*firearm.beam_range <= 200, "beam_range", "must not exceed 200 m, got {} (R-WPN-09)",
                       *firearm.beam_range) &&
           rules.holds(firearm.bullet_speed == 0, "bullet_speed",
                       "a beam has no bullets: leave bullet_speed out, got {} (R-WPN-09)", firearm.bullet_speed) &&
           rules.holds(firearm.pellets == 1, "pellets", "a beam is one ray per shot, got {} (R-WPN-09)",
                       firearm.pellets);
}

bool check_bullets(const FirearmConfig& firearm, Rules& rules) {
    return rules.positive("bullet_speed", firearm.bullet_speed, "R-WPN-03") &&
           rules.holds(firearm.bullet_speed <= 3000, "bullet_speed", "must not exceed 3000 m/s, got {} (R-WPN-03)",
                       firearm.bullet_speed);
}

bool check(const DamageFalloff& falloff, Rules& rules) {
    return rules.positive("falloff.full_damage_range", falloff.full_damage_range, "table 9.1") &&
           rules.positive("falloff.min_damage_range", falloff.min_damage_range, "table 9.1") &&
           rules.holds(falloff.min_damage_range >= falloff.full_damage_range, "falloff.min_damage_range",
                       "{} m is closer than full_damage_range = {} m", falloff.min_damage_range,
                       falloff.full_damage_range) &&
           rules.share("falloff.min_factor", falloff.min_factor, "table 9.1");
}

// Field names are relative to the entry of the firearm.
bool check(Weapon weapon, const FirearmConfig& firearm, float air_spread, Rules& rules) {
    bool beam = firearm.beam_range.has_value();
    float widest = (firearm.bloom ? firearm.bloom->max : 0) + firearm.spread + firearm.move_spread + air_spread;
    return rules.holds(beam || weapon != Weapon::Railgun, "beam_range",
                       "the railgun fires a beam and needs beam_range (R-WPN-09)") &&
           rules.holds(!beam || weapon == Weapon::Railgun, "beam_range",
                       "{} launches bullets and must not have beam_range (R-WPN-03)", weapon) &&
           rules.above_zero("magazine", firearm.magazine, "table 9.1") &&
           rules.above_zero("damage", firearm.damage, "table 9.1") &&
           rules.above_zero("pellets", firearm.pellets, "table 9.1") &&
           rules.longer_than_zero("shot_interval", firearm.shot_interval, "table 9.1") &&
           rules.holds(firearm.spread >= 0 && firearm.spread < 180, "spread", "must lie in [0, 180) degrees, got {}",
                       firearm.spread) &&
           rules.holds(finite_from_zero(firearm.move_spread), "move_spread",
                       "must be a finite number of degrees, zero or above, got {} (R-WPN-08)", firearm.move_spread) &&
           (!firearm.bloom || check(*firearm.bloom, rules)) &&
           (beam ? check_beam(firearm, rules) : check_bullets(firearm, rules)) &&
           rules.longer_than_zero("reload_time", firearm.reload_time, "table 9.1") && check(firearm.falloff, rules) &&
           rules.holds(widest < 180, "move_spread",
                       "spread + bloom.max + move_spread + air_spread = {} degrees; the widest cone must stay below "
                       "180 degrees (R-WPN-08, R-WPN-10)",
                       widest);
}

bool check_firearms(const WeaponsConfig& weapons, Rules& rules) {
    for (const auto& [weapon, firearm] : weapons.firearms)
        if (!check(weapon, firearm, weapons.air_spread, rules)) return rules.prefix_error("firearms[{}].", weapon);
    return true;
}

bool check_starting_firearms(const std::vector<Weapon>& weapons, Rules& rules) {
    for (auto it = weapons.begin(); it != weapons.end(); ++it)
        if (!rules.holds(*it != Weapon::Sword, "", "the sword is always carried and must not be listed (R-WPN-06)") ||
            !rules.holds(std::find(weapons.begin(), it, *it) == it, "",
                         "{} is listed twice; one weapon per kind (R-WPN-01)", *it))
            return rules.prefix_error("starting_firearms[{}]", it - weapons.begin());
    return true;
}

bool check(const HeadshotConfig& headshot, Rules& rules) {
    return rules.holds(finite_from_zero(headshot.below_eyes), "headshot.below_eyes",
                       "must be a finite number of metres, zero or above, got {} (R-WPN-11)", headshot.below_eyes) &&
           rules.holds(headshot.factor >= 1 && headshot.factor <= 10, "headshot.factor",
                       "must lie in [1, 10], got {} (R-WPN-11)", headshot.factor);
}

bool check(const StrikeConfig& strike, Rules& rules) {
    return rules.above_zero("damage", strike.damage, "R-WPN-12") &&
           rules.longer_than_zero("windup", strike.windup, "R-WPN-12") &&
           rules.holds(std::isfinite(strike.back_factor) && strike.back_factor >= 1, "back_factor",
                       "{} is below 1 (R-WPN-12)", strike.back_factor) &&
           rules.longer_than_zero("back_knees", strike.back_knees, "R-WPN-12") &&
           rules.holds(strike.interval > strike.windup, "interval", "{} must be longer than the windup {} (R-WPN-12)",
                       strike.interval, strike.windup) &&
           rules.no_longer_than(longest_in_a_byte, "interval", strike.interval, "R-WPN-12");
}

bool check(const StrikesConfig& strike, Rules& rules) {
    if (!check(strike.one_handed, rules)) return rules.prefix_error("strike.one_handed.");
    if (!check(strike.two_handed, rules)) return rules.prefix_error("strike.two_handed.");
    return rules.holds(strike.back_cone > 0 && strike.back_cone <= 180, "strike.back_cone",
                       "{} is no angle in (0, 180] (R-WPN-12)", strike.back_cone);
}

bool check(const GrenadeConfig& grenade, Rules& rules) {
    auto counted_in_a_byte = [&](std::string_view field, Ticks time) {
        return rules.longer_than_zero(field, time, "R-GRN-02") &&
               rules.no_longer_than(longest_in_a_byte, field, time, "R-GRN-02");
    };
    return rules.above_zero("grenade.max_carried", grenade.max_carried, "R-GRN-01") &&
           rules.holds(grenade.max_carried <= 255, "grenade.max_carried",
                       "at most 255 grenades are carried, got {} (R-GRN-01)", grenade.max_carried) &&
           counted_in_a_byte("grenade.throw_interval", grenade.throw_interval) &&
           counted_in_a_byte("grenade.lower_time", grenade.lower_time) &&
           counted_in_a_byte("grenade.swing_time", grenade.swing_time) &&
           rules.longer_than_zero("grenade.fuse", grenade.fuse, "R-GRN-02") &&
           rules.no_longer_than(longest_fuse, "grenade.fuse", grenade.fuse, "R-GRN-02") &&
           rules.positive("grenade.speed", grenade.speed, "R-GRN-03") &&
           rules.holds(grenade.speed <= 120, "grenade.speed", "must not exceed 120 m/s, got {} (R-GRN-03)",
                       grenade.speed) &&
           rules.unit_interval("grenade.bounce", grenade.bounce, "R-GRN-03") &&
           rules.unit_interval("grenade.slide", grenade.slide, "R-GRN-03") &&
           rules.unit_interval("grenade.bounce_fighter", grenade.bounce_fighter, "R-GRN-03") &&
           rules.positive("grenade.rest_speed", grenade.rest_speed, "R-GRN-03") &&
           rules.above_zero("grenade.damage", grenade.damage, "R-GRN-04") &&
           rules.positive("grenade.radius", grenade.radius, "R-GRN-04") &&
           rules.positive("grenade.warn_radius", grenade.warn_radius, "R-GRN-06");
}

bool check_seeded(const FirearmTable& table, std::string_view section, Rules& rules) {
    const auto& [kinds, counts] = table.seeded_firearms;
    if (!rules.holds(std::ranges::find(kinds, Weapon::Sword) == kinds.end(), "seeded_firearms.kinds",
                     "the sword is not a firearm and must not be listed"))
        return false;
    for (auto it = kinds.begin(); it != kinds.end(); ++it)
        if (!rules.holds(std::find(kinds.begin(), it, *it) == it, "", "{} is listed twice (R-LOOT-01)", *it) ||
            !rules.holds(!table.room_firearms.contains(*it), "",
                         "{} already has a fixed count in {}.room_firearms (R-LOOT-01)", *it, section))
            return rules.prefix_error("seeded_firearms.kinds[{}]", it - kinds.begin());
    return rules.holds(kinds.size() == counts.size(), "seeded_firearms.counts",
                       "one count per kind: {} kinds, {} counts (R-LOOT-01)", kinds.size(), counts.size());
}

// `section` is the path of the table in the document.
bool check(const FirearmTable& table, std::uint8_t edge, std::string_view section, Rules& rules) {
    std::uint64_t sum = 0;
    for (auto [weapon, count] : table.room_firearms) sum += count;
    for (auto count : table.seeded_firearms.counts) sum += count;
    auto rooms = rooms_of(edge);
    return (rules.holds(!table.room_firearms.contains(Weapon::Sword), "room_firearms",
                        "the sword is not a firearm and must not be listed") &&
            check_seeded(table, section, rules) &&
            rules.holds(sum == rooms, "room_firearms",
                        "one firearm per room of {}: the counts of room_firearms and seeded_firearms must add up to "
                        "{}, got {} (R-LOOT-01, R-SIZE-07)",
                        cube_name(edge), rooms, sum) &&
            rules.holds(table.room_grenades <= rooms, "room_grenades",
                        "{} has {} rooms, got {} rooms with a grenade (R-GRN-05)", cube_name(edge), rooms,
                        table.room_grenades)) ||
           rules.prefix_error("{}.", section);
}

bool check_larger_cubes(const LootConfig& loot, Rules& rules) {
    for (const auto& [edge, table] : loot.larger_cubes) {
        auto section = fmt::format("loot.larger_cubes[{}]", edge);
        if (!rules.holds(edge > smallest_cube && edge <= largest_cube, section,
                         "no larger Cube has the edge {}: from {} to {} (R-SIZE-07)", edge, smallest_cube + 1,
                         largest_cube) ||
            !check(table, edge, section, rules))
            return false;
    }
    for (std::uint8_t edge = smallest_cube + 1; edge <= largest_cube_built; ++edge)
        if (!rules.holds(loot.larger_cubes.contains(edge), "loot.larger_cubes",
                         "no table for {}, which is built (R-SIZE-07)", cube_name(edge)))
            return false;
    return true;
}

bool check_item_count(const LootConfig& loot, Rules& rules) {
    auto edge = loot.larger_cubes.rbegin()->first;
    auto items = std::uint64_t(rooms_of(edge)) * (2 + std::uint64_t(loot.medkits_per_room));
    return rules.holds(items <= most_items, "loot.medkits_per_room",
                       "{} would begin with up to {} items, more than {} (R-LOOT-01)", cube_name(edge), items,
                       most_items);
}

bool check(const LootConfig& loot, Rules& rules) {
    FirearmTable smallest{loot.room_firearms, loot.seeded_firearms, loot.room_grenades};
    return check(smallest, smallest_cube, "loot", rules) && check_larger_cubes(loot, rules) &&
           rules.positive("loot.min_spawn_distance", loot.min_spawn_distance, "R-LOOT-01") &&
           rules.positive("loot.pickup_radius", loot.pickup_radius, "R-LOOT-02") &&
           rules.above_zero("loot.medkit_heal", loot.medkit_heal, "R-LOOT-03") && check_item_count(loot, rules);
}

}  // namespace

const FirearmConfig* WeaponsConfig::firearm(Weapon weapon) const {
    auto found = firearms.find(weapon);
    return found == firearms.end() ? nullptr : &found->second;
}

std::optional<std::uint32_t> WeaponsConfig::max_rounds(Weapon weapon) const {
    auto* found = firearm(weapon);
    if (!found) return std::nullopt;
    return qv_base::saturate<std::uint32_t>(std::uint64_t(found->magazine) * max_magazines);
}

bool check(const WeaponsConfig& weapons, Rules& rules) {
    return rules.longer_than_zero("switch_time", weapons.switch_time, "R-WPN-05") &&
           rules.above_zero("max_magazines", weapons.max_magazines, "R-WPN-04") && check(weapons.sword, rules) &&
           rules.holds(finite_from_zero(weapons.air_spread), "air_spread",
                       "must be a finite number of degrees, zero or above, got {} (R-WPN-08)", weapons.air_spread) &&
           rules.share("crouch_spread_factor", weapons.crouch_spread_factor, "R-WPN-08") &&
           check_listing(weapons, rules) && check_firearms(weapons, rules) &&
           check_starting_firearms(weapons.starting_firearms, rules) && check(weapons.headshot, rules) &&
           check(weapons.strike, rules) && check(weapons.grenade, rules) && check(weapons.loot, rules);
}

}  // namespace qv_sim::config
