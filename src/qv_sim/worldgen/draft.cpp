#include "qv_sim/worldgen/draft.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_sim/geom/trig.hpp"

namespace qv_sim::worldgen {

namespace {

constexpr float cell = 0.5f;

template <class Visit>
void for_each_covered(const Cover& cover, const geom::Footprint& shape, Visit&& visit) {
    const geom::Rect box = geom::bounds(shape);
    const auto clamped = [&](float x) { return std::clamp(static_cast<int>(std::floor(x / cell)), 0, cover.side - 1); };
    const float flat = static_cast<float>(cover.side) * cell;
    if (box.max.x < 0 || box.max.y < 0 || box.min.x > flat || box.min.y > flat) return;
    for (int row = clamped(box.min.y); row <= clamped(box.max.y); ++row)
        for (int column = clamped(box.min.x); column <= clamped(box.max.x); ++column) {
            const Vec2 center{(static_cast<float>(column) + 0.5f) * cell, (static_cast<float>(row) + 0.5f) * cell};
            if (geom::contains(shape, center)) visit(static_cast<std::size_t>(row * cover.side + column));
        }
}

// Whether `accepts` returns true for every disc that this kind of zone must not touch.
template <class Accepts>
bool all_forbidden_discs(const Draft& draft, config::ZoneKind kind, Accepts&& accepts) {
    if (is_harmful(kind) && !accepts(geom::Disc{draft.spawn(), spawn_pocket_radius})) return false;
    if (kind != config::ZoneKind::Lava) return true;
    for (Vec2 gate : draft.gates)
        if (!accepts(geom::Disc{gate, approach_radius})) return false;
    for (auto marker : {arena::Marker::Firearm, arena::Marker::Medkit})
        if (!accepts(geom::Disc{draft.layout.markers[std::size_t(marker)], item_radius})) return false;
    return true;
}

}  // namespace

bool is_harmful(config::ZoneKind kind) { return kind == config::ZoneKind::Lava || kind == config::ZoneKind::Spores; }

Cover::Cover(float flat)
    : side(std::max(static_cast<int>(std::floor(flat / cell)), 1)),
      layers(static_cast<std::size_t>(side) * static_cast<std::size_t>(side)) {}

std::size_t Cover::add(const geom::Footprint& shape) {
    const std::size_t before = covered;
    for_each_covered(*this, shape, [&](std::size_t i) { covered += layers[i]++ == 0; });
    return covered - before;
}

void Cover::remove(const geom::Footprint& shape) {
    for_each_covered(*this, shape, [&](std::size_t i) { covered -= --layers[i] == 0; });
}

Draft::Draft(float flat_size, Vec2 spawn, std::vector<Vec2> gate_centers)
    : flat(flat_size), gates(std::move(gate_centers)) {
    layout.markers[std::size_t(arena::Marker::Spawn)] = spawn;
    laid[std::size_t(arena::Marker::Spawn)] = true;
    kept_free.push_back({spawn, spawn_pocket_radius});
    for (Vec2 gate : gates) kept_free.push_back({gate, approach_radius});
}

bool fits(const Draft& draft, const geom::Footprint& shape, std::uint32_t group, float gap) {
    const geom::Rect box = geom::bounds(shape);
    const float far = draft.flat - edge_strip;
    if (!(box.min.x >= edge_strip && box.min.y >= edge_strip && box.max.x <= far && box.max.y <= far)) return false;
    for (const geom::Disc& disc : draft.kept_free)
        if (geom::gap(shape, disc.center) < disc.radius) return false;
    for (const geom::Lane& lane : draft.lanes)
        if (geom::gap(shape, lane) <= 0) return false;
    for (const Draft::Standing& other : draft.standing)
        if (other.group != group && geom::gap(shape, other.shape) < gap) return false;
    return true;
}

bool put(Draft& draft, const Item& item, Vec2 at, std::uint32_t group, float gap) {
    geom::Solid solid = item.solid;
    solid.center.x = at.x;
    solid.center.y = at.y;
    const geom::Footprint shape = geom::footprint(solid);
    if (!fits(draft, shape, group, gap)) return false;

    const config::PropKind prop = item.kind->prop;
    const bool crystal = item.kind->material == config::ItemMaterial::Crystal ||
                         (item.kind->material == config::ItemMaterial::Auto &&
                          (prop == config::PropKind::Crystal || prop == config::PropKind::CrystalCluster));
    draft.standing.push_back({shape, group});
    draft.layout.pieces.push_back(
        {prop, solid, crystal ? arena::Material::Crystal : arena::Material::Plain, arena::cover_of(geom::top(solid))});
    return true;
}

float zone_clearance(const Draft& draft, config::ZoneKind kind, Vec2 at) {
    float nearest = std::numeric_limits<float>::infinity();
    for (const geom::Lane& lane : draft.lanes)
        nearest = std::min(nearest, geom::gap(geom::Disc{at, 0}, {lane.from, lane.to, 0}) - lane.radius);
    all_forbidden_discs(draft, kind, [&](const geom::Disc& disc) {
        nearest = std::min(nearest, length(disc.center - at) - disc.radius);
        return true;
    });
    return nearest;
}

bool zone_fits(const Draft& draft, config::ZoneKind kind, const geom::Footprint& shape) {
    for (const geom::Lane& lane : draft.lanes)
        if (geom::gap(shape, lane) <= 0) return false;
    return all_forbidden_discs(draft, kind,
                               [&](const geom::Disc& disc) { return geom::gap(shape, disc.center) >= disc.radius; });
}

Vec2 random_point(const config::Area& area, float flat, Stream& stream) {
    const float first = stream.unit(), second = stream.unit();
    if (const auto* rect = std::get_if<config::AreaRect>(&area)) {
        const Vec2 size = rect->max - rect->min;
        return rect->min + Vec2{first * size.x, second * size.y};
    }
    if (const auto* disc = std::get_if<config::AreaDisc>(&area)) {
        const auto [sin, cos] = geom::sin_cos_deg(first * 360);
        const float distance = disc->radius * std::sqrt(second);
        return disc->center + Vec2{cos, sin} * distance;
    }
    return {first * flat, second * flat};
}

float draw(config::Span span, Stream& stream) { return stream.range(span.from, span.to); }

std::uint32_t draw(config::Count count, Stream& stream) { return count.from + stream.below(count.to - count.from + 1); }

Vec2 random_offset(float most, Stream& stream) {
    const auto [sin, cos] = geom::sin_cos_deg(stream.unit() * 360);
    const float distance = most * stream.unit();
    return Vec2{cos, sin} * distance;
}

bool put_marker(Draft& draft, arena::Marker marker, const config::Area& area, float least_from_spawn, Stream& stream) {
    const arena::Marker other = marker == arena::Marker::Firearm ? arena::Marker::Medkit : arena::Marker::Firearm;
    const float far = draft.flat - item_margin;
    for (int i = 0; i < tries_item; ++i) {
        const Vec2 at = random_point(area, draft.flat, stream);
        if (!(at.x >= item_margin && at.y >= item_margin && at.x <= far && at.y <= far)) continue;
        if (length(at - draft.spawn()) < least_from_spawn + item_spawn_reserve) continue;
        if (draft.laid[std::size_t(other)] && length(at - draft.layout.markers[std::size_t(other)]) < item_gap)
            continue;
        draft.layout.markers[std::size_t(marker)] = at;
        draft.laid[std::size_t(marker)] = true;
        draft.kept_free.push_back({at, item_radius});
        return true;
    }
    return false;
}

}  // namespace qv_sim::worldgen
