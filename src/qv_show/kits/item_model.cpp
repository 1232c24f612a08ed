#include "qv_show/kits/item_model.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <fmt/ranges.h>

#include "qv_base/log.hpp"
#include "qv_base/table.hpp"

namespace qv_show::kits {

namespace {

constexpr qv_base::Log log{"qv_show::kits"};
using Error = std::unexpected<std::string>;

constexpr qv_base::Table<Item, std::string_view> words{
    {"sword", "pistol", "assault_rifle", "shotgun", "rifle", "railgun", "medkit", "grenade", "turret", "ammo"}};

const ItemNodes::Socket* find(const ItemNodes& nodes, std::string_view name) {
    auto found = std::ranges::find(nodes.sockets, name, &ItemNodes::Socket::name);
    return found == nodes.sockets.end() ? nullptr : &*found;
}

std::expected<Socket, std::string> check_turret(const ItemNodes& nodes) {
    auto near = std::ranges::find(nodes.meshes, "turret_lod0", &ItemNodes::Mesh::name);
    if (near == nodes.meshes.end()) return Error("no mesh node turret_lod0");
    if (near->primitives == 0) return Error("the mesh node turret_lod0 has no primitive");
    for (const ItemNodes::Mesh& mesh : nodes.meshes)
        if (mesh.name != "turret_lod0" && mesh.name != "turret_lod1")
            return Error(fmt::format("a mesh node {}, expected only turret_lod0 and turret_lod1", mesh.name));
    if (nodes.transformed) return Error("the mesh node turret_lod0 has a transform");
    for (int i = 0; i < 8; ++i)
        if (std::string muzzle = fmt::format("muzzle_{}", i); find(nodes, muzzle) == nullptr)
            return Error(fmt::format("no {} under the mesh node turret_lod0", muzzle));
    return find(nodes, "muzzle_0")->position;
}

}  // namespace

std::string_view name_of(Item item) { return words[item]; }

ItemNodes nodes_of(const engine::asset::Model& model) {
    ItemNodes out;
    for (const engine::asset::ModelNode& node : model.nodes) {
        if (!node.primitives.empty()) {
            out.meshes.push_back({node.name, node.primitives.size()});
            out.transformed |= node.transform != engine::Transform{};
        } else if (node.parent && !model.nodes[*node.parent].primitives.empty()) {
            out.sockets.push_back({node.name, node.transform.translation});
        }
    }
    return out;
}

std::expected<Socket, std::string> check_item(Item item, const ItemNodes& nodes) {
    if (item == Item::turret) return check_turret(nodes);
    std::string_view word = name_of(item);
    if (nodes.meshes.empty()) return Error(fmt::format("no mesh node {}", word));
    if (nodes.meshes.size() > 1 || nodes.meshes.front().name != word) {
        std::vector<std::string_view> names;
        for (const ItemNodes::Mesh& mesh : nodes.meshes) names.push_back(mesh.name);
        return Error(fmt::format("mesh nodes {}, expected only {}", fmt::join(names, ", "), word));
    }
    if (nodes.meshes.front().primitives == 0) return Error(fmt::format("the mesh node {} has no primitive", word));
    if (nodes.transformed) return Error(fmt::format("the mesh node {} has a transform", word));
    if (item == Item::medkit || item == Item::grenade || item == Item::ammo) return Socket();
    std::string_view name = item == Item::sword ? "socket_tip" : "socket_muzzle";
    const ItemNodes::Socket* socket = find(nodes, name);
    if (socket == nullptr) return Error(fmt::format("no {} under the mesh node {}", name, word));
    return socket->position;
}

void log_item(std::string_view name, std::size_t primitives, const Socket& socket) {
    std::string place = socket ? fmt::format("[{}, {}, {}]", socket->x, socket->y, socket->z) : "none";
    log.info("items: {} ready, {} primitives, socket {}", name, primitives, place);
    log.info("items {}=model", name);
}

void log_unloaded_item(std::string_view name, std::string_view fault) {
    log.warning("items: cannot load {}: {}; the block is shown", name, fault);
    log.info("items {}=block", name);
}

void log_wrong_item(std::string_view name, std::string_view fault) {
    log.warning("items: {} is not an item file: {}; the block is shown", name, fault);
    log.info("items {}=block", name);
}

}  // namespace qv_show::kits
