#include "qv_match/seating.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <optional>

#include "qv_base/hash.hpp"
#include "qv_match/rules.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_match {
namespace {

using qv_base::mix64;
using qv_base::splitmix_step;

constexpr std::uint64_t seat_stream = 0x5EA71A6C0C11E47A;

bool is_offered(const std::optional<Race>& race, std::span<const Race> offered) {
    return race && std::ranges::find(offered, *race) != offered.end();
}

HostError race_full(std::size_t seat) {
    return {HostFault::race_full, fmt::format("seat {}: no fighter of its race is left", seat)};
}

struct Seating {
    std::span<const Race> fighters;
    std::vector<std::optional<FighterId>> by_seat;
    std::vector<std::optional<std::size_t>> by_fighter;

    std::vector<FighterId> of_race(Race race) const {
        std::vector<FighterId> found;
        for (std::size_t i = 0; i < fighters.size(); ++i)
            if (fighters[i] == race) found.push_back(FighterId(i));
        return found;
    }

    void take(std::size_t seat, FighterId fighter) {
        by_seat[seat] = fighter;
        by_fighter[fighter] = seat;
    }

    // Takes the first free fighter of the race, searching from `start` and wrapping round.
    bool take_from(std::size_t seat, std::span<const FighterId> race, std::size_t start) {
        for (std::size_t i = 0; i < race.size(); ++i) {
            const FighterId fighter = race[(start + i) % race.size()];
            if (by_fighter[fighter]) continue;
            take(seat, fighter);
            return true;
        }
        return false;
    }
};

// Which fighter of its race a team number asks for; too high a number asks for the last one.
std::size_t place_of(std::uint8_t team, std::size_t count) {
    const std::size_t last = std::max<std::size_t>(count, 1);
    return team == 0 ? 0 : std::min<std::size_t>(team, last) - 1;
}

std::optional<HostError> seat_by_request(Seating& seating, std::span<const Seat> seats, std::span<const Race> offered) {
    for (std::size_t i = 0; i < seats.size(); ++i) {
        if (!seats[i].team || !is_offered(seats[i].race, offered)) continue;
        const auto race = seating.of_race(*seats[i].race);
        if (race.empty()) return race_full(i);
        const FighterId wanted = race[place_of(*seats[i].team, race.size())];
        if (const auto other = seating.by_fighter[wanted])
            return HostError{HostFault::seat_taken, fmt::format("seat {} asks for the fighter of seat {}", i, *other)};
        seating.take(i, wanted);
    }
    return {};
}

std::optional<HostError> seat_the_rest(Seating& seating, std::uint64_t seed, std::span<const Seat> seats,
                                       std::span<const Race> offered) {
    std::uint64_t state = seed ^ seat_stream;
    for (std::size_t i = 0; i < seats.size(); ++i) {
        if (seating.by_seat[i]) continue;
        if (offered.empty()) return race_full(i);
        const auto race_draw = mix64(state + splitmix_step);
        state += 2 * splitmix_step;
        const auto place_draw = mix64(state);

        const bool own_race = is_offered(seats[i].race, offered);
        const Race race = own_race ? *seats[i].race : offered[race_draw % offered.size()];
        const auto mates = seating.of_race(race);
        const std::size_t start = seats[i].team ? place_of(*seats[i].team, mates.size())
                                                : place_draw % std::max<std::size_t>(mates.size(), 1);
        bool seated = seating.take_from(i, mates, start);
        for (std::size_t step = 1; step < qv_sim::config::race_count && !seated && !own_race; ++step) {
            const auto next = static_cast<Race>((static_cast<std::size_t>(race) + step) % qv_sim::config::race_count);
            seated = seating.take_from(i, seating.of_race(next), 0);
        }
        if (!seated) return race_full(i);
    }
    return {};
}

std::vector<Race> races_in_play(std::span<const Seat> seats) {
    std::vector<Race> races;
    for (const Seat& seat : seats)
        if (seat.race && std::ranges::find(races, *seat.race) == races.end()) races.push_back(*seat.race);
    return races;
}

// The races that a seat may get: all, or those at home on a face.
std::vector<Race> races_offered(const MatchSetup& setup) {
    const auto faces = qv_sim::game::pick_face_biomes(setup);
    const bool all = qv_sim::config::traits_of(setup.mode).all_races;
    std::vector<Race> races;
    for (const auto& [race, entry] : setup.config->races.races)
        if (all || std::ranges::find(faces, entry.home_biome) != faces.end()) races.push_back(race);
    return races;
}

// The first seat's own race, or one drawn from those on offer.
Race first_race(std::uint64_t seed, std::span<const Seat> seats, std::span<const Race> offered) {
    if (seats.empty() || offered.empty()) return {};
    if (is_offered(seats.front().race, offered)) return *seats.front().race;
    return offered[mix64((seed ^ seat_stream) + splitmix_step) % offered.size()];
}

}  // namespace

