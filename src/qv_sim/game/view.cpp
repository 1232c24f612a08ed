#include "qv_sim/game/view.hpp"

#include <algorithm>
#include <cmath>
#include <span>

#include "qv_cube/geometry.hpp"
#include "qv_cube/graph.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {

namespace {

constexpr float tick_seconds = 1.0f / 60;
constexpr float any_side = -2;          // the cone of a point that looks at everything
constexpr float wall_clearance = 0.3f;  // metres that points keep from walls and from each other

SightTable sight_table(const qv_cube::Cube& cube) {
    const qv_cube::Geometry& geometry = qv_cube::geometry(cube.size);
    const qv_cube::RoomGraph graph = qv_cube::room_graph(cube);
    const auto rooms = Room(qv_cube::room_count(cube.size));
    std::array<RoomSet, 6> faces;
    for (Room room = 0; room < rooms; ++room) faces[qv_cube::index(qv_cube::face_of(graph, room))].add(room);

    SightTable table;
    for (Room room = 0; room < rooms; ++room) {
        RoomSet& seen = table.sees.emplace_back(faces[qv_cube::index(qv_cube::face_of(graph, room))]);
        for (Room other : geometry.block_rooms[geometry.room_blocks[room]])
            if (other != qv_cube::no_room) seen.add(other);
    }
    return table;
}

float top_speed(const config::Config& config) {
    float factor = 1;
    for (const auto& [_, race] : config.races.races) factor = std::max(factor, race.ultimate.speed);
    return config.fighter.run_speed * factor;
}

// The places to lean to, in the viewer's frame. Those with a cone are higher up and only count for targets that lie
// that steeply below them.
struct Lean {
    float forward, side, up;  // a direction
    float length;             // metres; 0: as far as the viewer can run
    float cone = any_side;
};
constexpr float diagonal = 0.70710677f, steep = 0.70710677f, flat = 0.08715574f;
constexpr std::array<Lean, peek_points> leans = {{{0, 0, 0, 0},
                                                  {0, 0, 1, 1.25f},
                                                  {0.81915206f, 0, 0.5735764f, 0, -0.93969262f},
                                                  {1, 0, 0, 0},
                                                  {diagonal, diagonal, 0, 0},
                                                  {0, 1, 0, 0},
                                                  {-diagonal, diagonal, 0, 0},
                                                  {-1, 0, 0, 0},
                                                  {-diagonal, -diagonal, 0, 0},
                                                  {0, -1, 0, 0},
                                                  {diagonal, -diagonal, 0, 0},
                                                  {0.7f, 0, 0.714f, 4.2f, flat},
                                                  {0, 0.7f, 0.714f, 4.2f, flat},
                                                  {-0.7f, 0, 0.714f, 4.2f, flat},
                                                  {0, -0.7f, 0.714f, 4.2f, flat},
                                                  {0.35f, 0, 0.93675f, 4.2f, steep},
                                                  {0, 0.35f, 0.93675f, 4.2f, steep},
                                                  {-0.35f, 0, 0.93675f, 4.2f, steep},
                                                  {0, -0.35f, 0.93675f, 4.2f, steep}}};

void peek(const Sim& sim, const FighterView& view, std::size_t i) {
    const Lean& lean = leans[i];
    Vec3 point = view.eye;
    if (i > 0) {
        const auto [forward, side] = geom::frame_basis(view.up, view.look);
        const Vec3 way = forward * lean.forward + side * lean.side + view.up * lean.up;
        float length = lean.length > 0 ? std::min(lean.length, view.reach) : view.reach;
        if (const auto hit = arena::cast_ray(site(sim), arena::For::Sight, view.eye, way, length))
            length = std::max(hit->distance - wall_clearance, 0.0f);
        point = view.eye + way * length;
    }
    view.peeks[i] = point;
    view.cones[i] = lean.cone;
    for (std::size_t j = 0; j < i; ++j) {
        const Vec3 apart = point - view.peeks[j];
        if ((view.usable >> j & 1) != 0 && view.cones[j] == lean.cone &&
            dot(apart, apart) < wall_clearance * wall_clearance)
            return;
    }
    view.usable |= 1u << i;
}

// The i-th place to lean to; null if an earlier one serves as well.
const Vec3* peek_point(const Sim& sim, const FighterView& view, std::size_t i) {
    for (; view.peeked <= i; ++view.peeked) peek(sim, view, view.peeked);
    return (view.usable >> i & 1) != 0 ? &view.peeks[i] : nullptr;
}

bool looks_down_on(const FighterView& view, std::size_t i, Vec3 target) {
    if (view.cones[i] <= any_side) return true;
    const Vec3 above = view.peeks[i] - target;
    const float distance = length(above);
    return distance > 0.0001f && dot(above, view.up) >= view.cones[i] * distance;
}

// Whether the target could step out from behind a corner before the next update.
bool may_step_out(const Sim& sim, const FighterView& view, const Fighter& target) {
    const movement::Motion& motion = target.motion;
    const Vec3 drift = (motion.velocity - motion.up * dot(motion.velocity, motion.up)) * view.lead_seconds;
    const auto across = geom::normalised(cross(view.up, motion.position - view.eye));
    const Vec3 step = across ? *across * view.lead_reach : Vec3{};
    for (std::size_t i = 0; i < 2; ++i)
        if (const Vec3* from = peek_point(sim, view, i))
            for (const Vec3 side : {step, -step})
                if (arena::line_clear(site(sim), arena::For::Sight, *from, motion.position + drift + side)) return true;
    return false;
}

bool has_line_of_sight(const Sim& sim, const FighterView& view, const Fighter& target) {
    const arena::Site here = site(sim);
    const Vec3 center = middle(sim, target), eye = eyes(sim, target);
    for (std::size_t i = 0; i < peek_points; ++i) {
        const Vec3* from = peek_point(sim, view, i);
        if (!from || !looks_down_on(view, i, center)) continue;
        if (arena::line_clear(here, arena::For::Sight, *from, center) ||
            arena::line_clear(here, arena::For::Sight, *from, eye))
            return true;
    }
    return may_step_out(sim, view, target);
}

}  // namespace

