#include "qv_net/messages.hpp"

#include <algorithm>
#include <array>

#include "qv_base/hash.hpp"
#include "qv_base/table.hpp"
#include "qv_base/text.hpp"
#include "qv_net/command_code.hpp"

namespace qv_net {
namespace {

using qv_base::ByteReader;
using qv_base::ByteWriter;

constexpr std::array<std::uint8_t, 4> magic = {'Q', 'V', 'N', 'C'};
constexpr std::size_t most_name = 16;
constexpr std::size_t most_look = 8;
constexpr std::size_t most_options = 512;
constexpr std::size_t most_spec = 400;
constexpr std::size_t most_listed_rooms = 32;

// The first byte of each message, in the order of `Message`.
constexpr auto message_codes =
    std::to_array<std::uint8_t>({0x10, 0x11, 0x15, 0x16, 0x12, 0x13, 0x14, 0x20, 0x24, 0x25, 0x26, 0x30, 0x31, 0x3f});
static_assert(message_codes.size() == std::variant_size_v<Message>);
constexpr std::size_t handshake_kinds = std::variant_size_v<Datagram> - 1;  // their first bytes are 1, 2, 3 …

constexpr bool is_name_character(char c) {
    return (qv_base::lower(c) >= 'a' && qv_base::lower(c) <= 'z') || (c >= '0' && c <= '9') ||
           std::string_view(" -._").contains(c);
}

std::string_view text_of(qv_base::ByteFault fault) {
    switch (fault) {
        case qv_base::ByteFault::none: return {};
        case qv_base::ByteFault::overlong_varint: return "overlong varint";
        case qv_base::ByteFault::varint_overflow: return "varint overflow";
        case qv_base::ByteFault::varint_too_long: return "varint too long";
        default: return "short";
    }
}

// Each record has one layout, which writes its fields into a Writer or fills them from a Reader. Both keep the first
// fault; after it a Reader gives zeros.
class Writer {
  public:
    explicit Writer(Bytes& out) : out_{out} {}

    std::string_view fault() const { return fault_; }
    void require(bool holds, std::string_view what) {
        if (!holds && fault_.empty()) fault_ = what;
    }

    template <class T>
    void fixed(const T& value) {
        out_.fixed(value);
    }
    void varint(std::uint32_t value) { out_.varint(value); }
    void raw(const auto& bytes, std::size_t size) { out_.raw(bytes.data(), size); }
    void rows(const Rows& rows, std::size_t) { out_.raw(rows.bytes.data(), rows.bytes.size()); }
    void commands(const CommandRun& run) { out_.raw(run.commands.data(), run.commands.size()); }
    void zeros_up_to(std::size_t size) { out_.bytes.resize(size); }
    template <class List>
    void count(const List& list, std::size_t most, std::string_view fault) {
        require(list.size() <= most, fault);
        fixed(static_cast<std::uint8_t>(list.size()));
    }

  private:
    ByteWriter out_;
    std::string_view fault_;
};

class Reader {
  public:
    explicit Reader(ByteView bytes) : in_(bytes, qv_base::Varints::shortest), size_(bytes.size()) {}

    std::string_view fault() const { return fault_.empty() ? text_of(in_.fault()) : fault_; }
    void require(bool holds, std::string_view what) {
        if (holds || !fault().empty()) return;
        fault_ = what;
        in_.fail(qv_base::ByteFault::refused);
    }
    void require_end() { require(in_.rest().empty(), "trailing bytes"); }

