#include "qv_film/run.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_base/log.hpp"
#include "qv_film/arrows.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/grenades.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/nav/grid.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_film {
namespace {

using namespace qv_sim;
using sim::Fighter;
using sim::HandState;

constexpr qv_base::Log log{"qv_film"};

constexpr float turn_a_tick = 8;  // degrees
constexpr float aim_cone = 4;     // degrees: near enough to fire and to throw
constexpr Tick longest_aim = 45;  // before a throw

// ---- Directions ----

Vec3 turned_towards(Vec3 now, Vec3 wanted, Vec3 up) {
    const auto way = geom::normalised(wanted);
    if (!way) return now;
    const auto [sin, cos] = geom::sin_cos_deg(turn_a_tick);
    if (dot(now, *way) >= cos) return *way;
    const auto side = geom::normalised(*way - now * dot(now, *way));
    return now * cos + side.value_or(geom::frame_basis(up, now).side) * sin;
}

bool looks_at(Vec3 look, Vec3 wanted) {
    const auto way = geom::normalised(wanted);
    return way && dot(look, *way) >= geom::sin_cos_deg(aim_cone).cos;
}

// A grenade flies in an arc: tries several pitches and takes the throw that ends nearest to the point.
Vec3 throwing_look(const sim::Sim& match, const Fighter& fighter, Vec3 at) {
    const Vec3 up = fighter.motion.up, to = at - game::eyes(match, fighter);
    const Vec3 ahead = geom::frame_basis(up, to).forward;
    Vec3 best = to;
    float nearest = std::numeric_limits<float>::max();
    Fighter thrower = fighter;
    for (float pitch = -40; pitch <= 60; pitch += 5) {
        const auto [sin, cos] = geom::sin_cos_deg(pitch);
        thrower.motion.facing = ahead * cos + up * sin;
        const auto path = game::throw_preview(match, thrower);
        if (path.points.empty()) continue;
        const float miss = distance(path.points.back(), at);
        if (miss >= nearest - 0.1f) continue;  // of two equally good throws, the flatter one
        nearest = miss;
        best = thrower.motion.facing;
    }
    return best;
}

std::string shot_refusal(const Fighter& fighter, bool aimed) {
    if (holds_grenade(fighter)) return "shoot: в руке граната";
    const auto* gun = fighter.gun(fighter.in_hand);
    if (gun && *gun && (*gun)->loaded == 0) return fmt::format("shoot: нет патронов к {}", word_of(fighter.in_hand));
    if (fighter.shield.phase != sim::ShieldPhase::closed && game::is_two_handed(fighter.in_hand))
        return fmt::format("shoot: {} нужны обе руки, а поднят щит", word_of(fighter.in_hand));
    if (!aimed) return "shoot: не успел навестись на цель";
    return "shoot: оружие не готово (смена или перезарядка)";
}

std::string place_text(Room room, Vec2 at) { return fmt::format("комнату {} [{:.1f}, {:.1f}]", room, at.x, at.y); }

}  // namespace

FilmRun::FilmRun(FilmPtr played, const sim::Sim& match, std::vector<sim::FighterId> actors,
                 std::vector<sim::GuardianId> of_film)
    : film(std::move(played)),
      fighters(std::move(actors)),
      guardians(std::move(of_film)),
      solids(*film, *match.config),
      states_(fighters.size()) {
    cubes_.emplace_back(0, match.cube);
    for (std::size_t i = 0; i < fighters.size(); ++i) {
        shown.add(fighters[i]);
        if (film->actors[i].bare) bare.add(fighters[i]);
    }
}

void FilmRun::note(const sim::Sim& match, std::uint32_t line, std::string who, std::string text) {
    log.debug("film {}: {:.2f} s, {}: {}", film->name, static_cast<float>(match.tick) / 60,
              who.empty() ? "the Cube" : who, text);
    notes.push_back({match.tick, line, std::move(who), std::move(text)});
}

// ---- The tick ----

bool FilmRun::step(sim::Sim& match, std::span<sim::Command> commands) {
    if (!(cubes_.back().second == match.cube)) cubes_.emplace_back(match.tick, match.cube);
    watch_solids(match);
    for (ActorIndex i = 0; i < fighters.size(); ++i) check_tried(match, i);
    for (; next_turn_ < film->entries.size() && film->entries[next_turn_].tick <= match.tick + 1; ++next_turn_)
        if (const auto* turn = std::get_if<CubeTurn>(&film->entries[next_turn_].what))
            turn_cube(match, film->entries[next_turn_], *turn);
    for (; next_ < film->entries.size() && film->entries[next_].tick <= match.tick; ++next_) {
        const Entry& entry = film->entries[next_];
        if (const auto* own = std::get_if<ActorOrder>(&entry.what)) order(match, entry, *own);
        if (const auto* own = std::get_if<GuardianOrder>(&entry.what)) order(match, entry, *own);
    }
    std::ranges::fill(commands, sim::Command{});
    for (ActorIndex i = 0; i < fighters.size(); ++i) commands[fighters[i]] = command_of(match, i);
    return true;
}

