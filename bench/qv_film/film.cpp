// Plays films and matches without a window, to try any rule with a few lines of text:
//
//     bench_qv_film_film check FILM.json              what is wrong with it
//     bench_qv_film_film events|json|map FILM.json    what happens; the world, step by step; the paths from above (SVG)
//     bench_qv_film_film things                       what a film can furnish a room with, and its sounds
//     bench_qv_film_film match|timeline [SEED [GAME MODE [CUBE [TICKS]]]]
//     bench_qv_film_film replay FILE [SEED [GAME MODE [CUBE [TICKS]]]]    writes such a match for quarvel --replay
//     bench_qv_film_film time FILM.json               how long it takes to play
//     bench_qv_film_film stages [CUBE]                the scenes, each with the first seed that has a place for it
//     bench_qv_film_film stage SCENE [TICKS]          what happens in a scene
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fmt/core.h>
#include <fstream>
#include <iterator>
#include <span>
#include <string>

#include "qv_base/files.hpp"
#include "qv_film/output.hpp"
#include "qv_film/script.hpp"
#include "qv_film/stage/run.hpp"
#include "qv_film/things.hpp"
#include "qv_match/journal.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"

namespace {

using namespace qv_film;

const qv_match::RuleSet& rules() { return qv_match::RuleSet::shared(); }

int print(const Output& output) {
    fmt::print("{}", output.text);
    return output.exit_code;
}

int fail(std::string_view text) {
    fmt::print(stderr, "{}\n", text);
    return 2;
}

Scenario match_of(std::span<char*> arguments) {
    Scenario scenario{.autopilot = Pilot::Wander};
    if (arguments.size() > 0) scenario.seed = std::strtoull(arguments[0], nullptr, 10);
    if (arguments.size() > 1)
        scenario.mode = rules().config->modes.find_by_key(arguments[1]).value_or(GameMode::BattleRoyale);
    if (arguments.size() > 2) scenario.size = static_cast<std::uint8_t>(std::atoi(arguments[2]));
    return scenario;
}

std::optional<Tick> ticks_of(std::span<char*> arguments) {
    return arguments.size() > 3 ? std::optional(static_cast<Tick>(std::atoi(arguments[3]))) : std::nullopt;
}

int record(const char* path, const Scenario& scenario, std::optional<Tick> ticks) {
    auto started = start(scenario, rules());
    if (!started) return fail(started.error());
    auto& host = started->host;
    host.records = true;
    while (host.sim.tick < ticks.value_or(60'000) && !host.step()) {
    }
    const auto bytes = qv_match::Journal::of(host).to_bytes();
    const auto fault = qv_base::replace_file(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    return fault ? fail(fmt::format("{}: {}", path, fault.message())) : 0;
}

int time(const FilmPtr& film) {
    const auto start = std::chrono::steady_clock::now();
    const auto told = events(film, rules(), {0, film->ticks});
    const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
    fmt::print("{:.3f} s for a film of {} s\n", seconds.count(), film->length);
    return told.exit_code;
}

Scenario scenario_of(stage::Scene scene, std::uint8_t size = 0) {
    const auto match = stage::match_of(scene);
    return with_fitting_seed(
        {.size = std::max(match.size, size), .team_size = match.team_size, .race = match.race, .script = scene},
        rules());
}

int stages(std::uint8_t size) {
    int missing = 0;
    for (std::size_t i = 0; i < stage::scene_count; ++i) {
        const auto scene = static_cast<stage::Scene>(i);
        const auto from = std::chrono::steady_clock::now();
        const Scenario scenario = scenario_of(scene, size);
        const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - from;
        auto started = start(scenario, rules());
        if (!started) return fail(started.error());
        const auto& stage = *started->stage;
        while (!stage.plan && stage.fault.empty()) started->host.step();
        missing += stage.plan ? 0 : 1;
        fmt::print("{:20} seed {:2}  {:6.3f} s  {}\n", qv_base::name_of(scene), scenario.seed, seconds.count(),
                   stage.fault);
    }
    return missing;
}

}  // namespace

int main(int count, char** given) {
    const std::span arguments(given + 1, static_cast<std::size_t>(count - 1));
    const std::string_view what = arguments.empty() ? "" : arguments[0];
    if (what == "things") return print({list_things(*rules().config)});
    if (what == "timeline") return print(timeline(match_of(arguments.subspan(1)), rules()));
    if (what == "match") {
        const auto match = arguments.subspan(1);
        return print(match_events(match_of(match), rules(), ticks_of(match)));
    }
    if (what == "replay" && arguments.size() > 1) {
        const auto match = arguments.subspan(2);
        return record(arguments[1], match_of(match), ticks_of(match));
    }

    if (what == "stages") return stages(arguments.size() > 1 ? static_cast<std::uint8_t>(std::atoi(arguments[1])) : 0);
    if (what == "stage" && arguments.size() > 1) {
        const auto scene = qv_base::type_of<stage::Scene>.enumeration->number_of(arguments[1]);
        if (!scene) return fail("no such scene");
        const Tick ticks = arguments.size() > 2 ? static_cast<Tick>(std::atoi(arguments[2])) : 1200;
        return print(match_events(scenario_of(static_cast<stage::Scene>(*scene)), rules(), ticks));
    }

    if (arguments.size() < 2) return fail("see the top of bench/qv_film/film.cpp");
    const std::filesystem::path path = arguments[1];
    std::ifstream file(path);
    if (!file) return fail(fmt::format("{} can't be read", path.string()));
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    if (what == "check") return print(check(text, path.stem().string(), rules()));
    auto film = read_film(text, path.filename().string(), rules());
    if (!film) {
        for (const auto& problem : film.error()) fail(problem);
        return 2;
    }
    const auto shared = std::make_shared<const Film>(std::move(*film));
    const Part all{0, shared->ticks};
    if (what == "events") return print(events(shared, rules(), all));
    if (what == "json") return print(world(shared, rules(), all, 0.5f));
    if (what == "map") return print(map(shared, rules(), all));
    if (what == "time") return time(shared);
    return fail("see the top of bench/qv_film/film.cpp");
}
