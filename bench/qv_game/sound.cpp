// Writes the sound of a match or a film to a file, without a device and as fast as the machine can:
//
//     bench_qv_game_sound OUT.wav [SECONDS [SEED [GAME MODE [CUBE]]]]
//     bench_qv_game_sound OUT.wav film FILM.json
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <fmt/core.h>

#include "qv_base/files.hpp"
#include "qv_film/film.hpp"
#include "qv_film/script.hpp"
#include "qv_game/sound/track.hpp"
#include "qv_sim/config/modes.hpp"

namespace {

using namespace qv_game::sound;

int fail(std::string_view text) {
    fmt::print(stderr, "{}\n", text);
    return 2;
}

}  // namespace

int main(int count, char** given) {
    const std::span arguments(given, static_cast<std::size_t>(count));
    if (arguments.size() < 2) return fail("see the top of bench/qv_game/sound.cpp");
    const qv_match::RuleSet& rules = qv_match::RuleSet::shared();
    qv_film::Scenario scenario{.autopilot = qv_film::Pilot::Normal};
    Tick until = 60 * 60;
    if (arguments.size() > 3 && std::string_view(arguments[2]) == "film") {
        auto film = qv_film::read_film(qv_base::read_file(arguments[3]).value_or(""), arguments[3], rules);
        if (!film) return fail(film.error().front());
        until = film->ticks;
        scenario = {
            .seed = film->seed, .size = film->edge, .script = std::make_shared<qv_film::Film>(std::move(*film))};
    } else {
        if (arguments.size() > 2) until = static_cast<Tick>(std::atoi(arguments[2]) * 60);
        if (arguments.size() > 3) scenario.seed = std::strtoull(arguments[3], nullptr, 10);
        if (arguments.size() > 4) scenario.mode = rules.config->modes.find_by_key(arguments[4]).value_or(scenario.mode);
        if (arguments.size() > 5) scenario.size = static_cast<std::uint8_t>(std::atoi(arguments[5]));
    }

    const auto begin = std::chrono::steady_clock::now();
    const auto track = make_track({scenario, rules, until}, "assets/audio");
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - begin;
    if (!track) return fail(track.error());
    if (const std::error_code fault = write_wave(arguments[1], track->stereo)) return fail(fault.message());

    float peak = 0;
    for (const float sample : track->stereo) peak = std::max(peak, std::abs(sample));
    fmt::print("{:.1f} s of sound in {:.2f} s, peak {:.2f} dB, {} voices at most\n{}\n",
               static_cast<double>(track->stereo.size()) / (2 * engine::sound::rate), took.count(),
               20 * std::log10(peak + 1e-9f), track->most_voices, track->summary);
}
