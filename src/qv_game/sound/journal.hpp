#pragma once

#include <expected>
#include <functional>
#include <optional>
#include <span>
#include <string>

#include "qv_film/output.hpp"
#include "qv_game/sound/model.hpp"

// A match or a film that is heard without a window and without a device.
namespace qv_game::sound {

struct Listening {
    const qv_film::Scenario& scenario;
    const qv_match::RuleSet& rules;
    std::optional<Tick> until = {};  // none: to the end
    Volumes volumes = {};
};

// Plays a match and calls `each` after every tick, with its orders to the voices. The match is heard as the player
// would hear it: once dead, through the ears of those whom he watches. Returns his fighter.
using EachTick = std::function<void(std::span<const Order>)>;
std::expected<FighterId, std::string> listen(const Listening& what, Model& model, const EachTick& each);

// Returns every decision about sounds as text, one a line.
qv_film::Output journal(const Listening& what, std::vector<Sound> sounds);

}  // namespace qv_game::sound
