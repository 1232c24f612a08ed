#include "qv_sim/state/soundness.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <string_view>

#include "qv_cube/cube_fields.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::state {
namespace {

using qv_base::Kind;
using qv_base::Type;

constexpr std::array<std::string_view, 11> fighter_names = {"fighter", "owner",  "source", "target",   "shooter", "by",
                                                            "raiser",  "threat", "winner", "attacker", "rammer"};
constexpr std::array<std::string_view, 6> room_names = {"room",      "rooms",      "goal_room",
                                                        "last_room", "final_room", "rammed_in"};
// In these records a fighter may be nobody.
constexpr std::array<std::string_view, 3> for_anybody = {"Cause", "Audience", "Effect"};
constexpr float far_away = 1e6f;

struct Walk {
    Limits limits;
    std::size_t rooms;

    template <class T>
    static T as(const void* value) {
        T copy;
        std::memcpy(&copy, value, sizeof copy);
        return copy;
    }

    bool fighter(std::string_view record, const void* value) const {
        const auto number = as<FighterId>(value);
        return number < limits.fighters || (number == no_fighter && std::ranges::count(for_anybody, record));
    }

    bool move(const void* value) const {
        const auto it = as<qv_cube::Move>(value);
        return it.direction < 2 && it.axis < 3 && it.layer < limits.size;
    }

    // Sets of fighters and of rooms are arrays of words.
    template <std::size_t n>
    static bool set_below(const void* value, std::size_t count) {
        const auto set = as<qv_base::BitSet<n>>(value);
        return std::ranges::all_of(set, [count](auto number) { return number < count; });
    }

    bool record(const Type& type, const void* value) const {
        if (&type == &qv_base::type_of<qv_cube::Move>) return move(value);
        const std::string_view name = type.record->name;
        return std::ranges::all_of(type.record->fields, [&](const qv_base::Field& field) {
            return sound(*field.type, static_cast<const std::byte*>(value) + field.offset, name, field.name);
        });
    }

    bool elements(const Type& type, const void* first, std::size_t count, std::string_view record,
                  std::string_view name) const {
        for (std::size_t i = 0; i < count; ++i)
            if (!sound(type, static_cast<const std::byte*>(first) + i * type.size, record, name)) return false;
        return true;
    }

    bool sound(const Type& type, const void* value, std::string_view record_name, std::string_view name) const {
        switch (type.kind) {
            case Kind::u8: return !names_fighter(name) || fighter(record_name, value);
            case Kind::u16: return !names_room(name) || as<Room>(value) < rooms;
            case Kind::f32: return std::abs(as<float>(value)) <= far_away;
            case Kind::enumeration:
                return &type != &qv_base::type_of<config::ItemKind> ||
                       as<config::ItemKind>(value) != config::ItemKind::Sword;  // which never lies about
            case Kind::record: return record(type, value);
            case Kind::optional: {
                const void* held = type.optional->get(value);
                return !held || sound(*type.element, held, record_name, name);
            }
            case Kind::variant:
                return sound(*type.variant->alternatives[type.variant->index(value)], type.variant->get(value), {}, {});
            case Kind::list:
                return elements(*type.element, type.list->data(value), type.list->size(value), record_name, name);
            case Kind::array:
                if (&type == &qv_base::type_of<FighterSet>) return set_below<256>(value, limits.fighters);
                if (&type == &qv_base::type_of<RoomSet>) return set_below<640>(value, rooms);
                return elements(*type.element, value, type.count, record_name, name);
            default: return true;
        }
    }
};

}  // namespace

bool names_fighter(std::string_view field) { return std::ranges::count(fighter_names, field) > 0; }
bool names_room(std::string_view field) { return std::ranges::count(room_names, field) > 0; }

Limits limits_of(const Sim& sim) { return {sim.fighters.size(), sim.cube.size}; }

bool is_sound(const Limits& limits, const Type& type, const void* value) {
    return Walk{limits, static_cast<std::size_t>(qv_cube::room_count(limits.size))}.sound(type, value, {}, {});
}

}  // namespace qv_sim::state
