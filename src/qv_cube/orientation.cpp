#include "qv_cube/orientation.hpp"

// The tables are worked out once, here, and not in every file that looks something up in them.
namespace qv_cube {

namespace {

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

constexpr auto matrices = make_matrices();

constexpr auto make_face_maps() {
    std::array<std::array<Face, 6>, orientation_count> all{};
    for (std::size_t o = 0; o < orientation_count; ++o)
        for (auto face : all_faces)
            for (Axis axis = 0; axis < 3; ++axis)
                if (auto sign = matrices[o][axis][axis_of(face)])
                    all[o][index(face)] = face_towards(axis, sign > 0 ? side_of(face) : other(side_of(face)));
    return all;
}

constexpr auto face_maps = make_face_maps();

// Where two faces end up determines the orientation.
constexpr auto make_compositions() {
    constexpr std::size_t x = index(Face::x_pos), y = index(Face::y_pos);
    Orientation known[6][6]{};
    for (Orientation o = 0; o < orientation_count; ++o) known[index(face_maps[o][x])][index(face_maps[o][y])] = o;

    std::array<std::array<Orientation, orientation_count>, orientation_count> all{};
    for (std::size_t a = 0; a < orientation_count; ++a)
        for (std::size_t b = 0; b < orientation_count; ++b)
            all[a][b] = known[index(face_maps[a][index(face_maps[b][x])])][index(face_maps[a][index(face_maps[b][y])])];
    return all;
}

constexpr auto all_compositions = make_compositions();

constexpr auto make_inverses() {
    std::array<Orientation, orientation_count> all{};
    for (std::size_t o = 0; o < orientation_count; ++o)
        while (all_compositions[o][all[o]] != 0) ++all[o];
    return all;
}

}  // namespace

constexpr std::array<Matrix, orientation_count> orientation_matrices = matrices;
constexpr std::array<std::array<Orientation, orientation_count>, orientation_count> compositions = all_compositions;
constexpr std::array<Orientation, orientation_count> inverses = make_inverses();
constexpr std::array<std::array<Face, 6>, orientation_count> turned_faces = face_maps;

}  // namespace qv_cube
