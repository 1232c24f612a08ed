#pragma once

#include <string>
#include <vector>

#include "engine/app/app.hpp"
#include "engine/asset/library.hpp"
#include "engine/asset/model.hpp"
#include "engine/scene/components.hpp"

namespace engine::scene {

// A model whose meshes and materials all its copies share.
struct Model {
    asset::Model data;                        // without the vertices, which went into `meshes`
    std::vector<Handle<asset::Mesh>> meshes;  // one for each primitive
    std::vector<Handle<Material>> materials;
    Handle<Material> plain;  // for primitives without a material
};
Model make_model(asset::Model data);

// As soon as the model is loaded, its tree is spawned below this entity: an entity for each node, with a child for each
// primitive that the node draws. The Animator, if there is one, is on the first node.
struct ModelRoot {
    Handle<Model> model;
    render::VisibleRange range{};  // of all that it shows
};
// Added beside a ModelRoot once its tree is spawned: the entity of each node.
struct ModelNodes {
    std::vector<ecs::Entity> all;
};

void add_models(app::App& app);

}  // namespace engine::scene

template <>
struct engine::asset::AssetReader<engine::scene::Model> {
    static std::expected<scene::Model, std::string> read(std::span<const std::uint8_t> file) {
        auto model = read_model(file);
        if (!model) return std::unexpected(model.error());
        return scene::make_model(std::move(*model));
    }
};
