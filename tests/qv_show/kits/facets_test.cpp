#include "qv_show/kits/facets.hpp"

#include <gtest/gtest.h>
#include <vector>

namespace qv_show::kits {

using engine::Vec3;
using engine::Vec4;

TEST(Facets, DrawTheLinesAroundAPlaneAndNoneAcrossIt) {
    const std::vector<Vec3> square{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
    const auto alone = crystal_facets(square, std::vector<std::uint32_t>{0, 1, 2, 3});
    ASSERT_EQ(alone.positions.size(), 3u) << "what is left over is not a triangle";
    EXPECT_EQ(alone.colours[0], (Vec4{1, 0, 0, 1}));
    EXPECT_EQ(alone.colours[2], (Vec4{0, 0, 1, 1}));

    const auto both = crystal_facets(square, std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3});
    ASSERT_EQ(both.positions.size(), 6u);
    EXPECT_EQ(both.uv0[0].y, both.uv0[5].y) << "one facet";
    // The diagonal 0-2 lies across corner 1: in its place comes an outer edge of the other triangle.
    EXPECT_EQ(both.colours[1].y, 1);
    EXPECT_FLOAT_EQ(both.colours[0].y + both.colours[2].y, 1) << "0 on the line, 1 at the far end";
    EXPECT_EQ(both.uv1[0].x, 1);
}

TEST(Facets, BendSoftlyOrSharply) {
    // Two triangles that share the edge 0-1; the second is turned out of the plane of the first.
    const auto sharpness = [](float cosine) {
        const float sine = std::sqrt(1 - cosine * cosine);
        const std::vector<Vec3> roof{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, -cosine, sine}};
        return crystal_facets(roof, std::vector<std::uint32_t>{0, 1, 2, 1, 0, 3}).uv1[0].y;
    };
    EXPECT_FLOAT_EQ(sharpness(0), 1);
    EXPECT_NEAR(sharpness(0.85f), std::sqrt(0.5f), 1e-3f);
}

TEST(Facets, KnowHowHighOnTheCrystalTheyAre) {
    const std::vector<Vec3> crystal{{0, -0.5f, 0}, {1, 0.1f, 0}, {0, 0.4f, 0}};
    const auto cut = crystal_facets(crystal, std::vector<std::uint32_t>{0, 1, 2});
    EXPECT_EQ(cut.uv0[0].x, 0) << "below the floor";
    EXPECT_FLOAT_EQ(cut.uv0[1].x, 0.25f);
    EXPECT_EQ(cut.uv0[2].x, 1);
}

}  // namespace qv_show::kits
