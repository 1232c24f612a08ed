#include "qv_ai/profile/knobs.hpp"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fmt/format.h>
#include <limits>

#include "qv_base/invariant.hpp"
#include "qv_base/text.hpp"

namespace qv_ai::profile {

namespace {

using qv_base::Kind;
using qv_base::number_text;
using enum LowEnd;
using enum Tuning;

constexpr Knob table[] = {
    {"reaction", {0.1f, 1}, {0, 1}, from, own},
    {"aim_error", {0.5f, 10}, {0, 30}, from, own},
    {"aim_drift", {0.1f, 1}, {0, 10}, above, own},
    {"turn_rate", {120, 900}, {0, 3600}, above, own},
    {"lead", {0, 1.5f}, {0, 2}, from, own},
    {"bullet_lead", {0, 1.5f}, {0, 2}, from, own},
    {"head_chance", {0, 0.6f}, {0, 1}, from, own},
    {"aim_legs", {0, 0.3f}, {0, 1}, from, own},
    {"aim_edge", {0, 1}, {0, 1}, from, own},
    {"aim_edge_out", {0, 3}, {0, 3}, from, own},
    {"aim_edge_height", {0.1f, 0.9f}, {0, 1}, from, own},
    {"aim_head_up", {0, 0.25f}, {0, 0.5f}, from, own},
    {"aim_hold", {0.3f, 4}, {0.1f, 10}, from, own},
    {"fire_cone", {0.3f, 3}, {0, 30}, from, own},
    {"rail_cone", {0, 1}, {0, 1}},
    {"lof_margin", {0, 2}, {0, 3}},
    {"stop_distance", {8, 40}, {0, 200}, above},
    {"spread_slack", {0.3f, 3}, {0, 100}, above},
    {"burst_slack", {0.5f, 4}, {0, 20}, above},
    {"burst_rest", {0, 1}, {0, 1}},
    {"burst_through", {0, 8}, {0, 20}},
    {"shotgun_min_damage", {5, 40}, {0, 88}},
    {"run_reserve", {0, 0.8f}, {0, 1}},
    {"dodge", {0, 1}, {0, 1}},
    {"dodge_reaction", {0.1f, 1.2f}, {0, 2}, from, own},
    {"rail_gap", {0, 2.5f}, {0, 10}},
    {"shield_react", {0, 2}, {0, 5}},
    {"shield_face", {0, 1}, {0, 1}},
    {"shield_reserve", {0.05f, 0.8f}, {0, 1}},
    {"grenade_use", {0, 1}, {0, 1}},
    {"grenade_error", {0, 8}, {0, 30}},
    {"grenade_near", {1, 5}, {0, 10}, above},
    {"grenade_cook", {0, 2}, {0, 5}},
    {"grenade_spare", {0.1f, 2}, {0, 5}},
    {"autorifle_range", {10, 40}, {0, 200}, above},
    {"shotgun_range", {4, 12}, {0, 200}, above},
    {"rifle_range", {12, 40}, {0, 200}, above},
    {"railgun_range", {5, 30}, {0, 200}, above},
    {"railgun_max", {12, 60}, {0, 200}, above},
    {"sword_distance", {1, 2.5f}, {0, 10}, above},
    {"shotgun_distance", {2, 10}, {0, 200}, above},
    {"pistol_distance", {6, 25}, {0, 200}, above},
    {"autorifle_distance", {5, 25}, {0, 200}, above},
    {"rifle_distance", {12, 45}, {0, 200}, above},
    {"railgun_distance", {8, 40}, {0, 200}, above},
    {"rifle_keep", {0, 15}, {0, 40}},
    {"melee_rush", {3, 25}, {0, 60}},
    {"dry_reach", {0, 4}, {0, 12}},
    {"engage_time", {2, 40}, {0, 60}, above},
    {"ambush_time", {1, 30}, {0, 60}, above},
    {"fight_odds", {0.5f, 5}, {0, 100}, above},
    {"answer_time", {0.5f, 8}, {0, 30}},
    {"retreat_health", {5, 70}, {0, 100}},
    {"retreat_time", {0.5f, 10}, {0, 30}},
    {"crowd_count", {1, 5}, {1, 23}},
    {"crowd_ratio", {0.8f, 5}, {0, 100}, above},
    {"cover_use", {0, 1}, {0, 1}},
    {"crouch_chance", {0, 1}, {0, 1}},
    {"lof_patience", {0.2f, 3}, {0, 10}},
    {"stall_time", {0.5f, 5}, {0, 30}, above},
    {"resolve", {0.3f, 1}, {0, 1}},
    {"caution_density", {0.5f, 3}, {0, 24}, above},
    {"caution_full", {1, 5}, {0, 24}, above},
    {"caution_max", {0, 1}, {0, 1}},
    {"end_retreat_health", {10, 80}, {0, 100}},
    {"end_crowd_ratio", {0.8f, 5}, {0, 100}, above},
    {"end_fight_odds", {0.5f, 5}, {0, 100}, above},
    {"end_ambush_time", {1, 20}, {0, 60}, above},
    {"end_crouch_chance", {0, 1}, {0, 1}},
    {"peek_will", {0, 1}, {0, 1}},
    {"rail_peek", {0, 1}, {0, 1}},
    {"peek_hide_min", {0.1f, 2}, {0, 10}},
    {"peek_hide_max", {0.5f, 4}, {0, 10}},
    {"peek_shots", {1, 4}, {1, 6}},
    {"peek_out_max", {0.5f, 4}, {0, 10}, above},
    {"rifle_assault", {0, 1}, {0, 1}},
    {"rifle_strafe", {0, 1}, {0, 1}},
    {"rifle_crouch", {0, 1}, {0, 1}},
    {"assault_range", {6, 30}, {0, 200}, above},
    {"assault_distance", {2, 12}, {0, 200}, above},
    {"assault_edge", {0.3f, 3}, {0, 100}, above},
    {"assault_weave", {0, 45}, {0, 60}},
    {"strafe_min", {0.2f, 2}, {0, 10}, above},
    {"strafe_max", {0.5f, 4}, {0, 10}, above},
    {"crouch_from", {4, 25}, {0, 200}, above},
    {"crouch_time", {0.5f, 8}, {0, 30}, above},
    {"heal_health", {10, 80}, {0, 100}},
    {"heal_until", {30, 100}, {0, 100}},
    {"hunt_health", {10, 95}, {0, 100}},
    {"hunt_reach", {0, 6}, {0, 12}},
    {"attack_hunt", {0, 6}, {0, 6}},
    {"patrol_reach", {0, 6}, {0, 12}},
    {"patrol_dwell", {0, 10}, {0, 30}},
    {"ammo_low", {2, 30}, {0, 100}},
    {"loot_detour", {2, 20}, {0, 40}},
    {"role_defend", {0, 1}, {0, 1}},
    {"role_gather", {0, 1}, {0, 1}},
    {"role_attack", {0, 1}, {0, 1}},
    {"role_delay", {0, 240}, {0, 300}},
    {"peek_min", {0, 2}, {0, 10}},
    {"peek_max", {0.5f, 4}, {0, 10}},
    {"lava_cost", {5, 60}, {1, 100}},
    {"lava_rush_cost", {1, 15}, {1, 100}},
    {"lava_rush_health", {20, 90}, {0, 100}},
    {"spore_cost", {1, 20}, {1, 100}},
    {"phase_gain", {0.5f, 10}, {0, 40}},
    {"phase_threat", {2, 20}, {0, 60}},
    {"phase_retreat_health", {0, 60}, {0, 100}},
    {"phase_chase_health", {0, 100}, {0, 100}},
    {"grass_reserve", {0.05f, 0.8f}, {0, 1}},
    {"grass_hop", {0, 20}, {0, 40}},
    {"grass_ambush", {0, 25}, {0, 60}},
    {"grass_retreat", {0, 20}, {0, 40}},
    {"grass_wait_max", {5, 3600}, {0, 3600}, above},
    {"water_heal_health", {0, 100}, {0, 100}},
    {"dive_retreat", {0, 20}, {0, 40}},
    {"dive_ambush", {0, 1}, {0, 1}},
    {"dive_reserve", {0.05f, 0.5f}, {0, 0.5f}},
    {"lava_heat", {0, 15}, {0, 40}},
    {"forge_reach", {0, 3}, {0, 12}},
    {"skin_home_bonus", {0, 30}, {0, 60}},
    {"skin_courage", {1, 3}, {1, 5}},
    {"decoy_evidence", {0, 6}, {0, 20}},
    {"decoy_memory", {1, 15}, {0, 60}, above},
    {"decoy_mirror", {0, 3}, {0, 5}},
    {"guardian_flee", {4, 30}, {0, 60}},
    {"guardian_fight", {10, 60}, {0, 100}},
    {"guardian_back_off", {3, 15}, {0, 30}},
    {"guardian_sure_health", {0, 1}, {0, 1}},
    {"guardian_sure_firepower", {0.25f, 3}, {0, 10}},
};

// The first number must not be on the wrong side of the second; they may be equal.
struct Order {
    std::string_view first, side, second;
};
constexpr Order orders[] = {
    {"rifle_range", "below", "shotgun_range"},    {"heal_until", "below", "heal_health"},
    {"caution_full", "below", "caution_density"}, {"peek_max", "below", "peek_min"},
    {"lava_rush_cost", "above", "lava_cost"},     {"peek_hide_max", "below", "peek_hide_min"},
    {"railgun_max", "below", "railgun_range"},    {"assault_range", "below", "assault_distance"},
    {"strafe_max", "below", "strafe_min"},
};

const qv_base::Field& field_of(const Knob& knob) {
    const auto* field = qv_base::field_named(*qv_base::type_of<Profile>.record, knob.name);
    if (!field) qv_base::invariant_broken(fmt::format("{} is a number of a profile", knob.name));
    return *field;
}

float get(const Profile& profile, std::string_view name) {
    const auto* knob = knob_named(name);
    if (!knob) qv_base::invariant_broken(fmt::format("{} is in the table", name));
    return get(profile, *knob);
}

std::optional<Fault> check_order(const Profile& profile, const Order& order) {
    const float first = get(profile, order.first), second = get(profile, order.second);
    if (order.side == "below" ? first >= second : first <= second) return std::nullopt;
    return Fault{std::string(order.first), fmt::format("must not be {} {} ({}), got {}", order.side, order.second,
                                                       number_text(second), number_text(first))};
}

std::optional<Fault> check_range(std::string_view name, float value, Range valid, LowEnd low = from) {
    const bool holds = (low == above ? value > valid.least : value >= valid.least) && value <= valid.most;
    if (holds) return std::nullopt;
    return Fault{std::string(name), fmt::format("must lie in {}{}, {}], got {}", low == above ? '(' : '[',
                                                number_text(valid.least), number_text(valid.most), number_text(value))};
}

}  // namespace

std::span<const Knob> knobs() { return table; }

const Knob* knob_named(std::string_view name) {
    const auto* found = std::ranges::find(table, name, &Knob::name);
    return found == std::end(table) ? nullptr : found;
}

bool is_whole(const Knob& knob) { return field_of(knob).type->kind == Kind::u32; }

float get(const Profile& profile, const Knob& knob) {
    const auto& field = field_of(knob);
    const auto* at = reinterpret_cast<const std::byte*>(&profile) + field.offset;
    if (field.type->kind == Kind::u32) return static_cast<float>(*reinterpret_cast<const std::uint32_t*>(at));
    return *reinterpret_cast<const float*>(at);
}

void set(Profile& profile, const Knob& knob, float value) {
    const auto& field = field_of(knob);
    auto* at = reinterpret_cast<std::byte*>(&profile) + field.offset;
    if (field.type->kind == Kind::u32)
        *reinterpret_cast<std::uint32_t*>(at) = static_cast<std::uint32_t>(std::max(value, 0.0f));
    else
        *reinterpret_cast<float*>(at) = value;
}

std::optional<Fault> check(const Profile& profile) {
    for (const auto& knob : table)
        if (auto fault = check_range(knob.name, get(profile, knob), knob.valid, knob.low)) return fault;
    for (const auto& order : orders)
        if (auto fault = check_order(profile, order)) return fault;
    const float parts = profile.head_chance + profile.aim_legs + profile.aim_edge;
    if (parts <= 1) return std::nullopt;
    return Fault{"aim_edge",
                 fmt::format("head_chance + aim_legs + aim_edge must be at most 1, got {}", number_text(parts))};
}

std::optional<Fault> check(const PairNumbers& pair) {
    const struct {
        std::string_view name;
        float value;
        Range valid;
    } rules[] = {
        {"pair_reach", static_cast<float>(pair.pair_reach), {0, 6}},
        {"pair_near", pair.pair_near, {1, 40}},
        {"pair_gap", pair.pair_gap, {1, pair.pair_near}},
        {"raise_finish", pair.raise_finish, {0, 10}},
        {"raise_return", pair.raise_return, {0, 30}},
        {"raise_retreat_health", pair.raise_retreat_health, {0, 100}},
        {"raise_calm", pair.raise_calm, {0, 30}},
        {"crawl_cover", pair.crawl_cover, {0, 20}},
        {"crawl_comes", pair.crawl_comes, {0, 10}},
    };
    for (const auto& rule : rules)
        if (auto fault = check_range(rule.name, rule.value, rule.valid)) return fault;
    return std::nullopt;
}

}  // namespace qv_ai::profile
