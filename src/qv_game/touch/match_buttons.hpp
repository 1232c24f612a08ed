#pragma once

#include "qv_game/client_state.hpp"
#include "qv_show/phone/hud.hpp"

// What a phone shows over a match, and what can be touched there.
namespace qv_game {

TouchScreen touch_screen(const ClientState& state, const Phone& phone, Vec2 pixels);

// Replaces the texts of a computer's display by those of a phone.
void put_phone_words(qv_show::HudView& hud, const Scene& scene);
qv_show::phone::ButtonsView buttons_of(const ClientState& state, const Phone& phone, const Scene& scene, Vec2 pixels);

}  // namespace qv_game
