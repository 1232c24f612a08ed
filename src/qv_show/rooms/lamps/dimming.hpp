#pragma once

#include <optional>
#include <span>
#include <vector>

#include "qv_show/scene.hpp"

// How brightly the rooms are lit.
namespace qv_show::rooms {

using engine::Vec3;

struct Dimming {
    std::vector<float> level;  // by room, 1 to 0 while it goes dark; below 0: not known yet
    std::vector<std::optional<Tick>> dark_since;
    std::vector<float> lamps;   // the share of their light that guardians leave
    std::size_t dark = 0;       // rooms that are not fully lit
    std::size_t went_dark = 0;  // in this frame
    bool by_guardians = false;  // some lamps burn low
};

float level_of(const Scene& scene, Dimming& dimming, Room room);

// A guardian's darkness: lamps near it burn low.
struct Darkness {
    Vec3 at;
    float strength = 0;
};
std::vector<Darkness> darkness_of(const Scene& scene);
float lamp_near_guardian(float metres, float strength);
// The share of a lamp's light that is left.
float remaining_lamp_light(std::span<const Darkness> darkness, Vec3 lamp);

}  // namespace qv_show::rooms
