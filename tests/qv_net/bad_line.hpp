#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "qv_base/hash.hpp"
#include "qv_net/client.hpp"
#include "qv_net/server.hpp"

// A network in memory that treats datagrams as badly as it is told to. It runs on its owner's clock, so minutes of play
// pass in a moment, and always in the same way.
namespace qv_net::test {

struct Line {
    Time delay = 0;   // one way
    Time jitter = 0;  // up to this much more; later datagrams may overtake
    int lost = 0;     // of a thousand
    int duplicated = 0;
    int altered = 0;  // somewhere on the way, a byte or more
};

inline constexpr Line good_line{.delay = 10'000};
inline constexpr Line bad_line{.delay = 45'000, .jitter = 10'000, .lost = 50, .duplicated = 10};

struct Arrival {
    Address from, to;
    Bytes bytes;
};

class BadNet {
  public:
    explicit BadNet(Line everywhere, std::uint64_t seed = 1) : line(everywhere), seed_(seed) {}

    Line line;
    std::map<Address, Line> lines;  // of clients with a line of their own; it applies to both directions
    std::uint64_t bytes_down = 0;   // sent by `server`
    std::uint64_t bytes_up = 0;
    Address server;

    void send(const Address& from, Mail mail, Time now) {
        (from == server ? bytes_down : bytes_up) += mail.bytes.size();
        const auto own = lines.find(from == server ? mail.to : from);
        const Line& way = own == lines.end() ? line : own->second;
        if (draw(1000) < way.lost) return;
        const int copies = draw(1000) < way.duplicated ? 2 : 1;
        if (way.altered > 0 && draw(1000) < way.altered)
            for (int i = draw(3); i >= 0; --i)
                mail.bytes[static_cast<std::size_t>(draw(static_cast<int>(mail.bytes.size())))] =
                    static_cast<std::uint8_t>(draw(256));
        for (int i = 0; i < copies; ++i) {
            const Time jitter = way.jitter > 0 ? static_cast<Time>(draw(static_cast<int>(way.jitter))) : 0;
            in_flight_.emplace(now + way.delay + jitter, Arrival{from, mail.to, mail.bytes});
        }
    }
    Time next() const { return in_flight_.empty() ? no_deadline : in_flight_.begin()->first; }
    std::optional<Arrival> take(Time now) {
        if (next() > now) return std::nullopt;
        auto first = in_flight_.extract(in_flight_.begin());
        return std::move(first.mapped());
    }

  private:
    int draw(int below) {
        seed_ += qv_base::splitmix_step;
        return static_cast<int>(qv_base::mix64(seed_) % static_cast<std::uint64_t>(below));
    }
    std::uint64_t seed_;
    std::multimap<Time, Arrival> in_flight_;
};

inline const Address server_address = ipv4(10, 255, 255, 254, 46224);
inline Address client_address(int number) {
    return ipv4(10, 0, static_cast<std::uint8_t>(number / 250), static_cast<std::uint8_t>(number % 250 + 1), 5000);
}

// A server and its clients, each run when it asks to be, like real ones.
struct Connections {
    explicit Connections(Line line, ServerSettings settings = {}) : net(line), server(seeded(settings)) {
        net.server = server_address;
    }

    Client& add_client(ClientSettings settings = {}) {
        settings.server = server_address;
        settings.identity = server.settings().identity;
        settings.seed = clients.size() + 1;
        clients.push_back(std::make_unique<Client>(settings, now));
        return *clients.back();
    }

    // One moment: what has arrived, the timers, and what they send.
    void step() {
        while (auto arrival = net.take(now)) {
            if (arrival->to == server_address) server.receive(server_now(), arrival->from, arrival->bytes);
            for (std::size_t i = 0; i < clients.size(); ++i)
                if (arrival->to == address_of(static_cast<int>(i)))
                    clients[i]->receive(now, arrival->from, arrival->bytes);
        }
        server.poll(server_now());
        for (auto& mail : std::exchange(server.outgoing, {})) net.send(server_address, std::move(mail), now);
        for (std::size_t i = 0; i < clients.size(); ++i) {
            clients[i]->poll(now);
            for (auto& mail : std::exchange(clients[i]->outgoing, {}))
                net.send(address_of(static_cast<int>(i)), std::move(mail), now);
        }
    }
    Time next() const {
        Time next = std::min(net.next(), later(server.next_deadline(), server_slept));
        for (const auto& client : clients) next = std::min(next, client->next_deadline(now));
        return std::max(next, now + 1);
    }
    void run(Time duration) {
        for (const Time end = now + duration; now < end; now = std::min(next(), end)) step();
        step();
    }

    Time server_now() const { return now - server_slept; }

    Time now = 1;
    Time server_slept = 0;  // its clock stood still for so long
    BadNet net;
    Server server;
    std::vector<std::unique_ptr<Client>> clients;
    std::function<Address(int)> address_of = client_address;  // where the server sees a client

  private:
    static ServerSettings seeded(ServerSettings settings) {
        settings.key = {{settings.seed, 1}};
        return settings;
    }
};

// Takes the first event of a kind out of those that a client has heard, and drops all before it.
template <class Kind>
std::optional<Kind> heard(auto& events) {
    while (!events.empty()) {
        auto event = std::move(events.front());
        events.pop_front();
        if (auto* kind = std::get_if<Kind>(&event)) return std::move(*kind);
    }
    return std::nullopt;
}

}  // namespace qv_net::test
