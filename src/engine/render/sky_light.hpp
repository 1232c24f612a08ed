#pragma once

#include "engine/asset/image.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// The ambient light of a sky. `faces` are six layers in sRGB, whose white is `brightness` cd/m².
Ambient light_of(const asset::Image& faces, float brightness);

}  // namespace engine::render
