#pragma once

#include <deque>
#include <map>
#include <optional>
#include <variant>
#include <vector>

#include "qv_net/client.hpp"
#include "qv_net/deadlines.hpp"
#include "qv_net/keyed_hash.hpp"
#include "qv_net/throttle.hpp"

namespace qv_net {

struct ServerSettings {
    std::size_t max_sessions = 256;
    std::size_t max_rooms = 64;
    std::size_t max_sessions_per_ip = 16;
    std::size_t max_rooms_per_ip = 4;
    std::size_t address_slots = 4096;  // machines whose datagrams are counted at once
    std::size_t event_capacity = 512;  // unacknowledged news per player
    std::uint8_t max_players = most_seats;

    Time idle_timeout = 15 * second;  // of silence
    Time host_timeout = 15 * second;  // the same for players on the server's own machine
    Time match_timeout = 5 * second;  // … and in a match
    Time seat_reserve = 180 * second;
    Time cookie_period = 10 * second;

    Rate datagrams{400, 200};
    Rate requests{4, 8};
    std::uint32_t rtt_cap = 250'000;

    Tick max_tick = 108'000;
    Tick input_horizon = 120;
    std::uint8_t max_input_delay = 30;
    std::uint32_t delay_ticks = 1;
    Time start_delay = 0;
    std::uint8_t state_interval = 3;

    ServerKind kind{};
    Identity identity;
    std::uint64_t seed = 0;
    std::optional<Key> key;  // none: a random one
    bool list_rooms = true;
};

// A seat of a room and who has it. A seat without a player waits for its return, or a bot plays it to the end.
struct Place {
    std::string name;
    Bytes look;
    std::uint8_t race = 0;     // its number + 1; 0 for none
    std::uint64_t secret = 0;  // proves who returns; 0 before the first match, when nobody can return
    std::optional<Address> player;
    std::optional<Time> away_since;  // kept for the player
    bool bot = false;                // plays in the match

    // --- Of the match ---
    std::uint8_t lead = 1;
    NewsQueue news;
    Command last_command;       // after correction
    std::optional<Tick> taken;  // the last tick that there was a command for
    std::uint32_t missed = 0;
    Tick next_asked = 0;
};

struct RoomMatch {
    Bytes spec;
    std::uint64_t spec_hash = 0;
    Time start_at = 0;  // when tick 0 is due
    std::uint32_t seats = 0;
    std::uint8_t number = 0;
    std::uint8_t lead = 1;  // the longest of the seats
};

struct Room {
    std::map<SeatNumber, Place> places;
    Bytes options;
    std::optional<RoomMatch> match;
    std::optional<Outcome> last_outcome;
    SeatNumber owner = 0;
    Address owner_machine;
    std::uint8_t seats = 0;
    bool is_private = false;
    std::uint8_t summary = 0;   // of the options, for lists
    bool bad_settings = false;  // nobody can play by the options
    std::uint16_t revision = 1;
    Time announced_at = 0;
    bool unannounced = false;  // there are changes that the players haven't been sent yet

    std::size_t players() const;
    bool open() const { return !match && !is_private && places.size() < seats; }
    const Place* owner_place() const;
};

// Events for the owner of a server.
struct PeerConnected {
    Address address;
};
struct PeerClosed {
    Address address;
    ByeReason reason{};
};
struct StartRequested {
    RoomCode room = 0;
};
struct SeatGone {  // a bot plays from `tick` on
    RoomCode room = 0;
    SeatNumber seat = 0;
    Tick tick = 0;
};
struct SeatReturned {
    RoomCode room = 0;
    SeatNumber seat = 0;
    Address address;
    Tick tick = 0;
    bool from_bot = false;
    bool in_match = false;
};
using ServerEvent = std::variant<PeerConnected, PeerClosed, StartRequested, SeatGone, SeatReturned>;

struct MatchOffer {
    Bytes spec;
    std::uint64_t spec_hash = 0;
    std::optional<std::uint8_t> lead;  // for everybody; none: by each player's round trip
};

// What a player is shown of one tick.
struct SeatState {
    Tick tick = 0;
    ByteView own;
    std::uint8_t watched = 255;
    std::uint32_t seen = 0;
    std::span<const ByteView> records;
    bool last_news = false;  // no more will follow: repeat them with every state until they have arrived
};

enum class SendResult : std::uint8_t {
    sent,
    no_seat,  // no such room, match or seat
    gone,     // the player isn't connected
    too_long,
    overflow,  // the player acknowledged no news for so long that its connection was closed
};

// All connections of one server, and its rooms. Its owner hands in what arrives and the time, plays the matches, sends
// `outgoing` and reads `events`, both in order.
class Server {
  public:
    explicit Server(const ServerSettings& settings);

