#include "qv_film/arrows.hpp"

#include "qv_base/invariant.hpp"
#include "qv_base/table.hpp"

namespace qv_film {
TurnAxes turn_axes(qv_cube::Face face, Vec3 look) {
    TurnAxes axes;
    axes.normal[qv_cube::axis_of(face)] = static_cast<float>(qv_cube::sign(qv_cube::side_of(face)));
    float best = -2;
    for (const Vec3 direction :
         {Vec3{0, 1, 0}, Vec3{0, 0, -1}, Vec3{1, 0, 0}, Vec3{-1, 0, 0}, Vec3{0, 0, 1}, Vec3{0, -1, 0}}) {
        if (dot(direction, axes.normal) != 0 || !(dot(direction, look) > best + 0.0001f)) continue;
        best = dot(direction, look);
        axes.forward = direction;
    }
    axes.right = cross(axes.forward, axes.normal);
    return axes;
}

qv_cube::Move arrow_move(const TurnAxes& axes, int size, ArrowKind kind, int layer, bool second) {
    const auto& [normal, forward, right] = axes;
    const Vec3 about = kind == ArrowKind::column ? right : kind == ArrowKind::row ? forward : normal;
    const Vec3 carried = kind == ArrowKind::layer ? forward : normal;
    const Vec3 towards = kind == ArrowKind::column ? forward : right;
    const int from_negative = kind == ArrowKind::column ? layer : size - 1 - layer;

    for (qv_cube::Axis axis = 0; axis < 3; ++axis) {
        if (about[axis] == 0) continue;
        const float turn = cross(carried, second ? towards : -towards)[axis];
        const int from_start = about[axis] > 0 ? from_negative : size - 1 - from_negative;
        return {.direction = turn > 0 ? std::uint8_t{0} : std::uint8_t{1},
                .axis = axis,
                .layer = static_cast<std::uint8_t>(from_start)};
    }
    qv_base::invariant_broken("a side lies along an axis");
}

qv_cube::Move arrow_move(const TurnAxes& axes, int size, Arrow arrow) {
    struct Meaning {
        ArrowKind kind;
        bool last, second;  // the last layer of its kind; the second of its directions
    };
    constexpr qv_base::Table<Arrow, Meaning> meanings{{{ArrowKind::column, false, false},
                                                       {ArrowKind::column, false, true},
                                                       {ArrowKind::column, true, false},
                                                       {ArrowKind::column, true, true},
                                                       {ArrowKind::row, false, false},
                                                       {ArrowKind::row, false, true},
                                                       {ArrowKind::row, true, false},
                                                       {ArrowKind::row, true, true},
                                                       {ArrowKind::layer, false, false},
                                                       {ArrowKind::layer, false, true},
                                                       {ArrowKind::layer, true, false},
                                                       {ArrowKind::layer, true, true}}};
    const auto& [kind, last, second] = meanings[arrow];
    return arrow_move(axes, size, kind, last ? size - 1 : 0, second);
}

}  // namespace qv_film
