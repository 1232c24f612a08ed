#pragma once

#include <deque>
#include <list>
#include <map>
#include <string>

#include "qv_net/bad_line.hpp"
#include "qv_netplay/machine.hpp"

// Machines in a simulated world: time that jumps to whatever comes next, clocks and lines that can be made as bad as
// needed, and work that is done at its moment. Nothing takes real time but the arithmetic, and every run is the same.
namespace qv_netplay::test {

using qv_net::second;

class World;

class WorldMachine : public Machine {
  public:
    WorldMachine(World& world, int number, std::uint64_t seed) : world_(world), number_(number), draws_(seed) {}

    // --- What its owner decides ---

    qv_net::test::Line line{.delay = 5'000};  // half of the way to another machine
    Time work_duration = second / 5;          // on each piece of background work
    Time cut_until = 0;                       // it has no network
    Time stands_until = 0;                    // nothing runs on it
    bool sleeps = false;                      // its clock stands still with it
    Time clock = 0;                           // how far its clock was ahead of the world's at first
    Time drift = 0;                           // by how many millionths its clock is fast
    Time calendar = 0;                        // how far its calendar is ahead
    std::uint8_t network = 0;                 // in a new one it has a new address
    std::uint8_t router = 0;                  // a new one gives new ports to what it sends

    // From now on, its router loses everything to and from the ports that it knows. New ones work.
    void lose_ports() { lost_ports_end_ = free_port_; }
    // Its program ends without a goodbye, and without what it has begun. The clock of the next one starts from 1.
    void crash(auto& program) {
        off_ = true;
        program.reset();
        pending_work_.clear();
        off_ = false;
        clock -= now() - 1;
    }

    bool stands() const;
    // Whether an address is this machine's, as seen from `other`.
    bool reaches(const WorldMachine& other, const Address& it) const {
        return it.ip[0] == 127 ? this == &other : it.ip == address().ip;
    }
    std::vector<Service*> services() const {
        std::vector<Service*> all;
        for (const Running* it : services_) all.push_back(it->service.get());
        return all;
    }
    Address address(std::uint16_t port = 0) const {
        return qv_net::ipv4(10, 0, network, static_cast<std::uint8_t>(number_ + 1), port);
    }

    // --- What its program asks for ---

    Time now() override;
    std::int64_t unix_seconds() override { return static_cast<std::int64_t>(date() / second); }
    std::uint64_t random() override { return qv_base::mix64(draws_ += qv_base::splitmix_step); }
    void begin(Work work) override;
    void write(Work work) override;
    std::expected<std::unique_ptr<Transport>, std::error_code> bind(const Address& address) override;
    std::vector<Address> broadcast_addresses(std::uint16_t port) override;
    std::optional<Address> lan_address(std::uint16_t port) override { return address(port); }
    bool is_own_address(const Address& it) override { return reaches(*this, it); }
    std::future<std::expected<Address, std::string>> look_up(const std::string& name, std::uint16_t port) override;
    std::expected<std::shared_ptr<Service>, std::error_code> serve(
        const Address& address, const std::function<std::unique_ptr<Service>(Transport&)>& open) override;

  private:
    friend class World;
    struct Datagram {
        Time arrived = 0;  // by its calendar, like on real ones
        Address from;
        qv_net::Bytes bytes;
    };
    struct Socket : Transport {
        Socket(WorldMachine& its_machine, std::uint16_t its_port) : machine(its_machine), port(its_port) {}
        ~Socket() override { machine.sockets_.erase(port); }
        std::expected<std::optional<Received>, std::error_code> receive(std::span<std::uint8_t> buffer) override;
        void send(const Mail& mail) override;
        Address address() const override { return machine.address(port); }

        WorldMachine& machine;
        std::uint16_t port;
        std::deque<Datagram> datagrams;
    };
    struct Running {
        ~Running() { machine.services_.remove(this); }

        WorldMachine& machine;
        std::unique_ptr<Socket> socket;
        std::unique_ptr<Service> service = {};
        std::optional<Time> next = 0;
    };

    std::expected<std::unique_ptr<Socket>, std::error_code> open(std::uint16_t port);
    void step();
    Time next();
    Time date() const;
    Time uptime() const;  // without the time when nothing ran on it
    bool has_lost(std::uint16_t port) const { return port >= first_free_port && port < lost_ports_end_; }
    // How far the port that others see is above its own. Servers keep theirs.
    int shift(std::uint16_t port) const { return port < first_free_port ? 0 : 1000 * router; }

    static constexpr std::uint16_t first_free_port = 50'000;
    World& world_;
    int number_;
    std::uint64_t draws_;
    std::uint16_t free_port_ = first_free_port, lost_ports_end_ = first_free_port;
    Time slept_ = 0, stood_ = 0, stepped_at_ = 0;
    bool off_ = false;
    std::map<std::uint16_t, Socket*> sockets_;
    std::multimap<Time, Work> pending_work_;  // by the uptime when it is done
    std::list<Running*> services_;
};

class World {
  public:
    explicit World(std::uint64_t its_seed = 1) : seed(its_seed), net_({}, its_seed) {}

