#include "qv_game/battle/battle.hpp"

#include <algorithm>

#include "qv_base/log.hpp"
#include "qv_film/run.hpp"
#include "qv_film/stage/run.hpp"
#include "qv_game/net/net_play.hpp"
#include "qv_show/effects/flashes/moment.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_game {

namespace {

constexpr qv_base::Log log{"qv_game::battle"};
constexpr Tick log_ticks = 300;

bool is_death_of(const Event& event, FighterId fighter) {
    const auto* died = std::get_if<Died>(&event);
    const auto* given_up = std::get_if<FallenDied>(&event);
    return (died != nullptr && died->fighter == fighter) || (given_up != nullptr && given_up->fighter == fighter);
}

void keep(Battle& battle, const qv_match::Host& host) {
    const Tick now = host.sim.tick;
    std::erase_if(battle.log, [&](const TimedEvent& happened) { return happened.tick + log_ticks <= now; });
    for (const Event& event : host.events) {
        if (const auto* done = std::get_if<TwistDone>(&event))
            for (TimedEvent& past : battle.log) qv_show::effects::carry(host.sim.arena->shape, done->move, past.event);
        battle.events.push_back({now, event});
        battle.log.push_back({now, event});
        if (const auto* died = std::get_if<Died>(&event); died != nullptr && died->head)
            battle.headshots += died->cause.fighter == battle.player;
    }
    if (std::ranges::any_of(host.events, [&](const Event& event) { return is_death_of(event, battle.player); }))
        battle.death.assign(battle.log.end() - std::ssize(host.events), battle.log.end());
}

// Into the room, as every fighter faces when he respawns. A copy of a network match has already played on with the
// player's old view, so it no longer knows that direction.
Vec3 view_after_respawn(const Battle& battle, const Sim& sim) {
    const Body& body = battle.now.fighters[battle.player];
    if (!std::holds_alternative<NetMatch>(battle.match)) return body.facing;
    const float middle = sim.arena->shape.room_size / 2;
    const Vec3 there = qv_sim::arena::floor_point(site(sim), sim.fighters[battle.player].room, {middle, middle});
    return qv_sim::geom::frame_basis(body.up, qv_show::in_picture(battle.now, there) - body.feet).forward;
}

// A player who is placed somewhere else takes the view that he was given there: he didn't walk, so his old view must
// not be carried along. And a shot or a swing uses up the press of the trigger.
void follow_events(Battle& battle, const qv_match::Host& host) {
    for (const Event& event : host.events) {
        const auto* placed = std::get_if<Placed>(&event);
        const auto* respawned = std::get_if<Respawned>(&event);
        if ((placed != nullptr && placed->fighter == battle.player) ||
            (respawned != nullptr && respawned->fighter == battle.player)) {
            battle.shown.fighters[battle.player] = battle.now.fighters[battle.player];
            battle.intent.view = view_after_respawn(battle, host.sim);
        }
        const auto* shot = std::get_if<Shot>(&event);
        const auto* swing = std::get_if<Swing>(&event);
        if ((shot != nullptr && shot->fighter == battle.player) ||
            (swing != nullptr && swing->fighter == battle.player))
            battle.intent.trigger_left = 0;
        if (const auto* found = std::get_if<PickedUp>(&event);
            found != nullptr && found->fighter == battle.player && found->new_weapon)
            battle.intent.new_weapon = static_cast<std::uint8_t>(static_cast<int>(found->kind) + 1);
    }
}

// A guardian that has died is no longer in the match, but still lies there.
void keep_dead_guardians(Battle& battle) {
    for (const TimedEvent& happened : battle.log) {
        const auto* died = std::get_if<GuardianDied>(&happened.event);
        if (died == nullptr) continue;
        const auto body = std::ranges::find(battle.before.guardians, died->guardian.value, &Body::number);
        if (body == battle.before.guardians.end()) continue;
        auto& all = battle.now.guardians;
        const auto place = std::ranges::lower_bound(all, body->number, {}, &Body::number);
        Body& fallen = *all.insert(place, *body);
        fallen.died = happened.tick;
        turn_with_layer(battle.now, battle.before.turning, fallen);
    }
}

void step(Battle& battle, qv_match::Host& host) {
    host.step();
    record_tick(battle, host);
}

// An automatic gun fires for as long as the trigger is held, and a grenade leaves the hand when it is let go.
bool holds_trigger(const Sim& sim, const Fighter& fighter) {
    const auto* gun = sim.config->weapons.firearm(fighter.in_hand);
    return (gun != nullptr && gun->automatic) || fighter.hand.state != qv_sim::sim::HandState::weapon_up;
}

// The next weapon that the fighter has, or the one before.
std::uint8_t neighbour(const Fighter& fighter, int step) {
    const int count = static_cast<int>(qv_sim::config::weapon_count), now = static_cast<int>(fighter.in_hand);
    for (int i = 1; i < count; ++i) {
        const int slot = (now + step * i + count * count) % count;
        const auto weapon = static_cast<qv_sim::config::Weapon>(slot);
        if (const auto* gun = fighter.gun(weapon); gun == nullptr || *gun) return static_cast<std::uint8_t>(slot + 1);
    }
    return 0;
}

void log_start(const Battle& battle, const qv_match::Host& host) {
    const Fighter& own = host.sim.fighters[battle.player];
    const auto place = std::ranges::count_if(host.sim.fighters, [&](const Fighter& fighter) {
        return fighter.race == own.race && fighter.number <= own.number;
    });
    log.info("match: seed={} race={} seat={}", host.sim.seed, qv_base::name_of(own.race), place);
}

// A match that is over has stopped, but shots fade, bodies fall and layers come to rest as on a client's copy, where
// nobody is hurt. Nothing new begins.
void play_out(Battle& battle) {
    if (!battle.after) {
        battle.after = std::make_unique<Sim>(*battle.sim());
        battle.after->flying.clear();
        battle.after->lying.clear();
        for (Fighter& fighter : battle.after->fighters) {
            fighter.shield = {};
            fighter.motion.velocity = {};  // the camera has already settled in front of the winner
        }
        for (Guardian& guardian : battle.after->guardians->all) {
            guardian.shield = {};
            guardian.beam_charge = 0;
        }
    }
    Sim& sim = *battle.after;
    std::erase_if(sim.calendar->twists, [&](const Twist& twist) { return twist.seal > sim.tick; });
    sim.calendar->blackouts.clear();
    auto results = std::exchange(sim.results, {});
    sim.step_replica(results->winner.value_or(battle.player), {});
    sim.results = std::move(results);
    const std::vector<Event> events = std::exchange(sim.events, {});
    for (const Event& event : events) battle.events.push_back({sim.tick, event});
    std::swap(battle.before, battle.now);
    capture(sim, events, battle.now);
    keep_dead_guardians(battle);
}

// Plays on until the scene is set up.
Tick play_until_staged(Battle& battle, qv_match::Host& host, const qv_film::stage::StageRun& stage) {
    while (!stage.plan && stage.fault.empty() && !host.sim.results) step(battle, host);
    return stage.plan ? stage.plan->staged_at : host.sim.tick;
}

}  // namespace

