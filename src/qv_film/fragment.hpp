#pragma once

#include <optional>
#include <string>

#include "qv_base/vec.hpp"
#include "qv_sim/sim/ids.hpp"
#include "qv_sim/sim/sim.hpp"

// Pieces of a film's text that reproduce what a running match shows.
namespace qv_film {

// The keys of the film's world: the Cube, and who is at home where.
std::string world_fragment(const qv_sim::sim::Sim& match);

struct Sight {
    qv_base::Vec3 eye, way;
};
// The camera, in the room of a fighter.
std::string camera_fragment(const qv_sim::sim::Sim& match, qv_sim::sim::FighterId fighter, const Sight& camera);
// The world, the place of a fighter, and the camera.
std::string view_fragment(const qv_sim::sim::Sim& match, qv_sim::sim::FighterId fighter, std::optional<Sight> camera);

}  // namespace qv_film
