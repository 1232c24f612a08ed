#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <span>

#include "qv_net/messages.hpp"

// Whatever arrives is either refused or the same when it is written again: each message has only one form.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const auto datagram = qv_net::read_datagram({data, size});
    if (!datagram) return 0;
    const auto bytes = qv_net::write_datagram(*datagram);
    if (!bytes || !std::ranges::equal(*bytes, std::span(data, size))) std::abort();
    return 0;
}
