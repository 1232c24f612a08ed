#pragma once

#include "engine/ecs/view.hpp"
#include "engine/scene/model.hpp"
#include "qv_show/kits/item_model.hpp"
#include "qv_show/scene.hpp"

// Every item that is held or lies around has a model. Where that is missing or wrong, a block of its colour is shown.
namespace qv_show::fighters {

// A component of entities that show an item's model.
struct ItemModel {
    kits::Item item{};
    bool settled = false;  // the model is there, or its block
};

engine::scene::ModelRoot item_root(const engine::ecs::View& view, kits::Item item);

// Replaces models that are missing or wrong by blocks, and logs each item's state once a run.
void show_blocks(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::fighters
