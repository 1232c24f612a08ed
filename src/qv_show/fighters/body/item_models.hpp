#pragma once

#include "engine/ecs/view.hpp"
#include "engine/scene/model.hpp"
#include "qv_show/kits/item_model.hpp"
#include "qv_show/scene.hpp"

// Every thing that is held or lies about has a model. Where that is missing or wrong, a block of its colour is shown.
namespace qv_show::fighters {

// A component of whatever shows the model of a thing.
struct ItemModel {
    kits::Item item{};
    bool settled = false;  // the model is there, or its block
};

engine::scene::ModelRoot item_root(const engine::ecs::View& view, kits::Item item);

// Also tells the log once a run what became of each model.
void show_blocks(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::fighters
