#include "qv_film/run.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_base/log.hpp"
#include "qv_film/arrows.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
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
constexpr float chest = 1.2f;     // metres over the feet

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

// A grenade flies in a bow: of all throws towards a point the one that ends nearest to it.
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
        if (miss >= nearest - 0.1f) continue;  // the flatter one when both do
        nearest = miss;
        best = thrower.motion.facing;
    }
    return best;
}

// ---- What can't be done ----

bool has_weapon(const Fighter& fighter, Weapon weapon) {
    const auto* gun = fighter.gun(weapon);
    return !gun || gun->has_value();
}

std::string reload_refusal(const sim::Sim& match, const Fighter& fighter, bool bare) {
    if (bare) return "reload: руки пусты, перезаряжать нечего";
    const auto* gun = fighter.gun(fighter.in_hand);
    if (!gun || !*gun) return "reload: в руках меч, перезаряжать нечего";
    if (fighter.reload_left > 0) return "reload: перезарядка уже идёт";
    if (fighter.hand.state != HandState::weapon_up) return "reload: оружие опущено ради гранаты, перезарядки нет";
    if (fighter.switch_left > 0) return "reload: идёт смена оружия, перезарядки нет";
    const auto magazine = game::firearm(match, fighter.in_hand).magazine;
    if ((*gun)->loaded >= magazine) return fmt::format("reload: обойма полна ({0} из {0}), перезарядки нет", magazine);
    if ((*gun)->reserve == 0) return "reload: запаса патронов нет, перезарядки нет";
    if (fighter.shield.phase != sim::ShieldPhase::closed && game::is_two_handed(fighter.in_hand))
        return fmt::format("reload: {} нужны обе руки, а поднят щит", word_of(fighter.in_hand));
    return {};
}

std::string shot_refusal(const Fighter& fighter, bool aimed) {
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
    const auto see = [&](std::size_t who, std::string name, Room room, Vec3 at) {
        const auto ended = watch_.see(who, solids.around(*match.arena, room, at), room, match.tick);
        if (ended) tell_stay(match, *ended, name);
    };
    const auto here = site(match);
    for (ActorIndex i = 0; i < fighters.size(); ++i) {
        const Fighter& fighter = match.fighters[fighters[i]];
        if (!fighter.is_alive()) continue;
        see(i, film->actors[i].name, fighter.room,
            arena::room_coords(here, fighter.room, fighter.motion.position) + Vec3{0, 0, chest});
    }
    const CameraShot& shot = film->shots[shot_at(static_cast<float>(match.tick) / 60)];
    if (!shot.eyes) see(fighters.size(), {}, shot.room, shot.at);
}

void FilmRun::tell_stay(const sim::Sim& match, const SolidWatch::Stay& stay, std::string_view name) {
    note(match, 0, std::string(name),
         fmt::format("{} в объекте {} (комната {}) с {} по {} с", name.empty() ? "камера" : name,
                     qv_base::name_of(stay.kind), stay.room, seconds_text(stay.from), seconds_text(match.tick)));
}

void FilmRun::finish(const sim::Sim& match) {
    for (const auto& stay : std::exchange(watch_.stays, {}))
        tell_stay(match, stay, stay.who < film->actors.size() ? film->actors[stay.who].name : std::string_view{});
    for (ActorIndex i = 0; i < states_.size(); ++i)
        if (const auto& walk = states_[i].walk)
            note(match, states_[i].walk_line, film->actors[i].name,
                 fmt::format("к концу ролика ещё в пути в {}, осталось {:.1f} м", place_text(walk->room, walk->to),
                             walk->left));
}

// ---- Orders ----

