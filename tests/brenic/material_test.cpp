#include "brenic/material.hpp"

#include <cmath>
#include <gtest/gtest.h>

#include "brenic/models.hpp"
#include "engine/scene/animation.hpp"

namespace brenic {
namespace {

using engine::render::AlphaMode;

constexpr Paint red{.colour = {{1, 0.5f, 0, 1}, true}, .roughness = 0.7f};

TEST(Material, PaintsBecomeSurfaces) {
    Material plain = make_material(red);
    EXPECT_EQ(plain.base_colour, (Vec4{1, 0.5f, 0, 1}));
    EXPECT_EQ(plain.alpha_mode, AlphaMode::opaque);

    Paint glass = red;
    glass.glow = 0.5f;
    glass.opacity = 0.25f;
    Material dim = make_material(glass, 0.25f);
    EXPECT_EQ(dim.base_colour, (Vec4{0.1f, 0.05f, 0, 0.25f}));
    EXPECT_EQ(dim.emission, (Vec3{0.5f, 0.25f, 0})) << "dimming leaves the glow";
    EXPECT_TRUE(dim.alpha_mode == AlphaMode::blend && dim.double_sided);
    EXPECT_TRUE(make_opaque_material(glass).alpha_mode == AlphaMode::opaque);
    EXPECT_EQ(make_opaque_material(glass).base_colour.w, 1);
}

TEST(MaterialCache, OnePairForEachPaint) {
    MaterialCache cache;
    Paint odd = red, other_space = red;
    odd.metallic = std::nanf("");
    other_space.colour.linear = false;
    EXPECT_EQ(cache.number_of(red), 0U);
    EXPECT_EQ(cache.number_of(odd), 1U);
    EXPECT_EQ(cache.number_of(other_space), 2U);
    EXPECT_EQ(cache.number_of(odd), 1U) << "a NaN is found again, too";
    EXPECT_EQ(cache.number_of(red), 0U);
    EXPECT_EQ(cache[0].dimmed.get()->base_colour.x, 0.25f);
}

TEST(Material, TintsAndLooks) {
    Material plain = make_material(red);
    plain.emission = {0, 2, 0};
    Material white = tinted(plain, {{1, 1, 1, 1}, true}, 0.7f), black = tinted(plain, {{0, 0, 0, 1}, true}, 0.7f);
    EXPECT_NEAR(white.base_colour.x, 1.7f, 1e-6f);
    EXPECT_EQ(white.emission, (Vec3{2, 2, 2}));
    EXPECT_NEAR(black.base_colour.x, 0.3f, 1e-6f);

    Material faded = with_look(plain, {.opacity = 0.5f, .own_glow = 1, .added_glow = {0, 0, 3}});
    EXPECT_EQ(faded.alpha_mode, AlphaMode::blend);
    EXPECT_EQ(faded.emission, (Vec3{1, 2.5f, 3}));

    Material ghost = with_look(plain, {.opacity = 0.5f, .silhouette = Look::Silhouette{{{0, 1, 0, 1}, true}, true}});
    EXPECT_EQ(ghost.emission, (Vec3{0, 2, 0}));
    EXPECT_TRUE(ghost.through_walls && !ghost.fog);
    EXPECT_EQ(ghost.base_colour, (Vec4{0, 0, 0, 0.5f}));
}

TEST(Models, PartsAndMaterialsOfTheirOwn) {
    using namespace engine::scene;
    engine::ecs::World world;
    engine::ecs::Reader reader;
    Handle loaded(Material{});
    auto root = world.spawn(), body = world.spawn(Name{"body_lod0"}), hand = world.spawn(Name{"hand_r"}),
         a = world.spawn(Drawn{.material = loaded}), b = world.spawn(Drawn{.material = loaded});
    world.adopt(root, body);
    for (auto child : {hand, a, b}) world.adopt(body, child);
    const std::string_view bones[] = {"pelvis", "hand_r"};
    EXPECT_FALSE(prepare({world, reader}, root, {}, bones, {})) << "nothing is animated yet";
    EXPECT_EQ(world.get<Drawn>(a)->material, loaded);

    world.put(body, Animator{});
    const std::string_view sockets[] = {"socket_lod1"};
    world.put(b, Name{"socket_lod1"});
    PreparedModel model = prepare({world, reader}, root, {}, bones, sockets).value();
    EXPECT_EQ(model.bones, (std::vector{engine::ecs::Entity{}, hand}));
    EXPECT_EQ(model.levels[0], std::vector{body});
    EXPECT_EQ(model.materials.size(), 1U);
    EXPECT_EQ(model.parts.size(), 2U) << "a socket may be drawn";
    EXPECT_TRUE(model.levels[1].empty()) << "but is no level of detail";
    EXPECT_NE(world.get<Drawn>(b)->material, loaded);
    show(model, {.opacity = 0.5f});
    EXPECT_EQ(world.get<Drawn>(b)->material.get()->base_colour.w, 0.5f);
    EXPECT_EQ(loaded.get()->base_colour.w, 1);
}

}  // namespace
}  // namespace brenic
