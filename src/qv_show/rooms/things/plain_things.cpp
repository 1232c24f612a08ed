#include "qv_show/rooms/things/plain_things.hpp"

#include <algorithm>
#include <numeric>
#include <span>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/things/gleam.hpp"
#include "qv_show/rooms/things/plain_parts.hpp"
#include "qv_show/rooms/things/stand.hpp"

namespace qv_show::rooms {

namespace {

using engine::asset::Mesh;
using qv_sim::arena::Arena;
using qv_sim::config::PropKind;

// Stone things that occur in every biome take the colour of its ground.
Vec3 tint_of(PropKind thing, qv_sim::config::Biome biome) {
    const bool is_stone = thing <= PropKind::Pillar && thing != PropKind::Crate;
    return is_stone ? look_of(biome).ground_tone : Vec3{1, 1, 1};
}

PlainThings finished(PlainThings things) {
    for (Mesh* mesh : {&things.solid, &things.glowing})
        if (!mesh->positions.empty()) *mesh = brenic_api::finished(std::move(*mesh));
    return things;
}

bool is_low(Vec3 size) { return size.y < 2.2f; }

// Half the width of a tree's or mushroom's crown, in metres; 0 if it has none wide enough to hide anything.
float crown_of(const PlainPart& part, Vec3 size) {
    constexpr float wide = 1.2f;
    const float half = std::min(size.x, size.z) / 2 * std::max(part.size.x, part.size.z) * std::max(part.top, 1.0f);
    return part.crown && part.glow == 0 && half > wide ? half : 0;
}

enum class Share : std::uint8_t { all, bodies, crowns };

PlainThings carved(const Arena& arena, qv_cube::Room room, std::span<const std::size_t> pieces, float finest,
                   Share share) {
    const auto& layout = arena.layouts[room];
    PlainThings things;
    for (const std::size_t number : pieces) {
        const auto& piece = layout.pieces[number];
        const Stand stand = stand_of(arena, room, number);
        const Carving carving{.stand = stand,
                              .thing = piece.prop,
                              .parts = plain_parts(piece.prop, stand.form, is_low(stand.size)),
                              .tint = tint_of(piece.prop, layout.biome),
                              .seed = seed_of(room, number),
                              .gleam = gleam_of(piece.prop, piece.material == qv_sim::arena::Material::Crystal),
                              .finest = finest};
        carve(things, arena.shape, carving, [&](const PlainPart& part) {
            return share == Share::all || (crown_of(part, stand.size) > 0) == (share == Share::crowns);
        });
    }
    return finished(std::move(things));
}

std::vector<std::size_t> all_pieces(const Arena& arena, qv_cube::Room room) {
    std::vector<std::size_t> all(arena.layouts[room].pieces.size());
    std::iota(all.begin(), all.end(), 0u);
    std::erase_if(all, [&](std::size_t piece) { return is_hidden(arena.layouts[room], piece); });
    return all;
}

}  // namespace

PlainThings plain_things(const Arena& arena, qv_cube::Room room, float finest) {
    return carved(arena, room, all_pieces(arena, room), finest, Share::all);
}

PlainThings plain_body(const Arena& arena, qv_cube::Room room, std::size_t piece) {
    return carved(arena, room, std::span(&piece, 1), 0, Share::bodies);
}

bool plain_body_glows(const Arena& arena, qv_cube::Room room, std::size_t piece) {
    const auto& [prop, solid, material, cover] = arena.layouts[room].pieces[piece];
    const Stand stand = stand_of(arena, room, piece);
    const ThingLook* gleam = gleam_of(prop, material == qv_sim::arena::Material::Crystal);
    return (gleam && gleam->glow > 0) || std::ranges::any_of(plain_parts(prop, stand.form, is_low(stand.size)),
                                                             [](const PlainPart& part) { return part.glow > 0; });
}

float plain_crown_size(const Arena& arena, qv_cube::Room room, std::size_t piece) {
    const auto& [prop, solid, material, cover] = arena.layouts[room].pieces[piece];
    const Stand stand = stand_of(arena, room, piece);
    float half = 0;
    for (const PlainPart& part : plain_parts(prop, stand.form, is_low(stand.size)))
        half = std::max(half, crown_of(part, stand.size));
    return half;
}

Mesh plain_crown(const Arena& arena, qv_cube::Room room, std::size_t piece) {
    return carved(arena, room, std::span(&piece, 1), 0, Share::crowns).solid;
}

PlainThings plain_ornaments(const Arena& arena, qv_cube::Room room,
                            std::span<const qv_sim::arena::Decoration> ornaments) {
    const auto& layout = arena.layouts[room];
    PlainThings things;
    for (const auto& ornament : ornaments) {
        const Stand stand = stand_of(arena.frames[room], ornament);
        const Carving carving{.stand = stand,
                              .thing = ornament.prop,
                              .parts = plain_parts(ornament.prop, stand.form),
                              .tint = tint_of(ornament.prop, layout.biome),
                              .seed = ornament.seed,
                              .gleam = gleam_of(ornament.prop, false)};
        carve(things, arena.shape, carving, [](const PlainPart&) { return true; });
    }
    return finished(std::move(things));
}

}  // namespace qv_show::rooms
