#include "qv_sim/worldgen/rooms.hpp"

#include <algorithm>
#include <gtest/gtest.h>

#include "qv_sim/config/loader.hpp"

namespace qv_sim::worldgen {

namespace {

std::vector<config::Biome> biomes_in_turn(int size) {
    std::vector<config::Biome> biomes;
    for (int room = 0; room < qv_cube::room_count(size); ++room)
        biomes.push_back(static_cast<config::Biome>(room % static_cast<int>(config::biome_count)));
    return biomes;
}

}  // namespace

TEST(Rooms, TheVariantsOfABiomeAreSharedOut) {
    const auto config = config::shared();
    const std::vector<config::Biome> all_forest(24, config::Biome::Forest);
    const auto table = layout_table(2, *config, all_forest, 7);
    for (std::uint8_t variant = 0; variant < 4; ++variant) EXPECT_EQ(std::ranges::count(table, variant), 6);
    EXPECT_EQ(table, layout_table(2, *config, all_forest, 7));
    EXPECT_NE(table, layout_table(2, *config, all_forest, 8));
}

TEST(Rooms, ARoomBuiltAloneIsTheSameAsAmongAll) {
    const auto config = config::shared();
    const auto biomes = biomes_in_turn(3);
    const auto rooms = generate_rooms(3, *config, biomes, 99);
    const auto table = layout_table(3, *config, biomes, 99);
    for (const std::size_t room : {0, 17, 53}) {
        const Room alone = generate_room(3, *config, qv_cube::Room(room), biomes[room], table[room], 99);
        EXPECT_EQ(alone.layout, rooms[room].layout);
        EXPECT_EQ(*alone.grid, *rooms[room].grid);
    }
}

TEST(Rooms, APieceThatSpoilsTheRoomIsDroppedWithItsDemands) {
    auto config = config::embedded();
    const config::ItemTemplate crate{config::PropKind::Crate, config::ItemBox{{2, 2}, {2, 2}, {2, 2}}};
    const config::Scatter crates{.item = crate, .count = {12, 12}, .area = config::AreaRoom{}, .gap = 1.8f};
    const config::Field all_lava{.zone = config::ZoneKind::Lava, .share = {1, 1}, .limits = {1, 1}};
    config.templates[std::size_t(config::Biome::Forge)].variants[0].pieces = {crates, all_lava};
    const Room room = generate_room(2, config, 5, config::Biome::Forge, 0, 1);
    EXPECT_EQ(room.attempts, 9);
    EXPECT_TRUE(room.layout.zones.empty());
    EXPECT_GE(room.layout.pieces.size(), 6u);
}

TEST(Rooms, PlainRoomsHaveFreeCorridorsAndCrates) {
    auto config = config::embedded();
    config.biomes.layouts = config::LayoutSource::Plain;
    for (std::uint64_t seed = 0; seed < 20; ++seed) {
        const Room room = generate_room(2, config, 5, config::Biome::Forge, 0, seed);
        EXPECT_TRUE(room.layout.zones.empty());
        EXPECT_GE(room.layout.pieces.size(), 4u);
        EXPECT_TRUE(nav::line_free(*room.grid, {10, 0.5f}, {10, 19}));
        EXPECT_TRUE(nav::line_free(*room.grid, {0.5f, 10}, {19, 10}));
    }
}

}  // namespace qv_sim::worldgen
