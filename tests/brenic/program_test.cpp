#include <cmath>
#include <fstream>
#include <gtest/gtest.h>

#include "brenic/asset_dump.hpp"
#include "brenic/backend.hpp"
#include "brenic/dumps.hpp"
#include "brenic/frame_times.hpp"
#include "brenic/graphics.hpp"
#include "brenic/present_watch.hpp"
#include "brenic/shot.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/drawing.hpp"
#include "own_folder.hpp"
#include "qv_base/files.hpp"

namespace brenic {
namespace {

using engine::gpu::Backend;

TEST(Backend, SaysWhoChoseItAndTriesThat) {
    using enum backend::Option;
    using Text = std::optional<std::string>;
    using Backends = std::vector<Backend>;
    struct Case {
        backend::Option option;
        bool again;
        Text variable;
        const char* text;
        Backends tried;
    };
    for (const Case& c : {
             Case{none, false, {}, "auto", {Backend::vulkan, Backend::opengl}},
             Case{gl, true, {}, "gl (started again after the other failed)", {Backend::opengl}},
             Case{vulkan, false, "gl", "vulkan (--backend)", {Backend::vulkan}},
             Case{none, false, "vulkan, gl", "GAME_BACKEND=vulkan, gl", {Backend::vulkan}},
             Case{none, false, "GL", "GAME_BACKEND=GL", {Backend::opengl}},
             Case{none, false, "metal", "GAME_BACKEND=metal", {}},
         }) {
        backend::Choice choice = backend::choose(c.option, {}, c.again, c.variable);
        EXPECT_EQ(backend::text_of(choice, "GAME", c.variable), c.text);
        EXPECT_EQ(backend::plan(choice, "game", "GAME", c.variable).value(), c.tried) << c.text;
    }
    for (auto [variable, error] :
         {std::pair{"nonsense,", "GAME_BACKEND names no graphics backend; the names are vulkan, gl, metal and dx12"},
          std::pair{"dx12", "GAME_BACKEND=dx12: DirectX 12 exists only on Windows; here the names are vulkan and gl"}})
        EXPECT_EQ(backend::plan(backend::choose(none, {}, false, variable), "game", "GAME", variable).error(), error);
}

TEST(Backend, IsRememberedUntilVulkanIsAskedFor) {
    const OwnFolder own;
    const std::filesystem::path file = own.path / "backend";
    std::ofstream(file) << "gl\n";
    backend::Choice choice = backend::choose(backend::Option::none, file, false, {});
    EXPECT_EQ(backend::text_of(choice, "GAME", {}), "gl (remembered after the other showed no frame)");
    choice = backend::choose(backend::Option::vulkan, file, false, {});
    EXPECT_EQ(choice.notes,
              std::vector{"--backend vulkan: the remembered OpenGL is forgotten (" + file.string() + " removed)"});
    EXPECT_TRUE(backend::choose(backend::Option::vulkan, file, false, {}).notes.empty());
}

TEST(PresentWatch, GivesUpOnAWindowWithoutImagesAndRemembersWhatWorks) {
    auto run = [](engine::scene::Canvas canvas, const std::filesystem::path& file) {
        engine::app::App app;
        app.world.insert(std::move(canvas));
        add_present_watch(app, file, true);
        app.frame();
        return std::pair(app.exit_code(), app.world.get<PresentWatch>()->gave_up);
    };
    const OwnFolder own;
    const std::filesystem::path& folder = own.path;
    EXPECT_EQ(run({.missed_before_first = 599}, folder / "x"), (std::pair{std::optional<int>(), false}));
    EXPECT_EQ(run({.missed_before_first = 600}, folder / "x"), (std::pair{std::optional(1), true}));
    auto device = engine::gpu::open({.backend = Backend::opengl}).value();
    EXPECT_FALSE(run({.device = device.get(), .shown = 1, .missed_before_first = 600}, folder / "deep" / "x").second);
    EXPECT_EQ(qv_base::read_file(folder / "deep" / "x").value(), "gl\n");
}

TEST(Shot, PathsOfSeveralFrames) {
    struct Case {
        const char *first, *second;
    };
    for (Case c : {Case{"shots/a.png", "shots/a+1.png"}, Case{"shots/a", "shots/a+1"}, Case{".hidden", ".hidden+1"},
                   Case{"a.b.png", "a.b+1.png"}})
        EXPECT_EQ(shot::paths(c.first, 3)[1], c.second);
}

TEST(Shot, OldPicturesGoAndFoldersStay) {
    const OwnFolder own;
    const std::filesystem::path& folder = own.path;
    std::filesystem::create_directories(folder / "a.png");
    std::ofstream(folder / "a+1.png") << "old";
    engine::app::App app;
    shot::add_shot(app, {.path = folder / "a.png", .count = 3});
    EXPECT_TRUE(std::filesystem::exists(folder / "a.png"));
    EXPECT_FALSE(std::filesystem::exists(folder / "a+1.png"));
}

TEST(Shot, Statistics) {
    auto measured = [](std::vector<std::uint8_t> rgb) { return shot::measure(rgb); };
    EXPECT_EQ(measured({}).colours, 0U);
    shot::Statistics two = measured({255, 255, 255, 15, 15, 15, 0, 0, 0, 14, 0, 15});
    EXPECT_EQ(two.colours, 2U) << "the lower four bits don't tell colours apart";
    EXPECT_FLOAT_EQ(two.lit, 0.25f);
    EXPECT_NEAR(two.mean_luma, (1 + 15 / 255.0 + (0.2126 * 14 + 0.0722 * 15) / 255) / 4, 1e-6);
}

TEST(FrameTimes, ReportTheLaterHalf) {
    FrameTimes times;
    EXPECT_EQ(times.report(), "unknown: too few frames");
    for (int ms : {90, 90, 90, 4, 1, 3, 2}) times.period.push_back(std::chrono::milliseconds(ms));
    EXPECT_EQ(times.report(),
              "period_median_ms=2.500 period_mean_ms=2.500 period_p95_ms=4.000 period_max_ms=4.000 frames=4");
    for (int ms = 1; ms <= 40; ++ms) times.cpu.push_back(std::chrono::milliseconds(ms));
    EXPECT_NE(times.report().find("cpu_p95_ms=39.000"), std::string::npos) << times.report();
}

struct Speed {
    int value = 0;
};
struct Game {
    std::vector<std::size_t> changed;
};

TEST(Dumps, NameAssetsByWhatTheyHold) {
    auto text = [] {
        engine::scene::Material red;
        red.base_colour = {1, 0, 0, 1};
        engine::asset::Handle mesh(engine::asset::box({1, 1, 1})), gone(engine::asset::Mesh{.only_for_drawing = true});
        engine::asset::Handle material(red), same(red);
        engine::asset::Handle picture(engine::asset::Image{.width = 2, .height = 1});
        auto loaded = std::make_shared<engine::asset::Asset<engine::asset::Image>>();
        loaded->path = "menu/a.png";
        return dumps::asset_text();
    };
    std::string first = text();
    EXPECT_EQ(first, text()) << "numbers of assets stay out of it";
    EXPECT_TRUE(
        first.starts_with("# engine::asset::Image\nimage 2x1x1 Rgba8UnormSrgb, data in the render world only\n"
                          "menu/a.png\n# engine::asset::Mesh\nmesh TriangleList vertices=24 indices=36 #"))
        << first;
    std::string materials = first.substr(first.find("# engine::scene::Material\n") + 26);
    EXPECT_EQ(materials.substr(0, 17), materials.substr(18, 17)) << materials;
}

TEST(Dumps, NameEveryEntityByItsComponents) {
    engine::ecs::World world;
    std::vector<engine::ecs::Tick> ticks;
    world.spawn(Speed{});
    ticks.push_back(world.tick());
    engine::ecs::Reader reader;
    engine::ecs::View(world, reader);
    world.spawn(Speed{});
    world.spawn();
    EXPECT_EQ(dumps::entity_text(world, ticks),
              "entities 3\n# sets\n#944ba6c7 ×1: (no components)\n#aa2688a1 ×2: Speed\n"
              "# frames\nbuild #aa2688a1 ×1\n0 #944ba6c7 ×1\n0 #aa2688a1 ×1\n"
              "# order\nbuild #aa2688a1 ×1\n0 #aa2688a1 ×1\n0 #944ba6c7 ×1\n"
              "# numbers\nbuild #aa2688a1 0v0\n0 #aa2688a1 1v0\n0 #944ba6c7 2v0\n");
}

}  // namespace
}  // namespace brenic
