#include "qv_netplay/udp_socket.hpp"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstddef>
#include <cstring>
#include <filesystem>
#include <fmt/format.h>
#include <ifaddrs.h>
#include <memory>
#include <net/if.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace qv_netplay {
namespace {

std::error_code last_error() { return {errno, std::system_category()}; }

struct SystemAddress {
    sockaddr_storage storage{};
    socklen_t size = sizeof(sockaddr_storage);

    sockaddr* get() { return reinterpret_cast<sockaddr*>(&storage); }
    const sockaddr* get() const { return reinterpret_cast<const sockaddr*>(&storage); }
};

SystemAddress to_system(const Address& address) {
    SystemAddress system;
    if (address.v6) {
        sockaddr_in6 it{.sin6_family = AF_INET6, .sin6_port = htons(address.port), .sin6_flowinfo = address.flow};
        it.sin6_scope_id = address.scope;
        std::memcpy(&it.sin6_addr, address.ip.data(), 16);
        system.size = sizeof(it);
        std::memcpy(&system.storage, &it, sizeof(it));
    } else {
        sockaddr_in it{.sin_family = AF_INET, .sin_port = htons(address.port)};
        std::memcpy(&it.sin_addr, address.ip.data(), 4);
        system.size = sizeof(it);
        std::memcpy(&system.storage, &it, sizeof(it));
    }
    return system;
}

Address from_system(const sockaddr* system) {
    Address address;
    if (system->sa_family == AF_INET6) {
        sockaddr_in6 it;
        std::memcpy(&it, system, sizeof(it));
        address.v6 = true;
        std::memcpy(address.ip.data(), &it.sin6_addr, 16);
        address.port = ntohs(it.sin6_port);
        address.flow = it.sin6_flowinfo;
        address.scope = it.sin6_scope_id;
    } else {
        sockaddr_in it;
        std::memcpy(&it, system, sizeof(it));
        std::memcpy(address.ip.data(), &it.sin_addr, 4);
        address.port = ntohs(it.sin_port);
    }
    return qv_net::as_v4(address);
}

// What the system says about a datagram besides its content.
const cmsghdr* find_note(msghdr& mail, int level, int type) {
    auto* note = CMSG_FIRSTHDR(&mail);
    while (note && (note->cmsg_level != level || note->cmsg_type != type)) note = CMSG_NXTHDR(&mail, note);
    return note;
}

// How long ago the system received it.
Time age_of(msghdr& mail) {
    const auto* stamp = find_note(mail, SOL_SOCKET, SCM_TIMESTAMPNS);
    if (!stamp) return 0;
    timespec then{}, now{};
    std::memcpy(&then, CMSG_DATA(stamp), sizeof(then));
    ::clock_gettime(CLOCK_REALTIME, &now);
    const auto age = (now.tv_sec - then.tv_sec) * 1'000'000 + (now.tv_nsec - then.tv_nsec) / 1000;
    return static_cast<Time>(std::max<std::int64_t>(age, 0));
}

// The note to send with an answer, so that it leaves from the address that the datagram was sent to.
qv_net::Bytes answer_note(msghdr& mail) {
    // For IPv4, an IPv6 socket gets both, but that of IPv6 may name a broadcast address, which can't answer.
    const auto* asked = find_note(mail, IPPROTO_IP, IP_PKTINFO);
    if (!asked) asked = find_note(mail, IPPROTO_IPV6, IPV6_PKTINFO);
    if (!asked) return {};
    const bool v6 = asked->cmsg_level == IPPROTO_IPV6;
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(asked);
    qv_net::Bytes note(bytes, bytes + asked->cmsg_len);
    // The answer may have to leave by another interface.
    const auto interface = v6 ? offsetof(in6_pktinfo, ipi6_ifindex) : offsetof(in_pktinfo, ipi_ifindex);
    std::memset(&note[CMSG_LEN(interface)], 0, sizeof(int));
    return note;
}

// An earlier datagram of ours reached nobody, or a signal came: neither says anything about the socket.
bool is_harmless(int error) { return error == ECONNRESET || error == ECONNREFUSED || error == EINTR; }

struct Interfaces {
    ifaddrs* first = nullptr;

