#include <algorithm>
#include <variant>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/fallen.hpp"
#include "qv_sim/game/items.hpp"
#include "qv_sim/game/loot.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/training.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

// Carries out the orders to put items on the floor.
namespace qv_sim::game {

namespace {

constexpr float loot_ring = 0.7f;  // metres from where the guardian stood
constexpr float lift = 0.1f;
constexpr float deepest = 200;

Vec3 floor_below(const Sim& sim, Vec3 point, Vec3 up) {
    const Vec3 from = point + up * lift;
    const auto floor = arena::cast_ray(site(sim), arena::For::Throw, from, -up, deepest);
    return floor ? from - up * floor->distance : point;
}

void vanish_after(Sim& sim, ItemId item, std::optional<Tick> lifetime) {
    if (lifetime) sim.item_timers.push_back({qv_base::add_ticks(sim.tick, *lifetime), item});
}

std::optional<Tick> drop_lifetime(const Sim& sim) {
    if (!config::traits_of(sim.mode->kind).restocked) return std::nullopt;
    return sim.config->modes.deathmatch.drop_lifetime;
}

void put(Sim& sim, const PutItem& order) {
    auto point = order.from ? arena::settle_point(site(sim), order.room, *order.from) : std::nullopt;
    if (!point) point = item_place(sim, order.room, order.kind);
    const auto number = put_on_floor(sim, order.kind, order.amount, *point);
    vanish_after(sim, number, order.lifetime);
    sim.events.push_back(ItemLaid{order.room, number, order.kind, order.amount});
}

void drop_loadout(Sim& sim, FighterId number) {
    auto& fighter = sim.fighters[number];
    if (fighter.in_play) return;
    const Vec3 point = floor_below(sim, fighter.motion.position, fighter.motion.up);
    const auto drop = [&](config::ItemKind kind, std::uint32_t amount) {
        const auto item = put_on_floor(sim, kind, amount, point);
        vanish_after(sim, item, drop_lifetime(sim));
        return item;
    };
    for (std::size_t i = 0; i < fighter.guns.size(); ++i) {
        auto& gun = fighter.guns[i];
        const auto rounds = gun ? qv_base::saturate<std::uint32_t>(std::uint64_t{gun->loaded} + gun->reserve) : 0;
        const auto kind = static_cast<config::ItemKind>(i + 1);
        if (rounds > 0) sim.events.push_back(ItemDropped{number, drop(kind, rounds), kind, rounds});
        gun.reset();
    }
    for (; fighter.grenades > 0; --fighter.grenades)
        sim.events.push_back(GrenadeDropped{number, drop(config::ItemKind::Grenade, 1)});
}

// A guardian's loot lies in a ring round the place where it died. `index` is that of the order.
void drop_loot(Sim& sim, const DropLoot& order, std::size_t index) {
    std::size_t place = 0, count = 0;
    for (std::size_t i = 0; i < sim.drop_orders.size(); ++i) {
        const auto* loot = std::get_if<DropLoot>(&sim.drop_orders[i]);
        if (!loot || loot->guardian != order.guardian) continue;
        if (i < index) ++place;
        ++count;
    }
    const auto [forward, side] = geom::frame_basis(order.up, order.facing);
    const auto [sin, cos] = geom::sin_cos_deg(static_cast<float>(place) * 360 / static_cast<float>(count));
    const Vec3 over = order.position + (forward * cos + side * sin) * loot_ring;
    const auto number = put_on_floor(sim, order.kind, order.amount, floor_below(sim, over, order.up));
    const bool comes_back = sim.mode->kind == config::GameMode::Training;
    vanish_after(sim, number, comes_back ? std::optional{mode::training_respawn_time} : drop_lifetime(sim));
    sim.events.push_back(GuardianLoot{order.guardian, number, order.kind, order.amount});
}

}  // namespace

void carry_out_drops(Sim& sim, TickContext&) {
    // By index, because finish_team appends further orders.
    for (std::size_t i = 0; i < sim.drop_orders.size(); ++i) {
        const DropOrder order = sim.drop_orders[i];
        if (const auto* item = std::get_if<PutItem>(&order)) put(sim, *item);
        if (const auto* loadout = std::get_if<DropLoadout>(&order)) drop_loadout(sim, loadout->fighter);
        if (const auto* loot = std::get_if<DropLoot>(&order)) drop_loot(sim, *loot, i);
        if (const auto* out = std::get_if<TeamOut>(&order)) finish_team(sim, out->team);
    }
    sim.drop_orders.clear();
}

}  // namespace qv_sim::game
