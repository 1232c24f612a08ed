#include <gtest/gtest.h>

#include "engine/scene/animation.hpp"
#include "engine/scene/model.hpp"
#include "engine/scene/tree.hpp"

namespace engine::scene {
namespace {

using ecs::Entity;

struct Tree : testing::Test {
    app::App app;
    Entity root, middle, leaf;

    void SetUp() override {
        add_tree(app);
        root = app.world.spawn(Transform{{1, 0, 0}});
        middle = app.world.spawn();  // has no place of its own
        leaf = app.world.spawn(Transform{{0, 2, 0}});
        app.world.adopt(root, middle);
        app.world.adopt(middle, leaf);
        app.frame();
    }
    Vec3 at(Entity entity) { return app.world.get<Place>(entity)->world.translation; }
};

TEST_F(Tree, PlacesFollowTheirParents) {
    EXPECT_EQ(at(leaf), (Vec3{1, 2, 0}));
    app.world.edit<Transform>(root)->translation.x = 5;
    app.frame();
    EXPECT_EQ(at(leaf), (Vec3{5, 2, 0}));
    app.world.edit<Transform>(leaf)->translation.y = 3;
    app.frame();
    EXPECT_EQ(at(leaf), (Vec3{5, 3, 0}));
    app.world.adopt({}, leaf);
    app.frame();
    EXPECT_EQ(at(leaf), (Vec3{0, 3, 0}));
}

TEST_F(Tree, OnlyWhatMovedCountsAsChanged) {
    ecs::Reader reader;
    ecs::View(app.world, reader);
    app.frame();
    EXPECT_EQ(ecs::View(app.world, reader).count<ecs::Changed<Place>>(), 0U);
    app.world.edit<Transform>(leaf)->translation.y = 3;
    app.frame();
    EXPECT_EQ(ecs::View(app.world, reader).count<ecs::Changed<Place>>(), 1U);
}

TEST_F(Tree, HiddenAndLayersReachAllBelow) {
    app.world.put(root, Visibility::hidden);
    app.world.put(middle, Layers{6});
    app.frame();
    EXPECT_EQ(*app.world.get<Shown>(leaf), (Shown{false, 6}));
    app.world.put(leaf, Visibility::visible);
    Entity late = app.world.spawn(Transform{});
    app.world.adopt(middle, late);
    app.frame();
    EXPECT_EQ(*app.world.get<Shown>(leaf), (Shown{true, 6}));
    EXPECT_EQ(*app.world.get<Shown>(late), (Shown{false, 6}));
    app.world.remove<Layers>(middle);
    app.world.remove<Visibility>(root);
    app.frame();
    EXPECT_EQ(*app.world.get<Shown>(late), Shown{});
}

asset::Curve curve(asset::Interpolation way, std::vector<Vec4> values) {
    return {.node = 0, .interpolation = way, .times = {1, 3}, .values = std::move(values)};
}

TEST(Animation, CurvesAtAnyTime) {
    using enum asset::Interpolation;
    asset::Curve line = curve(linear, {{0}, {4}}), steps = curve(step, {{0}, {4}}),
                 smooth = curve(cubic, {{}, {0}, {}, {}, {4}, {}});
    struct Case {
        float time, line, step, smooth;
    };
    for (Case c : {Case{0, 0, 0, 0}, Case{1, 0, 0, 0}, Case{1.5f, 1, 0, 0.625f}, Case{2, 2, 0, 2}, Case{3, 4, 4, 4},
                   Case{9, 4, 4, 4}}) {
        EXPECT_EQ(value_at(line, c.time).x, c.line);
        EXPECT_EQ(value_at(steps, c.time).x, c.step);
        EXPECT_EQ(value_at(smooth, c.time).x, c.smooth);
    }
}

asset::Model two_clips() {
    asset::Model model;
    model.nodes = {{.name = "root", .children = {1}}, {.name = "hand", .parent = 0}};
    model.roots = {0};
    for (float x : {2.0f, 6.0f}) {
        asset::Clip clip{.duration = 2};
        for (std::uint32_t node : {0U, 1U})
            clip.curves.push_back({.node = node, .times = {0, 2}, .values = {{x}, {x}}});
        model.clips.push_back(std::move(clip));
    }
    return model;
}

TEST(Animation, ClipsBlendByWeightAndMoveOnlyTheirGroups) {
    asset::Model model = two_clips();
    std::vector<Transform> out;
    pose(model, {{.clip = 0, .weight = 1}, {.clip = 1, .weight = 3}}, {}, out);
    EXPECT_EQ(out[0].translation.x, 5);
    pose(model, {{.clip = 0, .weight = 1, .groups = 1}, {.clip = 1, .weight = 1, .groups = 2}}, {1, 2}, out);
    EXPECT_EQ(out[0].translation.x, 2);
    EXPECT_EQ(out[1].translation.x, 6);
    pose(model, {{.clip = 7}, {.clip = 1, .weight = 0.0001f}}, {}, out);
    EXPECT_EQ(out[0].translation.x, 0);
}

TEST(Models, SpawnTheirEntitiesWhenTheyAreLoaded) {
    app::App app;
    add_tree(app);
    add_models(app);
    add_animation(app);
    auto asset = std::make_shared<asset::Asset<Model>>();
    asset->state = asset::LoadState::loading;
    Entity root = app.world.spawn(Transform{}, ModelRoot{Handle<Model>(asset)});
    app.frame();
    EXPECT_TRUE(app.world.children(root).empty());

    asset->value = make_model(two_clips());
    asset->state = asset::LoadState::loaded;
    app.frame();
    ASSERT_EQ(app.world.children(root).size(), 1U);
    Entity first = app.world.children(root)[0];
    EXPECT_EQ(app.world.get<Name>(first)->text, "root");
    app.world.edit<Animator>(first)->playing = {{.clip = 1}};
    app.frame();
    Entity hand = app.world.children(first)[0];
    EXPECT_EQ(app.world.get<Place>(hand)->world.translation.x, 12);
}

}  // namespace
}  // namespace engine::scene
