#include "brenic/living.hpp"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

#include "engine/asset/shapes.hpp"
#include "engine/render/studio.hpp"

namespace brenic {
namespace {

using engine::asset::Mesh;
namespace render = engine::render;

// A round pool on a floor of four metres.
Image shore() {
    Image image{.width = 64, .height = 64, .format = engine::asset::PixelFormat::r8};
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x) {
            const float inside = 1.6f - std::hypot(static_cast<float>(x) - 31.5f, static_cast<float>(y) - 31.5f) / 16;
            image.pixels.push_back(static_cast<std::uint8_t>(std::clamp((inside + 0.5f) / 4.5f, 0.0f, 1.0f) * 255));
        }
    return image;
}

// Eight facets, every edge of them sharp.
Mesh crystal() {
    Mesh mesh;
    for (int i = 0; i < 8; ++i) {
        const auto rim = [](int corner) {
            const float angle = static_cast<float>(corner) * engine::pi / 2;
            return Vec3{std::cos(angle) * 0.35f, 0, std::sin(angle) * 0.35f};
        };
        const Vec3 corners[] = {{0, i < 4 ? 1.2f : -0.5f, 0}, rim(i + (i < 4)), rim(i + (i >= 4))};
        const Vec3 normal = engine::normalized(cross(corners[1] - corners[0], corners[2] - corners[0]));
        for (int c = 0; c < 3; ++c) {
            mesh.positions.push_back(corners[c]);
            mesh.normals.push_back(normal);
            mesh.colours.push_back({c == 0 ? 1.0f : 0.0f, c == 1 ? 1.0f : 0.0f, c == 2 ? 1.0f : 0.0f, 1});
            mesh.uv0.push_back({(corners[c].y + 0.5f) / 1.7f, static_cast<float>(i * 5 % 8) / 8});
            mesh.uv1.push_back({1, 1});
        }
    }
    return mesh;
}

Mesh grass() {
    Mesh mesh;
    for (int i = 0; i < 300; ++i) {
        const float x = std::fmod(static_cast<float>(i) * 0.618034f, 1.0f) * 1.5f, z = static_cast<float>(i) / 300;
        for (const Vec3 corner : {Vec3{x, 0, z}, Vec3{x + 0.03f, 0, z}, Vec3{x + 0.015f, 0.45f, z}}) {
            mesh.positions.push_back(corner);
            mesh.normals.push_back({0, 1, 0});
            mesh.colours.push_back({0.12f, 0.2f + corner.y * 0.6f, 0.05f, 1});
        }
    }
    return mesh;
}

class Living : public testing::TestWithParam<engine::gpu::Backend> {
  protected:
    void add(const Mesh& mesh, Material material, Vec3 place, Vec3 scale = {1, 1, 1}) {
        set_seconds(material, 3);
        if (const Image* image = material.custom_image.get())
            material.custom_picture = studio.renderer->make_picture(*image);
        frame.things.push_back({.mesh = studio.mesh(mesh),
                                .material = studio.paint(material),
                                .place = engine::Transform{place, {}, scale}.affine()});
    }

    render::Studio studio{GetParam()};
    render::Frame frame;
};
INSTANTIATE_TEST_SUITE_P(Backends, Living, testing::Values(engine::gpu::Backend::vulkan, engine::gpu::Backend::opengl),
                         [](const auto& backend) { return std::string(engine::gpu::name_of(backend.param)); });

TEST_P(Living, WaterLavaCrystalsMushroomsAndGrass) {
    const auto paint = [](Vec3 colour, float roughness, float glow = 0) {
        return make_opaque_material({.colour = {engine::with_w(colour, 1)}, .roughness = roughness, .glow = glow});
    };
    add(engine::asset::box({8, 0.5f, 8}), paint({0.4f, 0.38f, 0.36f}, 0.9f), {0, -0.5f, 0});
    const Mesh floor = engine::asset::plane(1.7f);
    Pool pool{.side = 4, .origin = {2, 2}, .shore = Handle(shore())};
    add(floor, as_pool(paint({0.22f, 0.92f, 0.95f}, 0.05f, 0.45f), pool), {-1.8f, 0.02f, -0.2f});
    pool.lava = true;
    add(floor, as_pool(paint({1, 0.55f, 0.05f}, 0.6f, 2.4f), pool), {1.8f, 0.02f, -0.2f});
    add(crystal(), as_crystal(paint({1, 0.82f, 0.3f}, 0.08f, 1.5f)), {0, 0.5f, 1.6f});
    add(engine::asset::sphere(0.4f, 3), as_mushroom(paint({0.35f, 0.75f, 0.9f}, 0.6f, 0.35f), 0.5f),
        {-1.5f, 0.3f, 2.2f}, {1, 0.6f, 1});
    add(grass(), as_grass(paint({1, 1, 1}, 0.9f), {.sway = 0.5f}), {0.8f, 0, 1.8f});

    frame.sun = render::Sun{.towards = {0.6f, 0.8f, 0.5f},
                            .colour = {1, 0.95f, 0.85f},
                            .lux = 2500,
                            .shadows = render::ShadowRules{.first_reach = 6, .reach = 20}};
    frame.ambient = render::Ambient::outdoors({0.6f, 0.75f, 1}, {0.9f, 0.9f, 0.9f}, {0.3f, 0.3f, 0.25f}, 200);
    frame.cameras.push_back({.place = engine::looking_at({0, 2.6f, 4.6f}, {0, 0.2f, 0.4f}).affine(),
                             .background = Vec3{0.05f, 0.08f, 0.14f},
                             .tone = render::ToneCurve::aces});
    studio.expect_picture(frame, "game_stages");
}

}  // namespace
}  // namespace brenic