View make_view(const Sim& sim) {
    return {sim.tick, sight_table(sim.cube), std::vector<SightTable>(sim.calendar->twists.size())};
}

FighterView view_of(const Sim& sim, View& view, FighterId number, Tick horizon, Tick lead) {
    const Fighter& fighter = sim.fighters[number];
    const float speed = top_speed(*sim.config);
    FighterView seen;
    seen.fighter = number;
    seen.room = fighter.room;
    seen.rooms = view.now.sees[fighter.room];
    const std::vector<Twist>& twists = sim.calendar->twists;
    const auto next = std::ranges::find_if(twists, [&](const Twist& twist) {
        return twist.seal <= qv_base::add_ticks(view.tick, horizon) && twist.commit >= view.tick;
    });
    if (next != twists.end()) {
        SightTable& after = view.after[static_cast<std::size_t>(next - twists.begin())];
        if (after.sees.empty()) {
            qv_cube::Cube turned = sim.cube;
            qv_cube::turn(turned, next->move);
            after = sight_table(turned);
        }
        seen.rooms |= after.sees[fighter.room];
        seen.twist_seen = true;
    }
    seen.eye = eyes(sim, fighter);
    seen.up = fighter.motion.up;
    seen.look = fighter.motion.facing;
    seen.velocity = fighter.motion.velocity;
    seen.reach = static_cast<float>(horizon) * tick_seconds * speed;
    seen.lead_seconds = static_cast<float>(lead) * tick_seconds;
    seen.lead_reach = seen.lead_seconds * speed;
    return seen;
}

bool shows(const Sim& sim, const FighterView& view, FighterId number) {
    if (number == view.fighter || hidden_from(sim, view.fighter, number)) return false;
    const Fighter& fighter = sim.fighters[number];
    if (const auto range = hidden_beyond(sim, fighter); range && !are_allies(sim, view.fighter, number) &&
                                                        distance(view.eye, middle(sim, fighter)) > view.reach + *range)
        return false;
    if (fighter.room != view.room && !view.rooms.has(fighter.room)) return false;
    if (!are_allies(sim, view.fighter, number) &&
        is_hidden_by_dark(sim, view.fighter, view.eye, middle(sim, fighter), view.reach))
        return false;
    return fighter.room == view.room || view.twist_seen || has_line_of_sight(sim, view, fighter);
}

FighterSet spectate_targets(const Sim& sim, FighterId fighter) {
    FighterSet others;
    for (const auto& other : sim.fighters)
        if (other.in_play && other.number != fighter) others.add(other.number);
    const auto partners = others & allies_of(sim, fighter);
    return sim.fighters[fighter].in_play || partners.empty() ? others : partners;
}

bool sees_segment(const Sim& sim, const FighterView& view, Vec3 from, Vec3 to) {
    const arena::Site here = site(sim);
    const float distance = length(to - from);
    if (!(distance > 0.0001f) || !std::isfinite(distance))
        return arena::line_clear(here, arena::For::Sight, view.eye, from);
    const Vec3 way = (to - from) / distance;
    const Vec3 far = from + way * std::max(distance - 0.25f, 0.0f);
    const Vec3 near = from + way * std::clamp(dot(view.eye - from, way), 0.0f, distance);
    return arena::line_clear(here, arena::For::Sight, view.eye, far) ||
           arena::line_clear(here, arena::For::Sight, view.eye, near);
}

}  // namespace qv_sim::game
