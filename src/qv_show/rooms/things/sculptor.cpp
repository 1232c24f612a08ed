#include "qv_show/rooms/things/sculptor.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "engine/asset/shapes.hpp"
#include "qv_base/hash.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/things/crystal.hpp"
#include "qv_show/rooms/things/rock.hpp"
#include "qv_show/share.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec4;
using engine::asset::Mesh;
using kits::Form;
using qv_sim::config::PropKind;

float chance(std::uint64_t seed, std::uint64_t number) { return random_share(seed + number * qv_base::splitmix_step); }

// Some ornaments are far thinner than they are high.
bool is_slender(PropKind thing) {
    return thing == PropKind::Palm || thing == PropKind::MushroomStem || thing == PropKind::Antenna;
}

// Things that reflect shots are dark honey at the foot and clear gold at the tip.
Vec3 amber_at(float height) {
    constexpr Vec3 honey{0.3f, 0.045f, 0.004f}, gold{1.4f, 0.5f, 0.06f};
    return honey + (gold - honey) * clearness(height);
}

// A flame is brightest at its heart.
Vec3 flame_at(float height, Vec3 tip, float tone) {
    constexpr Vec3 heart{1.3f, 0.8f, 0.2f};
    return heart * tone + (tip - heart * tone) * std::clamp(2 * height - 0.25f, 0.0f, 1.0f);
}

// Heat is dark red at the foot and brightest at the top.
Vec3 heat_at(float height, Vec3 top) {
    constexpr Vec3 rim{0.16f, 0.012f, 0};
    return rim + (top - rim) * (height * height);
}

class Sculptor {
  public:
    Sculptor(PlainThings& into, const qv_sim::geom::Shape& shape, const Carving& carving)
        : into_(into),
          shape_(shape),
          stand_(carving.stand),
          parts_(carving.parts),
          half_(carving.stand.size * 0.5f),
          form_(carving.stand.form),
          seed_(carving.seed),
          finest_(carving.finest),
          tint_(carving.tint),
          gleam_(carving.gleam),
          is_crystal_(gleam_of(carving.thing, false) != nullptr) {
        // No two of a kind are quite alike.
        for (std::size_t i = 0; i < 3; ++i) tint_[i] *= 0.86f + 0.2f * chance(seed_, 0) + 0.12f * chance(seed_, i + 1);
        if (form_ == Form::deco) {
            form_ = is_slender(carving.thing)                ? Form::post
                    : carving.thing == PropKind::RodFragment ? Form::log
                                                             : Form::ball;
            if (form_ == Form::log) half_ = {half_.x, half_.y * 0.35f, half_.z * 0.35f};
            if (is_slender(carving.thing)) half_ = {half_.x * 0.2f, half_.y, half_.z * 0.2f};
        }
        foot_ = stand_.form == Form::ball ? -half_.y : 0;
    }

    void carve(const PlainPart& part) {
        std::tie(middle_, size_) = place_of(part);
        // Coplanar faces would flicker, so each part is a little larger than the one before.
        const float proud = 0.005f * static_cast<float>(number_);
        size_ += Vec3{proud, proud, proud};
        part_ = &part;
        ++number_;
        facet_ = 0;
        if (2 * std::max({size_.x, size_.y, size_.z}) < finest_) return;
        using Shape = PlainPart::Shape;
        const bool as_form = part.shape == Shape::form || part.shape == Shape::heat;
        lies_ = as_form && form_ == Form::log;
        if (part.shape == Shape::hewn) return hewn();
        if (part.shape == Shape::crystal) return crystals();
        if (part.shape == Shape::flame) return flame();
        if (part.shape == Shape::star) return star();
        if (part.shape == Shape::disc || part.shape == Shape::rotor || part.shape == Shape::wheels) return disc();
        if (part.shape == Shape::fronds) return leaves(0.2f, 1, -1);
        if (part.shape == Shape::tuft) return leaves(-1, 0.1f, 1);
        if (part.shape == Shape::foliage) return foliage();
        if (part.shape == Shape::blossoms) return blossoms();
        if (part.shape == Shape::ball || (as_form && form_ == Form::ball)) return round();
        if (part.shape == Shape::belt) return prism(eight_sided(0.72f, 0.72f));
        prism(part.shape == Shape::block || (as_form && form_ == Form::box) ? rectangle() : circle());
    }

