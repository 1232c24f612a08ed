#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

// A match among bare shapes: enough to play by.
namespace qv_show::plain {

// The rooms, in the colours of their biomes; those without light are dark. Layers turn.
void show_arena(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::plain
