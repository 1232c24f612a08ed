#pragma once

#include <vector>

#include "qv_game/client_state.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_show/hud/hud.hpp"

// What the last moments of a match tell the player.
namespace qv_game {

Names names_of(const Battle& battle);

std::vector<qv_show::FeedLine> feed_of(const ClientState& state, const Scene& scene);
std::vector<std::string> notices_of(const Scene& scene, std::span<const Happened> log);
// Why the player's fighter died, and its place once that is known.
std::vector<std::string> death_of(const Battle& battle, const Scene& scene);
// The mark of a hit in the crosshair.
std::optional<qv_show::HudLine> marker_of(const Scene& scene, std::span<const Happened> log);
std::array<float, 4> hurt_from(const Scene& scene, std::span<const Happened> log);

}  // namespace qv_game