    std::shared_ptr<WorldMachine> add_machine() {
        const auto number = static_cast<int>(machines.size());
        machines.push_back(std::make_shared<WorldMachine>(*this, number, qv_base::mix64(seed) + machines.size()));
        return machines.back();
    }

    // Runs what is due by now on the lines and on all machines but those that stand still.
    void step() {
        while (const auto arrival = net_.take(now)) deliver(*arrival);
        for (const auto& machine : machines) machine->step();
    }
    Time next() const {
        Time next = net_.next();
        for (const auto& machine : machines) next = std::min(next, machine->next());
        constexpr Time moment = 1000;  // everything within one is done together
        return std::max(next, now + moment);
    }
    void run(Time duration) {
        const Time end = now + duration;
        for (step(); next() <= end; step()) now = next();
        now = end;
    }

    Time now = second;
    std::uint64_t seed;
    std::vector<std::shared_ptr<WorldMachine>> machines;
    std::map<std::string, Address> names;  // of servers

  private:
    friend class WorldMachine;

    WorldMachine* machine_at(const Address& address) const {
        const auto number = static_cast<std::size_t>(address.ip[3] - 1);
        const bool there = number < machines.size() && machines[number]->address().ip == address.ip;
        return there ? machines[number].get() : nullptr;
    }
    void deliver(const qv_net::test::Arrival& arrival) {
        constexpr std::size_t most_datagrams = 300;  // that a system keeps
        WorldMachine* machine = machine_at(arrival.to);
        const bool here = machine && machine->is_own_address(arrival.from);
        if (!machine || machine->sleeps || (!here && machine->cut_until > now)) return;
        const auto shift = here ? 0 : machine->shift(arrival.to.port);
        const auto socket = machine->sockets_.find(static_cast<std::uint16_t>(arrival.to.port - shift));
        if (socket == machine->sockets_.end() || (!here && machine->has_lost(socket->first))) return;
        auto& datagrams = socket->second->datagrams;
        if (datagrams.size() < most_datagrams) datagrams.push_back({machine->date(), arrival.from, arrival.bytes});
    }

