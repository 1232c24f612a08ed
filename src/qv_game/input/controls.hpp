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

// What a player can do, with any device. One key may mean several controls: pages, the fight and watching others each
// use their own.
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

// The controls of one frame. Code that uses one removes it, so that nothing else reacts to it.
struct Controls {
    engine::window::Switches<control_count> all;
    Vec2 walk;                    // to the right and forward, by a stick; a full run is 1 long
    Vec2 turn;                    // degrees to the right and up, before the player's sensitivity
    std::optional<Vec2> pointer;  // pixels from the window's top left corner
    bool pointer_moved = false;
    float wheel = 0;
    std::string text;                            // typed
    std::vector<engine::window::Touch> touches;  // that no button of the fight has taken
    std::optional<Control> tilt;                 // the direction on a page that a stick points in
    bool tilts = false;                          // since this frame
    std::bitset<control_count> spent;            // used by a page: ignored until they are released

    bool held(Control control) const { return all.held[index(control)]; }
    bool pressed(Control control) const { return all.pressed[index(control)]; }
    // Returns whether it was pressed, and removes it.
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

// What is left of the controls after a page has used them. A click that closes the page doesn't fire a shot.
Controls after_page(const Controls& controls);

// Reads keys, mouse and pads. The lists keep their storage.
void read_controls(const engine::window::Input& heard, float seconds, Controls& controls);

}  // namespace qv_game
