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

// Every tick, with the orders that it gives to the voices. Heard as the player does: once dead, through the ears of
// those whom he watches. Gives his fighter.
using EachTick = std::function<void(std::span<const Order>)>;
std::expected<FighterId, std::string> listen(const Listening& what, Model& model, const EachTick& each);

// Every decision about sounds, a line each.
qv_film::Output journal(const Listening& what, std::vector<Sound> sounds);

}  // namespace qv_game::sound
