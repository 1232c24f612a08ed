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

// What goes on beside the program, as a server for friends does.
struct Service {
    virtual ~Service() = default;
    // Does what is due, and says when it has to be called again, if nothing arrives before; none: it is of no use any
    // more.
    virtual std::optional<Time> step(Time now) = 0;
};

// All that the game asks of the computer that it runs on. Nothing in the game looks at a clock, opens a socket, draws a
// number or starts a thread but through this, so that tests can play it in a world of their own.
class Machine : public Workers {
  public:
    virtual Time now() = 0;                   // never goes back, and is never 0
    virtual std::int64_t unix_seconds() = 0;  // by the calendar, which may be set back
    virtual std::uint64_t random() = 0;       // nobody can foretell it

    // The same as `begin`, but one work after the other: for files, whose newest text has to stay.
    virtual void write(Work work) = 0;

    // --- The network ---

    // Port 0 takes a free one.
    virtual std::expected<std::unique_ptr<Transport>, std::error_code> bind(const Address& address) = 0;
    // Where a datagram reaches everybody on the networks that this machine is part of, itself included.
    virtual std::vector<Address> everybody_nearby(std::uint16_t port) = 0;
    // Where others in the own network reach this machine; none without a network.
    virtual std::optional<Address> address_nearby(std::uint16_t port) = 0;
    virtual bool is_own_address(const Address& address) = 0;
    // The address of a server by its name, or in the system's words why there is none. That may take long.
    virtual std::future<std::expected<Address, std::string>> look_up(const std::string& name, std::uint16_t port) = 0;

    // Goes on until the last one lets go of it, who waits for the end of its step.
    virtual std::expected<std::shared_ptr<Service>, std::error_code> serve(
        const Address& address, const std::function<std::unique_ptr<Service>(Transport&)>& open) = 0;
};

// The one that this program runs on. Whoever lets go of it waits for what is still being made and written.
std::shared_ptr<Machine> this_machine();

}  // namespace qv_netplay
