#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/math.hpp"
#include "qv_show/rooms/zones/outlines.hpp"

namespace qv_show::rooms {

// Divides the part of a floor where `depth` is positive: squares inside, small pieces along the edge.
class Squares {
  public:
    // Fine squares never overlap, as transparent meshes require.
    enum class Size : std::uint8_t { usual, fine, coarse };
    Squares(float side, auto&& depth, Size size = Size::usual)
        : count_(size == Size::fine    ? 96
                 : size == Size::usual ? 48
                                       : 24),
          large_(size == Size::fine ? 1 : 3),
          cell_(side / static_cast<float>(count_)) {
        for (int row = 0; row <= count_; ++row)
            for (int column = 0; column <= count_; ++column) depths_.push_back(depth(corner(column, row)));
    }

    // Squares are small where `changes` says that the tone varies: light and depth are stored at corners, so large ones
    // would show.
    void lay(auto&& piece, auto&& changes) const {
        for (int row = 0; row < count_; row += large_)
            for (int column = 0; column < count_; column += large_) {
                const engine::Vec2 middle = (corner(column, row) + corner(column + large_, row + large_)) * 0.5f;
                const int size = is_wet(column, row) && !changes(middle) ? large_ : 1;
                for (int i = row; i < row + large_; i += size)
                    for (int k = column; k < column + large_; k += size)
                        if (const Outline part = cut(k, i, size); part.size() > 2) piece(part);
            }
    }

    void lay(auto&& piece) const {
        lay(piece, [](engine::Vec2) { return false; });
    }

  private:
    engine::Vec2 corner(int column, int row) const {
        return engine::Vec2{static_cast<float>(column), static_cast<float>(row)} * cell_;
    }
    float at(int column, int row) const { return depths_[static_cast<std::size_t>(row * (count_ + 1) + column)]; }
    bool is_wet(int column, int row) const {
        for (int i = row; i <= row + large_; ++i)
            for (int k = column; k <= column + large_; ++k)
                if (at(k, i) <= 0) return false;
        return true;
    }

    Outline cut(int column, int row, int size) const {
        // Large squares overlap small ones a little, or cracks would show where corners meet an edge.
        const float over = size > 1 ? 0.004f : 0;
        Outline out;
        const std::array<std::array<int, 2>, 4> corners{
            {{column, row}, {column + size, row}, {column + size, row + size}, {column, row + size}}};
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const auto [x, y] = corners[i];
            const auto [to_x, to_y] = corners[(i + 1) % corners.size()];
            const float here = at(x, y), there = at(to_x, to_y);
            if (here > 0) out.push_back(corner(x, y) + engine::Vec2{x > column ? over : -over, y > row ? over : -over});
            if ((here > 0) != (there > 0))
                out.push_back(corner(x, y) + (corner(to_x, to_y) - corner(x, y)) * (here / (here - there)));
        }
        return out;
    }

    int count_, large_;  // in cells; even larger squares would show with light stored at corners
    float cell_;
    std::vector<float> depths_;
};

}  // namespace qv_show::rooms
