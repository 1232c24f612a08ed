#pragma once

#include <memory>
#include <vector>

#include "qv_net/bad_line.hpp"
#include "qv_netplay/autopilot.hpp"
#include "qv_netplay/player.hpp"
#include "qv_netplay/room_server.hpp"
#include "qv_sim/config/traits.hpp"

// A server and its players in one process, over a line that can be made as bad as needed, on a clock of their own.
namespace qv_netplay::test {

using qv_net::second;
using qv_net::test::bad_line;
using qv_net::test::client_address;
using qv_net::test::good_line;
using qv_net::test::Line;
using qv_net::test::server_address;

// The number that rooms use for it.
constexpr auto deathmatch = static_cast<std::uint8_t>(qv_sim::config::GameMode::Deathmatch);

// The server's end of the line.
class ServerEnd : public Transport {
  public:
    explicit ServerEnd(qv_net::test::BadNet& net) : net_(net) {}

    std::expected<std::optional<Received>, std::error_code> receive(std::span<std::uint8_t> buffer) override {
        if (waiting.empty()) return std::nullopt;
        const auto mail = std::move(waiting.front());
        waiting.pop_front();
        std::ranges::copy(mail.bytes, buffer.begin());
        return Received{mail.bytes.size(), mail.to};
    }
    void send(const Mail& mail) override {
        if (tapped == mail.to) tap.push_back(mail.bytes);
        net_.send(server_address, mail, now);
    }
    Address address() const override { return server_address; }

    std::deque<Mail> waiting;  // with the sender's address
    Time now = 0;
    Address tapped;  // everything sent there is kept
    std::vector<Bytes> tap;

  private:
    qv_net::test::BadNet& net_;
};

struct Guest {
    std::unique_ptr<Player> player;
    Autopilot pilot{qv_match::Pilot::Normal};
    std::function<sim::Command(const Host&)> hands;  // in place of the pilot
    std::map<Tick, sim::Command> stamped;
    std::function<void(const Guest&)> on_tick;  // of its copy
    bool records = false;                       // what it stamps
    Time next_frame = 0;
    Time slow_frame = 0;  // how long a slow computer takes for a picture; only then does it read what has arrived
    std::deque<std::pair<Time, Bytes>> unread;
};

struct Gathering {
    static constexpr Time frame = second / 60;

    explicit Gathering(Line line, RoomServerSettings settings = {})
        : net(line), end(net), server(filled(settings), end) {
        net.server = server_address;
    }

    Guest& add_guest() {
        const auto number = guests.size();
        guests.push_back(
            {.player = std::make_unique<Player>(client_settings(number + 1), server.settings().rules, now)});
        guests.back().next_frame = now + number * 1'234 % frame;  // screens are not in step
        return guests.back();
    }
    qv_net::ClientSettings client_settings(std::uint64_t seed) const {
        return {.server = server_address, .identity = server.settings().net.identity, .seed = seed};
    }

    // That many players in a room of their own, a moment before its match.
    RoomCode fill_room(std::size_t players, const RoomOptions& options = {}) {
        const auto first = guests.size();
        for (std::size_t i = 0; i < players; ++i) add_guest();
        run(second);
        auto& owner = guests[first].player->link;
        owner.ask(qv_net::CreateRoom{.seats = 24, .persona = {"Owner", {}}}, now);
        run(second);
        const auto code = owner.room()->room;
        for (std::size_t i = 1; i < players; ++i)
            guests[first + i].player->link.ask(qv_net::JoinRoom{code, {"Guest", {}}}, now);
        owner.ask(qv_net::SetOptions{options.to_bytes()}, now);
        run(2 * second);
        owner.ask(qv_net::StartMatch{}, now);
        return code;
    }

    void step() {
        end.now = now;
        while (auto arrival = net.take(now)) {
            if (arrival->to == server_address) end.waiting.push_back({arrival->from, std::move(arrival->bytes)});
            for (std::size_t i = 0; i < guests.size(); ++i)
                if (arrival->to == client_address(static_cast<int>(i))) {
                    if (guests[i].slow_frame == 0)
                        guests[i].player->receive(now, arrival->from, arrival->bytes);
                    else
                        guests[i].unread.emplace_back(now, std::move(arrival->bytes));
                }
        }
        server.step(now);
        for (std::size_t i = 0; i < guests.size(); ++i) play_frame(i);
    }
    void play_frame(std::size_t number) {
        auto& guest = guests[number];
        if (guest.next_frame > now) return;
        guest.next_frame += std::max(frame, guest.slow_frame);
        auto& player = *guest.player;
        for (const auto& [arrived, bytes] : std::exchange(guest.unread, {}))
            player.receive(now, server_address, bytes, now - arrived);
        sim::Command command;
        if (const auto* match = player.match(); match && player.replica())
            command = guest.hands ? guest.hands(*match)
                                  : guest.pilot.command(match->sim, match->rules, player.replica()->own());
        command.wish = qv_net::snap_to_grid(command.wish);
        player.frame(now, command, [&] {
            if (guest.on_tick) guest.on_tick(guest);
        });
        if (guest.records && player.link.match())
            for (int k = player.link.stamped; k > 0; --k) {
                const auto tick = player.link.match()->stamped() - static_cast<Tick>(k);
                guest.stamped[tick] = *player.link.match()->command(tick);
            }
        for (auto& mail : std::exchange(player.link.outgoing, {}))
            net.send(client_address(static_cast<int>(number)), std::move(mail), now);
    }
    Time next() const {
        Time next = std::min(net.next(), server.next_deadline());
        for (const auto& guest : guests) next = std::min(next, guest.next_frame);
        return std::max(next, now + 1);
    }
    void run(Time duration) {
        for (const Time until = now + duration; now < until; now = std::min(next(), until)) step();
    }

    // What the server has logged since the last call.
    std::string log() {
        std::string lines;
        for (const auto& event : std::exchange(server.events, {})) lines += line_of(event) + '\n';
        return lines;
    }

    Time now = 1;
    qv_net::test::BadNet net;
    ServerEnd end;
    RoomServer server;
    std::vector<Guest> guests;

  private:
    static RoomServerSettings filled(RoomServerSettings settings) {
        if (!settings.rules.config) settings.rules = RuleSet::shared();
        settings.net.key = {{settings.net.seed, 1}};
        settings.net.max_sessions_per_ip = 64;
        return settings;
    }
};

}  // namespace qv_netplay::test
