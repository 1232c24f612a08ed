#include "qv_show/rooms/things/wardrobe.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <utility>

#include "brenic/living.hpp"
#include "brenic_api/mesh.hpp"
#include "qv_base/log.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/kits/facets.hpp"
#include "qv_show/rooms/things/crystal.hpp"
#include "qv_show/rooms/things/gleam.hpp"
#include "qv_show/rooms/things/stand.hpp"
#include "qv_show/share.hpp"
#include "qv_sim/config/props.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec4;
using engine::asset::Mesh;
using engine::scene::Material;
using kits::Form;
using qv_sim::arena::Arena;
using qv_sim::config::PropKind;
using qv_sim::map::RoomFrame;

constexpr qv_base::Log log{"qv_show::kits"}, decision{"decision"};

struct Wear {
    float stains = 0, skin = 0;
};
Handle<Material> material_of(float roughness, float metallic, bool leaves, Wear wear = {}) {
    Material out;
    if (wear.stains > 0) {
        out.stages.fragment = "worn";
        out.custom[0] = {wear.stains, wear.skin, 0, 0};
    }
    // Metal reflects only lamps, not its surroundings, so it would be too dark.
    const float bright = 1 + 1.4f * metallic;
    out.base_colour = {bright, bright, bright, 1};
    out.roughness = roughness;
    out.metallic = metallic;
    if (leaves) {
        out.cull = engine::gpu::Cull::none;  // both sides are lit from above
        out.reflectance = 0;                 // or the lamp's reflection shows from below
    }
    return Handle(std::move(out));
}

Material material_of(const ThingLook& look) {
    return brenic::make_material({.colour = {engine::with_w(look.colour, 1)},
                                  .roughness = look.roughness,
                                  .metallic = look.metallic,
                                  .glow = look.glow});
}

Transform inside(const Transform& outer, const Transform& inner) {
    return {outer.translation + rotate(outer.rotation, inner.translation), outer.rotation * inner.rotation,
            inner.scale};
}

// Where a thing stands, turned at random as its form allows, so that things with the same model show different sides.
Transform turned(const Stand& stand, std::uint64_t seed) {
    const float sides = stand.form == Form::ball ? 16 : stand.form == Form::post ? 4 : 2;
    const float turn = std::floor(sides * random_share(~seed)) / sides;
    return {stand.place.translation, stand.place.rotation * engine::about_axis({0, 1, 0}, 2 * engine::pi * turn)};
}

// Small parts are not worth drawing far away.
std::optional<engine::render::VisibleRange> range_of(const kits::Part& part, bool gives_way, Vec3 half_size, Vec3 scale,
                                                     bool ornament, PropReach reach) {
    engine::render::VisibleRange range{.hazy = true};
    const float largest = std::max({half_size.x * scale.x, half_size.y * scale.y, half_size.z * scale.z});
    if (part.canopy) {
        range = range_of_crown(largest);
    } else if (ornament || part.role == kits::Role::overlay || part.role == kits::Role::detail) {
        if (reach.details <= 0) return std::nullopt;
        range.out_start = reach.details;
        range.out_end = reach.details + 6;
    }
    if (gives_way) {
        // Hidden only from inside: from beside a bowl, all of it is visible.
        range.in_start = 0.9f * largest;
        range.in_end = largest + (part.role == kits::Role::crown ? 0.35f : 0.6f);
        range.from_bounds = true;
    }
    return range;
}

// The camera looks over a low thing at the player's fighter, so the box grows to include what rises from the thing and
// would cover him. Sideways a third is enough: only the inner three quarters of a box count.
engine::Affine grown(engine::Affine box, float top) {
    const float over = std::max(top - (box.translation.y + box.y.y), 0.0f);
    box.x.x += std::min(over, box.x.x / 3);
    box.y.y += over;
    box.z.z += std::min(over, box.z.z / 3);
    box.translation.y += over;
    return box;
}

