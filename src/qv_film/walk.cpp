#include "qv_film/walk.hpp"

#include <algorithm>
#include <limits>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/nav/gate.hpp"
#include "qv_sim/nav/path.hpp"
#include "qv_sim/nav/route.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_film {
namespace {

using namespace qv_sim;

constexpr float arrived = 0.35f;  // metres
constexpr float beyond_gate = 1;  // into the next room
constexpr float least_progress = 0.25f;
constexpr Tick patience = 120;
constexpr Tick hesitation = 20, aside = 20;  // ticks: waits for somebody who may move on, then steps to the right
constexpr int most_yields = 10;
constexpr float near_by = 0.3f;      // metres between two bodies
constexpr float room_length = 1000;  // any number above the longest way through a room

Vec2 flat(Vec3 place) { return {place.x, place.y}; }

struct Blocker {
    Vec3 at;
    float reach = 0;      // from the middle of the one body to that of the other, where they touch
    bool stands = false;  // right in the way, and would be pushed along
};
std::optional<Blocker> who_blocks(const sim::Sim& match, const sim::Fighter& fighter, Vec3 way) {
    constexpr float still = 0.5f;  // metres a second
    const auto& config = *match.config;
    const Vec3 ahead = geom::normalised(way).value_or(Vec3{});
    std::optional<Blocker> found;
    const auto see = [&](const auto& other, float radius) {
        const Vec3 there = other.motion.position - fighter.motion.position;
        const float along = dot(there, ahead), reach = config.fighter.capsule_radius + radius;
        if (along <= 0 || length(there) >= reach + near_by || (found && found->stands)) return;
        found = {other.motion.position, reach,
                 length(other.motion.velocity) < still && length(there - ahead * along) < reach};
    };
    for (const sim::Fighter& other : match.fighters)
        if (other.number != fighter.number && other.is_alive()) see(other, config.fighter.capsule_radius);
    for (const sim::Guardian& guardian : match.guardians->all) see(guardian, config.guardian.capsule_radius);
    return found;
}

}  // namespace

// Only up to the next gate: what lies behind it may be elsewhere by then.
bool Walk::plan(const sim::Sim& match, const sim::Fighter& fighter) {
    const auto here = site(match);
    way_.clear();
    rooms_left_ = 0;
    planned_in_ = fighter.room;
    planned_on_ = match.cube;

    const Vec2 from = flat(arena::room_coords(here, fighter.room, fighter.motion.position));
    const auto walk_to = [&](Vec2 goal) {
        nav::Search search;
        if (!nav::find_path(*match.arena->grids[fighter.room], {}, false, search, from, goal)) return false;
        for (const Vec2 point : search.points) way_.push_back({fighter.room, point});
        return true;
    };
    if (room == fighter.room) {
        if (!walk_to(to)) return false;
        if (nav::free_at(*match.arena->grids[room], to)) way_.push_back({room, to});
        return true;
    }

    const auto graph = qv_cube::room_graph(match.cube);
    std::vector<Room> rooms;
    nav::find_route(here, graph, match.lit, {fighter.room, room, arena::floor_point(here, room, to)}, rooms);
    if (rooms.size() < 2) return false;
    rooms_left_ = rooms.size() - 1;
    const Room next = rooms[rooms.size() - 2];
    const auto passage = nav::passage_between(here, graph, fighter.room, next);
    if (!passage) return false;
    const auto gate = arena::gate_ends(here, fighter.room, passage->out);
    const Vec3 crossing = (gate.from + gate.to) / 2;
    if (!walk_to(flat(arena::room_coords(here, fighter.room, crossing)))) return false;
    way_.push_back({next, nav::point_past_border(here, next, passage->in, crossing, beyond_gate)});
    return true;
}

std::optional<Vec3> Walk::step(const sim::Sim& match, const sim::Fighter& fighter) {
    const auto here = site(match);
    const auto to_point = [&](const Point& point) {
        const Vec3 way = arena::floor_point(here, point.room, point.at) - fighter.motion.position;
        return way - fighter.motion.up * dot(way, fighter.motion.up);
    };
    const bool moved = fighter.room != planned_in_ || !(match.cube == planned_on_);
    if (moved || way_.empty()) {
        if (!plan(match, fighter)) {
            planned_in_ = qv_cube::no_room;
            if (match.calendar->turning_at(match.tick)) return Vec3{};  // the way may be there again afterwards
            end = End::no_way;
            return {};
        }
        if (moved) {
            best_ = std::numeric_limits<float>::max();
            progress_at_ = match.tick;
        }
    }
    while (way_.size() > 1 && length(to_point(way_.front())) <= arrived) way_.erase(way_.begin());

    Vec3 way = way_.empty() ? Vec3{} : to_point(way_.front());
    left = length(way);
    for (std::size_t i = 1; i < way_.size(); ++i)
        left += distance(arena::floor_point(here, way_[i - 1].room, way_[i - 1].at),
                         arena::floor_point(here, way_[i].room, way_[i].at));
    if (room == fighter.room && left <= arrived) {
        end = End::arrived;
        return {};
    }

    const float whole = left + static_cast<float>(rooms_left_) * room_length;
    if (whole <= best_ - least_progress) {
        best_ = whole;
        progress_at_ = match.tick;
    } else if (match.tick - progress_at_ > patience) {
        end = End::stuck;
        return {};
    }
    ahead = way;
    const auto blocker = who_blocks(match, fighter, way);
    if (blocker && blocker->stands && room == fighter.room &&
        distance(blocker->at, arena::floor_point(here, room, to)) < blocker->reach) {
        end = End::arrived;  // as near as it gets, as somebody stands there
        return {};
    }
    if (match.tick >= aside_until_ && yields_ < most_yields && blocker &&
        (blocker->stands || match.tick - progress_at_ > hesitation)) {
        ++yields_;
        aside_until_ = match.tick + aside;
        best_ = std::numeric_limits<float>::max();  // it may be pushed back, too
    }
    return match.tick < aside_until_ ? geom::frame_basis(fighter.motion.up, way).side : way;
}

}  // namespace qv_film
