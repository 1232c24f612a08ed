#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "qv_game/input/controls.hpp"
#include "qv_show/hud/hud.hpp"
#include "qv_show/scene.hpp"

// A fighter's condition, and what the keys of its ability and its ultimate do now.
namespace qv_game {

using namespace qv_show;

std::array<HudBar, 3> bars_of(const Sim& sim, const Fighter& fighter);

// The colour of the score: gold for a fighter who leads by kills, red when somebody else needs only one more.
Vec4 standing_colour(const Sim& sim, const Fighter& fighter);

// What the ground and its race do to it: at most three lines, the most urgent first.
std::vector<HudBar> statuses_of(const Sim& sim, const Fighter& fighter, std::span<const TimedEvent> log);

// Whether its home has healed it just now.
bool is_healed_at_home(const Sim& sim, FighterId fighter, std::span<const TimedEvent> log);

bool lacks_stamina(const Sim& sim, const Fighter& fighter);  // for its ability
std::optional<AbilityView> ability_of(const Sim& sim, const Fighter& fighter, bool denied);
std::optional<UltimateView> ultimate_of(const Sim& sim, const Fighter& fighter, bool ultimate_pressed);
std::string ultimate_name(const Fighter& fighter);
// The glow of an active ultimate in the first-person view, which shows little of what happens around the body.
Vec4 ultimate_glow(const Scene& scene, const Fighter& fighter);

}  // namespace qv_game
