#include "qv_game/net/server_name.hpp"

#include <gtest/gtest.h>

namespace qv_game {
namespace {

TEST(TypedServers, AreAddressesOrNames) {
    const auto read = [](std::string_view typed) -> std::string {
        const auto server = read_server(typed);
        if (!server) return "refused";
        if (const auto* address = std::get_if<qv_net::Address>(&*server)) return "address " + to_text(*address);
        const auto& host = std::get<HostName>(*server);
        return host.name + " " + std::to_string(host.port);
    };
    const std::pair<std::string_view, std::string_view> cases[] = {
        {" 192.168.1.5 ", "address 192.168.1.5:46224"},
        {"192.168.1.5:7", "address 192.168.1.5:7"},
        {"::1", "address [::1]:46224"},
        {"[fe80::1%3]", "address [fe80::1%3]:46224"},
        {"[2001:db8::7]:50000", "address [2001:db8::7]:50000"},
        {"2001:db8::7:500000", "refused"},
        {"Games.Example.ORG.", "games.example.org 46224"},
        {"den:50000", "den 50000"},
        {"den:", "refused"},
        {"den:0", "refused"},
        {"den:70000", "refused"},
        {"-den", "refused"},
        {"a..b", "refused"},
        {"192.168.1", "refused"},
        {"", "refused"}};
    for (const auto& [typed, server] : cases) EXPECT_EQ(read(typed), server) << typed;
}

}  // namespace
}  // namespace qv_game
