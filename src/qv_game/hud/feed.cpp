#include "qv_game/hud/feed.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <ranges>

#include "qv_base/table.hpp"
#include "qv_film/words.hpp"
#include "qv_game/battle/matches.hpp"
#include "qv_game/hud/condition.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/results.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

using namespace qv_sim::sim;
using qv_match::SeatKind;
using qv_show::Vec4;
using qv_sim::config::Weapon;

namespace {

template <class Kind>
const Kind* event_as(const Event& event) {
    return std::get_if<Kind>(static_cast<const AnyEvent*>(&event));
}

// By CauseKind; weapons, guardians and ultimates have icons of their own.
constexpr qv_base::Table<CauseKind, std::string_view> cause_icons{{"darkness", "sudden_death", "lava", "", "grenade",
                                                                   "guardian_blow", "current", "radiation", "nettle",
                                                                   "vines", "ram", "unknown", "strike"}};
constexpr qv_base::Table<CauseKind, std::string_view> cause_words{
    {"cause.darkness", "cause.sudden_death", "cause.lava", "", "cause.grenade", "battle.guardian", "cause.current",
     "cause.radiation", "cause.nettles", "cause.vines", "cause.ram", "cause.ult", "battle.strike"}};

// Whether a guardian's beam struck the victim in the tick in which he died.
bool by_beam(std::span<const TimedEvent> log, Tick tick, const Cause& cause, FighterId victim) {
    return cause.kind == CauseKind::guardian && std::ranges::any_of(log, [&](const TimedEvent& happened) {
               const auto* beam = event_as<GuardianBeam>(happened.event);
               return beam && happened.tick == tick && beam->guardian == cause.guardian &&
                      beam->struck == Struck{StruckKind::fighter, victim.value};
           });
}

struct Fate {                         // somebody fell or died
    std::optional<FighterId> victim;  // none: a guardian
    Cause cause;
    bool head = false;
    std::string_view word = {}, icon = {};  // instead of the cause's
};
std::optional<Fate> fate_of(const Event& event) {
    if (const auto* died = event_as<Died>(event)) return Fate{died->fighter, died->cause, died->head};
    if (const auto* fell = event_as<Fell>(event)) return Fate{fell->fighter, fell->cause, fell->head, "battle.down"};
    if (const auto* end = event_as<FallenDied>(event)) {
        constexpr std::string_view how[] = {"battle.finished", "battle.not_raised", "battle.team_out"};
        constexpr std::string_view icons[] = {"", "not_raised", "team_out"};
        const auto kind = static_cast<std::size_t>(end->how);
        return Fate{end->fighter, end->cause.value_or(Cause{}), false, how[kind], icons[kind]};
    }
    if (const auto* guardian = event_as<GuardianDied>(event)) return Fate{{}, guardian->cause};
    return {};
}

std::string icon_of(const Fate& fate, const Sim& sim, std::span<const TimedEvent> log, Tick tick) {
    const Cause& cause = fate.cause;
    if (!fate.icon.empty()) return std::string(fate.icon);
    if (cause.kind == CauseKind::weapon) return std::string(picture_of(cause.weapon));
    if (cause.kind == CauseKind::ultimate && cause.fighter < sim.fighters.size())
        return fmt::format("ult_{}", qv_film::word_of(sim.fighters[cause.fighter].race));
    if (cause.thorns) return "thorns";
    if (fate.victim && by_beam(log, tick, cause, *fate.victim)) return "guardian_beam";
    return std::string(cause_icons[cause.kind]);
}

// The death of a fallen fighter is already reported by its FallenDied.
bool is_already_reported(std::span<const TimedEvent> log, const TimedEvent& happened) {
    const auto* died = event_as<Died>(happened.event);
    return died && std::ranges::any_of(log, [&](const TimedEvent& other) {
               const auto* end = event_as<FallenDied>(other.event);
               return end && other.tick == happened.tick && end->fighter == died->fighter;
           });
}

Tick age(const Scene& scene, const TimedEvent& happened) {
    return scene.sim.tick > happened.tick ? scene.sim.tick - happened.tick : 0;
}

bool is_own_kill(const Scene& scene, const Fate& fate) {
    return fate.cause.fighter == scene.player && fate.victim != scene.player;
}

}  // namespace

std::string_view word_of(Weapon weapon) {
    constexpr qv_base::Table<Weapon, std::string_view> words{
        {"sword", "pistol", "auto_rifle", "shotgun", "rifle", "railgun"}};
    return words[weapon];
}

std::string_view picture_of(Weapon weapon) {
    constexpr qv_base::Table<Weapon, std::string_view> names{
        {"sword", "pistol", "assault_rifle", "shotgun", "sniper_rifle", "railgun"}};
    return names[weapon];
}

