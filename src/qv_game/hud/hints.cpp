#include "qv_game/hud/hints.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_game/battle/matches.hpp"
#include "qv_game/hud/condition.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/game/ability_card.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

using qv_sim::config::Ability;
using qv_sim::config::Race;
using qv_sim::config::Weapon;

namespace {

constexpr std::string_view between = " · ";

// The keys of a fighter, with the names of his own abilities. The most needed ones come first.
std::string keys_of(const Sim& sim, const Fighter& own) {
    const bool gun = own.in_hand != Weapon::Sword;
    std::string line = key_hint("Weapon");
    const auto add = [&](std::string_view hint) {
        if (!hint.empty()) line.append(between).append(hint);
    };
    if (gun) add(key_hint("Reload"));
    add(key_hint("Run"));
    if (own.ability && own.ability != Ability::Ascetic)
        add(key_hint("Ability", translate(qv_sim::game::ability_card(*sim.config, *own.ability).title)));
    add(key_hint("Ultimate", ultimate_name(own)));
    if (own.grenades > 0) add(key_hint("Grenade"));
    if (qv_sim::game::has_scope(own.in_hand)) add(key_hint("Scope"));
    if (gun) add(key_hint("Strike"));
    for (const std::string_view action : {"Crouch", "Overview", "View", "Wave"}) add(key_hint(action));
    add(words("hud.fps"));
    if (!qv_sim::game::has_biome_features(sim)) return line;
    if (own.race == Race::Selenites) add(words("hud.keys.selenite"));
    if (own.race == Race::Reptilians) add(words("hud.keys.reptilian"));
    if (own.race == Race::Robots) add(words("hud.keys.robot"));
    return line;
}

// Drops the first hint, which tells how to watch others, if there is nobody else to watch.
std::string watching_hint(const Battle& battle, const Sim& sim, std::string_view key) {
    const std::string_view hint = words(key);
    const bool others = can_watch_others(sim, battle.player, battle.viewed());
    return std::string(others ? hint : hint.substr(hint.find(between) + between.size()));
}

std::string line_of(const ClientState& state, const Sim& sim) {
    constexpr Tick still_there = 120;
    const Battle& battle = *state.battle;
    const Fighter& own = sim.fighters[battle.player];
    const auto& pages = state.menu.pages;
    if (!pages.empty() && std::holds_alternative<Turns>(pages.back())) return say("hud.held");
    const bool watches = battle.viewed() != battle.player;
    if (own.in_play && !watches) {
        if (!own.fall) return keys_of(sim, own);
        if (own.fall->raised_for > 0) return {};  // the middle of the picture says so
        const bool crawls = sim.config->modes.battle_royale.fallen.crawl > 0;
        return say(crawls ? "duo.crawl_hint" : "duo.down_hint");
    }
    if (!own.in_play && !watches && own.died_at && sim.tick < *own.died_at + still_there) return keys_of(sim, own);
    const bool local = std::holds_alternative<qv_match::Host>(battle.match);
    if (!local || own.in_play) return watching_hint(battle, sim, "watch.hint_short");
    const bool alone = std::ranges::none_of(sim.fighters, [](const Fighter& one) { return one.in_play; });
    std::string hint = alone ? say("watch.alone") : watching_hint(battle, sim, "watch.hint");
    if (is_player_out(battle)) hint.append(between).append(words("watch.again"));
    return hint;
}

}  // namespace

std::string non_breaking(std::string hints) {
    constexpr std::string_view dot = "·";
    for (std::size_t at = hints.find(' '); at != hints.npos; at = hints.find(' ', at + 1))
        if (const std::string_view all = hints;
            !all.substr(0, at).ends_with(dot) && !all.substr(at + 1).starts_with(dot))
            hints.replace(at, 1, "\u00A0");
    return hints;
}

std::string key_hint(std::string_view action, std::string_view does) {
    return non_breaking(
        fmt::format("{} — {}", key_for(action), does.empty() ? words(fmt::format("does.{}", action)) : does));
}

std::string hint_of(const ClientState& state, const Sim& sim) { return non_breaking(line_of(state, sim)); }

}  // namespace qv_game
