#include <fstream>
#include <gtest/gtest.h>
#include <thread>

#include "engine/gpu/backends.hpp"
#include "engine/gpu/plugged_in.hpp"
#include "engine/math.hpp"
#include "own_folder.hpp"

namespace engine::gpu {
namespace {

struct DeviceTest : testing::TestWithParam<Backend> {
    std::unique_ptr<Device> open_device() {
        auto device = open({.backend = GetParam(), .checks = true});
        EXPECT_TRUE(device) << device.error();
        return device ? std::move(*device) : nullptr;
    }
};

INSTANTIATE_TEST_SUITE_P(Backends, DeviceTest, testing::Values(Backend::vulkan, Backend::opengl),
                         [](const auto& backend) { return std::string(name_of(backend.param)); });

std::array<int, 4> pixel(const std::vector<std::byte>& picture, std::size_t x, std::size_t y) {
    std::array<int, 4> out;
    for (std::size_t i = 0; i < 4; ++i) out[i] = static_cast<int>(picture[(y * 64 + x) * 4 + i]);
    return out;
}

TEST_P(DeviceTest, DrawsWithUniformsTexturesConstantsAndDepth) {
    const auto device = open_device();
    ASSERT_TRUE(device);
    const std::uint64_t before = validation_error_count();
    {
        struct Corner {
            Vec3 position;
            Vec4 colour;
        };
        // Two triangles over the upper left half: the far one is green and drawn last.
        const std::vector<Corner> corners{{{-1, -1, 0.5f}, {1, 0, 0, 1}}, {{-1, 1, 0.5f}, {1, 0, 0, 1}},
                                          {{1, -1, 0.5f}, {1, 0, 0, 1}},  {{-1, -1, 0.25f}, {0, 1, 0, 1}},
                                          {{-1, 1, 0.25f}, {0, 1, 0, 1}}, {{1, -1, 0.25f}, {0, 1, 0, 1}}};
        const Buffer vertices = device->make_buffer(bytes_of(corners));
        const std::vector<std::uint8_t> picture{255, 255, 255, 255, 128, 128, 128, 255};
        const Texture shades = device->make_texture({.width = 1, .height = 2}, bytes_of(picture));
        const Sampler sharp = device->make_sampler({.smooth = false});
        const Texture target = device->make_texture({.width = 64, .height = 64, .target = true});
        const Texture depth =
            device->make_texture({.format = Format::depth32f, .width = 64, .height = 64, .target = true});
        const Pipeline pipeline =
            device->make_pipeline({.vertex = "test_corners.vert",
                                   .fragment = "test_corners.frag",
                                   .inputs = {{0, Attribute::f32x3, 0, 0}, {1, Attribute::f32x4, 0, 12}},
                                   .constants = {{0, 1}},
                                   .colour = Format::rgba8,
                                   .depth_format = Format::depth32f});
        struct {
            Mat4 clip;
            Vec4 light{1, 1, 1, 1};
        } view;
        const Binding uniforms{.number = 0, .uniforms = device->stage(bytes_of_value(view))};
        const Binding texture{.number = 12, .texture = shades, .sampler = sharp};
        device->begin({.name = "corners",
                       .colour = ColourTarget{.texture = target, .clear = {0, 0, 1, 1}},
                       .depth = DepthTarget{.texture = depth}});
        device->set(pipeline);
        device->set(0, device->make_group(0, {&uniforms, 1}));
        device->set(1, device->make_group(1, {&texture, 1}));
        const VertexStream stream{{vertices.get(), 0, vertices->size}, sizeof(Corner)};
        device->set_vertices(0, {&stream, 1});
        device->draw({.count = 6});
        device->end();
        const auto pixels = device->read(target);
        EXPECT_EQ(pixel(pixels, 5, 5), (std::array{128, 0, 0, 255})) << "the near one, halved by the constant";
        EXPECT_EQ(pixel(pixels, 5, 40), (std::array{64, 0, 0, 255})) << "the texture's lower row";
        EXPECT_EQ(pixel(pixels, 60, 60), (std::array{0, 0, 255, 255})) << "cleared";
    }
    EXPECT_EQ(validation_error_count(), before);
}

TEST_P(DeviceTest, KeepsBlendsAndResolves) {
    const auto device = open_device();
    ASSERT_TRUE(device);
    ASSERT_TRUE(device->can_draw_into(Format::rgba8, 4));
    const std::uint64_t before = validation_error_count();
    {
        const auto target = [&](std::uint32_t samples) {
            return device->make_texture({.width = 64, .height = 64, .samples = samples, .target = true});
        };
        const Texture samples = target(4), picture = target(1);
        // Half-transparent white over the upper left half; its slanted edge crosses the pixels of one diagonal.
        struct Corner {
            Vec3 position;
            Vec4 colour;
        };
        const std::vector<Corner> corners{
            {{-1, -1, 0}, {1, 1, 1, 1}}, {{-1, 1, 0}, {1, 1, 1, 1}}, {{1, -1, 0}, {1, 1, 1, 1}}};
        const Buffer vertices = device->make_buffer(bytes_of(corners));
        const Pipeline pipeline =
            device->make_pipeline({.vertex = "test_corners.vert",
                                   .fragment = "test_corners.frag",
                                   .inputs = {{0, Attribute::f32x3, 0, 0}, {1, Attribute::f32x4, 0, 12}},
                                   .depth = Depth::none,
                                   .blend = Blend::alpha,
                                   .colour = Format::rgba8,
                                   .samples = 4});
        struct {
            Mat4 clip;
            Vec4 light{1, 1, 1, 0.5f};
        } view;
        const Binding uniforms{.number = 0, .uniforms = device->stage(bytes_of_value(view))};
        device->begin({.name = "blue", .colour = ColourTarget{.texture = samples, .clear = {0, 0, 1, 1}}});
        device->end();
        device->begin(
            {.name = "white",
             .colour = ColourTarget{.texture = samples, .load = Load::keep, .store = false, .resolve = picture}});
        device->set(pipeline);
        device->set(0, device->make_group(0, {&uniforms, 1}));
        device->set(1, device->make_group(1, {}));
        const VertexStream stream{{vertices.get(), 0, vertices->size}, sizeof(Corner)};
        device->set_vertices(0, {&stream, 1});
        device->draw({.count = 3});
        device->end();
        const auto pixels = device->read(picture);
        EXPECT_NEAR(pixel(pixels, 5, 5)[0], 128, 1);
        EXPECT_EQ(pixel(pixels, 5, 5)[2], 255);
        EXPECT_EQ(pixel(pixels, 60, 60), (std::array{0, 0, 255, 255}));
        const int edge = pixel(pixels, 31, 32)[0];
        EXPECT_TRUE(edge > 16 && edge < 112) << edge << ": a part of the pixel's samples";
    }
    EXPECT_EQ(validation_error_count(), before);
}

TEST_P(DeviceTest, WritesPartsOfATextureAndCutsWhatIsDrawn) {
    const auto device = open_device();
    ASSERT_TRUE(device);
    const std::uint64_t before = validation_error_count();
    {
        const std::vector<std::uint8_t> black(16, 0), two_white{255, 255, 255, 255, 255, 255, 255, 255};
        const Texture page = device->make_texture({.width = 2, .height = 2}, bytes_of(black));
        const Texture target = device->make_texture({.width = 64, .height = 64, .target = true});
        struct Corner {
            Vec3 position;
            Vec4 colour;
        };
        const std::vector<Corner> corners{
            {{-1, -1, 0}, {1, 1, 1, 1}}, {{-1, 3, 0}, {1, 1, 1, 1}}, {{3, -1, 0}, {1, 1, 1, 1}}};
        const Buffer vertices = device->make_buffer(bytes_of(corners));
        const Pipeline pipeline =
            device->make_pipeline({.vertex = "test_corners.vert",
                                   .fragment = "test_corners.frag",
                                   .inputs = {{0, Attribute::f32x3, 0, 0}, {1, Attribute::f32x4, 0, 12}},
                                   .depth = Depth::none,
                                   .colour = Format::rgba8});
        struct {
            Mat4 clip;
            Vec4 light{1, 1, 1, 1};
        } view;
        const Sampler sharp = device->make_sampler({.smooth = false});
        const auto draw = [&] {
            const Binding uniforms{.number = 0, .uniforms = device->stage(bytes_of_value(view))};
            const Binding texture{.number = 12, .texture = page, .sampler = sharp};
            device->begin({.name = "page", .colour = ColourTarget{.texture = target, .clear = {0, 0, 1, 1}}});
            device->set(pipeline);
            device->set(0, device->make_group(0, {&uniforms, 1}));
            device->set(1, device->make_group(1, {&texture, 1}));
            const VertexStream stream{{vertices.get(), 0, vertices->size}, sizeof(Corner)};
            device->set_vertices(0, {&stream, 1});
            device->set_scissor({0, 0, 32, 64});
            device->draw({.count = 3});
            device->end();
            return device->read(target);
        };
        const auto black_page = draw();
        EXPECT_EQ(pixel(black_page, 5, 40), (std::array{0, 0, 0, 0}));
        EXPECT_EQ(pixel(black_page, 40, 40), (std::array{0, 0, 255, 255})) << "beyond the clip";
        device->write(page, {0, 1, 2, 1}, bytes_of(two_white));
        const auto written = draw();
        EXPECT_EQ(pixel(written, 5, 5), (std::array{0, 0, 0, 0})) << "the upper row stays";
        EXPECT_EQ(pixel(written, 5, 40), (std::array{255, 255, 255, 255}));
    }
    EXPECT_EQ(validation_error_count(), before);
}

TEST_P(DeviceTest, KeepsPipelinesForTheNextStart) {
    const OwnFolder own;
    const std::filesystem::path file = own.path / ("pipelines-" + std::string(name_of(GetParam())));
    const std::uint64_t before = validation_error_count();
    // The second start finds the first one's pipelines, the third a damaged file.
    for (int start = 0; start < 3; ++start) {
        auto device = open({.backend = GetParam(), .kept = own.path, .checks = true}).value();
        const Pipeline pipeline = device->begin_pipeline({.vertex = "screen.vert",
                                                          .fragment = "corners_mean.frag",
                                                          .cull = Cull::none,
                                                          .depth = Depth::none,
                                                          .colour = Format::rgba8});
        for (int i = 0; i < 60'000 && !pipeline->ready(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        EXPECT_TRUE(pipeline->ready());
        device.reset();
        ASSERT_TRUE(std::filesystem::exists(file));
        if (start == 1) std::filesystem::resize_file(file, std::filesystem::file_size(file) - 1);
    }
    EXPECT_EQ(validation_error_count(), before);
}

TEST(Card, IsFoundEvenIfNothingDrawsWithIt) {
    const OwnFolder own;
    const auto plug_in = [&](const char* name, const char* kind, const char* vendor, const char* driver = nullptr) {
        std::filesystem::create_directory(own.path / name);
        std::ofstream(own.path / name / "class") << kind << "\n";
        std::ofstream(own.path / name / "vendor") << vendor << "\n";
        if (driver)
            std::filesystem::create_symlink(std::filesystem::path("../drivers") / driver, own.path / name / "driver");
        return plugged_in(own.path);
    };
    EXPECT_FALSE(plug_in("sound of a card", "0x040300", "0x10de"));
    EXPECT_FALSE(plug_in("of a virtual machine", "0x030000", "0x1234"));
    const auto old = plug_in("in the processor", "0x030000", "0x8086", "i915").value();
    EXPECT_EQ(old.maker, Maker::intel);
    EXPECT_FALSE(old.runs) << "perhaps without its firmware";
    const auto newer = plug_in("newer than Mesa", "0x030000", "0x1002", "amdgpu").value();
    EXPECT_EQ(newer.maker, Maker::amd);
    EXPECT_TRUE(newer.runs);
    const auto without = plug_in("without a plug", "0x030200", "0x10de").value();
    EXPECT_EQ(without.maker, Maker::nvidia);
    EXPECT_FALSE(without.runs);
    EXPECT_FALSE(plugged_in(own.path / "nowhere"));
}

TEST(Card, ItsNameTellsTheKindWhereTheDriverDoesNot) {
    using enum CardKind;
    for (const auto& [name, kind] : {
             std::pair{"llvmpipe (LLVM 15.0.6, 256 bits)", processor},
             std::pair{"Mesa Intel(R) HD Graphics 4600 (HSW GT2)", integrated},
             std::pair{"AMD Radeon Graphics (renoir, LLVM 15.0.6, DRM 3.49, 6.1.0)", integrated},
             std::pair{"AMD Radeon(TM) Vega 8 Graphics (raven, LLVM 15.0.6)", integrated},
             std::pair{"KABINI (kabini, LLVM 15.0.6, DRM 2.50, 6.1.0)", integrated},
             std::pair{"AMD ARUBA (DRM 2.50.0 / 6.1.0, LLVM 15.0.6)", integrated},
             std::pair{"AMD Radeon 680M (rembrandt, LLVM 15.0.6, DRM 3.49, 6.1.0)", integrated},
             std::pair{"AMD Radeon R5 Graphics", integrated},
             std::pair{"AMD Radeon RX 480 Graphics (polaris10, LLVM 15.0.6, DRM 3.49, 6.1.0)", other},
             std::pair{"AMD Radeon RX 6600 (navi23, LLVM 15.0.6)", other},
             std::pair{"AMD Radeon Graphics (gfx1100, LLVM 15.0.6, DRM 3.49, 6.1.0)", other},
             std::pair{"NVIDIA GeForce GTX 660/PCIe/SSE2", other},
         })
        EXPECT_EQ(kind_by_name(name), kind) << name;
}

}  // namespace
}  // namespace engine::gpu