// Crystals that reflect shots glow. Without the crystal shader, much glow would drown their facets.
Material crystal(bool living, bool mirrors_shots) {
    if (!living) {
        ThingLook look = *gleam_of(PropKind::Crystal, mirrors_shots);
        look.glow = 0;
        Material out = material_of(look);
        out.emission = engine::xyz(out.base_colour) * (mirrors_shots ? 0.06f : 0.0f);
        return out;
    }
    const float glow = mirrors_shots ? 1.5f : 0.3f;
    return brenic::as_crystal(
        brenic::make_material({.colour = {{1, 0.82f, 0.3f, 1}}, .roughness = 0.08f, .glow = glow}));
}

// Imitates the crystal shader in vertex colours: each facet has a shade of its own, dark at the foot and clear above.
Mesh painted(const Mesh& facets) {
    Mesh out;
    for (std::size_t i = 0; i + 2 < facets.positions.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return engine::with_w(facets.positions[i + k], facets.uv0[i + k].x); };
        for (const auto& [piece, shade] :
             split_facet({corner(0), corner(1), corner(2)}, 0.45f + 0.9f * facets.uv0[i].y)) {
            const auto first = static_cast<std::uint32_t>(out.positions.size());
            for (const Vec4& at : piece) {
                const Vec3 foot{0.2f, 0.085f, 0.04f}, tip{1.1f, 1.05f, 1};
                brenic_api::add_vertex(out, engine::xyz(at), facets.normals[i],
                                       engine::with_w((foot + (tip - foot) * clearness(at.w)) * shade, 1));
            }
            for (std::uint32_t k = 1; k + 1 < piece.size(); ++k)
                brenic_api::add_triangle(out, first, first + k, first + k + 1);
        }
    }
    return out;
}

Material glow_of(Biome biome, Vec3 light, bool living) {
    if (biome == Biome::CrystalCanyon) return crystal(living, true);
    Material glow;
    glow.base_colour = {0.4f, 0.4f, 0.4f, 1};
    glow.roughness = 0.6f;
    glow.emission = light * 0.35f;
    return living && biome == Biome::Mycelium ? brenic::as_mushroom(std::move(glow)) : glow;
}

}  // namespace

Wardrobe::Wardrobe(engine::asset::Library& library, const Arena& arena, bool living)
    : living_(living),
      materials_{material_of(0.85f, 0, false, living ? Wear{0.8f, 0.35f} : Wear{}), material_of(0.95f, 0, true),
                 material_of(0.45f, 0.55f, false, living ? Wear{0.5f, 0} : Wear{})},
      amber_(crystal(living, true)),
      dull_(crystal(living, false)) {
    auto contract = kits::read_contract();
    if (!contract) {
        log.warning("kits: the contract cannot be read ({}); the primitives are drawn", contract.error());
        return;
    }
    contract_ = std::move(*contract);
    const auto want = [&](std::size_t biome) {
        if (biome < kits_.size() && !kits_[biome].kit)
            kits_[biome].kit =
                library.load<kits::Kit>(fmt::format("models/kits/{}.glb", look_of(static_cast<Biome>(biome)).file));
    };
    const auto want_home = [&](PropKind thing) {
        for (const kits::Kind& kind : contract_.kinds)
            if (kind.name == qv_base::name_of(thing)) want(kind.home);
    };
    for (const auto& layout : arena.layouts) {
        want(static_cast<std::size_t>(layout.biome));
        for (const auto& piece : layout.pieces) {
            want_home(piece.prop);
            const bool is_crystal = piece.prop == PropKind::Crystal || piece.prop == PropKind::CrystalCluster;
            if (living && !is_crystal && piece.material == qv_sim::arena::Material::Crystal)
                mirrors_.insert(qv_base::name_of(piece.prop));
        }
        for (const auto& ornament : layout.decorations) want_home(ornament.prop);
    }
}

bool Wardrobe::ready() const {
    return std::ranges::none_of(kits_, [](const BiomeKit& biome_kit) {
        return biome_kit.kit && biome_kit.kit.asset().state == engine::asset::LoadState::loading;
    });
}

