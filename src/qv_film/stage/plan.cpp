#include "qv_film/stage/plan.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_film/stage/catalogue.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"

namespace qv_film::stage {
namespace {

using namespace qv_sim;

sim::Rounds full(const sim::Sim& match, Weapon weapon) {
    const auto& firearms = match.config->weapons.firearms;
    const auto firearm = firearms.find(weapon);
    const std::uint32_t magazine = firearm == firearms.end() ? 1 : firearm->second.magazine;
    const auto magazines = match.config->weapons.max_magazines;
    return {magazine, magazines == 0 ? 0 : magazine * (magazines - 1)};
}

// ---- Those without a part ----

Room far_room(const StageSet& set) {
    Room chosen = 0;
    float farthest = -1;
    for (Room room = 0; room < set.match.arena->layouts.size(); ++room) {
        if (set.scout.biome(room) == Biome::Forge) continue;
        const Vec3 middle = set.scout.floor({room, set.scout.middle()});
        float nearest = std::numeric_limits<float>::max();
        for (const StageActor& actor : set.plan.actors)
            nearest = std::min(nearest, distance(middle, set.match.fighters[actor.fighter].motion.position));
        if (nearest < farthest) continue;
        farthest = nearest;
        chosen = room;
    }
    return chosen;
}

Room last_lit_room(const StageSet& set) {
    Room chosen = 0;
    Tick latest = 0;
    for (Room room = 0; room < set.match.arena->layouts.size(); ++room) {
        const Tick dark = set.dark_at(room).value_or(qv_base::never);
        if (dark < latest) continue;
        latest = dark;
        chosen = room;
    }
    return chosen;
}

// The camera over the shoulder also shows the player's own back. A player who only watches turns until it hides nobody.
void keep_actors_visible(StageSet& set) {
    const auto found = std::ranges::find(set.plan.actors, set.player, &StageActor::fighter);
    const bool looks_on = found != set.plan.actors.end() && !found->fires && !found->spot && !found->mirage_of &&
                          found->strafe == 0 && !found->walks;
    const bool acts =
        (set.plan.keys && set.sights.empty()) ||
        std::ranges::any_of(set.plan.orders, [&](const StageOrder& order) { return order.fighter == set.player; });
    if (!looks_on || acts || set.plan.aims) return;

    const Scout& scout = set.scout;
    const float half = set.match.config->fighter.capsule_height / 2;
    std::vector<Vec3> bodies;
    for (const StageActor& actor : set.plan.actors)
        if (actor.fighter != set.player)
            bodies.push_back(set.match.fighters[actor.fighter].motion.position +
                             scout.up(set.match.fighters[actor.fighter].motion.position) * half);
    bodies.insert(bodies.end(), set.sights.begin(), set.sights.end());
    for (const auto& guardian : set.match.guardians->all)
        bodies.push_back(guardian.motion.position + scout.up(guardian.motion.position) * half);

    const Vec3 feet = set.match.fighters[set.player].motion.position;
    found->target = scout.most_shown(feet, found->target, bodies).aim;
    game::put_fighter(set.match, set.player, feet, found->target - feet - scout.up(feet) * scout.eye_height);
}

void park(StageSet& set, Room room) {
    std::vector<Place> places;
    for (float u = 1.5f; u < set.scout.side - 1; u += 2.5f)
        for (float v = 1.5f; v < set.scout.side - 1; v += 2.5f)
            if (const Place place{room, {u, v}}; set.scout.is_open(place)) places.push_back(place);
    const Place middle{room, set.scout.middle()};
    std::size_t next = 0;
    for (const auto& fighter : set.match.fighters) {
        if (std::ranges::find(set.plan.actors, fighter.number, &StageActor::fighter) != set.plan.actors.end()) continue;
        if (fighter.in_play)
            set.stand(fighter.number, next < places.size() ? places[next] : middle, set.scout.floor(middle));
        ++next;
    }
}

}  // namespace

std::string text_of(std::span<const StageOrder> orders) {
    std::string text;
    for (const StageOrder& order : orders)
        text += fmt::format("{}{} from tick {}", text.empty() ? "" : ", ", order.label, order.tick);
    return text;
}

StageSet::StageSet(sim::Sim& played, Scene wanted, FighterId eyes)
    : match(played),
      player(eyes),
      scout(played),
      plan{.scene = wanted, .player = eyes, .staged_at = played.tick},
      taken_{eyes} {}

StageSet::Wish StageSet::of(Race race) {
    return [=](const sim::Fighter& fighter) { return fighter.race == race; };
}
StageSet::Wish StageSet::not_of(Race race) {
    return [=](const sim::Fighter& fighter) { return fighter.race != race; };
}

FighterId StageSet::pick(std::initializer_list<Wish> wishes) {
    const auto take = [&](const Wish& fits) -> std::optional<FighterId> {
        for (const auto& fighter : match.fighters)
            if (!taken_.has(fighter.number) && (!fits || fits(fighter))) return fighter.number;
        return {};
    };
    std::optional<FighterId> found;
    for (const Wish& wish : wishes)
        if (!found) found = take(wish);
    if (!found) found = take({});
    if (!found) return player;
    taken_.add(*found);
    return *found;
}

void StageSet::stand(FighterId fighter, Place place, Vec3 target) {
    const Vec3 floor = scout.floor(place);
    game::put_fighter(match, fighter, floor, target - floor);
    // The grass that it stood in hides it no longer.
    match.fighters[fighter].concealed = false;
    match.fighters[fighter].cover_spent = 0;
}

StageActor& StageSet::put(FighterId fighter, Place place, Vec3 target, std::optional<Weapon> fires) {
    stand(fighter, place, target);
    return plan.actors.emplace_back(StageActor{.fighter = fighter, .target = target, .fires = fires});
}

void arm(sim::Sim& match, FighterId fighter, Weapon weapon) {
    game::Loadout loadout{.in_hand = weapon};
    if (weapon != Weapon::Sword) loadout.guns[static_cast<std::size_t>(weapon) - 1] = full(match, weapon);
    game::set_weapons(match, fighter, loadout);
}

void StageSet::arm_all(FighterId fighter, Weapon in_hand) {
    game::Loadout loadout{.in_hand = in_hand};
    for (std::size_t i = 0; i < loadout.guns.size(); ++i) loadout.guns[i] = full(match, static_cast<Weapon>(i + 1));
    game::set_weapons(match, fighter, loadout);
}

void StageSet::clear_floor() { game::clear_items(match); }

void StageSet::keep_in_rooms() {
    for (StageActor& actor : plan.actors) {
        const Room room = match.fighters[actor.fighter].room;
        actor.spot = Spot{room, arena::room_coords(scout.site, room, actor.target)};
    }
}

// ---- When ----

std::optional<Tick> StageSet::dark_at(Room room) const {
    constexpr Tick horizon = 30 * 60 * 60;
    for (const auto& blackout : match.mode->plan.blackouts)
        if (blackout.rooms.has(room) && blackout.at <= match.tick + horizon)
            return std::max(blackout.at, match.tick + 1);
    return {};
}

void StageSet::sort_by_darkness(std::vector<Room>& rooms) const {
    std::ranges::stable_sort(rooms, {}, [&](Room room) { return dark_at(room).value_or(qv_base::never); });
}

std::string StageSet::darkness_text(Room room) const {
    const auto dark = dark_at(room);
    if (!dark) return "never";
    return fmt::format("at tick {}: --at-tick {} and later show it dark", *dark, *dark - match.tick + 30);
}

const sim::Twist* StageSet::next_twist(Tick after) const {
    for (const auto& twist : match.calendar->twists)
        if (twist.announce <= match.tick && twist.warn < twist.seal && twist.seal > match.tick + after) return &twist;
    return nullptr;
}

int StageSet::layer_of(Room room, qv_cube::Axis axis) const {
    const float at = scout.floor({room, scout.middle()})[axis];
    const int size = match.cube.size;
    int layer = 0;
    for (int k = 1; k < size; ++k) layer += static_cast<float>(2 * k - size) * scout.side / 2 <= at;
    return layer;
}

std::expected<StagePlan, std::string> set_up(sim::Sim& match, Scene scene, FighterId player) {
    StageSet set(match, scene, player);
    if (auto fault = entry_of(scene).set_up(set); !fault.empty()) return std::unexpected(std::move(fault));
    keep_actors_visible(set);
    park(set, set.idle_in_light ? last_lit_room(set) : far_room(set));
    for (const StageActor& actor : set.plan.actors)
        if (actor.fires) set.arm(actor.fighter, *actor.fires);
    return std::move(set.plan);
}

}  // namespace qv_film::stage