    void receive(Time now, const Address& from, ByteView bytes);
    void poll(Time now);
    Time next_deadline() const { return deadlines_.next(); }
    void close_all();

    std::optional<RoomFault> start_match(RoomCode room, const MatchOffer& offer, Time now);
    void end_match(RoomCode room, Outcome outcome);
    // The command of a seat for a tick; none when there is none in time.
    std::optional<Command> take_input(RoomCode room, SeatNumber seat, Tick tick);
    SendResult send_news(RoomCode room, SeatNumber seat, ByteView news);
    SendResult send_state(RoomCode room, SeatNumber seat, const SeatState& state);
    SendResult send_match(RoomCode room, SeatNumber seat, Tick tick, ByteView match);
    Report report(RoomCode room, SeatNumber seat) const;

    // What the owner makes of a room's options.
    void set_room_summary(RoomCode room, std::uint8_t summary, bool playable);
    void refuse_start(RoomCode room, RoomFault why);

    const ServerSettings& settings() const { return settings_; }
    const std::map<RoomCode, Room>& rooms() const { return rooms_; }
    const Room* room(RoomCode code) const;
    std::size_t sessions() const { return peers_.size(); }
    std::uint64_t room_changes() const { return room_changes_; }

    std::vector<Mail> outgoing;
    std::deque<ServerEvent> events;

    struct Counters {
        std::uint64_t bad = 0;
        std::uint64_t throttled = 0;
        std::uint64_t unconnected = 0;
        std::uint64_t requests_refused = 0;
        std::uint64_t refused_per_ip = 0;
        std::uint64_t sent = 0, sent_bytes = 0;
        std::uint64_t state_parts = 0;  // of the sent: parts of states
        std::uint64_t late_commands = 0;
        std::uint64_t missed_inputs = 0;
        std::uint64_t commands_corrected = 0;
        std::uint64_t seat_returns = 0, returns_refused = 0;
        std::uint64_t news_overflows = 0;
    } counters;

  private:
    struct Peer {
        std::uint32_t token = 0;
        std::uint64_t nonce = 0;
        Time last_heard_at = 0;
        Time last_ping_at = 0;
        std::optional<Time> ping;  // the time in the ping that waits for its answer
        std::optional<std::uint32_t> round_trip;
        std::uint32_t round_trip_hint = 0;  // the client's
        Throttle datagrams;
        Throttle requests;

        std::deque<std::uint16_t> recent_requests;
        std::vector<Message> answer;  // to the last of them

        RoomCode room = 0;
        SeatNumber seat = 0;

        // --- Of the match ---
        Time start_sent_at = 0;
        bool playing = false;  // an Input of this match has arrived
        Report report;
        CommandRing commands;
        Tick next_tick = 0;   // the first whose command is missing
        Tick first_tick = 0;  // the first that it plays at all
        std::optional<Parcel> parcel;
    };
    enum class Leaving : std::uint8_t {
        for_good,
        silent,    // a bot plays at once, and the player may return
        replaced,  // by a new connection from its address, which will soon ask for the seat
    };
    using Key = std::variant<Address, RoomCode>;  // connections before rooms
    using Answer = std::expected<std::vector<Message>, RoomFault>;
    struct Seat {
        Room* room = nullptr;
        Place* place = nullptr;
        Peer* peer = nullptr;
    };

