#include <algorithm>
#include <fmt/format.h>
#include <fmt/ranges.h>

#include "qv_film/stage/catalogue.hpp"
#include "qv_film/stage/lanes.hpp"
#include "qv_film/stage/run.hpp"
#include "qv_match/looks.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/items.hpp"

// What fighters hold in their hands, and how they aim with it.
namespace qv_film::stage {

using namespace qv_sim;

// ---- Aiming down a passage ----

namespace {

struct DrillStep {
    std::string_view label;
    Tick from;
    Vec2 wish;
    bool crouch;
    float pitch;  // degrees up
};
constexpr DrillStep drill[] = {{"stand", 0, {}, false, 0},
                               {"run forward", 120, {0, 1}, false, 0},
                               {"walk back", 180, {0, -0.5f}, false, 0},
                               {"crouch", 270, {}, true, 0},
                               {"crouch, step right", 390, {1, 0}, true, 0},
                               {"look up", 480, {}, false, 40},
                               {"look down", 570, {}, false, -40}};

void run_drill(const StageRun& run, const sim::Sim& match, Tick tick, std::span<sim::Command> commands) {
    const auto next = std::ranges::find_if(drill, [&](const DrillStep& step) { return step.from > tick; });
    const DrillStep& step = *std::prev(next);
    auto& command = commands[run.player];
    command.wish = step.wish;
    command.crouch = step.crouch;
    const Vec3 up = match.fighters[run.player].motion.up, right = unit(cross(command.look, up));
    command.look = turned_about(right, command.look, step.pitch);
}

Weapon drill_weapon(Scene scene) {
    switch (scene) {
        case Scene::aim_pistol: return Weapon::Pistol;
        case Scene::aim_rifle: return Weapon::Rifle;
        case Scene::aim_sword: return Weapon::Sword;
        case Scene::aim_shotgun: return Weapon::Shotgun;
        case Scene::aim_railgun: return Weapon::Railgun;
        default: return Weapon::AutoRifle;
    }
}

constexpr float into_lane = 4;  // metres: the camera is behind the player

// A strip beside the lane, wide enough to step aside, and free floor where the camera looks over the shoulder.
bool has_strip(const Scout& scout, const Lane& lane) {
    const auto is_free = [&](int row, float aside) {
        return scout.is_open(lane.at(into_lane + static_cast<float>(row)).moved(right_of(lane.way()) * aside));
    };
    for (int row = -3; row < 0; ++row)
        if (!is_free(row, 0.8f)) return false;
    for (int row = 0; row <= 8; ++row)
        for (const float aside : {0.0f, 0.8f, 1.6f, 2.4f})
            if (!is_free(row, aside)) return false;
    return true;
}

template <class Fits>
std::optional<Lane> passage(const Scout& scout, Fits fits) {
    const auto rooms = scout.rooms();
    return first_of({18, 17, 16, 15}, [&](float length) -> std::optional<Lane> {
        for (const Lane& lane : clear_lanes(scout, rooms, length))
            if (fits(lane)) return lane;
        return {};
    });
}

}  // namespace

std::string aim_drill(StageSet& set) {
    const auto& scout = set.scout;
    const auto lane = passage(scout, [&](const Lane& possible) { return has_strip(scout, possible); });
    if (!lane) return "no clear lane with room around its start";

    const Weapon weapon = drill_weapon(set.plan.scene);
    const auto target = set.pick();
    std::vector<std::string> steps;
    for (const auto& step : drill) steps.push_back(fmt::format("{} from tick {}", step.label, step.from));
    set.say("stage: the player {} with a {} in room {}, fighter {} stands at the end of the lane; drill: {}",
            set.player, weapon_name(weapon), lane->start.room, target, fmt::join(steps, ", "));
    const Place own = lane->at(into_lane);
    set.put(set.player, own, scout.eyes(lane->end));
    set.put(target, lane->end, scout.eyes(own));
    set.plan.aims = true;

    if (set.plan.scene == Scene::aim_assault) {
        set.say("stage: the player fires the assault rifle from scene tick 30 to 160");
        set.plan.orders = {{.label = "fire", .tick = 30, .fighter = set.player, .fires = weapon},
                           {.label = "hold fire", .tick = 160, .fighter = set.player}};
        set.arm_all(set.player, weapon);
        return {};
    }
    set.plan.keys = run_drill;
    if (weapon == Weapon::Railgun)
        set.arm_all(set.player, weapon);
    else
        set.arm(set.player, weapon);
    return {};
}

std::string blocked_aim(StageSet& set) {
    const auto& scout = set.scout;
    constexpr float ahead = 3;
    const auto beside = [&](const Lane& lane) { return lane.at(into_lane + ahead).moved(right_of(lane.way()) * 0.1f); };
    const auto lane = passage(scout, [&](const Lane& possible) {
        return scout.is_open(possible.at(into_lane)) && scout.is_open(beside(possible));
    });
    if (!lane) return "no clear lane";

    const auto target = set.pick(), blocker = set.pick();
    const Place own = lane->at(into_lane);
    set.say(
        "stage: the player {} aims along a lane of room {} at fighter {}; fighter {} stands {} m ahead in the line of "
        "the eyes",
        set.player, lane->start.room, target, blocker, ahead);
    set.put(set.player, own, scout.eyes(lane->end));
    set.put(target, lane->end, scout.eyes(own));
    set.put(blocker, beside(*lane), scout.eyes(own));
    set.plan.aims = true;
    set.arm(set.player, Weapon::Pistol);
    return {};
}

// ---- Things on the floor ----

namespace {

struct ItemRows {
    Lane lane;
    Place player;
    std::vector<Place> near, far;
};

std::vector<Place> row_of_items(Place middle, Vec2 right, float from, float step) {
    std::vector<Place> places;
    for (int i = 0; i < 6; ++i) places.push_back(middle.moved(right * (from + step * (static_cast<float>(i) - 2.5f))));
    return places;
}

std::optional<ItemRows> find_rows(const Scout& scout, std::span<const Room> rooms, bool near_is_seen) {
    const auto is_floor = [&](Place place) { return scout.inside(place.at, 0.8f) && scout.outside_zones(place); };
    for (const float margin : {3.5f, 2.5f, 1.5f, 0.0f})
        for (const Lane& lane : clear_lanes(scout, rooms, margin + 21)) {
            const Place player = lane.at(margin);
            const auto is_seen = [&](Place place) {
                return scout.is_free(place) && scout.clear(scout.eyes(player), scout.over(place, 0.3f));
            };
            const Vec2 way = lane.way(), right = right_of(way);
            ItemRows rows{lane, player, row_of_items(player.moved(way * 5), right, 3.6f, 0.75f),
                          row_of_items(player.moved(way * 20), right, -1.6f, -0.75f)};
            if (scout.is_open(player) && std::ranges::all_of(rows.near, is_floor) &&
                std::ranges::all_of(rows.far, is_floor) && (!near_is_seen || std::ranges::all_of(rows.near, is_seen)))
                return rows;
        }
    return {};
}

// The player keeps looking at an item even if it moves.
void look_at_item(StageRun& run, const sim::Sim& match, sim::ItemId number) {
    const auto item = std::ranges::find(match.items, number, &sim::Item::number);
    if (item == match.items.end()) return;
    run.actor(run.player)->target = item->point + Scout(match).up(item->point) * 1.2f;
}

constexpr Tick eraser_after = 60, eraser_every = 180;

}  // namespace

std::string item_rows(StageSet& set) {
    const auto& scout = set.scout;
    auto rooms = scout.rooms();
    std::ranges::sort(rooms);
    set.sort_by_darkness(rooms);
    auto rows = find_rows(scout, rooms, true);
    if (!rows) rows = find_rows(scout, rooms, false);
    if (!rows) return "no clear lane long enough for the rows of items";
    const Room room = rows->player.room;
    const auto dark = set.dark_at(room);
    const bool erases = set.plan.scene == Scene::eraser_dark;
    if (erases && !dark) return "the room of the scene never goes dark";

    const Tick now = set.match.tick;
    set.say(
        "stage: the player {} in room {} ({}) looks along a lane; items in a row 5 m ahead on the right and 20 m ahead "
        "on the left; the room goes dark {}",
        set.player, room, qv_base::name_of(scout.biome(room)),
        dark ? fmt::format("at tick {}: --at-tick {} shows it dark", *dark, *dark - now + 30) : "never");
    set.put(set.player, rows->player, scout.eyes(rows->lane.end));
    set.clear_floor();
    sim::ItemId watched = 0;
    for (const auto* row : {&rows->near, &rows->far})
        for (std::size_t i = 0; i < row->size(); ++i) {
            const auto kind = static_cast<ItemKind>(i + 1);
            const auto most = kind < ItemKind::Medkit
                                  ? set.match.config->weapons.max_rounds(static_cast<Weapon>(kind)).value_or(1)
                                  : 0;
            const auto item = game::lay_item(set.match, kind, std::min(5u, most), scout.floor((*row)[i]));
            if (row == &rows->far && kind == ItemKind::Shotgun) watched = item;
        }
    set.plan.loop = [watched](StageRun& run, sim::Sim& match, Tick) { look_at_item(run, match, watched); };
    set.idle_in_light = true;
    if (!erases) return {};

    const Tick first = *dark - now + eraser_after;
    set.say(
        "stage: the player {} presses the key of the quantum eraser in dark room {} from tick {} of the scene, every "
        "{}: the ring grows from --at-tick {} to {}",
        set.player, room, first, eraser_every, first + 1, first + set.match.config->fighter.eraser.time);
    set.plan.keys = [first](const StageRun& run, const sim::Sim&, Tick tick, std::span<sim::Command> commands) {
        commands[run.player].ability = Ability::Eraser;
        commands[run.player].use_ability = tick >= first && (tick - first) % eraser_every == 0;
    };
    return {};
}

// ---- Swords and shields, seen from aside ----

namespace {

constexpr std::initializer_list<float> close = {3.0f, 3.5f, 4.0f, 4.5f};

std::optional<WatchedLane> close_pair(const Scout& scout, std::span<const Room> rooms,
                                      std::initializer_list<float> lengths) {
    return first_of(lengths, [&](float length) { return lane_framed(scout, rooms, close, length); });
}

// Seen from a place away from the walls, with nothing in front of it.
std::optional<WatchedLane> open_pair(const Scout& scout, std::span<const Room> rooms, float length) {
    for (const Lane& lane : clear_lanes(scout, rooms, length))
        if (auto found = framed(scout, lane, close);
            found && scout.inside(found->watcher.at, 4) && scout.has_view(found->watcher, found->look, 4.5f))
            return found;
    return {};
}

constexpr std::string_view no_pair = "no free place for two seen from aside";

}  // namespace

std::string sword_cut(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms();
    auto found = open_pair(scout, rooms, 1.6f);
    if (!found) found = close_pair(scout, rooms, {1.6f, 1.8f, 1.4f});
    if (!found) return std::string(no_pair);
    const auto& [lane, watcher, look] = *found;
    const auto striker = set.pick(), struck = set.pick();
    set.say("stage: fighter {} swings a sword at fighter {} in room {}, the player {} looks from the side", striker,
            struck, lane.start.room, set.player);
    set.put(striker, lane.start, scout.eyes(lane.end), Weapon::Sword);
    set.put(struck, lane.end, scout.eyes(lane.start));
    set.put(set.player, watcher, look);
    return {};
}

namespace {

constexpr Tick saber_loop = 240, saber_taken = 20, saber_away = 180, saber_swings[] = {90, 130};

std::uint8_t weapon_key(Weapon weapon) { return static_cast<std::uint8_t>(static_cast<int>(weapon) + 1); }

}  // namespace

std::string sabers(StageSet& set) {
    const auto& scout = set.scout;
    auto rooms = scout.rooms();
    if (set.plan.scene == Scene::saber_dark) set.sort_by_darkness(rooms);
    const auto found = close_pair(scout, rooms, {1.8f, 2.0f, 1.6f});
    if (!found) return std::string(no_pair);

    const auto& [lane, watcher, look] = *found;
    const auto blade_of = [&](FighterId fighter) { return qv_match::blade_of(set.match.seed, fighter); };
    const auto first = set.pick();
    std::vector<qv_match::Blade> blades{blade_of(first)};
    const auto new_blade = [&](const sim::Fighter& fighter) {
        return std::ranges::find(blades, blade_of(fighter.number)) == blades.end();
    };
    const auto new_race = StageSet::not_of(set.match.fighters[first].race);
    const auto second = set.pick(
        {[&](const sim::Fighter& fighter) { return new_blade(fighter) && new_race(fighter); }, new_blade, new_race});
    blades.push_back(blade_of(second));

    std::vector<std::size_t> row;
    std::vector<std::pair<FighterId, Place>> behind;
    for (int i = 1; i <= 3; ++i) {
        const Place place = lane.end.moved(lane.way() * (1.1f * static_cast<float>(i)));
        const bool is_left = std::ranges::any_of(set.match.fighters, [&](const sim::Fighter& fighter) {
            return set.is_idle(fighter.number) && new_blade(fighter);
        });
        if (!scout.inside(place.at, 0.8f) || !scout.is_open(place) || !is_left) break;
        behind.emplace_back(set.pick({new_blade}), place);
        row.push_back(behind.back().first);
        blades.push_back(blade_of(behind.back().first));
    }

    std::vector<std::string_view> colours;
    for (const auto blade : blades) colours.push_back(qv_base::name_of(blade));
    set.say(
        "stage: fighter {} takes its sword at tick {}, swings it at [{}] and puts it away at {}, in a loop of {}; "
        "fighter {} holds its sword out across, [{}] in a row behind it, blades [{}]; room {} ({}), the player {} "
        "looks from the side; the room goes dark {}",
        first, saber_taken, fmt::join(saber_swings, ", "), saber_away, saber_loop, second, fmt::join(row, ", "),
        fmt::join(colours, ", "), lane.start.room, qv_base::name_of(scout.biome(lane.start.room)), set.player,
        set.darkness_text(lane.start.room));
    set.put(first, lane.start, scout.eyes(lane.end));
    set.put(second, lane.end, scout.eyes(lane.start));
    set.put(set.player, watcher, look);
    for (const auto& [fighter, place] : behind) set.put(fighter, place, scout.eyes(lane.start));
    if (set.plan.scene == Scene::saber_dark) set.keep_in_rooms();
    set.arm(first, Weapon::Pistol);
    for (const auto& actor : set.plan.actors)
        if (actor.fighter != first && actor.fighter != set.player) set.arm(actor.fighter, Weapon::Sword);

    set.plan.keys = [first](const StageRun&, const sim::Sim&, Tick tick, std::span<sim::Command> commands) {
        const Tick now = tick % saber_loop;
        auto& command = commands[first];
        command.weapon = now == saber_taken  ? weapon_key(Weapon::Sword)
                         : now == saber_away ? weapon_key(Weapon::Pistol)
                                             : 0;
        command.fire = std::ranges::find(saber_swings, now) != std::end(saber_swings);
    };
    return {};
}

namespace {

constexpr Tick shield_loop = 240, shield_down = 150, shield_behind = 120;

// Each raises its own shield for a while, and fires while the other's is up.
void press_shields(FighterId fighter, const sim::Sim& match, Tick tick, Tick own, Tick other, sim::Command& command) {
    const auto since = [&](Tick start) { return (tick - start) % shield_loop; };
    command.ability = Ability::Shield;
    command.use_ability = tick >= own && (since(own) == 0 || since(own) == shield_down);
    const bool stands = tick >= other && since(other) >= 20 && since(other) < 140;
    const auto& gun = *match.fighters[fighter].gun(Weapon::Pistol);
    const bool loaded = gun && gun->loaded > 0;
    command.fire = stands && loaded;
    command.reload = !loaded;
}

}  // namespace

std::string shields(StageSet& set) {
    const auto& scout = set.scout;
    const auto found = close_pair(scout, scout.rooms(), {9.5f, 10.5f, 8.5f, 7.5f});
    if (!found) return std::string(no_pair);

    const auto& [lane, watcher, look] = *found;
    const auto opposite = set.pick({StageSet::not_of(set.match.fighters[set.player].race)}), third = set.pick();
    set.say(
        "stage: the player {} and fighter {} face each other behind photon shields in room {} ({}), fighter {} looks "
        "from the side (--follow); the player presses the key of the shield at ticks 0 and {} of a loop of {} (the "
        "shield opens, stands, shuts by the rules of the engine); each fires a pistol at the shield of the other "
        "while it stands; the other shield runs {} ticks behind",
        set.player, opposite, lane.start.room, qv_base::name_of(scout.biome(lane.start.room)), third, shield_down,
        shield_loop, shield_behind);
    const Place own = lane.middle().moved(lane.way() * -2.25f), across = lane.middle().moved(lane.way() * 2.25f);
    set.put(set.player, own, scout.eyes(across));
    set.put(opposite, across, scout.eyes(own));
    set.put(third, watcher, look);
    set.keep_in_rooms();
    set.arm(set.player, Weapon::Pistol);
    set.arm(opposite, Weapon::Pistol);
    set.plan.keys = [opposite](const StageRun& run, const sim::Sim& match, Tick tick,
                               std::span<sim::Command> commands) {
        press_shields(run.player, match, tick, 0, shield_behind, commands[run.player]);
        press_shields(opposite, match, tick, shield_behind, 0, commands[opposite]);
    };
    return {};
}

}  // namespace qv_film::stage
