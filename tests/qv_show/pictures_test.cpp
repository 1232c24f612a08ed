#include <filesystem>
#include <gtest/gtest.h>

#include "engine/asset/library.hpp"
#include "qv_base/files.hpp"

// The menus and the kill feed ask for these pictures.
namespace qv_show {
namespace {

struct Family {
    const char* folder;
    std::uint32_t width, height;  // 0: as wide as it needs
    std::vector<const char*> names;
};

TEST(Pictures, AreAllThereInTheirSizes) {
    const Family families[] = {
        {"", 768, 480, {"cube2", "cube3", "cube4"}},
        {"abilities/", 512, 512, {"shield", "heal", "scan", "ammo", "ascetic", "eraser", "world_twist"}},
        {"avatars/",
         256,
         256,
         {"humans", "reptilians", "robots", "geodes", "mycelians", "selenites", "plants", "quantums", "cybers",
          "isotopes", "cult", "minotaurs", "mycelians_headwear_tricorne", "plants_face_succulent"}},
        {"killfeed/", 0, 60, {"sword",          "pistol",        "assault_rifle", "shotgun",       "sniper_rifle",
                              "railgun",        "strike",        "grenade",       "darkness",      "sudden_death",
                              "lava",           "current",       "radiation",     "nettle",        "vines",
                              "guardian_blow",  "guardian_beam", "thorns",        "ram",           "ult_humans",
                              "ult_reptilians", "ult_robots",    "ult_geodes",    "ult_mycelians", "ult_selenites",
                              "ult_plants",     "ult_quantums",  "ult_cybers",    "ult_isotopes",  "ult_cult",
                              "ult_minotaurs",  "not_raised",    "team_out",      "headshot",      "unknown"}},
        {"killfeed/large/",
         168,
         78,
         {"sword", "pistol", "assault_rifle", "shotgun", "sniper_rifle", "railgun", "grenade"}},
    };
    std::size_t pictures = 0, bytes = 0;
    for (const Family& family : families)
        for (const char* name : family.names) {
            std::string path = std::string("assets/menu/") + family.folder + name + ".png";
            SCOPED_TRACE(path);
            auto file = qv_base::read_file(path);
            ASSERT_TRUE(file);
            auto image = engine::asset::read_png(engine::asset::bytes_of(*file));
            ASSERT_TRUE(image) << image.error();
            EXPECT_TRUE(family.width == 0 || image->width == family.width) << image->width;
            EXPECT_EQ(image->height, family.height);
            ++pictures;
            bytes += file->size();
        }
    EXPECT_EQ(pictures, 66u);
    EXPECT_LE(bytes, 8'000'000u);
}

}  // namespace
}  // namespace qv_show
