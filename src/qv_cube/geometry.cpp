#include "qv_cube/geometry.hpp"

#include <algorithm>
#include <tuple>

#include "qv_base/invariant.hpp"

namespace qv_cube {

using qv_base::invariant;

namespace {

Cell turned(int size, Cell cell, Orientation orientation) {
    Cell result;
    for (std::size_t i = 0; i < 3; ++i) {
        int doubled = size - 1;  // coordinates count from the middle of the Cube, doubled to stay whole
        for (std::size_t k = 0; k < 3; ++k)
            doubled += orientation_matrices[orientation][i][k] * (2 * cell[k] - (size - 1));
        result[i] = static_cast<std::uint8_t>(doubled / 2);
    }
    return result;
}

void add_block(Geometry& g, Cell cell) {
    std::array<Cell, orientation_count> cells;
    for (Orientation o = 0; o < orientation_count; ++o) cells[o] = turned(g.size, cell, o);

    const auto block = Block(g.home_cells.size());
    std::array<Room, 3> rooms{no_room, no_room, no_room};
    int faces = 0;
    for (auto face : all_faces) {
        if (!on_face(g.size, face, cell)) continue;
        rooms[axis_of(face)] = Room(g.room_blocks.size());
        g.room_blocks.push_back(block);
        g.home_faces.push_back(face);
        auto& places = g.room_places.emplace_back();
        for (Orientation o = 0; o < orientation_count; ++o)
            places[o] = place_at(g.size, turned_faces[o][index(face)], cells[o]);
        ++faces;
    }
    g.home_cells.push_back(cell);
    g.block_kinds.push_back(static_cast<BlockKind>(3 - faces));
    g.block_rooms.push_back(rooms);
    g.turned_cells.push_back(cells);
}

void add_blocks(Geometry& g) {
    const int n = g.size;
    for (int j = 0; j < n * n * n; ++j) {
        const Cell cell{static_cast<std::uint8_t>(j % n), static_cast<std::uint8_t>(j / n % n),
                        static_cast<std::uint8_t>(j / (n * n))};
        const bool outside = std::ranges::any_of(all_faces, [&](Face face) { return on_face(n, face, cell); });
        g.cell_blocks.push_back(outside ? Block(g.home_cells.size()) : no_block);
        if (outside) add_block(g, cell);
    }
}

Link link(int size, Face face, Cell cell, Axis axis, Side side) {
    const Face ahead = face_towards(axis, side);
    const bool ridge = on_face(size, ahead, cell);
    if (!ridge) cell[axis] = static_cast<std::uint8_t>(cell[axis] + sign(side));
    const Face neighbour = ridge ? ahead : face;
    return {neighbour, cell, place_at(size, neighbour, cell), ridge ? Border::ridge : Border::seam, axis, side};
}

void add_places(Geometry& g) {
    const int n = g.size;
    for (int place = 0; place < room_count(n); ++place) {
        const auto face = static_cast<Face>(place / (n * n));
        Cell cell;
        cell[axis_of(face)] = static_cast<std::uint8_t>(side_of(face) == Side::neg ? 0 : n - 1);
        cell[row_axis(face)] = static_cast<std::uint8_t>(place / n % n);
        cell[column_axis(face)] = static_cast<std::uint8_t>(place % n);

        std::array<Link, 4> links;
        std::size_t count = 0;
        for (Axis axis = 0; axis < 3; ++axis) {
            if (axis == axis_of(face)) continue;
            for (auto side : {Side::neg, Side::pos}) links[count++] = link(n, face, cell, axis, side);
        }
        std::ranges::sort(links, {}, [](const Link& l) { return std::tuple(l.border, l.axis, l.side); });
        g.place_faces.push_back(face);
        g.place_cells.push_back(cell);
        g.place_links.push_back(links);
    }
}

Geometry build(int size) {
    Geometry g;
    g.size = static_cast<std::uint8_t>(size);
    add_blocks(g);
    add_places(g);
    for (Axis axis = 0; axis < 3; ++axis)
        for (std::uint8_t layer = 0; layer < size; ++layer)
            for (std::uint8_t direction = 0; direction < 2; ++direction) g.moves.push_back({direction, axis, layer});
    return g;
}

}  // namespace

const Geometry& geometry(int size) {
    static const auto all = [] {
        std::array<Geometry, max_size - min_size + 1> sizes;
        for (int n = min_size; n <= max_size; ++n) sizes[static_cast<std::size_t>(n - min_size)] = build(n);
        return sizes;
    }();
    invariant(size >= min_size && size <= max_size, "the model of the Cube has every size a map can be named with");
    return all[static_cast<std::size_t>(size - min_size)];
}

}  // namespace qv_cube
