#pragma once

#include <optional>
#include <vector>

#include "qv_show/scene.hpp"

// How brightly the rooms are lit.
namespace qv_show::rooms {

struct Dimming {
    std::vector<float> level;  // by room, 1 to 0 in steps while it goes dark; below 0: not known yet
    std::vector<std::optional<Tick>> dark_since;
    std::vector<float> lamps;  // what guardians leave of their light
};

float level_of(const Scene& scene, Dimming& dimming, Room room);

// Where the darkness of one guardian is `metres` away and as thick as `strength`.
float lamp_near_guardian(float metres, float strength);
float lamps_of(const Scene& scene, const qv_sim::arena::Arena& arena, Room room);

}  // namespace qv_show::rooms
