#include "engine/asset/shapes.hpp"

#include <gtest/gtest.h>

namespace engine::asset {
namespace {

// A closed body's volume follows from its surface, if every triangle faces outwards.
float volume(const Mesh& mesh) {
    float sum = 0;
    for (std::size_t i = 0; i < mesh.indices.size(); i += 3)
        sum += dot(mesh.positions[mesh.indices[i]],
                   cross(mesh.positions[mesh.indices[i + 1]], mesh.positions[mesh.indices[i + 2]])) /
               6;
    return sum;
}

TEST(Shapes, AreClosedAndFaceOutwards) {
    struct Case {
        const char* name;
        Mesh mesh;
        float volume, tolerance;
        Vec3 high;
    };
    for (const Case& c :
         {Case{"box", box({1, 2, 3}), 48, 0, {1, 2, 3}}, Case{"sphere", sphere(1, 4), 4.18879f, 0.02f, {1, 1, 1}},
          Case{"cylinder", cylinder(1, 1, 64), 2 * pi, 0.02f, {1, 1, 1}},
          Case{"torus", torus(3, 1, 96, 24), 6 * pi * pi, 1, {4, 1, 4}},
          Case{"capsule", capsule(1, 1, 32, 16), 2 * pi + 4.18879f, 0.15f, {1, 2, 1}}}) {
        EXPECT_NEAR(volume(c.mesh), c.volume, c.tolerance) << c.name;
        EXPECT_LT(distance(c.mesh.bounds.high, c.high), 0.01f) << c.name;
    }
    EXPECT_EQ(box({1, 1, 1}).positions.size(), 24U);
    EXPECT_EQ(sphere(1, 5).indices.size(), 20U * 1024 * 3);
}

}  // namespace
}  // namespace engine::asset
