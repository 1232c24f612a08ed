#include "qv_show/rooms/floor/foot_shade.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "qv_sim/config/props.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using qv_sim::arena::Layout;
using qv_sim::arena::Piece;
using qv_sim::config::PropKind;
using qv_sim::config::ZoneKind;

constexpr int squares = 60;      // along a side of the room
constexpr float darkest = 0.8f;  // right at a foot

// How far the shade reaches.
float width_of(const Piece& piece) {
    const Vec3 half = piece.solid.half;
    return std::clamp(0.5f + 0.4f * std::min({half.x, half.y, half.z}), 0.6f, 0.9f) + 0.65f * roots_of(piece);
}

// The share of the shade that is left near pools, which have shores of their own.
float shade_near_pools(const Layout& layout, Vec2 at) {
    constexpr float shore = 0.3f;
    float left = 1;
    for (const auto& zone : layout.zones)
        if (zone.kind == ZoneKind::Water || zone.kind == ZoneKind::Lava)
            left = std::min(left, gap(zone.shape, at) / shore);
    return left;
}

// As low as possible, or it would darken the feet of things: just above the floor, or above the zone that covers it.
float lift_at(const Layout& layout, Vec2 at) {
    constexpr float bare = 0.004f, covered = 0.011f, beside = 0.5f;
    const auto covers = [&](const auto& zone) { return gap(zone.shape, at) < beside; };
    return std::ranges::any_of(layout.zones, covers) ? covered : bare;
}

// How dark it is at the corners of all squares. Where shades overlap, the darkest counts: their sum would look like
// soot between things that touch.
class Shades {
  public:
    Shades(const Layout& layout, float side) : cell_(side / squares) {
        for (const auto& piece : layout.pieces) lay(piece);
        for (int row = 0; row <= squares; ++row)
            for (int column = 0; column <= squares; ++column)
                if (float& shade = at(column, row); shade > 0) shade *= shade_near_pools(layout, corner(column, row));
    }

    Vec2 corner(int column, int row) const { return Vec2{static_cast<float>(column), static_cast<float>(row)} * cell_; }
    float& at(int column, int row) { return all_[static_cast<std::size_t>(row * (squares + 1) + column)]; }

  private:
    void lay(const Piece& piece) {
        const float width = width_of(piece);
        const auto [low, high] = bounds(piece.solid);
        if (low.z > width) return;
        const auto line = [&](float metres) { return std::clamp(static_cast<int>(metres / cell_), 0, squares); };
        for (int row = line(low.y - width); row <= line(high.y + width + cell_); ++row)
            for (int column = line(low.x - width); column <= line(high.x + width + cell_); ++column) {
                const Vec2 place = corner(column, row);
                // It keeps growing underneath a thing, or the squares that its edge crosses would be too light.
                const float near = 1 - nearest(piece.solid, {place.x, place.y, 0}).distance / width;
                if (near <= 0) continue;
                at(column, row) = std::max(at(column, row), std::min(darkest * near * std::sqrt(near), 0.9f));
            }
    }

    float cell_;
    std::vector<float> all_ = std::vector<float>((squares + 1) * (squares + 1));
};

}  // namespace

float roots_of(const Piece& piece) {
    constexpr std::array rooted{PropKind::TreeTrunk, PropKind::Stump, PropKind::Palm, PropKind::MushroomStem,
                                PropKind::DeadTrunk};
    return std::ranges::find(rooted, piece.prop) != rooted.end() ? 0.75f * piece.solid.half.x : 0;
}

engine::asset::Mesh foot_shade(const qv_sim::arena::Arena& arena, qv_cube::Room room) {
    constexpr float faintest = 0.02f;  // fainter shade is invisible
    const auto& frame = arena.frames[room];
    const Vec3 up = engine::normalized(to_block(frame, Vec3{0, 0, 1}) - to_block(frame, Vec3{}));
    const Layout& layout = arena.layouts[room];
    Shades shades(layout, arena.shape.room_size);
    engine::asset::Mesh mesh;
    for (int row = 0; row < squares; ++row)
        for (int column = 0; column < squares; ++column) {
            const std::array<std::array<int, 2>, 4> corners{
                {{column, row}, {column + 1, row}, {column + 1, row + 1}, {column, row + 1}}};
            if (std::ranges::all_of(corners, [&](auto at) { return shades.at(at[0], at[1]) < faintest; })) continue;
            std::array<std::uint32_t, 4> quad{};
            for (std::size_t i = 0; i < corners.size(); ++i) {
                const auto [x, y] = corners[i];
                const Vec2 at = shades.corner(x, y);
                quad[i] = brenic_api::add_vertex(mesh, to_block(frame, Vec3{at.x, at.y, lift_at(layout, at)}), up,
                                                 Vec4{0, 0, 0, shades.at(x, y)});
            }
            brenic_api::add_triangle(mesh, quad[0], quad[1], quad[2]);
            brenic_api::add_triangle(mesh, quad[0], quad[2], quad[3]);
        }
    return brenic_api::finished(std::move(mesh));
}

}  // namespace qv_show::rooms
