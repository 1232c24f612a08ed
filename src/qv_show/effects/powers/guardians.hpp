#pragma once

#include "qv_show/effects/flashes/moment.hpp"
#include "qv_show/fighters/body/held.hpp"
#include "qv_sim/sim/event.hpp"

// The darkness that guardians come out of and carry with them, their shield of red cells, and their black beam.
namespace qv_show::effects {

void add_guardian_effects(const Scene& scene, const fighters::HandPoints* hands, Glows& glows);
void black_beam(const Moment& moment, const fighters::HandPoints* hands, const GuardianBeam& beam);

// Darkness that gathers at a point. `charge`: from 0 to 1.
void gather(const Scene& scene, Vec3 centre, std::uint32_t seed, float charge, Glows& glows);

}  // namespace qv_show::effects
