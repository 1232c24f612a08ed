#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "qv_base/vec.hpp"
#include "qv_cube/shape.hpp"
#include "qv_sim/arena/layout.hpp"
#include "qv_sim/arena/purpose.hpp"
#include "qv_sim/geom/solid.hpp"

// The pieces of the rooms of one block, in the coordinates of the block, in a tree of bounding boxes.
namespace qv_sim::arena {

struct BlockSolid {
    geom::Solid solid;
    Material material{};
    qv_cube::Room room = 0;
    std::uint16_t piece = 0;
};

struct BlockSolids {
    struct Node {
        geom::Box box;
        std::uint16_t next = 0;  // a leaf's only solid, or the first of two child nodes
        bool is_leaf = false;
    };
    std::vector<Node> nodes;  // the root comes first; none without solids
    std::vector<BlockSolid> solids;
};
BlockSolids build_solid_tree(std::vector<BlockSolid> solids);

struct SolidHit {
    float distance = 0;
    Vec3 normal;
    const BlockSolid* solid = nullptr;
};

// The first solid that a ray meets; `direction` is a unit vector.
std::optional<SolidHit> cast_at_solids(const BlockSolids& block, Vec3 origin, Vec3 direction, float length,
                                       Find find = Find::Nearest);

// The nearest solid to the line between two points, if it is closer than `reach`.
std::optional<SolidHit> nearest_solid(const BlockSolids& block, Vec3 from, Vec3 to, float reach);

}  // namespace qv_sim::arena
