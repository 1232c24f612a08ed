#pragma once

#include <deque>
#include <map>
#include <memory>
#include <mutex>

#include "qv_netplay/transport.hpp"

namespace qv_netplay {

// A network inside one process: what one of its sockets sends is there for the other at once.
class MemoryNet {
  public:
    static constexpr std::size_t most_waiting = 4096;  // at one address; what comes then is lost

    void open(const Address& address);
    void send(const Address& from, const Mail& mail);
    std::optional<Mail> take(const Address& at);  // with the sender's address

  private:
    std::mutex lock_;
    std::map<Address, std::deque<Mail>> waiting_;
};

class MemorySocket : public Transport {
  public:
    MemorySocket(std::shared_ptr<MemoryNet> net, const Address& address);

    std::expected<std::optional<Received>, std::error_code> receive(std::span<std::uint8_t> buffer) override;
    void send(const Mail& mail) override;

  private:
    std::shared_ptr<MemoryNet> net_;
    Address address_;
};

}  // namespace qv_netplay