    // server.cpp: connections
    void send_datagram(const Address& to, const Datagram& datagram);
    void send(const Address& to, const Message& message);
    std::uint64_t fresh_number(std::uint64_t salt);
    std::uint64_t cookie(const Address& from, std::uint64_t nonce, std::uint64_t period) const;
    void greet(const Address& from, const Hello& hello);
    bool may_enter(const Address& from);
    void send_server_info(const Address& to, const Discover& discover);
    void close(const Address& address, Leaving how, std::optional<ByeReason> goodbye);
    void reschedule(const Address& address);
    void reschedule(RoomCode code);
    void poll_peer(const Address& address);
    void poll_room(RoomCode code);
    Time silence_limit(const Address& address, const Peer& peer) const;

    // inputs.cpp: what a connected client says
    void dispatch(const Address& from, Message& message);
    void handle(const Address& from, Peer& peer, RoomRequest& request);
    void handle(const Address& from, Peer& peer, const ListRooms& request);
    void handle(const Address& from, Peer& peer, const Input& input);
    void handle(const Address& from, Peer& peer, const SnapshotAck& ack);
    void handle(const Address& from, Peer& peer, const Ping& ping);
    void handle(const Address& from, Peer& peer, const Pong& pong);
    void handle(const Address& from, Peer& peer, const Bye& bye);
    void handle(const Address&, Peer&, const auto&) { ++counters.bad; }
    void store_commands(Peer& peer, const Place& place, const RoomMatch& match, const Input& input);
    void start_inputs(Peer& peer, Tick first_tick);

    // rooms.cpp: who is where
    Answer run(const Address& from, Peer& peer, CreateRoom& op);
    Answer run(const Address& from, Peer& peer, JoinRoom& op);
    Answer run(const Address& from, Peer& peer, ChooseRace& op);
    Answer run(const Address& from, Peer& peer, SetOptions& op);
    Answer run(const Address& from, Peer& peer, StartMatch& op);
    Answer run(const Address& from, Peer& peer, LeaveRoom& op);
    Answer run(const Address& from, Peer& peer, ReturnToSeat& op);
    void leave(Peer& peer, Leaving how);
    void hand_to_bot(RoomCode code, SeatNumber seat, Place& place);
    bool settle(RoomCode code);  // picks a new owner if the old one has gone; false if it closed the empty room
    void publish_change(RoomCode code, Room& room, const Address* except = nullptr);
    void announce(RoomCode code, Room& room, const Address* except);
    RoomState state_for(const Address& address) const;
    std::vector<Message> room_messages(const Address& address) const;
    RoomList room_list() const;
    MatchStart match_start(RoomCode code, const Room& room, SeatNumber seat, const Peer& peer) const;
    void send_match_start(RoomCode code, SeatNumber seat);
    Tick current_tick(const RoomMatch& match) const;

    // snapshots.cpp: what players are sent
    Seat find_seat(RoomCode code, SeatNumber seat);
    void send_parcel(const Address& to, Peer& peer);
    Time parcel_retry_interval(const Peer& peer) const;
    Time state_interval() const { return duration_of_ticks(std::max<std::uint8_t>(settings_.state_interval, 1)); }

    ServerSettings settings_;
    KeyedHash hash_;
    Time now_ = 0;
    std::uint64_t fresh_numbers_ = 0;
    std::uint64_t room_changes_ = 0;
    std::uint8_t matches_ = 0;
    std::map<Address, Peer> peers_;
    std::map<RoomCode, Room> rooms_;
    MachineThrottles datagram_throttles_, entry_throttles_;
    Deadlines<Key> deadlines_;
};

}  // namespace qv_net
