#include "qv_cube/cube.hpp"

#include <gtest/gtest.h>
#include <vector>

#include "qv_base/invariant.hpp"
#include "qv_cube/graph.hpp"

namespace qv_cube {

TEST(Geometry, NumbersRoomsPlacesAndBorders) {
    const Geometry& two = geometry(2);
    EXPECT_EQ(two.block_rooms[1], (std::array<Room, 3>{3, 4, 5}));
    EXPECT_EQ(two.room_places[0][0], 0);
    EXPECT_EQ(two.room_places[1][0], 8);
    EXPECT_EQ(two.room_places[2][0], 16);
    EXPECT_EQ(two.room_places[3][0], 4);

    auto neighbour_places = [](int size, Place place) {
        std::vector<Place> places;
        for (const Link& link : geometry(size).place_links[place]) places.push_back(link.place);
        return places;
    };
    EXPECT_EQ(neighbour_places(2, 0), (std::vector<Place>{8, 16, 2, 1}));
    EXPECT_EQ(neighbour_places(3, 4), (std::vector<Place>{1, 7, 3, 5}));

    for (int size = min_size; size <= max_size; ++size) {
        EXPECT_EQ(geometry(size).home_cells.size(), static_cast<std::size_t>(block_count(size)));
        EXPECT_EQ(geometry(size).room_blocks.size(), static_cast<std::size_t>(room_count(size)));
        EXPECT_EQ(geometry(size).moves.size(), static_cast<std::size_t>(6 * size));
    }
    EXPECT_THROW(geometry(11), qv_base::InvariantBroken);
}

TEST(Orientation, HasTheNumbersThatSavedMatchesUse) {
    constexpr std::array<Orientation, 24> published_inverses{0,  1,  2,  3,  4,  6,  5,  7,  9,  8,  10, 11,
                                                             16, 19, 17, 18, 12, 14, 15, 13, 22, 21, 20, 23};
    EXPECT_EQ(inverses, published_inverses);
    constexpr const char* published_faces[24] = {"012345", "103245", "102354", "013254", "104523", "014532",
                                                 "015423", "105432", "231045", "320145", "230154", "321054",
                                                 "450123", "451032", "541023", "540132", "234501", "324510",
                                                 "235410", "325401", "452310", "453201", "542301", "543210"};
    for (std::size_t o = 0; o < orientation_count; ++o)
        for (auto face : all_faces)
            EXPECT_EQ(static_cast<int>(index(turned_faces[o][index(face)])), published_faces[o][index(face)] - '0')
                << o;
}

TEST(Move, HasAByteAndAName) {
    for (int byte = 0; byte < 256; ++byte) {
        const auto move = move_from_byte(static_cast<std::uint8_t>(byte));
        ASSERT_EQ(move.has_value(), byte < 80 && (byte & 12) != 12) << byte;
        if (move) {
            EXPECT_EQ(to_byte(*move), byte);
        }
    }
    EXPECT_EQ(to_byte({1, 2, 9}), 75);
    EXPECT_EQ(move_name(2, {1, 0, 0}), "L'");
    EXPECT_EQ(move_name(2, {0, 1, 1}), "U'");
    EXPECT_EQ(move_name(10, {1, 2, 9}), "Z9-");
}

TEST(Cube, TurnsALayer) {
    Cube cube;
    turn(cube, {1, 0, 1});
    EXPECT_EQ(cube.orientations[1], 6);
    EXPECT_EQ(cell_of(cube, 1), (Cell{1, 0, 1}));
    EXPECT_EQ(cube.orientations[0], 0);
    turn(cube, {0, 0, 1});
    EXPECT_EQ(cube, Cube{});
    EXPECT_THROW(turn(cube, {0, 0, 2}), qv_base::InvariantBroken);
}

TEST(Cube, IsReadFromOrientations) {
    std::vector<Orientation> blocks(26);
    EXPECT_EQ(cube_from_orientations(3, blocks), Cube{.size = 3});
    EXPECT_FALSE(cube_from_orientations(4, blocks));
    blocks[0] = 24;
    EXPECT_FALSE(cube_from_orientations(3, blocks));
    blocks[0] = 1;  // lands on another corner that is still taken
    EXPECT_FALSE(cube_from_orientations(3, blocks));
}

TEST(Cube, KnowsTheRoomsAroundARoom) {
    const Neighbours expected{{{1, 1, Side::neg, Border::ridge},
                               {2, 2, Side::neg, Border::ridge},
                               {6, 1, Side::pos, Border::seam},
                               {12, 2, Side::pos, Border::seam}}};
    EXPECT_EQ(neighbours(Cube{}, 0), expected);
    EXPECT_EQ(room_at(Cube{.size = 3}, Face::x_pos, {1, 0, 0}), std::nullopt);
    EXPECT_EQ(block_at(Cube{.size = 3}, {1, 1, 1}), std::nullopt);
    EXPECT_EQ(block_at(Cube{.size = 3}, {0, 3, 1}), std::nullopt);
    EXPECT_THROW(place_of(Cube{}, 24), qv_base::InvariantBroken);

    const FaceGrid grid = face_grid(Cube{}, Face::x_neg);
    EXPECT_EQ(std::vector(grid.rooms().begin(), grid.rooms().end()), (std::vector<Room>{0, 6, 12, 18}));
}

// After any turns, every room has one place, and all ways to ask for it agree.
TEST(Cube, KeepsItsRoomsInOrderWhenTurned) {
    for (int size = min_size; size <= max_size; ++size) {
        Cube cube{.size = static_cast<std::uint8_t>(size)};
        const auto& moves = geometry(size).moves;
        for (std::size_t i = 0; i < 40; ++i) turn(cube, moves[i * 7 % moves.size()]);
        EXPECT_EQ(cube_from_orientations(size, cube.blocks()), cube);

        const RoomGraph graph = room_graph(cube);
        for (Room room = 0; room < room_count(size); ++room) {
            const Place place = place_of(cube, room);
            ASSERT_EQ(graph.rooms[place], room);
            ASSERT_EQ(room_at(cube, place), room);
            ASSERT_EQ(face_of(graph, room), face_of(cube, room));
            ASSERT_EQ(neighbours(graph, room), neighbours(cube, room));
            ASSERT_EQ(block_at(cube, cell_of(cube, block_of(size, room))), block_of(size, room));
        }
        EXPECT_EQ(rooms_within(graph, {0}, 0), RoomSet{0});
        EXPECT_EQ(rooms_within(graph, {0}, 3 * size).size(), static_cast<std::size_t>(room_count(size)));
    }
}

TEST(RoomGraph, SeesRoomsThatShareACorner) {
    const RoomGraph graph = room_graph(Cube{.size = 5});
    const Place middle = Place(2 * 5 + 2);
    EXPECT_EQ(around(graph, graph.rooms[middle]).size(), 9u);
    EXPECT_EQ(around(graph, graph.rooms[0]).size(), 8u);  // three rooms meet in a corner of the Cube
}

}  // namespace qv_cube
