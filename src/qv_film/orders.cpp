#include <fmt/format.h>

#include "qv_film/arrows.hpp"
#include "qv_film/run.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/sim/fighter.hpp"

// Gives a film's orders to the Cube, the guardians and the actors, and notes why some can't be carried out.
namespace qv_film {
namespace {

using namespace qv_sim;
using sim::Fighter;
using sim::HandState;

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

}  // namespace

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
        return note(match, entry.line, film->guardians[order.guardian].name,
                    fmt::format("{}: страж мёртв, не сделано", guardian_verb_words[order.verb]));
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

    const bool has_grenade = holds_grenade(fighter);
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
            state.tried.push_back({&entry});
            bare.remove(number);
            return;
        case Verb::ability:
            if (!fighter.ability) return refuse("ability: умение не выбрано");
            state.pressed.use_ability = true;
            state.tried.push_back({&entry, fighter.shield.phase, fighter.held.on, fighter.held.end, fighter.guns});
            return;
        case Verb::ult:
            if (fighter.ultimate.charge < game::full_bar(match))
                return refuse(fmt::format("ult: не заряжена, {}%", ultimate_percent(match, fighter)));
            state.pressed.ultimate = true;
            state.tried.push_back({&entry});
            return;
        case Verb::grenade:
            if (fighter.grenades == 0 && !has_grenade) return refuse("grenade: гранат нет");
            state.pressed.grenade = true;
            state.tried.push_back({&entry});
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
            state.tried.push_back({&entry});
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

bool holds_grenade(const Fighter& fighter) {
    return fighter.hand.state != HandState::weapon_up && fighter.hand.state != HandState::raising;
}

std::uint32_t ultimate_percent(const sim::Sim& match, const Fighter& fighter) {
    return static_cast<std::uint32_t>(std::uint64_t{fighter.ultimate.charge} * 100 / game::full_bar(match));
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

}  // namespace qv_film
