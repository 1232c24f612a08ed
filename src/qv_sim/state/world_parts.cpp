#include "qv_sim/state/world_parts.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/view.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid_fields.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/state/wire.hpp"

namespace qv_sim::state {
namespace {

using Out = std::vector<std::uint8_t>;
using In = std::span<const std::uint8_t>;

struct Viewer {
    const Sim& sim;
    FighterId fighter;
    const FighterSet& known_fighters;
    const game::FighterView* view;
    In last;

    bool knows(FighterId other) const { return other == fighter || !view || known_fighters.has(other); }
    bool sees(Vec3 point) const { return !view || arena::line_clear(site(sim), arena::For::Sight, view->eye, point); }

    // Something as high as a standing fighter, at a point of the floor of a room.
    bool sees_place(Room room, Vec2 at) const {
        const Vec3 point = arena::floor_point(site(sim), room, at);
        return sees(point + geom::up_at(sim.arena->shape, point) * (game::body_height(sim, false) / 2));
    }
};

// --- How the entries of each part are encoded ---

struct Wormhole {
    WormholeFoot a, b;
};
void lay_out(Wire& wire, Wormhole& it) {
    for (auto* foot : {&it.a, &it.b}) {
        wire.room(foot->room);
        wire.number(foot->at.x);
        wire.number(foot->at.y);
    }
}

void lay_out(Wire& wire, Eclipse& eclipse) {
    wire.fighter(eclipse.owner);
    auto count = static_cast<std::uint8_t>(eclipse.rooms.size());
    wire.fixed(count);
    if (!wire.reads())
        for (Room room : eclipse.rooms) wire.room(room);
    for (; wire.reads() && wire.ok() && count > 0; --count) {
        Room room = 0;
        wire.room(room);
        if (wire.ok()) eclipse.rooms.add(room);
    }
}

void lay_out(Wire& wire, Roots& roots) {
    wire.fighter(roots.owner);
    wire.room(roots.room);
    auto count = static_cast<std::uint8_t>(std::min<std::size_t>(roots.points.size(), 255));
    wire.fixed(count);
    if (wire.reads()) roots.points.resize(count);
    for (std::size_t i = 0; i < count && wire.ok(); ++i) {
        auto& [at, direction] = roots.points[i];
        wire.hundredths(at.x);
        wire.hundredths(at.y);
        wire.unit_component(direction.x);
        wire.unit_component(direction.y);
    }
}

void lay_out(Wire& wire, Statue& statue) {
    wire.fighter(statue.owner);
    wire.room(statue.room);
    wire.vector(statue.place);
    wire.vector(statue.facing);
    wire.bits({&statue.crouched, &statue.grounded});
}

void lay_out(Wire& wire, Helper& helper) {
    wire.fixed(helper.number);
    wire.fighter(helper.owner);
    wire.hundredths(helper.motion.position);
    wire.tenths(helper.motion.velocity);
    wire.direction(helper.motion.facing);
    wire.kind(helper.kind);
    wire.optional_fighter(helper.target);
    const auto points = (std::int64_t{std::max(helper.health, 0)} + config::health_per_hp - 1) / config::health_per_hp;
    auto health = qv_base::saturate<std::uint8_t>(points);
    wire.fixed(health);
    if (wire.reads()) helper.health = health * config::health_per_hp;
}

void lay_out(Wire& wire, Link& link) {
    wire.fighter(link.owner);
    wire.fighter(link.target);
    wire.number(link.gap);
    wire.fixed(link.end);
    wire.fixed(link.first_shot);
    wire.fixed(link.first_tick);
}

void lay_out(Wire& wire, TileRest& rest) {
    wire.room(rest.room);
    wire.fixed(rest.pair);
    wire.fixed(rest.ready_at);
}

// An entry that doesn't fit any more is skipped; a smaller one may still fit.
template <class Entry>
void append(Out& out, std::size_t start, Entry entry) {
    const std::size_t before = out.size();
    auto wire = Wire::writing(out);
    lay_out(wire, entry);
    if (out.size() - start > world_part_limit) out.resize(before);
}

template <class List, class Test>
void append_all(Out& out, const List& list, const Test& is_shown) {
    const std::size_t start = out.size();
    for (const auto& entry : list)
        if (is_shown(entry)) append(out, start, entry);
}

template <class Entry>
std::optional<std::vector<Entry>> read_all(const Sim& sim, In bytes) {
    std::vector<Entry> entries;
    auto wire = Wire::reading(bytes, limits_of(sim));
    while (!wire.done()) {
        lay_out(wire, entries.emplace_back());
        if (!wire.ok()) return std::nullopt;
    }
    return entries;
}

// --- Turrets: their owners first, then the places ---

constexpr std::size_t most_turrets = 4;

bool was_shown(In last, FighterId owner) {
    if (last.empty()) return false;
    const auto owners = last.subspan(1).first(std::min<std::size_t>(last.front(), last.size() - 1));
    return std::ranges::count(owners, owner.value) > 0;
}

void append_turrets(const Viewer& viewer, Out& out) {
    std::vector<Turret> shown;
    for (const auto& turret : viewer.sim.laid->turrets)
        if (shown.size() < most_turrets &&
            (viewer.knows(turret.owner) || was_shown(viewer.last, turret.owner) || viewer.sees(turret.point)))
            shown.push_back(turret);
    if (shown.empty()) return;
    out.push_back(static_cast<std::uint8_t>(shown.size()));
    for (const auto& turret : shown) out.push_back(turret.owner.value);
    auto wire = Wire::writing(out);
    for (auto& turret : shown) {
        wire.vector(turret.point);
        wire.vector(turret.up);
    }
}

std::optional<std::vector<Turret>> read_turrets(const Sim& sim, In bytes) {
    if (bytes.empty()) return std::vector<Turret>{};
    auto wire = Wire::reading(bytes, limits_of(sim));
    std::uint8_t count = 0;
    wire.fixed(count);
    if (count == 0 || count > most_turrets) return std::nullopt;
    std::vector<Turret> turrets(count);
    for (auto& turret : turrets) wire.fighter(turret.owner);
    for (auto& turret : turrets) {
        wire.vector(turret.point);
        wire.vector(turret.up);
    }
    if (!wire.done()) return std::nullopt;
    return turrets;
}

// --- Entanglements: the members by owner, then the positions of those that the player does not know ---

struct StrangerPosition {
    FighterId fighter = 0;
    Vec3 point;
};
struct Tangles {
    std::vector<Tangle> groups;
    std::vector<StrangerPosition> strangers;
};

void lay_out(Wire& wire, StrangerPosition& it) {
    wire.fighter(it.fighter);
    wire.hundredths(it.point);
}

// The chest of a fighter, or of the statue that stands for it.
Vec3 chest(const Sim& sim, FighterId number) {
    constexpr float share = 0.7f;
    if (const auto* statue = game::statue_of(sim, number)) {
        const Vec3 feet = arena::floor_point(site(sim), statue->room, {statue->place.x, statue->place.y});
        return feet + geom::up_at(sim.arena->shape, feet) * (game::body_height(sim, statue->crouched) * share);
    }
    const auto& fighter = sim.fighters[number];
    return fighter.motion.position + fighter.motion.up * (game::body_height(sim, fighter.crouched) * share);
}

struct TangleWriter {
    const Viewer& viewer;
    Tangles shown = {};
    std::size_t size = 1;

