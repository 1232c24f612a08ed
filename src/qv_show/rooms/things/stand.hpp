#pragma once

#include <cstdint>
#include <vector>

#include "engine/math.hpp"
#include "engine/render/scene.hpp"
#include "qv_show/kits/kit.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_show::rooms {

// A thing as a model sees it: which form dresses it, how large it is along the model's axes, and where it stands in its
// block.
struct Stand {
    kits::Form form{};
    engine::Vec3 size;
    engine::Transform place;  // of its foot; of a ball's middle
};
Stand stand_of(const qv_sim::map::RoomFrame& frame, const qv_sim::geom::Solid& solid);
Stand stand_of(const qv_sim::map::RoomFrame& frame, const qv_sim::arena::Decoration& ornament);
// As it is drawn: it ends within what it runs into, and shows its front to the room.
Stand stand_of(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece);

// It stands within a larger thing, and would only show as a collar round that.
bool is_hidden(const qv_sim::arena::Layout& layout, std::size_t piece);

// It looks somewhere, so nothing may turn it.
bool has_front(qv_sim::config::PropKind thing);

// What is strewn over the floor of a room; nothing grows out of a threshold or another thing, or lies on lava or over a
// dark well.
std::vector<qv_sim::arena::Decoration> ornaments(const qv_sim::arena::Arena& arena, qv_cube::Room room);

// The box round a thing, from -1 to 1 on each axis, as seen from its foot.
engine::Affine box_of(const Stand& stand);

// A crown gives way to the eye that comes near, so that it never fills the picture.
constexpr engine::render::VisibleRange range_of_crown(float half_size) {
    return {.in_start = 0.6f * half_size + 0.4f, .in_end = half_size + 1.4f, .from_bounds = true, .hazy = true};
}

// What makes two things of a kind differ.
std::uint64_t seed_of(qv_cube::Room room, std::size_t piece);

}  // namespace qv_show::rooms
