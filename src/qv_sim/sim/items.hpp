#pragma once

#include <cstdint>
#include <optional>
#include <variant>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::sim {

struct Item {
    ItemId number = 0;
    config::ItemKind kind{};
    std::uint32_t amount = 0;  // rounds of a firearm, 1 for a grenade, 0 for a medkit
    Vec3 point;

    friend constexpr bool operator==(const Item&, const Item&) = default;
};

struct ItemTimer {
    Tick at = 0;
    ItemId item = 0;

    friend constexpr bool operator==(ItemTimer, ItemTimer) = default;
};

// A place whose item comes back after it is taken.
struct Refill {
    Room room = 0;
    config::ItemKind kind{};
    std::uint32_t amount = 0;
    std::optional<ItemId> lying;
    std::optional<Tick> due;

    friend constexpr bool operator==(const Refill&, const Refill&) = default;
};

// Rules that want something on the floor queue an order; all are carried out together.
struct PutItem {
    Room room = 0;
    config::ItemKind kind{};
    std::uint32_t amount = 0;
    std::optional<Tick> lifetime = {};
    std::optional<Vec3> from = {};  // it settles below this point, else at the room's place for its kind
};
struct DropLoadout {
    FighterId fighter = no_fighter;
};
struct DropLoot {
    GuardianId guardian = 0;
    Vec3 position, up, facing;  // of the guardian, which is gone by then
    config::ItemKind kind{};
    std::uint32_t amount = 0;
};
struct TeamOut {
    Team team = 0;
};
using AnyDropOrder = std::variant<PutItem, DropLoadout, DropLoot, TeamOut>;
struct DropOrder : AnyDropOrder {
    using AnyDropOrder::AnyDropOrder;
};

}  // namespace qv_sim::sim
