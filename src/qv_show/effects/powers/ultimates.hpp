#pragma once

#include "qv_show/effects/flashes/moment.hpp"
#include "qv_show/effects/glows/lasting.hpp"

// How an ultimate begins, what its fighter looks like meanwhile, and what it does to a room.
namespace qv_show::effects {

void show_ultimate_start(const Moment& moment, FighterId fighter);

void add_ultimates(const Scene& scene, Glows& glows, Lasting& lasting);

}  // namespace qv_show::effects
