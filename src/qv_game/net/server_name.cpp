#include "qv_game/net/server_name.hpp"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>

#include "qv_base/text.hpp"
#include "qv_game/net/discovery.hpp"

namespace qv_game {

namespace {

std::string_view trimmed(std::string_view text) {
    while (text.starts_with(' ')) text.remove_prefix(1);
    while (text.ends_with(' ')) text.remove_suffix(1);
    return text;
}

bool is_letter(char c) { return c >= 'a' && c <= 'z'; }
bool is_digit(char c) { return c >= '0' && c <= '9'; }

bool is_name(std::string_view name) {
    constexpr std::size_t longest_name = 253, longest_part = 63;
    const bool is_number = std::ranges::all_of(name, [](char c) { return is_digit(c) || c == '.'; });
    if (name.empty() || name.size() > longest_name || is_number) return false;
    for (std::size_t begin = 0; begin <= name.size();) {
        const std::size_t end = std::min(name.find('.', begin), name.size());
        const std::string_view part = name.substr(begin, end - begin);
        if (part.empty() || part.size() > longest_part || part.starts_with('-') || part.ends_with('-')) return false;
        if (!std::ranges::all_of(part, [](char c) { return is_letter(c) || is_digit(c) || c == '-'; })) return false;
        begin = end + 1;
    }
    return true;
}

}  // namespace

std::optional<std::variant<qv_net::Address, HostName>> read_server(std::string_view typed) {
    typed = trimmed(typed);
    if (const auto address = qv_net::read_address(typed); address && address->port != 0) return *address;
    for (const auto& full : {fmt::format("{}:{}", typed, first_port), fmt::format("[{}]:{}", typed, first_port)})
        if (const auto address = qv_net::read_address(full)) return *address;

    HostName host{.port = first_port};
    if (const std::size_t colon = typed.rfind(':'); colon != typed.npos) {
        const std::string_view port = typed.substr(colon + 1);
        const auto read = std::from_chars(port.data(), port.data() + port.size(), host.port);
        if (read.ec != std::errc() || read.ptr != port.data() + port.size() || host.port == 0) return {};
        typed = typed.substr(0, colon);
    }
    if (typed.ends_with('.')) typed.remove_suffix(1);
    host.name = qv_base::lowered(typed);
    if (!is_name(host.name)) return {};
    return host;
}

}  // namespace qv_game
