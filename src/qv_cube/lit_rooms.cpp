#include "qv_cube/lit_rooms.hpp"

#include <algorithm>

#include "qv_base/invariant.hpp"
#include "qv_cube/graph.hpp"

namespace qv_cube {

RoomTable room_table(const Cube& cube) {
    const RoomGraph graph = room_graph(cube);
    RoomTable table;
    for (Room room = 0; room < room_count(cube.size); ++room) {
        table.faces[room] = face_of(graph, room);
        const Neighbours across = neighbours(graph, room);
        for (std::size_t i = 0; i < across.size(); ++i) table.neighbours[room][i] = across[i].room;
    }
    return table;
}

RoomSet all_rooms(int size) {
    RoomSet rooms;
    for (Room room = 0; room < room_count(size); ++room) rooms.add(room);
    return rooms;
}

RoomSet reached(const RoomTable& table, const RoomSet& lit, Room from) {
    RoomSet open = lit;
    open.remove(from);
    std::array<Room, max_rooms> found;
    found[0] = from;
    for (std::size_t next = 0, count = 1; next < count; ++next)
        for (Room neighbour : table.neighbours[found[next]])
            if (open.has(neighbour)) {
                open.remove(neighbour);
                found[count++] = neighbour;
            }
    return lit - open;
}

Distances distances(const RoomTable& table, const RoomSet& lit, const RoomSet& from) {
    Distances result;
    result.fill(unreached);
    std::vector<Room> found;
    for (Room room : from) {
        result[room] = 0;
        found.push_back(room);
    }
    for (std::size_t next = 0; next < found.size(); ++next)
        for (Room neighbour : table.neighbours[found[next]])
            if (lit.has(neighbour) && result[neighbour] == unreached) {
                result[neighbour] = result[found[next]] + 1;
                found.push_back(neighbour);
            }
    return result;
}

namespace {

// Finds the articulation points of the lit rooms by a depth-first search: rooms with a branch from which no border
// leads back above them.
struct Walk {
    static constexpr std::uint16_t dark = 0xFFFF;

    const RoomTable& table;
    std::array<std::uint16_t, max_rooms> order{};  // 0 for lit rooms still to be seen
    std::uint16_t count = 0;
    RoomSet needed{};

    std::uint16_t visit(Room room) {
        const std::uint16_t own = order[room] = ++count;
        std::uint16_t highest = own;
        for (Room next : table.neighbours[room]) {
            std::uint16_t back_to = order[next];
            if (back_to == 0) {
                back_to = visit(next);
                if (back_to >= own) needed.add(room);
            }
            highest = std::min(highest, back_to);
        }
        return highest;
    }
};

}  // namespace

RoomSet removable(const RoomTable& table, const RoomSet& lit, Room final_room) {
    Walk walk{table};
    walk.order.fill(Walk::dark);
    for (Room room : lit) walk.order[room] = 0;
    walk.visit(final_room);
    walk.needed.add(final_room);
    const std::size_t cut_off = lit.size() - walk.count;
    if (cut_off == 0) return lit - walk.needed;
    if (cut_off > 1) return {};
    for (Room room : lit)
        if (walk.order[room] == 0) return {room};
    return {};
}

Room random_final_room(int size, Stream& stream) {
    const Geometry& g = geometry(size);
    std::vector<Room> candidates;
    for (Room room = 0; room < room_count(size); ++room)
        if (size == 2 || g.block_kinds[g.room_blocks[room]] != BlockKind::corner) candidates.push_back(room);
    return candidates[stream.below(candidates.size())];
}

Keys random_keys(int size, Stream& stream) {
    Keys keys{};
    for (int room = 0; room < room_count(size); ++room) keys[static_cast<std::size_t>(room)] = stream.next();
    return keys;
}

std::vector<std::vector<Room>> darken_solved(const RoomTable& table, int size, std::size_t turns,
                                             const std::vector<Room>& candidates, Room final_room) {
    std::vector<std::vector<Room>> steps(turns);
    RoomSet lit = all_rooms(size);
    while (lit.size() > 1) {
        RoomSet dark;
        std::array<bool, 6> face_done{};
        RoomSet open = removable(table, lit, final_room);
        for (Room room : candidates) {
            bool& done = face_done[index(table.faces[room])];
            if (done || !open.has(room)) continue;
            done = true;
            dark.add(room);
            lit.remove(room);
            open = removable(table, lit, final_room);
        }
        qv_base::invariant(!dark.empty(), "a lit room besides the final one");
        steps.emplace_back(dark.begin(), dark.end());
    }
    return steps;
}

}  // namespace qv_cube
