#include "qv_show/effects/cube/genesis.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "brenic_api/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/effects/cube/cube_light.hpp"
#include "qv_show/effects/glows/paints.hpp"
#include "qv_show/effects/glows/shapes.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::scene::Drawn;
using engine::scene::Material;
using engine::scene::Visibility;

constexpr float far = 420;          // metres that the light comes from
constexpr float band_size = 1.35f;  // of the Cube
constexpr float faintest = 0.04f;   // fainter light isn't drawn
constexpr Vec3 cell_colour{0.22f, 0.62f, 0.95f}, plain_colour{1.4f, 3.2f, 4.4f};

Vec3 on(std::size_t axis, float distance) {
    Vec3 at;
    at[axis] = distance;
    return at;
}

struct Show {
    std::array<Handle<Mesh>, 5> meshes;
    Handle<Material> cells, plain, flare;
    std::vector<Entity> pieces;
};

// Brightest in its middle and gone at its edge, turned to the eye.
Mesh flare_disc() {
    constexpr std::uint32_t rings = 14, sides = 40;
    Mesh disc;
    for (std::uint32_t ring = 0; ring <= rings; ++ring) {
        const float out = static_cast<float>(ring) / rings, q = out * out;
        const float light = (0.25f * std::exp(-2.5f * q) + 0.75f * std::exp(-9 * q)) * (1 - q);
        for (std::uint32_t side = 0; side < sides; ++side) {
            const float angle = 2 * engine::pi * static_cast<float>(side) / sides;
            brenic_api::add_vertex(disc, {out * std::cos(angle), out * std::sin(angle), 0}, {0, 0, 1},
                                   engine::Vec4{light, light, light, 1});
            if (ring == 0) continue;
            const std::uint32_t next = ring * sides + (side + 1) % sides, own = ring * sides + side;
            disc.indices.insert(disc.indices.end(), {own - sides, own, next, own - sides, next, next - sides});
        }
    }
    return brenic_api::finished(std::move(disc));
}

float height_of(const Scene& scene) { return scene.sim.config->arena.wall_height; }

Show make_show(const View& view, const Scene& scene) {
    GenesisMeshes made = genesis_meshes(scene.frame.shape, height_of(scene));
    Show show;
    show.meshes = {Handle(std::move(made.beam)), Handle(std::move(made.trail)), Handle(std::move(made.band)),
                   Handle(std::move(made.plate)), Handle(flare_disc())};
    show.cells = Handle(light_of(cell_colour, make_texture(view, honeycomb)));
    show.cells.edit().uv_transform = honeycomb_uv();
    show.plain = Handle(light_of(plain_colour));
    Material flare = light_of(plain_colour);
    flare.through_walls = true;  // it outshines the Cube, which comes out of it
    show.flare = Handle(std::move(flare));
    return show;
}

void set_visibility(const View& view, Entity entity, Visibility wanted) {
    if (auto visibility = view.write<Visibility>(entity))
        visibility->set(wanted);
    else if (wanted != Visibility::inherited)
        view.put(entity, wanted);
}

}  // namespace

std::vector<GenesisPiece> genesis_pieces(const qv_sim::geom::Shape& shape, float height, float created) {
    using Kind = GenesisPiece::Kind;
    std::vector<GenesisPiece> pieces;
    const auto add = [&](Kind kind, std::size_t axis, float distance, Vec3 scale, float light) {
        if (light >= faintest) pieces.push_back({kind, {on(axis, distance), along(axis), scale}, light});
    };
    constexpr float peak = 0.555f;
    const float flash = smooth((created - 0.5f) / 0.055f) * (1 - smooth((created - peak) / 0.195f)) *
                        std::exp(-std::max(created - peak, 0.0f) / 0.03f);
    const float half = shape.flat_half + shape.edge_radius + height;
    // The beams dim during the flash, or it would fill the picture from edge to edge.
    const float around = 1 - 0.75f * flash;
    for (std::size_t axis = 0; axis < 3; ++axis) {
        const float since = (created - (0.06f + 0.12f * static_cast<float>(axis))) / 0.11f;
        if (since < 0) continue;
        const float sweep = 2 * std::min(since, 1.0f) - 1;
        const float front = far * (0.88f * sweep * sweep * sweep + 0.12f * sweep);
        add(Kind::beam, axis, 0, {1, 1, 1},
            1.1f * smooth((since - 0.5f) / 0.35f) * around * (1 - smooth((created - 0.58f) / 0.3f)));
        if (since < 1) add(Kind::trail, axis, front, {1, 1, 60}, 0.3f / (1 + front * front / (120 * 120)));
        add(Kind::band, axis, 0, Vec3{1, 1, half} * band_size, 0.55f * flash);
    }
    add(Kind::flare, 0, 0, Vec3{2.6f, 2.6f, 2.6f} * half, 1.6f * flash);
    for (std::size_t axis = 0; axis < 3; ++axis) {
        const float light = 2.2f * smooth((created - (0.4f + 0.025f * static_cast<float>(axis))) / 0.06f) *
                            (1 - smooth((created - 0.53f) / 0.04f));
        for (int border = 1; border < shape.size; ++border)
            add(Kind::plate, axis, cut(shape, border), {1, 1, 1}, light);
    }
    return pieces;
}

void show_genesis(const View& view, const Scene& scene) {
    auto found = view.write<Show>(scene.root);
    if (scene.created >= 1) {
        if (!found) return;
        for (const Entity piece : found->unmarked().pieces) view.despawn(piece);
        view.remove<Show>(scene.root);
        return set_visibility(view, scene.root, Visibility::inherited);
    }
    if (!found) return view.put(scene.root, make_show(view, scene));
    Show& show = found->unmarked();
    set_visibility(view, scene.root, scene.created < genesis_flash_start ? Visibility::hidden : Visibility::inherited);
    const auto pieces = genesis_pieces(scene.frame.shape, height_of(scene), scene.created);
    while (show.pieces.size() < pieces.size())
        show.pieces.push_back(view.spawn_child(scene.root, Transform{}, Visibility::hidden, CensusKind::mark,
                                               Drawn{.casts_shadow = false, .receives_shadow = false}));
    for (std::size_t i = 0; i < show.pieces.size(); ++i) {
        const Entity entity = show.pieces[i];
        set_visibility(view, entity, i < pieces.size() ? Visibility::visible : Visibility::hidden);
        if (i >= pieces.size()) continue;
        const GenesisPiece& piece = pieces[i];
        const bool flares = piece.kind == GenesisPiece::Kind::flare;
        Transform where = piece.place;
        if (flares) where.rotation = scene.eye.place.rotation;
        if (auto place = view.write<Transform>(entity)) place->set(where);
        auto drawn = view.write<Drawn>(entity);
        if (!drawn) continue;
        Drawn& look = drawn->edit();
        const bool cells = piece.kind != GenesisPiece::Kind::trail;
        look.mesh = show.meshes[static_cast<std::size_t>(piece.kind)];
        look.material = flares ? show.flare : cells ? show.cells : show.plain;
        look.colour = {piece.light, piece.light, piece.light, 1};
    }
}

}  // namespace qv_show::effects
