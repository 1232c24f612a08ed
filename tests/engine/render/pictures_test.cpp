#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <thread>

#include "engine/render/studio.hpp"

// One picture for each thing that the renderer can do, through both backends, with the drivers' checks on.
namespace engine::render {
namespace {

struct Pictures : testing::TestWithParam<gpu::Backend> {
    static void TearDownTestSuite() {
        for (auto& studio : studios) studio.reset();
    }

    // Made once for all tests of a backend: pipelines take their time.
    Studio& studio() {
        auto& made = studios[static_cast<std::size_t>(GetParam())];
        if (!made) made = std::make_unique<Studio>(GetParam());
        return *made;
    }

    void SetUp() override { validation_error_count = gpu::validation_error_count(); }
    void TearDown() override {
        EXPECT_EQ(gpu::validation_error_count(), validation_error_count) << "the driver's checks found faults";
    }

    Affine at(Vec3 place, Vec3 scale = {1, 1, 1}) { return Transform{place, {}, scale}.affine(); }

    // A grey floor under an afternoon sun, seen from a man's height.
    Frame outside() {
        Frame frame;
        frame.things.push_back({.mesh = studio().mesh(asset::box({8, 0.5f, 8})),
                                .material = studio().paint({.base_colour = {0.4f, 0.4f, 0.38f, 1}, .roughness = 0.9f}),
                                .place = at({0, -0.5f, 0})});
        frame.sun = Sun{.towards = {0.6f, 0.8f, 0.5f},
                        .colour = {1, 0.95f, 0.85f},
                        .lux = 3500,
                        .shadows = ShadowRules{.first_reach = 6, .reach = 20}};
        frame.ambient = Ambient::outdoors({0.6f, 0.75f, 1}, {0.9f, 0.9f, 0.9f}, {0.3f, 0.3f, 0.25f}, 300);
        frame.cameras.push_back({.place = looking_at({0, 2.2f, 6}, {0, 0.7f, 0}).affine(),
                                 .background = Vec3{0.3f, 0.45f, 0.7f},
                                 .smoothing = Smoothing::msaa4});
        return frame;
    }

    // The same floor in the dark.
    Frame inside() {
        Frame frame = outside();
        frame.sun.reset();
        frame.ambient = Ambient::even({0.6f, 0.7f, 1}, 20);
        frame.cameras[0].background = Vec3{};
        return frame;
    }
    Frame posts_in_lamplight() {
        Frame frame = inside();
        const Material* white = studio().paint({.base_colour = {0.8f, 0.8f, 0.8f, 1}});
        const Mesh* post = studio().mesh(asset::box({0.15f, 0.6f, 0.15f}));
        for (int i = -2; i <= 2; ++i)
            frame.things.push_back(
                {.mesh = post, .material = white, .place = at({static_cast<float>(i) * 1.4f, 0.6f, 0})});
        frame.lamps = {{.position = {-2.5f, 0.8f, 1}, .colour = {1, 0.4f, 0.2f}, .lumens = 8000, .range = 3},
                       {.position = {3, 1, 1}, .colour = {0.3f, 0.5f, 1}, .lumens = 12000, .range = 4},
                       {.position = {0.3f, 3, 3},
                        .lumens = 60000,
                        .range = 12,
                        .spot = true,
                        .direction = {-0.05f, -0.7f, -0.75f},
                        .inner_angle = 0.25f,
                        .outer_angle = 0.45f,
                        .shadow_size = 512}};
        return frame;
    }

