#include "qv_show/rooms/plain_things.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "engine/asset/shapes.hpp"
#include "qv_base/hash.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/plain_parts.hpp"
#include "qv_show/rooms/stand.hpp"
#include "qv_show/share.hpp"
#include "qv_show/things.hpp"

namespace qv_show::rooms {

namespace {

using engine::asset::Mesh;
using kits::Form;
using qv_sim::arena::Arena;
using qv_sim::config::PropKind;

float chance(std::uint64_t seed, std::uint64_t number) { return share_of(seed + number * qv_base::splitmix_step); }

// Stone that every biome has is the stone of its ground.
Vec3 tint_of(PropKind thing, qv_sim::config::Biome biome) {
    const bool is_stone = thing <= PropKind::Pillar && thing != PropKind::Crate;
    return is_stone ? look_of(biome).ground_tone : Vec3{1, 1, 1};
}

// Some plants are only to look at and far thinner than they are high.
bool is_slender(PropKind thing) {
    return thing == PropKind::Palm || thing == PropKind::MushroomStem || thing == PropKind::Antenna;
}

// What shots bounce off is deep honey at its foot and clear gold at its tip.
Vec3 amber_at(float height) {
    constexpr Vec3 honey{0.16f, 0.03f, 0.003f}, gold{1.05f, 0.46f, 0.06f};
    const float up = std::clamp(height, 0.0f, 1.0f);
    return honey + (gold - honey) * (up * up);
}

// Carves one part after another, facet by facet, into the coordinates of the block.
class Sculptor {
  public:
    Sculptor(PlainThings& into, const qv_sim::geom::Shape& shape, const Stand& stand, PropKind thing, Vec3 tint,
             std::uint64_t seed, const ThingLook* gleam, float finest = 0)
        : into_(into),
          shape_(shape),
          stand_(stand),
          half_(stand.size * 0.5f),
          form_(stand.form),
          seed_(seed),
          finest_(finest),
          tint_(tint),
          gleam_(gleam) {
        // No two of a kind are quite alike.
        for (std::size_t i = 0; i < 3; ++i) tint_[i] *= 0.86f + 0.2f * chance(seed, 0) + 0.12f * chance(seed, i + 1);
        if (form_ == Form::deco) {
            form_ = is_slender(thing) ? Form::post : Form::ball;
            if (is_slender(thing)) half_ = {half_.x * 0.2f, half_.y, half_.z * 0.2f};
        }
        foot_ = stand.form == Form::ball ? -half_.y : 0;
    }

    void carve(const PlainPart& part) {
        const float thin = std::min(half_.x, half_.z);
        const Vec3 unit = part.crown ? Vec3{thin, thin, thin} : half_;
        size_ = {part.size.x * unit.x, part.size.y * unit.y, part.size.z * unit.z};
        middle_ = {part.at.x * unit.x, part.at.y * unit.y + foot_ + half_.y * (part.crown ? 2.0f : 1.0f),
                   part.at.z * unit.z};
        // Faces that lie at one height would flicker: what is put on lies over what is there.
        const float proud = 0.005f * static_cast<float>(number_);
        size_ += Vec3{proud, proud, proud};
        part_ = &part;
        ++number_;
        facet_ = 0;
        if (2 * std::max({size_.x, size_.y, size_.z}) < finest_) return;
        using Shape = PlainPart::Shape;
        const bool as_form = part.shape == Shape::form;
        if (part.shape == Shape::ball || (as_form && form_ == Form::ball)) return round();
        lies_ = as_form && form_ == Form::log;
        prism(part.shape == Shape::block || (as_form && form_ == Form::box) ? cut_rectangle() : circle());
    }

  private:
    using Outline = std::vector<Vec3>;  // at y = 0, from -1 to 1

    Outline cut_rectangle() const {
        if (finest_ > 0) return {{1, 0, 1}, {1, 0, -1}, {-1, 0, -1}, {-1, 0, 1}};
        const float cut = std::min(0.08f, 0.2f * std::min(size_.x, size_.z));
        const float x = 1 - cut / size_.x, z = 1 - cut / size_.z;
        return {{x, 0, 1}, {1, 0, z}, {1, 0, -z}, {x, 0, -1}, {-x, 0, -1}, {-1, 0, -z}, {-1, 0, z}, {-x, 0, 1}};
    }
    Outline circle() const {
        const float radius = std::max(lies_ ? size_.y : size_.x, size_.z);
        const int sides = finest_ > 0      ? (radius < 3 * finest_ ? 5 : 7)
                          : radius < 0.15f ? 5
                          : radius < 0.6f  ? 8
                          : radius < 1.5f  ? 10
                                           : 12;
        Outline out;
        for (int i = 0; i < sides; ++i) {
            const float angle = 2 * engine::pi * (static_cast<float>(i) + 0.5f) / static_cast<float>(sides);
            out.push_back({std::cos(angle), 0, std::sin(angle)});
        }
        return out;
    }

