#pragma once

#include <optional>

#include "engine/render/scene.hpp"
#include "qv_show/scene.hpp"

// With the setting for haze, fighters, items and things fade with distance, except in the view of the whole Cube.
namespace qv_show {

std::optional<engine::render::Haze> haze_of(const Quality& quality, const Eye& eye);
float haze_visibility(const std::optional<engine::render::Haze>& haze, const Eye& eye, engine::Vec3 at);  // 0 to 1

}  // namespace qv_show
