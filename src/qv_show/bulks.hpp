#pragma once

#include "engine/render/scene.hpp"
#include "qv_show/tape.hpp"

namespace qv_show {

// Boxes that hide what is behind them: they fill the whole Cube, or the parts that turn against each other.
decltype(engine::render::Camera::bulks) bulks_of(const TapeFrame& frame);

}  // namespace qv_show
