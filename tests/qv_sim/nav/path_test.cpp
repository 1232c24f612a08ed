#include "qv_sim/nav/path.hpp"

#include <gtest/gtest.h>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_sim::nav {

TEST(Path, CanBeWalkedLegByLegInEveryBiome) {
    std::vector<config::Biome> biomes;
    for (std::size_t room = 0; room < 24; ++room)
        biomes.push_back(static_cast<config::Biome>(room % config::biome_count));
    const auto rooms = worldgen::generate_rooms(2, *config::shared(), biomes, 1);

    rng::Stream stream = rng::Stream::from_seed(1, 1);
    Search search;
    for (std::size_t i = 0; i < 2400; ++i) {
        const Grid& grid = *rooms[i % rooms.size()].grid;
        const auto somewhere = [&] {
            const float u = stream.unit(), v = stream.unit();
            return nearest_free_point(grid, Vec2{u, v} * grid.flat);
        };
        Vec2 at = somewhere();
        const Vec2 goal = somewhere();
        const Weights weights = i % 2 ? Weights{} : Weights{.grass = 2, .water = 3, .lava = 30, .spores = 5};
        ASSERT_TRUE(find_path(grid, weights, i % 3 == 0, search, at, goal)) << i;
        EXPECT_EQ(search.points.back(), goal);
        for (const Vec2 next : search.points) {
            EXPECT_TRUE(line_free(grid, at, next)) << i << ": " << at.x << ", " << at.y;
            at = next;
        }
    }
}

}  // namespace qv_sim::nav
