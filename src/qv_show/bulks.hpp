#pragma once

#include "engine/render/scene.hpp"
#include "qv_show/tape.hpp"

namespace qv_show {

// The ground that one can't see through: the whole Cube, or the parts that turn against each other.
decltype(engine::render::Camera::bulks) bulks_of(const TapeFrame& frame);

}  // namespace qv_show
