#include "qv_game/text_output.hpp"

#include <cstdio>
#include <fmt/format.h>

#include "brenic/program.hpp"
#include "qv_base/files.hpp"
#include "qv_film/output.hpp"
#include "qv_film/sounds.hpp"
#include "qv_film/things.hpp"
#include "qv_game/sound/journal.hpp"

namespace qv_game {

namespace {

using qv_film::Output;

constexpr float default_step = 0.5f;  // seconds

int write_output(const Output& output, std::string_view option = {}, const std::filesystem::path& path = "-") {
    if (path == "-") {
        std::fputs(output.text.c_str(), stdout);
        return output.exit_code;
    }
    if (const std::error_code fault = qv_base::replace_file(path, output.text)) {
        std::fputs(fmt::format("quarvel: {} {}: {}\n", option, path.string(), fault.message()).c_str(), stderr);
        return 1;
    }
    return output.exit_code;
}

Output check_film(const std::filesystem::path& path, const qv_match::RuleSet& rules) {
    const auto text = qv_base::read_file(path);
    if (!text) return {fmt::format("{}: {}\n", path.string(), text.error().message()), 1};
    return qv_film::check(*text, path.stem().string(), rules);
}

int write_film_output(const cli::Args& args, const qv_film::FilmPtr& film, const qv_match::RuleSet& rules) {
    const auto part = *shown_part(*film, args.film_from, args.film_to);
    if (args.film_events) return write_output(events(film, rules, part), "--film-events", *args.film_events);
    if (args.film_map) return write_output(map(film, rules, part), "--film-map", *args.film_map);
    return write_output(world(film, rules, part, args.film_step.value_or(default_step), args.film_ms), "--film-json",
                        *args.film_json);
}

Output sound_journal(const cli::Args& args, const cli::Play& play, const qv_match::RuleSet& rules) {
    const auto folder = brenic::assets_folder({.prefix = "QUARVEL"}) / "audio";
    sound::Volumes volumes;
    volumes.master = args.volume.value_or(volumes.master);
    return journal({play.scenario, rules, args.at_tick, volumes},
                   sound::load_manifest(folder, 60, qv_film::sound_names()));
}

}  // namespace

std::optional<int> write_text_output(const cli::Launch& launch) {
    const cli::Play* play = launch.play();
    const cli::Args& args = launch.args;
    if (play == nullptr) return {};
    if (args.film_things) return write_output({qv_film::list_things(*launch.rules->config)});
    if (args.print_timeline) return write_output(timeline(play->scenario, *launch.rules));
    if (args.print_events && args.audio_log) return write_output(sound_journal(args, *play, *launch.rules));
    if (args.print_events) return write_output(match_events(play->scenario, *launch.rules, args.at_tick));
    if (args.film_check) return write_output(check_film(*args.film, *launch.rules));
    if (args.film_events || args.film_map || args.film_json)
        return write_film_output(args, std::get<qv_film::FilmPtr>(play->scenario.script), *launch.rules);
    return {};
}

}  // namespace qv_game
