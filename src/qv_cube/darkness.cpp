#include "qv_cube/darkness.hpp"

#include <algorithm>
#include <tuple>

#include "qv_base/invariant.hpp"
#include "qv_cube/lit_rooms.hpp"
#include "qv_cube/scramble.hpp"

namespace qv_cube {

using qv_base::invariant;

namespace {

// The Cube at each step while its scramble is undone, worked out on demand: most searches end early.
struct Undoing {
    Cube cube;
    std::vector<Move> moves{};
    std::vector<RoomTable> tables{};

    // Keeps the storage of the tables: a draw starts many times.
    void start(int size, const Darkness& darkness) {
        cube = {.size = static_cast<std::uint8_t>(size)};
        for (Move move : darkness.scramble) turn(cube, move);
        moves = darkness.undo;
        tables.clear();
        tables.reserve(moves.size());
    }
    const RoomTable& at(std::size_t step) {
        step = std::min(step, moves.size() - 1);  // after that the Cube no longer turns
        while (tables.size() <= step) {
            turn(cube, moves[tables.size()]);
            tables.push_back(room_table(cube));
        }
        return tables[step];
    }
};

// Looks for a room to darken on each face, step by step, with backtracking.
struct Search {
    Undoing& undoing;
    const std::vector<Room>& candidates;
    Room final_room;
    SearchLimits limits;

    RoomSet lit;
    std::vector<std::vector<Room>> steps{};
    std::uint32_t nodes = 0;

    RoomSet may_go_dark(std::size_t step) {
        const RoomSet now = removable(undoing.at(step), lit, final_room);
        if (!limits.look_ahead || step + 1 >= undoing.moves.size() || now.empty()) return now;
        return now & removable(undoing.at(step + 1), lit, final_room);
    }

    bool darken_from(std::size_t step) {
        constexpr std::size_t most_steps_when_solved = 600;
        if (lit.size() == 1) return true;
        if (step == undoing.moves.size() + most_steps_when_solved) return false;
        std::array<bool, 6> faces{};
        for (Room room : lit)
            if (room != final_room) faces[index(undoing.at(step).faces[room])] = true;
        steps.emplace_back();
        if (darken_faces(step, faces, 0)) return true;
        steps.pop_back();
        return false;
    }

    bool darken_faces(std::size_t step, const std::array<bool, 6>& faces, std::size_t face) {
        while (face < faces.size() && !faces[face]) ++face;
        if (face == faces.size()) return darken_from(step + 1);
        const RoomSet open = may_go_dark(step);
        const auto& face_of = undoing.at(step).faces;
        for (Room room : candidates) {
            if (!lit.has(room) || index(face_of[room]) != face) continue;
            if (nodes == limits.nodes) return false;
            ++nodes;
            if (!open.has(room)) continue;
            lit.remove(room);
            steps[step].push_back(room);
            if (darken_faces(step, faces, face + 1)) return true;
            steps[step].pop_back();
            lit.add(room);
        }
        return false;
    }
};

}  // namespace

Darkness search_darkness(int size, int scramble_length, std::uint64_t seed, const SearchLimits& limits) {
    invariant(size > 2, "the Cube 2×2×2 goes dark by faces");
    invariant(scramble_length > 0, "a scramble of at least one move");
    invariant(limits.attempts > 0, "at least one scramble is drawn");

    Stream stream{seed};
    const Room final_room = random_final_room(size, stream);
    const RoomTable solved = room_table({.size = static_cast<std::uint8_t>(size)});
    const Distances away = distances(solved, all_rooms(size), {final_room});

    Darkness first;
    std::vector<Room> first_candidates;
    std::uint32_t nodes = 0;
    Undoing undoing;
    for (std::uint32_t attempt = 1; attempt <= limits.attempts; ++attempt) {
        Darkness darkness{.scramble = random_moves(size, stream.next(), scramble_length),
                          .final_room = final_room,
                          .attempt = attempt};
        darkness.undo = undo(darkness.scramble);
        const Keys keys = random_keys(size, stream);

        RoomSet others = all_rooms(size);
        others.remove(final_room);
        std::vector<Room> candidates(others.begin(), others.end());
        std::ranges::sort(candidates, {}, [&](Room room) { return std::tuple(~away[room], keys[room], room); });

        undoing.start(size, darkness);
        Search search{undoing, candidates, final_room, limits, all_rooms(size)};
        const bool found = search.darken_from(0);
        darkness.nodes = nodes += search.nodes;
        if (found) {
            darkness.steps = std::move(search.steps);
            return darkness;
        }
        if (attempt == 1) {
            first = std::move(darkness);
            first_candidates = std::move(candidates);
        }
    }
    first.steps = darken_solved(solved, size, first.undo.size(), first_candidates, final_room);
    first.fallback = true;
    first.attempt = limits.attempts;
    first.nodes = nodes;
    return first;
}

Darkness match_darkness(int size, std::uint64_t seed) {
    return size == 4 ? gather_darkness(size, size * size, seed) : search_darkness(size, size * size, seed);
}

}  // namespace qv_cube
