// Starts the game with random options (trials.hpp says how to start and repeat it):
//
//     xvfb-run -a build/dev/bench_qv_game_odd_options [SEED [COUNT]]    some want a window
//
// An option is removed again if the game refuses it, which must say why. With the rest the game begins its match, draws
// a small picture, or prints what it was asked for. It starts no games over the network: bench_qv_game_party plays
// those. Some starts use odd rules from a folder.
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>

#include "own_folder.hpp"
#include "qv_film/film.hpp"
#include "qv_film/scenario.hpp"
#include "qv_game/cli/launch.hpp"
#include "qv_game/cli/options.hpp"
#include "qv_game/client.hpp"
#include "qv_match/journal.hpp"
#include "qv_sim/config/odd_documents.hpp"

namespace {

using namespace qv_game::cli;
using trials::any_of;
using trials::below;
using trials::Draws;
using trials::once_in;
using trials::require;

// A short match to replay.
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

std::string any_word(Draws& draws, const std::string& words) {
    std::istringstream in(words);
    const std::vector<std::string> all(std::istream_iterator<std::string>(in), {});
    return any_of(draws, all);
}

// The option with a value that it accepts; empty if none was found.
std::string random_option(Draws& draws, const Option& option, const std::string& replay) {
    const std::string name = long_name(option.id);
    if (option.value_name.empty()) return name;
    const auto with = [&](std::string_view value) { return fmt::format("{}={}", name, value); };
    if (option.id == "model") return with("humans");  // some lack clips and say so
    if (!option.words.empty()) return with(any_of(draws, option.words).word);
    if (option.id == "film") return with("tests/films/" + any_word(draws, "duel guardian turn") + ".json");
    if (option.id == "replay") return with(replay);
    if (option.id == "config") return with("assets/config");
    if (option.id == "mode") return with(any_word(draws, "br dm single tutorial training"));
    if (option.id == "chapter" || option.id == "chapters_done") return with(any_word(draws, "O1 O2 O3 O4 O5 O6 O7"));
    if (option.id == "at_tick") return with(fmt::format("{}", below(draws, 3000)));
    if (option.value_name.starts_with("ФАЙЛ") || option.value_name == "КАТАЛОГ")
        return with(fmt::format("{}.{}", replay, option.id));
    if (option.id == "timeout" || option.id == "frames" || option.id == "size" || option.id == "benchmark") return "";
    for (int i = 0; i < 200; ++i) {
        const std::string value = any_word(
            draws,
            "0 1 2 3 4 5 10 50 100 1000 60000 255 65535 0.5 0,3 low high off bloom ssao taa all fog ssr 1,2,3 idle "
            "reload idle,run,0.5 crouch,fire run,jump ability,strike grenade ult scope left:10 round:90 aa=off "
            "hdr=off,scale=50 prepass unlit,nosky Ann 10.0.0.1 123456 900:8");
        Args args;
        if (option.read(args, value).empty()) return with(value);
    }
    return "";
}

std::expected<Launch, Stop> launch_of(const std::vector<std::string>& line) {
    std::vector<const char*> words;
    for (const auto& word : line) words.push_back(word.c_str());
    auto args = parse(std::span<const char* const>(words).subspan(1));
    if (!args) return std::unexpected(args.error());
    return check_launch(std::move(*args));
}

bool needs_network(const Option& option) {
    return option.id.starts_with("net") && option.id != "net" && option.id != "net_place" && option.id != "net_name";
}

// Its match, without a picture.
void play_match(const Launch& launch) {
    auto started = qv_film::start(launch.play()->scenario, *launch.rules);
    require(started.has_value(), started ? "" : started.error());
    for (int i = 0; i < 300 && !started->host.is_over(); ++i) started->host.step();
}

void play(trials::Trial& trial, const std::string& replay) {
    const OwnFolder folder;
    for (const char* name : {"XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_DATA_HOME"})
        ::setenv(name, folder.path.c_str(), 1);
    const std::string picture = folder.path / "picture.png";
    auto& draws = trial.draws;

    std::vector<std::string> line{"quarvel"};
    const std::size_t way = below(draws, 12);
    if (way == 0) line.push_back("--poster=" + picture);
    if (way == 1) line.insert(line.end(), {"--print-events", "--at-tick=500"});
    if (way == 2) line.push_back("--print-timeline");
    if (way > 2) line.insert(line.end(), {"--shot=" + picture, "--frames=3", "--timeout=100"});
    line.push_back(once_in(draws, 4) ? "--size=180x320" : "--size=320x180");
    if (way > 6) line.push_back("--scene=" + any_word(draws, "match match cube model sky"));

    const bool odd = way != 0 && once_in(draws, 2) && launch_of(line)->play();
    if (odd) {
        const auto documents = qv_sim::config::odd_documents(trial);
        write_folder(documents, folder.path / "config");
        const auto read = qv_sim::config::read_folder(folder.path / "config");
        require(read.has_value(), read ? "" : "written and not read: " + to_text(read.error()));
        require(*read == documents, "written and read differently");
        line.push_back("--config=" + (folder.path / "config").string());
    }

    const auto options = all_options();
    for (std::size_t i = 1 + below(draws, 60); i > 0; --i) {
        auto own = trial.choice();
        if (!own) continue;
        const Option& option = any_of(*own, options);
        const std::string typed = needs_network(option) ? "" : random_option(*own, option, replay);
        if (typed.empty() ||
            std::ranges::any_of(line, [&](const auto& word) { return word.starts_with(long_name(option.id)); }))
            continue;
        line.push_back(typed);
        const auto launch = launch_of(line);
        if (launch) continue;
        line.pop_back();
        const std::string value = typed.substr(typed.find('=') + 1);
        const auto& [text, code] = launch.error();
        const bool names_it = text.find("--") < text.find("--help") || text.contains(value.substr(0, value.find(',')));
        require(names_it && code != 0, fmt::format("refused without a reason: {}\n{}", typed, text));
    }
    fmt::print("{}\n", fmt::join(line, " "));
    const auto launch = *launch_of(line);
    if (launch.play() && !once_in(draws, odd ? 2 : 4)) return play_match(launch);
    std::vector<const char*> words;
    for (const auto& word : line) words.push_back(word.c_str());
    const int code = qv_game::run_client(words);
    require(code == 0, fmt::format("ended with {}", code));
    require(!line[1].ends_with(picture) || std::filesystem::exists(picture), "no picture");
}

}  // namespace

int main(int argc, char** argv) {
    const OwnFolder folder;
    const std::string replay = make_replay(folder.path / "replay");
    return trials::run(
        argc, argv, [&](trials::Trial& trial) { play(trial, replay); }, 200);
}
