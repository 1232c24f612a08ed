#pragma once

#include <array>

#include "engine/asset/handle.hpp"
#include "engine/asset/image.hpp"

// What stands on the buttons of a touch screen. Drawn by formulas, so that it is sharp at any size.
namespace qv_show::phone {

using engine::asset::Handle;
using engine::asset::Image;

struct Icons {
    Handle<Image> fire;
    std::array<Handle<Image>, 7> actions;    // jump, crouch, reload, strike, scope, view, wave
    std::array<Handle<Image>, 7> abilities;  // by Ability
};
// Takes a moment when it is first called.
const Icons& icons();

Image draw_fire();
Image draw_action(int number);
Image draw_ability(int number);

}  // namespace qv_show::phone