void FilmRun::turn_cube(sim::Sim& match, const Entry& entry, const CubeTurn& turn) {
    const auto refuse = [&](std::string why) { note(match, entry.line, {}, "поворот не сделан: " + std::move(why)); };
    const int size = match.cube.size;
    if (turn.depth >= size) return refuse("у Куба нет такого слоя");
    const auto* room = std::get_if<Room>(&turn.face);
    const auto face = room ? qv_cube::face_of(match.cube, *room) : std::get<qv_cube::Face>(turn.face);

    // Clockwise from outside is left-handed about the axis that leads out of the face.
    const bool positive = qv_cube::side_of(face) == qv_cube::Side::pos;
    const qv_cube::Move move{.direction = turn.clockwise == positive ? std::uint8_t{1} : std::uint8_t{0},
                             .axis = qv_cube::axis_of(face),
                             .layer = static_cast<std::uint8_t>(positive ? size - 1 - turn.depth : turn.depth)};
    const auto twist = game::order_turn(match, {}, move, match.tick + 1);
    if (!twist) return refuse(fmt::format("Куб ещё поворачивается до {} с", seconds_text(twist.error().earliest)));
    turns.emplace_back(&turn, *twist);
}

void FilmRun::order(sim::Sim& match, const Entry& entry, const GuardianOrder& order) {
    const auto number = guardians[order.guardian];
    const auto* guardian = game::find_guardian(match, number);
    if (!guardian)
        return note(
            match, entry.line, film->guardians[order.guardian].name,
            fmt::format("{}: страж мёртв, не сделано", guardian_verb_words[static_cast<std::size_t>(order.verb)]));
    if (order.verb == GuardianVerb::set)
        return game::heal_guardian(match, number, game::full_guardian_health(match) * order.health / 100);
    const Vec3 at = point_of(match, *order.at, guardian->room);
    if (order.verb == GuardianVerb::beam) return game::order_beam(match, number, at);
    auto& orders = match.guardians->orders;
    std::erase_if(orders, [&](const auto& other) { return other.guardian == number && !other.beam; });
    orders.push_back({.guardian = number, .towards = at});
}

void FilmRun::order(sim::Sim& match, const Entry& entry, const ActorOrder& order) {
    State& state = states_[order.actor];
    const auto number = fighters[order.actor];
    Fighter& fighter = match.fighters[number];
    const auto refuse = [&](std::string why) {
        note(match, entry.line, film->actors[order.actor].name, std::move(why));
    };
    if (!fighter.is_alive()) return refuse(fmt::format("{}: актёр мёртв, не сделано", words_of(order.verb).word));

    const bool has_grenade = fighter.hand.state != HandState::weapon_up && fighter.hand.state != HandState::raising;
    const bool is_bare = bare.has(number);
    switch (order.verb) {
        case Verb::walk:
        case Verb::run: {
            const Spot& to = std::get<Spot>(*order.at);
            state.walk = Walk(to.room.value_or(fighter.room), {to.at.x, to.at.y}, order.verb == Verb::run);
            state.walk_line = entry.line;
            state.turn.reset();
            return;
        }
        case Verb::stop: state.walk.reset(); return;
        case Verb::turn: state.turn = order.at; return;
        case Verb::shoot:
            if (is_bare) return refuse("shoot: актёр без оружия, выстрела нет");
            state.turn.reset();
            state.aim = order.at;
            state.shoot_until = match.tick + order.ticks;
            state.shoot_line = entry.line;
            state.shots_before = fighter.shots;
            state.aimed = false;
            return;
        case Verb::weapon:
            if (!has_weapon(fighter, order.weapon))
                return refuse(fmt::format("weapon: оружия {} нет при себе", word_of(order.weapon)));
            state.pressed.weapon = static_cast<std::uint8_t>(static_cast<int>(order.weapon) + 1);
            bare.remove(number);
            return;
        case Verb::ability:
            if (!fighter.ability) return refuse("ability: умение не выбрано");
            state.pressed.use_ability = true;
            state.tried = {&entry, fighter.shield.phase, fighter.held.on, fighter.held.end, fighter.guns};
            return;
        case Verb::ult:
            if (fighter.ultimate.charge < game::full_bar(match))
                return refuse(fmt::format("ult: не заряжена, {}%",
                                          std::uint64_t{fighter.ultimate.charge} * 100 / game::full_bar(match)));
            state.pressed.ultimate = true;
            state.tried = {&entry};
            return;
        case Verb::grenade:
            if (fighter.grenades == 0 && !has_grenade) return refuse("grenade: гранат нет");
            state.pressed.grenade = true;
            return;
        case Verb::pin:
            if (!has_grenade) return refuse("pin: нет гранаты в руке");
            state.pins = true;
            return;
        case Verb::throw_grenade:
            if (!has_grenade) return refuse("throw: нет гранаты в руке");
            state.pins = true;
            state.throw_at = order.at;
            state.throw_since = match.tick;
            state.throw_look = {};
            state.turn.reset();
            return;
        case Verb::crouch: state.crouches = true; return;
        case Verb::stand: state.crouches = false; return;
        case Verb::jump: state.pressed.jump = true; return;
        case Verb::holster:
            state.shoot_until = 0;
            bare.add(number);
            return;
        case Verb::reload:
            if (auto why = reload_refusal(match, fighter, is_bare); !why.empty()) return refuse(std::move(why));
            state.pressed.reload = true;
            return;
        case Verb::strike:
            if (is_bare) return refuse("strike: актёр без оружия, удара нет");
            state.pressed.strike = true;
            return;
        case Verb::wave: state.pressed.wave = true; return;
        case Verb::set: return set_gauges(match, number, order.gauges);
        case Verb::twist: return twist(match, entry, order);
    }
}

