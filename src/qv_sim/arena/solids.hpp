#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "qv_sim/arena/layout.hpp"
#include "qv_sim/geom/solid.hpp"
#include "qv_sim/map/room_frame.hpp"

// The pieces of the rooms of one block, in the coordinates of the block, under a tree of boxes.
namespace qv_sim::arena {

struct BlockSolid {
    geom::Solid solid;
    Material material{};
    std::uint16_t room = 0, piece = 0;
};

struct BlockSolids {
    struct Node {
        geom::Box box;
        std::uint16_t first = 0;  // a leaf: its first solid; else the first of two child nodes
        std::uint16_t count = 0;  // of solids; 0 for a node with children
    };
    std::vector<Node> nodes;  // the root first
    std::vector<BlockSolid> solids;
};

}  // namespace qv_sim::arena
