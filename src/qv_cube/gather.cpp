#include <algorithm>
#include <tuple>

#include "qv_base/invariant.hpp"
#include "qv_cube/darkness.hpp"
#include "qv_cube/lit_rooms.hpp"
#include "qv_cube/scramble.hpp"

namespace qv_cube {

using qv_base::invariant;

namespace {

// What all attempts share.
struct Task {
    int size;
    std::size_t length;  // turns, and so groups
    GatherLimits limits;
    Room final_room;
    RoomTable solved;
    Distances away;          // from the final room on the solved Cube
    std::size_t seed_count;  // seed rooms on each face; also the last steps, which alone may light them
};

struct Step {
    const RoomTable& before;
    const RoomTable& after;  // the turn of this step
    std::size_t left;        // steps, including this one
    RoomSet lit;
};

std::size_t count_in(const RoomSet& rooms, const std::array<Room, 4>& neighbours) {
    return static_cast<std::size_t>(std::ranges::count_if(neighbours, [&](Room room) { return rooms.has(room); }));
}

RoomSet bordering(const RoomTable& table, const RoomSet& rooms, const RoomSet& on) {
    RoomSet result;
    for (Room room : rooms)
        if (count_in(on, table.neighbours[room]) > 0) result.add(room);
    return result;
}

// The shortest way over candidates from the connected rooms to a lit one that is cut off; empty if there is none. Saved
// seeds depend on the order of the search: rooms by number, their neighbours by border.
RoomSet way_to_cut_off(const RoomTable& table, const RoomSet& connected, const RoomSet& cut_off,
                       const RoomSet& candidates) {
    std::array<Room, max_rooms> came_from;
    came_from.fill(no_room);
    std::vector<Room> found(connected.begin(), connected.end());
    for (std::size_t next = 0; next < found.size(); ++next)
        for (Room neighbour : table.neighbours[found[next]]) {
            if (cut_off.has(neighbour)) {
                RoomSet way;
                for (Room room = found[next]; !connected.has(room); room = came_from[room]) way.add(room);
                return way;
            }
            if (!candidates.has(neighbour) || connected.has(neighbour) || came_from[neighbour] != no_room) continue;
            came_from[neighbour] = found[next];
            found.push_back(neighbour);
        }
    return {};
}

struct Attempt {
    const Task& task;
    Stream stream;
    Keys keys{};
    RoomSet seeds{};
    std::vector<Move> drawn_turns{};  // when the search doesn't choose them

    std::uint32_t nodes = 0;
    std::vector<Move> turns{};
    std::vector<RoomSet> groups{};

    // Seed rooms lie far from the final room and light up last, so that the darkness begins all over the Cube.
    void pick_seed_rooms() {
        RoomSet others = all_rooms(task.size);
        others.remove(task.final_room);
        std::vector<Room> pool(others.begin(), others.end());
        std::ranges::sort(pool, {}, [&](Room room) { return std::tuple(task.away[room], keys[room], room); });
        pool.erase(pool.begin(), pool.begin() + 6 * task.size);
        std::ranges::sort(pool);

        auto take_one = [&](std::vector<Room> choice) {
            const Room room = choice[stream.below(choice.size())];
            std::erase(pool, room);
            seeds.add(room);
        };
        std::size_t missed = 0;
        for (Face face : all_faces)
            for (std::size_t i = 0; i < task.seed_count; ++i) {
                std::vector<Room> choice;
                std::ranges::copy_if(pool, std::back_inserter(choice),
                                     [&](Room room) { return task.solved.faces[room] == face; });
                if (choice.empty())
                    ++missed;
                else
                    take_one(std::move(choice));
            }
        for (; missed > 0 && !pool.empty(); --missed) take_one(pool);
    }

    std::vector<Move> turns_to_try(const LayerRun& run) {
        if (!task.limits.search_turns) return {drawn_turns[turns.size()]};
        auto moves = allowed_moves(task.size, run);
        for (std::size_t i = moves.size() - 1; i > 0; --i) std::swap(moves[i], moves[stream.below(i + 1)]);
        return moves;
    }

    bool search(const Cube& cube, const RoomTable& table, const RoomSet& lit, const LayerRun& run) {
        const std::size_t left = task.length - turns.size();
        if (left == 0) return lit == all_rooms(task.size);
        for (Move move : turns_to_try(run)) {
            if (nodes == task.limits.nodes) return false;
            ++nodes;
            Cube turned = cube;
            turn(turned, move);
            const RoomTable turned_table = room_table(turned);
            const RoomSet group = choose_group({table, turned_table, left, lit});
            if (group.empty()) {
                if (left == 1) return false;
                continue;
            }
            LayerRun turned_run = run;
            turned_run.add(move);
            turns.push_back(move);
            groups.push_back(group);
            if (search(turned, turned_table, lit | group, turned_run)) return true;
            turns.pop_back();
            groups.pop_back();
        }
        return false;
    }