    template <class T>
    void fixed(T& value) {
        value = in_.fixed<T>();
    }
    void varint(std::uint32_t& value) { value = in_.varint<std::uint32_t>(); }
    void raw(auto& bytes, std::size_t size) {
        const auto taken = in_.take(size);
        bytes.assign(taken.begin(), taken.end());
    }
    void rows(Rows& rows, std::size_t most) {
        const auto all = in_.rest();
        for (int i = 0; i < rows.count && in_.ok(); ++i) {
            const auto size = in_.fixed<std::uint8_t>();
            require(size > 0 && size <= most, "record length");
            in_.take(size);
        }
        if (!in_.ok()) return void(rows = {});
        rows.bytes.assign(all.begin(), all.end() - static_cast<std::ptrdiff_t>(in_.rest().size()));
    }
    void commands(CommandRun& run) {
        const auto all = in_.rest();
        Command command;
        for (std::uint32_t i = 0; i < run.count && in_.ok(); ++i) {
            const auto fault = read_command(in_, command);
            require(fault.empty(), fault);
        }
        if (in_.ok()) run.commands.assign(all.begin(), all.end() - static_cast<std::ptrdiff_t>(in_.rest().size()));
    }
    void zeros_up_to(std::size_t size) {
        require(size_ == size, "length");
        require(std::ranges::all_of(in_.rest(), [](auto byte) { return byte == 0; }), "padding");
        in_.take(in_.rest().size());
    }
    template <class List>
    void count(List& list, std::size_t most, std::string_view fault) {
        const auto size = in_.fixed<std::uint8_t>();
        require(size <= most, fault);
        if (in_.ok()) list.resize(size);
    }

