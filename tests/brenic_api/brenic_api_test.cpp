#include <cmath>
#include <gtest/gtest.h>

#include "brenic_api/image.hpp"
#include "brenic_api/mesh.hpp"
#include "brenic_api/skeleton.hpp"
#include "brenic_api/tracked.hpp"
#include "brenic_api/viewport.hpp"

namespace brenic_api {
namespace {

using Indices = std::vector<std::uint32_t>;
constexpr Vec3 up{0, 1, 0};

TEST(Mesh, TrianglesFaceTheirNormals) {
    Mesh mesh;
    for (Vec3 p : {Vec3{0, 0, 0}, Vec3{0, 0, 1}, Vec3{1, 0, 0}, Vec3{2, 0, 0}}) add_vertex(mesh, p, up);
    add_triangle(mesh, 0, 1, 2);
    add_triangle(mesh, 0, 2, 1);
    add_triangle(mesh, 0, 2, 3);  // on one line
    EXPECT_EQ(mesh.indices, (Indices{0, 1, 2, 0, 1, 2}));
    EXPECT_THROW(add_triangle(mesh, 0, 1, 4), qv_base::InvariantBroken);
}

TEST(Mesh, PolygonsAndJoining) {
    const Vec3 corners[] = {{0, 0, 0}, {0, 0, 1}, {1, 0, 1}, {1, 0, 0}};
    Mesh mesh, coloured;
    add_polygon(mesh, std::span(corners).first(2), up);
    EXPECT_EQ(mesh.positions.size(), 2U);
    EXPECT_TRUE(mesh.indices.empty());
    add_polygon(mesh, corners, up);
    EXPECT_EQ(mesh.indices, (Indices{2, 3, 4, 2, 4, 5}));
    add_quad(coloured, {corners[0], corners[1], corners[2], corners[3]}, {up, up, up, up}, Vec4{1, 0, 0, 1});
    EXPECT_THROW(join(mesh, coloured), qv_base::InvariantBroken);
    Mesh more = coloured;
    join(more, coloured);
    join(more, Mesh{});
    EXPECT_EQ(more.indices, (Indices{0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7}));
    add_vertex(more, {}, up);
    EXPECT_THROW(finished(more), qv_base::InvariantBroken);
}

TEST(Mesh, ShadowDisc) {
    Mesh disc = shadow_disc();
    EXPECT_EQ(disc.positions.size(), 73U);
    EXPECT_EQ(disc.indices.size(), 360U);
}

TEST(Tracked, ReportsEachChangeOnce) {
    Tracked<int> column;
    column.put(10, 7);
    EXPECT_EQ(column.size(), 11U);
    column.set(10, 7);
    EXPECT_EQ(column.take_changed(), Indices{});
    column.set(10, 8);
    column.set(3, 1);
    column.set(10, 9);
    EXPECT_EQ(column.take_changed(), (Indices{10, 3}));
    column.set(3, 2);
    column.put(3, 4);
    EXPECT_EQ(column.take_changed(), Indices{});
}

TEST(Skeleton, NamesFromTheRootDown) {
    const Joint joints[] = {{{}, "root"}, {0, "spine"}, {1, "hand"}};
    EXPECT_EQ(path_names(joints, 2), (std::vector<std::string_view>{"root", "spine", "hand"}));
    EXPECT_EQ(path_names(joints, 0), (std::vector<std::string_view>{"root"}));
}

TEST(Skeleton, LevelsOfDetail) {
    struct Case {
        const char* name;
        int level;
    };
    for (Case c : {Case{"barrel_lod1", 1}, Case{"wall_lod", -1}, Case{"a_lod2_lod0", 0}, Case{"x_lod300", -1},
                   Case{"tree_lod+1", 1}, Case{"tree_lod-1", -1}, Case{"tree_lod007", 7}, Case{"plain", -1},
                   Case{"a_lod1_lodx", -1}, Case{"a_lod++1", -1}}) {
        auto level = split_lod_suffix(c.name);
        EXPECT_EQ(level ? *level : -1, c.level) << c.name;
    }
}

TEST(Image, PixelsFromLinearLight) {
    EXPECT_EQ(srgb8({0, 0, 0}), 0xFF000000);
    EXPECT_EQ(srgb8({1, 5, 1}), 0xFFFFFFFF);
    EXPECT_EQ(srgb8({0.5f, -1, std::nanf("")}), 0xFF0000BC);
    EXPECT_NEAR(linear_from_srgb(srgb_from_linear(0.3f)), 0.3f, 1e-6f);
}

TEST(Viewport, PointsOfTheWorldOnTheScreen) {
    ViewportCamera camera{.clip_from_view = engine::perspective(1, 8.0f / 6, 0.1f), .size = {800, 600}};
    EXPECT_EQ(world_to_viewport(camera, {0, 0, -5}), (engine::Vec2{400, 300}));
    EXPECT_GT(world_to_viewport(camera, {1, 0, -5})->x, 400);
    EXPECT_LT(world_to_viewport(camera, {0, 1, -5})->y, 300);
    EXPECT_FALSE(world_to_viewport(camera, {0, 0, 5}));
    EXPECT_FALSE(world_to_viewport(camera, {0, 0, -0.05f}));
}

}  // namespace
}  // namespace brenic_api
