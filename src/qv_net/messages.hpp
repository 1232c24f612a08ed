#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "qv_base/bytes.hpp"
#include "qv_match/spec.hpp"
#include "qv_net/match_clock.hpp"

// The messages between servers and clients. A datagram holds one of these records; reading it checks everything that
// can be checked without knowing the connection.
namespace qv_net {

using qv_base::Bytes;
using qv_match::SeatNumber;
using ByteView = std::span<const std::uint8_t>;
using RoomCode = std::uint32_t;  // six digits that friends tell each other; 0 is no room

inline constexpr std::uint16_t protocol_number = 44;
inline constexpr std::size_t most_datagram_bytes = 1200;  // so that no network fragments it
inline constexpr std::size_t most_seats = 24;
inline constexpr std::size_t most_parts = 8;          // of the state of one tick
inline constexpr std::size_t most_parcel_parts = 64;  // of a whole match
inline constexpr std::size_t parcel_part_bytes = 1150;
inline constexpr std::size_t most_news_bytes = 127;
inline constexpr std::size_t most_record_bytes = 63;

// Short byte strings one after another, each preceded by its length, as they are sent.
struct Rows {
    struct Iterator {
        const std::uint8_t* at = nullptr;

        ByteView operator*() const { return {at + 1, *at}; }
        Iterator& operator++() {
            at += 1 + *at;
            return *this;
        }
        friend bool operator==(Iterator, Iterator) = default;
    };

    Bytes bytes;
    std::uint8_t count = 0;

    void add(ByteView row) {
        bytes.push_back(static_cast<std::uint8_t>(row.size()));
        bytes.insert(bytes.end(), row.begin(), row.end());
        ++count;
    }
    Iterator begin() const { return {bytes.data()}; }
    Iterator end() const { return {bytes.data() + bytes.size()}; }

    friend bool operator==(const Rows&, const Rows&) = default;
};

// Programs that would play different matches don't play together.
struct Identity {
    std::uint64_t build = 0;
    std::uint64_t settings = 0;  // the fingerprint of the rules

    friend bool operator==(const Identity&, const Identity&) = default;
};

// --- Before there is a connection ---

struct Hello {
    std::uint16_t protocol = protocol_number;
    Identity identity;
    std::uint64_t nonce = 0;
    std::uint64_t cookie = 0;  // from the server's Challenge: proves that the sender's address isn't forged
};
struct Challenge {
    std::uint64_t nonce = 0;
    std::uint64_t cookie = 0;
};
struct Accept {
    std::uint64_t nonce = 0;
    std::uint32_t token = 0;  // what every later datagram of the connection carries
    Time server_time = 0;
};
enum class RejectReason : std::uint8_t { protocol, build, settings, full };
struct Reject {
    std::uint64_t nonce = 0;
    RejectReason reason{};
    std::uint16_t protocol = protocol_number;
    Identity identity;  // the server's
};
struct Discover {
    std::uint64_t nonce = 0;
};
enum class ServerKind : std::uint8_t { dedicated, hosted_by_client };
struct ServerInfo {
    std::uint64_t nonce = 0;
    std::uint16_t protocol = protocol_number;
    Identity identity;
    std::uint16_t open_rooms = 0;
    ServerKind kind{};
    std::uint16_t rooms = 0;
    std::uint16_t max_rooms = 0;
    std::uint16_t sessions = 0;
    std::uint16_t max_sessions = 0;
    std::uint8_t max_players = 0;
};

// --- Rooms ---

struct Persona {
    std::string name;  // up to 16 letters, digits, spaces, '-', '.' and '_'
    Bytes look;        // up to 8 bytes

    friend bool operator==(const Persona&, const Persona&) = default;
};

struct CreateRoom {
    std::uint8_t seats = 0;
    bool is_private = false;
    Persona persona;
};
struct JoinRoom {
    RoomCode room = 0;
    Persona persona;
};
struct ChooseRace {
    std::uint8_t race = 0;  // its number + 1; 0 leaves it to the game mode
};
struct SetOptions {
    Bytes options;  // up to 512 bytes
};
struct StartMatch {};
struct LeaveRoom {};
struct ReturnToSeat {
    RoomCode room = 0;
    SeatNumber seat = 0;
    std::uint64_t proof = 0;  // rejoin_proof
    Persona persona;
};
using RoomOp = std::variant<CreateRoom, JoinRoom, ChooseRace, SetOptions, StartMatch, LeaveRoom, ReturnToSeat>;

struct RoomRequest {
    std::uint16_t request = 0;  // the answer carries it back; never 0
    RoomOp op;
};

struct RoomMember {
    SeatNumber seat = 0;
    std::uint8_t race = 0;
    std::string name;

    friend bool operator==(const RoomMember&, const RoomMember&) = default;
};
struct RoomState {
    std::uint16_t request = 0;  // 0 when nobody asked
    RoomCode room = 0;
    std::uint16_t sequence = 0;  // one more with every change
    bool in_match = false;
    bool is_private = false;
    SeatNumber owner = 0;
    SeatNumber own = 0;  // the receiver's
    std::uint8_t seats = 0;
    std::vector<RoomMember> members;
    Bytes options;

