#include "qv_show/rooms/lamps/baked.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <vector>

#include "engine/render/lamps.hpp"
#include "qv_show/rooms/lamps/lamps.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec4;
using engine::render::Lamp;
using qv_cube::Room;

// Ambient light, and the share of a lamp's colour that the lit floor reflects, both after exposure.
constexpr Vec3 ambient_light{0.26f, 0.275f, 0.325f};
constexpr float bounced_share = 0.25f;

class RoomLight {
  public:
    RoomLight(const Arena& arena, Room room) : arena_(arena), room_(room), solved_{.size = arena.shape.size} {
        const Lamp own = great_lamp_of(arena, room);
        const auto& frame = arena.frames[room];
        aside_ = engine::normalized(to_block(frame, Vec3{1, 0.6f, 0}) - to_block(frame, Vec3{}));
        bounce_ = own.colour * bounced_share;
        for (const HungLamp& lamp : lamps_of(arena, room)) lamps_.push_back(lamp.light);
        for (std::size_t other = 0; other < arena.frames.size(); ++other) {
            Lamp lamp = great_lamp_of(arena, Room(other));
            if (other == room || distance(lamp.position, own.position) > lamp.range) continue;
            // Neighbours on other blocks change with every turn, so their lamps get this room's colour.
            if (arena.frames[other].block != arena.frames[room].block) lamp.colour = own.colour;
            lamps_.push_back(lamp);
        }
    }

    Vec3 at(Vec3 point, Vec3 normal, bool shadowed) const {
        constexpr float weak = 0.01f;  // weaker light is left out
        const Vec3 up = up_at(arena_.shape, point);
        const float upwards = dot(normal, up);
        // A little more from one side, so that facets differ even in the shade.
        Vec3 sum = ambient_light * (0.75f + 0.25f * upwards + 0.18f * dot(normal, aside_));
        sum += bounce_ * (0.5f - 0.5f * upwards);
        const Vec3 outside = shadowed ? out_of_solids(point, normal) : point;
        // Crowns reach above the lamps. Lit from below, their tops would be dark and look hollow from outside the Cube,
        // so they are lit as if they were lower.
        constexpr float highest = lamp_height - 5;
        point -= up * std::max(height_at(arena_.shape, point) - highest, 0.0f);
        for (const Lamp& lamp : lamps_) {
            // Behind the bend of the Cube, or too far away.
            if (dot(lamp.position - point, up) <= 0 || distance(lamp.position, point) > lamp.range) continue;
            const float facing = std::max(dot(normal, engine::normalized(lamp.position - point)), 0.0f);
            const Vec3 light = engine::render::arriving(lamp, point, exposure_) * facing;
            if (light.y > weak) sum += light * (shadowed ? arriving(lamp.position, outside) : 1.0f);
        }
        return sum;
    }

  private:
    // The mesh of a rock lies partly inside its collision solid, which would shadow it.
    Vec3 out_of_solids(Vec3 point, Vec3 normal) const {
        constexpr float near = 0.08f, step = 0.16f, deepest = 0.6f;
        float out = near;
        while (out < deepest && cast(point + normal * out, normal, 0.01f)) out += step;
        return point + normal * (out < deepest ? out : near);
    }

    // The lamp is a wide ring, so shadows have soft edges.
    float arriving(Vec3 lamp, Vec3 point) const {
        constexpr float half = 1.2f;
        const Vec3 down = up_at(arena_.shape, lamp);
        const Vec3 side = engine::normalized(cross(down, std::abs(down.x) < 0.9f ? Vec3{1, 0, 0} : Vec3{0, 1, 0}));
        const Vec3 other = cross(down, side);
        float sum = 0;
        for (const Vec3 aside : {side, side * -1, other, other * -1}) sum += reaches(lamp + aside * half, point);
        return sum / 4;
    }

    // Things on other blocks cast no shadow here: after a turn they may be elsewhere.
    float reaches(Vec3 lamp, Vec3 point) const {
        const Vec3 way = lamp - point;
        const float metres = length(way);
        const auto hit = cast(point, way * (1 / metres), metres);
        const bool moves = hit && hit->obstacle == qv_sim::arena::Obstacle::Prop &&
                           arena_.frames[hit->room].block != arena_.frames[room_].block;
        return !hit || moves ? 1.0f : 0.0f;
    }

    std::optional<qv_sim::arena::Hit> cast(Vec3 from, Vec3 way, float metres) const {
        return qv_sim::arena::cast_ray({arena_, solved_}, qv_sim::arena::For::Sight, from, way, metres);
    }

    const Arena& arena_;
    Room room_;
    qv_cube::Cube solved_;
    std::vector<Lamp> lamps_;
    Vec3 aside_, bounce_;
    float exposure_ = 1 / (1.2f * std::exp2(engine::render::Camera{}.ev100));
};

}  // namespace

Mesh baked(const Arena& arena, Room room, Mesh mesh, bool shadowed) {
    if (mesh.positions.empty()) return mesh;
    const RoomLight light(arena, room);
    mesh.colours.resize(mesh.positions.size(), Vec4{1, 1, 1, 1});
    std::map<std::array<float, 6>, Vec3> known;  // nearly a third of all vertices are duplicates
    for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
        const Vec3 at = mesh.positions[i], normal = mesh.normals[i];
        const auto [corner, is_new] = known.try_emplace({at.x, at.y, at.z, normal.x, normal.y, normal.z});
        if (is_new) corner->second = light.at(at, normal, shadowed);
        const Vec3 sent = corner->second;
        Vec4& colour = mesh.colours[i];
        colour = {colour.x * sent.x, colour.y * sent.y, colour.z * sent.z, colour.w};
    }
    return mesh;
}

}  // namespace qv_show::rooms
