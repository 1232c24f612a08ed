#pragma once

#include <array>
#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/asset/model.hpp"

// Checks whether the model of a weapon, a pickup or the turret is what the game expects.
namespace qv_show::kits {

enum class Item : std::uint8_t {
    sword,
    pistol,
    auto_rifle,
    shotgun,
    rifle,
    railgun,
    medkit,
    grenade,
    turret,
    ammo,
};
std::string_view name_of(Item item);

struct ItemNodes {
    struct Mesh {
        std::string name;
        std::size_t primitives = 0;
    };
    struct Socket {
        std::string name;
        engine::Vec3 position;
    };
    std::vector<Mesh> meshes;
    std::vector<Socket> sockets;  // empty nodes below the mesh
    bool transformed = false;     // a mesh node has a transform
};
ItemNodes nodes_of(const engine::asset::Model& model);

using Socket = std::optional<engine::Vec3>;

// The tip of a sword, the muzzle of a firearm or the turret's first; the others have none.
std::expected<Socket, std::string> check_item(Item item, const ItemNodes& nodes);

// These log what became of a model.
void log_item(std::string_view name, std::size_t primitives, const Socket& socket);
void log_unloaded_item(std::string_view name, std::string_view fault);  // the file could not be read
void log_wrong_item(std::string_view name, std::string_view fault);     // it holds something else

}  // namespace qv_show::kits
