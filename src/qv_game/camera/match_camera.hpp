#pragma once

#include "engine/asset/image.hpp"
#include "engine/ecs/view.hpp"
#include "qv_game/client_state.hpp"

// The one camera through which matches are seen.
namespace qv_game {

// Steps of the frame.
void add_match_camera(ClientState& state, const engine::ecs::View& view);
void place_camera(ClientState& state, const engine::ecs::View& view);

void set_sky_image(const engine::ecs::View& view, engine::asset::Image sky);
void turn_sky(const engine::ecs::View& view, Vec3 eye, engine::Quat rotation);

}  // namespace qv_game