void FilmRun::twist(sim::Sim& match, const Entry& entry, const ActorOrder& order) {
    const auto refuse = [&](std::string_view why) {
        note(match, entry.line, film->actors[order.actor].name, fmt::format("twist: {}, не сделано", why));
    };
    if (match.cube.size != 2) return refuse("только на Кубе 2×2×2");
    const Fighter& fighter = match.fighters[fighters[order.actor]];
    const auto axes = turn_axes(qv_cube::face_of(match.cube, fighter.room), fighter.motion.facing);
    const auto move = arrow_move(axes, match.cube.size, order.arrow);
    if (!game::order_turn(match, fighter.number, move, match.tick + 1)) refuse("слой уже поворачивается");
}

// ---- What an actor does in a tick ----

// An ability or an ultimate that was asked for in the last tick, and did not begin.
void FilmRun::check_tried(const sim::Sim& match, ActorIndex actor) {
    const auto tried = std::exchange(states_[actor].tried, {});
    if (!tried.entry) return;
    const Fighter& fighter = match.fighters[fighters[actor]];
    const auto refuse = [&](std::string why) {
        note(match, tried.entry->line, film->actors[actor].name, std::move(why));
    };
    if (std::get<ActorOrder>(tried.entry->what).verb == Verb::ult) {
        if (fighter.ultimate.until == 0) refuse("ult: не началась");
        return;
    }
    const bool done = fighter.shield.phase != tried.shield || fighter.held.on != tried.aura ||
                      fighter.held.end != tried.held_until || fighter.guns != tried.guns;
    if (done || !fighter.ability || *fighter.ability > Ability::Eraser) return;
    const auto& config = match.config->fighter;
    const float needed = *fighter.ability == Ability::Shield ? config.shield.stamina_to_raise
                         : *fighter.ability == Ability::Heal ? config.heal.stamina_to_turn_on
                                                             : config.stamina_full / 100;
    const bool tired = static_cast<float>(fighter.stamina) < needed * config::stamina_per_point;
    refuse(fmt::format("ability {}: не сделано{}", word_of(*fighter.ability), tired ? ", нет выносливости" : ""));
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

Vec3 FilmRun::wanted_look(const sim::Sim& match, ActorIndex actor, const std::optional<Vec3>& way) {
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
    return way.value_or(Vec3{});
}

// The fire key turns the grenade on; letting it go throws.
void FilmRun::use_grenade(const sim::Sim& match, ActorIndex actor, bool faces, sim::Command& command) {
    State& state = states_[actor];
    const auto& hand = match.fighters[fighters[actor]].hand;
    if (hand.state == HandState::weapon_up || hand.state == HandState::raising) {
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
    if (!fighter.is_alive()) return {};
    command.crouch = state.crouches;

    const auto way = walk(match, actor);
    const Vec3 wanted = wanted_look(match, actor, way);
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

// ---- Places and the camera ----

Vec3 FilmRun::point_of(const sim::Sim& match, const Target& target, Room otherwise) const {
    if (const auto* actor = std::get_if<ActorIndex>(&target)) {
        const auto& motion = match.fighters[fighters[*actor]].motion;
        return motion.position + motion.up * chest;
    }
    const Spot& spot = std::get<Spot>(target);
    return point_in_room(*match.arena, match.cube, spot.room.value_or(otherwise), spot.at);
}

std::size_t FilmRun::shot_at(float seconds) const {
    const auto later = std::ranges::upper_bound(film->shots, seconds, {}, &CameraShot::start);
    return later == film->shots.begin() ? 0 : static_cast<std::size_t>(later - film->shots.begin() - 1);
}

// The Cube of a moment; a camera that does not ride stays where its room was.
const qv_cube::Cube& FilmRun::cube_at(Tick tick) const {
    const auto later = std::ranges::upper_bound(cubes_, tick, {}, &std::pair<Tick, qv_cube::Cube>::first);
    return later == cubes_.begin() ? cubes_.front().second : std::prev(later)->second;
}

Camera FilmRun::camera_of(const sim::Sim& match, std::size_t index, float seconds) const {
    const CameraShot& shot = film->shots[index];
    const auto& cube = shot.ride ? match.cube : cube_at(shot.start > 0 ? ticks_of(shot.start) : 0);
    Camera camera{.eye = point_in_room(*match.arena, cube, shot.room, shot.at)};
    camera.up = point_in_room(*match.arena, cube, shot.room, shot.at + Vec3{0, 0, 1}) - camera.eye;
    const auto* spot = std::get_if<Spot>(&shot.look);
    camera.look = spot ? point_in_room(*match.arena, cube, spot->room.value_or(shot.room), spot->at)
                       : point_of(match, shot.look, shot.room);
    if (shot.eyes) camera.eyes = fighters.front();
    if (index == 0 || !(shot.over > 0) || seconds >= shot.start + shot.over) return camera;

    const Camera before = camera_of(match, index - 1, seconds);
    const float part = std::clamp((seconds - shot.start) / shot.over, 0.0f, 1.0f);
    const float share = part * part * (3 - 2 * part);
    const auto mix = [&](Vec3 a, Vec3 b) { return a * (1 - share) + b * share; };
    camera.eye = mix(before.eye, camera.eye);
    camera.look = mix(before.look, camera.look);
    camera.up = geom::normalised(mix(before.up, camera.up)).value_or(camera.up);
    return camera;
}

Camera FilmRun::camera(const sim::Sim& match, float seconds) const {
    return camera_of(match, shot_at(seconds), seconds);
}

void set_gauges(sim::Sim& match, sim::FighterId number, const Gauges& gauges) {
    const Fighter& fighter = match.fighters[number];
    if (gauges.health) game::set_health(match, number, fighter.full_health * *gauges.health / 100);
    if (gauges.ultimate)
        game::set_ultimate(match, number,
                           static_cast<std::uint32_t>(std::uint64_t{game::full_bar(match)} * *gauges.ultimate / 100));
    if (gauges.stamina) {
        const float full = match.config->fighter.stamina_full * config::stamina_per_point;
        game::set_stamina(match, number, static_cast<std::uint32_t>(full * static_cast<float>(*gauges.stamina) / 100));
    }
}

Vec3 point_in_room(const arena::Arena& arena, const qv_cube::Cube& cube, Room room, Vec3 at) {
    const auto& frame = arena.frames[room];
    return geom::turned(cube.orientations[frame.block], map::to_block(frame, at));
}

}  // namespace qv_film
