#pragma once

#include "engine/asset/mesh.hpp"

// The shapes of light, to be placed, stretched and coloured.
namespace qv_show::effects {

using engine::asset::Mesh;

Mesh square();  // from -1 to 1, for textures
Mesh disc();    // the same, round
// Around z, from -1 to 1, with open ends, so that joints between bars aren't brighter.
Mesh bar();
// A tube on the floor round y, a metre in radius and height, and the bright bands at its ends.
Mesh column();
Mesh column_rims();
// Stands on the floor around an item: a ring, and a streak that fades upwards and faces +z.
Mesh pickup_marker();
// The path of a blade, `ticks` after the blow began, in front of a fighter who looks along +z.
Mesh swept(std::size_t ticks);
Mesh streak();  // a metre long, from the origin along -z, where it fades; faces +y
Mesh spark();   // likewise, brightest along its middle
// A flat ring around y, a metre in radius, that fades at its edges, inwards more slowly. It bulges downwards, so that
// it is visible from the side, too.
Mesh ring_wave(float width, std::size_t sides);
// The same with a second, upright band, so that it looks equally thick from all sides.
Mesh hoop(float width, std::size_t sides);

// The edge of what the eraser has reached: a flat ring around y with a curtain of darkness, `height` metres high.
Mesh eraser_edge(float radius, float height);
inline constexpr engine::Vec3 edge_light{0.72f, 0.75f, 1};

}  // namespace qv_show::effects
