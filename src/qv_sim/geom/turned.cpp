#include "qv_sim/geom/turned.hpp"

namespace qv_sim::geom {

const std::array<detail::Turning, qv_cube::orientation_count> detail::turnings = [] {
    std::array<detail::Turning, qv_cube::orientation_count> all{};
    for (std::size_t o = 0; o < all.size(); ++o)
        for (std::size_t row = 0; row < 3; ++row)
            for (std::uint8_t column = 0; column < 3; ++column)
                if (auto entry = qv_cube::orientation_matrices[o][row][column]) {
                    all[o].from[row] = column;
                    all[o].sign[row] = entry;
                }
    return all;
}();

}  // namespace qv_sim::geom
