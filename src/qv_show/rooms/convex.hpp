#pragma once

#include <cstddef>
#include <vector>

namespace qv_show::rooms {

// The part of a convex shape that lies inside a straight cut. `inside` returns how far inside a corner is, negative if
// it is outside.
template <class Corner>
std::vector<Corner> clip_convex(const std::vector<Corner>& shape, const auto& inside) {
    std::vector<Corner> part;
    for (std::size_t i = 0; i < shape.size(); ++i) {
        const Corner &a = shape[i], &b = shape[(i + 1) % shape.size()];
        const float here = inside(a), there = inside(b);
        if (here >= 0) part.push_back(a);
        if ((here < 0) != (there < 0)) part.push_back(a + (b - a) * (here / (here - there)));
    }
    return part;
}

}  // namespace qv_show::rooms