    float stray(std::uint64_t corner) const {
        return 1 - part_->rough * chance(seed_ + static_cast<std::uint64_t>(number_), corner);
    }

    // The outline, drawn up from the foot to an upper edge that is cut off.
    void prism(const Outline& outline) {
        const Vec3 size = lies_ ? Vec3{size_.y, size_.x, size_.z} : size_;
        const float edge = std::min(0.07f, 0.3f * std::min({size.x, size.y, size.z}));
        const float inset = 1 - edge / std::max(std::min(size.x, size.z), edge * 2);
        const auto ring = [&](float y, float width, std::uint64_t row) {
            Outline points;
            for (std::size_t i = 0; i < outline.size(); ++i) {
                const float out = width * stray(i + row * 64);
                const float drop = row == 0 ? 0 : size.y * (1 - stray(i + 1000)) * 0.6f;
                points.push_back(placed({outline[i].x * size.x * out, y - drop, outline[i].z * size.z * out}));
            }
            return points;
        };
        const bool has_edge = part_->top > 0.3f && finest_ == 0;
        std::vector<Outline> rings{ring(-size.y, 1, 0)};
        if (lies_ && finest_ == 0) rings = {ring(-size.y, inset, 0), ring(edge - size.y, 1, 0)};
        if (has_edge) rings.push_back(ring(size.y - edge, part_->top, 1));
        rings.push_back(ring(size.y, has_edge ? part_->top * inset : part_->top, 1));
        for (std::size_t i = 0; i + 1 < rings.size(); ++i)
            for (std::size_t j = 0; j < outline.size(); ++j) {
                const std::size_t next = (j + 1) % outline.size();
                facet({rings[i][j], rings[i][next], rings[i + 1][next], rings[i + 1][j]});
            }
        facet(rings.back());
        const bool is_seen_from_below = middle_.y - size_.y > foot_ + 0.1f;
        if (lies_ || is_seen_from_below) facet(rings.front());
    }

    void round() {
        const float radius = std::max(size_.x, size_.z);
        const Mesh sphere = engine::asset::sphere(1, finest_ > 0 ? radius > 5 * finest_ : radius > 1.4f ? 2 : 1);
        const auto corner = [&](std::uint32_t vertex) {
            const Vec3 at = sphere.positions[vertex];
            const auto key = [](float x) { return static_cast<std::uint64_t>(std::lround((x + 2) * 100)); };
            const float out = stray(key(at.x) * 1000000 + key(at.y) * 1000 + key(at.z));
            return placed({at.x * size_.x * out, at.y * size_.y * out, at.z * size_.z * out});
        };
        for (std::size_t i = 0; i + 2 < sphere.indices.size(); i += 3)
            facet({corner(sphere.indices[i]), corner(sphere.indices[i + 1]), corner(sphere.indices[i + 2])});
    }

    Vec3 placed(Vec3 at) const { return (lies_ ? Vec3{at.y, -at.x, at.z} : at) + middle_; }

    void facet(const Outline& corners) {
        Vec3 centre, normal;
        for (const Vec3 at : corners) centre += at * (1 / static_cast<float>(corners.size()));
        for (std::size_t i = 0; i < corners.size(); ++i)
            normal += cross(corners[i] - centre, corners[(i + 1) % corners.size()] - centre);
        if (dot(normal, normal) < 1e-10f) return;
        if (dot(normal, centre - middle_) < 0) normal = normal * -1;
        normal = engine::normalized(rotate(stand_.place.rotation, normal));

        const bool is_body = part_->shape == PlainPart::Shape::form;
        const bool mirrors = is_body && gleam_ && gleam_->glow > 0;
        const bool glows = mirrors || part_->glow > 0;
        const float spread = mirrors ? 0.8f : 0.14f;
        const float tone = 1 + part_->glow + (part_->glow > 0 ? 0 : spread * (chance(seed_, 77 * ++facet_) - 0.5f));
        const Vec3 base = linear(gleam_ && is_body ? gleam_->colour : part_->colour) * tone;
        const Vec3 colour{base.x * tint_.x, base.y * tint_.y, base.z * tint_.z};
        Mesh& mesh = glows ? into_.glowing : into_.solid;
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        for (const Vec3 corner : corners) {
            const Vec3 at = stand_.place.translation + rotate(stand_.place.rotation, corner);
            // A dark foot stands firmly where nothing casts shadows.
            const float lit = glows ? 1 : 0.6f + 0.4f * std::clamp(height_at(shape_, at) / 0.9f, 0.0f, 1.0f);
            const Vec3 shown = mirrors ? amber_at((corner.y - foot_) / (2 * half_.y)) * tone : colour * lit;
            brenic_api::add_vertex(mesh, at, normal, engine::with_w(shown, 1));
        }
        for (std::uint32_t i = 1; i + 1 < corners.size(); ++i)
            brenic_api::add_triangle(mesh, first, first + i, first + i + 1);
    }

