#pragma once

#include "engine/asset/image.hpp"
#include "engine/ecs/view.hpp"
#include "qv_show/sky/pattern.hpp"

namespace qv_show::sky {

// A comet, drawn far away in front of the painted sky.
struct CometView {
    Comet comet;
};

// The middle between its head and the end of its tail, `seconds` after the match began.
Vec3 comet_middle(const Comet& comet, float seconds);

// `picture`: the result of `comet_picture`, the same for all comets.
void spawn_comet(const engine::ecs::View& view, const Comet& comet, engine::asset::Image picture);
void place_comets(const engine::ecs::View& view, float seconds);
void clear_comets(const engine::ecs::View& view);

// Moves them by the clock of the program, not by match time.
void move_comets(const engine::ecs::View& view);

}  // namespace qv_show::sky
