#include "qv_show/rooms/things/stand.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "qv_base/hash.hpp"
#include "qv_show/rooms/walls/walls.hpp"
#include "qv_sim/config/props.hpp"

namespace qv_show::rooms {

using engine::Affine;
using engine::Vec3;
using kits::Form;
using qv_sim::config::PropKind;
using qv_sim::geom::Solid;
using qv_sim::map::RoomFrame;

namespace {

Vec3 direction(const RoomFrame& frame, Vec3 in_room) { return to_block(frame, in_room) - to_block(frame, Vec3{}); }

bool is_high_wall(const qv_sim::arena::Piece& piece) {
    return piece.prop == PropKind::MazeWall && piece.cover == qv_sim::arena::Cover::Full;
}

// Half the height of a piece. High labyrinth walls all get their average height, each a little less than the one
// before, or their tops would flicker where they cross.
float height_of(const qv_sim::arena::Layout& layout, std::size_t number) {
    constexpr float apart = 0.0025f;
    if (!is_high_wall(layout.pieces[number])) return layout.pieces[number].solid.half.z;
    float sum = 0, count = 0;
    for (const auto& piece : layout.pieces) {
        if (!is_high_wall(piece)) continue;
        sum += piece.solid.half.z;
        ++count;
    }
    return sum / count - apart * static_cast<float>(number);
}

// Walls of a labyrinth cross. One that reached the far face of another would show there as a patch, so it ends inside.
Solid joined(const qv_sim::arena::Layout& layout, std::size_t number) {
    constexpr float within = 0.1f, proud = 0.08f, touching = 0.01f;
    auto [own_prop, solid, own_material, own_cover] = layout.pieces[number];
    if (own_prop != PropKind::MazeWall) return solid;
    const std::size_t along = solid.half.x >= solid.half.y ? 0 : 1, across = 1 - along;
    std::array ends{solid.center[along] - solid.half[along], solid.center[along] + solid.half[along]};
    for (const float way : {-1.0f, 1.0f}) {
        float& end = ends[way > 0];
        Vec3 tip = solid.center;
        tip[along] = end - way * 2 * within;
        for (std::size_t i = 0; i < layout.pieces.size(); ++i) {
            const auto& [prop, other, material, cover] = layout.pieces[i];
            if (i == number || prop != PropKind::MazeWall || cover > own_cover || nearest(other, tip).distance >= 0)
                continue;
            const float beyond =
                other.half[across] - solid.half[across] - std::abs(other.center[across] - solid.center[across]);
            if (beyond < -touching) continue;
            // Where two walls end in each other, one of them forms the corner and sticks out a little.
            const bool is_corner = beyond < touching && cover == own_cover && i > number;
            end = is_corner ? end + way * proud : other.center[along] - way * (other.half[along] - within);
            break;
        }
    }
    solid.half[along] = (ends[1] - ends[0]) / 2;
    solid.center[along] = (ends[0] + ends[1]) / 2;
    solid.center.z = solid.half.z = height_of(layout, number);
    return solid;
}

// What a thing with a front faces: statues beside an altar face that, everything else the middle of the room.
Vec3 looked_at(const qv_sim::arena::Layout& layout, const qv_sim::arena::Piece& piece, const RoomFrame& frame) {
    constexpr float beside = 4;
    if (piece.prop == PropKind::HoodedStatue)
        for (const auto& other : layout.pieces)
            if (other.prop == PropKind::StarAltar && length(other.solid.center - piece.solid.center) < beside)
                return other.solid.center;
    return {frame.gate_center[0], frame.gate_center[1], 0};
}

// Things that aren't round can only be turned by half a turn.
void face(Stand& stand, Vec3 target) {
    const Vec3 way = rotate(engine::inverse(stand.place.rotation), target - stand.place.translation);
    const float turn = stand.form == Form::post ? std::atan2(way.x, way.z) : way.z < 0 ? engine::pi : 0;
    stand.place.rotation = stand.place.rotation * engine::about_axis({0, 1, 0}, turn);
}

}  // namespace

bool is_hidden(const qv_sim::arena::Layout& layout, std::size_t piece) {
    constexpr float out = 0.15f;
    const Solid& one = layout.pieces[piece].solid;
    return std::ranges::any_of(layout.pieces, [&](const qv_sim::arena::Piece& other) {
        const Vec3 way = other.solid.center - one.center;
        return other.solid.form == qv_sim::geom::Form::Ball && top(one) < top(other.solid) &&
               std::hypot(way.x, way.y) + one.half.x < other.solid.half.x + out;
    });
}

bool has_front(PropKind thing) {
    constexpr std::array fronts{PropKind::HoodedStatue,   PropKind::CatStatuette, PropKind::PodHouse,
                                PropKind::ControlConsole, PropKind::CoolantPump,  PropKind::SolarArray};
    return std::ranges::find(fronts, thing) != fronts.end();
}

Stand stand_of(const RoomFrame& frame, const Solid& solid) {
    using SolidForm = qv_sim::geom::Form;
    const bool lies = solid.form == SolidForm::Cylinder && solid.axis != 2;
    const std::size_t along = lies ? solid.axis : solid.half.x >= solid.half.y ? 0 : 1;
    const auto& [cos, sin, a, b] = solid.turn;
    Vec3 long_side = along == 0 ? Vec3{cos, sin, 0} : Vec3{-sin, cos, 0};
    const Vec3 x = direction(frame, long_side), y = direction(frame, {0, 0, 1});

    Stand stand{.form = Form::box};
    if (solid.form == SolidForm::Ball) stand.form = Form::ball;
    if (solid.form == SolidForm::Cylinder) stand.form = lies ? Form::log : Form::post;
    stand.size = Vec3{solid.half[along], solid.half.z, solid.half[1 - along]} * 2;
    Vec3 foot = solid.center;
    if (stand.form != Form::ball) foot.z -= solid.half.z;
    stand.place = {to_block(frame, foot), engine::rotation_of(Affine{x, y, cross(x, y), {}})};
    return stand;
}

Stand stand_of(const qv_sim::arena::Arena& arena, qv_cube::Room room, std::size_t piece) {
    const auto& layout = arena.layouts[room];
    const auto& one = layout.pieces[piece];
    Stand stand = stand_of(arena.frames[room], joined(layout, piece));
    // Solar panels all look towards one sun.
    if (has_front(one.prop) && one.prop != PropKind::SolarArray)
        face(stand, to_block(arena.frames[room], looked_at(layout, one, arena.frames[room])));
    return stand;
}

Stand stand_of(const RoomFrame& frame, const qv_sim::arena::Decoration& ornament) {
    const float size = std::max(ornament.size, 0.05f);
    const float yaw = engine::radians(static_cast<float>((ornament.seed >> 20) % 3600) / 10);
    const Vec3 x = direction(frame, {std::cos(yaw), std::sin(yaw), 0}), y = direction(frame, {0, 0, 1});
    return {
        Form::deco,
        {size, size, size},
        {to_block(frame, Vec3{ornament.at.x, ornament.at.y, 0}), engine::rotation_of(Affine{x, y, cross(x, y), {}})}};
}

std::vector<qv_sim::arena::Decoration> ornaments(const qv_sim::arena::Arena& arena, qv_cube::Room room) {
    constexpr float breadth = 0.4f;  // of its size, from its middle
    using qv_sim::config::ZoneKind;
    auto all = arena.layouts[room].decorations;
    std::vector<qv_sim::geom::Footprint> bare;
    for (const auto& gate : thresholds(arena, room)) bare.emplace_back(gate);
    for (const auto& piece : arena.layouts[room].pieces) bare.push_back(footprint(piece.solid));
    for (const auto& zone : arena.layouts[room].zones)
        if (zone.kind == ZoneKind::Lava || zone.kind == ZoneKind::DarkWell) bare.push_back(zone.shape);
    std::erase_if(all, [&](const qv_sim::arena::Decoration& one) {
        if (one.prop == PropKind::BarrierEmitter) return false;  // it holds a barrier
        return std::ranges::any_of(
            bare, [&](const qv_sim::geom::Footprint& place) { return gap(place, one.at) < breadth * one.size; });
    });
    return all;
}

Affine box_of(const Stand& stand) {
    const Vec3 half = stand.size * 0.5f;
    return {{half.x, 0, 0}, {0, half.y, 0}, {0, 0, half.z}, {0, stand.form == Form::ball ? 0 : half.y, 0}};
}

std::uint64_t seed_of(qv_cube::Room room, std::size_t piece) {
    return qv_base::mix64(std::size_t{room} * 65536 + piece + qv_base::splitmix_step);
}

}  // namespace qv_show::rooms
