#include "qv_show/rooms/mirages.hpp"

#include <gtest/gtest.h>

namespace qv_show::rooms {
namespace {

using qv_sim::arena::Piece;
using qv_sim::geom::Solid;

TEST(Mirages, AreCopiesOfWhatCanHideAFighterInTheRoom) {
    Arena arena;
    const Solid trunk{.center = {4, 5, 3}, .half = {0.8f, 0.8f, 3}},
        crate{.center = {9, 9, 0.5f}, .half = {0.5f, 0.5f, 0.5f}}, wall{.center = {2, 10, 2}, .half = {5, 0.3f, 2}};
    arena.layouts.resize(2);
    arena.layouts[0].pieces = {Piece{.solid = crate}, Piece{.solid = wall}};
    arena.layouts[1].pieces = {Piece{.solid = crate}, Piece{.solid = trunk}, Piece{.solid = wall}};
    EXPECT_EQ(arena_with_mirages(arena, 0, {{10, 12}}, 7), nullptr);
    const auto seen = arena_with_mirages(arena, 1, {{10, 12}, {6, 3}}, 7);
    ASSERT_NE(seen, nullptr);
    const auto& pieces = seen->layouts[1].pieces;
    ASSERT_EQ(pieces.size(), 2u);
    for (const Piece& piece : pieces) EXPECT_EQ(piece.solid.half, trunk.half);
    EXPECT_EQ(pieces[1].solid.center, (qv_base::Vec3{6, 3, 3}));
}

}  // namespace
}  // namespace qv_show::rooms
