#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

#include "qv_show/poster/composition.hpp"
#include "qv_show/poster/lettering.hpp"

namespace qv_show::poster {

TEST(Covers, HaveTheirTitleInBlocksAndTheirSloganInCapitals) {
    EXPECT_EQ(title_width("QUARVEL"), 41);
    EXPECT_EQ(title_width("?"), 3);
    const auto blocks = title_blocks("ae");
    EXPECT_EQ(std::ranges::count(blocks, 1U, &TitleBlock::letter), 18);
    EXPECT_EQ(blocks.front().x, 1.5f);
    EXPECT_EQ(blocks.front().y, 6.5f);
    EXPECT_EQ(capitals("Ёлка, été — ÷ ß 7"), "ЁЛКА, ÉTÉ — ÷ ß 7");
}

// Whatever its aspect ratio, a picture shows all of everybody.
TEST(Covers, HoldAllFightersAtAnyAspectRatio) {
    for (const float aspect : {0.4f, 2 / 3.0f, 1.0f, 1.19f, 1.2f, 16 / 9.0f, 3.0f})
        for (const auto& hero : {std::optional<Race>(), std::optional(Race::Minotaurs)}) {
            const Cover cover{.hero = hero};
            const Composition composition = composition_of(cover, aspect);
            const auto camera = engine::looking_at(composition.cube.eye, composition.cube.target);
            const float half = std::tan(composition.cube.angle / 2);
            for (const Mark& mark : composition.cast)
                for (const float height : {0.0f, 2.1f}) {
                    const Vec3 seen = engine::rotate(engine::inverse(camera.rotation),
                                                     mark.at + Vec3{0, height, 0} - camera.translation);
                    EXPECT_LT(std::abs(seen.x), -seen.z * half * aspect) << aspect;
                    EXPECT_LT(std::abs(seen.y), -seen.z * half) << aspect;
                }
        }
}

}  // namespace qv_show::poster
