#include "qv_cube/graph.hpp"

#include "qv_base/invariant.hpp"

namespace qv_cube {

namespace {

Place checked_place(const RoomGraph& graph, Room room) {
    const Place place = graph.places.at(room);
    qv_base::invariant(place < room_count(graph.size), "place number out of range");
    return place;
}

}  // namespace

RoomGraph room_graph(const Cube& cube) {
    const Geometry& g = geometry(cube.size);
    RoomGraph graph{.size = cube.size};
    for (Room room = 0; room < room_count(cube.size); ++room) {
        const Place place = g.room_places[room][cube.orientations[g.room_blocks[room]]];
        graph.places[room] = place;
        graph.rooms[place] = room;
    }
    return graph;
}

Face face_of(const RoomGraph& graph, Room room) {
    return static_cast<Face>(checked_place(graph, room) / (graph.size * graph.size));
}

Neighbours neighbours(const RoomGraph& graph, Room room) {
    const auto& links = geometry(graph.size).place_links[checked_place(graph, room)];
    Neighbours all;
    for (std::size_t i = 0; i < 4; ++i)
        all[i] = {graph.rooms[links[i].place], links[i].axis, links[i].side, links[i].border};
    return all;
}

RoomSet neighbour_set(const RoomGraph& graph, Room room) {
    RoomSet rooms;
    for (const auto& neighbour : neighbours(graph, room)) rooms.add(neighbour.room);
    return rooms;
}

RoomSet around(const RoomGraph& graph, Room room) {
    RoomSet seen_once, seen_twice;
    RoomSet result = neighbour_set(graph, room);
    for (Room neighbour : result) {
        const RoomSet next = neighbour_set(graph, neighbour);
        seen_twice |= seen_once & next;
        seen_once |= next;
    }
    result |= seen_twice;
    result.add(room);
    return result;
}

RoomSet rooms_within(const RoomGraph& graph, const RoomSet& from, int steps) {
    RoomSet reached = from;
    RoomSet added = from;
    for (int step = 0; step < steps && !added.empty(); ++step) {
        RoomSet next;
        for (Room room : added) next |= around(graph, room);
        added = next - reached;
        reached |= added;
    }
    return reached;
}

}  // namespace qv_cube
