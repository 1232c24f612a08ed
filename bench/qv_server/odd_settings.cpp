// Runs servers with random settings (trials.hpp says how to start and repeat it):
//
//     bench_qv_server_odd_settings [SEED [COUNT]]
//
// Fields of the settings are changed, in the document or by an option. What is refused must be named. With the rest a
// server starts, and players join over lines of all kinds, make a room and play a match in it, sometimes by odd rules.
#include <fstream>

#include "own_folder.hpp"
#include "qv_base/altered.hpp"
#include "qv_base/log.hpp"
#include "qv_netplay/gathering.hpp"
#include "qv_server/cli.hpp"
#include "qv_sim/config/odd_documents.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace {

using namespace qv_server;
using qv_net::second;
using qv_netplay::test::Gathering;
using trials::any_of;
using trials::below;
using trials::once_in;
using trials::require;

std::string option_of(std::string_view field, std::string value) {
    std::string name = fmt::format("--{}", field);
    std::ranges::replace(name, '_', '-');
    std::erase(value, '"');
    return value == "true" && (field == "no_stdin" || field == "short_match") ? name
                                                                              : fmt::format("{}={}", name, value);
}

struct CommandLine {
    OwnFolder folder;
    std::vector<std::string> fields, options;

    Order read() const {
        const std::string file = folder.path / "server.ron";
        std::ofstream(file) << fmt::format("({})", fmt::join(fields, ", "));
        std::vector<const char*> words{"quarvel-server", "run", "--config", file.c_str()};
        for (const auto& option : options) words.push_back(option.c_str());
        return read_command_line(words);
    }
};

// Adds a field of the document or an option, with a random value.
void change(trials::Draws& draws, CommandLine& line) {
    ServerFile file;
    auto places = qv_base::places_in(file);
    const auto& place = any_of(draws, places);
    qv_base::alter(draws, place);
    if (place.path == "bots") file.bots = qv_base::name_of(static_cast<Pilot>(below(draws, 6)));
    if (place.path == "mode") file.mode = any_of(draws, qv_netplay::room_mode_keys(file.rules()));
    if (place.path == "log") file.log = line.folder.path / "log";
    const std::string value = qv_base::ron::write_value(*place.type, place.value);
    const bool inside = value.starts_with("Some(");
    if (place.path == "exit_on_update" || value == "None" || once_in(draws, 2))
        line.fields.push_back(fmt::format("{}: {}", place.path, value));
    else
        line.options.push_back(option_of(place.path, inside ? value.substr(5, value.size() - 6) : value));
}

ServerFile random_settings(trials::Trial& trial) {
    CommandLine line;
    for (std::size_t i = std::size_t{1} << below(trial.draws, 5); i > 0; --i) {
        auto own = trial.choice();
        if (!own) continue;
        const auto fields = line.fields, options = line.options;
        change(*own, line);
        const auto order = line.read();
        const auto* refusal = std::get_if<PrintAndExit>(&order);
        if (!refusal) continue;
        require(refusal->status != 0 && refusal->text.size() > 30, "refused without a reason: " + refusal->text);
        line.fields = fields;
        line.options = options;
    }
    fmt::print("({})\n{}\n", fmt::join(line.fields, ", "), fmt::join(line.options, " "));
    return std::get<RunArgs>(line.read()).settings;
}

qv_net::RoomCode begin_match(trials::Draws& draws, Gathering& game, std::uint8_t seats) {
    game.run(2 * second);
    auto& owner = game.guests[0].player->link;
    owner.ask(qv_net::CreateRoom{.seats = seats, .persona = {"Owner", {}}}, game.now);
    game.run(2 * second);
    require(owner.room().has_value(), "nobody gets a room: " + game.log());
    const auto code = owner.room()->room;
    for (std::size_t i = 1; i < game.guests.size(); ++i)
        game.guests[i].player->link.ask(qv_net::JoinRoom{code, {"Guest", {}}}, game.now);

    qv_netplay::RoomOptions options{.pilot = static_cast<Pilot>(below(draws, 6))};
    if (once_in(draws, 2)) options.mode = static_cast<std::uint8_t>(below(draws, 2));
    if (once_in(draws, 2)) options.cube = static_cast<std::uint8_t>(2 + below(draws, 3));
    if (once_in(draws, 2) && options.mode == 0) options.teams = std::uint8_t{2};
    if (once_in(draws, 2)) owner.ask(qv_net::SetOptions{options.to_bytes()}, game.now);
    game.run(2 * second);
    owner.ask(qv_net::StartMatch{}, game.now);
    game.run(2 * second);
    require(game.server.match(code), "no match begins: " + game.log());
    return code;
}

// Requires that a player sees the match as it is.
void check(const qv_netplay::Player& player, const qv_match::Host& match) {
    require(player.match() && player.replica(), "a player sees no match");
    const auto refused = player.replica()->counters.refused;
    require(refused == 0, fmt::format("a player refused {} states", refused));
    const auto own = player.replica()->own();
    require(qv_base::is_finite(player.match()->sim.fighters[own].motion.position), "a player is nowhere");
    if (match.sim.results || !match.sim.fighters[own].is_alive()) return;
    const auto shown = player.match()->sim.tick, played = match.sim.tick;
    require(std::max(shown, played) - std::min(shown, played) < 60,
            fmt::format("a player is at tick {}, the match at {}", shown, played));
}

void play(trials::Trial& trial) {
    qv_base::set_log_level("", qv_base::LogLevel::error);
    auto& draws = trial.draws;
    const ServerFile file = random_settings(trial);
    auto settings = server_settings(file, file.seed.value_or(draws()));
    if (once_in(draws, 3)) settings.rules = qv_match::RuleSet::of(share(qv_sim::config::odd_documents(trial)));

    using namespace qv_netplay::test;
    const Line lines[] = {{.delay = 2'000}, good_line, bad_line, {.delay = 98'000, .jitter = 4'000}};
    Gathering game(any_of(draws, lines), settings);
    const std::size_t players =
        std::min<std::size_t>({1 + below(draws, 4), file.max_players, file.max_sessions, file.max_sessions_per_ip});
    for (std::size_t i = 0; i < players; ++i) game.add_guest();
    const auto code = begin_match(draws, game, file.max_players);

    // The last of several sends and receives garbage.
    const bool nonsense = players > 1 && once_in(draws, 2);
    if (nonsense) game.net.lines[client_address(static_cast<int>(players) - 1)] = {.delay = 9'000, .altered = 300};
    game.run((5 + below(draws, 60)) * second);
    const std::string log = game.log();
    fmt::print("{}", log);
    require(log.find("прерван") == log.npos, "a match was broken off");
    if (const auto* match = game.server.match(code))
        for (std::size_t i = 0; i < players - nonsense; ++i) check(*game.guests[i].player, *match);
}

}  // namespace

int main(int argc, char** argv) {
    qv_match::RuleSet::shared();
    qv_netplay::short_match_rules();
    return trials::run(argc, argv, play);
}
