#include "qv_cube/darkness.hpp"

#include <algorithm>
#include <gtest/gtest.h>

#include "qv_base/invariant.hpp"
#include "qv_cube/lit_rooms.hpp"

namespace qv_cube {

// The fast answer must be the same as that of trying each room.
TEST(LitRooms, KnowWhichRoomsHoldThemTogether) {
    Stream stream{5};
    for (int size : {3, 5}) {
        const RoomTable table = room_table({.size = static_cast<std::uint8_t>(size)});
        for (int round = 0; round < 300; ++round) {
            RoomSet lit{0};
            for (Room room = 1; room < room_count(size); ++room)
                if (stream.below(10) < 8) lit.add(room);
            RoomSet expected;
            for (Room room : lit - RoomSet{0}) {
                const RoomSet rest = lit - RoomSet{room};
                if (reached(table, rest, 0) == rest) expected.add(room);
            }
            ASSERT_EQ(removable(table, lit, 0), expected);
        }
    }
}

TEST(Darkness, EndsWithTheFinalRoomAlone) {
    for (int size = 3; size <= max_size; ++size) {
        const Darkness darkness = match_darkness(size, 11);
        ASSERT_EQ(darkness.scramble.size(), static_cast<std::size_t>(size * size));
        Cube cube{.size = static_cast<std::uint8_t>(size)};
        for (Move move : darkness.scramble) turn(cube, move);

        RoomSet lit = all_rooms(size);
        for (std::size_t step = 0; step < darkness.steps.size(); ++step) {
            if (step < darkness.undo.size()) turn(cube, darkness.undo[step]);
            const RoomTable table = room_table(cube);
            std::array<int, 6> on_face{};
            for (Room room : darkness.steps[step]) {
                ASSERT_TRUE(lit.has(room));
                lit.remove(room);
                ++on_face[index(table.faces[room])];
            }
            ASSERT_EQ(reached(table, lit, darkness.final_room), lit) << "size " << size << " step " << step;
            if (size == 4)
                ASSERT_LE(darkness.steps[step].size(), 8u);
            else
                ASSERT_LE(*std::ranges::max_element(on_face), 1);
        }
        EXPECT_EQ(lit, RoomSet{darkness.final_room});
        EXPECT_EQ(cube, (Cube{.size = cube.size}));
    }
}

// Saved matches keep only the seed: what it leads to may never change.
TEST(Darkness, OfASeedIsFrozen) {
    const auto digest = [](const Darkness& darkness) {
        qv_base::Fnv1a hash;
        for (Move move : darkness.scramble) hash.byte(to_byte(move));
        for (const auto& step : darkness.steps) {
            hash.byte(255);
            for (Room room : step) hash.byte(static_cast<std::uint8_t>(room));
        }
        return hash.value;
    };
    EXPECT_EQ(digest(match_darkness(3, 1)), 0x70EB4C5C74805E32u);
    EXPECT_EQ(digest(match_darkness(4, 1)), 0xAA3D0C9FA0CF23A3u);
    EXPECT_EQ(digest(match_darkness(5, 1)), 0x29BE0A16AA85971Cu);
    EXPECT_EQ(digest(gather_darkness(4, 16, 1, {.search_turns = false, .nearest_first = true})), 0x7BFD6150653640D9u);
}

TEST(Darkness, FallsBackWhenNoSearchSucceeds) {
    for (const Darkness& darkness : {search_darkness(3, 4, 1, {.nodes = 1, .attempts = 2}),
                                     gather_darkness(3, 4, 1, {.nodes = 1, .attempts = 2})}) {
        EXPECT_TRUE(darkness.fallback);
        EXPECT_EQ(darkness.nodes, 2u);
        for (std::size_t step = 0; step < 4; ++step) EXPECT_TRUE(darkness.steps[step].empty());
        std::size_t dark = 0;
        for (const auto& step : darkness.steps) dark += step.size();
        EXPECT_EQ(dark, 53u);
    }
    EXPECT_THROW(search_darkness(2, 4, 1), qv_base::InvariantBroken);
    EXPECT_THROW(gather_darkness(4, 0, 1), qv_base::InvariantBroken);
}

}  // namespace qv_cube
