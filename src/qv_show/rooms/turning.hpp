#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/rooms/views.hpp"

// Rooms turn with their blocks.
namespace qv_show::rooms {

void turn_blocks(const engine::ecs::View& view, const TapeFrame& frame);
// Shows the cuts through the Cube on both sides of a turning layer.
void show_cut_faces(const engine::ecs::View& view, const Scene& scene, RoomViews& views);

}  // namespace qv_show::rooms
