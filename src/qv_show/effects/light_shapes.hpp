#pragma once

#include <array>

#include "engine/asset/image.hpp"
#include "engine/asset/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_sim/geom/shape.hpp"

// What shines round the whole Cube follows its outline, a square with round corners. All of it lies across z, round the
// middle of the Cube; `along` turns it.
namespace qv_show::effects {

using engine::asset::Mesh;

// Stands on the floors and reaches so many metres up.
Mesh veil(const qv_sim::geom::Shape& shape, float reach);
Mesh veil_rims(const qv_sim::geom::Shape& shape, float reach);

// The light from which the world is made, `height` metres over the floors.
struct GenesisMeshes {
    Mesh beam, trail, band, plate;
};
GenesisMeshes genesis_meshes(const qv_sim::geom::Shape& shape, float height);

engine::asset::Image honeycomb();
engine::asset::Image waves();
engine::asset::Image soft_glow();   // to be added
engine::asset::Image soft_cloud();  // covers what lies behind it
engine::asset::Image seen_ball();   // the more of it one looks through, the more it covers
engine::asset::Image splash();
engine::asset::Image streaks();  // that rise
engine::asset::Image whirl();    // dark, with a bright rim
std::array<engine::Vec4, 2> whirled(float angle);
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
// Cells of the honeycomb 1.4 m wide, moved by this share of a cell.
std::array<engine::Vec4, 2> cells_in_metres(float moved = 0);

// Added to what lies behind it, from both sides.
engine::scene::Material light_of(engine::Vec3 colour, engine::scene::Handle<engine::asset::Image> picture = {});

// Metres from the eye: what is fine to look at from farther off would lie over the whole picture.
inline constexpr float fades_from = 1.6f, fades_to = 0.5f;
// What bars the way is still seen there.
inline constexpr float left_of_barrier = 0.35f;
engine::scene::Material fading(engine::scene::Material light, float left = 0);

engine::Quat along(std::size_t axis);

}  // namespace qv_show::effects
