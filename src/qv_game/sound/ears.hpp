#pragma once

#include <optional>

#include "qv_show/tape.hpp"

namespace qv_film {
struct Camera;
}

namespace qv_game::sound {

using namespace qv_sim::sim;

// Where a match is heard from, in the picture: a turning layer takes its sounds along. The directions are orthogonal
// unit vectors.
struct Ears {
    Vec3 place, ahead, up;
    std::optional<FighterId> fighter;  // whose they are; none for a film's camera

    static Ears at(Vec3 place, Vec3 ahead, Vec3 up, std::optional<FighterId> fighter = {});
};

Ears ears_of(const qv_show::TapeFrame& frame, FighterId fighter);
Ears ears_of(const qv_show::TapeFrame& frame, const qv_film::Camera& camera);

}  // namespace qv_game::sound
