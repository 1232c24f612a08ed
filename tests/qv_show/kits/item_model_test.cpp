#include "qv_show/kits/item_model.hpp"

#include <gtest/gtest.h>

namespace qv_show::kits {
namespace {

std::string fault(Item item, const ItemNodes& nodes) {
    auto socket = check_item(item, nodes);
    return socket ? "" : socket.error();
}

TEST(ItemModel, HasItsMeshAndItsSocket) {
    const ItemNodes pistol{{{"pistol", 1}}, {{"socket_muzzle", {0, 0, 0.3f}}}};
    EXPECT_EQ(check_item(Item::pistol, pistol).value(), Socket(engine::Vec3{0, 0, 0.3f}));
    EXPECT_EQ(check_item(Item::medkit, {{{"medkit", 2}}}).value(), Socket());
    EXPECT_EQ(fault(Item::pistol, {}), "no mesh node pistol");
    EXPECT_EQ(fault(Item::rifle, pistol), "mesh nodes pistol, expected only rifle");
    EXPECT_EQ(fault(Item::pistol, {{{"pistol", 0}}}), "the mesh node pistol has no primitive");
    EXPECT_EQ(fault(Item::pistol, {{{"pistol", 1}}}), "no socket_muzzle under the mesh node pistol");
    EXPECT_EQ(fault(Item::sword, {{{"sword", 1}}}), "no socket_tip under the mesh node sword");
    EXPECT_EQ(fault(Item::ammo, {{{"ammo", 1}}, {}, true}), "the mesh node ammo has a transform");
}

TEST(ItemModel, ATurretHasEightMuzzles) {
    ItemNodes turret{{{"turret_lod1", 1}}};
    EXPECT_EQ(fault(Item::turret, turret), "no mesh node turret_lod0");
    turret.meshes.push_back({"turret_lod0", 1});
    for (int i = 0; i < 5; ++i) turret.sockets.push_back({"muzzle_" + std::to_string(i), {0, 1, 0.1f}});
    EXPECT_EQ(fault(Item::turret, turret), "no muzzle_5 under the mesh node turret_lod0");
    for (int i = 5; i < 8; ++i) turret.sockets.push_back({"muzzle_" + std::to_string(i), {}});
    EXPECT_EQ(check_item(Item::turret, turret).value(), Socket(engine::Vec3{0, 1, 0.1f}));
    turret.meshes.push_back({"barrel", 1});
    EXPECT_EQ(fault(Item::turret, turret), "a mesh node barrel, expected only turret_lod0 and turret_lod1");
}

}  // namespace
}  // namespace qv_show::kits