    qv_net::test::BadNet net_;
};

inline bool WorldMachine::stands() const { return stands_until > world_.now; }
inline Time WorldMachine::now() {
    const Time awake = world_.now - slept_;
    return clock + awake + awake * drift / 1'000'000;
}
inline Time WorldMachine::date() const { return 1'800'000'000 * second + world_.now + calendar; }
inline Time WorldMachine::uptime() const { return world_.now - stood_; }

inline void WorldMachine::begin(Work work) {
    if (!off_) pending_work_.emplace(uptime() + work_duration, std::move(work));
}
inline void WorldMachine::write(Work work) {
    constexpr Time disk_delay = 10'000;
    if (!off_) pending_work_.emplace(uptime() + disk_delay, std::move(work));
}

inline void WorldMachine::step() {
    const Time before = std::exchange(stepped_at_, world_.now), passed = world_.now - before;
    if (sleeps) slept_ += passed;
    if (stands_until > before) stood_ += passed;
    if (stands()) return;
    sleeps = false;
    while (!pending_work_.empty() && pending_work_.begin()->first <= uptime())
        pending_work_.extract(pending_work_.begin()).mapped()();
    for (Running* it : services_)
        if (it->next && (*it->next <= now() || !it->socket->datagrams.empty())) it->next = it->service->step(now());
}
inline Time WorldMachine::next() {
    Time next = pending_work_.empty() ? qv_net::no_deadline : pending_work_.begin()->first + stood_;
    for (const Running* it : services_)
        if (!it->socket->datagrams.empty())
            next = 0;
        else if (it->next)
            next = std::min(next, qv_net::later(world_.now, qv_net::since(now(), *it->next)));
    return std::max(next, stands_until);
}

inline auto WorldMachine::open(std::uint16_t port) -> std::expected<std::unique_ptr<Socket>, std::error_code> {
    if (port == 0) port = free_port_++;
    if (sockets_.contains(port)) return std::unexpected(std::make_error_code(std::errc::address_in_use));
    auto socket = std::make_unique<Socket>(*this, port);
    sockets_[port] = socket.get();
    return socket;
}
inline std::expected<std::unique_ptr<Transport>, std::error_code> WorldMachine::bind(const Address& address) {
    return open(address.port);
}
inline std::vector<Address> WorldMachine::broadcast_addresses(std::uint16_t port) {
    std::vector<Address> all;
    for (const auto& machine : world_.machines)
        if (machine->sockets_.contains(port)) all.push_back(machine->address(port));
    return all;
}
inline std::future<std::expected<Address, std::string>> WorldMachine::look_up(const std::string& name,
                                                                              std::uint16_t port) {
    return make([this, name, port]() -> std::expected<Address, std::string> {
        const auto found = world_.names.find(name);
        if (found == world_.names.end()) return std::unexpected("nobody is called that");
        Address address = found->second;
        address.port = port;
        return address;
    });
}
inline std::expected<std::shared_ptr<Service>, std::error_code> WorldMachine::serve(
    const Address& address, const std::function<std::unique_ptr<Service>(Transport&)>& make_service) {
    auto socket = open(address.port);
    if (!socket) return std::unexpected(socket.error());
    const std::shared_ptr<Running> it(new Running{*this, std::move(*socket)});
    it->service = make_service(*it->socket);
    services_.push_back(it.get());
    return std::shared_ptr<Service>(it, it->service.get());
}

inline std::expected<std::optional<Received>, std::error_code> WorldMachine::Socket::receive(
    std::span<std::uint8_t> buffer) {
    if (datagrams.empty()) return std::nullopt;
    const Datagram datagram = std::move(datagrams.front());
    datagrams.pop_front();
    const auto size = std::min(datagram.bytes.size(), buffer.size());
    std::copy_n(datagram.bytes.begin(), size, buffer.begin());
    return Received{size, datagram.from, qv_net::since(datagram.arrived, machine.date())};
}
inline void WorldMachine::Socket::send(const Mail& mail) {
    World& world = machine.world_;
    const bool here = machine.is_own_address(mail.to);
    const WorldMachine* other = here ? &machine : world.machine_at(mail.to);
    if (machine.off_ || other == nullptr) return;
    if (!here && (machine.has_lost(port) || std::max(machine.cut_until, other->cut_until) > world.now)) return;
    const auto &own = machine.line, &far = other->line;
    world.net_.line = here ? qv_net::test::Line{.delay = 50}
                           : qv_net::test::Line{.delay = own.delay + far.delay,
                                                .jitter = own.jitter + far.jitter,
                                                .lost = own.lost + far.lost,
                                                .duplicated = own.duplicated + far.duplicated};
    // What a machine sends to itself comes from the address that it is sent to.
    Address from = here ? mail.to : machine.address();
    from.port = static_cast<std::uint16_t>(port + (here ? 0 : machine.shift(port)));
    world.net_.send(from, {other->address(mail.to.port), mail.bytes}, world.now);
}

}  // namespace qv_netplay::test
