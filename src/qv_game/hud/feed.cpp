#include "qv_game/hud/feed.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_game/words.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

using namespace qv_sim::sim;
using qv_show::Vec4;
using qv_sim::config::Weapon;

namespace {

constexpr std::string_view weapon_words[] = {"sword", "pistol", "auto_rifle", "shotgun", "rifle", "railgun"};
constexpr std::string_view weapon_icons[] = {"sword", "pistol", "assault_rifle", "shotgun", "sniper_rifle", "railgun"};
constexpr std::string_view race_icons[] = {"humans", "reptilians", "robots", "geodes",   "mycelians", "selenites",
                                           "plants", "quantums",   "cybers", "isotopes", "cult",      "minotaurs"};
constexpr Vec4 guardian_colour{0.74f, 0.5f, 1, 1};

template <class Kind>
const Kind* told(const Event& event) {
    return std::get_if<Kind>(static_cast<const AnyEvent*>(&event));
}

std::string_view weapon_word(Weapon weapon) { return weapon_words[static_cast<std::size_t>(weapon)]; }

// By CauseKind; weapons, guardians and ultimates have icons of their own.
constexpr std::string_view cause_icons[] = {"darkness",      "sudden_death", "lava",      "",       "grenade",
                                            "guardian_blow", "current",      "radiation", "nettle", "vines",
                                            "ram",           "unknown",      "strike"};
constexpr std::string_view cause_words[] = {"cause.darkness", "cause.sudden_death", "cause.lava",    "",
                                            "cause.grenade",  "battle.guardian",    "cause.current", "cause.radiation",
                                            "cause.nettles",  "cause.vines",        "cause.ram",     "cause.ult",
                                            "battle.strike"};

std::string icon_of(const Cause& cause, const Sim& sim) {
    if (cause.kind == CauseKind::weapon) return std::string(weapon_icons[static_cast<std::size_t>(cause.weapon)]);
    if (cause.kind == CauseKind::ultimate && cause.fighter < sim.fighters.size())
        return fmt::format("ult_{}", race_icons[static_cast<std::size_t>(sim.fighters[cause.fighter].race)]);
    return std::string(cause_icons[static_cast<std::size_t>(cause.kind)]);
}

struct Fate {                         // somebody fell or died
    std::optional<FighterId> victim;  // none: a guardian
    Cause cause;
    bool head = false;
    std::string_view word = {};
};
std::optional<Fate> fate_of(const Event& event) {
    if (const auto* died = told<Died>(event)) return Fate{died->fighter, died->cause, died->head};
    if (const auto* fell = told<Fell>(event)) return Fate{fell->fighter, fell->cause, fell->head, "battle.down"};
    if (const auto* end = told<FallenDied>(event)) {
        constexpr std::string_view how[] = {"battle.finished", "battle.not_raised", "battle.team_out"};
        return Fate{end->fighter, end->cause.value_or(Cause{}), false, how[static_cast<std::size_t>(end->how)]};
    }
    if (const auto* guardian = told<GuardianDied>(event)) return Fate{{}, guardian->cause};
    return {};
}

Tick age(const Scene& scene, const Happened& happened) {
    return scene.sim.tick > happened.tick ? scene.sim.tick - happened.tick : 0;
}

}  // namespace

Names names_of(const Battle& battle) {
    const auto* net = std::get_if<NetMatch>(&battle.match);
    const qv_match::Host* host = net ? net->host() : std::get_if<qv_match::Host>(&battle.match);
    return [host](FighterId fighter) {
        return host && fighter < host->fighter_seats.size() ? host->name_of(fighter)
                                                            : say("battle.fighter", fighter + 1);
    };
}

std::vector<qv_show::FeedLine> feed_of(const ClientState& state, const Scene& scene) {
    constexpr Tick shown_for = 300, fading = 60;
    constexpr std::size_t most = 5;
    const Names names = names_of(*state.battle);
    const auto label = [&](FighterId fighter) {
        return fighter == scene.player ? std::string(words("battle.you")) : names(fighter);
    };
    const auto colour = [&](FighterId fighter) { return qv_show::race_colour(scene.sim.fighters[fighter].race); };
    std::vector<qv_show::FeedLine> feed;
    for (const Happened& happened : state.battle->log) {
        const auto fate = fate_of(happened.event);
        const Tick old = age(scene, happened);
        if (!fate || old >= shown_for) continue;
        qv_show::FeedLine line{.victim = fate->victim ? label(*fate->victim) : std::string(words("battle.guardian")),
                               .words = std::string(fate->word.empty() ? "" : words(fate->word)),
                               .victim_colour = fate->victim ? colour(*fate->victim) : guardian_colour,
                               .fade = std::min(1.0f, static_cast<float>(shown_for - old) / fading)};
        const FighterId killer = fate->cause.fighter;
        if (killer < scene.sim.fighters.size()) {
            line.killer = label(killer);
            line.killer_colour = colour(killer);
        } else if (fate->cause.kind == CauseKind::guardian) {
            line.killer = words("battle.guardian");
            line.killer_colour = guardian_colour;
        }
        line.icon = state.menu.choices.picture(fmt::format("menu/killfeed/{}.png", icon_of(fate->cause, scene.sim)));
        if (fate->head) line.headshot = state.menu.choices.picture("menu/killfeed/headshot.png");
        line.own = killer == scene.player || fate->victim == scene.player;
        feed.push_back(std::move(line));
    }
    if (feed.size() > most) feed.erase(feed.begin(), feed.end() - most);
    return feed;
}

