#include "qv_netplay/room_options.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <map>

#include "qv_base/hash.hpp"
#include "qv_match/seating.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_netplay {

using qv_sim::config::GameTraits;

namespace {

constexpr std::uint8_t without_teams = 3, with_teams = 4;  // the first byte of written options
constexpr std::uint8_t open_mode = 255;
constexpr std::size_t pilots = 6;
constexpr std::uint8_t smallest = 2, largest_played = 4, largest = 10;

std::optional<GameMode> room_mode(std::uint8_t number) {
    const auto mode = static_cast<GameMode>(number);
    return is_known(mode) && traits_of(mode).multiplayer ? std::optional(mode) : std::nullopt;
}

}  // namespace

qv_base::Bytes RoomOptions::to_bytes() const {
    qv_base::Bytes bytes;
    qv_base::ByteWriter out{bytes};
    out.fixed(teams ? with_teams : without_teams);
    out.fixed(pilot);
    out.fixed(seed.value_or(0));
    out.fixed(cube.value_or(0));
    out.fixed(mode.value_or(open_mode));
    if (teams) out.fixed(*teams);
    return bytes;
}

RoomOptions RoomOptions::read(std::span<const std::uint8_t> bytes, Pilot default_pilot) {
    RoomOptions options{.pilot = default_pilot};
    qv_base::ByteReader in(bytes);
    const auto kind = in.fixed<std::uint8_t>();
    if (!(kind == without_teams && bytes.size() == 12) && !(kind == with_teams && bytes.size() == 13)) return options;
    if (const auto pilot = in.fixed<std::uint8_t>(); pilot < pilots) options.pilot = static_cast<Pilot>(pilot);
    if (const auto seed = in.fixed<std::uint64_t>(); seed != 0) options.seed = seed;
    if (const auto cube = in.fixed<std::uint8_t>(); cube != 0) options.cube = cube;
    if (const auto mode = in.fixed<std::uint8_t>(); mode != open_mode) options.mode = mode;
    if (kind == with_teams) options.teams = in.fixed<std::uint8_t>();
    return options;
}

std::string cube_size_text(std::uint8_t size) {
    if (size <= largest_played || size > largest)
        return fmt::format("Куба с ребром {} нет: ребро от {} до {}", size, smallest, largest_played);
    return fmt::format(
        "на Кубе {0}×{0}×{0} эта сборка ещё не играет (not playable yet): карта строится, но для матча на нём ещё нет "
        "таблицы добычи и настройки ботов; играет на: 2×2×2, 3×3×3, 4×4×4",
        size);
}

std::vector<std::string_view> room_mode_keys(const RuleSet& rules) {
    std::vector<std::string_view> keys;
    for (const auto mode : modes_with(&GameTraits::multiplayer)) keys.push_back(rules.config->modes.key(mode));
    return keys;
}

std::expected<RoomGame, std::string> resolve(const RoomOptions& options, const RoomGame& defaults,
                                             const RuleSet& rules) {
    const auto& modes = rules.config->modes;
    const auto number = options.mode.value_or(static_cast<std::uint8_t>(defaults.mode));
    const auto mode = room_mode(number);
    if (!mode)
        return std::unexpected(fmt::format("тип игры № {} серверу неизвестен; у сервера есть: {}", number,
                                           fmt::join(room_mode_keys(rules), ", ")));
    const auto cube = options.cube.value_or(defaults.cube);
    if (cube < smallest || cube > largest_played) return std::unexpected(cube_size_text(cube));

    const auto teams = options.teams.value_or(1);
    const int most = traits_of(*mode).largest_team;
    if (teams < 1 || teams > most)
        return std::unexpected(fmt::format("тип игры {} не играется командами по {}: только по {}", modes.key(*mode),
                                           teams, most == 2 ? "1 или 2" : "1"));
    return RoomGame{*mode, cube, teams};
}

std::uint8_t summary_of(const RoomOptions& options, const RoomGame& defaults) {
    constexpr std::uint8_t unknown_mode = 63, in_pairs = 32;
    const auto cube = options.cube.value_or(defaults.cube);
    const auto size = cube >= smallest && cube <= largest_played ? cube - 1 : 0;
    const auto number = options.mode.value_or(static_cast<std::uint8_t>(defaults.mode));
    const auto game = !room_mode(number) ? unknown_mode : number + (options.teams == 2 ? in_pairs : 0);
    return static_cast<std::uint8_t>(size << 6 | game);
}

MatchSpec room_match_spec(std::uint64_t seed, std::span<const qv_net::RoomMember> members, Pilot bots,
                          const RoomGame& game, const RuleSet& rules) {
    MatchSpec spec{.seed = seed, .size = game.cube, .team_size = game.teams, .mode = game.mode};
    spec.fill(rules, bots);
    const auto asked_for = [](const qv_net::RoomMember& member) -> std::optional<qv_match::Race> {
        if (member.race == 0 || member.race > qv_sim::config::race_count) return std::nullopt;
        return static_cast<qv_match::Race>(member.race - 1);
    };
    for (const auto& member : members)
        if (member.seat < spec.seats.size())
            spec.seats[member.seat] = {.race = asked_for(member), .kind = qv_match::SeatKind::remote};

    // Pin each to a certain fighter of the race, or a random draw for another seat could take the last one.
    const auto fighters = qv_match::fighter_races(spec, rules);
    std::map<qv_match::Race, std::uint8_t> taken;
    for (auto& seat : spec.seats) {
        if (!seat.race) continue;
        if (taken[*seat.race] < std::ranges::count(fighters, *seat.race))
            seat.team = ++taken[*seat.race];
        else
            seat.race.reset();
    }
    spec.fill(rules, bots);
    return spec;
}

const RuleSet& short_match_rules() {
    static const RuleSet rules = [] {
        constexpr qv_base::Tick second = 60;
        auto config = qv_sim::config::embedded();
        auto& flow = config.flow;
        flow.scramble_duration = flow.twist_warning = flow.twist_rotation = flow.blackout_flash_lead = {second};
        flow.event_interval = flow.sudden_death_delay = {3 * second};
        flow.sudden_death_damage = 100;
        flow.darkness_damage = {20, 20, 30, 30, 40, 50, 50};
        for (auto& [size, entry] : flow.sizes) entry.event_interval = {3 * second};
        config.modes.deathmatch.time_limit = {30 * second};
        return RuleSet::of(share(std::move(config)));
    }();
    return rules;
}

std::uint64_t results_digest(const qv_sim::sim::Results& results) {
    qv_base::Bytes bytes;
    qv_base::ByteWriter out{bytes};
    out.fixed(results.winner.value_or(qv_sim::sim::no_fighter));
    out.fixed(results.end);
    for (const auto& row : results.rows) {
        out.fixed(row.fighter);
        out.fixed(row.place);
        out.fixed(static_cast<std::uint8_t>(row.fell.has_value()));
        out.fixed(row.fell.value_or(0));
        out.fixed(row.kills);
        out.fixed(row.deaths);
        out.fixed(row.damage);
        out.fixed(row.time);
    }
    qv_base::Fnv1a digest;
    digest.bytes(bytes);
    return digest.value;
}

}  // namespace qv_netplay
