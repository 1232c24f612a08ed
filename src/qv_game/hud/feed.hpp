#pragma once

#include <vector>

#include "qv_game/client_state.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_show/hud/hud.hpp"
#include "qv_sim/sim/results.hpp"

// What the player is told of the last moments of a match.
namespace qv_game {

Names names_of(const Battle& battle);

std::string_view word_of(qv_sim::config::Weapon weapon);     // in the keys of texts
std::string_view picture_of(qv_sim::config::Weapon weapon);  // a file of menu/killfeed

std::vector<qv_show::FeedLine> feed_of(const ClientState& state, const Scene& scene);
std::vector<qv_show::Notice> notices_of(const Scene& scene, std::span<const TimedEvent> log);
// Why the player's fighter died, and what that means for him.
std::string death_reason(const Battle& battle);
qv_show::DeathView death_view_of(const Battle& battle);
std::string place_of(const qv_sim::sim::Sim& sim, const qv_sim::sim::ResultRow& row);  // among all teams
// A shot, a cut or a blow: harm that somebody aimed, and that an arrow points back to.
bool is_aimed(const qv_sim::sim::Cause& cause);
// The player's newest kill, for a moment.
std::optional<qv_show::FeedLine> kill_of(const ClientState& state, const Scene& scene);
// The mark of a hit in the crosshair.
std::optional<qv_show::HitView> hit_of(const Scene& scene, std::span<const TimedEvent> log);

}  // namespace qv_game
