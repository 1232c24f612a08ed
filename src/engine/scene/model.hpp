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
    Handle<Material> plain;  // for what has none
};
Model make_model(asset::Model data);

// Grows into the model's tree below the entity as soon as the model is there: an entity for each node, and one below it
// for each thing that the node shows. The first to carry the animations is the Animator of the root's first child.
struct ModelRoot {
    Handle<Model> model;
    render::VisibleRange range{};  // of all that it shows
};
// Beside a ModelRoot whose tree stands: the entity of each node.
struct ModelNodes {
    std::vector<ecs::Entity> all;
};

void add_models(app::App& app);

}  // namespace engine::scene

template <>
struct engine::asset::Reading<engine::scene::Model> {
    static std::expected<scene::Model, std::string> read(std::span<const std::uint8_t> file) {
        auto model = read_model(file);
        if (!model) return std::unexpected(model.error());
        return scene::make_model(std::move(*model));
    }
};