  private:
    using Outline = std::vector<Vec3>;  // at y = 0, from -1 to 1

    // Its middle and half size.
    std::pair<Vec3, Vec3> place_of(const PlainPart& part) const {
        const float thin = std::min(half_.x, half_.z);
        const Vec3 unit = part.crown ? Vec3{thin, thin, thin} : half_;
        return {
            {part.at.x * unit.x, part.at.y * unit.y + foot_ + half_.y * (part.crown ? 2.0f : 1.0f), part.at.z * unit.z},
            {part.size.x * unit.x, part.size.y * unit.y, part.size.z * unit.z}};
    }

    // Whether a facet is hidden inside another ball. Parts that fade out separately hide nothing.
    bool is_covered(const Outline& corners) const {
        constexpr float smallest = 0.5f, flattened = 0.9f;  // facets lie inside the ball that they approximate
        return finest_ == 0 && std::ranges::any_of(parts_, [&](const PlainPart& other) {
                   if (&other == part_ || other.shape != PlainPart::Shape::ball || other.crown != part_->crown)
                       return false;
                   const auto [middle, size] = place_of(other);
                   if (size.x < smallest) return false;
                   const float deepest = flattened * (1 - other.rough);
                   return std::ranges::all_of(corners, [&](Vec3 at) {
                       const Vec3 way = at - middle;
                       return length(Vec3{way.x / size.x, way.y / size.y, way.z / size.z}) < deepest;
                   });
               });
    }

    // Small parts have sharp edges: nobody would see a bevel.
    bool has_sharp_edges() const { return finest_ > 0 || std::min({size_.x, size_.y, size_.z}) < 0.12f; }

    Outline rectangle() const {
        const float thin = std::min(size_.x, size_.z);
        if (finest_ > 0 || thin < 0.2f) return {{1, 0, 1}, {1, 0, -1}, {-1, 0, -1}, {-1, 0, 1}};
        const float cut = std::min(0.08f, 0.2f * thin);
        return eight_sided(1 - cut / size_.x, 1 - cut / size_.z);
    }
    static Outline eight_sided(float x, float z) {
        return {{x, 0, 1}, {1, 0, z}, {1, 0, -z}, {x, 0, -1}, {-x, 0, -1}, {-1, 0, -z}, {-1, 0, z}, {-x, 0, 1}};
    }
    Outline circle() const {
        // A ring around a thing has as many sides as the thing, or the thing's corners would pierce it.
        const float own = std::max(lies_ ? half_.y : half_.x, half_.z),
                    wide = std::max(lies_ ? size_.y : size_.x, size_.z);
        const float radius = std::abs(wide / own - 1) < 0.2f ? own : wide;
        const int wanted = finest_ > 0 ? std::min<int>(part_->sides, 10) : part_->sides;
        const int sides = wanted > 0       ? wanted
                          : finest_ > 0    ? (radius < 3 * finest_ ? 5 : 7)
                          : radius < 0.15f ? 5
                          : radius < 0.6f  ? 8
                          : radius < 1.5f  ? 10
                                           : 12;
        Outline out;
        for (int i = 0; i < sides; ++i)
            out.push_back(around((static_cast<float>(i) + 0.5f) / static_cast<float>(sides)));
        return out;
    }
    static Vec3 around(float share) { return {std::cos(2 * engine::pi * share), 0, std::sin(2 * engine::pi * share)}; }