Names names_of(const Battle& battle) {
    const auto* net = std::get_if<NetMatch>(&battle.match);
    const qv_match::Host* host = net ? net->host() : std::get_if<qv_match::Host>(&battle.match);
    return [host, own = battle.player](FighterId fighter) {
        if (!host || fighter >= host->fighter_seats.size()) return say("battle.fighter", fighter + 1);
        // Marks people, so that players find their friends among bots.
        const bool person = fighter != own && host->spec.seats[host->seat_of(fighter)].kind == SeatKind::remote;
        return person ? "○ " + host->name_of(fighter) : host->name_of(fighter);
    };
}

namespace {

qv_show::FeedLine line_of(const ClientState& state, const Scene& scene, const TimedEvent& happened, const Fate& fate) {
    constexpr Vec4 mates{0.35f, 1, 0.8f, 1}, own_head{1, 0.55f, 0.1f, 1}, head{1, 0.45f, 0.4f, 1};
    const Sim& sim = scene.sim;
    const Names names = names_of(*state.battle);
    const auto label = [&](FighterId fighter) { return fighter == scene.player ? say("battle.you") : names(fighter); };
    const auto colour = [&](FighterId fighter) { return qv_show::race_colour(sim.fighters[fighter].race); };
    const auto in_team = [&](FighterId fighter) {
        return sim.team_size > 1 && fighter < sim.fighters.size() &&
               sim.fighters[fighter].team == sim.fighters[scene.player].team;
    };
    qv_show::FeedLine line{.victim = fate.victim ? label(*fate.victim) : say("battle.guardian"),
                           .words = std::string(fate.word.empty() ? "" : words(fate.word)),
                           .victim_colour = fate.victim ? colour(*fate.victim) : guardian_colour};
    const FighterId killer = fate.cause.fighter;
    if (killer < sim.fighters.size() && killer != fate.victim) {
        line.killer = label(killer);
        line.killer_colour = colour(killer);
    } else if (fate.cause.kind == CauseKind::guardian && fate.victim) {  // not for one that faded by itself
        line.killer = words("battle.guardian");
        line.killer_colour = guardian_colour;
    }
    const std::string icon = icon_of(fate, sim, state.battle->log, happened.tick);
    line.icon = state.menu.choices.picture(fmt::format("menu/killfeed/{}.png", icon));
    if (fate.head) line.headshot = state.menu.choices.picture("menu/killfeed/headshot.png");
    line.headshot_colour = killer == scene.player ? own_head : head;
    line.own = killer == scene.player || fate.victim == scene.player;
    if (line.own)
        line.edge = qv_show::parts::gold;
    else if (in_team(killer) || (fate.victim && in_team(*fate.victim)))
        line.edge = mates;
    return line;
}

}  // namespace

std::vector<qv_show::FeedLine> feed_of(const ClientState& state, const Scene& scene) {
    constexpr Tick shown_for = 300, fading = 60;
    constexpr std::size_t most = 5;
    std::vector<qv_show::FeedLine> feed;
    for (const TimedEvent& happened : state.battle->log) {
        const auto fate = fate_of(happened.event);
        const Tick old = age(scene, happened);
        if (!fate || old >= shown_for || is_already_reported(state.battle->log, happened)) continue;
        if (is_own_kill(scene, *fate)) continue;  // shown by kill_of
        feed.push_back(line_of(state, scene, happened, *fate));
        feed.back().fade = std::min(1.0f, static_cast<float>(shown_for - old) / fading);
    }
    if (feed.size() > most) feed.erase(feed.begin(), feed.end() - most);
    return feed;
}

std::optional<qv_show::FeedLine> kill_of(const ClientState& state, const Scene& scene) {
    constexpr Tick shown_for = 84, fading = 30;
    for (const TimedEvent& happened : state.battle->log | std::views::reverse) {
        const Tick old = age(scene, happened);
        if (old >= shown_for) return {};
        const auto fate = fate_of(happened.event);
        if (!fate || !is_own_kill(scene, *fate) || is_already_reported(state.battle->log, happened)) continue;
        qv_show::FeedLine line = line_of(state, scene, happened, *fate);
        if (fate->head) line.words = words("battle.headshot");
        line.fade = std::min(1.0f, static_cast<float>(shown_for - old) / fading);
        return line;
    }
    return {};
}

std::vector<qv_show::Notice> notices_of(const Scene& scene, std::span<const TimedEvent> log) {
    constexpr Tick shown_for = 120;
    std::vector<qv_show::Notice> notices;
    const auto rounds = [](std::uint32_t count, std::string_view weapon) {
        return fmt::format("+ {} {} · {}", count, words(count == 1 ? "battle.round" : "battle.rounds"),
                           words(fmt::format("weapon.word.{}", weapon)));
    };
    const auto text_of = [&](const Event& event) -> std::string {
        if (const auto* given = event_as<AmmoGiven>(event); given && given->fighter == scene.viewed)
            return rounds(given->rounds, word_of(given->weapon));
        const auto* taken = event_as<PickedUp>(event);
        if (taken == nullptr || taken->fighter != scene.viewed) return {};
        if (taken->kind == ItemKind::Medkit) return say("battle.notice.medkit", (taken->amount + 50) / 100);
        if (taken->kind == ItemKind::Grenade) return say("battle.notice.grenade");
        const auto weapon = word_of(static_cast<Weapon>(taken->kind));
        if (taken->new_weapon) return fmt::format("+ {}", words(fmt::format("weapon.{}", weapon)));
        return rounds(taken->amount, weapon);
    };
    for (const TimedEvent& happened : log) {
        const Tick old = age(scene, happened);
        if (old >= shown_for) continue;
        if (std::string text = text_of(happened.event); !text.empty())
            notices.push_back({std::move(text), std::sqrt(1 - static_cast<float>(old) / shown_for)});
    }
    if (notices.size() > 3) notices.erase(notices.begin(), notices.end() - 3);
    return notices;
}

