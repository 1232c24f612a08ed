#include "qv_match/spec.hpp"

#include <algorithm>
#include <array>
#include <fmt/format.h>

#include "qv_match/rules.hpp"
#include "qv_match/seating.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/state/save.hpp"

namespace qv_match {
namespace {

using qv_base::ByteFault;
using qv_base::ByteReader;
using qv_base::Bytes;
using qv_base::ByteWriter;

constexpr std::array<std::uint8_t, 4> mark{'Q', 'V', 'M', 'S'};
constexpr std::uint16_t format = 1;
constexpr std::size_t head_size = mark.size() + sizeof(format);

constexpr std::uint32_t seat_kinds = 4;
constexpr std::uint8_t pilots = 6;

// The edge of the Cube and the size of the teams share a byte.
std::uint8_t pack_sizes(const MatchSpec& spec) {
    const int edge = spec.size - 2;
    const int team = std::clamp<int>(spec.team_size, 1, 16) - 1;
    return static_cast<std::uint8_t>((edge & 15) | team << 4);
}

void write_seat(ByteWriter& writer, const Seat& seat) {
    writer.fixed(static_cast<std::uint8_t>(seat.race.has_value()));
    if (seat.race) writer.varint(static_cast<std::uint8_t>(*seat.race));
    writer.fixed(static_cast<std::uint8_t>(seat.team.has_value()));
    if (seat.team) writer.fixed(*seat.team);
    writer.varint(static_cast<std::uint8_t>(seat.kind));
    if (seat.is_bot()) writer.fixed(static_cast<std::uint8_t>(seat.pilot));
}

Seat read_seat(ByteReader& reader) {
    Seat seat;
    if (reader.present()) {
        const auto race = reader.varint<std::uint32_t>();
        if (race >= qv_sim::config::race_count) reader.fail(ByteFault::bad_enumeration);
        seat.race = static_cast<Race>(race);
    }
    if (reader.present()) seat.team = reader.fixed<std::uint8_t>();
    const auto kind = reader.varint<std::uint32_t>();
    if (kind >= seat_kinds) reader.fail(ByteFault::bad_enumeration);
    seat.kind = static_cast<SeatKind>(kind);
    if (seat.is_bot()) {
        const auto pilot = reader.fixed<std::uint8_t>();
        if (pilot >= pilots) reader.fail(ByteFault::bad_enumeration);
        seat.pilot = static_cast<Pilot>(pilot);
    }
    return seat;
}

}  // namespace

void write_body(Bytes& bytes, const MatchSpec& spec) {
    ByteWriter writer{bytes};
    writer.varint(spec.seed);
    writer.fixed(pack_sizes(spec));
    writer.fixed(static_cast<std::uint8_t>(spec.mode));
    writer.varint(spec.seats.size());
    for (const Seat& seat : spec.seats) write_seat(writer, seat);
    writer.varint(spec.fingerprint);
}

MatchSpec read_body(ByteReader& reader) {
    MatchSpec spec;
    spec.seed = reader.varint<std::uint64_t>();
    const auto sizes = reader.fixed<std::uint8_t>();
    if ((sizes & 15) > 8) reader.fail(ByteFault::refused);
    spec.size = static_cast<std::uint8_t>((sizes & 15) + 2);
    spec.team_size = static_cast<std::uint8_t>((sizes >> 4) + 1);
    spec.mode = static_cast<GameMode>(reader.fixed<std::uint8_t>());
    for (std::size_t left = reader.count(); left > 0 && reader.ok(); --left) spec.seats.push_back(read_seat(reader));
    spec.fingerprint = reader.varint<std::uint64_t>();
    return spec;
}

Bytes MatchSpec::to_bytes() const {
    Bytes bytes;
    ByteWriter writer{bytes};
    writer.raw(mark.data(), mark.size());
    writer.fixed(format);
    write_body(bytes, *this);
    return bytes;
}

std::expected<MatchSpec, HostError> MatchSpec::from_bytes(std::span<const std::uint8_t> bytes) {
    if (bytes.size() < head_size || !std::ranges::equal(bytes.first(mark.size()), mark))
        return std::unexpected(HostError{HostFault::not_a_spec, "not a match spec"});
    ByteReader reader{bytes.subspan(mark.size())};
    if (const auto found = reader.fixed<std::uint16_t>(); found != format)
        return std::unexpected(
            HostError{HostFault::format, fmt::format("match spec format {}, this build reads {}", found, format)});
    auto spec = read_body(reader);
    if (!reader.ok())
        return std::unexpected(HostError{HostFault::undecodable, fmt::format("match spec does not decode: {}",
                                                                             qv_sim::state::text_of(reader.fault()))});
    return spec;
}

void MatchSpec::fill(const RuleSet& rules, Pilot bots, std::uint16_t chapter) {
    if (qv_sim::config::traits_of(mode).mannequins) bots = Pilot::Idle;
    seats.resize(fighter_races(*this, rules, chapter).size(), {.kind = SeatKind::bot, .pilot = bots});
    fingerprint = rules.settings_fingerprint(mode, size, team_size);
}

}  // namespace qv_match
