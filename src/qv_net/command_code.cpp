#include "qv_net/command_code.hpp"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <optional>

#include "qv_base/numbers.hpp"
#include "qv_sim/state/wire.hpp"

namespace qv_net {
namespace {

using qv_base::ByteReader;
using qv_base::ByteWriter;
using qv_base::round_half_away;
using qv_sim::sim::Vec2;
using qv_sim::sim::Vec3;
using qv_sim::state::PackedDirection;

std::uint32_t bits(float x) { return std::bit_cast<std::uint32_t>(x); }
std::array<std::uint32_t, 3> bits(Vec3 v) { return {bits(v.x), bits(v.y), bits(v.z)}; }
std::int32_t difference(std::uint32_t from, std::uint32_t to) { return static_cast<std::int32_t>(to - from); }

// --- The wish: keys give one of nine values for each direction, a stick gives 127ths ---

constexpr std::array<float, 9> wish_values = {0,    1,     -1,          0.70710677f, -0.70710677f,
                                              0.5f, -0.5f, 0.35355338f, -0.35355338f};
enum WishCode : std::uint8_t { wish_step = 13, wish_same = 14, wish_raw = 15 };
constexpr float wish_steps = 127;

struct Wish {
    std::uint8_t code = wish_same;
    std::int8_t step = 0;
    float raw = 0;
};

Wish wish_of(float x) {
    const auto value = std::ranges::find(wish_values, bits(x), [](float v) { return bits(v); });
    if (value != wish_values.end()) return {.code = static_cast<std::uint8_t>(value - wish_values.begin())};
    if (std::abs(x) <= 1) {
        const auto step = static_cast<std::int8_t>(round_half_away(x * wish_steps));
        if (bits(static_cast<float>(step) / wish_steps) == bits(x)) return {.code = wish_step, .step = step};
    }
    return {.code = wish_raw, .raw = x};
}

Wish wish_change(float before, float now) { return bits(before) == bits(now) ? Wish{} : wish_of(now); }

void write_wish(ByteWriter out, const Wish& wish) {
    if (wish.code == wish_step) out.fixed(wish.step);
    if (wish.code == wish_raw) out.fixed(wish.raw);
}

std::string_view read_wish(ByteReader& reader, std::uint8_t code, float& x) {
    if (code < wish_values.size()) {
        x = wish_values[code];
        return {};
    }
    if (code == wish_same) return {};
    if (code == wish_step) {
        const auto step = reader.fixed<std::int8_t>();
        if (reader.ok() && (step == 0 || std::abs(step) > 126)) return "wish grid step";
        x = static_cast<float>(step) / wish_steps;
        return {};
    }
    if (code != wish_raw) return "wish code";
    x = reader.fixed<float>();
    return reader.ok() && wish_of(x).code != wish_raw ? "raw wish value has a code" : "";
}

// --- The look: a difference for each component, or for each of its two octahedral coordinates ---

enum LookHeader : std::uint8_t { look_zero = 0x40, look_on_grid = 0x80 };
constexpr int grid_middle = 32767;

std::array<std::uint16_t, 2> grid_place(Vec3 look) {
    const auto packed = qv_sim::state::pack_direction(look);
    return {static_cast<std::uint16_t>(packed[0] + grid_middle), static_cast<std::uint16_t>(packed[1] + grid_middle)};
}

Vec3 look_at(std::array<std::uint16_t, 2> place) {
    const auto half = [](std::uint16_t at) {
        return static_cast<std::int16_t>(std::min<int>(at, 2 * grid_middle) - grid_middle);
    };
    return qv_sim::state::unpack_direction(PackedDirection{half(place[0]), half(place[1])});
}

// How many bytes a difference takes: upper ones that only repeat its sign are left out.
std::uint8_t component_size(std::int32_t delta) {
    if (delta == 0) return 0;
    if (delta == static_cast<std::int16_t>(delta)) return 2;
    constexpr std::int32_t limit = 1 << 23;
    return delta >= -limit && delta < limit ? 3 : 4;
}
std::uint8_t grid_size(std::int16_t delta) { return delta == 0 ? 0 : delta == static_cast<std::int8_t>(delta) ? 1 : 2; }

void write_look(ByteWriter out, Vec3 before, Vec3 now) {
    if (bits(now) == bits(Vec3{})) return out.fixed(look_zero);

    std::array<std::int32_t, 3> deltas{};
    std::size_t size = 0;
    for (std::size_t i = 0; i < 3; ++i) {
        deltas[i] = difference(bits(before)[i], bits(now)[i]);
        size += component_size(deltas[i]);
    }

    const auto place = grid_place(now);
    if (bits(look_at(place)) == bits(now)) {
        const auto from = grid_place(before);
        std::array<std::int16_t, 2> steps{};
        for (std::size_t i = 0; i < 2; ++i) steps[i] = static_cast<std::int16_t>(place[i] - from[i]);
        const std::array sizes = {grid_size(steps[0]), grid_size(steps[1])};
        if (sizes[0] + sizes[1] > 0 && std::size_t{sizes[0]} + sizes[1] < size) {
            out.fixed(static_cast<std::uint8_t>(look_on_grid | sizes[0] | sizes[1] << 2));
            for (std::size_t i = 0; i < 2; ++i) out.raw(&steps[i], sizes[i]);
            return;
        }
    }

    std::uint8_t header = 0;
    for (std::size_t i = 0; i < 3; ++i)
        if (const auto bytes = component_size(deltas[i]); bytes > 0)
            header |= static_cast<std::uint8_t>((bytes - 1) << 2 * i);
    out.fixed(header);
    for (std::size_t i = 0; i < 3; ++i) {
        const auto bytes = component_size(deltas[i]);
        const auto whole = bits(now)[i];
        out.raw(bytes == 4 ? static_cast<const void*>(&whole) : &deltas[i], bytes);
    }
}

std::string_view read_grid_look(ByteReader& reader, std::uint8_t header, Vec3& look) {
    if (header & 0x70) return "grid look header";
    auto place = grid_place(look);
    bool changed = false;
    for (std::size_t i = 0; i < 2; ++i) {
        const int bytes = header >> 2 * i & 3;
        if (bytes == 3) return "grid look code";
        if (bytes == 0) continue;
        changed = true;
        const std::int16_t delta = bytes == 1 ? reader.fixed<std::int8_t>() : reader.fixed<std::int16_t>();
        if (reader.ok() && grid_size(delta) != bytes) return bytes == 1 ? "zero grid delta" : "grid delta fits 8 bits";
        place[i] = static_cast<std::uint16_t>(place[i] + delta);
    }
    if (!changed) return "look flag without a change";
    look = look_at(place);
    return {};
}

std::int32_t read_delta(ByteReader& reader, int bytes) {
    if (bytes == 2) return reader.fixed<std::int16_t>();
    const auto low = reader.fixed<std::uint16_t>();
    return reader.fixed<std::int8_t>() * 65536 + low;
}

std::string_view read_look(ByteReader& reader, Vec3& look) {
    const auto header = reader.fixed<std::uint8_t>();
    if (!reader.ok()) return {};
    if (header & look_on_grid) return read_grid_look(reader, header, look);
    if (header == look_zero) {
        look = {};
        return {};
    }
    if (header & look_zero) return "look header";
    if (header == 0) return "look flag without a change";
    for (std::size_t i = 0; i < 3; ++i) {
        const int tag = header >> 2 * i & 3;
        if (tag == 0) continue;
        if (tag == 3) {
            look[i] = reader.fixed<float>();
            continue;
        }
        const auto delta = read_delta(reader, tag + 1);
        if (reader.ok() && component_size(delta) != tag + 1)
            return tag == 1 ? "zero look delta" : "look delta fits 16 bits";
        look[i] = std::bit_cast<float>(bits(look[i]) + static_cast<std::uint32_t>(delta));
    }
    return {};
}

// --- Keys: a bit each in two bytes, the second only when one of its bits is set ---

enum FirstByte : std::uint8_t { has_wish = 0x10, has_look = 0x20, has_weapon = 0x40, has_more = 0x80 };
enum SecondByte : std::uint8_t { has_ability = 0x04, has_twist = 0x20, no_such_key = 0x80 };

struct Key {
    bool Command::*pressed;
    std::uint8_t bit;
};
constexpr Key first_keys[] = {
    {&Command::jump, 0x01}, {&Command::fire, 0x02}, {&Command::reload, 0x04}, {&Command::crouch, 0x08}};
constexpr Key second_keys[] = {{&Command::use_ability, 0x01},
                               {&Command::ultimate, 0x02},
                               {&Command::strike, 0x08},
                               {&Command::grenade, 0x10},
                               {&Command::wave, 0x40}};

template <std::size_t N>
std::uint8_t pressed(const Command& command, const Key (&keys)[N]) {
    std::uint8_t byte = 0;
    for (const auto& key : keys)
        if (command.*key.pressed) byte |= key.bit;
    return byte;
}
template <std::size_t N>
void press(Command& command, const Key (&keys)[N], std::uint8_t byte) {
    for (const auto& key : keys) command.*key.pressed = byte & key.bit;
}

}  // namespace

void write_command(Bytes& bytes, const Command& previous, const Command& command) {
    ByteWriter out{bytes};
    const auto x = wish_change(previous.wish.x, command.wish.x);
    const auto y = wish_change(previous.wish.y, command.wish.y);
    const bool wish = x.code != wish_same || y.code != wish_same;
    const bool look = bits(previous.look) != bits(command.look);

    auto more = pressed(command, second_keys);
    if (command.ability) more |= has_ability;
    if (command.twist) more |= has_twist;
    auto first = pressed(command, first_keys);
    if (wish) first |= has_wish;
    if (look) first |= has_look;
    if (command.weapon != 0) first |= has_weapon;
    if (more != 0) first |= has_more;

    out.fixed(first);
    if (more != 0) out.fixed(more);
    if (command.ability) out.fixed(*command.ability);
    if (command.twist) out.fixed(qv_cube::to_byte(*command.twist));
    if (command.weapon != 0) out.fixed(command.weapon);
    if (wish) {
        out.fixed(static_cast<std::uint8_t>(x.code | y.code << 4));
        write_wish(out, x);
        write_wish(out, y);
    }
    if (look) write_look(out, previous.look, command.look);
}

std::string_view read_command(ByteReader& reader, Command& command) {
    const auto first = reader.fixed<std::uint8_t>();
    const auto more = first & has_more ? reader.fixed<std::uint8_t>() : std::uint8_t{0};
    if (!reader.ok()) return "short";
    if (first & has_more && (more == 0 || more & no_such_key)) return "more keys";

    Command next{.wish = command.wish, .look = command.look};
    press(next, first_keys, first);
    press(next, second_keys, more);
    if (more & has_ability) {
        const auto ability = reader.fixed<std::uint8_t>();
        if (ability >= qv_sim::config::ability_count) return "ability";
        next.ability = static_cast<qv_sim::config::Ability>(ability);
    }
    if (more & has_twist) {
        next.twist = qv_cube::move_from_byte(reader.fixed<std::uint8_t>());
        if (!next.twist) return "move";
    }
    if (first & has_weapon) {
        next.weapon = reader.fixed<std::uint8_t>();
        if (reader.ok() && next.weapon == 0) return "weapon slot flag with slot 0";
    }
    if (first & has_wish) {
        const auto codes = reader.fixed<std::uint8_t>();
        if (codes == (wish_same | wish_same << 4)) return "wish flag without a change";
        if (const auto fault = read_wish(reader, codes & 15, next.wish.x); !fault.empty()) return fault;
        if (const auto fault = read_wish(reader, codes >> 4, next.wish.y); !fault.empty()) return fault;
    }
    if (first & has_look)
        if (const auto fault = read_look(reader, next.look); !fault.empty()) return fault;
    if (!reader.ok()) return "short";
    command = next;
    return {};
}

Command sanitized(Command command) {
    constexpr std::uint8_t last_weapon = 6;
    for (float* part : {&command.wish.x, &command.wish.y})
        if (!(std::abs(*part) <= 1)) *part = 0;
    const auto& look = command.look;
    const bool within = std::abs(look.x) <= 2 && std::abs(look.y) <= 2 && std::abs(look.z) <= 2;
    if (!within || !(dot(look, look) >= 0.01f)) command.look = {};
    if (command.weapon > last_weapon) command.weapon = 0;
    return command;
}

Vec2 snap_to_grid(Vec2 wish) {
    for (float* part : {&wish.x, &wish.y}) {
        if (!std::isfinite(*part)) *part = 0;
        const auto value = std::ranges::find(wish_values, *part);
        *part = value != wish_values.end() ? *value
                                           : round_half_away(std::clamp(*part, -1.0f, 1.0f) * wish_steps) / wish_steps;
    }
    return wish;
}

Command held(const Command& command) {
    return {.wish = command.wish,
            .look = command.look,
            .jump = command.jump,
            .fire = command.fire,
            .crouch = command.crouch};
}

}  // namespace qv_net
