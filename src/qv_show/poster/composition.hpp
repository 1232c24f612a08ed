#pragma once

#include <vector>

#include "qv_show/poster/cover.hpp"
#include "qv_show/title.hpp"

// Where everything stands on a cover.
namespace qv_show::poster {

using qv_sim::config::Race;

// Shares of the picture, from its top left corner.
struct Spot {
    float across = 0, down = 0;
};
struct Mark {
    Race race{};
    Vec3 at;            // on the deck; +z leads to the camera
    float degrees = 0;  // turned from the camera, to its right
    bool fires = false;
};
struct Composition {
    float aspect = 1;  // that it is made for; pictures of other shapes show more around it
    Framing cube;
    Spot hole;
    float hole_size = 0;  // radius of its disc, as a share of the angle of view
    Spot title;
    float title_width = 0, slogan_down = 0;  // shares of the picture
    float step = 0.3f;                       // height of each step of the deck, towards its back
    std::vector<Mark> cast;
};

Composition composition_of(const Cover& cover, float aspect);
Title place_of(const Composition& composition, float aspect, float cube_radius);
// From the camera through a point of the picture, in the world.
Vec3 ray(const Title& place, float aspect, Spot spot);

}  // namespace qv_show::poster
