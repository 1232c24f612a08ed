// Starts of the game with options that somebody typed by chance (trials.hpp says how to start and repeat it):
//
//     bench_qv_game_odd_options [SEED [COUNT]]
//
// Each is taken away again when the game refuses it, which must name an option. With the rest the game draws a small
// picture, or tells what it was asked for. It starts no games over the network; what those do, bench_qv_game_party
// plays.
#include <array>
#include <filesystem>
#include <fstream>

#include "own_folder.hpp"
#include "qv_film/scenario.hpp"
#include "qv_game/cli/launch.hpp"
#include "qv_game/cli/options.hpp"
#include "qv_game/client.hpp"
#include "qv_match/journal.hpp"
#include "trials.hpp"

namespace {

using namespace qv_game::cli;
using trials::any_of;
using trials::below;
using trials::Draws;
using trials::once_in;
using trials::require;

// A short match to show again.
std::string make_replay(const std::filesystem::path& path) {
    auto started = qv_film::start({.seed = 5, .autopilot = Pilot::Gunner}, qv_match::RuleSet::shared());
    started->host.records = true;
    for (int i = 0; i < 600; ++i) started->host.step();
    const auto bytes = qv_match::Journal::of(started->host).to_bytes();
    std::ofstream(path) << std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return path;
}

std::string long_name(std::string_view id) {
    std::string name = fmt::format("--{}", id);
    std::ranges::replace(name, '_', '-');
    return name;
}

// What the option takes as a value; nothing when none was found.
std::string option_by_chance(Draws& draws, const Option& option, const std::string& replay) {
    const std::string name = long_name(option.id);
    if (option.value_name.empty()) return name;
    if (option.id == "model") return name + "=humans";  // some lack clips and say so
    if (!option.words.empty()) return fmt::format("{}={}", name, any_of(draws, option.words).word);
    if (option.id == "film")
        return fmt::format("{}=tests/films/{}.json", name, any_of(draws, std::array{"duel", "guardian", "turn"}));
    if (option.id == "replay") return fmt::format("{}={}", name, replay);
    if (option.id == "config") return name + "=assets/config";
    if (option.id == "mode")
        return fmt::format("{}={}", name, any_of(draws, std::array{"br", "dm", "single", "tutorial", "training"}));
    if (option.id == "chapter" || option.id == "chapters_done") return fmt::format("{}=O{}", name, 1 + below(draws, 9));
    if (option.id == "at_tick") return fmt::format("{}={}", name, below(draws, 3000));
    if (option.value_name.starts_with("ФАЙЛ") || option.value_name == "КАТАЛОГ")
        return fmt::format("{}={}/{}", name, std::filesystem::path(replay).parent_path().string(), option.id);
    if (option.id == "timeout" || option.id == "frames" || option.id == "size" || option.id == "benchmark") return "";
    static constexpr std::string_view values[] = {"0",
                                                  "1",
                                                  "2",
                                                  "3",
                                                  "4",
                                                  "5",
                                                  "10",
                                                  "50",
                                                  "100",
                                                  "1000",
                                                  "60000",
                                                  "255",
                                                  "65535",
                                                  "0.5",
                                                  "0,3",
                                                  "out.png",
                                                  "low",
                                                  "high",
                                                  "off",
                                                  "bloom",
                                                  "ssao",
                                                  "taa",
                                                  "all",
                                                  "fog",
                                                  "ssr",
                                                  "1,2,3",
                                                  "idle",
                                                  "reload",
                                                  "idle,run,0.5",
                                                  "crouch,fire",
                                                  "run,jump",
                                                  "ability,strike",
                                                  "grenade",
                                                  "ult",
                                                  "scope",
                                                  "left:10",
                                                  "round:90",
                                                  "aa=off",
                                                  "hdr=off,scale=50",
                                                  "prepass",
                                                  "unlit,nosky",
                                                  "Ann",
                                                  "10.0.0.1",
                                                  "123456",
                                                  "900:8"};
    for (int i = 0; i < 200; ++i) {
        const std::string_view value = any_of(draws, values);
        Args args;
        if (option.read(args, value).empty()) return fmt::format("{}={}", name, value);
    }
    return "";
}

std::optional<Stop> refusal_of(const std::vector<std::string>& line) {
    std::vector<const char*> words;
    for (const auto& word : line) words.push_back(word.c_str());
    auto args = parse(std::span<const char* const>(words).subspan(1));
    if (!args) return args.error();
    auto launch = check_launch(std::move(*args));
    return launch ? std::nullopt : std::optional(launch.error());
}

bool needs_network(const Option& option) {
    return option.id.starts_with("net") && option.id != "net" && option.id != "net_place" && option.id != "net_name";
}

void play(trials::Trial& trial) {
    const OwnFolder folder;
    for (const char* name : {"XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_DATA_HOME"})
        ::setenv(name, folder.path.c_str(), 1);
    const std::string picture = folder.path / "picture.png", replay = make_replay(folder.path / "replay");
    auto& draws = trial.draws;

    std::vector<std::string> line{"quarvel"};
    const std::size_t way = below(draws, 12);
    if (way == 0) line.push_back("--poster=" + picture);
    if (way == 1) line.insert(line.end(), {"--print-events", "--at-tick=500"});
    if (way == 2) line.push_back("--print-timeline");
    if (way > 2) line.insert(line.end(), {"--shot=" + picture, "--frames=3", "--timeout=100"});
    line.push_back(once_in(draws, 4) ? "--size=180x320" : "--size=320x180");
    if (way > 6)
        line.push_back(fmt::format("--scene={}", any_of(draws, std::array{"match", "match", "cube", "model", "sky"})));

    const auto options = all_options();
    for (std::size_t i = 1 + below(draws, 60); i > 0; --i) {
        auto own = trial.choice();
        if (!own) continue;
        const Option& option = any_of(*own, options);
        const std::string typed = needs_network(option) ? "" : option_by_chance(*own, option, replay);
        if (typed.empty() ||
            std::ranges::any_of(line, [&](const auto& word) { return word.starts_with(long_name(option.id)); }))
            continue;
        line.push_back(typed);
        const auto refusal = refusal_of(line);
        if (!refusal) continue;
        line.pop_back();
        const std::string value = typed.substr(typed.find('=') + 1);
        const bool names_it = refusal->text.find("--") < refusal->text.find("--help") ||
                              refusal->text.contains(value.substr(0, value.find(',')));
        require(names_it && refusal->exit_code != 0,
                fmt::format("refused without a reason: {}\n{}", typed, refusal->text));
    }
    fmt::print("{}\n", fmt::join(line, " "));
    std::vector<const char*> words;
    for (const auto& word : line) words.push_back(word.c_str());
    const int code = qv_game::run_client(words);
    require(code == 0, fmt::format("ended with {}", code));
    require(!line[1].ends_with(picture) || std::filesystem::exists(picture), "no picture");
}

}  // namespace

int main(int argc, char** argv) { return trials::run(argc, argv, play, 200); }