  private:
    ByteReader in_;
    std::size_t size_;
    std::string_view fault_;
};

template <class Wire>
constexpr bool reading = std::is_same_v<Wire, Reader>;

template <class T, class Record>
concept A = std::is_same_v<std::remove_cvref_t<T>, Record>;

// --- Parts of records ---

// Numbers that have another type in the record than on the wire.
template <class Number, class Wire, class T>
void as(Wire& wire, T& value, std::size_t most, std::string_view fault) {
    auto number = static_cast<Number>(value);
    wire.fixed(number);
    wire.require(number <= most, fault);
    if constexpr (reading<Wire>) value = static_cast<T>(number <= most ? number : 0);
}
void flag(auto& wire, auto& value, std::string_view fault) { as<std::uint8_t>(wire, value, 1, fault); }

template <class Wire, class T>
void optional_byte(Wire& wire, bool present, T& value) {
    if (!present) return;
    std::uint8_t byte = value.value_or(0);
    wire.fixed(byte);
    if constexpr (reading<Wire>) value = byte;
}

void name(auto& wire, auto& text) {
    wire.count(text, most_name, "name too long");
    wire.raw(text, text.size());
    wire.require(std::ranges::all_of(text, is_name_character), "name character");
}
void look(auto& wire, auto& bytes) {
    wire.count(bytes, most_look, "look too long");
    wire.raw(bytes, bytes.size());
}
void persona(auto& wire, auto& persona) {
    name(wire, persona.name);
    look(wire, persona.look);
}
void blob(auto& wire, auto& bytes, std::size_t most) {
    auto size = static_cast<std::uint32_t>(bytes.size());
    wire.varint(size);
    wire.require(size <= most, "blob too long");
    if (wire.fault().empty()) wire.raw(bytes, size);
}
void start_with_magic(auto& wire) {
    auto bytes = magic;
    for (auto& byte : bytes) wire.fixed(byte);
    wire.require(bytes == magic, "magic");
}
void identity(auto& wire, auto& identity) {
    wire.fixed(identity.build);
    wire.fixed(identity.settings);
}

// Names or looks of some of the seats, in ascending order.
void by_seat(auto& wire, auto& entries, auto write_value, std::string_view fault) {
    wire.count(entries, most_seats, fault);
    int last = -1;
    for (auto& [seat, value] : entries) {
        wire.fixed(seat);
        wire.require(seat > last && seat < most_seats, fault);
        last = seat;
        write_value(wire, value);
        wire.require(!value.empty(), fault);
    }
}

template <class Variant, std::size_t at = 0>
void choose(Variant& variant, std::size_t index) {
    if constexpr (at < std::variant_size_v<Variant>) {
        if (index == at) return void(variant.template emplace<at>());
        choose<Variant, at + 1>(variant, index);
    }
}

// --- The records ---

void lay_out(auto& wire, A<Hello> auto& hello) {
    start_with_magic(wire);
    wire.fixed(hello.protocol);
    identity(wire, hello.identity);
    wire.fixed(hello.nonce);
    wire.fixed(hello.cookie);
    wire.zeros_up_to(64);  // against amplification attacks: no answer is longer than this
}
void lay_out(auto& wire, A<Challenge> auto& challenge) {
    wire.fixed(challenge.nonce);
    wire.fixed(challenge.cookie);
}
void lay_out(auto& wire, A<Accept> auto& accept) {
    wire.fixed(accept.nonce);
    wire.fixed(accept.token);
    wire.fixed(accept.server_time);
}
void lay_out(auto& wire, A<Reject> auto& reject) {
    wire.fixed(reject.nonce);
    as<std::uint8_t>(wire, reject.reason, 3, "reject reason");
    wire.fixed(reject.protocol);
    identity(wire, reject.identity);
}
void lay_out(auto& wire, A<Discover> auto& discover) {
    start_with_magic(wire);
    wire.fixed(discover.nonce);
    wire.zeros_up_to(48);
}
void lay_out(auto& wire, A<ServerInfo> auto& info) {
    start_with_magic(wire);
    wire.fixed(info.nonce);
    wire.fixed(info.protocol);
    identity(wire, info.identity);
    wire.fixed(info.open_rooms);
    as<std::uint8_t>(wire, info.kind, 1, "server kind");
    wire.fixed(info.rooms);
    wire.fixed(info.max_rooms);
    wire.fixed(info.sessions);
    wire.fixed(info.max_sessions);
    wire.fixed(info.max_players);
}

void lay_out(auto& wire, A<CreateRoom> auto& create) {
    wire.fixed(create.seats);
    flag(wire, create.is_private, "room flags");
    persona(wire, create.persona);
}
void lay_out(auto& wire, A<JoinRoom> auto& join) {
    wire.fixed(join.room);
    persona(wire, join.persona);
}
void lay_out(auto& wire, A<ChooseRace> auto& choice) { wire.fixed(choice.race); }
void lay_out(auto& wire, A<SetOptions> auto& set) { blob(wire, set.options, most_options); }
void lay_out(auto&, A<StartMatch> auto&) {}
void lay_out(auto&, A<LeaveRoom> auto&) {}
void lay_out(auto& wire, A<ReturnToSeat> auto& back) {
    wire.fixed(back.room);
    wire.fixed(back.seat);
    wire.fixed(back.proof);
    persona(wire, back.persona);
}

template <class Wire>
void lay_out(Wire& wire, A<RoomRequest> auto& request) {
    wire.fixed(request.request);
    std::size_t op = request.op.index();
    as<std::uint8_t>(wire, op, std::variant_size_v<RoomOp> - 1, "room operation");
    if constexpr (reading<Wire>) choose(request.op, op);
    std::visit([&](auto& fields) { lay_out(wire, fields); }, request.op);
}
template <class Wire>
void lay_out(Wire& wire, A<RoomState> auto& state) {
    wire.fixed(state.request);
    wire.fixed(state.room);
    wire.fixed(state.sequence);
    auto flags = static_cast<std::uint8_t>(state.in_match | state.is_private << 1);
    wire.fixed(flags);
    wire.require(flags <= 3, "room flags");
    if constexpr (reading<Wire>) {
        state.in_match = flags & 1;
        state.is_private = flags & 2;
    }
    wire.fixed(state.owner);
    wire.fixed(state.own);
    wire.fixed(state.seats);
    wire.count(state.members, most_seats, "too many members");
    for (auto& member : state.members) {
        wire.fixed(member.seat);
        wire.fixed(member.race);
        name(wire, member.name);
    }
    blob(wire, state.options, most_options);
}
void lay_out(auto& wire, A<ListRooms> auto& list) { wire.fixed(list.request); }
void lay_out(auto& wire, A<RoomList> auto& list) {
    wire.fixed(list.request);
    flag(wire, list.more, "bool");
    wire.count(list.rooms, most_listed_rooms, "too many rooms");
    for (auto& room : list.rooms) {
        wire.fixed(room.room);
        wire.fixed(room.members);
        wire.fixed(room.seats);
        wire.fixed(room.summary);
        name(wire, room.name);
    }
}
void lay_out(auto& wire, A<RoomError> auto& error) {
    wire.fixed(error.request);
    as<std::uint8_t>(wire, error.fault, 8, "room error");
}

void lay_out(auto& wire, A<MatchStart> auto& start) {
    wire.fixed(start.sequence);
    wire.fixed(start.match);
    wire.fixed(start.lead);
    wire.fixed(start.start_time);
    wire.fixed(start.seat);
    wire.varint(start.seats);
    wire.require(start.seats < 1u << most_seats, "seat mask");
    wire.fixed(start.spec_hash);
    blob(wire, start.spec, most_spec);
    wire.fixed(start.room);
    wire.fixed(start.secret);
    wire.varint(start.first_tick);
    wire.fixed(start.state_interval);
    wire.require(start.state_interval > 0, "state interval");
    wire.varint(start.first_event);
    by_seat(
        wire, start.names, [](auto& w, auto& value) { name(w, value); }, "names of the seats");
    by_seat(
        wire, start.looks, [](auto& w, auto& value) { look(w, value); }, "looks of the seats");
}
template <class Wire>
void lay_out(Wire& wire, A<Outcome> auto& outcome) {
    wire.fixed(outcome.match);
    auto flags = static_cast<std::uint8_t>(outcome.finished | outcome.winner.has_value() << 1);
    wire.fixed(flags);
    wire.require(flags <= 3, "outcome flags");
    if constexpr (reading<Wire>) outcome.finished = flags & 1;
    wire.varint(outcome.tick);
    wire.fixed(outcome.digest);
    optional_byte(wire, flags & 2, outcome.winner);
}

template <class Wire>
void lay_out(Wire& wire, A<Input> auto& input) {
    wire.fixed(input.match);
    wire.fixed(input.report.view_delay);
    wire.fixed(input.report.watched);
    wire.varint(input.next_event);
    wire.varint(input.base);
    wire.count(input.runs, 2, "too many runs");
    for (auto& run : input.runs) {
        std::uint32_t offset = run.first - input.base;
        wire.varint(offset);
        wire.require(offset <= qv_base::never - input.base, "run past the last tick");
        if constexpr (reading<Wire>) run.first = input.base + offset;
        wire.varint(run.count);
        wire.commands(run);
    }
}

template <class Wire>
void lay_out(Wire& wire, A<Snapshot> auto& state) {
    wire.fixed(state.match);
    flag(wire, state.more, "state flags");
    wire.fixed(state.part);
    wire.require(state.part < most_parts, "state part");
    wire.varint(state.tick);

    auto base = qv_base::zigzag(static_cast<std::int32_t>(state.base - state.tick));
    wire.varint(base);
    std::uint32_t taken = state.taken ? state.tick - *state.taken + 1 : 0;
    wire.varint(taken);
    wire.require(taken == 0 || taken - 1 <= state.tick, "input acknowledgement");
    if constexpr (reading<Wire>) {
        state.base = state.tick + static_cast<std::uint32_t>(qv_base::unzigzag(base));
        if (taken > 0) state.taken = state.tick - (taken - 1);
    }
    wire.varint(state.missed);

    wire.count(state.own, 255, "own record length");
    wire.require(state.part == 0 || state.own.empty(), "own record past the first part");
    wire.raw(state.own, state.own.size());
    if (state.part == 0) {
        wire.fixed(state.watched);
        wire.fixed(state.seen);
    }
    wire.fixed(state.records.count);
    wire.require(state.records.count <= 64, "too many records");
    wire.rows(state.records, most_record_bytes);
    wire.fixed(state.events.count);
    if (state.events.count == 0) return;
    wire.varint(state.first_event);
    wire.require(state.first_event <= UINT32_MAX - state.events.count, "event number overflow");
    wire.rows(state.events, most_news_bytes);
}
template <class Wire>
void lay_out(Wire& wire, A<SnapshotPart> auto& part) {
    wire.fixed(part.match);
    wire.varint(part.parcel);
    wire.fixed(part.index);
    wire.fixed(part.count);
    wire.require(part.count > 0 && part.count <= most_parcel_parts && part.index < part.count, "snapshot parts");
    auto size = static_cast<std::uint16_t>(part.payload.size());
    wire.fixed(size);
    wire.require(size > 0 && size <= parcel_part_bytes, "snapshot part length");
    wire.raw(part.payload, size);
}
void lay_out(auto& wire, A<SnapshotAck> auto& ack) {
    wire.fixed(ack.match);
    wire.varint(ack.parcel);
    wire.fixed(ack.received);
}

void lay_out(auto& wire, A<Ping> auto& ping) {
    wire.fixed(ping.time);
    wire.fixed(ping.answer_timeout);
}
void lay_out(auto& wire, A<Pong> auto& pong) {
    wire.fixed(pong.echo);
    wire.fixed(pong.time);
}
void lay_out(auto& wire, A<Bye> auto& bye) { as<std::uint8_t>(wire, bye.reason, 3, "bye reason"); }

std::expected<Bytes, std::string_view> written(Bytes bytes, std::string_view fault) {
    if (fault.empty() && bytes.size() > most_datagram_bytes) fault = "too long";
    if (!fault.empty()) return std::unexpected(fault);
    return bytes;
}

}  // namespace

std::string_view name_of(RoomFault fault) {
    constexpr qv_base::Table<RoomFault, std::string_view> names{{"NotFound", "Full", "InMatch", "NotOwner",
                                                                 "TooManyRooms", "NotInRoom", "AlreadyInRoom",
                                                                 "BadValue", "BadSettings"}};
    return names[fault];
}

std::expected<Datagram, std::string_view> read_datagram(ByteView bytes) {
    if (bytes.size() > most_datagram_bytes) return std::unexpected("too long");
    if (bytes.empty()) return std::unexpected("short");
    Reader reader(bytes);
    std::uint8_t kind = 0;
    reader.fixed(kind);

    Datagram datagram;
    if (kind > 0 && kind <= handshake_kinds) {
        choose(datagram, kind - 1u);
    } else {
        auto& connected = datagram.emplace<Connected>();
        reader.fixed(connected.token);
        const auto code = std::ranges::find(message_codes, kind);
        reader.require(code != message_codes.end(), "unknown kind");
        if (reader.fault().empty()) choose(connected.message, static_cast<std::size_t>(code - message_codes.begin()));
    }
    if (!reader.fault().empty()) return std::unexpected(reader.fault());

    std::visit(
        [&]<class T>(T& record) {
            if constexpr (std::is_same_v<T, Connected>)
                std::visit([&](auto& message) { lay_out(reader, message); }, record.message);
            else
                lay_out(reader, record);
        },
        datagram);
    reader.require_end();
    if (!reader.fault().empty()) return std::unexpected(reader.fault());
    return datagram;
}

std::expected<Bytes, std::string_view> write_datagram(const Datagram& datagram) {
    if (const auto* connected = std::get_if<Connected>(&datagram))
        return write_message(connected->token, connected->message);
    Bytes bytes{static_cast<std::uint8_t>(datagram.index() + 1)};
    Writer writer(bytes);
    std::visit(
        [&]<class T>(const T& record) {
            if constexpr (!std::is_same_v<T, Connected>) lay_out(writer, record);
        },
        datagram);
    return written(std::move(bytes), writer.fault());
}

std::expected<Bytes, std::string_view> write_message(std::uint32_t token, const Message& message) {
    Bytes bytes;
    bytes.reserve(most_datagram_bytes);
    Writer writer(bytes);
    writer.fixed(message_codes[message.index()]);
    writer.fixed(token);
    std::visit([&](const auto& record) { lay_out(writer, record); }, message);
    return written(std::move(bytes), writer.fault());
}

std::uint64_t rejoin_proof(std::uint64_t secret, std::uint32_t token, RoomCode room, SeatNumber seat) {
    constexpr std::uint64_t start = 0x5156524A4F494E31, end = 0x5156524A4F494E32;
    const auto scramble = [](std::uint64_t x) {
        x = (x ^ x >> 30) * 0xBF58476D1CE4E5B9;
        return (x ^ x >> 27) * 0x94D049BB133111EB;
    };
    const auto fold = [](std::uint64_t x) { return x ^ x >> 31; };
    auto hash = scramble(secret ^ start);
    for (const std::uint64_t word : {std::uint64_t{token}, std::uint64_t{room}, std::uint64_t{seat}, end})
        hash = scramble(fold(hash ^ scramble(secret + word)));
    return fold(hash);
}

}  // namespace qv_net
