#pragma once

#include <cstddef>
#include <cstdint>

#include "qv_base/count.hpp"

namespace qv_show::phone {

// The buttons that a touch screen shows over a match.
enum class TouchButton : std::uint8_t {
    joystick,
    fire,
    left_fire,
    jump,
    crouch,
    reload,
    strike,
    scope,
    ability,
    ultimate,
    grenade,
    weapons,
    map,
    view,
    wave,
};
inline constexpr std::size_t touch_button_count = qv_base::count_of<TouchButton>();

}  // namespace qv_show::phone
