#include "qv_netplay/memory_net.hpp"

#include <algorithm>

namespace qv_netplay {

void MemoryNet::open(const Address& address) {
    const std::lock_guard hold(lock_);
    waiting_.try_emplace(address);
}

void MemoryNet::send(const Address& from, const Mail& mail) {
    const std::lock_guard hold(lock_);
    const auto queue = waiting_.find(mail.to);
    if (queue != waiting_.end() && queue->second.size() < most_waiting) queue->second.push_back({from, mail.bytes});
}

std::optional<Mail> MemoryNet::take(const Address& at) {
    const std::lock_guard hold(lock_);
    const auto queue = waiting_.find(at);
    if (queue == waiting_.end() || queue->second.empty()) return std::nullopt;
    auto first = std::move(queue->second.front());
    queue->second.pop_front();
    return first;
}

MemorySocket::MemorySocket(std::shared_ptr<MemoryNet> net, const Address& address)
    : net_(std::move(net)), address_(address) {
    net_->open(address);
}

std::expected<std::optional<Received>, std::error_code> MemorySocket::receive(std::span<std::uint8_t> buffer) {
    const auto mail = net_->take(address_);
    if (!mail) return std::nullopt;
    const auto size = std::min(mail->bytes.size(), buffer.size());
    std::copy_n(mail->bytes.begin(), size, buffer.begin());
    return Received{size, mail->to};
}

void MemorySocket::send(const Mail& mail) { net_->send(address_, mail); }

}  // namespace qv_netplay