    friend bool operator==(const RoomState&, const RoomState&) = default;
};

struct ListRooms {
    std::uint16_t request = 0;
};
struct ListedRoom {
    RoomCode room = 0;
    std::uint8_t members = 0;
    std::uint8_t seats = 0;
    std::uint8_t summary = 0;  // of its options
    std::string name;

    friend bool operator==(const ListedRoom&, const ListedRoom&) = default;
};
struct RoomList {
    std::uint16_t request = 0;
    bool more = false;  // there are more than are listed
    std::vector<ListedRoom> rooms;
};

enum class RoomFault : std::uint8_t {
    not_found,
    full,
    in_match,
    not_owner,
    too_many_rooms,
    not_in_room,
    already_in_room,
    bad_value,
    bad_settings,
};
std::string_view name_of(RoomFault fault);  // "NotFound"
struct RoomError {
    std::uint16_t request = 0;
    RoomFault fault{};
};

// --- A match ---

struct MatchStart {
    std::uint16_t sequence = 0;  // the room's
    std::uint8_t match = 0;      // counts the server's matches
    std::uint8_t lead = 0;       // how many ticks early commands should be sent, by the server's guess
    Time start_time = 0;         // when tick 0 is due, by the server's clock
    SeatNumber seat = 0;
    std::uint32_t seats = 0;  // a bit for each that a player holds
    std::uint64_t spec_hash = 0;
    Bytes spec;  // up to 400 bytes
    RoomCode room = 0;
    std::uint64_t secret = 0;  // of the seat; it proves a return
    Tick first_tick = 0;       // the first that this player's commands are for
    std::uint8_t state_interval = 1;
    std::uint32_t first_event = 0;
    std::vector<std::pair<SeatNumber, std::string>> names;
    std::vector<std::pair<SeatNumber, Bytes>> looks;
};

struct Outcome {
    std::uint8_t match = 0;
    bool finished = false;
    std::optional<SeatNumber> winner;
    Tick tick = 0;
    std::uint64_t digest = 0;

    friend bool operator==(const Outcome&, const Outcome&) = default;
};

// What a player reports besides its commands.
struct Report {
    std::uint8_t view_delay = 0;  // how many ticks late it sees the others
    std::uint8_t watched = 255;   // the fighter that it spectates; 255 for nobody

    friend bool operator==(const Report&, const Report&) = default;
};

// Commands of consecutive ticks (command_code.hpp), the first encoded against that of tick `base` - 1.
struct CommandRun {
    Tick first = 0;
    std::uint32_t count = 0;
    Bytes commands;
};
struct Input {
    std::uint8_t match = 0;
    Report report;
    std::uint32_t next_event = 0;  // all before it have arrived
    Tick base = 0;
    std::vector<CommandRun> runs;  // up to two
};

struct Snapshot {
    std::uint8_t match = 0;
    bool more = false;  // other parts of the same tick follow
    std::uint8_t part = 0;
    Tick tick = 0;
    Tick base = 0;              // the first tick whose command is still missing
    std::optional<Tick> taken;  // the last tick for which this player's command was there
    std::uint32_t missed = 0;   // how many ticks had none
    Bytes own;                  // the record of the player's fighter; this and the next two only in part 0
    std::uint8_t watched = 255;
    std::uint32_t seen = 0;  // a bit for each fighter that the player may see
    Rows records;
    std::uint32_t first_event = 0;
    Rows events;
};

// A piece of a whole match.
struct SnapshotPart {
    std::uint8_t match = 0;
    std::uint32_t parcel = 0;
    std::uint8_t index = 0;
    std::uint8_t count = 0;
    Bytes payload;
};
struct SnapshotAck {
    std::uint8_t match = 0;
    std::uint32_t parcel = 0;
    std::uint64_t received = 0;  // a bit for each part
};

// --- At any time ---

struct Ping {
    Time time = 0;
    std::uint32_t answer_timeout = 0;  // within which the sender usually gets its answers
};
struct Pong {
    Time echo = 0;
    Time time = 0;
};
enum class ByeReason : std::uint8_t { left, timeout, shutdown, replaced };
struct Bye {
    ByeReason reason{};
};

using Message = std::variant<RoomRequest, RoomState, ListRooms, RoomList, RoomError, MatchStart, Outcome, Input,
                             Snapshot, SnapshotPart, SnapshotAck, Ping, Pong, Bye>;
struct Connected {
    std::uint32_t token = 0;
    Message message;
};

using Datagram = std::variant<Hello, Challenge, Accept, Reject, Discover, ServerInfo, Connected>;

// Errors say what is wrong, in a few words.
std::expected<Datagram, std::string_view> read_datagram(ByteView bytes);
std::expected<Bytes, std::string_view> write_datagram(const Datagram& datagram);
std::expected<Bytes, std::string_view> write_message(std::uint32_t token, const Message& message);

// Proves to the server that the client knows the secret of a seat. Valid on this connection only.
std::uint64_t rejoin_proof(std::uint64_t secret, std::uint32_t token, RoomCode room, SeatNumber seat);

}  // namespace qv_net
