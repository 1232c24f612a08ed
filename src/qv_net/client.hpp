#pragma once

#include <deque>
#include <optional>
#include <variant>
#include <vector>

#include "qv_net/address.hpp"
#include "qv_net/timeline.hpp"

namespace qv_net {

struct Mail {
    Address to;
    Bytes bytes;
};

struct ClientSettings {
    Address server;
    Identity identity;
    std::uint64_t seed = 0;  // of the nonces
    Time retry_interval = second / 4;
    Time ping_interval = second;
    Time link_timeout = 10 * second;
    Time rejoin_after = 3 * second;  // of silence in a match; 0: never
    Time rejoin_window = 120 * second;
    std::uint32_t max_hellos = 20;
    TimelineSettings timeline;
};

// A seat that is reserved for its player, and the secret that proves who he is.
struct KeptSeat {
    Address server;
    RoomCode room = 0;
    SeatNumber seat = 0;
    std::uint8_t match = 0;
    std::uint64_t secret = 0;
};

// Events for the owner of a client. The record of a message means that it has arrived.
struct LinkUp {};
struct NoAnswer {};      // the server never answered
struct Reconnecting {};  // the link is lost; the client tries to take its seat back
struct Resumed {
    Tick first_tick = 0;  // the match takes this player's commands again from here on
};
struct RejoinFailed {
    RoomFault fault{};
};
struct MatchOver {};  // the server has no match for this client any more
struct LinkClosed {
    ByeReason reason{};
};
using ClientEvent = std::variant<LinkUp, Reject, NoAnswer, RoomState, RoomError, MatchStart, Reconnecting, Resumed,
                                 RejoinFailed, Outcome, MatchOver, LinkClosed, Snapshot, News, SavedState, RoomList>;

// One client's connection to one server. Its owner hands in what arrives and the time, sends `outgoing` and reads
// `events`, both in order.
class Client {
  public:
    enum class Phase : std::uint8_t { handshake, connected, closed };

    Client(const ClientSettings& settings, Time now);

    void receive(Time now, const Address& from, ByteView bytes, Time read_delay = 0);
    void poll(Time now);
    Time next_deadline(Time now) const;

    void ask(RoomOp op, Time now);  // one request after the other; each is repeated until it is answered
    void list_rooms();
    void return_to(const KeptSeat& seat, Time now);
    void close();

    Phase phase() const { return phase_; }
    const Address& server() const { return settings_.server; }
    bool returning() const { return rejoin_.has_value(); }
    bool waits_for_answer() const { return !requests_.empty(); }
    const std::optional<RoomState>& room() const { return room_; }
    const std::optional<Timeline>& match() const { return match_; }
    const LinkClock& clock() const { return clock_; }

    Command command;  // what the player does now
    Report report;
    int stamped = 0;  // how many ticks the last poll gave the command to
    std::vector<Mail> outgoing;
    std::deque<ClientEvent> events;

    struct Counters {
        std::uint64_t sent = 0, sent_bytes = 0;
        std::uint64_t received = 0, received_bytes = 0;
        std::uint64_t refused = 0;  // of the received: malformed, old or from strangers
    } counters;

  private:
    struct Rejoin {
        KeptSeat seat;
        Time since = 0;
        bool asked = false;  // on this connection
    };

    void send(const Message& message);
    void say_hello(Time now);
    void send_request(Time now);
    void request_answered(Time now);
    void reconnect(Time now);
    void close_with(ByeReason reason);
    void send_input(Time now);
    void match_over();

    void take(const Challenge& challenge, Time now);
    void take(const Accept& accept, Time now);
    void take(const Reject& reject, Time now);
    void take(Connected& connected, Time now);
    void take(const auto&, Time) { ++counters.refused; }

    void handle(RoomState& state, Time now);
    void handle(const RoomError& error, Time now);
    void handle(RoomList& list, Time now);
    void handle(MatchStart& start, Time now);
    void handle(const Outcome& outcome, Time now);
    void handle(Snapshot& state, Time now);
    void handle(SnapshotPart& part, Time now);
    void handle(const Ping& ping, Time now);
    void handle(const Pong& pong, Time now);
    void handle(const Bye& bye, Time now);
    void handle(const auto&, Time) { ++counters.refused; }

    ClientSettings settings_;
    Phase phase_ = Phase::handshake;
    std::uint64_t nonce_ = 0;
    std::uint64_t cookie_ = 0;
    std::uint32_t token_ = 0;
    std::uint32_t reconnects_ = 0;
    std::uint32_t hellos_ = 0;
    Time last_hello_at_ = 0;
    Time last_heard_at_ = 0;
    std::uint32_t pings_ = 0;
    Time last_ping_at_ = 0;
    LinkClock clock_;
    Time read_delay_ = 0;  // how long ago the datagram being read arrived

    std::uint16_t next_request_ = 1;
    std::deque<RoomRequest> requests_;  // only the first is on its way
    Time last_request_at_ = 0;
    std::optional<std::uint16_t> list_request_;

    std::optional<RoomState> room_;
    std::optional<Timeline> match_;
    std::optional<Outcome> last_outcome_;
    std::optional<Rejoin> rejoin_;
};

}  // namespace qv_net
