#pragma once

#include <bitset>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/window/input.hpp"
#include "qv_base/count.hpp"

namespace qv_game {

using engine::Vec2;

// What a player wants, whatever he does it with. One key may mean several: pages, the fight and watching others each
// take their own.
enum class Control : std::uint8_t {
    // ---- the fight
    forward,
    back,
    left,
    right,
    run,
    jump,
    crouch,
    fire,
    scope,
    strike,
    weapon_1,
    weapon_2,
    weapon_3,
    weapon_4,
    weapon_5,
    weapon_6,
    next_weapon,
    previous_weapon,
    reload,
    ability,
    ultimate,
    grenade,
    wave,
    view,
    overview,
    // ---- watching others
    next_fighter,
    previous_fighter,
    fast,
    // ---- always
    frame_rate,
    bot_labels,
    camera_readout,
    // ---- pages
    click,
    page_up,
    page_down,
    page_left,
    page_right,
    enter,
    page_back,  // closes a page, and opens none
    leave,
    erase,
    clear,
    seed,
    skip,
};
inline constexpr std::size_t control_count = qv_base::count_of<Control>();

// Of one frame. Whoever uses something removes it, so that nobody else does.
struct Controls {
    engine::window::Switches<control_count> all;
    Vec2 walk;                    // to the right and forward, by a stick; a full run is 1 long
    Vec2 turn;                    // degrees to the right and up, before the player's sensitivity
    std::optional<Vec2> pointer;  // pixels from the window's top left corner
    bool pointer_moved = false;
    float wheel = 0;
    std::string text;                            // typed
    std::vector<engine::window::Touch> touches;  // that no button of the fight has taken
    std::optional<Control> tilt;                 // the way on a page that a stick points to
    bool tilts = false;                          // since this frame
    std::bitset<control_count> spent;            // by a page: they count again once they are let go

    bool held(Control control) const { return all.held[index(control)]; }
    bool pressed(Control control) const { return all.pressed[index(control)]; }
    // Tells whether it was pressed, and removes it.
    bool take(Control control) {
        const bool was = pressed(control);
        forget(control);
        return was;
    }
    void forget(Control control) {
        all.held[index(control)] = false;
        all.pressed[index(control)] = false;
        all.released[index(control)] = false;
    }

    static constexpr std::size_t index(Control control) { return static_cast<std::size_t>(control); }
};

// What is left when a page has heard them. Whoever clicks it away fires no shot with that.
Controls after_page(const Controls& controls);

// By keys, mouse and pads. The lists keep their storage.
void read_controls(const engine::window::Input& heard, float seconds, Controls& controls);

}  // namespace qv_game
