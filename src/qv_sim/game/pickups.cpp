#include "qv_sim/game/pickups.hpp"

#include <algorithm>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/items.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {

namespace {

constexpr float over_floor = 0.1f;  // metres above an item, to the point that has to be in sight

bool may_pick_up(const Sim& sim, const Fighter& fighter) {
    if (!fighter.is_standing() || fighter.conduct != Conduct::plays) return false;
    const auto& turn = sim.calendar->turn;
    return !(turn && turn->fighter == fighter.number && sim.config->modes.player_turn.hands.pick_up);
}

bool sees(const Sim& sim, const Fighter& fighter, Vec3 point) {
    const auto here = site(sim);
    return arena::line_clear(here, arena::For::Sight, middle(sim, fighter),
                             point + geom::up_at(here.arena.shape, point) * over_floor);
}

// What a fighter took of an item; amount 0 if it has no use for it.
struct Taken {
    std::uint32_t amount = 0;
    bool new_weapon = false;
};

Taken take_firearm(const Sim& sim, Fighter& fighter, const Item& item) {
    const auto weapon = static_cast<config::Weapon>(item.kind);
    auto* slot = fighter.gun(weapon);
    if (!slot || item.amount == 0) return {};
    if (!*slot) {
        const auto loaded = std::min(item.amount, firearm(sim, weapon).magazine);
        *slot = Rounds{loaded, item.amount - loaded};
        return {item.amount, true};
    }
    auto& gun = **slot;
    const auto carried = std::uint64_t{gun.loaded} + gun.reserve;
    const auto most = max_rounds(sim, weapon);
    if (carried >= most) return {};
    const auto taken = std::min(item.amount, static_cast<std::uint32_t>(most - carried));
    gun.reserve += taken;
    return {taken};
}

Taken take_grenade(const Sim& sim, Fighter& fighter) {
    if (fighter.grenades >= sim.config->weapons.grenade.max_carried) return {};
    ++fighter.grenades;
    return {1};
}

Taken take_medkit(Sim& sim, Fighter& fighter) {
    const auto healed = heal(sim, fighter, hundredths(sim.config->weapons.loot.medkit_heal), HealSource::medkit);
    if (healed > 0) charge_bar(sim, fighter.number, BarGain::healed, healed);
    return {static_cast<std::uint32_t>(healed)};
}

Taken take(Sim& sim, Fighter& fighter, const Item& item) {
    if (item.kind == config::ItemKind::Medkit) return take_medkit(sim, fighter);
    if (item.kind == config::ItemKind::Grenade) return take_grenade(sim, fighter);
    return take_firearm(sim, fighter, item);
}

// The first item at a fighter's feet, from index `from` on. A hot loop: every fighter checks every item every tick.
std::size_t next_near(const Sim& sim, const Fighter& fighter, std::size_t from) {
    const Vec3 feet = fighter.motion.position;
    const float reach = sim.config->weapons.loot.pickup_radius * sim.config->weapons.loot.pickup_radius;
    const auto first = sim.items.begin();
    const auto near = std::find_if(first + static_cast<std::ptrdiff_t>(from), sim.items.end(), [&](const Item& item) {
        const Vec3 off = item.point - feet;
        return dot(off, off) <= reach;
    });
    return static_cast<std::size_t>(near - first);
}

// Everything within reach, in order of number.
void pick_up(Sim& sim, Fighter& fighter) {
    for (std::size_t i = next_near(sim, fighter, 0); i < sim.items.size(); i = next_near(sim, fighter, i)) {
        const Item item = sim.items[i];
        const auto taken = sees(sim, fighter, item.point) ? take(sim, fighter, item) : Taken{};
        const bool in_part = item.kind < config::ItemKind::Medkit && taken.amount < item.amount;
        const bool gone = taken.amount > 0 && !in_part;
        if (taken.amount > 0)
            sim.events.push_back(
                PickedUp{fighter.number, item.number, item.kind, taken.amount, taken.new_weapon, gone});
        if (gone) {
            take_from_floor(sim, item.number);
            continue;
        }
        if (taken.amount > 0) take_part_from_floor(sim, item.number, taken.amount);
        ++i;
    }
}

}  // namespace

void pick_up_items(Sim& sim) {
    const std::size_t count = sim.fighters.size();
    if (sim.items.empty()) return;
    for (std::size_t i = 0; i < count; ++i) {
        auto& fighter = sim.fighters[(sim.tick % count + i) % count];
        if (may_pick_up(sim, fighter)) pick_up(sim, fighter);
    }
}

}  // namespace qv_sim::game