void FilmRun::watch_solids(const sim::Sim& match) {
    const auto see = [&](std::size_t who, std::string_view name, Room room, Vec3 at) {
        const auto ended = watch_.see(who, solids.around(*match.arena, room, at), room, match.tick);
        if (ended) note_stay(match, *ended, name);
    };
    const auto here = site(match);
    for (ActorIndex i = 0; i < fighters.size(); ++i) {
        const Fighter& fighter = match.fighters[fighters[i]];
        if (!fighter.is_alive()) continue;
        see(i, film->actors[i].name, fighter.room,
            arena::room_coords(here, fighter.room, fighter.motion.position) + Vec3{0, 0, aim_height});
    }
    const CameraShot& shot = film->shots[shot_at(static_cast<float>(match.tick) / 60)];
    if (!shot.eyes) see(fighters.size(), {}, shot.room, shot.at);
}

void FilmRun::note_stay(const sim::Sim& match, const SolidWatch::Stay& stay, std::string_view name) {
    note(match, 0, std::string(name),
         fmt::format("{} в объекте {} (комната {}) с {} по {} с", name.empty() ? "камера" : name,
                     qv_base::name_of(stay.kind), stay.room, seconds_text(stay.from), seconds_text(match.tick)));
}

void FilmRun::finish(const sim::Sim& match) {
    for (const auto& stay : std::exchange(watch_.stays, {}))
        note_stay(match, stay, stay.who < film->actors.size() ? film->actors[stay.who].name : std::string_view{});
    for (ActorIndex i = 0; i < states_.size(); ++i)
        if (const auto& walk = states_[i].walk)
            note(match, states_[i].walk_line, film->actors[i].name,
                 fmt::format("к концу ролика ещё в пути в {}, осталось {:.1f} м", place_text(walk->room, walk->to),
                             walk->left));
}

// ---- What an actor does in a tick ----

// Notes what was ordered in the last tick and didn't begin.
void FilmRun::check_tried(const sim::Sim& match, ActorIndex actor) {
    const Fighter& fighter = match.fighters[fighters[actor]];
    for (const Tried& tried : std::exchange(states_[actor].tried, {}))
        if (std::string why = missed(match, tried, fighter); !why.empty())
            note(match, tried.entry->line, film->actors[actor].name, std::move(why));
}

std::string FilmRun::missed(const sim::Sim& match, const Tried& tried, const Fighter& fighter) const {
    const auto& order = std::get<ActorOrder>(tried.entry->what);
    if (!fighter.is_alive()) return fmt::format("{}: погиб раньше, чем сделал", words_of(order.verb).word);
    switch (order.verb) {
        case Verb::ult: return fighter.ultimate.until == 0 ? "ult: не началась" : "";
        case Verb::reload: return fighter.reload_left == 0 ? "reload: не началась" : "";
        case Verb::grenade: return fighter.hand.state == HandState::weapon_up ? "grenade: граната не в руке" : "";
        case Verb::weapon:
            if (fighter.in_hand == order.weapon || fighter.switch_left > 0) return {};
            return fmt::format("weapon: не взял {}", word_of(order.weapon));
        default: break;
    }
    const bool done = fighter.shield.phase != tried.shield || fighter.held.on != tried.aura ||
                      fighter.held.end != tried.held_until || fighter.guns != tried.guns;
    if (done || !fighter.ability || *fighter.ability > Ability::Eraser) return {};
    const auto& config = match.config->fighter;
    const float needed = *fighter.ability == Ability::Shield ? config.shield.stamina_to_raise
                         : *fighter.ability == Ability::Heal ? config.heal.stamina_to_turn_on
                                                             : config.stamina_full / 100;
    const bool tired = static_cast<float>(fighter.stamina) < needed * config::stamina_per_point;
    return fmt::format("ability {}: не сделано{}", word_of(*fighter.ability), tired ? ", нет выносливости" : "");
}

