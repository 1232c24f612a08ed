#include "qv_netplay/memory_net.hpp"

#include <algorithm>

namespace qv_netplay {

MemoryNet::Inbox& MemoryNet::open(const Address& address) {
    const std::lock_guard hold(lock_);
    return inboxes_[address];
}

void MemoryNet::send(const Address& from, const Mail& mail) {
    const std::lock_guard hold(lock_);
    const auto found = inboxes_.find(mail.to);
    if (found == inboxes_.end() || found->second.mail.size() >= most_waiting) return;
    found->second.mail.push_back({from, mail.bytes});
    ++found->second.count;
}

std::optional<Mail> MemoryNet::take(Inbox& inbox) {
    if (inbox.count == 0) return std::nullopt;
    const std::lock_guard hold(lock_);
    if (inbox.mail.empty()) return std::nullopt;
    auto first = std::move(inbox.mail.front());
    inbox.mail.pop_front();
    --inbox.count;
    return first;
}

MemorySocket::MemorySocket(std::shared_ptr<MemoryNet> net, const Address& address)
    : net_(std::move(net)), address_(address), inbox_(&net_->open(address)) {}

std::expected<std::optional<Received>, std::error_code> MemorySocket::receive(std::span<std::uint8_t> buffer) {
    const auto mail = net_->take(*inbox_);
    if (!mail) return std::nullopt;
    const auto size = std::min(mail->bytes.size(), buffer.size());
    std::copy_n(mail->bytes.begin(), size, buffer.begin());
    return Received{size, mail->to};
}

void MemorySocket::send(const Mail& mail) { net_->send(address_, mail); }

}  // namespace qv_netplay
