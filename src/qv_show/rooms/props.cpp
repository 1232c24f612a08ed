#include "qv_show/rooms/props.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <numeric>
#include <utility>

#include "brenic_api/mesh.hpp"
#include "engine/asset/shapes.hpp"
#include "qv_base/hash.hpp"
#include "qv_base/log.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/things.hpp"

namespace qv_show::rooms {

namespace {

using engine::Affine;
using engine::asset::Mesh;
using engine::scene::Material;
using kits::Form;
using qv_sim::arena::Arena;
using qv_sim::config::PropKind;
using qv_sim::geom::Solid;
using qv_sim::map::RoomFrame;

constexpr qv_base::Log log{"qv_show::kits"};

Handle<Material> material_of(float roughness, float metallic, bool leaves) {
    Material out;
    out.roughness = roughness;
    out.metallic = metallic;
    out.double_sided = leaves;
    if (leaves) out.cull = engine::gpu::Cull::none;
    return Handle(std::move(out));
}

Vec3 direction(const RoomFrame& frame, Vec3 in_room) { return to_block(frame, in_room) - to_block(frame, Vec3{}); }

// A solid as a model sees it: which form dresses it, how large it is along the model's axes, and where it stands.
struct Stand {
    Form form{};
    Vec3 size;
    Transform place;
};
Stand stand_of(const RoomFrame& frame, const Solid& solid) {
    using SolidForm = qv_sim::geom::Form;
    const bool lies = solid.form == SolidForm::Cylinder && solid.axis != 2;
    const std::size_t along = lies ? solid.axis : solid.half.x >= solid.half.y ? 0 : 1;
    const auto& [cos, sin, a, b] = solid.turn;
    Vec3 long_side = along == 0 ? Vec3{cos, sin, 0} : Vec3{-sin, cos, 0};
    const Vec3 x = direction(frame, long_side), y = direction(frame, {0, 0, 1});

    Stand stand{.form = Form::box};
    if (solid.form == SolidForm::Ball) stand.form = Form::ball;
    if (solid.form == SolidForm::Cylinder) stand.form = lies ? Form::log : Form::post;
    stand.size = Vec3{solid.half[along], solid.half.z, solid.half[1 - along]} * 2;
    Vec3 foot = solid.center;
    if (stand.form != Form::ball) foot.z -= solid.half.z;
    stand.place = {to_block(frame, foot), engine::rotation_of(Affine{x, y, cross(x, y), {}})};
    return stand;
}

std::uint64_t seed_of(qv_cube::Room room, std::size_t piece) {
    return qv_base::mix64(std::size_t{room} * 65536 + piece + qv_base::splitmix_step);
}

Transform inside(const Transform& outer, const Transform& inner) {
    return {outer.translation + rotate(outer.rotation, inner.translation), outer.rotation * inner.rotation,
            inner.scale};
}

// Crowns give way to the eye that comes near; small parts are not worth drawing far away.
std::optional<engine::render::VisibleRange> range_of(const kits::Part& part, Vec3 half_size, Vec3 scale, bool ornament,
                                                     PropReach reach) {
    engine::render::VisibleRange range;
    if (part.canopy) {
        const float largest = std::max({half_size.x * scale.x, half_size.y * scale.y, half_size.z * scale.z});
        range.in_start = 0.6f * largest + 0.4f;
        range.in_end = largest + 1.4f;
        range.from_bounds = true;
    } else if (ornament || part.role == kits::Role::overlay || part.role == kits::Role::detail) {
        if (reach.details <= 0) return std::nullopt;
        range.out_start = reach.details;
        range.out_end = reach.details + 6;
    }
    return range;
}

}  // namespace

Wardrobe::Wardrobe(engine::asset::Library& library, const Arena& arena)
    : materials_{material_of(0.85f, 0, false), material_of(0.95f, 0, true), material_of(0.45f, 0.55f, false)} {
    auto contract = kits::read_contract();
    if (!contract) {
        log.warning("kits: the contract cannot be read ({}); the primitives are drawn", contract.error());
        return;
    }
    contract_ = std::move(*contract);
    const auto want = [&](std::size_t biome) {
        if (biome < rails_.size() && !rails_[biome].kit)
            rails_[biome].kit =
                library.load<kits::Kit>(fmt::format("models/kits/{}.glb", look_of(static_cast<Biome>(biome)).file));
    };
    const auto want_home = [&](PropKind thing) {
        for (const kits::Kind& kind : contract_.kinds)
            if (kind.name == qv_base::name_of(thing)) want(kind.home);
    };
    for (const auto& layout : arena.layouts) {
        want(static_cast<std::size_t>(layout.biome));
        for (const auto& piece : layout.pieces) want_home(piece.prop);
        for (const auto& ornament : layout.decorations) want_home(ornament.prop);
    }
}

bool Wardrobe::ready() const {
    return std::ranges::none_of(rails_, [](const Rail& rail) {
        return rail.kit && rail.kit.asset().state == engine::asset::LoadState::loading;
    });
}

// What the file holds becomes meshes that all rooms share.
void Wardrobe::hang(Biome biome) {
    Rail& rail = rails_[static_cast<std::size_t>(biome)];
    if (std::exchange(rail.hung, true) || !rail.kit.get()) return;
    kits::Kit kit = std::move(rail.kit.edit());
    const std::string_view word = look_of(biome).file;
    if (kit.name != word)
        log.warning("kits: models/kits/{}.glb says it is the kit {}; used as the {} kit", word, kit.name, word);
    for (const std::string& warning : kit.warnings)
        log.warning("kits: models/kits/{}.glb: {}; left out", word, warning);

    Material glow;
    glow.base_colour = {0.4f, 0.4f, 0.4f, 1};
    glow.roughness = 0.6f;
    glow.emission = kit.glow.value_or(Vec3{}) * 0.35f;
    rail.glow = Handle(std::move(glow));
    std::size_t triangles = 0;
    for (kits::Model& model : kit.models) {
        Model& hung = rail.models[{model.kind, model.form, model.variant}];
        for (kits::Part& part : model.parts) {
            Part& out = hung.emplace_back();
            engine::asset::Bounds bounds;
            for (kits::Primitive& primitive : part.primitives) {
                triangles += primitive.mesh.indices.size() / 3;
                bounds.include(primitive.mesh.bounds.low);
                bounds.include(primitive.mesh.bounds.high);
                primitive.mesh.only_for_drawing = true;
                out.primitives.emplace_back(Handle(std::move(primitive.mesh)), primitive.surface);
            }
            out.half_size = bounds.half_size();
            part.primitives.clear();
            out.shape = std::move(part);
        }
    }
    log.info("kits: {} ready, {} models, {} triangles", word, rail.models.size(), triangles);
}

const Wardrobe::Model* Wardrobe::model(Biome biome, std::string_view kind, Form form, std::uint64_t seed, Biome& from) {
    const auto known = std::ranges::find_if(
        contract_.kinds, [&](const kits::Kind& each) { return each.name == kind && each.form == form; });
    if (known == contract_.kinds.end()) return nullptr;
    const Key key{std::string(kind), form, static_cast<std::uint32_t>(known->variants ? seed % known->variants : 0)};
    for (const std::size_t place : {static_cast<std::size_t>(biome), std::size_t{known->home}}) {
        if (place >= rails_.size()) continue;
        from = static_cast<Biome>(place);
        hang(from);
        if (const auto found = rails_[place].models.find(key); found != rails_[place].models.end())
            return &found->second;
    }
    return nullptr;
}

const Handle<Material>& Wardrobe::material(kits::Surface surface, Biome biome) const {
    return surface == kits::Surface::glow ? rails_[static_cast<std::size_t>(biome)].glow
                                          : materials_[static_cast<std::size_t>(surface)];
}

Wardrobe::Dressed Wardrobe::dress(const Arena& arena, qv_cube::Room room, PropReach reach) {
    const RoomFrame& frame = arena.frames[room];
    const auto& layout = arena.layouts[room];
    Dressed dressed;
    const auto add = [&](PropKind thing, const Stand& stand, std::uint64_t seed) {
        Biome from = layout.biome;
        const Model* found = model(layout.biome, qv_base::name_of(thing), stand.form, seed, from);
        if (!found) return false;
        for (const Part& part : *found) {
            const Transform placed = kits::placed(part.shape, stand.size);
            const auto range = range_of(part.shape, part.half_size, placed.scale, stand.form == Form::deco, reach);
            if (!range) continue;
            for (const auto& [mesh, surface] : part.primitives)
                dressed.parts.push_back(
                    {mesh, material(surface, from), inside(stand.place, placed), *range, part.shape.canopy});
        }
        return true;
    };
    for (std::size_t i = 0; i < layout.pieces.size(); ++i) {
        const auto& piece = layout.pieces[i];
        if (!add(piece.prop, stand_of(frame, piece.solid), seed_of(room, i))) dressed.bare.push_back(i);
    }
    for (const auto& ornament : layout.decorations) {
        const float size = std::max(ornament.size, 0.05f);
        const float yaw = engine::radians(static_cast<float>((ornament.seed >> 20) % 3600) / 10);
        const Vec3 x = direction(frame, {std::cos(yaw), std::sin(yaw), 0}), y = direction(frame, {0, 0, 1});
        add(ornament.prop,
            {Form::deco,
             {size, size, size},
             {to_block(frame, Vec3{ornament.at.x, ornament.at.y, 0}),
              engine::rotation_of(Affine{x, y, cross(x, y), {}})}},
            ornament.seed);
    }
    return dressed;
}

Mesh bare_things(const Arena& arena, qv_cube::Room room) {
    std::vector<std::size_t> all(arena.layouts[room].pieces.size());
    std::iota(all.begin(), all.end(), 0u);
    return bare_things(arena, room, all);
}

Mesh bare_things(const Arena& arena, qv_cube::Room room, std::span<const std::size_t> pieces) {
    const RoomFrame& frame = arena.frames[room];
    Mesh out;
    for (const std::size_t number : pieces) {
        const auto& piece = arena.layouts[room].pieces[number];
        const Stand stand = stand_of(frame, piece.solid);
        const Vec3 half = stand.size * 0.5f;
        Mesh shape = stand.form == Form::ball ? engine::asset::sphere(half.x, 3)
                     : stand.form == Form::box
                         ? engine::asset::box(half)
                         : engine::asset::cylinder(half.z, stand.form == Form::log ? half.x : half.y, 16);
        const Vec3 colour = linear(look_of(piece.prop).colour) * (1 + look_of(piece.prop).glow);
        for (std::size_t i = 0; i < shape.positions.size(); ++i) {
            Vec3 &at = shape.positions[i], &normal = shape.normals[i];
            if (stand.form == Form::log) {  // cylinders are made standing
                at = {at.y, -at.x, at.z};
                normal = {normal.y, -normal.x, normal.z};
            }
            if (stand.form != Form::ball) at.y += half.y;
            // Light from above and a dark foot make the shapes readable where nothing casts shadows.
            const float shade = 0.72f + 0.28f * std::clamp(at.y / 1.2f, 0.0f, 1.0f);
            shape.colours.push_back(engine::with_w(colour * shade, 1));
            at = stand.place.translation + rotate(stand.place.rotation, at);
            normal = rotate(stand.place.rotation, normal);
        }
        shape.uv0.clear();
        shape.uv1.clear();
        shape.tangents.clear();
        brenic_api::join(out, std::move(shape));
    }
    return out.positions.empty() ? out : brenic_api::finished(std::move(out));
}

}  // namespace qv_show::rooms
