#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "qv_cube/shape.hpp"

namespace qv_cube {

// One of the 24 ways in which a block can stand, 0 to 23; 0 is the way home.
using Orientation = std::uint8_t;
inline constexpr std::size_t orientation_count = 24;

// A turned vector is matrix * vector, about the middle of the Cube. Each row holds a single 1 or -1.
using Matrix = std::array<std::array<std::int8_t, 3>, 3>;

namespace detail {

// Six groups of four: the axes that the rows take, each with the four sign patterns that mirror nothing.
constexpr auto make_matrices() {
    constexpr std::size_t axes[6][3] = {{0, 1, 2}, {0, 2, 1}, {1, 0, 2}, {1, 2, 0}, {2, 0, 1}, {2, 1, 0}};
    constexpr std::int8_t even[4][3] = {{1, 1, 1}, {-1, -1, 1}, {-1, 1, -1}, {1, -1, -1}};
    constexpr std::int8_t odd[4][3] = {{-1, 1, 1}, {1, -1, 1}, {1, 1, -1}, {-1, -1, -1}};
    constexpr bool swaps_two[6] = {false, true, true, false, false, true};
    std::array<Matrix, orientation_count> all{};
    for (std::size_t o = 0; o < orientation_count; ++o)
        for (std::size_t row = 0; row < 3; ++row)
            all[o][row][axes[o / 4][row]] = swaps_two[o / 4] ? odd[o % 4][row] : even[o % 4][row];
    return all;
}

}  // namespace detail

inline constexpr std::array<Matrix, orientation_count> orientation_matrices = detail::make_matrices();

namespace detail {

constexpr auto make_face_maps() {
    std::array<std::array<Face, 6>, orientation_count> all{};
    for (std::size_t o = 0; o < orientation_count; ++o)
        for (auto face : all_faces)
            for (Axis axis = 0; axis < 3; ++axis)
                if (auto sign = orientation_matrices[o][axis][axis_of(face)])
                    all[o][index(face)] = face_towards(axis, sign > 0 ? side_of(face) : other(side_of(face)));
    return all;
}

}  // namespace detail

// turned_faces[o][index(face)] is the face that `face` becomes when turned by o.
inline constexpr auto turned_faces = detail::make_face_maps();

namespace detail {

// Where two faces go tells the orientation.
constexpr auto make_compositions() {
    constexpr std::size_t x = index(Face::x_pos), y = index(Face::y_pos);
    Orientation known[6][6]{};
    for (Orientation o = 0; o < orientation_count; ++o) known[index(turned_faces[o][x])][index(turned_faces[o][y])] = o;

    std::array<std::array<Orientation, orientation_count>, orientation_count> all{};
    for (std::size_t a = 0; a < orientation_count; ++a)
        for (std::size_t b = 0; b < orientation_count; ++b)
            all[a][b] = known[index(turned_faces[a][index(turned_faces[b][x])])]
                             [index(turned_faces[a][index(turned_faces[b][y])])];
    return all;
}

}  // namespace detail

// compositions[a][b] turns by b, then by a.
inline constexpr auto compositions = detail::make_compositions();

inline constexpr std::array<Orientation, orientation_count> inverses = [] {
    std::array<Orientation, orientation_count> all{};
    for (std::size_t o = 0; o < orientation_count; ++o)
        while (compositions[o][all[o]] != 0) ++all[o];
    return all;
}();

}  // namespace qv_cube
