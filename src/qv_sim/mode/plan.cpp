#include "qv_sim/mode/plan.hpp"

#include <algorithm>
#include <array>
#include <utility>

#include "qv_base/invariant.hpp"
#include "qv_cube/darkness.hpp"
#include "qv_cube/scramble.hpp"
#include "qv_cube/solver.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/mode/timers.hpp"
#include "qv_sim/rng/stream.hpp"

namespace qv_sim::mode {

Tick beat(const config::FlowConfig& flow, int size) {
    const auto own = flow.sizes.find(static_cast<std::uint8_t>(size));
    return size > 2 && own != flow.sizes.end() ? own->second.event_interval : flow.event_interval;
}

std::vector<Twist> solve_twists(const config::FlowConfig& flow, const std::vector<qv_cube::Move>& moves, Tick from,
                                Tick beat) {
    std::vector<Twist> twists;
    for (const auto move : moves) {
        const Tick commit = from + beat;
        const Tick seal = commit - flow.twist_rotation;
        twists.push_back({move, from, seal - flow.twist_warning, seal, commit});
        from = commit;
    }
    return twists;
}

namespace {

struct Timing {
    Tick scramble_end = 0;
    Tick beat = 0;
    const config::FlowConfig& flow;
};

// The moves of the scramble divide its time evenly.
std::vector<Twist> scramble_twists(const Timing& timing, const std::vector<qv_cube::Move>& moves) {
    const auto share = [&](std::size_t part) {
        return static_cast<Tick>(part * std::uint64_t{timing.scramble_end} / moves.size());
    };
    std::vector<Twist> twists;
    for (std::size_t i = 0; i < moves.size(); ++i)
        twists.push_back({moves[i], share(i), share(i), share(i), share(i + 1)});
    return twists;
}

qv_cube::RoomSet set_of(const std::vector<Room>& rooms) {
    qv_cube::RoomSet set;
    for (const Room room : rooms) set.add(room);
    return set;
}

// What goes dark on the Cube of size 2: face after face, then the last face except two neighbouring rooms, then one of
// the two. Faces are those of the solved Cube, because the darkness begins only after it is solved.
struct DarknessOrder {
    std::vector<qv_cube::RoomSet> steps;
    Room final_room = 0;
};

DarknessOrder small_darkness(rng::Stream& stream) {
    const qv_cube::Cube solved;
    const auto final_face = qv_cube::all_faces[stream.below(6)];

    std::vector<qv_cube::Face> others, ring;
    for (const auto face : qv_cube::all_faces) {
        if (face != final_face) others.push_back(face);
        if (qv_cube::axis_of(face) != qv_cube::axis_of(final_face)) ring.push_back(face);
    }
    const auto last_but_one = stream.pick(ring);
    std::erase(others, last_but_one);
    for (std::uint32_t i = 4; i > 1; --i) std::swap(others[i - 1], others[stream.below(i)]);

    DarknessOrder order;
    const auto final_rooms = qv_cube::face_grid(solved, final_face);
    order.final_room = stream.pick(final_rooms.rooms());
    std::vector<Room> seam_neighbours;
    for (const auto& next : qv_cube::neighbours(solved, order.final_room))
        if (next.border == qv_cube::Border::seam) seam_neighbours.push_back(next.room);
    const Room last_dark = stream.pick(seam_neighbours);

    for (const auto face : others) order.steps.push_back(qv_cube::rooms_on_face(solved, face));
    order.steps.push_back(qv_cube::rooms_on_face(solved, last_but_one));
    order.steps.push_back(qv_cube::rooms_on_face(solved, final_face) - qv_cube::RoomSet{order.final_room, last_dark});
    order.steps.push_back({last_dark});
    return order;
}

void plan_small_cube(Plan& plan, const Timing& timing, rng::Stream moves, rng::Stream darkness) {
    const auto& counts = timing.flow.scramble_move_counts;
    const int count = moves.pick(counts);
    const auto scramble = qv_cube::random_scramble(moves.next_u64(), count);
    plan.scramble = scramble_twists(timing, scramble);

    qv_cube::Cube cube;
    for (const auto move : scramble) qv_cube::turn(cube, move);
    const auto solution = qv_cube::solve(cube);
    qv_base::invariant(solution && solution->size() == scramble.size(),
                       "a scramble of exact depth N is solved in N quarter turns");
    qv_cube::Stream coins{moves.next_u64()};
    plan.solve =
        solve_twists(timing.flow, qv_cube::play_solver_moves(cube, *solution, coins), timing.scramble_end, timing.beat);
    plan.solved_at = plan.solve.back().commit;

    auto order = small_darkness(darkness);
    plan.final_room = order.final_room;
    for (auto& rooms : order.steps) {
        const auto step = static_cast<std::uint8_t>(plan.blackouts.size() + 1);
        const Tick dark = plan.solved_at + step * timing.beat;
        plan.blackouts.push_back({step, rooms, dark - timing.beat, dark - timing.flow.blackout_flash_lead, dark});
    }
}

// On larger Cubes rooms go dark half a beat after each turn, while the Cube is still being solved.
void plan_large_cube(Plan& plan, const Timing& timing, int size, rng::Stream darkness) {
    const auto drawn = qv_cube::match_darkness(size, darkness.next_u64());
    plan.scramble = scramble_twists(timing, drawn.scramble);
    plan.solve = solve_twists(timing.flow, drawn.undo, timing.scramble_end, timing.beat);
    plan.solved_at = plan.solve.back().commit;
    plan.final_room = drawn.final_room;
    for (std::size_t i = 0; i < drawn.steps.size(); ++i) {
        if (drawn.steps[i].empty()) continue;
        const Tick turned = timing.scramble_end + static_cast<Tick>(i + 1) * timing.beat;
        const Tick dark = turned + timing.beat / 2;
        const Tick flicker = dark - timing.flow.blackout_flash_lead;
        const Tick announce = i < drawn.undo.size() ? std::min(flicker, turned) : dark - timing.beat;
        const auto step = static_cast<std::uint8_t>(plan.blackouts.size() + 1);
        plan.blackouts.push_back({step, set_of(drawn.steps[i]), announce, flicker, dark});
    }
}

}  // namespace

void set_final_phases(Plan& plan, const config::Config& config) {
    const auto& flow = config.flow;
    plan.final_at = plan.blackouts.empty() ? plan.solved_at : plan.blackouts.back().at;
    plan.sudden_at = qv_base::add_ticks(plan.final_at, flow.sudden_death_delay);
    const std::uint64_t health = std::uint64_t{config.fighter.max_health} * config::ticks_per_second;
    const auto longest = (health + flow.sudden_death_damage - 1) / flow.sudden_death_damage;
    plan.sudden_end = qv_base::add_ticks(plan.sudden_at, qv_base::saturate<Tick>(longest));
}

Plan battle_royale_plan(const config::Config& config, int size, std::uint64_t seed) {
    const Timing timing{config.flow.scramble_duration, beat(config.flow, size), config.flow};
    Plan plan{.scramble_end = timing.scramble_end, .darkness = true};
    const auto darkness = rng::Stream::from_seed(seed, 2);
    if (size == 2)
        plan_small_cube(plan, timing, rng::Stream::from_seed(seed, 1), darkness);
    else
        plan_large_cube(plan, timing, size, darkness);
    set_final_phases(plan, config);
    return plan;
}

}  // namespace qv_sim::mode