    Interfaces() {
        if (getifaddrs(&first) != 0) first = nullptr;
    }
    ~Interfaces() {
        if (first) freeifaddrs(first);
    }
    Interfaces(const Interfaces&) = delete;
    Interfaces& operator=(const Interfaces&) = delete;

    void each(auto&& look) const {
        for (const auto* it = first; it; it = it->ifa_next)
            if (it->ifa_addr && it->ifa_flags & IFF_UP) look(*it);
    }
};

}  // namespace

std::expected<UdpSocket, std::error_code> UdpSocket::bind(const Address& address) {
    UdpSocket socket(::socket(address.v6 ? AF_INET6 : AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0),
                     address.v6);
    const int on = 1, off = 0;
    const auto system = to_system(address);
    if (socket.socket_ < 0 || ::setsockopt(socket.socket_, SOL_SOCKET, SO_BROADCAST, &on, sizeof(on)) != 0 ||
        (address.v6 && ::setsockopt(socket.socket_, IPPROTO_IPV6, IPV6_V6ONLY, &off, sizeof(off)) != 0) ||
        ::bind(socket.socket_, system.get(), system.size) != 0)
        return std::unexpected(last_error());
    ::setsockopt(socket.socket_, SOL_SOCKET, SO_TIMESTAMPNS, &on, sizeof(on));  // without it all mail seems new
    return socket;
}

UdpSocket::UdpSocket(UdpSocket&& other) noexcept
    : Transport(other), socket_(std::exchange(other.socket_, -1)), v6_(other.v6_), asked_(std::move(other.asked_)) {}

UdpSocket& UdpSocket::operator=(UdpSocket&& other) noexcept {
    Transport::operator=(other);
    std::swap(socket_, other.socket_);
    std::swap(v6_, other.v6_);
    std::swap(asked_, other.asked_);
    return *this;
}

UdpSocket::~UdpSocket() {
    if (socket_ >= 0) ::close(socket_);
}

void UdpSocket::answer_from_asked() {
    const int on = 1;
    ::setsockopt(socket_, IPPROTO_IP, IP_PKTINFO, &on, sizeof(on));
    if (v6_) ::setsockopt(socket_, IPPROTO_IPV6, IPV6_RECVPKTINFO, &on, sizeof(on));
}

// From 1; 0 if the system may choose.
std::uint8_t UdpSocket::number_of(const qv_net::Bytes& asked) {
    const auto known = std::ranges::find(asked_, asked);
    if (known == asked_.end()) {
        if (asked.empty() || asked_.size() == 255) return 0;
        asked_.push_back(asked);
        return static_cast<std::uint8_t>(asked_.size());
    }
    return static_cast<std::uint8_t>(known - asked_.begin() + 1);
}

std::expected<std::optional<Received>, std::error_code> UdpSocket::receive(std::span<std::uint8_t> buffer) {
    SystemAddress from;
    iovec place{.iov_base = buffer.data(), .iov_len = buffer.size()};
    constexpr auto most_notes =
        CMSG_SPACE(sizeof(timespec)) + CMSG_SPACE(sizeof(in_pktinfo)) + CMSG_SPACE(sizeof(in6_pktinfo));
    alignas(cmsghdr) std::array<char, most_notes> notes{};
    msghdr mail{.msg_name = from.get(),
                .msg_namelen = from.size,
                .msg_iov = &place,
                .msg_iovlen = 1,
                .msg_control = notes.data(),
                .msg_controllen = notes.size(),
                .msg_flags = 0};
    ssize_t size = 0;
    do size = ::recvmsg(socket_, &mail, 0);
    while (size < 0 && is_harmless(errno));
    if (size >= 0) {
        Received received{static_cast<std::size_t>(size), from_system(from.get()), age_of(mail)};
        received.from.asked = number_of(answer_note(mail));
        return received;
    }
    if (errno == EAGAIN || errno == EWOULDBLOCK) return std::nullopt;
    return std::unexpected(last_error());
}

