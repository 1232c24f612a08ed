#pragma once

#include <cstdint>
#include <expected>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <string>
#include <system_error>
#include <vector>

#include "qv_netplay/transport.hpp"
#include "qv_netplay/workers.hpp"

namespace qv_netplay {

// Something that runs alongside the game, such as a server for friends.
struct Service {
    virtual ~Service() = default;
    // Does what is due, and returns when to call it again if nothing arrives before; none after a fatal error.
    virtual std::optional<Time> step(Time now) = 0;
};

// What the game needs from the computer it runs on. Drawing, sound and updates aside, it reads clocks, opens sockets,
// draws random numbers and starts threads only through this, so that tests can run it in a simulated world.
class Machine : public Workers {
  public:
    virtual Time now() = 0;                   // never goes back, and is never 0
    virtual std::int64_t unix_seconds() = 0;  // by the calendar, which may be set back
    virtual std::uint64_t random() = 0;       // unpredictable

    // The same as `begin`, but one after another, in order: for files, so that the newest contents stay.
    virtual void write(Work work) = 0;

    // --- The network ---

    // Port 0 picks a free one.
    virtual std::expected<std::unique_ptr<Transport>, std::error_code> bind(const Address& address) = 0;
    // Addresses that reach everybody on the networks that this machine is part of, itself included.
    virtual std::vector<Address> broadcast_addresses(std::uint16_t port) = 0;
    // Where others on the local network reach this machine; none without a network.
    virtual std::optional<Address> lan_address(std::uint16_t port) = 0;
    virtual bool is_own_address(const Address& address) = 0;
    // Resolves the name of a server; the error is the system's message. That may take long.
    virtual std::future<std::expected<Address, std::string>> look_up(const std::string& name, std::uint16_t port) = 0;

    // The service runs until its last owner releases it. Releasing it waits for the current step to end.
    virtual std::expected<std::shared_ptr<Service>, std::error_code> serve(
        const Address& address, const std::function<std::unique_ptr<Service>(Transport&)>& open) = 0;
};

// The computer that this program runs on. Destroying it waits for unfinished work and writes.
std::shared_ptr<Machine> this_machine();

}  // namespace qv_netplay
