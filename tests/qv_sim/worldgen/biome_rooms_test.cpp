// What the rules of a biome expect of its layouts.
#include <algorithm>
#include <array>
#include <gtest/gtest.h>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/worldgen/draft.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_sim::worldgen {

namespace {

constexpr std::array<qv_cube::Room, 3> kinds = {0, 1, 4};  // a corner, an edge and the middle of a face

template <class Look>
void for_each_room(config::Biome biome, std::uint64_t seeds, Look&& look) {
    const auto config = config::shared();
    const auto& variants = config->templates[std::size_t(biome)].variants;
    for (std::uint8_t variant = 0; variant < variants.size(); ++variant)
        for (std::uint64_t seed = 0; seed < seeds; ++seed)
            for (const qv_cube::Room room : kinds) {
                SCOPED_TRACE(variants[variant].name + ", room " + std::to_string(room) + " of seed " +
                             std::to_string(seed));
                look(generate_room(3, *config, room, biome, variant, seed));
            }
}

std::vector<Vec2> places_of(const arena::Layout& layout, config::PropKind prop) {
    std::vector<Vec2> places;
    for (const arena::Decoration& decoration : layout.decorations)
        if (decoration.prop == prop) places.push_back(decoration.at);
    return places;
}

}  // namespace

TEST(BiomeRooms, RoomsSucceedAtTheFirstAttempt) {
    for (std::size_t biome = 0; biome < config::biome_count; ++biome) {
        int rooms = 0, at_once = 0;
        for_each_room(static_cast<config::Biome>(biome), 8, [&](const Room& room) {
            EXPECT_FALSE(room.layout.pieces.empty());
            ++rooms;
            at_once += room.attempts == 1;
        });
        EXPECT_GT(at_once * 10, rooms * 8) << qv_base::name_of(static_cast<config::Biome>(biome));
    }
}

TEST(BiomeRooms, TracksReachEveryQuarterOfAServerRoom) {
    const config::Span wanted = config::shared()->biomes.server_room.track_share;
    for_each_room(config::Biome::ServerRoom, 4, [&](const Room& room) {
        Cover cover(20);
        std::array<int, 4> quarters{};
        for (const arena::Zone& zone : room.layout.zones) {
            cover.add(zone.shape);
            const Vec2 center = geom::center(zone.shape);
            ++quarters[(center.x >= 10 ? 1u : 0u) + (center.y >= 10 ? 2u : 0u)];
        }
        EXPECT_GE(cover.share(), wanted.from);
        EXPECT_LE(cover.share(), wanted.to);
        EXPECT_GT(std::ranges::min(quarters), 0);
    });
}

TEST(BiomeRooms, TilesAndEmittersOfTheQuantumFieldComeInPairs) {
    for_each_room(config::Biome::QuantumField, 4, [&](const Room& room) {
        const auto& tiles = room.layout.zones;
        EXPECT_GE(tiles.size(), 4u);
        EXPECT_EQ(tiles.size() % 2, 0u);
        for (std::size_t i = 0; i < tiles.size(); ++i)
            for (std::size_t j = 0; j < i; ++j)
                EXPECT_GE(length(geom::center(tiles[i].shape) - geom::center(tiles[j].shape)), 4);

        const auto emitters = places_of(room.layout, config::PropKind::BarrierEmitter);
        EXPECT_EQ(emitters.size() % 2, 0u);
        for (std::size_t i = 0; i + 1 < emitters.size(); i += 2) {
            const float pane = length(emitters[i] - emitters[i + 1]);
            EXPECT_TRUE(pane >= 3 && pane <= 5) << pane;
        }
    });
}

TEST(BiomeRooms, FightersStartOutsideTheInnerRingsOfAReactor) {
    const auto config = config::shared();
    const auto& rings = config->biomes.reactor.rings;
    for_each_room(config::Biome::Reactor, 4, [&](const Room& room) {
        int lids = 0;
        for (const arena::Piece& piece : room.layout.pieces) {
            lids += piece.prop == config::PropKind::ReactorLid;
            if (piece.prop != config::PropKind::ReactorLid && piece.prop != config::PropKind::FuelAssembly) continue;
            const Vec2 spawn = room.layout.markers[std::size_t(arena::Marker::Spawn)];
            EXPECT_GE(geom::gap(geom::footprint(piece.solid), spawn), rings[rings.size() - 2].range);
        }
        EXPECT_EQ(lids, 1);
    });
}

TEST(BiomeRooms, EveryGardenHasACat) {
    for_each_room(config::Biome::Garden, 20, [&](const Room& room) {
        EXPECT_EQ(std::ranges::count(room.layout.pieces, config::PropKind::CatStatuette, &arena::Piece::prop), 1);
    });
}

}  // namespace qv_sim::worldgen
