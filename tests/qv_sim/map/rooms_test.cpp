#include "qv_sim/map/rooms.hpp"

#include <algorithm>
#include <gtest/gtest.h>

#include "qv_sim/config/races.hpp"

namespace qv_sim::map {
namespace {

using config::Race;

config::RacesConfig races_at_home() {
    config::RacesConfig races;
    for (std::uint8_t i = 0; i < config::race_count; ++i)
        races.races[static_cast<Race>(i)].home_biome = static_cast<Biome>(i);
    return races;
}

}  // namespace

TEST(Rooms, APickedRaceWithoutAFaceGetsOne) {
    const auto races = races_at_home();
    for (std::uint64_t seed = 0; seed < 50; ++seed) {
        const auto drawn = random_faces(races, {}, seed);
        auto sorted = drawn, all = config::face_biomes;
        std::ranges::sort(sorted);
        std::ranges::sort(all);
        EXPECT_EQ(sorted, all);

        auto with_garden = drawn;
        with_garden[5] = Biome::Garden;
        EXPECT_EQ(random_faces(races, std::array{Race::Plants}, seed), with_garden);

        // Faces of picked races are left alone, and the order of the picks makes no difference.
        const auto home = static_cast<Race>(drawn[5]);
        auto beside = drawn;
        beside[4] = Biome::Garden;
        EXPECT_EQ(random_faces(races, std::array{Race::Plants, home}, seed), beside);
        EXPECT_EQ(random_faces(races, std::array{home, Race::Plants, home}, seed), beside);
    }
    EXPECT_NE(random_faces(races, {}, 1), random_faces(races, {}, 2));
}

TEST(Rooms, HaveTheBiomeOfTheirFace) {
    const auto biomes = room_biomes(2, config::face_biomes);
    ASSERT_EQ(biomes.size(), 24u);
    EXPECT_EQ(biomes[0], Biome::CrystalCanyon);
    EXPECT_EQ(biomes[2], Biome::Lagoon);
    EXPECT_EQ(room_biomes(10, config::face_biomes).size(), 600u);
}

TEST(Rooms, InReachAreThoseBeforeAndAfterATurn) {
    const qv_cube::Cube cube{.size = 3};
    const qv_cube::RoomSet from{4};
    const auto now = rooms_in_reach(cube, from, 1, {});
    const auto both = rooms_in_reach(cube, from, 1, qv_cube::Move{0, 0, 0});
    EXPECT_TRUE(both.contains(now));
    EXPECT_GT(both.size(), now.size());
}

TEST(Rooms, AreDarkBesideLitOnes) {
    const qv_cube::Cube cube{.size = 2};
    qv_cube::RoomSet lit;
    EXPECT_FALSE(dark_beside_lit(cube, lit, 0));
    lit.add(qv_cube::neighbours(cube, 0)[3].room);
    EXPECT_TRUE(dark_beside_lit(cube, lit, 0));
    lit.add(0);
    EXPECT_FALSE(dark_beside_lit(cube, lit, 0));
}

}  // namespace qv_sim::map
