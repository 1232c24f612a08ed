#include "qv_sim/game/loot.hpp"

#include <algorithm>
#include <numeric>
#include <utility>

#include "qv_base/invariant.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/items.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {

using config::GameMode;
using config::ItemKind;
using config::Weapon;

namespace {

constexpr std::uint64_t firearms_domain = 4;
constexpr std::uint64_t grenades_domain = 11;
constexpr std::uint64_t room_firearms_domain = 12;
constexpr float grenade_gap = 0.8f;  // metres from the firearm to the grenade, at most

struct LootTable {
    const config::FirearmCounts& firearms;
    const config::SeededFirearms& seeded;
    std::uint32_t grenades = 0;
};

std::optional<LootTable> loot_table(const Sim& sim) {
    if (!config::traits_of(sim.mode->kind).loot) return std::nullopt;
    const auto& loot = sim.config->weapons.loot;
    if (sim.cube.size == 2) return LootTable{loot.room_firearms, loot.seeded_firearms, loot.room_grenades};
    const auto larger = loot.larger_cubes.find(sim.cube.size);
    if (larger == loot.larger_cubes.end()) return std::nullopt;
    return LootTable{larger->second.room_firearms, larger->second.seeded_firearms, larger->second.room_grenades};
}

// A Fisher-Yates shuffle that stops once the last `count` elements are drawn.
template <class T>
void shuffle_end(std::vector<T>& list, std::size_t count, rng::Stream& stream) {
    for (std::size_t i = list.size(); i > 1 && i > list.size() - count; --i)
        std::swap(list[i - 1], list[stream.below(static_cast<std::uint32_t>(i))]);
}

// By room. The seed decides where they lie and, for the seeded kinds, which kind gets which count.
std::vector<Weapon> deal_firearms(const Sim& sim, const LootTable& table) {
    auto stream = rng::Stream::from_seed(sim.seed, firearms_domain);
    auto dealt = table.seeded.counts;
    shuffle_end(dealt, dealt.size(), stream);
    auto counts = table.firearms;
    for (std::size_t i = 0; i < std::min(table.seeded.kinds.size(), dealt.size()); ++i)
        counts[table.seeded.kinds[i]] += dealt[i];

    std::vector<Weapon> firearms;
    for (const auto& [weapon, count] : counts) firearms.insert(firearms.end(), count, weapon);
    shuffle_end(firearms, firearms.size(), stream);
    return firearms;
}

std::vector<Room> deal_grenades(const Sim& sim, const LootTable& table) {
    std::vector<Room> rooms(static_cast<std::size_t>(qv_cube::room_count(sim.cube.size)));
    std::iota(rooms.begin(), rooms.end(), Room{0});
    const auto count = std::min<std::size_t>(table.grenades, rooms.size());
    auto stream = rng::Stream::from_seed(sim.seed, grenades_domain);
    shuffle_end(rooms, count, stream);
    rooms.erase(rooms.begin(), rooms.end() - static_cast<std::ptrdiff_t>(count));
    std::ranges::sort(rooms);
    return rooms;
}

void lay(Sim& sim, Room room, ItemKind kind, std::uint32_t amount) {
    const ItemId number = put_on_floor(sim, kind, amount, item_place(sim, room, kind));
    if (config::traits_of(sim.mode->kind).restocked) sim.refills.push_back({room, kind, amount, number, std::nullopt});
}

}  // namespace

void lay_loot(Sim& sim) {
    const auto table = loot_table(sim);
    if (!table) return;
    const auto& weapons = sim.config->weapons;
    const auto firearms = deal_firearms(sim, *table);
    for (int i = 0; i < qv_cube::room_count(sim.cube.size); ++i) {
        const auto room = Room(i);
        if (room < firearms.size()) {
            const auto* firearm = weapons.firearm(firearms[room]);
            lay(sim, room, config::item_of(firearms[room]), firearm ? firearm->magazine : 0);
        }
        for (std::uint32_t medkit = 0; medkit < weapons.loot.medkits_per_room; ++medkit)
            lay(sim, room, ItemKind::Medkit, 0);
    }
    for (const Room room : deal_grenades(sim, *table)) lay(sim, room, ItemKind::Grenade, 1);
}

Vec3 item_place(const Sim& sim, Room room, ItemKind kind) {
    const auto here = site(sim);
    if (kind == ItemKind::Medkit) return arena::marker_point(here, room, arena::Marker::Medkit);
    if (kind != ItemKind::Grenade) return arena::marker_point(here, room, arena::Marker::Firearm);

    const auto& markers = sim.arena->layouts[room].markers;
    const Vec2 firearm = markers[static_cast<std::size_t>(arena::Marker::Firearm)];
    const Vec2 way = markers[static_cast<std::size_t>(arena::Marker::Medkit)] - firearm;
    const float length = qv_base::length(way);
    if (!(length > 0)) return arena::floor_point(here, room, firearm);
    return arena::floor_point(here, room, firearm + way * (std::min(length / 2, grenade_gap) / length));
}

std::vector<PutItem> room_firearms(const Sim& sim, Room room, const std::array<std::uint32_t, 5>& rounds) {
    auto stream = rng::Stream::keyed(sim.seed, room_firearms_domain, room + (std::uint64_t{1} << 56));
    std::vector<std::uint8_t> kinds{0, 1, 2, 3, 4};
    std::vector<PutItem> items;
    while (items.size() < 2) {
        const auto drawn = kinds.begin() + stream.below(static_cast<std::uint32_t>(kinds.size()));
        items.push_back({.room = room, .kind = static_cast<ItemKind>(*drawn + 1), .amount = rounds[*drawn]});
        kinds.erase(drawn);
    }
    return items;
}

}  // namespace qv_sim::game
