#pragma once

#include "engine/asset/mesh.hpp"

// The shapes of light, to be placed, stretched and coloured.
namespace qv_show::effects {

using engine::asset::Mesh;

Mesh square();  // from -1 to 1, for pictures
Mesh disc();    // the same, round
// Round z, from -1 to 1, and open: where one follows another, no end shines twice.
Mesh bar();
// A tube on the floor round y, a metre in radius and height, and the bright bands at its ends.
Mesh column();
Mesh column_rims();
// Stands on the floor round what can be taken: a ring, and a streak that fades upwards and faces +z.
Mesh pickup_marker();
// Where a blade has passed that was swung so many ticks ago, before a fighter who looks along +z.
Mesh swept(std::size_t ticks);
Mesh streak();  // a metre long, from the origin along -z, where it fades; faces +y
Mesh spark();   // likewise, brightest along its middle
// Lies round y, a metre in radius, and fades away, inwards more slowly. It bulges downwards: one sees it from aside,
// too.
Mesh ring_wave(float width, std::size_t sides);
// The same with a second band that stands on it: as thick from all sides.
Mesh hoop(float width, std::size_t sides);

// Of what the eraser has reached: flat round y, so many metres in radius; darkness stands on it, `height` metres high.
Mesh eraser_edge(float radius, float height);
inline constexpr engine::Vec3 edge_light{0.72f, 0.75f, 1};

}  // namespace qv_show::effects
