#pragma once

#include <optional>
#include <vector>

#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/menu/turns.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

// The choice of a layer of the Cube to turn. The match goes on meanwhile.
struct Turns {
    struct Arrow {
        qv_cube::Move move;
        bool allowed = false;
    };
    std::vector<Arrow> arrows;  // in the order of the view's
    qv_show::TurnsView shown;
    std::optional<qv_base::Tick> made_at;
};
// Works out, once a tick, what each turn would do now.
void update_previews(Turns& page, const qv_sim::sim::Sim& sim, qv_sim::sim::FighterId player, qv_base::Vec3 look);

std::optional<Reply> take(Turns& page, Choices& choices, const Action& action);
qv_show::TurnsView view(const Turns& page, const Choices& choices);

}  // namespace qv_game