const Sim* Battle::sim() const {
    if (const auto* host = std::get_if<qv_match::Host>(&match)) return &host->sim;
    return std::get<NetMatch>(match).sim();
}

bool Battle::is_played() const {
    if (const auto* net = std::get_if<NetMatch>(&match)) return !net->play || !net->play->autopilot;
    const auto& host = std::get<qv_match::Host>(match);
    return !host.brains[player] && !host.journal && !host.script;
}

void record_tick(Battle& battle, const qv_match::Host& host) {
    keep(battle, host);
    std::swap(battle.before, battle.now);
    capture(host.sim, host.events, battle.now);
    keep_dead_guardians(battle);
    catch_up(battle.shown, host.sim.cube);
    const FighterId viewed = battle.viewed();
    battle.fades.tick(host.sim, host.events,
                      battle.film ? battle.film->shown : shown_to(host.sim, viewed, battle.player), viewed);
    follow_events(battle, host);
}

std::unique_ptr<Battle> begin_battle(NetMatch match) {
    auto battle = std::make_unique<Battle>();
    const qv_match::Host& host = *match.host();
    battle->scenario = {.seed = host.spec.seed, .mode = host.spec.mode, .size = host.spec.size};
    battle->player = match.own();
    battle->seat = host.seat_of(battle->player);
    battle->match = std::move(match);
    battle->looks.resize(host.sim.fighters.size());
    log_start(*battle, host);
    capture(host.sim, {}, battle->now);
    battle->before = battle->shown = battle->now;
    battle->intent.view = battle->now.fighters[battle->player].facing;
    return battle;
}