    // The rooms that light up in a step, or none when the step can't be made.
    RoomSet choose_group(const Step& step) const {
        const std::size_t most = task.limits.rooms_a_step;
        const RoomSet unlit = all_rooms(task.size) - step.lit;
        if (step.left == 1) {
            const bool all_touch = bordering(step.before, unlit, step.lit) == unlit;
            return all_touch && unlit.size() <= most ? unlit : RoomSet{};
        }
        const bool seeds_wait = step.left > task.seed_count;
        const RoomSet open = seeds_wait ? unlit - seeds : unlit;
        const std::size_t steps_for_open = seeds_wait ? step.left - task.seed_count : step.left;
        const RoomSet candidates = bordering(step.before, open, step.lit);
        const std::size_t quota = std::min({most, open.size() / steps_for_open, candidates.size()});
        if (quota == 0) return {};

        RoomSet group;
        if (!reconnect(step, candidates, quota, group)) return {};
        if (!fill(step, candidates, quota, steps_for_open, group)) return {};
        return unlit.size() - group.size() > (step.left - 1) * most ? RoomSet{} : group;
    }

    // The turn may cut lit rooms off: the group has to bridge the gaps.
    bool reconnect(const Step& step, const RoomSet& candidates, std::size_t quota, RoomSet& group) const {
        while (true) {
            const RoomSet current = step.lit | group;
            const RoomSet connected = reached(step.after, current, task.final_room);
            if (connected == current) return true;
            const RoomSet way = way_to_cut_off(step.after, connected, current - connected, candidates - group);
            group |= way;
            if (way.empty() || group.size() > quota) return false;
        }
    }

    bool fill(const Step& step, const RoomSet& candidates, std::size_t quota, std::size_t steps_for_open,
              RoomSet& group) const {
        const bool seeds_wait = step.left > task.seed_count;
        const Distances layers = distances(step.after, all_rooms(task.size), step.lit | group);
        const std::uint32_t layer_count = *std::max_element(layers.begin(), layers.begin() + room_count(task.size));
        const bool hurry = layer_count + 2 >= steps_for_open;

        std::array<std::size_t, 6> on_face{}, on_home_face{};
        auto count = [&](Room room) {
            ++on_face[index(step.before.faces[room])];
            ++on_home_face[index(task.solved.faces[room])];
        };
        for (Room room : group) count(room);

        while (group.size() < quota) {
            const RoomSet current = step.lit | group;
            auto score = [&](Room room) {
                std::size_t seed_rank = 0;
                if (seeds_wait && hurry) seed_rank = layer_count - layers[room];
                if (!seeds_wait && seeds.has(room)) seed_rank = 1 + on_home_face[index(task.solved.faces[room])];
                const std::size_t far = task.limits.nearest_first
                                            ? task.away[room]
                                            : 8 - count_in(current, step.before.neighbours[room]) -
                                                  count_in(current, step.after.neighbours[room]);
                return std::tuple(seed_rank, on_face[index(step.before.faces[room])], far, keys[room]);
            };
            const RoomSet choice = bordering(step.after, candidates - group, current);
            if (choice.empty()) return false;
            const Room best = *std::ranges::min_element(choice, {}, score);
            group.add(best);
            count(best);
        }
        return true;
    }
};

}  // namespace

Darkness gather_darkness(int size, int scramble_length, std::uint64_t seed, const GatherLimits& limits) {
    invariant(scramble_length > 0, "a scramble of at least one move");
    invariant(limits.attempts > 0, "at least one draw");
    invariant(size > 2, "the Cube 2×2×2 goes dark by faces");

    Stream stream{seed};
    const Cube solved{.size = static_cast<std::uint8_t>(size)};
    const Room final_room = random_final_room(size, stream);
    const RoomTable table = room_table(solved);
    const int seed_count = std::min(limits.seed_rooms.value_or(size - 1), std::max(scramble_length - 2, 0));
    const Task task{size,
                    static_cast<std::size_t>(scramble_length),
                    limits,
                    final_room,
                    table,
                    distances(table, all_rooms(size), {final_room}),
                    static_cast<std::size_t>(seed_count)};

    Darkness darkness{.final_room = final_room};
    std::uint64_t first_seed = 0;
    while (darkness.attempt < limits.attempts) {
        const std::uint64_t attempt_seed = stream.next();
        if (++darkness.attempt == 1) first_seed = attempt_seed;
        Attempt attempt{task, {attempt_seed}};
        attempt.keys = random_keys(size, attempt.stream);
        attempt.pick_seed_rooms();
        if (!limits.search_turns) attempt.drawn_turns = random_moves(size, attempt_seed, scramble_length);

        const bool found = attempt.search(solved, table, {final_room}, {});
        darkness.nodes += attempt.nodes;
        if (!found) continue;
        darkness.scramble = std::move(attempt.turns);
        darkness.undo = undo(darkness.scramble);
        for (auto group = attempt.groups.rbegin(); group != attempt.groups.rend(); ++group)
            darkness.steps.emplace_back(group->begin(), group->end());
        return darkness;
    }

    RoomSet others = all_rooms(size);
    others.remove(final_room);
    std::vector<Room> candidates(others.begin(), others.end());
    std::ranges::sort(candidates, {}, [&](Room room) { return std::tuple(~task.away[room], room); });
    darkness.scramble = random_moves(size, first_seed, scramble_length);
    darkness.undo = undo(darkness.scramble);
    darkness.steps = darken_solved(table, size, task.length, candidates, final_room);
    darkness.fallback = true;
    return darkness;
}

}  // namespace qv_cube