void UdpSocket::send(const Mail& mail) {
    auto to = to_system(v6_ ? qv_net::as_v6(mail.to) : mail.to);
    iovec content{.iov_base = const_cast<std::uint8_t*>(mail.bytes.data()), .iov_len = mail.bytes.size()};
    msghdr letter{.msg_name = to.get(), .msg_namelen = to.size, .msg_iov = &content, .msg_iovlen = 1};
    if (mail.to.asked > 0) {
        auto& note = asked_[mail.to.asked - 1];
        letter.msg_control = note.data();
        letter.msg_controllen = note.size();
    }
    if (::sendmsg(socket_, &letter, 0) < 0) ++unsent;
}

Address UdpSocket::address() const {
    SystemAddress own;
    return ::getsockname(socket_, own.get(), &own.size) == 0 ? from_system(own.get()) : Address{};
}

void UdpSocket::wait(Time at_most) const {
    pollfd waiting{.fd = socket_, .events = POLLIN, .revents = 0};
    const timespec time{.tv_sec = static_cast<time_t>(at_most / qv_net::second),
                        .tv_nsec = static_cast<long>(at_most % qv_net::second * 1000)};
    ::ppoll(&waiting, 1, &time, nullptr);
}

std::vector<Address> broadcast_addresses(std::uint16_t port) {
    std::vector<Address> all{qv_net::ipv4(127, 0, 0, 1, port)};
    Interfaces().each([&](const ifaddrs& it) {
        if (it.ifa_addr->sa_family != AF_INET || !(it.ifa_flags & IFF_BROADCAST) || !it.ifa_broadaddr) return;
        auto address = from_system(it.ifa_broadaddr);
        address.port = port;
        if (std::ranges::find(all, address) == all.end()) all.push_back(address);
    });
    return all;
}

std::optional<Address> lan_address(std::uint16_t port) {
    std::optional<Address> own;
    bool is_real = false;  // others lead to virtual machines and the like
    Interfaces().each([&](const ifaddrs& it) {
        if (it.ifa_addr->sa_family != AF_INET || (it.ifa_flags & IFF_LOOPBACK) != 0) return;
        std::error_code unknown;
        const bool real = std::filesystem::exists(fmt::format("/sys/class/net/{}/device", it.ifa_name), unknown);
        if (own && (is_real || !real)) return;
        own = from_system(it.ifa_addr);
        own->port = port;
        is_real = real;
    });
    return own;
}

Address first_to_answer(const std::vector<Address>& servers) {
    constexpr Time patience = 2 * qv_net::second, interval = qv_net::second / 4;
    if (servers.size() == 1) return servers.front();
    auto socket = UdpSocket::bind({.v6 = true});  // reaches IPv4, too
    if (!socket) socket = UdpSocket::bind({});
    if (!socket) return servers.front();
    const auto question = *qv_net::write_datagram(qv_net::Discover{});
    std::array<std::uint8_t, qv_net::most_datagram_bytes> buffer;
    auto best = servers.end();
    for (Time waited = 0; waited < patience && best == servers.end(); waited += interval) {
        for (const auto& server : servers) socket->send({server, question});
        std::this_thread::sleep_for(std::chrono::microseconds(interval));
        while (const auto answer = socket->receive(buffer).value_or(std::nullopt))
            best = std::min(best, std::ranges::find(servers, answer->from));
    }
    return best == servers.end() ? servers.front() : *best;
}

bool is_own_address(const Address& address) {
    bool own = false;
    Interfaces().each([&](const ifaddrs& it) {
        const auto family = it.ifa_addr->sa_family;
        if (family != AF_INET && family != AF_INET6) return;
        const auto here = from_system(it.ifa_addr);
        own |= here.v6 == address.v6 && here.ip == address.ip;
    });
    return own;
}

}  // namespace qv_netplay