    float chance_of(std::uint64_t number) const { return chance(seed_ + static_cast<std::uint64_t>(number_), number); }
    float stray(std::uint64_t corner) const { return 1 - part_->rough * chance_of(corner); }

    // The outline, extruded from the foot to a bevelled upper edge.
    void prism(const Outline& outline) {
        const Vec3 size = lies_ ? Vec3{size_.y, size_.x, size_.z} : size_;
        const float edge = std::min(0.07f, 0.3f * std::min({size.x, size.y, size.z}));
        const float inset = 1 - edge / std::max(std::min(size.x, size.z), edge * 2);
        // Its sides and its top stay flat, however rough it is.
        const float lean = 0.6f * part_->rough * size.y, way = chance_of(1000);
        const auto ring = [&](float y, float width, bool upper) {
            Outline points;
            for (std::size_t i = 0; i < outline.size(); ++i) {
                const float out = width * stray(outline.size() == 8 ? i / 2 : i);
                const float drop = upper ? lean * (0.5f + 0.5f * dot(outline[i], around(way))) : 0;
                points.push_back(placed({outline[i].x * size.x * out, y - drop, outline[i].z * size.z * out}));
            }
            return points;
        };
        const bool has_edge = part_->top > 0.3f && !has_sharp_edges();
        std::vector<Outline> rings{ring(-size.y, 1, false)};
        if (lies_ && has_edge) rings = {ring(-size.y, inset, false), ring(edge - size.y, 1, false)};
        if (has_edge) rings.push_back(ring(size.y - edge, part_->top, true));
        rings.push_back(ring(size.y, has_edge ? part_->top * inset : part_->top, true));
        for (std::size_t i = 0; i + 1 < rings.size(); ++i) join(rings[i], rings[i + 1]);
        // Only the upper edge of a ring around a body is visible, and it must not show as a dark line.
        facet(rings.back(), !lies_ && middle_.y + size_.y < foot_ + 2 * half_.y - 0.02f);
        const bool is_seen_from_below = middle_.y - size_.y > foot_ + 0.1f;
        if (lies_ || is_seen_from_below) facet(rings.front());
    }
    void join(const Outline& lower, const Outline& upper) {
        for (std::size_t i = 0; i < lower.size(); ++i) {
            const std::size_t next = (i + 1) % lower.size();
            facet({lower[i], lower[next], upper[next], upper[i]});
        }
    }

    void hewn() {
        const std::uint64_t seed = seed_ + static_cast<std::uint64_t>(number_);
        const int cuts = finest_ > 0 ? 9 : std::max(size_.x, size_.z) < 0.6f ? 12 : 20;
        for (Outline face : form_ == Form::box ? hewn_box(seed, finest_ > 0) : hewn_ball(seed, cuts)) {
            for (Vec3& corner : face) corner = sized(corner);
            facet(face);
        }
    }

    void crystals() {
        const bool is_body = number_ == 1;
        if (!is_body) size_.x = size_.z = std::max(std::min(size_.x, size_.z), 0.2f * size_.y);
        const bool fills_box = is_body && form_ == Form::box;
        const int count = fills_box && finest_ == 0 ? std::clamp(static_cast<int>(1.5f * size_.x / size_.z), 1, 5) : 1;
        size_.x /= static_cast<float>(count);
        middle_.x -= size_.x * static_cast<float>(count + 1);
        for (int i = 0; i < count; ++i) {
            middle_.x += 2 * size_.x;
            crystal(fills_box ? eight_sided(0.6f, 0.6f) : circle(), static_cast<std::uint64_t>(i));
        }
    }
    // A prism with a slanted tip.
    void crystal(const Outline& outline, std::uint64_t number) {
        const Vec3 way = around(chance_of(80 + number));
        const float thin = std::min(size_.x, size_.z) / size_.y, aslant = 0.2f * thin, blunt = part_->top;
        const Vec3 lean = number_ == 1 ? Vec3{} : Vec3{part_->at.x, 0, part_->at.z} * (0.25f * size_.y);
        const float high = 1 - 0.1f * chance_of(90 + number) * static_cast<float>(number % 2);
        const auto ring = [&](float y, float width, float slant) {
            Outline points;
            for (const Vec3& at : outline)
                points.push_back(sized({at.x * width, y + slant * (dot(at, way) - 1), at.z * width}) + lean * (1 + y));
            return points;
        };
        const Outline foot = ring(-1, 0.94f, 0), tip = ring(high, blunt, aslant),
                      shoulder = ring(high - 2.2f * (1 - blunt) * (1 - blunt) * thin, 1, aslant);
        join(foot, shoulder);
        join(shoulder, tip);
        facet(tip);
    }

