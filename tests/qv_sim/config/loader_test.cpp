#include "qv_sim/config/loader.hpp"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <thread>

#include "own_folder.hpp"
#include "qv_sim/config/files.hpp"
#include "qv_sim/config/tutorial.hpp"

namespace qv_sim::config {
namespace {

struct Rewrite {
    std::string_view file, was, is;
};

std::string error_after_edit(const std::vector<Rewrite>& rewrites) {
    std::map<std::string_view, std::string> texts;
    for (const auto& [file, was, is] : rewrites) {
        auto& text = texts.try_emplace(file, embedded_document(file)).first->second;
        text.replace(text.find(was), was.size(), is);
    }
    auto config = read([&](std::string_view file) -> std::string_view {
        return texts.contains(file) ? texts[file] : embedded_document(file);
    });
    return config ? "" : to_text(config.error());
}

TEST(Loader, TheBuiltInSetIsGoodAndReadOnce) {
    EXPECT_EQ(embedded(), embedded());
    std::shared_ptr<const Config> first, second;
    std::thread other([&] { first = shared(); });
    second = shared();
    other.join();
    EXPECT_EQ(first, second);
    EXPECT_EQ(second->flow.scramble_duration, Ticks{300});
    EXPECT_EQ(second->races.race(Race::Cult).ultimate.keep_share, 0.65f);
    EXPECT_FALSE(second->modes.tutorial.course->chapters.empty());
}

TEST(Loader, RulesTieDocumentsTogether) {
    struct Case {
        std::vector<Rewrite> rewrites;
        std::string_view told;
    };
    // clang-format off
    const Case cases[] = {
        {{{"arena.ron", "gate_width: 5.0", "gate_width: 0.8"}},
         "fighter.ron: `capsule_radius`: a fighter 0.8 m wide does not fit through a gate 0.8 m wide in arena.ron (R-ARENA-03, R-FTR-04)"},
        {{{"arena.ron", "gate_width: 5.0", "gate_width: 1.5"}},
         "arena.ron: `gate_width`: a gate 1.5 m wide leaves less than 0.8 m beside a fighter 0.8 m wide: no way through is found"},
        {{{"fighter.ron", "jump_height: 1.2", "jump_height: 1.6"}},
         "fighter.ron: `jump_height`: a jump reaching 4 m (in the Regolith, gravity x0.4 from biomes.ron) clears the 4 m seam wall from arena.ron (R-ARENA-03, R-GRAV-02)"},
        {{{"weapons.ron", "medkit_heal: 50", "medkit_heal: 101"}},
         "weapons.ron: `loot.medkit_heal`: heals 101 HP, more than max_health = 100 HP in fighter.ron (R-LOOT-03)"},
        {{{"weapons.ron", "min_spawn_distance: 6.0", "min_spawn_distance: 10.5"}},
         "weapons.ron: `loot.min_spawn_distance`: 10.5 m is more than half of a floor of 20 m in arena.ron (R-LOOT-01)"},
        {{{"biomes.ron", "(hp: 2.5,", "(hp: 101,"}},
         "biomes.ron: `lagoon.water_regen.hp`: heals 101 HP at once, more than max_health = 100 HP (R-RACE-05, max_health in fighter.ron)"},
        {{{"biomes.ron", "charge_factor: 2.0", "charge_factor: 1.5"}},
         "biomes.ron: `server_room.charge_factor`: must be a whole number above zero of 1/60 of a point (a tick of it for a rate), got 4.5 of them (R-RACE-07, stamina_rest_gain in fighter.ron)"},
        {{{"biomes.ron", "forge_magazines: 1", "forge_magazines: 3"}},
         "biomes.ron: `forge.forge_magazines`: 3 magazines is above the ammunition limit of 2 magazines in weapons.ron (R-RACE-06, R-WPN-04)"},
        {{{"races.ron", "gap: 1.5", "gap: 1.6"}},
         "races.ron: `races[Humans].ultimate.gap`: a bullet turns 1.6 m from the muzzle, further than the slowest flies in a tick, 1.5 m (bullet_speed in weapons.ron; R-ULT-05)"},
        {{{"fighter.ron", " regen: (hp: 1.0, every: 3.0)", " regen: (hp: 1.0, every: 1091.0)"}, {"fighter.ron", "home_regen: (hp: 1.0, every: 1.0)", "home_regen: (hp: 1.0, every: 1093.0)"}, {"biomes.ron", "(hp: 2.5, every: 1.0)", "(hp: 2.5, every: 1097.0)"}},
         "biomes.ron: `lagoon.water_regen.every`: the times of regen, home_regen (fighter.ron) and lagoon.water_regen, 1091 s (65460 ticks), 1093 s (65580 ticks) and 1097 s (65820 ticks), have a least common multiple of more than u32"},
        {{{"fighter.ron", " regen: (hp: 1.0, every: 3.0)", " regen: (hp: 1.0, every: 7.0)"}, {"fighter.ron", "home_regen: (hp: 1.0, every: 1.0)", "home_regen: (hp: 1.0, every: 11.0)"}, {"biomes.ron", "(hp: 2.5, every: 1.0)", "(hp: 2.5, every: 13.0)"}},
         ""},
    };
    // clang-format on
    for (const auto& [rewrites, told] : cases) EXPECT_EQ(error_after_edit(rewrites), told);
}

TEST(Loader, TheFirstErrorIsReported) {
    auto match = [](std::string_view text) {
        return read([&](std::string_view file) { return file == match_file ? text : embedded_document(file); });
    };
    EXPECT_EQ(to_text(match("(\n// in a hurry\nscramble_duration: 0.01)").error()),
              "match.ron:3:20: 0.01 s is 0.6 ticks, not a whole number of ticks (60 ticks per second)");
    EXPECT_EQ(error_after_edit({{"match.ron", "twist_warning: 3.0", "twist_warning: 0"},
                                {"fighter.ron", "max_health: 100", "max_health: 0"}}),
              "match.ron: `twist_warning`: must be longer than zero (R-TWIST-02)");
    // Everything is read before the first rule is tested.
    EXPECT_EQ(error_after_edit({{"match.ron", "twist_warning: 3.0", "twist_warning: 0"},
                                {"tutorial.ron", "goal_radius: 1.2", "goal_radius: x"}})
                  .substr(0, 13),
              "tutorial.ron:");
    EXPECT_EQ(error_after_edit({{"fighter.ron", "run_speed: 6.0", "run_speed: 6.0, run_speed: 6.0"},
                                {"weapons.ron", "switch_time", "switch"}})
                  .substr(0, 12),
              "fighter.ron:");
}

// A copy of the built-in set on disk.
struct Folder : testing::Test {
    OwnFolder own;
    const std::filesystem::path& folder = own.path;

    void SetUp() override {
        std::filesystem::create_directories(folder / "layouts");
        for (auto file : document_files) write(file);
        for (auto file : layout_files) write(file);
    }
    void write(std::string_view file) { std::ofstream(folder / file) << embedded_document(file); }
};

TEST_F(Folder, ReplacesTheBuiltInSetWhenItIsWhole) {
    auto config = read_folder(folder);
    ASSERT_TRUE(config) << to_text(config.error());
    EXPECT_EQ(*config, embedded());

    std::filesystem::remove(folder / "layouts/abode.ron");
    EXPECT_EQ(to_text(read_folder(folder).error()),
              "biomes.ron: cannot read " + (folder / "layouts/abode.ron").string() + ": No such file or directory");
    std::ofstream(folder / "arena.ron") << "(\xFF)";
    EXPECT_EQ(to_text(read_folder(folder).error()),
              "arena.ron: cannot read " + (folder / "arena.ron").string() + ": " +
                  std::make_error_code(std::errc::illegal_byte_sequence).message());
}

}  // namespace
}  // namespace qv_sim::config
