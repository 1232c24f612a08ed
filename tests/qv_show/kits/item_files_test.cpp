#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>

#include "engine/asset/library.hpp"
#include "qv_base/files.hpp"
#include "qv_show/kits/item_model.hpp"

// The models of items in the assets folder fit the hand, the game's offsets and its socket.
namespace qv_show::kits {
namespace {

struct ItemFile {
    Item item;
    engine::Vec3 low, high;  // where it ends; 0: anywhere
};

TEST(ItemFiles, AreAsLargeAsTheGameExpects) {
    constexpr ItemFile files[] = {
        {Item::sword, {0, 0, -0.08f}, {0, 0, 1.02f}},
        {Item::pistol, {0, 0, -0.1f}, {0, 0, 0.3f}},
        {Item::auto_rifle, {0, 0, -0.16f}, {0, 0, 0.56f}},
        {Item::shotgun, {0, 0, -0.18f}, {0, 0, 0.67f}},
        {Item::rifle, {0, 0, -0.23f}, {0, 0, 0.82f}},
        {Item::railgun, {0, 0, -0.31f}, {0, 0, 0.91f}},
        {Item::medkit, {-0.25f, -0.16f, -0.19f}, {0.25f, 0.16f, 0.19f}},
        {Item::grenade, {-0.085f, -0.085f, -0.085f}, {0.085f, 0.085f, 0.085f}},
        {Item::ammo, {-0.15f, -0.1f, -0.1f}, {0.15f, 0.1f, 0.1f}},
    };
    for (const ItemFile& file : files) {
        SCOPED_TRACE(name_of(file.item));
        auto bytes = qv_base::read_file("assets/models/items/" + std::string(name_of(file.item)) + ".glb");
        ASSERT_TRUE(bytes);
        auto model = engine::asset::read_model(engine::asset::bytes_of(*bytes));
        ASSERT_TRUE(model) << model.error();
        auto socket = check_item(file.item, nodes_of(*model));
        ASSERT_TRUE(socket) << socket.error();
        if (*socket) {
            EXPECT_NEAR((*socket)->z, file.high.z, 0.001f);
        }
        const bool is_loaded = file.item >= Item::pistol && file.item <= Item::railgun;
        EXPECT_EQ(std::ranges::count(model->materials, "magazine", &engine::asset::ModelMaterial::name), is_loaded);

        engine::asset::Bounds bounds;
        std::size_t triangles = 0;
        for (const engine::asset::ModelPrimitive& primitive : model->primitives) {
            bounds.include(primitive.mesh.bounds.low);
            bounds.include(primitive.mesh.bounds.high);
            triangles += primitive.mesh.indices.size() / 3;
        }
        EXPECT_LE(triangles, 4000u);
        auto fits = [](float is, float wanted) { return wanted == 0 || std::abs(is - wanted) < 0.006f; };
        EXPECT_TRUE(fits(bounds.low.x, file.low.x) && fits(bounds.high.x, file.high.x)) << bounds.low.x;
        EXPECT_TRUE(fits(bounds.low.y, file.low.y) && fits(bounds.high.y, file.high.y)) << bounds.low.y;
        EXPECT_TRUE(fits(bounds.low.z, file.low.z) && fits(bounds.high.z, file.high.z)) << bounds.low.z;
    }
}

TEST(ItemFiles, TheTurretFillsAFighter) {
    auto bytes = qv_base::read_file("assets/models/turret.glb");
    ASSERT_TRUE(bytes);
    auto model = engine::asset::read_model(engine::asset::bytes_of(*bytes));
    ASSERT_TRUE(model) << model.error();
    auto socket = check_item(Item::turret, nodes_of(*model));
    ASSERT_TRUE(socket) << socket.error();
    EXPECT_NEAR((*socket)->y, 1.6f, 0.001f);
    EXPECT_GT((*socket)->z, 0.3f);
    for (const engine::asset::ModelPrimitive& primitive : model->primitives) {
        EXPECT_LE(primitive.mesh.bounds.high.y, 1.81f);
        EXPECT_LE(primitive.mesh.bounds.high.x, 0.41f);
    }
}

}  // namespace
}  // namespace qv_show::kits
