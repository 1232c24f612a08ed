#pragma once

#include <filesystem>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <vector>

#include "qv_game/net/actions.hpp"
#include "qv_game/net/discovery.hpp"
#include "qv_game/net/hosted_game.hpp"
#include "qv_game/net/net_match.hpp"
#include "qv_game/net/notices.hpp"
#include "qv_game/net/ticket.hpp"
#include "qv_match/rules.hpp"
#include "qv_netplay/identity.hpp"

namespace qv_game {

struct SessionOptions {
    std::shared_ptr<const qv_match::RuleSet> rules;
    std::shared_ptr<qv_netplay::Machine> machine = qv_netplay::this_machine();
    std::filesystem::path ticket;  // the file that keeps a seat; empty for none
    qv_net::Time rejoin_window = 120 * qv_net::second;
    std::optional<std::uint64_t> build;  // for tests: pretends to be another version

    // For tests: from this tick of a battle on, all datagrams are dropped for a while.
    struct Cut {
        qv_net::Tick at = 0;
        qv_net::Time length = 0;
    };
    std::optional<Cut> cut;
    std::optional<qv_net::Tick> freeze_tick;   // pauses a battle there, for its picture
    std::optional<qv_match::Pilot> autopilot;  // plays for the player
};

// The client's end of the network, whether or not it is in a match: one server at a time, the game that is hosted here,
// and the search for others. It does what the network menu asks, and reports back to it.
class Session {
  public:
    Session() : Session(SessionOptions()) {}
    explicit Session(SessionOptions options);
    Session(Session&&) = default;
    Session& operator=(Session&&) = default;
    ~Session();

    void carry_out(const NetAction& action);

    // Runs one frame. Returns how many ticks took the command; `on_tick` is called after every tick of the match.
    int frame(const qv_sim::sim::Command& command, const std::function<void()>& on_tick = {});

    // Returns a match that has just been built, once.
    std::optional<NetMatch> new_match() { return std::exchange(new_match_, std::nullopt); }
    const std::optional<Ticket>& ticket() const { return tickets_.ticket(); }
    // This program's identity, to compare nearby games with. None until it is computed, which the first search starts.
    std::optional<qv_net::Identity> known_identity() const;
    bool has_link() const;
    // Whether others play on in a game hosted here that the player has left. It ends with this program.
    bool serves_friends() const { return hosted_ && !play_; }

    std::vector<NetNotice> notices;

  private:
    void act(const HostGame& it);
    void act(const ConnectTo& it);
    void act(const LookUpName& it);
    void act(const SendRoomOp& it);
    void act(const WatchRooms& it);
    void act(const ReturnToBattle&);
    void act(const LeaveNetwork&);
    void act(const SearchNearby& it);

    void connect(const qv_net::Address& server, const std::optional<Ticket>& back);
    void receive();
    void change_port();
    void send();
    void cut_line();
    void hear(const qv_net::ClientEvent& event);
    void hear_rest(const qv_net::ClientEvent& event);
    void watch_build();
    void end(NetNotice why);
    void keep_ticket(const qv_net::MatchStart& start);
    void ask_for_rooms();
    void tell(NetNotice notice);
    qv_net::Identity identity() const;
    qv_net::Time now() const { return options_.machine->now(); }
    qv_net::Address own_server() const { return qv_net::ipv4(127, 0, 0, 1, hosted_->port()); }

    SessionOptions options_;
    TicketFile tickets_;
    struct {
        std::uint64_t number = 0;
        std::future<std::expected<qv_net::Address, std::string>> answer;
    } lookup_;  // the latest one; the answers to earlier ones are ignored
    Discovery discovery_;
    std::future<void> identity_job_;  // computes this program's identity
    std::shared_ptr<HostedGame> hosted_;

    std::unique_ptr<qv_netplay::Transport> socket_;
    qv_net::Time port_tried_at_ = 0;  // since when a returning player gets no answer at this one
    std::shared_ptr<NetPlay> play_;
    std::optional<NetMatch> new_match_;
    bool building_ = false;    // a battle that isn't shown yet
    bool returns_ = false;     // by a ticket
    bool holds_seat_ = false;  // the ticket belongs to this connection
    bool watches_rooms_ = false;
    qv_net::Time asked_for_rooms_at_ = 0;
    bool missed_ = false;  // the battle ended without its results
    bool cut_done_ = false;
    qv_net::Time cut_until_ = 0;
};

}  // namespace qv_game