    // Leaves all around. Each runs from `root` over its widest point at `shoulder` to `tip`: heights from -1 to 1.
    void leaves(float root, float shoulder, float tip) {
        const std::uint64_t count = finest_ > 0 ? 5 : part_->sides;
        const float turn = chance_of(50);
        for (std::uint64_t i = 0; i < count; ++i) {
            const Vec3 out =
                around(turn + (static_cast<float>(i) + 0.4f * chance_of(60 + i)) / static_cast<float>(count));
            const Vec3 aside = Vec3{-out.z, 0, out.x} * part_->top, fold{0, -0.3f, 0};
            const Vec3 ridge = out * (0.5f * stray(i)) + Vec3{0, shoulder, 0};
            const Vec3 from = sized({0, root, 0}), middle = sized(ridge), to = sized(out * stray(i) + Vec3{0, tip, 0});
            const Vec3 left = sized(ridge - aside + fold), right = sized(ridge + aside + fold);
            if (finest_ > 0) {
                sheet({from, left, to, right});
                continue;
            }
            for (const Vec3 edge : {left, right}) {
                sheet({from, edge, middle});
                sheet({middle, edge, to});
            }
        }
    }

    // Leaves that cover a box without gaps, even from close up. Each is dark at its root, below the others.
    void foliage() {
        if (finest_ > 0) return prism(rectangle());
        using Place = std::array<int, 3>;            // in halves of a leaf
        constexpr float leaf = 0.55f, deep = 0.14f;  // metres
        const auto count = [](float half) { return 2 * std::max(static_cast<int>(std::round(2 * half / leaf)), 1); };
        const Place last{count(size_.x), count(size_.y), count(size_.z)};
        const auto corner = [&](const Place& place) {
            Vec3 at;
            for (std::size_t i = 0; i < 3; ++i) {
                const float stray =
                    chance_of(static_cast<std::uint64_t>(place[0] * 10000 + place[1] * 100 + place[2]) * 3 + i);
                at[i] = size_[i] * (2 * static_cast<float>(place[i]) / static_cast<float>(last[i]) - 1);
                if (place[i] == last[i])
                    at[i] -= deep * stray;
                else if (place[i] > 0)
                    at[i] += 0.5f * leaf * (stray - 0.5f);
                else if (i != 1)
                    at[i] += deep * stray;
            }
            return placed(at);
        };
        for (const auto& [out, side] : {std::pair{0u, 0}, {0u, last[0]}, {2u, 0}, {2u, last[2]}, {1u, last[1]}}) {
            const std::size_t up = out == 1 ? 2 : 1, across = 3 - out - up;
            Vec3 outwards;
            outwards[out] = side > 0 ? 1.0f : -1.0f;
            for (int row = 0; row <= last[up]; ++row)
                for (int column = 1 - row % 2; column <= last[across]; column += 2) {
                    const auto beside = [&](int higher, int aside) {
                        Place place;
                        place[out] = side;
                        place[up] = std::clamp(row + higher, 0, last[up]);
                        place[across] = std::clamp(column + aside, 0, last[across]);
                        return corner(place);
                    };
                    const Outline corners{beside(1, 0), beside(0, -1), beside(-1, 0), beside(0, 1)};
                    const Vec3 normal = normal_of(corners);
                    add(corners, dot(normal, outwards) < 0 ? normal * -1 : normal);
                }
        }
    }

