#pragma once

#include "engine/asset/image.hpp"
#include "engine/ecs/view.hpp"
#include "qv_show/sky/pattern.hpp"

namespace qv_show::sky {

// A comet that is drawn far away, before the painted sky.
struct CometView {
    Comet comet;
};

// The middle between its head and the end of its tail, `seconds` after the match began.
Vec3 comet_middle(const Comet& comet, float seconds);

// `picture`: of any comet.
void spawn_comet(const engine::ecs::View& view, const Comet& comet, engine::asset::Image picture);
void place_comets(const engine::ecs::View& view, float seconds);
void clear_comets(const engine::ecs::View& view);

// By the clock of the program.
void move_comets(const engine::ecs::View& view);

}  // namespace qv_show::sky
