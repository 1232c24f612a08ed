#include "qv_netplay/correction.hpp"

#include <cstring>
#include <type_traits>

#include "qv_base/digest.hpp"
#include "qv_sim/sim/fighter_fields.hpp"

namespace qv_netplay {
namespace {

using qv_base::Field;
using qv_base::Kind;
using qv_base::Type;
using qv_base::type_of;

static_assert(std::is_trivially_copyable_v<qv_sim::state::OwnFighter>);

template <class Number>
void move_by_difference(void* now, const void* predicted, const void* truth) {
    const auto value = [](const void* at) {
        Number number;
        std::memcpy(&number, at, sizeof(number));
        return std::int64_t{number};
    };
    const auto moved = qv_base::saturate<Number>(value(now) + value(truth) - value(predicted));
    std::memcpy(now, &moved, sizeof(moved));
}

bool correct(const Field& field, void* now, const void* predicted, const void* truth);

bool correct_fields(const Type& record, void* now, const void* predicted, const void* truth) {
    bool wrong = false;
    for (const auto& field : record.record->fields)
        wrong |= correct(field, static_cast<std::byte*>(now) + field.offset,
                         static_cast<const std::byte*>(predicted) + field.offset,
                         static_cast<const std::byte*>(truth) + field.offset);
    return wrong;
}

bool correct(const Field& field, void* now, const void* predicted, const void* truth) {
    const Type& type = *field.type;
    if (std::memcmp(predicted, truth, type.size) == 0 || field.name == "motion") return false;
    if (type.kind == Kind::record) return correct_fields(type, now, predicted, truth);
    if (!type.plain && qv_base::difference_of(type, predicted, truth).empty()) return false;
    const bool is_count = &type != &type_of<qv_sim::sim::FighterId> && &type != &type_of<qv_sim::sim::Room>;
    if (is_count && type.kind == Kind::u8)
        move_by_difference<std::uint8_t>(now, predicted, truth);
    else if (is_count && type.kind == Kind::u16)
        move_by_difference<std::uint16_t>(now, predicted, truth);
    else if (is_count && type.kind == Kind::u32)
        move_by_difference<std::uint32_t>(now, predicted, truth);
    else if (is_count && type.kind == Kind::i32)
        move_by_difference<std::int32_t>(now, predicted, truth);
    else
        std::memcpy(now, truth, type.size);
    return true;
}

}  // namespace

bool correct(qv_sim::state::OwnFighter& now, const qv_sim::state::OwnFighter& predicted,
             const qv_sim::state::OwnFighter& truth) {
    bool wrong = correct_fields(type_of<qv_sim::sim::Fighter>, &now.fighter, &predicted.fighter, &truth.fighter);
    const auto adopt = [&](auto& present, const auto& then, const auto& told) {
        if (then == told) return;
        present = told;
        wrong = true;
    };
    adopt(now.sensed, predicted.sensed, truth.sensed);
    adopt(now.effects, predicted.effects, truth.effects);
    adopt(now.marked, predicted.marked, truth.marked);
    return wrong;
}

}  // namespace qv_netplay
