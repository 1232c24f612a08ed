#include "qv_sim/game/guardians.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "qv_cube/cube.hpp"
#include "qv_film/stage/catalogue.hpp"
#include "qv_film/stage/lanes.hpp"
#include "qv_film/stage/run.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"

// Guardians in a loop that shows all they do, and three that are left to themselves.
namespace qv_film::stage {

using namespace qv_sim;

namespace {

constexpr Tick walk_loop = 960, beam_loop = 720;

// ---- The loops: a guardian lives by its own rules, and its mind is told what to want ----

// Keeps a guardian from choosing a target by itself.
constexpr std::uint16_t never_senses = std::numeric_limits<std::uint16_t>::max();

sim::GuardianId spawn_guardian(sim::Sim& match, Place from, FighterId fighter) {
    const Vec3 point = Scout(match).floor(from), towards = match.fighters[fighter].motion.position;
    const auto number = game::add_guardian(match, point, towards - point);
    auto& guardian = *game::find_guardian(match, number);
    guardian.state = sim::GuardianState::rises;
    guardian.sense_in = game::rise_time;
    match.events.push_back(sim::GuardianCame{number, guardian.room, point});
    return number;
}

// Makes it walk to `to` from the tick `walks_from` on, and stand still before and after.
void lead(sim::Guardian& guardian, Tick now, Tick walks_from, Place to) {
    if (now < game::rise_time - 1) return;
    guardian.sense_in = never_senses;
    if (guardian.state == sim::GuardianState::rises) guardian.state = sim::GuardianState::waits;
    if (now != walks_from) return;
    guardian.route = {{to.room, to.at.x, to.at.y}};
    guardian.state = sim::GuardianState::returns;
}

void restore(sim::Sim& match, FighterId fighter) {
    if (match.fighters[fighter].is_alive()) game::set_health(match, fighter, match.fighters[fighter].full_health);
}

// Out of darkness, to the fighter, two blows, the shield under fire, and its end.
struct WalkLoop {
    Place start, stop;
    FighterId fighter = 0;
    std::optional<sim::GuardianId> number{};

    void operator()(StageRun&, sim::Sim& match, Tick tick) {
        constexpr Tick walks = 150, strikes = 336, rests = 430, shield_up = 480, shield_down = 660, dies = 720;
        const Tick now = tick % walk_loop;
        if (now == 0) {
            game::clear_items(match);
            number = spawn_guardian(match, start, fighter);
        }
        if (now == 0 || now == shield_up) restore(match, fighter);
        auto* guardian = number ? game::find_guardian(match, *number) : nullptr;
        if (!guardian) return;
        lead(*guardian, now, walks, stop);
        if (now < strikes || now >= rests) guardian->swing_rest = 2;
        guardian->threat_at.reset();
        if (now >= shield_up && now < shield_down) guardian->threat_at = match.tick;
        if (now == dies) guardian->health = 0;
    }
};

// Out of darkness, a few steps, and the black beam: at the fighter, then at its shield.
struct BeamLoop {
    Place start, stop;
    FighterId fighter = 0;
    Tick from = 0;
    std::optional<sim::GuardianId> number{};