// Drops what a dead actor was doing, and notes what it didn't finish.
void FilmRun::give_up(const sim::Sim& match, ActorIndex actor) {
    State& state = states_[actor];
    const auto tell = [&](std::uint32_t line, std::string_view verb) {
        note(match, line, film->actors[actor].name, fmt::format("{}: погиб раньше, чем сделал", verb));
    };
    if (state.walk) tell(state.walk_line, state.walk->runs ? "run" : "walk");
    if (match.tick < state.shoot_until && match.fighters[fighters[actor]].shots == state.shots_before)
        tell(state.shoot_line, "shoot");
    state = {};
}

std::optional<Vec3> FilmRun::walk(const sim::Sim& match, ActorIndex actor) {
    State& state = states_[actor];
    if (!state.walk) return {};
    const Fighter& fighter = match.fighters[fighters[actor]];
    const auto tell = [&](std::string text) {
        note(match, state.walk_line, film->actors[actor].name, std::move(text));
    };
    Walk& walk = *state.walk;
    const auto way = walk.step(match, fighter);
    if (way) {
        if (walk.runs && fighter.winded && !std::exchange(walk.told_winded, true))
            tell("run: нет выносливости, дальше шагом");
        return way;
    }
    if (walk.end == Walk::End::no_way) {
        const bool free = nav::free_at(*match.arena->grids[walk.room], walk.to);
        tell(fmt::format("нет пути в {}{}", place_text(walk.room, walk.to),
                         free ? "" : ": точка в препятствии или вне пола"));
    }
    if (walk.end == Walk::End::stuck) {
        const Vec3 at = arena::room_coords(site(match), fighter.room, fighter.motion.position);
        tell(fmt::format("{}: застрял в комнате {} в [{:.1f}, {:.1f}], не дошёл {:.1f} м", walk.runs ? "run" : "walk",
                         fighter.room, at.x, at.y, walk.left));
    }
    state.walk.reset();
    return {};
}

Vec3 FilmRun::wanted_look(const sim::Sim& match, ActorIndex actor) {
    State& state = states_[actor];
    const Fighter& fighter = match.fighters[fighters[actor]];
    const auto towards = [&](const Target& target) {
        return point_of(match, target, fighter.room) - game::eyes(match, fighter);
    };
    if (state.throw_at) {
        if (state.throw_look == Vec3{})
            state.throw_look = throwing_look(match, fighter, point_of(match, *state.throw_at, fighter.room));
        return state.throw_look;
    }
    if (state.turn) return towards(*state.turn);
    if (match.tick < state.shoot_until) return towards(*state.aim);
    return state.walk ? state.walk->ahead : Vec3{};
}

// Pressing fire arms the grenade, releasing it throws. The next one may be in hand at once, and waits for orders.
void FilmRun::use_grenade(const sim::Sim& match, ActorIndex actor, bool faces, sim::Command& command) {
    State& state = states_[actor];
    const auto& hand = match.fighters[fighters[actor]].hand;
    const bool thrown = std::exchange(state.live, hand.is_live()) && !hand.is_live();
    if (thrown || !holds_grenade(match.fighters[fighters[actor]])) {
        state.pins = false;
        state.throw_at.reset();
        return;
    }
    const bool aimed = state.throw_at && (faces || match.tick - state.throw_since > longest_aim);
    command.fire =
        hand.is_live() ? !(hand.state == HandState::held && aimed) : state.pins && hand.state == HandState::ready;
}

sim::Command FilmRun::command_of(const sim::Sim& match, ActorIndex actor) {
    State& state = states_[actor];
    const Fighter& fighter = match.fighters[fighters[actor]];
    sim::Command command = std::exchange(state.pressed, {});
    if (!fighter.is_alive()) {
        give_up(match, actor);
        return {};
    }
    command.crouch = state.crouches;

    const auto way = walk(match, actor);
    const Vec3 wanted = wanted_look(match, actor);
    const Vec3 look = turned_towards(fighter.motion.facing, wanted, fighter.motion.up);
    const bool faces = looks_at(look, wanted);
    if (!(wanted == Vec3{})) command.look = look;
    if (const auto direction = way ? geom::normalised(*way) : std::nullopt) {
        const auto [forward, right] = geom::frame_basis(fighter.motion.up, look);
        const float pace = state.walk->runs ? 1 : match.config->fighter.walk_speed_factor;
        command.wish = Vec2{dot(*direction, right), dot(*direction, forward)} * pace;
    }

    if (match.tick < state.shoot_until) {
        state.aimed |= faces;
        command.fire = faces;
    } else if (std::exchange(state.shoot_until, 0) != 0 && fighter.shots == state.shots_before &&
               fighter.in_hand != Weapon::Sword) {
        note(match, state.shoot_line, film->actors[actor].name, shot_refusal(fighter, state.aimed));
    }
    use_grenade(match, actor, faces, command);
    return command;
}

}  // namespace qv_film
