#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

// What one sees of a rifle's scope while one looks through it.
namespace qv_show::fighters {

// 1 where one looks through it, 0 where nobody does: it narrows the view.
float scoped(const Scene& scene);

void show_scope(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::fighters