    PlainThings& into_;
    const qv_sim::geom::Shape& shape_;
    const Stand& stand_;
    Vec3 half_;
    Form form_;
    std::uint64_t seed_;
    float finest_;  // metres
    Vec3 tint_;
    const ThingLook* gleam_;
    float foot_ = 0;
    // Of the part in hand.
    const PlainPart* part_ = nullptr;
    Vec3 size_, middle_;
    bool lies_ = false;
    int number_ = 0;
    std::uint64_t facet_ = 0;
};

PlainThings finished(PlainThings things) {
    for (Mesh* mesh : {&things.solid, &things.glowing})
        if (!mesh->positions.empty()) *mesh = brenic_api::finished(std::move(*mesh));
    return things;
}

bool is_low(Vec3 size) { return size.y < 2.2f; }

// Of the crown of a tree or a mushroom, in metres; 0: it has none that could hide anything.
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
        const Stand stand = stand_of(arena.frames[room], piece.solid);
        Sculptor sculptor{things,
                          arena.shape,
                          stand,
                          piece.prop,
                          tint_of(piece.prop, layout.biome),
                          seed_of(room, number),
                          gleam_of(piece.prop, piece.material == qv_sim::arena::Material::Crystal),
                          finest};
        for (const PlainPart& part : plain_parts(piece.prop, is_low(stand.size)))
            if (share == Share::all || (crown_of(part, stand.size) > 0) == (share == Share::crowns))
                sculptor.carve(part);
    }
    return finished(std::move(things));
}

std::vector<std::size_t> all_pieces(const Arena& arena, qv_cube::Room room) {
    std::vector<std::size_t> all(arena.layouts[room].pieces.size());
    std::iota(all.begin(), all.end(), 0u);
    return all;
}

}  // namespace

PlainThings plain_things(const Arena& arena, qv_cube::Room room, std::span<const std::size_t> pieces) {
    return carved(arena, room, pieces, 0, Share::all);
}

PlainThings plain_things(const Arena& arena, qv_cube::Room room, float finest) {
    return carved(arena, room, all_pieces(arena, room), finest, Share::all);
}

PlainThings plain_bodies(const Arena& arena, qv_cube::Room room) {
    return carved(arena, room, all_pieces(arena, room), 0, Share::bodies);
}

std::vector<PlainCrown> plain_crowns(const Arena& arena, qv_cube::Room room) {
    std::vector<PlainCrown> crowns;
    const auto& pieces = arena.layouts[room].pieces;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        const Vec3 size = stand_of(arena.frames[room], pieces[i].solid).size;
        float half = 0;
        for (const PlainPart& part : plain_parts(pieces[i].prop, is_low(size)))
            half = std::max(half, crown_of(part, size));
        if (half > 0) crowns.push_back({i, half});
    }
    return crowns;
}

Mesh plain_crown(const Arena& arena, qv_cube::Room room, std::size_t piece) {
    return carved(arena, room, std::span(&piece, 1), 0, Share::crowns).solid;
}

PlainThings plain_ornaments(const Arena& arena, qv_cube::Room room) {
    const auto& layout = arena.layouts[room];
    PlainThings things;
    for (const auto& ornament : layout.decorations) {
        const Stand stand = stand_of(arena.frames[room], ornament);
        Sculptor sculptor{things,
                          arena.shape,
                          stand,
                          ornament.prop,
                          tint_of(ornament.prop, layout.biome),
                          ornament.seed,
                          gleam_of(ornament.prop, false)};
        for (const PlainPart& part : plain_parts(ornament.prop)) sculptor.carve(part);
    }
    return finished(std::move(things));
}

}  // namespace qv_show::rooms