    // Cups of five petals on both long faces.
    void blossoms() {
        if (finest_ > 0) return;
        constexpr float rim = 0.04f;  // metres
        for (std::uint64_t i = 0; i < part_->sides; ++i) {
            const Vec3 out{0, 0, i % 2 ? 1.0f : -1.0f};
            const float share = (static_cast<float>(i) + 0.2f + 0.6f * chance_of(4 * i)) / part_->sides;
            const float radius = 0.14f + 0.05f * chance_of(4 * i + 1), turn = chance_of(4 * i + 2);
            const Vec3 middle = out * (size_.z + rim) + Vec3{(2 * share - 1) * (size_.x - 0.2f),
                                                             size_.y * (1.1f * chance_of(4 * i + 3) - 0.4f), 0};
            const auto at = [&](float angle, float far, float before) {
                const Vec3 way = around(turn + angle / 5) * (far * radius);
                return placed(middle + Vec3{way.x, way.z, 0} + out * before);
            };
            for (float angle = 0; angle < 5; ++angle)
                for (const float side : {-0.46f, 0.46f})
                    petal(at(0, 0, -0.04f), at(angle + side, 0.8f, 0.02f), at(angle, 1, 0), out);
        }
    }
    // Half of a petal.
    void petal(Vec3 root, Vec3 side, Vec3 tip, Vec3 out) {
        const Vec3 normal = normal_of({root, side, tip});
        add({root, side, tip}, dot(normal, out) < 0 ? normal * -1 : normal);
    }

    void star() {
        if (finest_ > 0) return;
        const int corners = 2 * part_->sides;
        for (const float face : {-1.0f, 1.0f}) {
            const auto corner = [&](int i) {
                const Vec3 out = around(static_cast<float>(i) / static_cast<float>(corners)) * (i % 2 ? 0.4f : 1);
                return sized({out.x, out.z, face});
            };
            for (int i = 0; i < corners; ++i) facet({sized({0, 0, face}), corner(i), corner(i + 1)});
        }
    }

    void disc() {
        const bool whole = part_->shape != PlainPart::Shape::rotor;
        if (finest_ > 0 && !whole) return;
        size_.x = size_.y = std::min(size_.x, size_.y);
        const int corners = part_->sides * (whole ? 1 : 2);
        const auto rim = [&](float face) {
            Outline points;
            for (int i = 0; i < corners; ++i) {
                const Vec3 out = around((static_cast<float>(i) + 0.5f) / static_cast<float>(corners));
                points.push_back(sized({out.x, out.z, face}));
            }
            return points;
        };
        for (const float face : {-1.0f, 1.0f}) {
            const Outline points = rim(face);
            if (whole) facet(points);
            for (std::size_t i = 0; !whole && i < points.size(); i += 2)
                facet({sized({0, 0, face}), points[i], points[i + 1]});
        }
        if (part_->shape == PlainPart::Shape::wheels) join(rim(-1), rim(1));
    }

    // It widens above its foot, then narrows to a tip.
    void flame() {
        const Vec3 tip = sized(around(chance_of(50)) * 0.3f + Vec3{0, 1, 0});
        Outline foot = circle(), belly = foot;
        for (Vec3& corner : foot) corner = sized(corner * 0.5f - Vec3{0, 1, 0});
        for (Vec3& corner : belly) corner = sized(corner - Vec3{0, 0.4f, 0});
        join(foot, belly);
        for (std::size_t i = 0; i < belly.size(); ++i) facet({belly[i], belly[(i + 1) % belly.size()], tip});
    }

