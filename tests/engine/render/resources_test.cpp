#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/render/culling.hpp"
#include "engine/render/mips.hpp"
#include "engine/render/studio.hpp"

namespace engine::render {
namespace {

TEST(Mips, AverageLightAndPlainNumbers) {
    const asset::Image colours{
        .width = 2, .height = 2, .pixels = {255, 0, 0, 255, 0, 0, 0, 255, 255, 0, 0, 0, 0, 0, 0, 0}};
    const asset::Image shrunk = with_mips(colours);
    ASSERT_EQ(shrunk.mip_levels, 2u);
    ASSERT_EQ(shrunk.pixels.size(), 20u);
    EXPECT_EQ(shrunk.pixels[16], 188) << "half the light of red";
    EXPECT_NEAR(shrunk.pixels[19], 128, 1) << "half the alpha";

    // Odd sides and six faces: 3 x 2, 1 x 1.
    asset::Image cube{.width = 3, .height = 2, .layers = 6, .cube = true, .format = asset::PixelFormat::r8};
    for (std::uint8_t face = 0; face < 6; ++face) cube.pixels.insert(cube.pixels.end(), 6, face);
    const asset::Image faces = with_mips(cube);
    ASSERT_EQ(faces.pixels.size(), 42u);
    EXPECT_EQ(faces.pixels[41], 5);
}

TEST(Bulks, HideWhatLiesWhollyBehindThem) {
    Camera camera{.place = Transform{{0, 0, 10}}.affine()};
    camera.bulks[0] = Bulk{.place = Transform{{0, 0, 0}, about_axis({0, 1, 0}, 0.3f)}.affine(), .half = {2, 2, 1}};
    const Hidden hidden(camera);
    const auto holds = [&](Vec3 at, float half) {
        return hidden.holds({at, {Vec3{half, 0, 0}, Vec3{0, half, 0}, Vec3{0, 0, half}}});
    };
    EXPECT_TRUE(holds({0, 0, -5}, 1));
    EXPECT_TRUE(holds({2.2f, 0, -10}, 0.5f)) << "its shadow widens";
    EXPECT_FALSE(holds({0, 0, 5}, 0.5f)) << "in front of it";
    EXPECT_FALSE(holds({0, 3.2f, -5}, 1)) << "partly over it";
    EXPECT_FALSE(holds({0, 0, -5}, 9));
    camera.place = {};
    EXPECT_FALSE(Hidden(camera).holds({{0, 0, -5}, {}})) << "from inside, everything is visible";
}

TEST(Shadows, FallIntoThePictureFromBesideIt) {
    const Frustum seen = frustum_of({.vertical_angle = 1}, 1);  // towards -z
    const Box beside{{-5, 0, -4}, {Vec3{0.1f, 0, 0}, Vec3{0, 0.1f, 0}, Vec3{0, 0, 0.1f}}};
    ASSERT_FALSE(seen.touches(beside));
    EXPECT_TRUE(seen.touches_shadow(beside, {-9, 1, -4}, 20));
    EXPECT_FALSE(seen.touches_shadow(beside, {-9, 1, -4}, 5)) << "the light doesn't reach that far";
    EXPECT_FALSE(seen.touches_shadow(beside, {0, 1, -4}, 20)) << "it falls to the other side";
    EXPECT_TRUE(seen.touches_shadow(beside, {-5, 0.2f, -4}, 20)) << "the lamp is inside";
}

// Address sanitizers hold back freed memory. Each compiler has its own way to say that one is on.
#ifdef __has_feature
constexpr bool keeps_freed_memory = __has_feature(address_sanitizer);
#elif defined(__SANITIZE_ADDRESS__)
constexpr bool keeps_freed_memory = true;
#else
constexpr bool keeps_freed_memory = false;
#endif

std::size_t resident_kilobytes() {
    std::ifstream file("/proc/self/statm");
    std::size_t all = 0, resident = 0;
    file >> all >> resident;
    return resident * static_cast<std::size_t>(sysconf(_SC_PAGESIZE)) / 1024;
}

struct Scenes : testing::TestWithParam<gpu::Backend> {};
INSTANTIATE_TEST_SUITE_P(Backends, Scenes, testing::Values(gpu::Backend::vulkan, gpu::Backend::opengl),
                         [](const auto& backend) { return std::string(gpu::name_of(backend.param)); });

TEST_P(Scenes, AThousandChangesLeaveNothingBehind) {
    const auto device = gpu::open({.backend = GetParam()}).value();
    Renderer renderer(*device);
    const gpu::Texture screen = renderer.make_screen(64, 64);
    const asset::Mesh ball = asset::sphere(1, 3);
    const asset::Image image{.width = 64, .height = 64, .pixels = std::vector<std::uint8_t>(64 * 64 * 4, 200)};
    std::size_t early = 0;
    for (int scene = 0; scene < 1000; ++scene) {
        const MeshRef mesh = renderer.make_mesh(ball);
        const MaterialRef material = renderer.make_material({.base_picture = renderer.make_picture(image)});
        Frame frame;
        frame.things = {{.mesh = mesh.get(), .material = material.get(), .place = Transform{{0, 0, -4}}.affine()}};
        frame.cameras = {{.smoothing = Smoothing::none}};
        renderer.draw(frame, screen);
        device->submit(screen);
        if (scene == 200) early = resident_kilobytes();
    }
    if (!keeps_freed_memory) {
        EXPECT_LT(resident_kilobytes(), early + 4096);
    }
}

TEST(Device, SaysWhatIsMissing) {
    // The Vulkan loader reads these each time it starts.
    setenv("VK_ICD_FILENAMES", "/nothing/here.json", 1);
    setenv("VK_DRIVER_FILES", "/nothing/here.json", 1);
    const auto vulkan = gpu::open({.backend = gpu::Backend::vulkan});
    ASSERT_FALSE(vulkan);
    EXPECT_TRUE(vulkan.error().ends_with('.')) << vulkan.error();
    const auto any = gpu::open({});
    unsetenv("VK_ICD_FILENAMES");
    unsetenv("VK_DRIVER_FILES");
    ASSERT_TRUE(any) << any.error();
    EXPECT_EQ((*any)->card().backend, gpu::Backend::opengl) << "OpenGL takes over";
}

}  // namespace
}  // namespace engine::render