// Turns the models of a biome's kit into meshes that all rooms share.
void Wardrobe::build_models(Biome biome) {
    BiomeKit& biome_kit = kits_[static_cast<std::size_t>(biome)];
    if (std::exchange(biome_kit.built, true) || !biome_kit.kit) return;
    if (!biome_kit.kit.get()) {
        log.warning("kits: {} cannot be read: {}; its things are drawn as primitives", biome_kit.kit.asset().path,
                    biome_kit.kit.asset().error);
        return;
    }
    kits::Kit kit = std::move(biome_kit.kit.edit());
    const std::string_view word = look_of(biome).file;
    if (kit.name != word)
        log.warning("kits: models/kits/{}.glb says it is the kit {}; used as the {} kit", word, kit.name, word);
    for (const std::string& warning : kit.warnings)
        log.warning("kits: models/kits/{}.glb: {}; left out", word, warning);

    biome_kit.glow = Handle(glow_of(biome, kit.glow.value_or(Vec3{}), living_));
    const bool has_facets = biome == Biome::CrystalCanyon;
    std::size_t triangles = 0;
    for (kits::Model& model : kit.models) {
        Model& built = biome_kit.models[{model.kind, model.form, model.variant}];
        const auto kind = kind_of(model.kind, model.form);
        for (kits::Part& part : model.parts) {
            Part& out = built.emplace_back();
            for (kits::Primitive& primitive : part.primitives) {
                triangles += primitive.mesh.indices.size() / 3;
                out.triangles += primitive.mesh.indices.size() / 3;
                if (has_facets && primitive.surface == kits::Surface::glow) {
                    Mesh facets = kits::crystal_facets(primitive.mesh.positions, primitive.mesh.indices);
                    primitive.mesh = brenic_api::finished(living_ ? std::move(facets) : painted(facets));
                }
                out.bounds.include(primitive.mesh.bounds.low);
                out.bounds.include(primitive.mesh.bounds.high);
                Handle<engine::asset::Mesh> faceted;
                if (part.role == kits::Role::body && mirrors_.contains(model.kind))
                    faceted = Handle(
                        brenic_api::finished(kits::crystal_facets(primitive.mesh.positions, primitive.mesh.indices)));
                primitive.mesh.only_for_drawing = true;
                out.primitives.push_back({Handle(std::move(primitive.mesh)), std::move(faceted), primitive.surface});
            }
            out.gives_way =
                kind != contract_.kinds.end() && std::ranges::find(kind->gives_way, part.role) != kind->gives_way.end();
            part.primitives.clear();
            out.shape = std::move(part);
        }
    }
    log.info("kits: {} ready, {} models, {} triangles", word, biome_kit.models.size(), triangles);
    decision.info("kits {}=ready models={} triangles={}", word, biome_kit.models.size(), triangles);
}

std::vector<kits::Kind>::const_iterator Wardrobe::kind_of(std::string_view name, Form form) const {
    return std::ranges::find_if(contract_.kinds,
                                [&](const kits::Kind& each) { return each.name == name && each.form == form; });
}

void Wardrobe::warn_once(std::string line) {
    const auto [told, is_new] = warned_.insert(std::move(line));
    if (is_new) log.warning("kits: {}", *told);
}

const Wardrobe::Model* Wardrobe::model(Biome biome, std::string_view kind, Form form, std::uint64_t seed, Biome& from) {
    if (contract_.kinds.empty()) return nullptr;
    const auto known = kind_of(kind, form);
    const std::string_view word = kits::name_of(form);
    if (known == contract_.kinds.end()) {
        warn_once(fmt::format("the contract has no model {}.{}; the primitive is drawn", kind, word));
        return nullptr;
    }
    const Key key{std::string(kind), form, static_cast<std::uint32_t>(known->variants ? seed % known->variants : 0)};
    for (const std::size_t place : {static_cast<std::size_t>(biome), std::size_t{known->home}}) {
        if (place >= kits_.size()) continue;
        from = static_cast<Biome>(place);
        build_models(from);
        const auto found = kits_[place].models.find(key);
        if (found == kits_[place].models.end()) continue;
        if (from != biome)
            warn_once(fmt::format("no {}.{}.{} in the {} kit; the {} kit draws it", kind, word, key.variant,
                                  look_of(biome).file, look_of(from).file));
        return &found->second;
    }
    warn_once(fmt::format("no {}.{}.{} in the {} kit or at home; the primitive is drawn", kind, word, key.variant,
                          look_of(biome).file));
    return nullptr;
}