MatchSetup setup_of(const MatchSpec& spec, const RuleSet& rules, const MatchSetup& more) {
    MatchSetup setup = more;
    setup.config = rules.config;
    setup.seed = spec.seed;
    setup.size = spec.size;
    setup.mode = spec.mode;
    setup.races = races_in_play(spec.seats);

    // The one player isn't known yet.
    MatchSetup draft = setup;
    if (qv_sim::config::traits_of(spec.mode).one_player) draft.mode = GameMode::BattleRoyale;
    setup.player = first_race(spec.seed, spec.seats, races_offered(draft));
    return setup;
}

std::vector<Race> fighter_races(const MatchSpec& spec, const RuleSet& rules, std::uint16_t chapter) {
    if (!qv_sim::config::is_known(spec.mode)) return {};
    const auto setup = setup_of(spec, rules, {.chapter = chapter});
    return qv_sim::game::make_roster(setup, qv_sim::game::pick_face_biomes(setup)).races;
}

std::expected<std::vector<FighterId>, HostError> seat_fighters(const MatchSpec& spec, const MatchSetup& setup) {
    const auto fighters = qv_sim::game::make_roster(setup, qv_sim::game::pick_face_biomes(setup)).races;
    auto seats = spec.seats;
    if (qv_sim::config::traits_of(spec.mode).one_player && !seats.empty() && !fighters.empty()) {
        seats.front().race = fighters.front();
        seats.front().team = 1;
    }
    return seat_fighters(spec.seed, seats, fighters, races_offered(setup));
}

std::expected<std::vector<FighterId>, HostError> seat_fighters(std::uint64_t seed, std::span<const Seat> seats,
                                                               std::span<const Race> fighters,
                                                               std::span<const Race> offered) {
    if (seats.size() != fighters.size())
        return std::unexpected(
            HostError{HostFault::seat_count, fmt::format("{} seats for {} fighters", seats.size(), fighters.size())});
    Seating seating{fighters, std::vector<std::optional<FighterId>>(seats.size()),
                    std::vector<std::optional<std::size_t>>(fighters.size())};
    if (auto error = seat_by_request(seating, seats, offered)) return std::unexpected(std::move(*error));
    if (auto error = seat_the_rest(seating, seed, seats, offered)) return std::unexpected(std::move(*error));

    std::vector<FighterId> seated;
    for (const auto& fighter : seating.by_seat) seated.push_back(*fighter);
    return seated;
}

std::vector<std::pair<FighterId, FighterId>> pair_players(std::span<const Seat> seats,
                                                          std::span<const FighterId> fighters) {
    std::vector<FighterId> players;
    for (std::size_t i = 0; i < std::min(seats.size(), fighters.size()); ++i)
        if (!seats[i].is_bot()) players.push_back(fighters[i]);
    std::vector<std::pair<FighterId, FighterId>> pairs;
    for (std::size_t i = 0; i + 1 < players.size(); i += 2) pairs.emplace_back(players[i], players[i + 1]);
    return pairs;
}

}  // namespace qv_match
