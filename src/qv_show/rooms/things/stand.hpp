#pragma once

#include <cstdint>
#include <vector>

#include "engine/math.hpp"
#include "engine/render/scene.hpp"
#include "qv_show/kits/kit.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_show::rooms {

// A thing as its model needs it: the form of the model, the size along the model's axes, and the place in the block.
struct Stand {
    kits::Form form{};
    engine::Vec3 size;
    engine::Transform place;  // of its foot; for a ball, of its middle
};
Stand stand_of(const qv_sim::map::RoomFrame& frame, const qv_sim::geom::Solid& solid);
Stand stand_of(const qv_sim::map::RoomFrame& frame, const qv_sim::arena::Decoration& ornament);
// As it is drawn: walls end inside the walls that they meet, and fronts face the room.
Stand stand_of(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);

// Whether it stands inside a larger ball and would only show as a collar around that.
bool is_hidden(const qv_sim::arena::Layout& layout, std::size_t piece);

// Whether it has a front, so that it may not be turned at random.
bool has_front(qv_sim::config::PropKind thing);

// The ornaments scattered over the floor of a room, without those on thresholds, under things, on lava or over dark
// wells.
std::vector<qv_sim::arena::Decoration> ornaments(const qv_sim::arena::Arena& arena, qv_cube::Room room);

// Stretches the box from -1 to 1 on each axis around a thing, relative to `Stand::place`.
engine::Affine box_of(const Stand& stand);

// A crown fades out near the camera, so that it never fills the picture.
constexpr engine::render::VisibleRange range_of_crown(float half_size) {
    return {.in_start = 0.6f * half_size + 0.4f, .in_end = half_size + 1.4f, .from_bounds = true, .hazy = true};
}

// What makes two things of a kind differ.
std::uint64_t seed_of(qv_cube::Room room, std::size_t piece);

}  // namespace qv_show::rooms
