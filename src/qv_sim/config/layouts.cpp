#include "qv_sim/config/layouts.hpp"

#include <algorithm>
#include <cmath>

#include "qv_base/table.hpp"
#include "qv_base/text.hpp"
#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

namespace {

constexpr qv_base::Table<Biome, std::optional<ZoneKind>> own_zones{{
    ZoneKind::Grass,     // Forest
    ZoneKind::Water,     // Lagoon
    ZoneKind::Lava,      // Forge
    std::nullopt,        // CrystalCanyon
    ZoneKind::Spores,    // Mycelium
    std::nullopt,        // Regolith
    ZoneKind::Clearing,  // Garden
    ZoneKind::Tile,      // QuantumField
    ZoneKind::Track,     // ServerRoom
    std::nullopt,        // Reactor
    ZoneKind::DarkWell,  // Abode
    std::nullopt,        // Labyrinth
}};

constexpr float longest_item = 20;
constexpr float highest_item = 8;
constexpr float widest_item = 5;  // as a radius

bool in_order(Span span, float highest) {
    return span.from >= 0 && span.from <= span.to && std::isfinite(span.to) && span.to <= highest;
}

// A pair as a document writes it: (2.0, 2.5).
std::string pair(float a, float b) {
    auto number = [](float value) {
        auto text = shown(value);
        return std::isfinite(value) && value == std::trunc(value) ? text + ".0" : text;
    };
    return fmt::format("({}, {})", number(a), number(b));
}
std::string pair(Span span) { return pair(span.from, span.to); }
std::string pair(Vec2 point) { return pair(point.x, point.y); }

// The rules of one piece. Field names are relative to the piece, like "item.shape.radius".
struct PieceRules {
    Rules& rules;
    Biome biome;
    float floor;  // the side of the flat floor

    bool point(std::string_view field, Vec2 at) const {
        return rules.holds(at.x >= 0 && at.x <= floor && at.y >= 0 && at.y <= floor, field,
                           "must lie on the flat floor [0, {}]², got ({}, {})", floor, at.x, at.y);
    }
    bool metres(std::string_view field, float length) const {
        return rules.holds(length >= 0 && length <= floor, field, "must lie in [0, {}] metres, got {}", floor, length);
    }
    bool chance(float value) const {
        return rules.holds(value >= 0 && value <= 1, "chance", "must lie in [0, 1], got {}", value);
    }
    bool span_from_zero(std::string_view field, Span span, float highest) const {
        return rules.holds(in_order(span, highest), field,
                           "must be (from, to) with from <= to inside [0, {}], got ({}, {})", highest, span.from,
                           span.to);
    }
    bool span(std::string_view field, Span span, float highest) const {
        return rules.holds(in_order(span, highest) && span.from > 0, field,
                           "must be (from, to) with from <= to inside (0, {}], got ({}, {})", highest, span.from,
                           span.to);
    }
    bool count(std::string_view field, Count count) const {
        return rules.holds(count.from <= count.to && count.to <= 100, field,
                           "must be (from, to) with from <= to <= 100, got ({}, {})", count.from, count.to);
    }
    bool zone(ZoneKind zone) const {
        auto own = own_zones[biome];
        if (!own) return rules.holds(false, "zone", "{} in a {} room, which has no zones", zone, biome);
        return rules.holds(zone == *own, "zone", "{} in a {} room; its zone kind is {}", zone, biome, *own);
    }

    bool area(const Area& area) const {
        if (auto* rect = std::get_if<AreaRect>(&area))
            return point("area.min", rect->min) && point("area.max", rect->max) &&
                   ((rect->min.x < rect->max.x && rect->min.y < rect->max.y) ||
                    rules.holds(false, "area", "min {} must be below max {} in both coordinates", pair(rect->min),
                                pair(rect->max)));
        if (auto* disc = std::get_if<AreaDisc>(&area))
            return point("area.center", disc->center) &&
                   rules.holds(disc->radius > 0 && disc->radius <= floor, "area.radius",
                               "must lie in (0, {}] metres, got {}", floor, disc->radius);
        return true;
    }