std::expected<std::unique_ptr<Battle>, std::string> begin_battle(const qv_film::Scenario& scenario,
                                                                 const qv_match::RuleSet& rules) {
    auto started = qv_film::start(scenario, rules);
    if (!started) return std::unexpected(std::move(started.error()));
    auto battle = std::make_unique<Battle>();
    battle->scenario = scenario;
    battle->backdrop = scenario.mode == qv_film::GameMode::MenuBackdrop;
    battle->match = std::move(started->host);
    battle->film = std::move(started->film);
    battle->seat = started->player;

    qv_match::Host& host = *battle->host();
    battle->player = host.seat_fighters[battle->seat];
    battle->looks.resize(host.sim.fighters.size());
    log_start(*battle, host);
    capture(host.sim, host.events, battle->now);
    battle->before = battle->shown = battle->now;
    keep(*battle, host);
    Tick until = scenario.play_to;
    if (started->stage) until += play_until_staged(*battle, host, *started->stage);
    while (host.sim.tick < until && !host.is_over()) step(*battle, host);
    if (host.sim.tick < until) log.warning("match: stopped at tick {} before the asked {}", host.sim.tick, until);
    battle->shown = battle->now;
    battle->intent.view = battle->now.fighters[battle->player].facing;
    return battle;
}

void tick(Battle& battle) {
    const Sim* sim = battle.sim();
    if (sim == nullptr || battle.paused || battle.created < 1) return;
    if (sim->results) return play_out(battle);
    qv_match::Host* host = battle.host();
    if (host == nullptr || host->is_over()) return;
    if (!host->brains[battle.player]) host->put_input(battle.seat, host->sim.tick, command_now(battle));
    spend_presses(battle.intent);
    step(battle, *host);
}

Command command_now(const Battle& battle) {
    const Sim* sim = battle.sim();
    // Behind the results of a network match, the next one may already be running.
    if (sim == nullptr || sim->results) return {};
    const Fighter& fighter = sim->fighters[battle.player];
    Command command = wanted(battle.intent, sim->config->fighter.walk_speed_factor, holds_trigger(*sim, fighter));
    const auto pressed = [&](Control control) { return battle.intent.pressed[Controls::index(control)]; };
    if (pressed(Control::next_weapon)) command.weapon = neighbour(fighter, 1);
    if (pressed(Control::previous_weapon)) command.weapon = neighbour(fighter, -1);
    const Vec3 view = in_match(battle.shown, fighter.motion.position, battle.intent.view);
    command.look = aim(*sim, battle.shown, battle.eye, battle.player, battle.intent.view).look;
    command.wish = turned_wish(command.wish, fighter.motion.up, view, command.look);
    if (!fighter.ability) command.ability = battle.intent.ability;  // again, in case the server missed it
    return command;
}

void show(Battle& battle, float share) {
    const std::optional<qv_show::Turning> turning = battle.shown.turning;
    const Body old = battle.shown.fighters[battle.player];
    const auto* net = std::get_if<NetMatch>(&battle.match);
    if (net != nullptr && !battle.after && !net->play->tape.empty())
        net->play->tape.show(battle.shown);
    else
        blend(battle.before, battle.now, share, battle.shown);
    catch_up(battle.shown, (battle.after ? battle.after.get() : battle.sim())->cube);
    battle.intent.view = carried(turning, old, battle.shown, battle.player, battle.intent.view);
}

}  // namespace qv_game
