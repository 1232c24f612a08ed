#include "qv_show/fighters/body/item_models.hpp"

#include <set>
#include <utility>

#include "brenic_api/mesh.hpp"
#include "engine/asset/library.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/components.hpp"
#include "qv_base/table.hpp"
#include "qv_show/biomes.hpp"

namespace qv_show::fighters {

namespace {

using engine::asset::Handle;
using engine::asset::LoadState;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::ecs::Write;
using kits::Item;
namespace scene = engine::scene;

struct Block {
    Vec3 size, middle;  // metres, from the grip
    Vec3 colour;        // sRGB
    float glow = 0.9f;
};
constexpr qv_base::Table<kits::Item, Block> blocks{{
    {{0.03f, 0.14f, 1.1f}, {0, 0, 0.49f}, {0.78f, 0.85f, 0.98f}},
    {{0.11f, 0.18f, 0.4f}, {0, 0.05f, 0.1f}, {1, 0.72f, 0.12f}},
    {{0.12f, 0.16f, 0.72f}, {0, 0.05f, 0.16f}, {0.55f, 1, 0.2f}},
    {{0.17f, 0.2f, 0.85f}, {0, 0.05f, 0.175f}, {1, 0.25f, 0.5f}},
    {{0.1f, 0.13f, 1.05f}, {0, 0.05f, 0.225f}, {0.15f, 0.85f, 1}},
    {{0.08f, 0.2f, 1.22f}, {0, 0.05f, 0.31f}, {0.49f, 0.3f, 1}},
    {{0.5f, 0.32f, 0.38f}, {}, {0.95f, 0.95f, 0.95f}, 0.7f},
    {{0.17f, 0.17f, 0.17f}, {}, {1, 0.24f, 0.4f}, 5},
    {{0.8f, 1.8f, 0.8f}, {0, 0.9f, 0}, {0.6f, 0.6f, 0.62f}, 0},
    {{0.3f, 0.2f, 0.2f}, {}, {0.6f, 0.6f, 0.5f}, 0.2f},
}};

// Raised on all six faces of a box.
engine::asset::Mesh crosses(Vec3 size) {
    constexpr float raised = 0.012f, length = 0.24f, width = 0.07f;
    engine::asset::Mesh mesh;
    for (std::size_t axis = 0; axis < 3; ++axis)
        for (const float way : {-1.0f, 1.0f})
            for (const std::size_t along : {(axis + 1) % 3, (axis + 2) % 3}) {
                Vec3 bar{width, width, width}, middle;
                bar[axis] = raised;
                bar[along] = length;
                middle[axis] = way * (size[axis] + raised) / 2;
                engine::asset::Mesh box = engine::asset::box(bar * 0.5f);
                for (Vec3& at : box.positions) at += middle;
                brenic_api::join(mesh, std::move(box));
            }
    return brenic_api::finished(std::move(mesh));
}

void put_block(const View& view, Entity thing, Item item) {
    const Block& block = blocks[item];
    const auto put = [&](engine::asset::Mesh mesh, Vec3 colour, float glow) {
        scene::Material material;
        material.base_colour = engine::with_w(linear(colour), 1);
        material.emission = linear(colour) * glow;
        material.roughness = 0.4f;
        view.spawn_child(thing, engine::Transform{block.middle},
                         scene::Drawn{.mesh = Handle(std::move(mesh)), .material = Handle(material)});
    };
    put(item == Item::grenade ? engine::asset::sphere(block.size.x / 2, 3) : engine::asset::box(block.size * 0.5f),
        block.colour, block.glow);
    if (item == Item::medkit) put(crosses(block.size), {0.9f, 0.05f, 0.05f}, 2);
}

// Whether the item's model can be used.
bool is_usable(const engine::asset::Asset<scene::Model>& model, Item item) {
    static std::set<Item> logged;
    const bool first = logged.insert(item).second;
    const std::string_view name = kits::name_of(item);
    if (model.state == LoadState::failed) {
        if (first) kits::log_unloaded_item(name, model.error);
        return false;
    }
    const kits::ItemNodes nodes = kits::nodes_of(model.value.data);
    const auto socket = kits::check_item(item, nodes);
    if (!socket) {
        if (first) kits::log_wrong_item(name, socket.error());
        return false;
    }
    if (first) kits::log_item(name, nodes.meshes.front().primitives, *socket);
    return true;
}

}  // namespace

// At that distance, an item is only a few pixels large.
constexpr engine::render::VisibleRange item_range{.out_start = 70, .out_end = 70};

scene::ModelRoot item_root(const View& view, Item item) {
    const std::string name(kits::name_of(item));
    const bool turret = item == Item::turret;
    return {.model = view.write<engine::asset::Library>()->unmarked().load<scene::Model>(
                turret ? "models/turret.glb" : "models/items/" + name + ".glb"),
            .range = turret ? engine::render::VisibleRange{} : item_range};
}

void show_blocks(const View& view, const Scene&) {
    view.each<Write<ItemModel>, scene::ModelRoot>(
        [&](Entity thing, Write<ItemModel> shown, const scene::ModelRoot& root) {
            const auto& model = root.model.asset();
            if (shown->settled || model.state == LoadState::loading) return;
            shown.unmarked().settled = true;
            if (is_usable(model, shown->item)) return;
            if (const auto* nodes = view.get<scene::ModelNodes>(thing))
                view.put(nodes->all.front(), scene::Visibility::hidden);
            view.remove<scene::ModelRoot>(thing);
            put_block(view, thing, shown->item);
        });
}

}  // namespace qv_show::fighters
