#pragma once

#include <vector>

#include "qv_netplay/transport.hpp"

namespace qv_netplay {

class UdpSocket : public Transport {
  public:
    // Port 0 picks a free one.
    static std::expected<UdpSocket, std::error_code> bind(const Address& address);
    UdpSocket(UdpSocket&& other) noexcept;
    UdpSocket& operator=(UdpSocket&& other) noexcept;
    ~UdpSocket() override;

    std::expected<std::optional<Received>, std::error_code> receive(std::span<std::uint8_t> buffer) override;
    void send(const Mail& mail) override;
    Address address() const override;

    void wait(Time at_most) const;  // until a datagram arrives
    // For servers: answers leave from the address that was asked, as clients ignore all others. Otherwise the system
    // picks one of this machine's.
    void answer_from_asked();

  private:
    UdpSocket(int socket, bool v6) : socket_(socket), v6_(v6) {}
    std::uint8_t number_of(const qv_net::Bytes& asked);

    int socket_ = -1;
    bool v6_ = false;
    std::vector<qv_net::Bytes> asked_;  // our addresses, as the system wants to be told where an answer leaves from
};

// Addresses that reach everybody on the networks that this machine is part of, itself included.
std::vector<Address> broadcast_addresses(std::uint16_t port);
// Where others on the local network reach this machine; none without a network.
std::optional<Address> lan_address(std::uint16_t port);
// Some addresses of a server's name may lead nowhere. Returns the first of the list that answers, not the quickest:
// with IPv6, a server counts all players of a network as one machine. If none does, it returns the first of all.
Address first_to_answer(const std::vector<Address>& servers);
// Whether it is one of this machine's own.
bool is_own_address(const Address& address);

}  // namespace qv_netplay
