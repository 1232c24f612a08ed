#include "qv_game/cli/launch.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <random>

#include "qv_base/files.hpp"
#include "qv_film/output.hpp"
#include "qv_film/script.hpp"
#include "qv_game/cli/option.hpp"
#include "qv_match/journal.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/tutorial.hpp"

namespace qv_game::cli {

namespace {

using qv_sim::config::GameMode;
using qv_sim::config::Race;

std::string read_fx(Launch& launch) {
    const std::vector<std::string>& words = launch.args.fx;
    auto levels = std::ranges::count_if(words, is_level);
    // A word that is neither a level nor an effect is reported first, before what the scene doesn't accept.
    std::vector<std::string> effects;
    std::ranges::copy_if(words, std::back_inserter(effects), [](const std::string& word) { return !is_level(word); });
    auto set = read_effects(effects);
    if (!set) return set.error();
    if (auto* cube = std::get_if<CubeView>(&launch.run)) {
        if (levels > 0)
            return "--fx: уровни off, low и high — для сцен match, model и sky; сцене cube нужен список эффектов";
        cube->effects = *set;
        return {};
    }
    if (!effects.empty())
        return "--fx: список эффектов — только для сцены cube; сцены match, model и sky принимают уровень off, low или "
               "high";
    if (levels > 1) return "--fx: назван больше чем один уровень";
    using qv_show::PostLevel;
    launch.level = words[0] == "off" ? PostLevel::off : words[0] == "low" ? PostLevel::low : PostLevel::high;
    return {};
}

// A poster is a shot of a match that it sets up itself.
std::string set_poster(Args& a) {
    if (!a.poster) return {};
    if (!is_png(*a.poster))
        return fmt::format("--poster: обложка сохраняется только в PNG, а имя файла «{}» не оканчивается на .png",
                           a.poster->string());
    a.shot = a.poster;
    a.graphics = Preset::ultra;
    a.frames = 16;
    if (!a.size_given)
        a.size = a.card              ? Size{768, 480}
                 : a.ability_picture ? Size{512, 512}
                 : a.hero            ? Size{640, 1000}
                                     : Size{2560, 1440};
    if (!a.ability_picture) return {};
    using qv_sim::config::Ability;
    constexpr std::uint32_t unfolded = 60;
    constexpr Ability abilities[] = {Ability::Shield, Ability::Heal, Ability::Ammo, Ability::Ascetic};
    a.ability = abilities[static_cast<std::size_t>(*a.ability_picture)];
    a.stage = a.ability == Ability::Shield ? qv_film::stage::Scene::shield : qv_film::stage::Scene::pistol;
    a.hold = qv_film::HeldKeys{.use_ability = true};
    a.at_tick = unfolded;
    return {};
}

std::string check_model_options(const Args& a) {
    if (!a.upper) return {};
    if (a.clip == Clip::run_fire) return "--clip run-fire уже складывает два клипа; --upper к нему не добавить";
    if (a.upper == a.clip.value_or(Clip::run))
        return fmt::format("--upper {} совпадает с --clip: верх и низ из одного клипа", word_of(*a.upper));
    return {};
}

std::string check_picture_options(const Args& a) {
    if (a.shot && !is_png(*a.shot))
        return fmt::format("--shot: кадр сохраняется только в PNG, а имя файла «{}» не оканчивается на .png",
                           a.shot->string());
    if (a.adapter && a.adapter->empty()) return "--adapter: пустое имя видеокарты";
    if (a.backend == Backend::dx12) return "--backend dx12: DirectX 12 есть только под Windows; здесь — vulkan или gl";
    return {};
}

// ---- a match

std::expected<std::shared_ptr<const qv_match::RuleSet>, std::string> read_rules(const Args& a) {
    if (!a.config && !a.plain) return std::make_shared<const qv_match::RuleSet>(qv_match::RuleSet::shared());
    qv_sim::config::Documents config;
    if (a.config) {
        auto read = qv_sim::config::read_folder(*a.config);
        if (!read)
            return std::unexpected(
                fmt::format("--config {}: {}", a.config->string(), qv_sim::config::to_text(read.error())));
        config = std::move(*read);
    } else {
        config = qv_sim::config::embedded();
    }
    if (a.plain) {
        config.biomes.layouts = qv_sim::config::LayoutSource::Plain;
        config.biomes.biome_features = false;
    }
    return std::make_shared<const qv_match::RuleSet>(qv_match::RuleSet::of(share(std::move(config))));
}

std::expected<GameMode, std::string> read_mode(const Args& a, const qv_sim::config::ModesConfig& modes) {
    if (!a.mode) return GameMode::BattleRoyale;
    if (auto mode = modes.find_by_key(*a.mode)) return *mode;
    std::vector<std::string_view> keys;
    for (const GameMode mode : modes_with(&qv_sim::config::GameTraits::playable)) keys.push_back(modes.key(mode));
    return std::unexpected(
        fmt::format("--mode {}: нет такого типа игры; в настройках есть: {}", *a.mode, fmt::join(keys, ", ")));
}

// Checks that the game mode allows this size of Cube and of teams. If no option asked for them, they come from --stage.
std::string check_size(const Args& a, const qv_film::Scenario& match, const qv_sim::config::ModesConfig& modes) {
    const auto traits = qv_sim::config::traits_of(match.mode);
    const auto asked = [&](std::string_view option, int value) {
        if (option.empty()) return fmt::format("--stage {}", qv_base::name_of(*a.stage));
        return fmt::format("{} {}", option, value);
    };
    if (match.size > traits.largest_cube) {
        std::vector<std::string> cubes;
        for (int edge = 2; edge <= traits.largest_cube; ++edge) cubes.push_back(fmt::format("{0}×{0}×{0}", edge));
        return fmt::format("--mode {} {}: тип игры {} играется только на Кубе {}", modes.key(match.mode),
                           asked(a.arena  ? "--arena"
                                 : a.cube ? "--cube"
                                          : "",
                                 match.size),
                           modes.name(match.mode), fmt::join(cubes, " или "));
    }
    if (match.team_size > traits.largest_team)
        return fmt::format(
            "--mode {} {}: тип игры {} играется командами только по {} (Duo — только в королевской битве)",
            modes.key(match.mode), asked(a.teams ? "--teams" : "", match.team_size), modes.name(match.mode),
            traits.largest_team);
    return {};
}

std::optional<Race> read_race(const Args& a, bool unattended) {
    if (!a.race) return unattended ? std::optional(Race::Humans) : std::nullopt;
    return *a.race == RaceWord::random ? std::nullopt : std::optional(static_cast<Race>(*a.race));
}

std::string check_chapters(const Args& a, const qv_sim::config::Config& config) {
    for (const std::string& chapter : a.chapters_done)
        if (auto place = config.modes.tutorial.course->place_of(chapter, 0); !place)
            return fmt::format("--chapters-done: {}", place.error());
    return {};
}

std::expected<qv_sim::config::CoursePlace, std::string> read_chapter(const Args& a, GameMode mode,
                                                                     const qv_sim::config::Config& config) {
    if (!a.chapter) return {};
    const std::uint16_t step = a.step.value_or(0);
    if (mode != GameMode::Tutorial)
        return std::unexpected(
            fmt::format("--chapter {}: только с --mode {}", *a.chapter, config.modes.key(GameMode::Tutorial)));
    auto place = config.modes.tutorial.course->place_of(*a.chapter, step);
    if (!place) return std::unexpected(fmt::format("--chapter {} --step {}: {}", *a.chapter, step, place.error()));
    return place;
}

std::expected<qv_film::JournalPtr, std::string> read_replay(const std::filesystem::path& path,
                                                            const qv_match::RuleSet& rules) {
    auto file = qv_base::read_file(path);
    if (!file)
        return std::unexpected(fmt::format("--replay: не прочитать {}: {}", path.string(), file.error().message()));
    auto journal = qv_match::Journal::from_bytes({reinterpret_cast<const std::uint8_t*>(file->data()), file->size()});
    if (!journal) return std::unexpected(fmt::format("--replay: {} — не реплей: {}", path.string(), journal.error()));
    const auto& spec = journal->spec;
    const auto own = rules.settings_fingerprint(spec.mode, spec.size, spec.team_size);
    if (own != spec.fingerprint)
        return std::unexpected(
            fmt::format("--replay: {} записан с другими настройками (отпечаток {:016x}, у этого запуска {:016x})",
                        path.string(), spec.fingerprint, own));
    return std::make_shared<const qv_match::Journal>(std::move(*journal));
}

std::expected<qv_film::FilmPtr, std::string> read_film(const Args& a, const qv_match::RuleSet& rules) {
    if (a.film_check) return nullptr;  // its errors are the output
    const auto text = qv_base::read_file(*a.film);
    if (!text) return std::unexpected(fmt::format("--film: the film {}: {}", a.film->string(), text.error().message()));
    auto film = qv_film::read_film(*text, a.film->stem().string() + ".json", rules);
    if (!film) return std::unexpected(fmt::format("--film: {}", fmt::join(film.error(), "\n")));
    if (auto part = shown_part(*film, a.film_from, a.film_to); !part)
        return std::unexpected(fmt::format("--film: {}", part.error()));
    if (const auto end = qv_film::milliseconds_of(film->ticks); a.film_ms.value_or(0) > end)
        return std::unexpected(fmt::format("--film-ms {}: the film ends at {} ms", *a.film_ms, end));
    return std::make_shared<const qv_film::Film>(std::move(*film));
}

// A staged scene sets up the match that it needs, except for what other options ask for.
void set_stage(const Args& a, const qv_match::RuleSet& rules, qv_film::Scenario& scenario) {
    const auto match = qv_film::stage::match_of(*a.stage);
    scenario.script = *a.stage;
    if (!a.cube && !a.arena) scenario.size = match.size;
    if (!a.teams) scenario.team_size = match.team_size;
    if (!a.race) scenario.race = match.race.value_or(Race::Humans);
    if (!a.seed) scenario = with_fitting_seed(scenario, rules);
}

std::uint64_t random_seed() { return 1 + std::random_device()() % 65536; }

// Errors in a file are reported in the words of its format, without a hint about options.
Stop file_error(std::string text) { return {std::move(text) + '\n'}; }

std::optional<Stop> read_play(Launch& launch, Play& play) {
    const Args& a = launch.args;
    auto rules = read_rules(a);
    if (!rules) return file_error(rules.error());
    launch.rules = std::move(*rules);
    auto mode = read_mode(a, launch.rules->config->modes);
    if (!mode) return usage_error(mode.error());
    qv_film::Scenario& scenario = play.scenario;
    scenario.mode = *mode;
    scenario.size = a.arena.value_or(a.cube.value_or(2));
    scenario.team_size = a.teams.value_or(1);
    const auto& modes = launch.rules->config->modes;
    if (std::string fault = check_size(a, scenario, modes); !fault.empty()) return usage_error(fault);
    auto place = read_chapter(a, *mode, *launch.rules->config);
    if (!place) return usage_error(place.error());
    if (std::string fault = check_chapters(a, *launch.rules->config); !fault.empty()) return usage_error(fault);

    const bool drawn_film = a.film_frames || a.film_sheet;
    play.unattended = a.shot || drawn_film || a.print_events || a.print_timeline;
    play.seeded = a.seed.has_value();
    play.pace = drawn_film ? 1 : !a.running ? 0 : *a.running == Running::half ? 0.5f : 1;
    // Matches that the menu can't offer, with mannequins or other game modes, start at once.
    const bool in_menu = qv_sim::config::traits_of(*mode).multiplayer;
    play.menu = a.menu || a.asks_for_network() ||
                (!a.skips_menu && !a.scene_given && !a.shot && in_menu && !(a.pilots && *a.pilots < Pilot::Easy));
    scenario.seed = a.seed.value_or(play.unattended ? 1 : random_seed());
    scenario.race = read_race(a, play.unattended);
    scenario.seat = a.seat || !play.unattended ? a.seat : std::optional<std::uint8_t>(1);
    scenario.bots = a.pilots.value_or(Pilot::Normal);
    scenario.autopilot = a.autopilot || !play.unattended ? a.autopilot : std::optional(Pilot::Wander);
    scenario.hold = a.hold.value_or(qv_film::HeldKeys{});
    scenario.hold.ability = a.ability;
    scenario.hold.ultimate_charge = a.ult_charge;
    scenario.chapter = place->chapter;
    scenario.step = place->step;
    scenario.play_to = a.at_tick.value_or(0);
    qv_match::MatchSpec spec{.seed = scenario.seed, .size = scenario.size, .mode = *mode};
    spec.fill(*launch.rules, scenario.bots);
    const std::size_t fighters = spec.seats.size();
    if (a.follow && *a.follow >= fighters)
        return usage_error(fmt::format("--follow {}: в матче {} бойцов, номера от 0 до {}", *a.follow, fighters,
                                       fighters == 0 ? 0 : fighters - 1));
    if (a.benchmark) {
        scenario.seed = a.seed.value_or(1);
        scenario.autopilot = a.autopilot.value_or(Pilot::Normal);
    }
    if (a.stage) {
        set_stage(a, *launch.rules, scenario);
        if (std::string fault = check_size(a, scenario, modes); !fault.empty()) return usage_error(fault);
    }
    if (a.film) {
        auto film = read_film(a, *launch.rules);
        if (!film) return usage_error(film.error());
        scenario.script = *film;
        if (*film) scenario.seed = (*film)->seed;
        scenario.play_to = qv_film::ticks_of_milliseconds(a.film_ms.value_or(a.film_from.value_or(0)));
        // Frames are interpolated towards the newest tick, so there has to be one more.
        if (drawn_film) ++scenario.play_to;
    }
    if (a.poster && !a.card && !a.ability_picture)
        play.cover = {.title = !a.no_text && !a.hero,
                      .slogan = a.slogan.value_or("SURVIVE EVERY TURN"),
                      .hero = a.hero,
                      .faces_left = a.facing == Facing::left};
    if (a.card || play.cover)
        scenario = {.seed = qv_show::poster::cover_seed, .mode = GameMode::CardBackdrop, .size = a.card.value_or(3)};
    if (!a.replay) return {};
    auto journal = read_replay(*a.replay, *launch.rules);
    if (!journal) return file_error(journal.error());
    scenario.seed = (*journal)->spec.seed;
    scenario.script = std::move(*journal);
    return {};
}

}  // namespace

std::expected<Launch, Stop> check_launch(Args args) {
    Launch launch{.args = std::move(args)};
    switch (launch.args.scene) {
        case Scene::match: break;
        case Scene::cube: launch.run = CubeView{}; break;
        case Scene::model: launch.run = ModelView{}; break;
        case Scene::sky: launch.run = SkyView{}; break;
    }
    std::string fault = set_poster(launch.args);
    if (fault.empty() && !launch.args.fx.empty()) fault = read_fx(launch);
    if (fault.empty()) fault = check_picture_options(launch.args);
    if (fault.empty()) fault = check_model_options(launch.args);
    if (!fault.empty()) return std::unexpected(usage_error(fault));
    if (auto* play = std::get_if<Play>(&launch.run))
        if (auto stop = read_play(launch, *play)) return std::unexpected(std::move(*stop));
    return launch;
}

}  // namespace qv_game::cli
