#include "qv_sim/game/items.hpp"

#include <algorithm>
#include <limits>
#include <utility>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/loot.hpp"
#include "qv_sim/game/pickups.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

namespace {

// Null when no item of this number lies on the floor.
Item* find_item(Sim& sim, ItemId number) {
    const auto item = std::ranges::lower_bound(sim.items, number, {}, &Item::number);
    return item != sim.items.end() && item->number == number ? &*item : nullptr;
}

void vanish(Sim& sim, ItemId number) {
    const auto* item = find_item(sim, number);
    if (!item) return;
    sim.items.erase(sim.items.begin() + (item - sim.items.data()));
    sim.events.push_back(ItemVanished{number});
}

void end_timers(Sim& sim) {
    std::erase_if(sim.item_timers, [&](const ItemTimer& timer) {
        if (sim.tick < timer.at) return false;
        vanish(sim, timer.item);
        return true;
    });
}

void restock(Sim& sim) {
    for (auto& refill : sim.refills) {
        if (!refill.due || sim.tick < *refill.due) continue;
        refill.due.reset();
        if (refill.lying) vanish(sim, *refill.lying);
        refill.lying = put_on_floor(sim, refill.kind, refill.amount, item_place(sim, refill.room, refill.kind));
        sim.events.push_back(ItemReturned{refill.room, *refill.lying, refill.kind, refill.amount});
    }
}

// Starts the time until an item comes back, once the first of it is taken. Null if it didn't come with the map.
Refill* begin_refill(Sim& sim, ItemId number) {
    const auto refill = std::ranges::find(sim.refills, std::optional{number}, &Refill::lying);
    if (refill == sim.refills.end()) return nullptr;
    if (config::traits_of(sim.mode->kind).restocked && !refill->due)
        refill->due = qv_base::add_ticks(sim.tick, sim.config->modes.deathmatch.restock);
    return &*refill;
}

}  // namespace

void tick_items(Sim& sim, TickContext&) {
    end_timers(sim);
    restock(sim);
    pick_up_items(sim);
}

ItemId put_on_floor(Sim& sim, config::ItemKind kind, std::uint32_t amount, Vec3 point) {
    constexpr std::size_t numbers = std::size_t{std::numeric_limits<std::uint16_t>::max()} + 1;
    if (sim.items.size() >= numbers) {  // the oldest item gives way
        const ItemId oldest = sim.next_item;
        take_from_floor(sim, oldest);
        sim.events.push_back(ItemVanished{oldest});
    }
    ItemId number = sim.next_item;
    auto place = std::ranges::lower_bound(sim.items, number, {}, &Item::number);
    while (place != sim.items.end() && place->number == number)
        if (++place, ++number == 0) place = sim.items.begin();
    sim.items.insert(place, {number, kind, amount, point});
    sim.next_item = ItemId(number + 1);
    return number;
}

void take_from_floor(Sim& sim, ItemId number) {
    if (const auto* item = find_item(sim, number)) sim.items.erase(sim.items.begin() + (item - sim.items.data()));
    const auto timer = std::ranges::find(sim.item_timers, number, &ItemTimer::item);
    if (timer != sim.item_timers.end()) sim.item_timers.erase(timer);
    if (Refill* refill = begin_refill(sim, number)) refill->lying.reset();
}

void take_part_from_floor(Sim& sim, ItemId number, std::uint32_t amount) {
    find_item(sim, number)->amount -= amount;
    begin_refill(sim, number);
}

}  // namespace qv_sim::game
