#pragma once

#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// Whether the camera is at the eyes of this fighter, or nearly.
bool is_in_first_person(const Scene& scene, FighterId fighter);

// How visible a fighter's body is: from 0 in first person to 1 when the camera has moved away.
float body_opacity(const Scene& scene, FighterId fighter);

}  // namespace qv_show::fighters
