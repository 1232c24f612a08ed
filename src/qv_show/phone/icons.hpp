#pragma once

#include <array>

#include "engine/asset/handle.hpp"
#include "engine/asset/image.hpp"

// The icons on the buttons of a touch screen. They are painted, not loaded.
namespace qv_show::phone {

using engine::asset::Handle;
using engine::asset::Image;

struct Icons {
    Handle<Image> fire;
    std::array<Handle<Image>, 7> actions;    // jump, crouch, reload, strike, scope, view, wave
    std::array<Handle<Image>, 7> abilities;  // by Ability
};
// The first call paints them all, which takes a moment.
const Icons& icons();

Image draw_fire();
Image draw_action(int number);
Image draw_ability(int number);

}  // namespace qv_show::phone
