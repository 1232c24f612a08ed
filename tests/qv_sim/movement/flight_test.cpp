#include "qv_sim/movement/flight.hpp"

#include <gtest/gtest.h>

#include "qv_sim/arena/test_arena.hpp"

namespace qv_sim::movement {

TEST(Flight, AThrowBouncesAndComesToRest) {
    const auto arena = arena::bare_arena(2);
    const qv_cube::Cube cube{.size = 2};
    Flight flight{{5, 5, 29.6f}, {8, 8, 4}};
    int bounces = 0;
    for (int tick = 0; tick < 300; ++tick) {
        const FlightDelta delta = flight_delta(arena->shape, flight, 20);
        const float way = length(delta.way);
        const auto hit = arena::cast_ray({*arena, cube}, arena::For::Throw, flight.position, delta.way / way, way);
        if (!hit) {
            fly(flight, delta);
            continue;
        }
        ++bounces;
        bounce(flight, delta, hit->distance, hit->normal, 0.25f, 0.25f);
        if (comes_to_rest(arena->shape, flight, hit->normal, 1.5f)) break;
    }
    EXPECT_EQ(bounces, 2);
    EXPECT_NEAR(flight.position.z, 28.02f, 1e-3f);
    EXPECT_GT(flight.position.x, 10);
}

TEST(Flight, ABounceKeepsItsShares) {
    const auto shape = geom::make_shape(2, 20, 8);
    Flight flight{{10, 10, 28.05f}, {4, 0, -6}};
    const FlightDelta delta = flight_delta(shape, flight, 0);
    bounce(flight, delta, 0.05f, {0, 0, 1}, 0.25f, 0.5f);
    EXPECT_EQ(flight.velocity, (Vec3{2, 0, 1.5f}));
    EXPECT_FALSE(comes_to_rest(shape, flight, {0, 0, 1}, 1.5f));
    EXPECT_TRUE(comes_to_rest(shape, flight, {0, 0, 1}, 2.6f));
    EXPECT_FALSE(comes_to_rest(shape, flight, {1, 0, 0}, 2.6f));
}

}  // namespace qv_sim::movement
