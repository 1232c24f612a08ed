#pragma once

#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <mutex>

#include "qv_netplay/transport.hpp"

namespace qv_netplay {

// A network inside one process: what one of its sockets sends is there for the other at once.
class MemoryNet {
  public:
    static constexpr std::size_t most_waiting = 4096;  // datagrams for one address; the rest is dropped

    struct Inbox {
        std::deque<Mail> mail;  // with the sender's address
        std::atomic<std::size_t> count = 0;
    };
    Inbox& open(const Address& address);
    void send(const Address& from, const Mail& mail);
    std::optional<Mail> take(Inbox& inbox);

  private:
    std::mutex lock_;
    std::map<Address, Inbox> inboxes_;
};

class MemorySocket : public Transport {
  public:
    MemorySocket(std::shared_ptr<MemoryNet> net, const Address& address);

    std::expected<std::optional<Received>, std::error_code> receive(std::span<std::uint8_t> buffer) override;
    void send(const Mail& mail) override;
    Address address() const override { return address_; }
    bool has_mail() const { return inbox_->count > 0; }

  private:
    std::shared_ptr<MemoryNet> net_;
    Address address_;
    MemoryNet::Inbox* inbox_;
};

}  // namespace qv_netplay
