#pragma once

#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// Whether the picture is taken from the eyes of this fighter, or nearly.
bool seen_from_own_eyes(const Scene& scene, FighterId fighter);

// How much shows of a body: nothing to its own eyes, and more and more while the camera leaves them.
float seen_from_outside(const Scene& scene, FighterId fighter);

}  // namespace qv_show::fighters
