#include "qv_server/cli.hpp"

#include <CLI/CLI.hpp>
#include <charconv>
#include <filesystem>
#include <fmt/format.h>
#include <functional>
#include <string_view>
#include <vector>

namespace qv_server {
namespace {

// Parses a value; returns what is wrong with it, or nothing.
template <class Args>
using Take = std::function<std::string(Args&, const std::string&)>;

template <class Args>
struct Key {
    const char* name;
    const char* value_name;  // none: a flag
    Take<Args> take;
    const char* help;
    const char* default_text = "";  // the default, for the help
};

// --- Ways to read a value ---

template <class Number>
std::string read_number(const std::string& text, Number& number) {
    if (text.empty()) return "cannot parse integer from empty string";
    const bool plus = text.starts_with('+') && text.size() > 1;
    const auto* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data() + plus, end, number);
    if (stop != end || error == std::errc::invalid_argument) return "invalid digit found in string";
    if (error == std::errc{}) return {};
    return fmt::format("number too {} to fit in target type", text.starts_with('-') ? "small" : "large");
}

template <class Args, class Record, class Field>
Take<Args> number(Record Args::*record, Field Record::*field) {
    return [=](Args& args, const std::string& text) {
        std::uint64_t value = 0;
        auto fault = read_number(text, value);
        if (fault.empty()) args.*record.*field = value;
        return fault;
    };
}
template <class Args, class Field>
Take<Args> number(Field Args::*field) {
    return [=](Args& args, const std::string& text) {
        std::uint64_t value = 0;
        auto fault = read_number(text, value);
        if (fault.empty()) args.*field = value;
        return fault;
    };
}
std::string read_byte(const std::string& text, int least, int most, auto& byte) {
    std::int64_t value = 0;
    auto fault = read_number(text, value);
    if (!fault.empty()) return fault;
    if (value < least || value > most) return fmt::format("{} is not in {}..={}", value, least, most);
    byte = static_cast<std::uint8_t>(value);
    return {};
}
template <class Field>
Take<RunArgs> byte(Field ServerFile::*field, int least, int most) {
    return [=](RunArgs& args, const std::string& text) { return read_byte(text, least, most, args.settings.*field); };
}
Take<BenchArgs> byte(std::uint8_t BenchArgs::*field, int least, int most) {
    return [=](BenchArgs& args, const std::string& text) { return read_byte(text, least, most, args.*field); };
}

std::string read_pilot(const std::string& text, auto& pilot) {
    const auto found = pilot_named(text);
    if (!found) return fmt::format("unknown pilot kind `{}`; known: idle, wander, gunner, easy, normal, hard", text);
    if constexpr (std::is_same_v<decltype(pilot), std::string&>)
        pilot = qv_base::name_of(*found);
    else
        pilot = *found;
    return {};
}
Take<RunArgs> boolean(bool ServerFile::*field) {
    return [=](RunArgs& args, const std::string& text) -> std::string {
        if (text != "true" && text != "false") return "[possible values: true, false]";
        args.settings.*field = text == "true";
        return {};
    };
}
std::string read_path(const std::string& text, std::optional<std::string>& path) {
    if (text.empty()) return "a value is required";
    path = text;
    return {};
}
Take<RunArgs> on(bool ServerFile::*field) {
    return [=](RunArgs& args, const std::string&) {
        args.settings.*field = true;
        return std::string();
    };
}
Take<BenchArgs> on(bool BenchArgs::*field) {
    return [=](BenchArgs& args, const std::string&) {
        args.*field = true;
        return std::string();
    };
}

// --- The keys ---

const std::vector<Key<RunArgs>>& run_keys() {
    constexpr auto file = &RunArgs::settings;
    static const std::vector<Key<RunArgs>> keys = {
        {"--bind", "BIND",
         [](RunArgs& args, const std::string& text) {
             const auto address = address_of(text);
             if (address) args.settings.bind = *address;
             return address ? std::string() : address.error();
         },
         "Address and port to listen on (default 0.0.0.0:46224); port 0 picks a free one, the line \"слушаю\" says "
         "which"},
        {"--max-sessions", "MAX_SESSIONS", number(file, &ServerFile::max_sessions), "Open sessions at most"},
        {"--max-rooms", "MAX_ROOMS", number(file, &ServerFile::max_rooms), "Rooms at most"},
        {"--max-players", "MAX_PLAYERS", byte(&ServerFile::max_players, 1, 24),
         "Live players in one room at most (1..=24)"},
        {"--max-matches", "MAX_MATCHES", number(file, &ServerFile::max_matches), "Running matches at most"},
        {"--max-sessions-per-ip", "MAX_SESSIONS_PER_IP", number(file, &ServerFile::max_sessions_per_ip),
         "Sessions from one IP address at most"},
        {"--max-rooms-per-ip", "MAX_ROOMS_PER_IP", number(file, &ServerFile::max_rooms_per_ip),
         "Rooms created from one IP address at most"},
        {"--bots", "BOTS", [](RunArgs& args, const std::string& text) { return read_pilot(text, args.settings.bots); },
         "Pilot of the free seats: idle, wander, gunner, easy, normal, hard"},
        {"--input-delay", "INPUT_DELAY", byte(&ServerFile::input_delay, 0, 255), "Input delay of every match, ticks"},
        {"--seat-reserve", "SEAT_RESERVE", number(file, &ServerFile::seat_reserve),
         "Seconds a player who lost the connection keeps his seat to take back"},
        {"--mode", "MODE",
         [](RunArgs& args, const std::string& text) {
             args.settings.mode = text;
             return std::string();
         },
         "The game type of a room whose owner chose none: br (the battle royale, the default) or dm (Deathmatch) — a "
         "short name of `modes.ron`"},
        {"--cube", "N", byte(&ServerFile::cube, 0, 255),
         "The size of the Cube of a room whose owner chose none: the edge, 2 (the default), 3 or 4 — a size this build "
         "cannot play is refused"},
        {"--state-interval", "STATE_INTERVAL", byte(&ServerFile::state_interval, 1, 30),
         "A state parcel to every player every this many ticks, 1..=30 (default 3: twenty a second)"},
        {"--visibility", "VISIBILITY", boolean(&ServerFile::visibility),
         "Tell a player only the fighters and shots he may see: true (the default) or false (every fighter to "
         "everybody) [possible values: true, false]"},
        {"--log", "LOG", [](RunArgs& args, const std::string& text) { return read_path(text, args.settings.log); },
         "Also append the log to this file"},
        {"--stats-every", "STATS_EVERY", number(file, &ServerFile::stats_every),
         "A line of counters every this many seconds (0: never)"},
        {"--seed", "SEED", number(file, &ServerFile::seed), "Seed of room codes and match seeds"},
        {"--short-match", nullptr, on(&ServerFile::short_match),
         "Play the short matches of checks (clients need the same flag)"},
        {"--no-stdin", nullptr, on(&ServerFile::no_stdin), "Do not read standard input (a service without a terminal)"},
        {"--list-rooms", "LIST_ROOMS", boolean(&ServerFile::list_rooms),
         "Tell players which rooms wait for players: true (the default) or false (rooms are entered by their code "
         "only) [possible values: true, false]"},
        {"--exit-after-matches", "EXIT_AFTER_MATCHES", number(&RunArgs::exit_after_matches),
         "Stop after this many matches have ended (for checks)"},
        {"--duration", "DURATION", number(&RunArgs::duration), "Stop after this many seconds (for checks)"},
    };
    return keys;
}

const std::vector<Key<BenchArgs>>& bench_keys() {
    static const std::vector<Key<BenchArgs>> keys = {
        {"--live", "LIVE", byte(&BenchArgs::live, 1, 24), "Live players per room match; bots take the other seats",
         "3"},
        {"--start", "START", number(&BenchArgs::start), "Matches in the first stage (per server)", "20"},
        {"--step", "STEP", number(&BenchArgs::step), "Matches added per stage; 0: one stage only", "20"},
        {"--max", "MAX", number(&BenchArgs::max), "Matches in the last stage at most", "400"},
        {"--warmup", "WARMUP", number(&BenchArgs::warmup),
         "Seconds before measuring, after matches are added: new matches spend their first 5 s in the scramble, which "
         "costs little",
         "10"},
        {"--stage", "STAGE", number(&BenchArgs::stage), "Seconds measured per stage", "10"},
        {"--cores", "CORES",
         [](BenchArgs& args, const std::string& text) -> std::string {
             if (text != "one" && text != "all") return "[possible values: one, all]";
             args.cores = text == "one" ? Cores::One : Cores::All;
             return {};
         },
         "One server on one thread, or one per core [possible values: one (One server on one thread), all (One server "
         "per thread, a thread per core)]",
         "one"},
        {"--threads", "THREADS", number(&BenchArgs::threads), "Threads with `--cores all`; all cores when absent"},
        {"--quick", nullptr, on(&BenchArgs::quick),
         "A smoke run of a few seconds: 2 and 4 matches, 1 s of warm-up, 2 s per stage"},
        {"--json", "JSON", [](BenchArgs& args, const std::string& text) { return read_path(text, args.json); },
         "Also write the table as JSON lines to this file (appended)"},
        {"--keep-going", nullptr, on(&BenchArgs::keep_going), "Go on after the first stage that falls behind"},
        {"--bots", "BOTS", [](BenchArgs& args, const std::string& text) { return read_pilot(text, args.bots); },
         "Pilot of the bot seats", "normal"},
        {"--short-match", nullptr, on(&BenchArgs::short_match),
         "The short matches of checks instead of the shipped settings"},
        {"--report-every", "REPORT_EVERY", number(&BenchArgs::report_every),
         "While measuring, a line of memory and processor every this many seconds (0: none) — for long runs at one "
         "number of matches",
         "0"},
        {"--seed", "SEED", number(&BenchArgs::seed), "Seed of the match seeds", "1"},
        {"--state-interval", "STATE_INTERVAL", byte(&BenchArgs::state_interval, 1, 30),
         "Ticks between the state parcels of a player", "3"},
    };
    return keys;
}

// Options are stored first and applied last, after the settings file that they override.
template <class Args>
struct Typed {
    const Key<Args>* key;
    std::string text;
};

template <class Args>
void add_keys(CLI::App& command, const std::vector<Key<Args>>& keys, std::vector<Typed<Args>>& typed) {
    for (const auto& key : keys) {
        const auto take = [&key, &typed](const std::string& text) {
            Args scratch;
            if (const auto fault = key.take(scratch, text); !fault.empty())
                throw CLI::ValidationError(
                    fmt::format("invalid value '{}' for '{} <{}>': {}", text, key.name, key.value_name, fault));
            typed.push_back({&key, text});
        };
        CLI::Option* option = nullptr;
        if (key.value_name) {
            option = command.add_option_function<std::string>(key.name, take, key.help)->type_name(key.value_name);
            if (*key.default_text) option->default_str(key.default_text);
        } else {
            option = command.add_flag_callback(
                key.name, [take] { take(""); }, key.help);
        }
        option->multi_option_policy(CLI::MultiOptionPolicy::Throw);
    }
}

struct CommandLine {
    CLI::App app{"Сервер сетевой игры Quarvel: комнаты, бои, боты на свободных местах", "quarvel-server"};
    CLI::App* run = app.add_subcommand("run", "Запустить сервер");
    CLI::App* bench = app.add_subcommand(
        "bench", "Бенчмарк: партии в реальном темпе без сети, число растёт ступенями — с какого начинаются просадки");
    bool version = false;
    std::optional<std::string> config;
    std::vector<Typed<RunArgs>> run_typed;
    std::vector<Typed<BenchArgs>> bench_typed;

