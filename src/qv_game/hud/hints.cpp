#include "qv_game/hud/hints.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_game/battle/matches.hpp"
#include "qv_game/hud/condition.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/game/ability_card.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

using qv_sim::config::Ability;
using qv_sim::config::Race;

namespace {

constexpr std::string_view between = " · ";

void replace(std::string& text, std::string_view part, std::string_view by) {
    if (const std::size_t at = text.find(part); at != text.npos) text.replace(at, part.size(), by);
}

// The keys of the race, with the names of what its fighter can do.
std::string keys_of(const Sim& sim, const Fighter& own) {
    const std::string_view key = !qv_sim::game::has_features(sim) ? "hud.keys"
                                 : own.race == Race::Selenites    ? "hud.keys.selenite"
                                 : own.race == Race::Reptilians   ? "hud.keys.reptilian"
                                 : own.race == Race::Robots       ? "hud.keys.robot"
                                                                  : "hud.keys";
    std::string line(words(key));
    const std::string_view ability = words("abil.key");
    if (own.ability == Ability::Ascetic)
        replace(line, fmt::format("{}{}", between, ability), "");
    else if (own.ability)
        replace(line, ability,
                fmt::format("E — {}", match_words(qv_sim::game::ability_card(*sim.config, *own.ability).title)));
    constexpr std::string_view last = " · F2 — FPS";
    replace(line, last, fmt::format("{}Q — {}{}", between, ultimate_name(own), last));

    std::string first;
    const auto add = [&](std::string_view hint) { first.append(words(hint)).append(between); };
    if (own.grenades > 0) add("hud.grenade");
    if (own.in_hand == qv_sim::config::Weapon::Rifle) add("hud.scope");
    if (own.in_hand != qv_sim::config::Weapon::Sword) add("hud.strike");
    return first + line;
}

std::string line_of(const ClientState& state, const Sim& sim) {
    constexpr Tick still_there = 120;
    const Battle& battle = *state.battle;
    const Fighter& own = sim.fighters[battle.player];
    const auto& pages = state.menu.pages;
    if (!pages.empty() && std::holds_alternative<Turns>(pages.back())) return std::string(words("hud.held"));
    const bool watches = battle.viewed() != battle.player;
    if (own.in_play && !watches) {
        if (!own.fall) return keys_of(sim, own);
        const bool crawls = sim.config->modes.battle_royale.fallen.crawl > 0;
        return std::string(words(crawls ? "duo.crawl_hint" : "duo.down_hint"));
    }
    if (!own.in_play && !watches && own.died_at && sim.tick < *own.died_at + still_there) return keys_of(sim, own);
    const bool local = std::holds_alternative<qv_match::Host>(battle.match);
    if (!local || own.in_play) return std::string(words("watch.hint_short"));
    const bool alone = std::ranges::none_of(sim.fighters, [](const Fighter& one) { return one.in_play; });
    std::string hint(words(alone ? "watch.alone" : "watch.hint"));
    if (is_out(battle)) hint.append(between).append(words("watch.again"));
    return hint;
}

}  // namespace

std::string hint_of(const ClientState& state, const Sim& sim) {
    std::string hint = line_of(state, sim);
    // A key stays with what it does.
    constexpr std::string_view loose = " — ", tied = "\u00A0—\u00A0";
    for (std::size_t at = hint.find(loose); at != hint.npos; at = hint.find(loose, at + tied.size()))
        hint.replace(at, loose.size(), tied);
    return hint;
}

}  // namespace qv_game
