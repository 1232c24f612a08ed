#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

// A rifle's scope, as seen while aiming through it.
namespace qv_show::fighters {

// How far the viewer has raised the scope to his eye, from 0 to 1: derived from how much it narrows the view.
float scoped(const Scene& scene);

void show_scope(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::fighters
