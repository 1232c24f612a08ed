#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "qv_base/fields.hpp"
#include "qv_base/vec.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/spans.hpp"

// layouts/<biome>.ron: the templates that rooms are furnished from. The head of layouts/forest.ron explains the format.
// Points are (u, v) on the flat floor in metres; (0, 0) is the corner between the two seam walls.
namespace qv_sim::config {

using qv_base::Vec2;

// Where a piece looks for its points.
struct AreaRoom {
    bool operator==(const AreaRoom&) const = default;
};
QV_RECORD_AS(AreaRoom, "Room", strict)
struct AreaRect {
    Vec2 min;
    Vec2 max;

    bool operator==(const AreaRect&) const = default;
};
QV_RECORD_AS(AreaRect, "Rect", strict, min, max)
struct AreaDisc {
    Vec2 center;
    float radius = 0;

    bool operator==(const AreaDisc&) const = default;
};
QV_RECORD_AS(AreaDisc, "Disc", strict, center, radius)
using Area = std::variant<AreaRoom, AreaRect, AreaDisc>;
QV_VARIANT(Area)

// The solid of an obstacle; each one draws its own sizes.
struct ItemBox {
    Span length;  // along the item's axis
    Span width;
    Span height;

    bool operator==(const ItemBox&) const = default;
};
QV_RECORD_AS(ItemBox, "Box", strict, length, width, height)
struct ItemPost {
    Span radius;
    Span height;

    bool operator==(const ItemPost&) const = default;
};
QV_RECORD_AS(ItemPost, "Post", strict, radius, height)
struct ItemLog {
    Span radius;
    Span length;

    bool operator==(const ItemLog&) const = default;
};
QV_RECORD_AS(ItemLog, "Log", strict, radius, length)
struct ItemBall {
    Span radius;
    float lift = 0.5f;  // how many radii its middle is above the floor

    bool operator==(const ItemBall&) const = default;
};
QV_RECORD_AS(ItemBall, "Ball", strict, radius, (lift))
using ItemShape = std::variant<ItemBox, ItemPost, ItemLog, ItemBall>;
QV_VARIANT(ItemShape)

enum class Along : std::uint8_t { Auto, U, V };
QV_NAMES(Along, "Auto", "U", "V")

enum class ItemMaterial : std::uint8_t { Auto, Plain, Crystal };
QV_NAMES(ItemMaterial, "Auto", "Plain", "Crystal")

// One kind of obstacle, as a piece places it.
struct ItemTemplate {
    PropKind prop = PropKind::Boulder;
    ItemShape shape;
    Along along = Along::Auto;
    ItemMaterial material = ItemMaterial::Auto;

    bool operator==(const ItemTemplate&) const = default;
};
QV_RECORD_AS(ItemTemplate, "Item", strict, prop, shape, (along), (material))

// The outline of a zone; each one draws its own sizes.
struct PatchDisc {
    Span radius;

    bool operator==(const PatchDisc&) const = default;
};
QV_RECORD_AS(PatchDisc, "Disc", strict, radius)
struct PatchRect {
    Span size_u;
    Span size_v;

    bool operator==(const PatchRect&) const = default;
};
QV_RECORD_AS(PatchRect, "Rect", strict, size_u, size_v)
using PatchShape = std::variant<PatchDisc, PatchRect>;
QV_VARIANT(PatchShape)

enum class PlaceMarker : std::uint8_t { Weapon, Medkit };
QV_NAMES(PlaceMarker, "Weapon", "Medkit")

// Obstacles at random points of an area.
struct Scatter {
    ItemTemplate item;
    Count count;
    Area area;
    float gap = 0;
    float chance = 1;

    bool operator==(const Scatter&) const = default;
};
QV_RECORD(Scatter, item, count, area, gap, (chance))

// Obstacles one after another: a wall with openings, a colonnade, a fence.
struct Row {
    ItemTemplate item;
    Vec2 from;
    Vec2 to;
    Span gap;
    Count openings;
    Span opening;
    float jitter = 0;
    float clearance = 1;
    float chance = 1;

    bool operator==(const Row&) const = default;
};
QV_RECORD(Row, item, from, to, (gap), (openings), (opening), (jitter), (clearance), (chance))

// Obstacles around a point.
struct Ring {
    ItemTemplate item;
    Vec2 center;
    float offset = 0;
    Span radius;
    Count count;
    Span arc = {0, 360};
    float spin = 0;
    float jitter = 0;
    float clearance = 1;
    float chance = 1;

    bool operator==(const Ring&) const = default;
};
QV_RECORD(Ring, item, center, (offset), radius, count, (arc), (spin), (jitter), (clearance), (chance))

// One obstacle at a point.
struct Block {
    ItemTemplate item;
    Vec2 at;
    float offset = 0;
    float clearance = 1;
    float chance = 1;

    bool operator==(const Block&) const = default;
};
QV_RECORD(Block, item, at, (offset), (clearance), (chance))

// Zones at random points of an area.
struct Patch {
    ZoneKind zone = ZoneKind::Grass;
    PatchShape shape;
    Count count;
    Area area;
    float apart = 0;
    float chance = 1;

    bool operator==(const Patch&) const = default;
};
QV_RECORD(Patch, zone, shape, count, area, (apart), (chance))

// Decorations without collision.
struct Deco {
    PropKind prop = PropKind::Boulder;
    Count count;
    Area area;
    Span size;
    float chance = 1;

    bool operator==(const Deco&) const = default;
};
QV_RECORD(Deco, prop, count, area, size, (chance))

// A zone over a share of the floor, with dry lanes through it.
struct Field {
    ZoneKind zone = ZoneKind::Grass;
    Span share = {0.40f, 0.45f};
    Span limits = {0.30f, 0.55f};
    Span radius = {1.0f, 2.5f};
    Span width = {2.0f, 2.5f};
    Count nodes = {3, 5};
    Area area;
    float bend = 0.3f;
    Count loops;
    std::uint32_t tries = 400;

    bool operator==(const Field&) const = default;
};
QV_RECORD(Field, zone, (share), (limits), (radius), (width), (nodes), (area), (bend), (loops), (tries))

// Where the room's first firearm or its medkit lies.
struct Place {
    PlaceMarker marker = PlaceMarker::Weapon;
    Area area;
    std::vector<Area> or_in;  // equally likely alternatives

    bool operator==(const Place&) const = default;
};
QV_RECORD(Place, marker, area, (or_in))

using Piece = std::variant<Scatter, Row, Ring, Block, Patch, Deco, Field, Place>;
QV_VARIANT(Piece)

struct VariantTemplate {
    std::string name;
    float drift = 1.1f;  // everything with a fixed place is moved together, by up to this many metres
    std::vector<Piece> pieces;

    bool operator==(const VariantTemplate&) const = default;
};
QV_RECORD(VariantTemplate, name, (drift), pieces)

struct BiomeTemplates {
    std::vector<VariantTemplate> variants;

    bool operator==(const BiomeTemplates&) const = default;
};
QV_RECORD(BiomeTemplates, variants)

}  // namespace qv_sim::config