    bool shape(const ItemBox& box) const {
        return span("item.shape.length", box.length, longest_item) &&
               span("item.shape.width", box.width, longest_item) && span("item.shape.height", box.height, highest_item);
    }
    bool shape(const ItemPost& post) const {
        return span("item.shape.radius", post.radius, widest_item) &&
               span("item.shape.height", post.height, highest_item);
    }
    bool shape(const ItemLog& log) const {
        return span("item.shape.radius", log.radius, widest_item) &&
               span("item.shape.length", log.length, longest_item);
    }
    bool shape(const ItemBall& ball) const {
        return span("item.shape.radius", ball.radius, widest_item) &&
               rules.holds(ball.lift >= -0.5f && ball.lift <= 1, "item.shape.lift", "must lie in [-0.5, 1], got {}",
                           ball.lift);
    }
    bool item(const ItemTemplate& item) const {
        return std::visit([&](const auto& solid) { return shape(solid); }, item.shape);
    }

    bool outline(const PatchShape& outline) const {
        if (auto* disc = std::get_if<PatchDisc>(&outline)) return span("shape.radius", disc->radius, floor);
        const auto& rect = std::get<PatchRect>(outline);
        return span("shape.size_u", rect.size_u, 2 * floor) && span("shape.size_v", rect.size_v, 2 * floor);
    }

