#include "qv_server/settings.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <fmt/ranges.h>

#include "qv_base/files.hpp"
#include "qv_base/ron/read.hpp"
#include "qv_base/text.hpp"
#include "qv_netplay/identity.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"

namespace qv_server {

std::expected<Address, std::string> address_of(const std::string& text) {
    if (const auto address = qv_net::read_address(text)) return *address;
    return std::unexpected("invalid socket address syntax");
}

std::optional<Pilot> pilot_named(std::string_view text) {
    const auto number = qv_base::type_of<Pilot>.enumeration->number_of(qv_base::lowered(qv_base::trimmed(text)));
    return number ? std::optional(static_cast<Pilot>(*number)) : std::nullopt;
}

const qv_match::RuleSet& ServerFile::rules() const {
    return short_match ? qv_netplay::short_match_rules() : qv_match::RuleSet::shared();
}

std::expected<ServerFile, std::string> read_settings(const std::filesystem::path& path) {
    const auto text = qv_base::read_text_file(path);
    if (!text) return std::unexpected(fmt::format("{}: {}", path.string(), text.error().message()));
    auto file = qv_base::ron::read<ServerFile>(*text);
    if (!file) return std::unexpected(fmt::format("{}: {}", path.string(), to_string(file.error())));
    return std::move(*file);
}

std::string fault_of(const ServerFile& file) {
    if (file.max_players < 1 || file.max_players > qv_net::most_seats)
        return fmt::format("max_players: 1..=24, а не {}", file.max_players);
    if (!pilot_named(file.bots)) return fmt::format("bots: неизвестный пилот {}", file.bots);

    const auto modes = qv_netplay::room_mode_keys(file.rules());
    if (std::ranges::count(modes, file.mode) == 0)
        return fmt::format("mode: нет типа игры {}; в настройках есть: {}", file.mode, fmt::join(modes, ", "));
    if (file.cube < 2 || file.cube > 4) return fmt::format("cube: {}", qv_netplay::cube_size_text(file.cube));
    if (file.state_interval < 1 || file.state_interval > longest_state_interval)
        return fmt::format("state_interval: 1..={} тактов, а не {}", longest_state_interval, file.state_interval);
    if (std::ranges::count(std::array{file.max_sessions, file.max_rooms, file.max_matches, file.max_sessions_per_ip,
                                      file.max_rooms_per_ip},
                           0u) > 0)
        return "пределы сессий, комнат и боёв должны быть больше нуля";
    return {};
}

qv_netplay::RoomServerSettings server_settings(const ServerFile& file, std::uint64_t seed) {
    const auto& rules = file.rules();
    return {
        .rules = rules,
        .net = {.max_sessions = file.max_sessions,
                .max_rooms = file.max_rooms,
                .max_sessions_per_ip = file.max_sessions_per_ip,
                .max_rooms_per_ip = file.max_rooms_per_ip,
                .max_players = file.max_players,
                .seat_reserve = duration_of_seconds(file.seat_reserve),
                .state_interval = file.state_interval,
                .identity = qv_netplay::identity_of(rules),
                .seed = seed,
                .list_rooms = file.list_rooms},
        .max_matches = file.max_matches,
        .defaults = {.mode = *rules.config->modes.find_by_key(file.mode), .cube = file.cube},
        .bots = *pilot_named(file.bots),
        .input_delay = file.input_delay,
        .visibility = file.visibility,
    };
}

}  // namespace qv_server
