#include "qv_sim/game/ability_card.hpp"

#include <fmt/format.h>

#include "qv_base/table.hpp"
#include "qv_base/text.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_sim::game {
namespace {

using config::Ability;

std::string shown(double number) { return qv_base::number_text(number); }
std::string shown(float number) { return qv_base::number_text(number); }
std::string shown(config::Ticks time) { return shown(config::seconds(time)); }

std::string describe(const config::Config& config, Ability ability) {
    const auto& fighter = config.fighter;
    const auto& turn = config.modes.player_turn;
    const auto points = [&](std::uint32_t percent) { return shown(double{fighter.stamina_full} * percent / 100); };
    switch (ability) {
        case Ability::Shield:
            return fmt::format(
                "A shield of light in front of you stops shots, blows and blasts. {} stamina a second; needs {} to "
                "raise.",
                shown(fighter.shield.stamina_cost), shown(fighter.shield.stamina_to_raise));
        case Ability::Heal:
            return fmt::format(
                "Heals you and your allies within {} m by {} HP a second. {} stamina a second; needs {} to turn on.",
                shown(fighter.heal.radius), fighter.heal.health_per_second, shown(fighter.heal.stamina_cost),
                shown(fighter.heal.stamina_to_turn_on));
        case Ability::Scan:
            return fmt::format(
                "Shows you the fighters in the rooms up to {} away, through walls, for {} s. {} stamina at once.",
                fighter.scan.rooms, shown(fighter.scan.time), shown(fighter.scan.stamina_cost));
        case Ability::Ammo:
            return fmt::format(
                "Gives the firearm in your hands one magazine, as much as a weapon picked up. {} stamina at once.",
                shown(fighter.ammo.stamina_cost));
        case Ability::Ascetic:
            return fmt::format(
                "No ability on the key: your ultimate charges {} % faster from everything. Costs no stamina.",
                fighter.ascetic.ult_bonus_percent);
        case Ability::Eraser: {
            const auto& eraser = fighter.eraser;
            return fmt::format(
                "A black ring grows from you to {} m in {} s and erases items, thrown grenades and the abilities and "
                "ultimates of enemies. {} stamina at once, {} with an ultimate; +{} an item, -{} a grenade.",
                shown(eraser.radius_end), shown(eraser.time), points(eraser.stamina_cost_percent),
                points(eraser.ult_cost_percent), points(eraser.item_refund_percent),
                points(eraser.grenade_fee_percent));
        }
        case Ability::WorldTwist:
            return fmt::format(
                "Turn a layer of the Cube yourself. On the Cube 2×2×2 it changes the time of the solve; on larger "
                "Cubes the turn is undone later. {} stamina, then rests {} s.",
                turn.stamina_cost, shown(turn.rest));
    }
    return {};
}

struct Title {
    std::string_view title, icon;
};
constexpr qv_base::Table<config::Ability, Title> titles{{
    {"Photon shield", "menu/abilities/shield.png"},
    {"Healing aura", "menu/abilities/heal.png"},
    {"Room scanner", "menu/abilities/scan.png"},
    {"Ammo", "menu/abilities/ammo.png"},
    {"Ascetic", "menu/abilities/ascetic.png"},
    {"Quantum Eraser", "menu/abilities/eraser.png"},
    {"World Twist", "menu/abilities/world_twist.png"},
}};

}  // namespace

AbilityCard ability_card(const config::Config& config, Ability ability) {
    const auto& [title, icon] = titles[ability];
    return {title, icon, describe(config, ability)};
}

}  // namespace qv_sim::game
