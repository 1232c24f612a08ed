#pragma once

#include "engine/asset/image.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// The light that a sky sends to everything below it. `faces` are six layers in sRGB, whose white is `brightness` cd/m².
Ambient light_of(const asset::Image& faces, float brightness);

}  // namespace engine::render
