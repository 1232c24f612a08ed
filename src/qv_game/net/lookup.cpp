#include "qv_game/net/lookup.hpp"

#include <chrono>
#include <cstring>
#include <memory>
#include <netdb.h>
#include <netinet/in.h>
#include <thread>

namespace qv_game {
namespace {

std::variant<NameFound, NameNotFound> look_up(const LookUpName& asked) {
    addrinfo hints{};
    hints.ai_socktype = SOCK_DGRAM;
    addrinfo* found = nullptr;
    if (const int error = ::getaddrinfo(asked.name.c_str(), nullptr, &hints, &found); error != 0)
        return NameNotFound{asked.number, ::gai_strerror(error)};
    const std::unique_ptr<addrinfo, decltype(&::freeaddrinfo)> all(found, ::freeaddrinfo);

    for (const int family : {AF_INET, AF_INET6})
        for (const auto* it = all.get(); it; it = it->ai_next) {
            if (it->ai_family != family) continue;
            qv_net::Address address{.v6 = family == AF_INET6, .port = asked.port};
            if (address.v6)
                std::memcpy(address.ip.data(), &reinterpret_cast<const sockaddr_in6*>(it->ai_addr)->sin6_addr, 16);
            else
                std::memcpy(address.ip.data(), &reinterpret_cast<const sockaddr_in*>(it->ai_addr)->sin_addr, 4);
            return NameFound{asked.number, address};
        }
    return NameNotFound{asked.number, ::gai_strerror(EAI_NONAME)};
}

}  // namespace

void NameLookup::begin(const LookUpName& asked) {
    std::packaged_task<Answer()> task([asked] { return look_up(asked); });
    answer_ = task.get_future();
    std::thread(std::move(task)).detach();
}

std::optional<std::variant<NameFound, NameNotFound>> NameLookup::answer() {
    if (!answer_.valid() || answer_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return std::nullopt;
    return answer_.get();
}

}  // namespace qv_game
