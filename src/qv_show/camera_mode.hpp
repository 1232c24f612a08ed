#pragma once

#include <cstdint>

namespace qv_show {

enum class CameraMode : std::uint8_t { shoulder, first, orbit, overview };

}  // namespace qv_show
