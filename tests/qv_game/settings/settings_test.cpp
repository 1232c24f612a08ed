#include "qv_game/settings/settings.hpp"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

#include "own_folder.hpp"
#include "qv_base/files.hpp"

namespace qv_game {
namespace {

TEST(Levels, AMenuShowsEveryPictureForTheSameNumberOfRefreshes) {
    Levels levels;
    for (const auto& [screen, limit] :
         {std::pair{60, 0.0}, {75, 0.0}, {100, 50.0}, {144, 72.0}, {165, 55.0}, {0, 60.0}})
        EXPECT_EQ(menu_limit(levels, screen), limit) << screen;
    levels.frames = 0;
    EXPECT_EQ(menu_limit(levels, 144), 60) << "without V-sync";
    levels.frames = 5;
    EXPECT_EQ(menu_limit(levels, 144), 30);
}

TEST(Settings, ComeBackAsTheyWereWritten) {
    Settings settings;
    settings.levels = preset_levels(Preset::ultra);
    EXPECT_EQ(settings.text(), R"(#![enable(implicit_some)]
(
    version: 1,
    graphics: (
        window: Windowed,
        frames: "vsync",
        fov: 70,
        anti_aliasing: Msaa4,
        post_processing: Full,
        lighting: Dynamic,
        shadows: High,
        surfaces: Shaders,
        fog: false,
        show_fps: true,
    ),
    game: (
        camera: ThirdPerson,
        new_seed_after_match: true,
        look_sensitivity: 1.0,
        network: Internet,
    ),
)
)");
    for (std::size_t i = 1; i < value_row_count; ++i) {
        const auto row = static_cast<SettingsRow>(i);
        choose(*settings.levels, row, value_of(*settings.levels, row) == 0 ? 1 : 0);
    }
    settings.hero = Race::Cult;
    settings.own_network = true;
    settings.looks[Race::Humans]["face"] = "beard";
    settings.tutorial = TutorialProgress{.done = {"movement"}, .last = TutorialStop{"cover", 2}};
    settings.touch.chosen = 2;
    settings.touch.own[1] = built_in_arrangement;
    settings.touch.own[1]->at(3) = {.x = {Anchor::middle, -40}, .y = {Anchor::end, 30}, .size = 120};
    const auto back = Settings::read(settings.text());
    ASSERT_TRUE(back) << back.error();
    EXPECT_EQ(back->text(), settings.text());
    for (std::size_t i = 1; i < value_row_count; ++i) {
        const auto row = static_cast<SettingsRow>(i);
        EXPECT_EQ(value_of(*back->levels, row), value_of(*settings.levels, row))
            << rule_of(row).title << " isn't kept: settings.cpp has no word for it";
    }
    EXPECT_EQ(back->touch, settings.touch);
    EXPECT_EQ(back->tutorial, settings.tutorial);
}

TEST(Settings, SaveATypedPresetWhenOneOfItsRowsChanges) {
    Settings settings;
    settings.card.preset = Preset::ultra;
    settings.typed[static_cast<std::size_t>(SettingsRow::preset)] = std::uint8_t{0};
    settings.typed[static_cast<std::size_t>(SettingsRow::camera)] = std::uint8_t{1};
    EXPECT_EQ(value_of(settings.now(), SettingsRow::preset), 0) << "the page shows what is on the screen";
    EXPECT_EQ(Settings::read(settings.text())->levels, preset_levels(Preset::ultra)) << "it is for this run only";

    Levels chosen = preset_levels(Preset::ultra);
    for (const auto& [row, level] :
         {std::pair{SettingsRow::window, &Levels::window}, {SettingsRow::show_fps, &Levels::show_fps}}) {
        ASSERT_TRUE(settings.choose(row, 1));
        chosen.*level = 1;
        EXPECT_EQ(settings.levels, chosen) << "the picture isn't what he has changed";
        EXPECT_EQ(value_of(settings.now(), SettingsRow::preset), 0);
    }

    ASSERT_TRUE(settings.choose(SettingsRow::smoothing, 1));
    EXPECT_TRUE(choose(chosen, SettingsRow::preset, 0));
    chosen.smoothing = 1;
    EXPECT_EQ(settings.levels, chosen);
    EXPECT_EQ(settings.now().camera, 1) << "that was typed, too, and has not been changed since";

    settings.typed[static_cast<std::size_t>(SettingsRow::fog)] = std::uint8_t{0};
    EXPECT_EQ(value_of(settings.now(), SettingsRow::preset), custom_preset);
    ASSERT_TRUE(settings.choose(SettingsRow::preset, 2));
    EXPECT_EQ(value_of(settings.now(), SettingsRow::preset), 2) << "a preset replaces the typed fog";
}

TEST(Settings, IgnoreWhatTheyDoNotKnow) {
    const auto read = Settings::read(
        R"(#![enable(implicit_some)]
           File(later: [1], graphics: (frames: " 60 ", fov: 75, fog: None, brightness: 3),
                game: (look_sensitivity: 0.625, hero: Renegades), touch: (chosen: 9, layout_2: (fire: (x: Start(5), y: End(6), size: 10)))))");
    ASSERT_TRUE(read) << read.error();
    EXPECT_EQ(frame_limit(read->now()), 60u);
    EXPECT_EQ(value_of(read->now(), SettingsRow::fov), 1);
    EXPECT_EQ(read->now().fog, 1);
    EXPECT_EQ(read->now().sensitivity, 3);
    EXPECT_EQ(read->hero, Race::Cult);
    EXPECT_EQ(read->touch.chosen, 0);
    EXPECT_EQ(read->touch.own[1]->at(1).size, 10);
    EXPECT_EQ(read->touch.own[1]->at(2), built_in_arrangement[2]);
    EXPECT_TRUE(Settings::read("()"));
    EXPECT_EQ(Settings::read("(version: 1, game: (hero: Robots))")->hero, Race::Robots) << "without its first line";
    for (const char* wrong : {"(graphics: (window: fullscreen))", "(game: (hero: Elves))", "(version: 1, version: 1)"})
        EXPECT_FALSE(Settings::read(wrong)) << wrong;
}

TEST(Settings, AreKeptInTheirFolder) {
    const OwnFolder own;
    const std::filesystem::path folder = own.path / "new";
    EXPECT_FALSE(load_settings(folder).levels);
    Settings settings;
    settings.hero = Race::Robots;
    save_settings(folder, settings);
    save_name(folder, " Ann  Lee! ");
    EXPECT_EQ(load_settings(folder).hero, Race::Robots);
    EXPECT_EQ(load_settings(folder).name, "Ann Lee");
    std::ofstream(folder / "settings.ron") << "\uFEFF(game: (hero: Cult), tutorial: (done: [\"r\xE9sum\xE9\"]))";
    EXPECT_EQ(load_settings(folder).hero, Race::Cult);
    for (const std::string unread : {"(game: 5)", "(game: (hero: C\xFFlt))"}) {
        std::ofstream(folder / "settings.ron") << unread;
        EXPECT_FALSE(load_settings(folder).hero);
        EXPECT_EQ(qv_base::read_file(folder / "settings-unread.ron").value_or(""), unread);
    }
}

TEST(Levels, KnowTheirPresets) {
    Levels levels = preset_levels(Preset::low);
    EXPECT_EQ(value_of(levels, SettingsRow::preset), 0);
    EXPECT_TRUE(choose(levels, SettingsRow::preset, 2));
    EXPECT_EQ(levels.shadows, 1);
    EXPECT_TRUE(choose(levels, SettingsRow::fog, 0));
    EXPECT_EQ(value_of(levels, SettingsRow::preset), custom_preset);
    EXPECT_FALSE(choose(levels, SettingsRow::preset, custom_preset));
    EXPECT_FALSE(choose(levels, SettingsRow::sensitivity, 31));
    EXPECT_EQ(value_texts(SettingsRow::sensitivity).back(), "2.00×");
    EXPECT_FLOAT_EQ(look_speed(levels), 1);
}

}  // namespace
}  // namespace qv_game
