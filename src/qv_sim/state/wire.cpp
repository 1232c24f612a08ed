#include "qv_sim/state/wire.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_cube/shape.hpp"
#include "qv_sim/sim/fighter_fields.hpp"

namespace qv_sim::state {
namespace {

using qv_base::round_half_away;
using qv_base::saturate;

constexpr float direction_steps = 32767;

std::int16_t step_of(float component) { return saturate<std::int16_t>(round_half_away(direction_steps * component)); }

float sign(float x) { return x < 0 ? -1.0f : 1.0f; }

// Octahedral encoding: an octahedron is unfolded into a square, with its lower half in the corners.
Vec2 fold(Vec2 p) { return {(1 - std::abs(p.y)) * sign(p.x), (1 - std::abs(p.x)) * sign(p.y)}; }

// What was struck is one byte: the first code of its kind plus its number, which is clamped to a limit.
struct StruckCode {
    StruckKind kind;
    std::uint8_t first;
    std::uint8_t most;
};
constexpr StruckCode struck_codes[] = {
    {StruckKind::floor, 0, 0},       {StruckKind::cut_plane, 1, 0},         {StruckKind::seam_wall, 2, 0},
    {StruckKind::fence, 3, 0},       {StruckKind::nothing, 4, 0},           {StruckKind::helper, 5, 0},
    {StruckKind::piece, 8, 55},      {StruckKind::guardian, 0x40, 31},      {StruckKind::guardian_shield, 0x60, 31},
    {StruckKind::fighter, 0x80, 63}, {StruckKind::photon_shield, 0xC0, 63},
};

std::uint8_t code_of(Struck struck) {
    const auto& code = *std::ranges::find(struck_codes, struck.kind, &StruckCode::kind);
    return static_cast<std::uint8_t>(code.first + std::min<std::uint16_t>(struck.number, code.most));
}

std::optional<Struck> struck_of(std::uint8_t byte) {
    for (const auto& code : struck_codes)
        if (byte >= code.first && byte <= code.first + code.most)
            return Struck{code.kind, static_cast<std::uint16_t>(byte - code.first)};
    return std::nullopt;
}

}  // namespace

PackedDirection pack_direction(Vec3 direction) {
    const float sum = std::abs(direction.x) + std::abs(direction.y) + std::abs(direction.z);
    if (sum == 0 || !std::isfinite(sum)) return {};
    Vec2 p{direction.x / sum, direction.y / sum};
    if (direction.z / sum < 0) p = fold(p);
    return {step_of(p.x), step_of(p.y)};
}

Vec3 unpack_direction(PackedDirection packed) {
    Vec2 p{static_cast<float>(packed[0]) / direction_steps, static_cast<float>(packed[1]) / direction_steps};
    const float z = 1 - std::abs(p.x) - std::abs(p.y);
    if (z < 0) p = fold(p);
    const Vec3 direction{p.x, p.y, z};
    return direction / length(direction);
}

void Wire::bits(std::initializer_list<bool*> flags) {
    std::uint8_t byte = 0;
    int bit = 0;
    for (const bool* flag : flags) byte |= static_cast<std::uint8_t>(*flag << bit++);
    fixed(byte);
    if (!reads()) return;
    require(byte >> flags.size() == 0);
    for (bool* flag : flags) {
        *flag = byte & 1;
        byte >>= 1;
    }
}

void Wire::number(float& value) {
    fixed(value);
    if (reads()) require(std::isfinite(value));
}

void Wire::vector(Vec3& value) {
    for (float* component : {&value.x, &value.y, &value.z}) number(*component);
}

void Wire::hundredths(Vec3& value) {
    for (float* component : {&value.x, &value.y, &value.z}) {
        auto steps = saturate<std::int16_t>(round_half_away(*component * 100));
        fixed(steps);
        if (reads()) *component = static_cast<float>(steps) / 100;
    }
}

void Wire::tenths(Vec3& value) {
    constexpr std::int8_t most = 127;
    for (float* component : {&value.x, &value.y, &value.z}) {
        auto steps = std::max<std::int8_t>(saturate<std::int8_t>(round_half_away(*component * 10)), -most);
        fixed(steps);
        if (reads()) *component = static_cast<float>(steps) / 10;
    }
}

void Wire::direction(Vec3& value) {
    auto packed = pack_direction(value);
    for (auto& part : packed) fixed(part);
    if (reads()) value = unpack_direction(packed);
}

void Wire::hundredths(float& value) {
    auto steps = saturate<std::uint16_t>(round_half_away(value * 100));
    fixed(steps);
    if (reads()) value = static_cast<float>(steps) / 100;
}

void Wire::unit_component(float& value) {
    auto steps = step_of(value);
    fixed(steps);
    if (reads()) value = static_cast<float>(steps) / direction_steps;
}

void Wire::fighter(FighterId& value) {
    fixed(value);
    if (reads()) require(value < limits_.fighters);
}

void Wire::optional_fighter(std::optional<FighterId>& value) {
    auto number = value.value_or(no_fighter);
    fixed(number);
    if (!reads()) return;
    require(number == no_fighter || number < limits_.fighters);
    value.reset();
    if (number != no_fighter) value = number;
}

void Wire::room(Room& value) {
    qv_base::invariant(value < 256, "the network plays Cubes whose rooms fit a byte");
    as<std::uint8_t>(value);
    if (reads()) require(value < qv_cube::room_count(limits_.size));
}

void Wire::move(qv_cube::Move& value) {
    auto byte = qv_cube::to_byte(value);
    fixed(byte);
    if (!reads()) return;
    const auto move = qv_cube::move_from_byte(byte);
    require(move && move->layer < limits_.size);
    if (ok()) value = *move;
}

void Wire::fighters(FighterSet& value) {
    for (auto& word : value.words) fixed(word);
    if (reads()) require(std::ranges::all_of(value, [&](auto fighter) { return fighter < limits_.fighters; }));
}

void Wire::cause(Cause& value) {
    kind(value.kind);
    if (!ok()) return;
    switch (value.kind) {
        case CauseKind::weapon:
        case CauseKind::strike: fighter(value.fighter); return kind(value.weapon);
        case CauseKind::grenade:
        case CauseKind::ram:
        case CauseKind::ultimate: return fighter(value.fighter);
        case CauseKind::guardian: fixed(value.guardian); return flag(value.thorns);
        default: return;
    }
}

void Wire::struck(Struck& value) {
    auto byte = code_of(value);
    fixed(byte);
    if (!reads()) return;
    const auto read = struck_of(byte);
    require(read && is_valid(limits_, *read));
    if (read) value = *read;
}

void Wire::shield(Shield& value) {
    kind(value.phase);
    fixed(value.left);
}

}  // namespace qv_sim::state
