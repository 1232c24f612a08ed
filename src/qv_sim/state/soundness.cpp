#include "qv_sim/state/soundness.hpp"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>
#include <string_view>

#include "qv_base/text.hpp"
#include "qv_cube/cube_fields.hpp"
#include "qv_sim/sim/fighter_fields.hpp"
#include "qv_sim/sim/laid_fields.hpp"
#include "qv_sim/sim/line_fields.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/struck_fields.hpp"

namespace qv_sim::state {
namespace {

using qv_base::Kind;
using qv_base::Type;
using qv_base::type_of;

// In these records a fighter may be `no_fighter`.
constexpr const Type* may_name_nobody[] = {&type_of<Cause>, &type_of<Audience>};
constexpr float max_magnitude = 1e6f;

struct Validator {
    Limits limits;
    std::size_t rooms;

    template <class T>
    static T as(const void* value) {
        T copy;
        std::memcpy(&copy, value, sizeof copy);
        return copy;
    }

    bool move(const void* value) const {
        const auto it = as<qv_cube::Move>(value);
        return it.direction < 2 && it.axis < 3 && it.layer < limits.size;
    }

    template <class Set>
    static bool set_below(const void* value, std::size_t count) {
        return std::ranges::all_of(as<Set>(value), [count](auto number) { return number < count; });
    }

    bool record(const Type& type, const void* value) const {
        if (&type == &type_of<qv_cube::Move>) return move(value);
        if (&type == &type_of<Struck> && !is_valid(limits, as<Struck>(value))) return false;
        if (&type == &type_of<Line> && !is_valid(limits, as<Line>(value))) return false;
        const bool anybody = std::ranges::count(may_name_nobody, &type) > 0;
        return std::ranges::all_of(type.record->fields, [&](const qv_base::Field& field) {
            const void* held = static_cast<const std::byte*>(value) + field.offset;
            const bool nobody = anybody && field.type == &type_of<FighterId> && as<FighterId>(held) == no_fighter;
            return nobody || sound(*field.type, held);
        });
    }

    bool elements(const Type& type, const void* first, std::size_t count) const {
        for (std::size_t i = 0; i < count; ++i)
            if (!sound(type, static_cast<const std::byte*>(first) + i * type.size)) return false;
        return true;
    }

    bool sound(const Type& type, const void* value) const {
        switch (type.kind) {
            case Kind::u8: return &type != &type_of<FighterId> || as<FighterId>(value) < limits.fighters;
            case Kind::u16: return &type != &type_of<Room> || as<Room>(value) < rooms;
            case Kind::f32: return std::abs(as<float>(value)) <= max_magnitude;
            case Kind::enumeration:
                return &type != &type_of<config::ItemKind> ||
                       as<config::ItemKind>(value) != config::ItemKind::Sword;  // which never lies about
            case Kind::record: return record(type, value);
            case Kind::optional: {
                const void* held = type.optional->get(value);
                return !held || sound(*type.element, held);
            }
            case Kind::variant:
                return sound(*type.variant->alternatives[type.variant->index(value)], type.variant->get(value));
            case Kind::list: return elements(*type.element, type.list->data(value), type.list->size(value));
            case Kind::array:
                if (&type == &type_of<FighterSet>) return set_below<FighterSet>(value, limits.fighters);
                if (&type == &type_of<RoomSet>) return set_below<RoomSet>(value, rooms);
                return elements(*type.element, value, type.count);
            default: return true;
        }
    }
};

}  // namespace

bool is_valid(const Limits& limits, const Struck& struck) {
    const bool is_fighter = struck.kind == StruckKind::fighter || struck.kind == StruckKind::photon_shield;
    return !is_fighter || struck.number < limits.fighters;
}

bool is_valid(const Limits& limits, const Line& line) {
    if (line.text_length > line_text_limit || line.number_count > line_number_limit) return false;
    const std::string_view text = line.text();
    if (qv_base::utf8_fault(text)) return false;
    std::size_t gaps = 0;
    for (auto at = text.find("{}"); at != text.npos; at = text.find("{}", at + 2)) ++gaps;
    return gaps <= line.number_count &&
           std::ranges::all_of(std::span(line.numbers).first(line.number_count), [&](const LiveNumber& number) {
               return number.kind != LiveKind::name || number.who < limits.fighters;
           });
}

Limits limits_of(const Sim& sim) { return {sim.fighters.size(), sim.cube.size}; }

bool is_valid(const Limits& limits, const Type& type, const void* value) {
    return Validator{limits, static_cast<std::size_t>(qv_cube::room_count(limits.size))}.sound(type, value);
}

}  // namespace qv_sim::state