    // Smooth balls are stacked rings, so that bands fit around them; rough and small ones have facets all over.
    void round() {
        const float radius = std::max(size_.x, size_.z);
        if (part_->rough == 0 && radius > 0.35f) return turned();
        const float large = part_->crown ? 1.75f : 1.4f;  // crowns are never seen from close up
        const Mesh sphere = engine::asset::sphere(1, finest_ > 0      ? radius > 5 * finest_
                                                     : radius > large ? 2
                                                     : radius > 0.35f ? 1
                                                                      : 0);
        const auto corner = [&](std::uint32_t vertex) {
            const Vec3 at = sphere.positions[vertex];
            const auto key = [](float x) { return static_cast<std::uint64_t>(std::lround((x + 2) * 100)); };
            return sized(at * stray(key(at.x) * 1000000 + key(at.y) * 1000 + key(at.z)));
        };
        for (std::size_t i = 0; i + 2 < sphere.indices.size(); i += 3)
            facet({corner(sphere.indices[i]), corner(sphere.indices[i + 1]), corner(sphere.indices[i + 2])});
    }
    void turned() {
        const Outline widest = circle();  // the same as for rings around it
        const std::size_t rows = widest.size() / 2;
        const auto ring = [&](std::size_t row) {
            const Vec3 up = around(0.5f * static_cast<float>(row) / static_cast<float>(rows));
            Outline points;
            for (const Vec3& out : widest) points.push_back(sized(out * up.z - Vec3{0, up.x, 0}));
            return points;
        };
        for (std::size_t row = 0; row < rows; ++row) join(ring(row), ring(row + 1));
    }

    Vec3 placed(Vec3 at) const { return (lies_ ? Vec3{at.y, -at.x, at.z} : at) + middle_; }

    Vec3 sized(Vec3 at) const { return placed({at.x * size_.x, at.y * size_.y, at.z * size_.z}); }

    // Visible from outside. `edged`: its normals lean outwards, so that it is lit like its edges.
    void facet(const Outline& corners, bool edged = false) {
        const Vec3 normal = normal_of(corners);
        add(corners, dot(normal, corners[0] - middle_) < 0 ? normal * -1 : normal, edged);
    }
    // Visible from both sides.
    void sheet(const Outline& corners) {
        Vec3 normal = normal_of(corners);
        if (normal.y < 0) normal = normal * -1;
        add(corners, normal);
        if (finest_ == 0) add(corners, normal * -1);
    }
    static Vec3 normal_of(const Outline& corners) {
        Vec3 normal;
        for (std::size_t i = 1; i + 1 < corners.size(); ++i)
            normal += cross(corners[i] - corners[0], corners[i + 1] - corners[0]);
        return normal;
    }

    void add(const Outline& corners, Vec3 normal, bool edged = false) {
        if (dot(normal, normal) < 1e-10f) return;
        if (std::ranges::all_of(corners, [&](Vec3 at) { return height_at(shape_, in_block(at)) < 0.01f; })) return;
        if (is_covered(corners)) return;
        normal = engine::normalized(normal);
        const Vec3 centre = (corners[0] + corners[corners.size() / 2]) * 0.5f;

        const bool is_body = is_crystal_ || part_->shape <= PlainPart::Shape::crystal;
        if (is_body && gleam_ && gleam_->glow > 0) return add_gleaming(corners, normal);
        const bool glows = part_->glow > 0, burns = part_->shape == PlainPart::Shape::flame;
        const float spread = burns ? 0.5f : glows ? 0 : part_->shape == PlainPart::Shape::foliage ? 0.4f : 0.14f;
        const float tone = 1 + part_->glow + spread * (chance(seed_, 77 * ++facet_) - 0.5f);
        const Vec3 base = linear(gleam_ && is_body ? gleam_->colour : part_->colour) * tone;
        const Vec3 colour{base.x * tint_.x, base.y * tint_.y, base.z * tint_.z};
        Mesh& mesh = glows ? into_.glowing : into_.solid;
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        for (const Vec3& corner : corners) {
            const Vec3 at = in_block(corner);
            // Darker towards the floor, in place of a shadow there.
            const float lit = glows ? 1 : 0.6f + 0.4f * std::clamp(height_at(shape_, at) / 0.9f, 0.0f, 1.0f);
            const Vec3 shown = colour_at(corner, &corner == &corners[0], colour, tone) * lit;
            const Vec3 facing = edged ? engine::normalized(normal + engine::normalized(corner - centre)) : normal;
            brenic_api::add_vertex(mesh, at, rotate(stand_.place.rotation, facing), engine::with_w(shown, 1));
        }
        for (std::uint32_t i = 1; i + 1 < corners.size(); ++i)
            brenic_api::add_triangle(mesh, first, first + i, first + i + 1);
    }