    void operator()(StageRun&, sim::Sim& match, Tick) {
        constexpr Tick walks = 100, first = 200, second = 400;
        const Tick now = match.tick < from ? 0 : (match.tick - from) % beam_loop;
        if (now == 0) {
            game::set_stamina(match, fighter, std::numeric_limits<std::uint32_t>::max());
            restore(match, fighter);
            if (number) std::erase_if(match.guardians->all, [&](const auto& other) { return other.number == *number; });
            number.reset();
            if (match.tick >= from) number = spawn_guardian(match, start, fighter);
        }
        auto* guardian = number ? game::find_guardian(match, *number) : nullptr;
        if (!guardian) return;
        lead(*guardian, now, walks, stop);
        guardian->swing_rest = 2;
        if (now != first && now != second) return;
        guardian->scripted = true;
        game::order_beam(match, *number, game::middle(match, match.fighters[fighter]));
    }
};

// A guardian is broader than a fighter.
bool fits_guardian(const Scout& scout, const Lane& lane) {
    constexpr float beside = 0.9f, knee = 0.5f;
    return std::ranges::all_of(std::array{-beside, beside}, [&](float aside) {
        const Vec2 by = left_of(lane.way()) * aside;
        return scout.clear(scout.over(lane.start.moved(by), knee), scout.over(lane.end.moved(by), knee));
    });
}

// The longest lane that one picture shows, or else one that is seen piece by piece.
template <class Search>
std::optional<Lane> watched_first(std::initializer_list<float> lengths, Search search) {
    const auto whole = first_of(lengths, [&](float length) { return search(length, true); });
    return whole ? whole : first_of(lengths, [&](float length) { return search(length, false); });
}

// A place about 30 m from the guardian, in any room, that sees it; if `alone`, with nothing else in front of it.
std::optional<Place> far_place(const Scout& scout, Place stop, bool alone) {
    const Vec3 feet = scout.floor(stop), guardian = scout.over(stop, 1.5f);
    const auto sees = [&](Place place) {
        if (!alone) return scout.sees(place, guardian);
        return scout.has_view(place, guardian, 14) && scout.sees(place, guardian) &&
               scout.sees(place, scout.over(stop, 0.5f)) && scout.sees(place, scout.over(stop, 2.3f));
    };
    constexpr float wanted = 30, most_off = 4;
    std::optional<Place> best;
    float least_off = most_off;
    for (Room room = 0; room < scout.match.arena->layouts.size(); ++room)
        for (float u = 2; u <= 18; ++u)
            for (float v = 2; v <= 18; ++v) {
                const Place place{room, {u, v}};
                const float off = std::abs(distance(scout.floor(place), feet) - wanted);
                if (off > least_off || (best && off == least_off) || !scout.is_open(place) || !sees(place)) continue;
                best = place;
                least_off = off;
            }
    return best;
}

}  // namespace

std::string guardian_walk(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms();
    const bool far = set.plan.scene == Scene::guardian_far;
    std::optional<Place> watcher;
    const auto sights = [](const Lane& lane) {
        static constexpr std::initializer_list<float> heights{0.5f, 1.2f, 2.2f};
        const float path = lane.length() - 1.6f;
        return std::array<Sight, 5>{{{lane.start, heights},
                                     {lane.at(path * 0.33f), heights},
                                     {lane.at(path * 0.66f), heights},
                                     {lane.at(path), heights},
                                     {lane.end, {}}}};
    };
    const auto lane = watched_first({10.5f, 9.5f, 8.5f}, [&](float length, bool at_once) -> std::optional<Lane> {
        for (const Lane& possible : clear_lanes(scout, rooms, length)) {
            if (!fits_guardian(scout, possible)) continue;
            watcher = watcher_of(scout, possible, possible.at(length - 1.6f), {10, 9.5f, 10.5f, 9, 11, 8},
                                 sights(possible), at_once);
            if (watcher && far) watcher = far_place(scout, possible.at(length - 1.6f), at_once);
            if (watcher) return possible;
        }
        return {};
    });
    if (!lane)
        return far ? "no place 26 to 34 m from the guardian that sees it"
                   : "no lane watched from aside for the guardian";

    const Place stop = lane->at(lane->length() - 1.6f);
    const Vec3 guardian = scout.over(stop, 1.5f);
    const Place player = *watcher;
    const auto fighter = set.pick();
    set.say(
        "stage: the guardian of the universe (the view's) comes out in room {} ({}) and walks to fighter {}, which "
        "fires at it (--follow); the player looks from {:.1f} m (room {}); the ticks of the loop of {} are in the help "
        "of --stage",
        stop.room, qv_base::name_of(scout.biome(stop.room)), fighter, distance(scout.floor(player), scout.floor(stop)),
        player.room, walk_loop);
    set.put(set.player, player, scout.body(stop));
    set.put(fighter, lane->end, guardian);
    set.arm(fighter, Weapon::Pistol);
    if (far) set.arm(set.player, Weapon::Rifle);  // its scope brings the guardian nearer
    set.sights = bodies_at(scout, sights(*lane));
    set.plan.loop = WalkLoop{lane->start, lane->at(lane->length() - 1.1f), fighter};
    set.plan.keys = [fighter](const StageRun&, const sim::Sim&, Tick tick, std::span<sim::Command> commands) {
        const Tick now = tick % walk_loop;
        commands[fighter].fire = now >= 505 && now <= 707;
    };
    return {};
}

std::string guardian_beam(StageSet& set) {
    const auto& scout = set.scout;
    const bool in_dark = set.plan.scene == Scene::guardian_beam_dark;
    auto rooms = scout.rooms();
    if (in_dark) {
        std::erase_if(rooms, [&](Room room) { return !set.dark_at(room); });
        set.sort_by_darkness(rooms);
    }
    std::optional<Place> watcher;
    const auto hand = [](const Lane& lane) { return lane.at(3.3f); };
    const auto middle = [&](const Lane& lane) { return Place{lane.end.room, (hand(lane).at + lane.end.at) * 0.5f}; };
    const auto sights = [&](const Lane& lane) {
        static constexpr std::initializer_list<float> guardian{0.5f, 1.2f, 2.3f}, fighter{0.5f, 1.2f, 1.7f};
        return std::array<Sight, 2>{{{hand(lane), guardian}, {lane.end, fighter}}};
    };
    const auto lane =
        watched_first({12.5f, 11.5f, 10.5f, 9.5f}, [&](float length, bool at_once) -> std::optional<Lane> {
            for (const Lane& possible : clear_lanes(scout, rooms, length)) {
                if (!fits_guardian(scout, possible)) continue;
                watcher =
                    watcher_of(scout, possible, middle(possible), {9, 8.5f, 9.5f, 8, 10, 7}, sights(possible), at_once);
                if (watcher) return possible;
            }
            return {};
        });
    if (!lane) return "no lane watched from aside for the black beam of the guardian";

    const Place stop = hand(*lane);
    const Tick from = in_dark ? *set.dark_at(stop.room) : set.match.tick;
    const auto fighter = set.pick();
    set.say(
        "stage: the black beam of the guardian of the universe (the view's) in room {} ({}): it comes out at tick {} "
        "of the scene (--at-tick){}, shoots fighter {} (--follow) from {:.1f} m; the player looks from {:.1f} m; the "
        "ticks of the loop of {} are in the help of --stage, counted from there",
        stop.room, qv_base::name_of(scout.biome(stop.room)), from - set.match.tick,
        in_dark ? ", when the room goes dark" : "", fighter, distance(scout.floor(stop), scout.floor(lane->end)),
        distance(scout.floor(*watcher), scout.floor(middle(*lane))), beam_loop);
    set.put(set.player, *watcher, scout.body(middle(*lane)));
    set.put(fighter, lane->end, scout.over(stop, 1.5f));
    if (in_dark) set.keep_in_rooms();
    set.arm(fighter, Weapon::Pistol);
    set.sights = bodies_at(scout, sights(*lane));
    set.plan.loop = BeamLoop{lane->at(0.8f), stop, fighter, from};
    set.plan.keys = [=](const StageRun&, const sim::Sim& match, Tick, std::span<sim::Command> commands) {
        const Tick now = match.tick < from ? 0 : (match.tick - from) % beam_loop;
        commands[fighter].ability = Ability::Shield;
        commands[fighter].use_ability = now == 330 || now == 540;
    };
    return {};
}

// ---- Real ones ----

namespace {

// The free place of a room that is nearest to its middle.
std::optional<Place> free_place(const Scout& scout, Room room) {
    std::vector<Vec2> points;
    for (int u = 0; u <= 12; ++u)
        for (int v = 0; v <= 12; ++v)
            points.push_back(Vec2{static_cast<float>(u), static_cast<float>(v)} * (scout.side / 12));
    std::ranges::stable_sort(points, {}, [&](Vec2 at) { return length(at - scout.middle()); });
    for (const Vec2 at : points)
        if (scout.is_open({room, at})) return Place{room, at};
    return {};
}

struct Facing {
    Place player, guardian;
};
std::optional<Facing> face_guardian(const Scout& scout, Room room) {
    for (int i = 0; i < 16; ++i)
        for (const float back : {0.0f, 3.0f}) {
            const Place player{room, scout.middle() - heading(i, 16) * back},
                guardian = player.moved(heading(i, 16) * 7);
            if (scout.is_open(player) && scout.is_open(guardian) && scout.sees(player, scout.over(guardian, 0.5f)) &&
                scout.sees(player, scout.over(guardian, 1.3f)) && scout.sees(player, scout.over(guardian, 2.3f)))
                return Facing{player, guardian};
        }
    return {};
}

}  // namespace

std::string guardian_signs(StageSet& set) {
    const auto& scout = set.scout;
    std::optional<Facing> found;
    for (const Room room : scout.rooms())
        if (!found) found = face_guardian(scout, room);
    if (!found) return "no plain room with a free place 7 m ahead of the player";

    const Room own = found->player.room;
    const auto face = qv_cube::rooms_on_face(set.match.cube, qv_cube::face_of(set.match.cube, own));
    std::optional<Place> second, third;
    for (const Room room : face)
        if (!second && room != own) second = free_place(scout, room);
    if (!second) return "no other room of the face of the player with a free place";
    for (const Room room : face)
        for (const auto& next : qv_cube::neighbours(set.match.cube, room))
            if (!third && next.border == qv_cube::Border::ridge) third = free_place(scout, next.room);
    if (!third) return "no room over a ridge of the face of the player with a free place";

    set.say(
        "stage: the guardians of the universe (the engine's): one 7.0 m ahead of the player in room {} ({}); one in "
        "room {} of the face, one in room {} over a ridge",
        own, qv_base::name_of(scout.biome(own)), second->room, third->room);
    set.put(set.player, found->player, scout.over(found->guardian, 1.3f));
    const Vec3 feet = scout.floor(found->player);
    for (const Place& place : {found->guardian, *second, *third})
        game::add_guardian(set.match, scout.floor(place), feet - scout.floor(place));
    return {};
}

}  // namespace qv_film::stage
