#pragma once

#include <optional>

#include "engine/render/scene.hpp"
#include "qv_show/scene.hpp"

// Players who want haze see fighters, items and the things of rooms only so far, except where they look at the whole
// Cube.
namespace qv_show {

std::optional<engine::render::Haze> haze_of(const Quality& quality, const Eye& eye);
float seen_through(const std::optional<engine::render::Haze>& haze, const Eye& eye, engine::Vec3 at);  // 0 to 1

}  // namespace qv_show
