#pragma once

#include <vector>

#include "engine/asset/mesh.hpp"
#include "engine/math.hpp"

// One face of a wall, drawn along a path: panels between joints, posts at the gates, light along the top.
namespace qv_show::rooms {

using engine::Vec3;
using engine::asset::Mesh;

struct WallPath {
    struct Point {
        Vec3 at, up;  // on the floor; away from it
    };
    std::vector<Point> points;
    Vec3 side;  // from the middle of the wall towards its face, of unit length
    bool post_at_start = false, post_at_end = false;
};

// What walls are made of.
struct WallMeshes {
    Mesh metal;  // coloured
    Mesh strip;  // the line of light along the top, white
    Mesh rims;   // the grooves of the posts, in the light of the room
};

void add_wall(WallMeshes& meshes, const WallPath& path, float height, float thickness);
// For a view from afar: one panel with a light strip at least `least_light` metres wide.
void add_coarse_wall(WallMeshes& meshes, const WallPath& path, float height, float thickness, float least_light);

}  // namespace qv_show::rooms
