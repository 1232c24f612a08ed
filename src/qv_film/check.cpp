#include <algorithm>
#include <fmt/format.h>

#include "qv_base/text.hpp"
#include "qv_film/output.hpp"
#include "qv_film/script.hpp"
#include "qv_film/things.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/nav/grid.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/site.hpp"

// Finds what may look wrong in a film whose text is valid.
namespace qv_film {
namespace {

using namespace qv_sim;

constexpr float most_moved = 0.25f;  // metres that the match may move an actor without a warning
constexpr float too_near = 0.5f;     // metres between two actors

struct Checker {
    const Film& film;
    const Playback& playback;
    const sim::Sim& match = playback.match();
    const FilmRun& run = playback.run();
    std::vector<std::pair<std::uint32_t, std::string>> warnings{};

    void warn(std::uint32_t line, std::string text) { warnings.emplace_back(line, std::move(text)); }

    void check_placing(std::uint32_t line, std::string_view path, std::string_view what, const Spot& at, Vec3 stands) {
        const Vec3 wanted = point_in_room(*match.arena, match.cube, *at.room, at.at);
        if (const float moved = distance(wanted, stands); moved > most_moved)
            warn(line, fmt::format("{}: движок поставил {} на {:.2f} м от заданной точки — там нельзя стоять", path,
                                   what, moved));
        if (const auto thing = run.solids.around(*match.arena, *at.room, at.at + Vec3{0, 0, 0.5f}))
            warn(line, fmt::format("{}: внутри объекта {} (комната {})", path, qv_base::name_of(*thing), *at.room));
    }

    template <class List>
    void check_distances(const List& list) {
        for (std::size_t i = 0; i < list.size(); ++i)
            for (std::size_t k = i + 1; k < list.size(); ++k)
                if (const float gap = distance(list[i].at.at, list[k].at.at);
                    list[i].at.room == list[k].at.room && gap < too_near)
                    warn(list[k].line, fmt::format("{} и {} стоят в одном месте: {:.2f} м друг от друга", list[i].name,
                                                   list[k].name, gap));
    }

    void check_world() {
        for (std::size_t i = 0; i < film.actors.size(); ++i)
            check_placing(film.actors[i].line, fmt::format("world.actors[{}].at", i), "актёра", film.actors[i].at,
                          match.fighters[run.fighters[i]].motion.position);
        for (std::size_t i = 0; i < film.guardians.size(); ++i) {
            const auto guardian = std::ranges::find(match.guardians->all, run.guardians[i], &sim::Guardian::number);
            check_placing(film.guardians[i].line, fmt::format("world.guardians[{}].at", i), "стража",
                          film.guardians[i].at, guardian->motion.position);
        }
        check_distances(film.actors);
        check_distances(film.guardians);
    }

    // The places that actors are told to go to.
    void check_goals() {
        for (const Entry& entry : film.entries) {
            const auto* order = std::get_if<ActorOrder>(&entry.what);
            if (!order || (order->verb != Verb::walk && order->verb != Verb::run)) continue;
            const Spot& to = std::get<Spot>(*order->at);
            if (!to.room) continue;  // not known until then
            const Vec2 at{to.at.x, to.at.y};
            if (!nav::free_at(*match.arena->grids[*to.room], at))
                warn(entry.line, fmt::format("{}: цель [{:.1f}, {:.1f}] в комнате {} в препятствии или вне пола",
                                             words_of(order->verb).word, at.x, at.y, *to.room));
        }
    }

    void check_beams() {
        const auto& rules = match.config->guardian;
        const Tick rest = rules.beam_interval - rules.beam_charge;     // from a beam to the next charge
        std::vector<std::optional<Tick>> last(film.guardians.size());  // beams
        for (const Entry& entry : film.entries) {
            const auto* order = std::get_if<GuardianOrder>(&entry.what);
            if (!order || order->verb != GuardianVerb::beam) continue;
            Tick charge = entry.tick;
            if (auto& before = last[order->guardian]; before && entry.tick < *before + rest) {
                charge = *before + rest;
                warn(entry.line,
                     fmt::format("{}: beam в {:.2f} с — раньше правила: предыдущий луч в {:.2f} с, следующий не раньше "
                                 "чем через {} с; заряд начнётся в {:.2f} с, луч — в {:.2f} с",
                                 film.guardians[order->guardian].name, seconds(entry.tick), seconds(*before),
                                 qv_base::number_text(seconds(rules.beam_interval)), seconds(charge),
                                 seconds(charge + rules.beam_charge)));
            }
            last[order->guardian] = charge + rules.beam_charge;
        }
    }

    static float seconds(Tick ticks) { return static_cast<float>(ticks) / 60; }
};

}  // namespace

Output check(std::string_view text, std::string_view name, const qv_match::RuleSet& rules) {
    auto film = read_film(text, name, rules);
    if (!film) {
        std::string all;
        for (const auto& problem : film.error()) all += fmt::format("ошибка: {}\n", problem);
        all += fmt::format("сценарий {}: ошибок {}; предупреждения — после исправления ошибок\n", name,
                           film.error().size());
        return {std::move(all), 1};
    }
    const auto shared = std::make_shared<const Film>(std::move(*film));
    auto playback = Playback::of(shared, rules);
    if (!playback) return {playback.error() + '\n', 1};

    playback->step();  // pushes actors out of what they stand in
    Checker checker{.film = *shared, .playback = *playback};
    checker.check_world();
    checker.check_goals();
    checker.check_beams();
    while (playback->match().tick < shared->ticks) playback->step();
    playback->finish();
    for (const Note& note : playback->run().notes)
        checker.warn(std::max<std::uint32_t>(note.line, 1),
                     note.who.empty() ? note.text : fmt::format("{}: {}", note.who, note.text));

    std::ranges::stable_sort(checker.warnings, {}, &std::pair<std::uint32_t, std::string>::first);
    std::string all;
    for (const auto& [line, warning] : checker.warnings)
        all += fmt::format("предупреждение: {}: line {}: {}\n", name, line, warning);
    all += fmt::format("сценарий {}: ошибок нет, предупреждений {}\n", name, checker.warnings.size());
    return {std::move(all)};
}

}  // namespace qv_film
