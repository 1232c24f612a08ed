#include <algorithm>
#include <cstring>
#include <netdb.h>
#include <netinet/in.h>
#include <random>
#include <stop_token>

#include "qv_netplay/machine.hpp"
#include "qv_netplay/udp_socket.hpp"

namespace qv_netplay {
namespace {

using std::chrono::duration_cast;

using Found = std::expected<Address, std::string>;

Found find(const std::string& name, std::uint16_t port) {
    addrinfo hints{};
    hints.ai_socktype = SOCK_DGRAM;
    addrinfo* found = nullptr;
    if (const int error = ::getaddrinfo(name.c_str(), nullptr, &hints, &found); error != 0)
        return std::unexpected(::gai_strerror(error));
    const std::unique_ptr<addrinfo, decltype(&::freeaddrinfo)> all(found, ::freeaddrinfo);

    std::vector<Address> servers;
    for (const int family : {AF_INET, AF_INET6})
        for (const auto* it = all.get(); it; it = it->ai_next) {
            if (it->ai_family != family) continue;
            Address address{.v6 = family == AF_INET6, .port = port};
            if (address.v6)
                std::memcpy(address.ip.data(), &reinterpret_cast<const sockaddr_in6*>(it->ai_addr)->sin6_addr, 16);
            else
                std::memcpy(address.ip.data(), &reinterpret_cast<const sockaddr_in*>(it->ai_addr)->sin_addr, 4);
            servers.push_back(address);
        }
    if (servers.empty()) return std::unexpected(::gai_strerror(EAI_NONAME));
    return first_to_answer(servers);
}

class Clock {
  public:
    Time now() const {
        const auto passed = std::chrono::steady_clock::now() - start_;
        return static_cast<Time>(duration_cast<std::chrono::microseconds>(passed).count()) + 1;
    }

  private:
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

// A service on a thread of its own, which ends before what it uses.
struct Running {
    UdpSocket socket;
    std::unique_ptr<Service> service;
    std::jthread thread;

    void run(const std::stop_token& over, const Clock& clock) {
        constexpr Time longest_wait = qv_net::second / 20;  // so that it ends soon when it has to
        while (!over.stop_requested()) {
            const auto next = service->step(clock.now());
            if (!next) return;
            socket.wait(std::min(qv_net::since(clock.now(), *next), longest_wait));
        }
    }
};

class ThisMachine : public Machine {
  public:
    Time now() override { return clock_.now(); }
    std::int64_t unix_seconds() override {
        return duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch()).count();
    }
    std::uint64_t random() override {
        std::random_device random;
        return std::uint64_t{random()} << 32 | random();
    }
    void begin(Work work) override { threads_.begin(std::move(work)); }
    void write(Work work) override {
        written_ = make([before = std::move(written_), work = std::move(work)]() mutable {
            if (before.valid()) before.wait();
            work();
        });
    }

    std::expected<std::unique_ptr<Transport>, std::error_code> bind(const Address& address) override {
        auto socket = UdpSocket::bind(address);
        if (!socket) return std::unexpected(socket.error());
        return std::make_unique<UdpSocket>(std::move(*socket));
    }
    std::vector<Address> broadcast_addresses(std::uint16_t port) override {
        return qv_netplay::broadcast_addresses(port);
    }
    std::optional<Address> lan_address(std::uint16_t port) override { return qv_netplay::lan_address(port); }
    bool is_own_address(const Address& address) override { return qv_netplay::is_own_address(address); }
    std::future<Found> look_up(const std::string& name, std::uint16_t port) override {
        std::packaged_task<Found()> task([=] { return find(name, port); });
        auto found = task.get_future();
        std::thread(std::move(task)).detach();  // not even the end of the program waits for it
        return found;
    }

    std::expected<std::shared_ptr<Service>, std::error_code> serve(
        const Address& address, const std::function<std::unique_ptr<Service>(Transport&)>& open) override {
        auto socket = UdpSocket::bind(address);
        if (!socket) return std::unexpected(socket.error());
        socket->answer_from_asked();
        const auto it = std::make_shared<Running>(std::move(*socket));
        it->service = open(it->socket);
        it->thread = std::jthread([&it = *it, clock = clock_](const std::stop_token& over) { it.run(over, clock); });
        return std::shared_ptr<Service>(it, it->service.get());
    }

  private:
    Clock clock_;
    std::future<void> written_;
    Threads threads_;
};

}  // namespace

std::shared_ptr<Machine> this_machine() { return std::make_shared<ThisMachine>(); }

}  // namespace qv_netplay