const Handle<Material>& Wardrobe::material(kits::Surface surface, Biome biome) const {
    return surface == kits::Surface::glow ? kits_[static_cast<std::size_t>(biome)].glow
                                          : materials_[static_cast<std::size_t>(surface)];
}

void Wardrobe::set_seconds(float seconds) {
    const Handle<Material>& mushrooms = kits_[static_cast<std::size_t>(Biome::Mycelium)].glow;
    if (living_ && mushrooms) brenic::set_seconds(mushrooms.edit(), seconds);
}

Wardrobe::Dressed Wardrobe::dress(const Arena& arena, qv_cube::Room room, PropReach reach) {
    const RoomFrame& frame = arena.frames[room];
    const auto& layout = arena.layouts[room];
    Dressed dressed;
    const auto add = [&](PropKind thing, const Stand& stand, std::uint64_t seed, bool mirrors_shots) {
        Biome from = layout.biome;
        const Model* found = model(layout.biome, qv_base::name_of(thing), stand.form, seed, from);
        if (!found) return false;
        const Handle<Material>* gleam = gleam_of(thing, mirrors_shots) == nullptr ? nullptr
                                        : mirrors_shots                           ? &amber_
                                                                                  : &dull_;
        // A fighter who can see over a thing must not be hidden by its crown, which stops no shots.
        const bool is_low = stand.form != Form::deco && stand.size.y <= 2.2f;
        const Transform place = has_front(thing) ? stand.place : turned(stand, seed);
        for (const Part& part : *found) {
            if (part.shape.canopy && is_low) continue;
            // Things that reflect shots have no overlays.
            const bool is_covered = mirrors_shots && from != Biome::CrystalCanyon;
            if (is_covered && part.shape.role == kits::Role::overlay) continue;
            const Transform placed = kits::placed(part.shape, stand.size);
            const auto range = range_of(part.shape, part.gives_way, part.bounds.half_size(), placed.scale,
                                        stand.form == Form::deco, reach);
            if (!range) continue;
            const float top = placed.translation.y + part.bounds.high.y * placed.scale.y;
            const engine::Affine around = is_low ? grown(box_of(stand), top) : box_of(stand);
            dressed.triangles += part.triangles;
            for (const Part::Primitive& primitive : part.primitives) {
                // The glowing parts of a crystal's own model gleam already.
                const bool is_own =
                    !gleam || part.shape.role != kits::Role::body ||
                    (mirrors_shots && from == Biome::CrystalCanyon && primitive.surface == kits::Surface::glow);
                dressed.parts.push_back(
                    {!is_own && mirrors_shots && primitive.faceted ? primitive.faceted : primitive.mesh,
                     is_own ? material(primitive.surface, from) : *gleam, inside(place, placed), *range,
                     engine::inverse(placed.affine()) * around, part.shape.canopy,
                     thing != PropKind::PointCloud});  // specks of light cast no shadow
            }
        }
        ++dressed.things;
        return true;
    };
    for (std::size_t i = 0; i < layout.pieces.size(); ++i) {
        if (is_hidden(layout, i)) continue;
        const auto& piece = layout.pieces[i];
        const bool mirrors_shots = piece.material == qv_sim::arena::Material::Crystal;
        if (!add(piece.prop, stand_of(arena, room, i), seed_of(room, i), mirrors_shots)) dressed.bare.push_back(i);
    }
    for (const auto& ornament : ornaments(arena, room)) {
        if (!add(ornament.prop, stand_of(frame, ornament), ornament.seed, false))
            dressed.bare_ornaments.push_back(ornament);
    }
    return dressed;
}

}  // namespace qv_show::rooms