std::string death_reason(const Battle& battle) {
    const Sim& sim = *battle.sim();
    for (const TimedEvent& happened : battle.death) {
        const auto fate = fate_of(happened.event);
        if (!fate || fate->victim != battle.player || fate->word == "battle.down") continue;
        const Cause& cause = fate->cause;
        if (!fate->icon.empty()) return say("death.of", words(fate->word));
        if (cause.kind == CauseKind::grenade && cause.fighter == battle.player) return say("death.own_grenade");
        if (cause.kind == CauseKind::guardian)
            return say(cause.thorns                                                 ? "death.thorns"
                       : by_beam(battle.death, happened.tick, cause, battle.player) ? "death.beam"
                                                                                    : "death.guardian");
        if (cause.fighter < sim.fighters.size()) {
            const Fighter& killer = sim.fighters[cause.fighter];
            const auto by = [&](std::string_view with) {
                return say("death.by", names_of(battle)(killer.number), with);
            };
            if (cause.kind == CauseKind::weapon) return by(words(fmt::format("weapon.word.{}", word_of(cause.weapon))));
            if (cause.kind != CauseKind::ultimate) return by(words(cause_words[cause.kind]));
            return by(killer.race == qv_sim::config::Race::Cybers ? words("battle.support") : ultimate_name(killer));
        }
        switch (cause.kind) {
            case CauseKind::darkness: return say("death.dark");
            case CauseKind::sudden_death: return say("death.sudden");
            case CauseKind::lava: return say("death.lava");
            default: return say("death.of", words(cause_words[cause.kind]));
        }
    }
    return say("death.you_died");
}

std::string place_of(const Sim& sim, const ResultRow& row) {
    return say("death.place", row.place, sim.fighters.size() / sim.team_size);
}

qv_show::DeathView death_view_of(const Battle& battle) {
    constexpr Tick fresh = 300;
    const Sim& sim = *battle.sim();
    const auto died = sim.fighters[battle.player].died_at;
    qv_show::DeathView end{.why = death_reason(battle), .fresh = died && sim.tick < *died + fresh};
    if (!qv_sim::config::traits_of(sim.mode->kind).last_one_wins) return end;
    const Results now = qv_sim::game::make_results(sim);
    const auto own = std::ranges::find(now.rows, battle.player, &ResultRow::fighter);
    // As long as a partner lives, nothing is lost.
    if (own != now.rows.end() && own->place > 1) end.place = place_of(sim, *own);
    if (is_player_out(battle)) end.next = words("watch.again");
    return end;
}

bool is_aimed(const Cause& cause) { return cause.kind == CauseKind::weapon || cause.kind == CauseKind::strike; }

std::optional<qv_show::HitView> hit_of(const Scene& scene, std::span<const TimedEvent> log) {
    constexpr Tick kill_time = 18, hit_time = 9;
    const auto shown = [](Vec4 colour, Tick old, Tick time, bool kills) {
        colour.w *= 0.4f + 0.6f * (1 - static_cast<float>(old) / static_cast<float>(time));
        return qv_show::HitView{colour, kills};
    };
    std::optional<qv_show::HitView> hit;
    for (const TimedEvent& happened : log | std::views::reverse) {
        const Tick old = age(scene, happened);
        if (old >= kill_time) break;
        const auto fate = fate_of(happened.event);
        if (fate && is_aimed(fate->cause) && fate->cause.fighter == scene.viewed && fate->victim != scene.viewed)
            return shown(fate->head ? Vec4{1, 0.55f, 0.1f, 1} : Vec4{1, 0.3f, 0.25f, 1}, old, kill_time, true);
        if (hit || old >= hit_time) continue;
        const auto* harm = event_as<Damaged>(happened.event);
        if (harm && is_aimed(harm->cause) && harm->cause.fighter == scene.viewed && harm->fighter != scene.viewed)
            hit = shown(harm->head ? Vec4{1, 0.12f, 0.08f, 1} : Vec4{1, 1, 1, 0.95f}, old, hit_time, false);
        const auto* helper = event_as<HelperHit>(happened.event);
        if (helper && is_aimed(helper->cause) && helper->cause.fighter == scene.viewed)
            hit = shown({1, 1, 1, 0.95f}, old, hit_time, false);
    }
    return hit;
}

}  // namespace qv_game
