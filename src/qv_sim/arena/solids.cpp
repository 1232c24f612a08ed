#include "qv_sim/arena/solids.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "qv_base/invariant.hpp"

namespace qv_sim::arena {
namespace {

using geom::Box;
using Node = BlockSolids::Node;

constexpr std::size_t deepest = 32;

Box joined(const Box& a, const Box& b) {
    return {{std::min(a.min.x, b.min.x), std::min(a.min.y, b.min.y), std::min(a.min.z, b.min.z)},
            {std::max(a.max.x, b.max.x), std::max(a.max.y, b.max.y), std::max(a.max.z, b.max.z)}};
}

// Fills the node with `count` solids from `first` on and splits it in halves down to single solids.
void grow(BlockSolids& block, std::size_t node, std::size_t first, std::size_t count) {
    const auto solids = block.solids.begin() + static_cast<std::ptrdiff_t>(first);
    const auto end = solids + static_cast<std::ptrdiff_t>(count);
    Box box = geom::bounds(solids->solid);
    for (auto it = solids; it != end; ++it) box = joined(box, geom::bounds(it->solid));
    block.nodes[node].box = box;
    if (count == 1) {
        block.nodes[node].next = static_cast<std::uint16_t>(first);
        block.nodes[node].is_leaf = true;
        return;
    }
    const Vec3 size = box.max - box.min;
    const std::size_t axis = size.z > std::max(size.x, size.y) ? 2 : size.y > size.x ? 1 : 0;
    std::stable_sort(solids, end, [axis](const BlockSolid& a, const BlockSolid& b) {
        return a.solid.center[axis] < b.solid.center[axis];
    });
    const std::size_t children = block.nodes.size();
    block.nodes.resize(children + 2);
    block.nodes[node].next = static_cast<std::uint16_t>(children);
    grow(block, children, first, count / 2);
    grow(block, children + 1, first + count / 2, count - count / 2);
}

constexpr float infinity = std::numeric_limits<float>::infinity();

// A ray, prepared for tests against boxes. A tiny step replaces zero, so that nothing divides by it.
struct Probe {
    Vec3 origin, inverse;

    Probe(Vec3 from, Vec3 direction) : origin(from) {
        for (std::size_t axis = 0; axis < 3; ++axis) {
            const float step = direction[axis];
            inverse[axis] = std::abs(step) < 0x1p-23f ? std::copysign(0x1p23f, step) : 1 / step;
        }
    }

    // Where the ray enters the box; infinity when it misses.
    float enters(const Box& box) const {
        const Vec3 low = box.min - origin, high = box.max - origin;
        const float x0 = low.x * inverse.x, x1 = high.x * inverse.x;
        const float y0 = low.y * inverse.y, y1 = high.y * inverse.y;
        const float z0 = low.z * inverse.z, z1 = high.z * inverse.z;
        const float in = std::max(std::max(std::min(x0, x1), std::min(y0, y1)), std::max(std::min(z0, z1), 0.0f));
        const float out = std::min(std::min(std::max(x0, x1), std::max(y0, y1)), std::max(z0, z1));
        return in <= out ? in : infinity;
    }
};

float gap(const Box& a, const Box& b) {
    const float x = std::max(a.min.x - b.max.x, b.min.x - a.max.x), y = std::max(a.min.y - b.max.y, b.min.y - a.max.y);
    return std::max(std::max(x, y), std::max(a.min.z - b.max.z, b.min.z - a.max.z));
}

}  // namespace

BlockSolids build_solid_tree(std::vector<BlockSolid> solids) {
    qv_base::invariant(solids.size() < 32768, "the pieces of a block can be numbered");
    BlockSolids block{{}, std::move(solids)};
    if (block.solids.empty()) return block;
    block.nodes.resize(1);
    grow(block, 0, 0, block.solids.size());
    return block;
}

std::optional<SolidHit> cast_at_solids(const BlockSolids& block, Vec3 origin, Vec3 direction, float length, Find find) {
    if (block.nodes.empty()) return std::nullopt;
    const Probe probe(origin, direction);
    std::optional<SolidHit> best;

    struct Waiting {
        const Node* node;
        float enters;
    };
    std::array<Waiting, deepest> waiting;
    std::size_t count = 0;
    waiting[count++] = {&block.nodes[0], probe.enters(block.nodes[0].box)};
    while (count > 0) {
        const auto [node, enters] = waiting[--count];
        if (!(enters <= length)) continue;
        if (node->is_leaf) {
            const BlockSolid& solid = block.solids[node->next];
            const auto hit = geom::cast(solid.solid, origin, direction, length);
            if (!hit || (best && !(hit->distance < best->distance))) continue;
            best = {hit->distance, hit->normal, &solid};
            if (find == Find::Any) return best;
            length = hit->distance;
            continue;
        }
        const Node* children = &block.nodes[node->next];
        const Waiting left{children, probe.enters(children[0].box)}, right{children + 1, probe.enters(children[1].box)};
        const bool left_first = left.enters <= right.enters;
        waiting[count++] = left_first ? right : left;
        waiting[count++] = left_first ? left : right;
    }
    return best;
}

std::optional<SolidHit> nearest_solid(const BlockSolids& block, Vec3 from, Vec3 to, float reach) {
    if (block.nodes.empty()) return std::nullopt;
    const Box line = joined({from, from}, {to, to});
    std::optional<SolidHit> best;
    std::array<const Node*, deepest> waiting;
    std::size_t count = 0;
    waiting[count++] = &block.nodes[0];
    while (count > 0) {
        const Node* node = waiting[--count];
        if (!(gap(node->box, line) < reach)) continue;
        if (node->is_leaf) {
            const BlockSolid& solid = block.solids[node->next];
            const auto near = geom::nearest(solid.solid, from, to);
            if (!(near.distance < reach)) continue;
            best = {near.distance, near.away, &solid};
            reach = near.distance;
            continue;
        }
        waiting[count++] = &block.nodes[node->next + 1u];
        waiting[count++] = &block.nodes[node->next];
    }
    return best;
}

}  // namespace qv_sim::arena
