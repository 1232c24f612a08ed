#include "qv_match/journal.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>

#include "qv_base/invariant.hpp"
#include "qv_match/host.hpp"
#include "qv_sim/state/save.hpp"

namespace qv_match {
namespace {

using qv_base::ByteFault;
using qv_base::ByteReader;
using qv_base::ByteWriter;
using qv_sim::sim::Command;

constexpr std::array<std::uint8_t, 4> mark{'Q', 'V', 'R', 'P'};
constexpr std::uint16_t oldest = 12, with_twists = 13, with_waves = 14, newest = with_waves;

std::vector<SeatNumber> recorded_seats(const MatchSpec& spec) {
    std::vector<SeatNumber> seats;
    for (std::size_t i = 0; i < spec.seats.size(); ++i)
        if (!spec.seats[i].is_bot()) seats.push_back(static_cast<SeatNumber>(i));
    return seats;
}

float read_number(ByteReader& reader) {
    const auto value = reader.fixed<float>();
    if (!std::isfinite(value)) reader.fail(ByteFault::refused);
    return value;
}

Command read_command(ByteReader& reader, std::uint16_t format) {
    Command command;
    for (float* number : {&command.wish.x, &command.wish.y, &command.look.x, &command.look.y, &command.look.z})
        *number = read_number(reader);
    command.jump = reader.boolean();
    command.fire = reader.boolean();
    command.reload = reader.boolean();
    command.weapon = reader.fixed<std::uint8_t>();
    if (command.weapon > qv_sim::config::weapon_count) reader.fail(ByteFault::bad_enumeration);
    command.crouch = reader.boolean();
    command.use_ability = reader.boolean();
    if (reader.present()) {
        const auto ability = reader.fixed<std::uint8_t>();
        if (ability >= qv_sim::config::ability_count) reader.fail(ByteFault::bad_enumeration);
        command.ability = static_cast<qv_sim::config::Ability>(ability);
    }
    command.ultimate = reader.boolean();
    command.grenade = reader.boolean();
    command.strike = reader.boolean();
    if (format >= with_twists && reader.present()) {
        command.twist = qv_cube::move_from_byte(reader.fixed<std::uint8_t>());
        if (!command.twist) reader.fail(ByteFault::refused);
    }
    if (format >= with_waves) command.wave = reader.boolean();
    return command;
}

void write_command(ByteWriter& writer, const Command& command) {
    for (const float number : {command.wish.x, command.wish.y, command.look.x, command.look.y, command.look.z})
        writer.fixed(number);
    for (const bool flag : {command.jump, command.fire, command.reload}) writer.fixed(flag);
    writer.fixed(command.weapon);
    for (const bool flag : {command.crouch, command.use_ability}) writer.fixed(flag);
    writer.fixed(command.ability.has_value());
    if (command.ability) writer.fixed(static_cast<std::uint8_t>(*command.ability));
    for (const bool flag : {command.ultimate, command.grenade, command.strike}) writer.fixed(flag);
    writer.fixed(command.twist.has_value());
    if (command.twist) writer.fixed(qv_cube::to_byte(*command.twist));
    writer.fixed(command.wave);
}

}  // namespace

Journal Journal::of(const Host& host) {
    Journal journal{.spec = host.spec, .seats = recorded_seats(host.spec), .commands = host.record};
    journal.ticks = host.sim.tick;
    qv_base::invariant(journal.commands.size() == std::size_t{journal.ticks} * journal.seats.size(),
                       "the match was recorded from its first tick on");
    return journal;
}

std::expected<Journal, std::string> Journal::from_bytes(std::span<const std::uint8_t> bytes) {
    if (bytes.size() < mark.size() + 2 || !std::ranges::equal(bytes.first(mark.size()), mark))
        return std::unexpected("no mark of a replay");
    ByteReader reader{bytes.subspan(mark.size())};
    const auto format = reader.fixed<std::uint16_t>();
    if (format < oldest || format > newest)
        return std::unexpected(fmt::format("replay format {}, this build reads {}", format, newest));

    Journal journal{.spec = read_body(reader)};
    journal.seats = recorded_seats(journal.spec);
    for (std::size_t left = reader.count(); left > 0 && reader.ok(); --left)
        journal.commands.push_back(read_command(reader, format));
    journal.ticks = reader.varint<std::uint32_t>();
    if (!reader.ok()) return std::unexpected(std::string(qv_sim::state::text_of(reader.fault())));
    if (journal.commands.size() != std::uint64_t{journal.ticks} * journal.seats.size())
        return std::unexpected(fmt::format("{} commands for {} ticks of {} seats", journal.commands.size(),
                                           journal.ticks, journal.seats.size()));
    return journal;
}

qv_base::Bytes Journal::to_bytes() const {
    qv_base::Bytes bytes;
    ByteWriter writer{bytes};
    writer.raw(mark.data(), mark.size());
    writer.fixed(newest);
    write_body(bytes, spec);
    writer.varint(commands.size());
    for (const Command& command : commands) write_command(writer, command);
    writer.varint(ticks);
    return bytes;
}

bool Journal::feed(Host& host) const {
    const Tick now = host.sim.tick;
    if (now >= ticks) return false;
    for (std::size_t i = 0; i < seats.size(); ++i)
        host.put_input(seats[i], now, commands[std::size_t{now} * seats.size() + i]);
    return true;
}

}  // namespace qv_match