    CommandLine() {
        app.add_flag("-V,--version", version,
                     "Print the version, the protocol, the build and the settings fingerprint, and exit");
        app.add_subcommand("help", "Print this message or the help of the given subcommand");
        run->add_option_function<std::string>(
               "--config",
               [this](const std::string& text) {
                   if (const auto fault = read_path(text, config); !fault.empty()) throw CLI::ValidationError(fault);
               },
               "Settings file in RON; the example assets/server.ron explains every field")
            ->type_name("CONFIG")
            ->multi_option_policy(CLI::MultiOptionPolicy::Throw);
        add_keys(*run, run_keys(), run_typed);
        add_keys(*bench, bench_keys(), bench_typed);
    }
};

template <class Args>
Args taken(Args args, const std::vector<Typed<Args>>& typed) {
    for (const auto& [key, text] : typed) key->take(args, text);
    return args;
}

}  // namespace

Order read_command_line(std::span<const char* const> arguments) {
    CommandLine line;
    const auto usage_error = [](std::string_view why) {
        return PrintAndExit{fmt::format("error: {}\n\nUsage: quarvel-server <run|bench> [OPTIONS] (--help)\n", why), 2};
    };
    // "help run" is "run --help".
    std::vector<const char*> typed(arguments.begin(), arguments.end());
    if (typed.size() > 1 && std::string_view(typed[1]) == "help") {
        typed.erase(typed.begin() + 1);
        typed.push_back("--help");
        const std::string about = typed[1];
        const auto is_it = [&](const CLI::App* command) { return command->check_name(about); };
        if (!about.starts_with('-') && line.app.get_subcommands(is_it).empty())
            return usage_error(fmt::format("there is no command {}", about));
    }
    try {
        line.app.parse(static_cast<int>(typed.size()), typed.data());
    } catch (const CLI::CallForHelp&) {
        return PrintAndExit{line.app.help(), 0};
    } catch (const CLI::ParseError& error) {
        return usage_error(error.what());
    }
    if (line.version) return ShowVersion{};
    if (line.bench->parsed()) return taken(BenchArgs{}, line.bench_typed);
    if (!line.run->parsed())
        return PrintAndExit{"quarvel-server: нужна команда run или bench (--help — подсказка)\n", 2};

    RunArgs args;
    if (line.config) {
        auto file = read_settings(*line.config);
        if (!file) return PrintAndExit{fmt::format("quarvel-server: {}\n", file.error()), 1};
        args.settings = std::move(*file);
    }
    args = taken(std::move(args), line.run_typed);
    if (const auto fault = fault_of(args.settings); !fault.empty())
        return PrintAndExit{fmt::format("quarvel-server: {}\n", fault), 1};
    return args;
}

}  // namespace qv_server