    bool piece(const Scatter& it) const {
        return item(it.item) && count("count", it.count) && area(it.area) && metres("gap", it.gap) && chance(it.chance);
    }
    bool piece(const Row& it) const {
        auto long_enough = [&] {
            auto length = qv_base::length(it.to - it.from);
            return rules.holds(length >= 0.5f, "to", "the row is {} m long, at least 0.5 m is needed", length);
        };
        return item(it.item) && point("from", it.from) && point("to", it.to) && long_enough() &&
               span_from_zero("gap", it.gap, longest_item) && count("openings", it.openings) &&
               (it.openings.to == 0 || span("opening", it.opening, longest_item)) && metres("jitter", it.jitter) &&
               metres("clearance", it.clearance) && chance(it.chance);
    }
    bool piece(const Ring& it) const {
        auto arc_in_order = [&] {
            bool passes = it.arc.from < it.arc.to && std::isfinite(it.arc.from) && std::isfinite(it.arc.to) &&
                          it.arc.to - it.arc.from <= 360;
            return passes ||
                   rules.holds(false, "arc", "must be (from, to) degrees with from < to <= from + 360, got {}",
                               pair(it.arc));
        };
        return item(it.item) && point("center", it.center) && metres("offset", it.offset) &&
               span("radius", it.radius, floor) && count("count", it.count) && arc_in_order() &&
               rules.holds(it.spin >= 0 && it.spin <= 360, "spin", "must lie in [0, 360] degrees, got {}", it.spin) &&
               metres("jitter", it.jitter) && metres("clearance", it.clearance) && chance(it.chance);
    }
    bool piece(const Block& it) const {
        return item(it.item) && point("at", it.at) && metres("offset", it.offset) &&
               metres("clearance", it.clearance) && chance(it.chance);
    }
    bool piece(const Patch& it) const {
        return metres("apart", it.apart) && zone(it.zone) && outline(it.shape) && count("count", it.count) &&
               area(it.area) && chance(it.chance);
    }
    bool piece(const Deco& it) const {
        return count("count", it.count) && area(it.area) && span("size", it.size, 10) && chance(it.chance);
    }
    bool piece(const Field& it) const {
        auto share_in_limits = [&] {
            return (it.limits.from <= it.share.from && it.share.to <= it.limits.to) ||
                   rules.holds(false, "share", "{} must lie inside limits {}", pair(it.share), pair(it.limits));
        };
        auto wide_enough = [&] {
            return (std::isfinite(it.width.from) && it.width.from >= 2) ||
                   rules.holds(false, "width", "lanes narrower than 2 m may not let the grid through, got {}",
                               pair(it.width));
        };
        return zone(it.zone) && span_from_zero("limits", it.limits, 1) && span_from_zero("share", it.share, 1) &&
               share_in_limits() && span("radius", it.radius, widest_item) && wide_enough() &&
               span("width", it.width, 6) &&
               rules.holds(it.nodes.from >= 1 && it.nodes.from <= it.nodes.to && it.nodes.to <= 12, "nodes",
                           "must be (from, to) with 1 <= from <= to <= 12, got ({}, {})", it.nodes.from, it.nodes.to) &&
               area(it.area) &&
               rules.holds(it.bend >= 0 && it.bend <= 0.5f, "bend", "must lie in [0, 0.5], got {}", it.bend) &&
               rules.holds(it.loops.from <= it.loops.to && it.loops.to <= 6, "loops",
                           "must be (from, to) with from <= to <= 6, got ({}, {})", it.loops.from, it.loops.to) &&
               rules.holds(it.tries >= 1 && it.tries <= 4000, "tries", "must lie in [1, 4000], got {}", it.tries);
    }
    bool piece(const Place& it) const {
        return area(it.area) &&
               rules.holds(it.or_in.size() <= 7, "or_in", "holds {} areas, more than 7", it.or_in.size()) &&
               std::ranges::all_of(it.or_in, [&](const Area& other) { return area(other); });
    }
};

bool only_place_of_its_marker(const std::vector<Piece>& pieces, std::size_t k, Rules& rules) {
    auto* place = std::get_if<Place>(&pieces[k]);
    if (!place) return true;
    bool again = std::any_of(pieces.begin(), pieces.begin() + std::ptrdiff_t(k), [&](const Piece& earlier) {
        auto* other = std::get_if<Place>(&earlier);
        return other && other->marker == place->marker;
    });
    return rules.holds(!again, "", "a second Place of {} in one variant", place->marker);
}

bool only_field(const std::vector<Piece>& pieces, std::size_t k, Rules& rules) {
    auto is_field = [](const Piece& piece) { return std::holds_alternative<Field>(piece); };
    if (!is_field(pieces[k])) return true;
    auto first = std::size_t(std::ranges::find_if(pieces, is_field) - pieces.begin());
    return rules.holds(first == k, "", "a second Field in one variant (the first is pieces[{}])", first);
}

std::string_view kind_of(const Piece& piece) {
    return qv_base::type_of<Piece>.variant->alternatives[piece.index()]->record->name;
}

bool check(const std::vector<Piece>& pieces, const PieceRules& piece_rules) {
    constexpr std::size_t most = 100;  // each is tried many times for every room
    auto& rules = piece_rules.rules;
    if (!rules.holds(pieces.size() <= most, "pieces", "holds {} pieces, more than {}", pieces.size(), most))
        return false;
    for (std::size_t k = 0; k < pieces.size(); ++k) {
        if (std::visit([&](const auto& it) { return piece_rules.piece(it); }, pieces[k]) &&
            only_place_of_its_marker(pieces, k, rules) && only_field(pieces, k, rules))
            continue;
        return rules.prefix_error("pieces[{}] {}{}", k, kind_of(pieces[k]), rules.broken->field.empty() ? "" : " / ");
    }
    return true;
}

bool check_name(const std::vector<VariantTemplate>& variants, std::size_t i, Rules& rules) {
    const auto& name = variants[i].name;
    auto first = std::size_t(std::ranges::find(variants, name, &VariantTemplate::name) - variants.begin());
    return rules.holds(!qv_base::trimmed(name).empty(), "", "the variant has no name") &&
           rules.holds(first == i, "", "the same name as variants[{}]", first);
}

}  // namespace

bool check(const BiomeTemplates& templates, Biome biome, std::uint32_t layout_variants, float room_flat_size,
           Rules& rules) {
    const auto& variants = templates.variants;
    if (!rules.holds(variants.size() == layout_variants, "variants",
                     "holds {} variants, layout_variants in biomes.ron asks for {}", variants.size(),
                     layout_variants) ||
        !rules.holds(variants.size() <= 255, "variants", "holds {} variants, at most 255 are allowed", variants.size()))
        return false;
    PieceRules piece_rules{rules, biome, room_flat_size};
    for (std::size_t i = 0; i < variants.size(); ++i)
        if (!check_name(variants, i, rules) ||
            !rules.holds(variants[i].drift >= 0 && variants[i].drift <= 5, "drift", "must lie in [0, 5], got {}",
                         variants[i].drift) ||
            !check(variants[i].pieces, piece_rules))
            return rules.prefix_error("variants[{}] \"{}\"{}", i, variants[i].name,
                                      rules.broken->field.empty() ? "" : " / ");
    return true;
}

}  // namespace qv_sim::config
