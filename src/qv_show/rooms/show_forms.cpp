#include "qv_show/rooms/show_forms.hpp"

#include <cmath>
#include <variant>
#include <vector>

#include "engine/scene/components.hpp"
#include "qv_base/table.hpp"
#include "qv_show/rooms/reach.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show {

namespace {

using qv_sim::geom::Form;
using qv_sim::geom::Solid;

constexpr qv_base::Table<Form, engine::Vec4> colours{
    {{1, 0.75f, 0.1f, 1}, {0.3f, 1, 0.4f, 1}, {0.3f, 0.75f, 1, 1}}};  // by form

struct Framer {
    const Scene& scene;
    const qv_sim::map::RoomFrame& frame;
    const Solid& solid;
    std::vector<engine::render::Line>& lines;

    // `at`: in half extents of the solid, before it is turned.
    Vec3 point(Vec3 at) const {
        Vec3 off{at.x * solid.half.x, at.y * solid.half.y, at.z * solid.half.z};
        const auto [cos, sin, a, b] = solid.turn;
        const float first = off[a], second = off[b];
        off[a] = first * cos - second * sin;
        off[b] = first * sin + second * cos;
        const Vec3 in_block = to_block(frame, solid.center + off);
        return in_picture(scene.frame, qv_sim::geom::turned(scene.sim.cube.orientations[frame.block], in_block));
    }
    void line(Vec3 from, Vec3 to) const {
        lines.push_back({.from = point(from), .to = point(to), .colour = colours[solid.form]});
    }
    void ring(std::size_t axis, float height) const {
        constexpr int sides = 16;
        const auto corner = [&](int i) {
            const float angle = 2 * engine::pi * static_cast<float>(i) / sides;
            Vec3 at;
            at[axis] = height;
            at[(axis + 1) % 3] = std::cos(angle);
            at[(axis + 2) % 3] = std::sin(angle);
            return at;
        };
        for (int i = 0; i < sides; ++i) line(corner(i), corner(i + 1));
    }

    void box() const {
        for (std::size_t axis = 0; axis < 3; ++axis)
            for (const float u : {-1.0f, 1.0f})
                for (const float v : {-1.0f, 1.0f}) {
                    Vec3 from;
                    from[(axis + 1) % 3] = u;
                    from[(axis + 2) % 3] = v;
                    Vec3 to = from;
                    from[axis] = -1;
                    to[axis] = 1;
                    line(from, to);
                }
    }
    void cylinder() const {
        const std::size_t axis = solid.axis;
        for (const float end : {-1.0f, 1.0f}) ring(axis, end);
        for (const std::size_t side : {(axis + 1) % 3, (axis + 2) % 3})
            for (const float out : {-1.0f, 1.0f}) {
                Vec3 from, to;
                from[side] = to[side] = out;
                from[axis] = -1;
                to[axis] = 1;
                line(from, to);
            }
    }
};

// The room itself: its directions, its sides with their gates, and its zones.
class Plan {
  public:
    Plan(const Scene& scene, qv_cube::Room room, std::vector<engine::render::Line>& lines)
        : scene_(scene), room_(room), lines_(lines) {}

    void draw() const {
        constexpr engine::Vec4 side{0.5f, 0.5f, 0.55f, 1}, gate{1, 1, 1, 1}, zone{0.2f, 0.9f, 0.9f, 1};
        constexpr float arrow = 1.5f;
        line({0.5f, 0.5f, low}, {0.5f + arrow, 0.5f, low}, {1, 0.2f, 0.2f, 1});
        line({0.5f, 0.5f, low}, {0.5f, 0.5f + arrow, low}, {0.2f, 1, 0.2f, 1});
        line({0.5f, 0.5f, low}, {0.5f, 0.5f, low + arrow}, {0.3f, 0.4f, 1, 1});
        const auto& arena = *scene_.sim.arena;
        const float size = arena.shape.room_size;
        const auto walls = qv_sim::map::room_walls(arena.shape, arena.config, arena.frames[room_]);
        for (std::size_t i = 0; i < walls.size(); ++i) {
            const auto at = [&](float along) {
                Vec3 point{0, 0, low};
                point[i % 2] = i < 2 ? 0 : size;
                point[1 - i % 2] = along;
                return point;
            };
            line(at(0), at(walls[i].gate_from), side);
            line(at(walls[i].gate_from), at(walls[i].gate_to), gate);
            line(at(walls[i].gate_to), at(size), side);
        }
        for (const auto& patch : arena.layouts[room_].zones) outline(patch.shape, zone);
    }

  private:
    static constexpr float low = 0.1f;  // over the floor

    void line(Vec3 from, Vec3 to, engine::Vec4 colour) const {
        lines_.push_back({.from = shown(from), .to = shown(to), .colour = colour});
    }
    Vec3 shown(Vec3 in_room) const {
        const auto& frame = scene_.sim.arena->frames[room_];
        const Vec3 in_block = to_block(frame, in_room);
        return in_picture(scene_.frame, qv_sim::geom::turned(scene_.sim.cube.orientations[frame.block], in_block));
    }
    void outline(const qv_sim::geom::Footprint& shape, engine::Vec4 colour) const {
        constexpr int sides = 24;
        std::vector<Vec3> corners;
        if (const auto* rect = std::get_if<qv_sim::geom::Rect>(&shape)) {
            corners = {{rect->min.x, rect->min.y, low},
                       {rect->max.x, rect->min.y, low},
                       {rect->max.x, rect->max.y, low},
                       {rect->min.x, rect->max.y, low}};
        } else {
            const auto& disc = std::get<qv_sim::geom::Disc>(shape);
            for (int i = 0; i < sides; ++i) {
                const float angle = 2 * engine::pi * static_cast<float>(i) / sides;
                corners.push_back({disc.center.x + disc.radius * std::cos(angle),
                                   disc.center.y + disc.radius * std::sin(angle), low});
            }
        }
        for (std::size_t i = 0; i < corners.size(); ++i) line(corners[i], corners[(i + 1) % corners.size()], colour);
    }

    const Scene& scene_;
    qv_cube::Room room_;
    std::vector<engine::render::Line>& lines_;
};

// Rooms around an edge would show through the floor.
bool faces_eye(const Scene& scene, qv_cube::Room room) {
    const auto& frame = scene.sim.arena->frames[room];
    const float middle = scene.sim.arena->shape.room_size / 2;
    const auto at = [&](float height) {
        const Vec3 in_block = to_block(frame, Vec3{middle, middle, height});
        return in_picture(scene.frame, qv_sim::geom::turned(scene.sim.cube.orientations[frame.block], in_block));
    };
    return dot(scene.eye.place.translation - at(0), at(1) - at(0)) > 0;
}

}  // namespace

void show_forms(const engine::ecs::View& view, const Scene& scene) {
    if (!scene.quality.forms || scene.eye.outside > 0) return;
    auto& lines = view.write<engine::scene::Lines>()->unmarked().all;
    for (const qv_cube::Room room : rooms::wanted_rooms(scene).order) {
        if (!faces_eye(scene, room)) continue;
        Plan(scene, room, lines).draw();
        for (const auto& piece : scene.sim.arena->layouts[room].pieces) {
            const Framer framer{scene, scene.sim.arena->frames[room], piece.solid, lines};
            if (piece.solid.form == Form::Box) framer.box();
            if (piece.solid.form == Form::Cylinder) framer.cylinder();
            if (piece.solid.form == Form::Ball)
                for (std::size_t axis = 0; axis < 3; ++axis) framer.ring(axis, 0);
        }
    }
}

}  // namespace qv_show
