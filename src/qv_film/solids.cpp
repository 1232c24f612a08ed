#include "qv_film/solids.hpp"

#include <algorithm>

#include "qv_film/things.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/geom/placing.hpp"

namespace qv_film {

using qv_sim::arena::Arena;
using qv_sim::geom::Solid;

Solids::Solids(const Film& film, const qv_sim::config::Config& config) {
    const auto kinds = thing_kinds(config);
    for (const RoomSetting& room : film.rooms)
        for (const Thing& thing : room.things) {
            const ThingKind* kind = find_thing(kinds, thing.kind);
            if (!kind || !kind->solid) continue;
            const auto solid =
                qv_sim::geom::place_turned(*kind->solid, thing.at, thing.turn, config.arena.room_flat_size);
            if (solid) placed_.push_back({room.room, thing.kind, *solid});
        }
}

std::vector<std::pair<PropKind, Solid>> Solids::own(Room room) const {
    std::vector<std::pair<PropKind, Solid>> own;
    for (const Placed& placed : placed_)
        if (placed.room == room) own.emplace_back(placed.kind, placed.solid);
    return own;
}

std::optional<PropKind> Solids::around(const qv_sim::arena::Arena& arena, Room room, Vec3 at) const {
    const auto holds = [&](const Solid& solid) { return nearest(solid, at).distance < 0; };
    for (const auto& piece : arena.layouts[room].pieces)
        if (holds(piece.solid)) return piece.prop;
    for (const Placed& placed : placed_)
        if (placed.room == room && holds(placed.solid)) return placed.kind;
    return {};
}

std::shared_ptr<const Arena> shown_arena(const std::shared_ptr<const Arena>& arena, const Film& film,
                                         const qv_sim::config::Config& config) {
    if (std::ranges::all_of(film.rooms, [](const RoomSetting& room) { return room.things.empty(); })) return arena;
    const auto kinds = thing_kinds(config);
    const Solids solids(film, config);
    auto layouts = arena->layouts;
    for (const RoomSetting& setting : film.rooms) {
        auto& layout = layouts[setting.room];
        for (const auto& [kind, solid] : solids.own(setting.room))
            layout.pieces.push_back({.prop = kind, .solid = solid});
        for (const Thing& thing : setting.things)
            if (const ThingKind* kind = find_thing(kinds, thing.kind); kind && !kind->solid)
                layout.decorations.push_back({.prop = thing.kind, .at = thing.at, .size = kind->size});
    }
    return qv_sim::arena::make_arena(arena->shape.size, arena->config, arena->fighter, std::move(layouts),
                                     arena->grids);
}

std::optional<SolidWatch::Stay> SolidWatch::see(std::size_t who, std::optional<PropKind> thing, Room room, Tick tick) {
    const auto open = std::ranges::find(stays, who, &Stay::who);
    std::optional<Stay> ended;
    if (open != stays.end()) {
        if (thing == open->kind && room == open->room) return {};
        ended = *open;
        stays.erase(open);
    }
    if (thing) stays.push_back({who, *thing, room, tick});
    return ended;
}

}  // namespace qv_film