std::vector<std::string> notices_of(const Scene& scene, std::span<const Happened> log) {
    std::vector<std::string> notices;
    const auto rounds = [](std::uint32_t count, std::string_view weapon) {
        return fmt::format("+ {} {} · {}", count, words(count == 1 ? "battle.round" : "battle.rounds"),
                           words(fmt::format("weapon.word.{}", weapon)));
    };
    for (const Happened& happened : log) {
        if (age(scene, happened) >= 120) continue;
        if (const auto* given = told<AmmoGiven>(happened.event); given && given->fighter == scene.viewed)
            notices.push_back(rounds(given->rounds, weapon_word(given->weapon)));
        const auto* taken = told<PickedUp>(happened.event);
        if (taken == nullptr || taken->fighter != scene.viewed) continue;
        if (taken->kind == ItemKind::Medkit)
            notices.push_back(say("battle.notice.medkit", (taken->amount + 50) / 100));
        else if (taken->kind == ItemKind::Grenade)
            notices.emplace_back(words("battle.notice.grenade"));
        else if (const auto weapon = weapon_words[static_cast<std::size_t>(taken->kind)]; taken->new_weapon)
            notices.push_back(fmt::format("+ {}", words(fmt::format("weapon.{}", weapon))));
        else
            notices.push_back(rounds(taken->amount, weapon));
    }
    if (notices.size() > 3) notices.erase(notices.begin(), notices.end() - 3);
    return notices;
}

std::vector<std::string> death_of(const Battle& battle, const Scene& scene) {
    if (scene.player >= scene.sim.fighters.size() || scene.sim.fighters[scene.player].in_play) return {};
    std::string line(words("death.you_died"));
    for (const Happened& happened : battle.log) {
        const auto fate = fate_of(happened.event);
        if (!fate || fate->victim != scene.player || fate->word == "battle.down") continue;
        const Cause& cause = fate->cause;
        const auto kind = static_cast<std::size_t>(cause.kind);
        if (cause.fighter == scene.player && cause.kind == CauseKind::grenade) {
            line = words("death.own_grenade");
        } else if (cause.fighter < scene.sim.fighters.size()) {
            const std::string with = cause.kind == CauseKind::weapon
                                         ? fmt::format("weapon.word.{}", weapon_word(cause.weapon))
                                         : std::string(cause_words[kind]);
            line = say("death.by", names_of(battle)(cause.fighter), words(with));
        } else {
            constexpr std::string_view own[] = {"death.dark", "death.sudden", "death.lava"};
            line = kind < std::size(own)               ? std::string(words(own[kind]))
                   : cause.kind == CauseKind::guardian ? std::string(words("death.guardian"))
                                                       : say("death.of", words(cause_words[kind]));
        }
    }
    return {line};
}

std::optional<qv_show::HudLine> marker_of(const Scene& scene, std::span<const Happened> log) {
    std::optional<qv_show::HudLine> marker;
    for (const Happened& happened : log) {
        const Tick old = age(scene, happened);
        const auto fate = fate_of(happened.event);
        if (fate && fate->cause.fighter == scene.viewed && fate->victim != scene.viewed && old < 18)
            return qv_show::HudLine{"", fate->head ? Vec4{1, 0.55f, 0.1f, 1} : Vec4{1, 0.3f, 0.25f, 1}};
        const auto* hit = told<Damaged>(happened.event);
        if (hit && hit->cause.fighter == scene.viewed && hit->fighter != scene.viewed && old < 9)
            marker = {"", hit->head ? Vec4{1, 0.12f, 0.08f, 1} : Vec4{1, 1, 1, 0.95f}};
    }
    return marker;
}

std::array<float, 4> hurt_from(const Scene& scene, std::span<const Happened> log) {
    std::array<float, 4> hurt{};
    const qv_show::Body& own = scene.frame.fighters[scene.viewed];
    const Vec3 ahead = engine::rotate(scene.eye.place.rotation, {0, 0, -1});
    for (const Happened& happened : log) {
        const auto* harm = told<Damaged>(happened.event);
        const Tick old = age(scene, happened);
        if (!harm || harm->fighter != scene.viewed || old >= 80) continue;
        const FighterId from = harm->cause.fighter;
        if (from >= scene.frame.fighters.size() || from == scene.viewed) continue;
        const Vec3 way = scene.frame.fighters[from].feet - own.feet;
        const float forward = dot(way, ahead), right = dot(way, cross(ahead, own.up));
        const std::size_t side = std::abs(forward) >= std::abs(right) ? (forward >= 0 ? 0 : 2) : right > 0 ? 1 : 3;
        hurt[side] = std::max(hurt[side], 1 - static_cast<float>(old) / 80);
    }
    return hurt;
}

}  // namespace qv_game