    void add(FighterId owner, FighterId member) {
        if (!viewer.knows(owner) && !viewer.knows(member)) return;
        const FighterId stranger = viewer.knows(owner) ? member : owner;
        const bool adds_stranger =
            !viewer.knows(stranger) && !std::ranges::count(shown.strangers, stranger, &StrangerPosition::fighter);
        const bool begins = shown.groups.empty() || shown.groups.back().owner != owner;
        const std::size_t more = 1 + 2 * begins + 7 * adds_stranger;
        if (size + more > world_part_limit) return;
        size += more;
        if (begins) shown.groups.push_back({.owner = owner});
        shown.groups.back().members.add(member);
        if (adds_stranger) shown.strangers.push_back({stranger, chest(viewer.sim, stranger)});
    }
};

void append_tangles(const Viewer& viewer, Out& out) {
    TangleWriter writer{viewer};
    for (const auto& tangle : viewer.sim.laid->tangles)
        for (const auto member : tangle.members) writer.add(tangle.owner, member);
    if (writer.shown.groups.empty()) return;
    out.push_back(static_cast<std::uint8_t>(writer.shown.groups.size()));
    for (const auto& group : writer.shown.groups) {
        out.push_back(group.owner.value);
        out.push_back(static_cast<std::uint8_t>(group.members.size()));
        for (const auto member : group.members) out.push_back(member.value);
    }
    auto wire = Wire::writing(out);
    for (auto& it : writer.shown.strangers) lay_out(wire, it);
}

std::optional<Tangles> read_tangles(const Sim& sim, In bytes) {
    Tangles read;
    if (bytes.empty()) return read;
    auto wire = Wire::reading(bytes, limits_of(sim));
    std::uint8_t groups = 0;
    wire.fixed(groups);
    for (; groups > 0 && wire.ok(); --groups) {
        auto& group = read.groups.emplace_back();
        group.end = qv_base::never;
        wire.fighter(group.owner);
        std::uint8_t members = 0;
        wire.fixed(members);
        for (; members > 0 && wire.ok(); --members) {
            FighterId member = 0;
            wire.fighter(member);
            group.members.add(member);
        }
    }
    while (wire.ok() && !wire.done()) lay_out(wire, read.strangers.emplace_back());
    if (!wire.ok()) return std::nullopt;
    return read;
}

bool apply_tangles(Sim& sim, In bytes) {
    auto read = read_tangles(sim, bytes);
    if (!read) return false;
    sim.laid->tangles = std::move(read->groups);
    for (const auto& it : read->strangers)
        if (sim.fighters[it.fighter].unseen) sim.fighters[it.fighter].motion.position = it.point;
    return true;
}

// --- The parts, by number ---

void append_wormholes(const Viewer& viewer, Out& out) {
    const auto& feet = viewer.sim.biomes->quantum_field.feet;
    const std::size_t start = out.size();
    const auto sees = [&](const WormholeFoot& foot) { return viewer.sees_place(foot.room, foot.at); };
    for (std::size_t i = 0; i + 1 < feet.size(); i += 2)
        if (sees(feet[i]) || sees(feet[i + 1])) append(out, start, Wormhole{feet[i], feet[i + 1]});
}

void append_eclipses(const Viewer& viewer, Out& out) {
    append_all(out, viewer.sim.laid->eclipses, [&](const Eclipse& it) { return it.end > viewer.sim.tick; });
}

void append_roots(const Viewer& viewer, Out& out) {
    append_all(out, viewer.sim.laid->roots, [&](const Roots& it) { return viewer.knows(it.owner); });
}

void append_statues(const Viewer& viewer, Out& out) {
    append_all(out, viewer.sim.laid->statues, [&](const Statue& it) {
        return viewer.knows(it.owner) || viewer.sees_place(it.room, {it.place.x, it.place.y});
    });
}

// Only a few fit. Those that aim at somebody go first, then the nearest.
void append_helpers(const Viewer& viewer, Out& out) {
    const Vec3 from = viewer.view ? viewer.view->eye : viewer.sim.fighters[viewer.fighter].motion.position;
    auto helpers = viewer.sim.laid->helpers;
    std::ranges::stable_sort(
        helpers, {}, [&](const Helper& it) { return std::pair(!it.target, distance(it.motion.position, from)); });
    append_all(out, helpers, [&](const Helper& it) {
        const auto sees_at = [&](float height) { return viewer.sees(it.motion.position + it.motion.up * height); };
        return viewer.knows(it.owner) || sees_at(game::body_height(viewer.sim, false) / 2) ||
               sees_at(game::eye_height(viewer.sim, false));
    });
}

void append_links(const Viewer& viewer, Out& out) {
    append_all(out, viewer.sim.laid->links, [&](const Link& it) { return it.owner == viewer.fighter; });
}

void append_tile_cooldowns(const Viewer& viewer, Out& out) {
    append_all(out, viewer.sim.biomes->quantum_field.tile_rests, [&](const TileRest& it) {
        return it.ready_at > viewer.sim.tick && (!viewer.view || viewer.view->rooms.has(it.room));
    });
}

// Every copy of a match finds its wormholes itself.
bool apply_wormholes(Sim& sim, In bytes) { return read_all<Wormhole>(sim, bytes).has_value(); }

template <class Entry, class Finish>
bool apply(Sim& sim, In bytes, std::vector<Entry>& list, const Finish& finish) {
    auto read = read_all<Entry>(sim, bytes);
    if (!read) return false;
    for (auto& entry : *read) finish(entry);
    list = std::move(*read);
    return true;
}

// The authority removes them; the copy does not know when.
constexpr auto stays = [](auto& entry) { entry.end = qv_base::never; };

bool apply_eclipses(Sim& sim, In bytes) { return apply(sim, bytes, sim.laid->eclipses, stays); }
bool apply_roots(Sim& sim, In bytes) { return apply(sim, bytes, sim.laid->roots, stays); }
bool apply_statues(Sim& sim, In bytes) {
    return apply(sim, bytes, sim.laid->statues, [](Statue&) {});
}
bool apply_links(Sim& sim, In bytes) {
    return apply(sim, bytes, sim.laid->links, [](Link&) {});
}
bool apply_tile_cooldowns(Sim& sim, In bytes) {
    return apply(sim, bytes, sim.biomes->quantum_field.tile_rests, [](TileRest&) {});
}
bool apply_helpers(Sim& sim, In bytes) {
    const auto here = site(sim);
    return apply(sim, bytes, sim.laid->helpers, [&](Helper& helper) {
        helper.motion.up = geom::up_at(sim.arena->shape, helper.motion.position);
        helper.room = arena::room_under(here, helper.motion.position);
    });
}
bool apply_turrets(Sim& sim, In bytes) {
    auto read = read_turrets(sim, bytes);
    if (read) sim.laid->turrets = std::move(*read);
    return read.has_value();
}

struct WorldPart {
    void (*append)(const Viewer&, Out&);
    bool (*apply)(Sim&, In);
};
constexpr WorldPart parts[] = {
    {append_wormholes, apply_wormholes},
    {append_eclipses, apply_eclipses},
    {append_roots, apply_roots},
    {append_statues, apply_statues},
    {append_turrets, apply_turrets},
    {append_tangles, apply_tangles},
    {append_helpers, apply_helpers},
    {append_links, apply_links},
    {append_tile_cooldowns, apply_tile_cooldowns},
};
static_assert(std::size(parts) == world_part_count);

}  // namespace

void append_world_part(const Sim& sim, std::size_t part, FighterId fighter, const FighterSet& known,
                       const game::FighterView* view, std::span<const std::uint8_t> last, Out& out) {
    parts[part].append({sim, fighter, known, view, last}, out);
}

bool apply_world_part(Sim& sim, std::size_t part, std::span<const std::uint8_t> bytes) {
    return part < world_part_count && bytes.size() <= world_part_limit && parts[part].apply(sim, bytes);
}

}  // namespace qv_sim::state