    static std::unique_ptr<Studio> studios[2];
    std::uint64_t validation_error_count = 0;
};
std::unique_ptr<Studio> Pictures::studios[2];

INSTANTIATE_TEST_SUITE_P(Backends, Pictures, testing::Values(gpu::Backend::vulkan, gpu::Backend::opengl),
                         [](const auto& backend) { return std::string(gpu::name_of(backend.param)); });

TEST_P(Pictures, SurfacesFromRoughToPolishedAndFromPaintToMetal) {
    Frame frame = outside();
    const Mesh* ball = studio().mesh(asset::sphere(0.55f, 4));
    for (int i = 0; i < 5; ++i) {
        const float x = static_cast<float>(i - 2) * 1.3f, roughness = 0.05f + 0.22f * static_cast<float>(i);
        frame.things.push_back(
            {.mesh = ball,
             .material = studio().paint({.base_colour = {0.7f, 0.12f, 0.08f, 1}, .roughness = roughness}),
             .place = at({x, 0.55f, 0.8f})});
        frame.things.push_back(
            {.mesh = ball,
             .material = studio().paint({.base_colour = {1, 0.78f, 0.34f, 1}, .roughness = roughness, .metallic = 1}),
             .place = at({x, 0.55f, -1})});
    }
    studio().expect_picture(frame, "surfaces");
}

TEST_P(Pictures, TexturesOfEveryKindAndColoursOfVertices) {
    using enum asset::PixelFormat;
    Frame frame = outside();
    const Picture checks = studio().picture(
        8, rgba8_srgb, [](std::uint32_t x, std::uint32_t y) { return (x ^ y) & 1 ? 0xE0C090FFu : 0x303848FFu; });
    const Picture bumps = studio().picture(
        8, rgba8, [](std::uint32_t x, std::uint32_t) { return x & 4 ? 0xC08080FFu | 0x0000D000u : 0x4080D0FFu; });
    const Picture halves =
        studio().picture(2, rgba8, [](std::uint32_t x, std::uint32_t) { return x ? 0xFF20FFFFu : 0xFFFF00FFu; });
    const Picture spots = studio().picture(
        4, rgba8_srgb, [](std::uint32_t x, std::uint32_t y) { return x == 1 && y == 1 ? 0xFFFFFFFFu : 0x000000FFu; });
    asset::Mesh cube = asset::box({0.6f, 0.6f, 0.6f});
    cube.tangents.assign(cube.positions.size(), {1, 0, 0, 1});
    const Surface surfaces[] = {
        {.base_picture = checks, .uv_transform = {{{2, 0, 0.25f, 0}, {0, 2, 0, 0}}}},
        {.roughness = 0.4f, .normal_picture = bumps},
        {.base_colour = {0.9f, 0.6f, 0.3f, 1}, .roughness = 1, .metallic = 1, .metallic_roughness_picture = halves},
        {.base_colour = {0.1f, 0.1f, 0.1f, 1}, .emission = {0.2f, 2, 1}, .emission_picture = spots}};
    for (std::size_t i = 0; i < 4; ++i)
        frame.things.push_back({.mesh = studio().mesh(cube),
                                .material = studio().paint(surfaces[i]),
                                .place = at({static_cast<float>(i) * 1.5f - 2.9f, 0.6f, 0})});
    for (Vec3 p : cube.positions) cube.colours.push_back({p.x + 0.6f, p.y + 0.6f, p.z + 0.6f, 1});
    frame.things.push_back({.mesh = studio().mesh(cube), .material = studio().paint({}), .place = at({2.9f, 0.6f, 0})});
    studio().expect_picture(frame, "textures");
}

TEST_P(Pictures, HolesGlassAddedLightAndWhatIsSeenThroughWalls) {
    Frame frame = outside();
    const Mesh* pane = studio().mesh(asset::box({0.6f, 0.7f, 0.02f}));
    const Picture grid = studio().picture(8, asset::PixelFormat::rgba8_srgb, [](std::uint32_t x, std::uint32_t y) {
        return x % 4 && y % 4 ? 0xFFFFFF00u : 0x60FF60FFu;
    });
    frame.things.push_back({.mesh = studio().mesh(asset::box({3.5f, 0.25f, 0.1f})),
                            .material = studio().paint({.base_colour = {0.7f, 0.3f, 0.1f, 1}}),
                            .place = at({0, 0.5f, -1})});
    const Surface surfaces[] = {
        {.alpha_mode = AlphaMode::mask, .base_picture = grid},
        {.base_colour = {0.2f, 0.5f, 1, 0.4f}, .roughness = 0.1f, .alpha_mode = AlphaMode::blend},
        {.base_colour = {1, 0.3f, 0.2f, 0.5f}, .alpha_mode = AlphaMode::add, .lit = false},
        {.base_colour = {0, 0, 0, 0.8f},
         .emission = {0.1f, 0.9f, 0.3f},
         .alpha_mode = AlphaMode::blend,
         .through_walls = true}};
    for (std::size_t i = 0; i < 4; ++i)
        frame.things.push_back({.mesh = pane,
                                .material = studio().paint(surfaces[i]),
                                .place = at({static_cast<float>(i) * 1.6f - 2.4f, 0.75f, i == 3 ? -2.0f : 0.0f})});
    studio().expect_picture(frame, "alpha");
}

TEST_P(Pictures, ThingsOfOneMaterialDifferInColourAndOpacity) {
    Frame frame = outside();
    const Mesh *post = studio().mesh(asset::box({0.25f, 0.7f, 0.25f})), *ball = studio().mesh(asset::sphere(0.45f, 3)),
               *spark = studio().mesh(asset::box({0.06f, 0.06f, 0.01f}));
    const Material* paint = studio().paint({.base_colour = {0.6f, 0.6f, 0.6f, 1}, .emission = {0.02f, 0.02f, 0.02f}});
    const auto add = [&](const Mesh* mesh, Vec3 place, Vec4 colour) {
        frame.things.push_back({.mesh = mesh, .material = paint, .place = at(place), .colour = colour});
    };
    add(post, {-2.6f, 0.7f, 0}, {1, 1, 1, 1});
    add(post, {-1.8f, 0.7f, 0}, {1, 0.2f, 0.1f, 1});
    add(post, {-1, 0.7f, 0}, {1, 4, 9, 1});
    // A figure of two parts fades as one: its inside never shows.
    add(post, {0.6f, 0.7f, 0}, {1, 1, 1, 0.5f});
    add(ball, {0.6f, 1.3f, 0}, {1, 0.8f, 0.3f, 0.5f});
    add(post, {1.8f, 0.7f, 0}, {1, 1, 1, 0.2f});
    add(post, {2.6f, 0.7f, 0}, {1, 1, 1, 0});
    add(ball, {0.9f, 0.45f, -1.2f}, {0.2f, 1, 0.2f, 1});
    studio().draw(frame);
    const std::uint32_t draws = studio().renderer->counts().draws;

    const Material* glow = studio().paint({.alpha_mode = AlphaMode::add, .lit = false});
    for (int i = 0; i < 40; ++i) {
        const float x = static_cast<float>(i);
        frame.things.push_back({.mesh = spark,
                                .material = glow,
                                .place = at({x * 0.14f - 2.7f, 1.9f + 0.3f * std::sin(x), std::cos(x)}),
                                .colour = {1, x / 40, 0.1f, 0.7f}});
    }
    studio().expect_picture(frame, "colours");
    const FrameCounts& counts = studio().renderer->counts();
    EXPECT_EQ(counts.draws, draws + 1) << "what only adds light is one draw";
    EXPECT_EQ(counts.whole.joined, 1u) << "the posts";
    EXPECT_EQ(counts.whole.single, 2u) << "the ground and the ball";
    EXPECT_GE(counts.clear, 43u);
}

TEST_P(Pictures, ShaderStagesOfTheGame) {
    Frame frame = outside();
    asset::Mesh strip = asset::plane(1);
    // Enough corners to bend.
    strip = {};
    for (std::uint32_t i = 0; i <= 40; ++i)
        for (std::uint32_t j = 0; j < 2; ++j) {
            strip.positions.push_back({static_cast<float>(i) * 0.1f - 2, 0, static_cast<float>(j) * 2 - 1});
            strip.normals.push_back({0, 1, 0});
            if (i && j)
                for (std::uint32_t corner : {2 * i - 2, 2 * i - 1, 2 * i, 2 * i, 2 * i - 1, 2 * i + 1})
                    strip.indices.push_back(corner);
        }
    frame.things.push_back({.mesh = studio().mesh(strip),
                            .material = studio().paint({.double_sided = true,
                                                        .cull = gpu::Cull::none,
                                                        .stages = {"test_wave", "test_stripes"},
                                                        .custom = {{{0.25f, 4, 0, 0}, {0.9f, 0.2f, 0.1f, 1}}}}),
                            .place = at({0, 0.8f, 0})});
    studio().expect_picture(frame, "stages");
}

TEST_P(Pictures, LampsSpotsAndTheirShadows) { studio().expect_picture(posts_in_lamplight(), "lamps"); }

TEST_P(Pictures, JoinedLampsLightSmallThingsLikeEachOfThem) {
    Frame frame = inside();
    frame.things = {{.mesh = studio().mesh(asset::sphere(0.5f, 3)),
                     .material = studio().paint({.base_colour = {0.7f, 0.7f, 0.7f, 1}, .roughness = 0.9f}),
                     .place = at({0, 0.8f, 0})}};
    frame.lamps = {{.position = {4, 12, 4}, .lumens = 3e6f, .range = 40, .spot = true, .outer_angle = 1.2f},
                   {.position = {7, 11, 5}, .colour = {1, 0.5f, 0.3f}, .lumens = 1e6f, .range = 40},
                   {.position = {2, 1, 9}, .lumens = 1e9f, .range = 5}};
    const auto each = studio().draw(frame);
    studio().renderer->set_joins_lamps(true);
    const auto joined = studio().draw(frame);
    studio().renderer->set_joins_lamps(false);
    frame.lamps.clear();
    EXPECT_GT(compare(studio().draw(frame), each).mean, 20 * compare(joined, each).mean);
}

TEST_P(Pictures, ShadowsOfWhatStandsStillAreKept) {
    Frame frame = posts_in_lamplight();
    const FrameCounts& counts = studio().renderer->counts();
    const auto wait = [&] {
        for (int i = 0; i < 40; ++i) studio().draw(frame);
        return studio().draw(frame);
    };
    const auto before = studio().draw(frame);
    const std::uint64_t all = counts.shadow_triangles;
    EXPECT_EQ(wait(), before);
    EXPECT_EQ(counts.shadow_triangles, 0u);

    frame.things.end()[-2].place = at({1.1f, 0.6f, 0.8f});
    const auto after = studio().draw(frame);
    EXPECT_NE(after, before);
    EXPECT_EQ(counts.shadow_triangles, all) << "a post is gone from where it threw its shadow";
    studio().draw(frame);
    EXPECT_EQ(counts.shadow_triangles, 12u) << "only the post that moved";
    EXPECT_EQ(wait(), after);
}

TEST_P(Pictures, HundredsOfLamps) {
    Frame frame = inside();
    frame.cameras[0].place = looking_at({0, 6, 9}, {0, 0, 0}).affine();
    for (int i = 0; i < 600; ++i) {
        const auto share = [&](int n) { return static_cast<float>(i * n % 600) / 600; };
        frame.lamps.push_back({.position = {share(37) * 14 - 7, 0.25f, share(1) * 14 - 7},
                               .colour = {share(7), share(11), share(13)},
                               .lumens = 400,
                               .range = 0.7f});
    }
    studio().expect_picture(frame, "many_lamps");
    EXPECT_GT(studio().renderer->counts().lamps, 300u);
    const gpu::Texture screen = studio().renderer->make_screen(Studio::width, Studio::height);
    EXPECT_LT(studio().renderer->count_pixels(frame, screen).lamps, 30u) << "each pixel looks at those around it";
}

asset::Image sky_image() {
    asset::Image image{.width = 32, .height = 32, .layers = 6, .cube = true};
    for (std::uint32_t face = 0; face < 6; ++face)
        for (std::uint32_t y = 0; y < 32; ++y)
            for (std::uint32_t x = 0; x < 32; ++x) {
                // Blue above, brown below, a bright window towards -z; +x is red at its edge.
                const std::uint32_t height = face == 2 ? 0 : face == 3 ? 31 : y;
                const bool window = face == 5 && x > 10 && x < 22 && y > 4 && y < 14;
                const std::uint32_t blue = height < 16 ? 220 - height * 4 : 60,
                                    red = height < 16 ? 90 + height * 6 : 110;
                image.pixels.push_back(static_cast<std::uint8_t>(window || (face == 0 && x < 3) ? 255 : red));
                image.pixels.push_back(static_cast<std::uint8_t>(window ? 255 : 120));
                image.pixels.push_back(static_cast<std::uint8_t>(window ? 255 : blue));
                image.pixels.push_back(255);
            }
    return image;
}

TEST_P(Pictures, SkyAndItsReflection) {
    Frame frame = outside();
    frame.cameras[0].sky = Sky{.cube = studio().renderer->make_picture(sky_image()).texture, .brightness = 700};
    frame.things.push_back(
        {.mesh = studio().mesh(asset::sphere(1, 5)),
         .material = studio().paint({.base_colour = {0.95f, 0.95f, 0.95f, 1}, .roughness = 0.05f, .metallic = 1}),
         .place = at({0, 1, 0})});
    studio().expect_picture(frame, "sky");
}

TEST_P(Pictures, OfALargeMeshOnlyWhatIsInSightIsDrawn) {
    asset::Mesh fence;  // all round the eye
    constexpr std::uint32_t posts = 400;
    for (std::uint32_t i = 0; i < posts; ++i) {
        const float angle = static_cast<float>(i) * 2 * pi / posts;
        const Vec3 foot{6 * std::cos(angle), 0, 6 * std::sin(angle)}, aside{-0.03f * foot.z / 6, 0, 0.03f * foot.x / 6};
        for (const Vec3 corner : {foot - aside, foot + aside, foot + Vec3{0, 1 + std::sin(7 * angle), 0}}) {
            fence.positions.push_back(corner);
            fence.normals.push_back(foot * (-1.0f / 6));
        }
    }
    Frame frame = outside();
    frame.cameras[0].place = looking_at({0, 1.5f, 0}, {3, 1, 2}).affine();
    frame.things.push_back({.mesh = studio().mesh(fence),
                            .material = studio().paint({.cull = gpu::Cull::none}),
                            .place = at({0.3f, 0, 0})});
    const auto picture = studio().draw(frame);
    EXPECT_LT(studio().renderer->counts().triangles, posts * 3 / 4);
    frame.things.back().never_culled = true;
    EXPECT_EQ(picture, studio().draw(frame));
    EXPECT_GE(studio().renderer->counts().triangles, posts);
}

TEST_P(Pictures, JointsBendASkin) {
    Frame frame = outside();
    asset::Mesh arm;
    for (std::uint32_t ring = 0; ring <= 20; ++ring) {
        const float height = static_cast<float>(ring) * 0.1f, second = std::clamp(height - 0.5f, 0.0f, 1.0f);
        for (std::uint32_t side = 0; side < 12; ++side) {
            const float angle = static_cast<float>(side) * pi / 6;
            const Vec3 out{std::cos(angle), 0, std::sin(angle)};
            arm.positions.push_back(out * 0.25f + Vec3{0, height, 0});
            arm.normals.push_back(out);
            arm.joints.push_back({0, 1, 0, 0});
            arm.weights.push_back({1 - second, second, 0, 0});
            const std::uint32_t next = (side + 1) % 12;
            if (ring)
                for (std::uint32_t corner : {side, side + 12, next, next, side + 12, next + 12})
                    arm.indices.push_back((ring - 1) * 12 + corner);
        }
    }
    const Mesh* skin = studio().mesh(arm);
    const Material* paint = studio().paint({.base_colour = {0.8f, 0.5f, 0.4f, 1}, .cull = gpu::Cull::none});
    std::vector<std::array<Affine, 2>> joints;
    for (int i = 0; i < 5; ++i) {
        const Affine foot = at({static_cast<float>(i) * 1.3f - 2.6f, 0, 0});
        const Affine elbow = foot * at({0, 1, 0}) *
                             Transform{{}, about_axis({0, 0, 1}, static_cast<float>(i) * 0.5f - 1)}.affine() *
                             at({0, -1, 0});
        joints.push_back({foot, elbow});
    }
    for (const auto& pair : joints) frame.things.push_back({.mesh = skin, .material = paint, .joints = pair});
    studio().expect_picture(frame, "skin");
}

TEST_P(Pictures, CornersSeeLessOfTheSky) {
    Frame frame = outside();
    frame.sun.reset();
    frame.ambient = Ambient::even({1, 1, 1}, 700);
    frame.cameras[0].ambient_occlusion = AmbientOcclusion{};
    const Mesh* block = studio().mesh(asset::box({0.5f, 0.5f, 0.5f}));
    const Material* white = studio().paint({.base_colour = {0.8f, 0.8f, 0.8f, 1}});
    for (const Vec3 place :
         {Vec3{-1.2f, 0.5f, 0}, Vec3{-0.2f, 0.5f, -0.2f}, Vec3{-0.7f, 1.5f, 0}, Vec3{1.6f, 0.5f, 0.5f}})
        frame.things.push_back({.mesh = block, .material = white, .place = at(place)});
    studio().expect_picture(frame, "corners");
}

TEST_P(Pictures, SmallThingsKeepTheSunFromTheGroundAtTheirFeet) {
    Frame frame = outside();
    frame.sun->shadows.reset();
    frame.cameras[0].place = looking_at({0, 0.9f, 2}, {0, 0.1f, 0}).affine();
    frame.cameras[0].contact_shadows = ContactShadows{};
    const Material* white = studio().paint({.base_colour = {0.8f, 0.8f, 0.8f, 1}});
    const Mesh *pebble = studio().mesh(asset::sphere(0.12f, 3)),
               *post = studio().mesh(asset::box({0.04f, 0.3f, 0.04f}));
    for (int i = -2; i <= 2; ++i) {
        const float x = static_cast<float>(i) * 0.4f;
        frame.things.push_back({.mesh = pebble, .material = white, .place = at({x, 0.1f, 0.4f})});
        frame.things.push_back({.mesh = post, .material = white, .place = at({x, 0.3f, -0.3f})});
    }
    studio().expect_picture(frame, "contact");
}

TEST_P(Pictures, EdgesAreSmoothedBySamplesOrAfterwards) {
    Frame frame = outside();
    frame.things.push_back({.mesh = studio().mesh(asset::box({0.1f, 1.5f, 0.1f})),
                            .material = studio().paint({}),
                            .place = Transform{{0, 1, 1}, about_axis({0, 0, 1}, 0.12f)}.affine()});
    // One picture, from 1 sample, 4 samples, FXAA, SMAA and 2 samples; each a fifth of the screen.
    const Camera camera = frame.cameras[0];
    frame.cameras.clear();
    std::uint32_t x = 0;
    for (const Smoothing smoothing :
         {Smoothing::none, Smoothing::msaa4, Smoothing::fxaa, Smoothing::smaa, Smoothing::msaa2}) {
        Camera strip = camera;
        strip.smoothing = smoothing;
        strip.area = gpu::Area{x, 0, Studio::width / 5, Studio::height};
        frame.cameras.push_back(strip);
        x += Studio::width / 5;
    }
    studio().expect_picture(frame, "smoothing");
}

TEST_P(Pictures, StarsAreNotEdges) {
    asset::Mesh stars;
    for (int i = 0; i < 30; ++i)
        for (const Vec2 corner : {Vec2{0, 2}, {-1.7321f, -1}, {1.7321f, -1}}) {
            const float across = static_cast<float>(i);
            stars.indices.push_back(static_cast<std::uint32_t>(stars.positions.size()));
            stars.positions.push_back({6.13f * across - 90, 71 * std::sin(across), -200});
            stars.normals.push_back({0, 0, 1});
            stars.uv0.push_back(corner);
        }
    Frame frame;
    frame.things.push_back({.mesh = studio().mesh(stars),
                            .material = studio().paint({.alpha_mode = AlphaMode::add,
                                                        .lit = false,
                                                        .cull = gpu::Cull::none,
                                                        .in_sky = true,
                                                        .stages = {.vertex = "star", .fragment = "star"}})});
    frame.cameras.push_back({.smoothing = Smoothing::none});
    const auto sharp = studio().draw(frame);
    EXPECT_GT(std::ranges::count_if(sharp, [](std::uint8_t light) { return light > 100; }), 30);
    frame.cameras[0].smoothing = Smoothing::fxaa;
    EXPECT_EQ(studio().draw(frame), sharp);
}

TEST_P(Pictures, EdgesFromManyFrames) {
    Frame frame = outside();
    frame.things.push_back({.mesh = studio().mesh(asset::box({0.1f, 1.5f, 0.1f})),
                            .material = studio().paint({}),
                            .place = Transform{{0, 1, 1}, about_axis({0, 0, 1}, 0.12f)}.affine()});
    frame.cameras[0].smoothing = Smoothing::taa;
    const Affine place = frame.cameras[0].place;
    // The camera comes from the side: what it saw on the way leaves nothing behind.
    for (int i = 12; i > 0; --i) {
        frame.cameras[0].place.translation.x = place.translation.x + 0.1f * static_cast<float>(i);
        studio().draw(frame);
    }
    frame.cameras[0].place = place;
    for (int i = 0; i < 40; ++i) studio().draw(frame);
    studio().expect_picture(frame, "many_frames");
}

TEST_P(Pictures, PolishedThingsMirrorEachOther) {
    Frame frame = outside();
    frame.things[0].material =
        studio().paint({.base_colour = {0.3f, 0.3f, 0.32f, 1}, .roughness = 0.08f, .metallic = 1});
    const Vec4 colours[] = {{0.8f, 0.1f, 0.05f, 1}, {0.1f, 0.6f, 0.15f, 1}, {0.9f, 0.6f, 0.1f, 1}};
    for (int i = 0; i < 3; ++i)
        frame.things.push_back({.mesh = studio().mesh(asset::box({0.35f, 0.8f, 0.35f})),
                                .material = studio().paint({.base_colour = colours[i]}),
                                .place = at({static_cast<float>(i - 1) * 1.7f, 0.8f, 0})});
    frame.cameras[0].smoothing = Smoothing::fxaa;
    frame.cameras[0].mirrors = Mirrors{};
    frame.cameras[0].depth_prepass = true;
    studio().expect_picture(frame, "mirrors");
    std::vector<std::string> passes = studio().renderer->passes();
    std::erase(passes, "edges");  // only a CPU has this pass
    EXPECT_EQ(passes, (std::vector<std::string>{"shadows", "ahead", "scene", "mirrors", "finish"}));
}

TEST_P(Pictures, BloomGradingAndCurves) {
    Frame frame = inside();
    const Mesh* ball = studio().mesh(asset::sphere(0.3f, 3));
    for (int i = 0; i < 3; ++i)
        frame.things.push_back({.mesh = ball,
                                .material = studio().paint(
                                    {.base_colour = {0, 0, 0, 1},
                                     .emission = {i == 0 ? 8.0f : 0.5f, i == 1 ? 8.0f : 0.5f, i == 2 ? 8.0f : 0.5f}}),
                                .place = at({0, static_cast<float>(i) * 0.8f, 0})});
    const Camera camera = frame.cameras[0];
    frame.cameras.clear();
    std::uint32_t x = 0;
    for (const ToneCurve curve :
         {ToneCurve::none, ToneCurve::reinhard, ToneCurve::aces, ToneCurve::agx, ToneCurve::filmic}) {
        Camera part = camera;
        part.tone = curve;
        part.area = gpu::Area{x, 0, Studio::width / 5, Studio::height};
        if (curve != ToneCurve::none) part.bloom = Bloom{};
        if (curve == ToneCurve::filmic) part.grading = {.exposure = 0.5f, .saturation = 0.2f, .contrast = 1.2f};
        frame.cameras.push_back(part);
        x += Studio::width / 5;
    }
    studio().expect_picture(frame, "finish");
}

TEST_P(Pictures, CamerasIntoPicturesWithLayersOverEachOther) {
    Frame frame = outside();
    const Picture view = studio().renderer->make_view(96, 96);
    // Seen only by the second camera, whose picture hangs on the wall that only the first one sees.
    frame.things.push_back({.mesh = studio().mesh(asset::sphere(0.8f, 4)),
                            .material = studio().paint({.base_colour = {0.9f, 0.5f, 0.1f, 1}}),
                            .place = at({0, 0.8f, 0}),
                            .layers = 2});
    frame.things.push_back({.mesh = studio().mesh(asset::box({1, 1, 0.05f})),
                            .material = studio().paint({.lit = false, .base_picture = view}),
                            .place = at({-1.2f, 1, 0}),
                            .layers = 8});
    Camera into = frame.cameras[0];
    into.target = view.texture;
    into.layers = 3;
    into.ev100 = 9;
    // A third one draws over the first: what it leaves open stays.
    Camera over = frame.cameras[0];
    over.background.reset();
    over.layers = 4;
    frame.things.push_back({.mesh = studio().mesh(asset::box({0.3f, 0.3f, 0.3f})),
                            .material = studio().paint({.base_colour = {0.2f, 0.7f, 0.3f, 1}}),
                            .place = at({1.5f, 0.5f, -30}, {5, 5, 5}),
                            .layers = 4});
    frame.cameras[0].layers = 9;
    frame.cameras = {into, frame.cameras[0], over};
    studio().expect_picture(frame, "cameras");
}

// Without them, a CPU in place of a card may begin a pass before the last one is drawn.
TEST_P(Pictures, TheDriversChecksChangeNothing) {
    const auto draw = [&] {
        Frame frame = posts_in_lamplight();
        frame.cameras[0].bloom = Bloom{};
        frame.cameras[0].smoothing = Smoothing::smaa;
        return studio().draw(frame);
    };
    const auto checked = draw();
    auto& made = studios[static_cast<std::size_t>(GetParam())];
    made.reset();
    made = std::make_unique<Studio>(GetParam(), false);
    EXPECT_EQ(draw(), checked);
    made.reset();
}

TEST_P(Pictures, WithoutACameraTheScreenIsBlack) {
    const auto pixels = studio().draw({});
    EXPECT_EQ(std::ranges::count(pixels, 0), std::ssize(pixels));
}

TEST_P(Pictures, FogFadingThingsAndLines) {
    Frame frame = outside();
    frame.cameras[0].fog = Fog{.colour = {0.5f, 0.55f, 0.6f}, .start = 3, .reach = 14};
    const Mesh* post = studio().mesh(asset::box({0.2f, 0.7f, 0.2f}));
    const Material* paint = studio().paint({.base_colour = {0.8f, 0.2f, 0.1f, 1}});
    for (int i = 0; i < 8; ++i)
        frame.things.push_back({.mesh = post,
                                .material = paint,
                                .place = at({static_cast<float>(i) * 0.9f - 3, 0.7f, 3 - static_cast<float>(i) * 1.3f}),
                                .range = {.in_start = 3, .in_end = 5, .out_start = 9, .out_end = 13}});
    frame.lines = {{{-2, 0, 2}, {-2, 2, 2}, {1, 1, 0, 1}, 3},
                   {{-2, 2, 2}, {2, 1, -3}, {0, 1, 1, 1}},
                   {{0, 0, 0}, {3, 0.5f, 9}, {1, 0, 1, 0.5f}, 6},
                   {{-2, 1, 0}, {2, 1, 0}, {1, 1, 1, 1}, 9, 2}};  // on a layer that the camera does not see
    studio().expect_picture(frame, "fog_and_lines");
}

// No other test draws this kind of surface.
TEST_P(Pictures, WhatWasRehearsedIsCompleteAtOnce) {
    studio().renderer->set_blocking(false);
    const Material* paint = studio().paint({.base_colour = {0.8f, 0.2f, 0.1f, 1}, .fog = false, .double_sided = true});
    const Mesh* post = studio().mesh(asset::box({0.2f, 0.7f, 0.2f}));
    Frame frame{.sun = Sun{.shadows = ShadowRules{}}, .foreseen = {.spots = true, .spot_shadows = true}};
    frame.cameras.push_back({.place = looking_at({0, 2, 4}, {0, 0.7f, 0}).affine()});
    frame.things.push_back({.mesh = post, .material = paint});
    frame.things.push_back({.mesh = post, .material = paint, .place = at({1, 0, 0}), .colour = {1, 1, 1, 0.5f}});
    for (int i = 0; i < 60'000 && !studio().renderer->rehearse(frame); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    frame.lamps = {{.position = {0, 3, 2}, .spot = true, .direction = {0, -1, -0.5f}, .shadow_size = 128}};
    const auto first = studio().draw(frame);
    studio().renderer->set_blocking(true);
    EXPECT_LT(compare(first, studio().draw(frame)).mean, 0.01);
}

TEST_P(Pictures, WhatGivesWayTurnsToGlassInFrontOfWhatTheCameraShows) {
    const Mesh* ball = studio().mesh(asset::sphere(0.4f, 3));
    const Material* paint = studio().paint({.base_colour = {0.8f, 0.2f, 0.1f, 1}});
    const Affine around{{0.4f, 0, 0}, {0, 0.4f, 0}, {0, 0, 0.4f}, {}};
    Frame frame{.sun = Sun{}};
    frame.cameras.push_back({.place = looking_at({0, 0, 4}, {}).affine()});
    frame.things.push_back({.mesh = ball, .material = paint, .place = at({0.6f, 0, -1}), .gives_way = &around});
    const auto behind = studio().draw(frame);
    frame.things.push_back({.mesh = ball, .material = paint, .place = at({0, 0, 2}), .gives_way = &around});
    const double solid = compare(studio().draw(frame), behind).mean;
    frame.cameras[0].shown = Shown{.at = {}, .breadth = 0.5f};
    for (const bool ahead : {false, true}) {
        frame.cameras[0].depth_prepass = ahead;
        const double glass = compare(studio().draw(frame), behind).mean;
        EXPECT_GT(glass, 0.01) << ahead;
        EXPECT_LT(glass, solid / 2) << ahead;
    }
    frame.things.erase(frame.things.begin() + 1);
    EXPECT_LT(compare(studio().draw(frame), behind).mean, 0.01) << "what is behind it stays";
}

TEST_P(Pictures, WhatIsDrawnAheadChangesNothing) {
    Frame frame = outside();
    const Mesh* ball = studio().mesh(asset::sphere(0.5f, 3));
    const Material* paint = studio().paint({});
    for (int i = 0; i < 12; ++i)
        frame.things.push_back(
            {.mesh = ball,
             .material = paint,
             .place = at({static_cast<float>(i % 4) - 1.5f, 0.5f, static_cast<float>(i / 4) * -1.2f})});
    frame.things.push_back({.mesh = ball, .material = paint, .place = at({0, 0.5f, 30})});
    const auto plain = studio().draw(frame);
    EXPECT_EQ(studio().renderer->counts().seen, frame.things.size() - 1) << "the last one stands behind the camera";
    frame.cameras[0].depth_prepass = true;
    EXPECT_LT(compare(studio().draw(frame), plain).mean, 0.01);
    EXPECT_EQ(studio().renderer->passes(),
              (std::vector<std::string>{"shadows", "ahead", "scene", "resolve", "finish"}));
}

}  // namespace
}  // namespace engine::render