    // `is_root`: whether a leaf or a petal begins there.
    Vec3 colour_at(Vec3 corner, bool is_root, Vec3 colour, float tone) const {
        using Shape = PlainPart::Shape;
        constexpr Vec3 pollen{0.9f, 0.55f, 0.08f};
        const float up = 0.5f + (corner.y - middle_.y) / (2 * size_.y);
        if (part_->shape == Shape::flame) return flame_at(up, colour, tone);
        if (part_->shape == Shape::heat) return heat_at(up, colour);
        if (is_root && part_->shape == Shape::foliage) return colour * 0.35f;
        if (is_root && part_->shape == Shape::blossoms) return pollen;
        return colour;
    }

    // Gleaming things are unlit: each facet is shaded by its direction, and planes inside the crystal show through.
    void add_gleaming(const Outline& corners, Vec3 normal) {
        constexpr Vec3 bright_side{0.48f, 0.6f, 0.64f};
        const Vec3 facing = rotate(stand_.place.rotation, normal);
        const float shade =
            std::max(0.9f + 0.65f * dot(facing, bright_side), 0.4f) + 0.6f * (chance(seed_, 77 * ++facet_) - 0.5f);
        const float high = 2 * half_.y;
        const Vec3 foot{0, foot_, 0};
        CrystalPiece facet;
        for (const Vec3 corner : corners) {
            const Vec3 at = (corner - foot) * (1 / high);
            facet.push_back(engine::with_w(at, at.y));
        }
        Mesh& mesh = into_.glowing;
        const auto pieces = finest_ > 0 ? std::vector{std::pair{facet, shade}} : split_facet(facet, shade);
        for (const auto& [piece, tone] : pieces) {
            const auto first = static_cast<std::uint32_t>(mesh.positions.size());
            for (const Vec4& at : piece)
                brenic_api::add_vertex(mesh, in_block(engine::xyz(at) * high + foot), facing,
                                       engine::with_w(amber_at(at.w) * tone, 1));
            for (std::uint32_t i = 1; i + 1 < piece.size(); ++i)
                brenic_api::add_triangle(mesh, first, first + i, first + i + 1);
        }
    }

    Vec3 in_block(Vec3 at) const { return stand_.place.translation + rotate(stand_.place.rotation, at); }

    PlainThings& into_;
    const qv_sim::geom::Shape& shape_;
    const Stand& stand_;
    std::span<const PlainPart> parts_;
    Vec3 half_;
    Form form_;
    std::uint64_t seed_;
    float finest_;  // metres
    Vec3 tint_;
    const ThingLook* gleam_;
    bool is_crystal_;  // all of it gleams
    float foot_ = 0;
    // Of the current part.
    const PlainPart* part_ = nullptr;
    Vec3 size_, middle_;
    bool lies_ = false;
    int number_ = 0;
    std::uint64_t facet_ = 0;
};

}  // namespace

void carve(PlainThings& into, const qv_sim::geom::Shape& shape, const Carving& carving,
           const std::function<bool(const PlainPart&)>& wanted) {
    Sculptor sculptor(into, shape, carving);
    for (const PlainPart& part : carving.parts)
        if (wanted(part)) sculptor.carve(part);
}

}  // namespace qv_show::rooms
