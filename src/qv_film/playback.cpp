#include "qv_film/playback.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_film/happening.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/laid.hpp"

namespace qv_film {
namespace {

using namespace qv_sim::sim;

// Whether it hurts a little in every tick.
constexpr bool is_slow(const Cause& cause) {
    return (!cause.by_fighter() && cause.kind != CauseKind::guardian) || cause.kind == CauseKind::ultimate;
}

}  // namespace

std::expected<Part, std::string> shown_part(const Film& film, std::optional<std::uint32_t> from,
                                            std::optional<std::uint32_t> to) {
    const auto end = milliseconds_of(film.ticks);
    if (to.value_or(0) > end) return std::unexpected(fmt::format("--film-to {}: the film ends at {} ms", *to, end));
    const auto first = from.value_or(0), last = to.value_or(end);
    const Part part{ticks_of_milliseconds(first), ticks_of_milliseconds(last)};
    if (part.from >= part.to)
        return std::unexpected(
            fmt::format("--film-from {}: the part ends at {} ms, the start must be before it", first, last));
    return part;
}

std::expected<Playback, std::string> Playback::of(const Scenario& scenario, const qv_match::RuleSet& rules) {
    auto started = start(scenario, rules);
    if (!started) return std::unexpected(std::move(started.error()));
    Playback playback;
    playback.started = std::move(*started);
    playback.reloading_.resize(playback.match().fighters.size());
    if (playback.started.film)
        for (const Entry& entry : playback.run().film->entries)
            if (std::holds_alternative<SoundCue>(entry.what)) playback.sounds_.push_back(&entry);
    return playback;
}

std::expected<Playback, std::string> Playback::of(const FilmPtr& film, const qv_match::RuleSet& rules) {
    Scenario scenario;
    scenario.script = film;
    return of(scenario, rules);
}

std::string Playback::name_of(FighterId fighter) const {
    if (!started.film) return started.host.name_of(fighter);
    const auto actor = std::ranges::find(run().fighters, fighter);
    if (actor == run().fighters.end()) return fmt::format("fighter {}", fighter);
    return run().film->actors[static_cast<std::size_t>(actor - run().fighters.begin())].name;
}

std::string Playback::name_of_guardian(GuardianId guardian) const {
    if (started.film)
        if (const auto actor = std::ranges::find(run().guardians, guardian); actor != run().guardians.end())
            return run().film->guardians[static_cast<std::size_t>(actor - run().guardians.begin())].name;
    return fmt::format("guardian {}", guardian);
}

void Playback::step() {
    report_sounds(match().tick);
    started.host.step();
    if (started.film) report_notes();
    report_events(match().tick);
    for (const Helper& helper : match().laid->helpers) helpers_since.try_emplace(helper.number, match().tick);
}

void Playback::finish() {
    report_slow_harm([](const SlowHarm&) { return true; });
    if (!started.film) return;
    started.film->finish(match());
    report_notes();
}

void Playback::report_events(Tick tick) {
    for (const Event& event : started.host.events) {
        if (const auto* damaged = std::get_if<Damaged>(&event); damaged && is_slow(damaged->cause)) {
            add_slow_harm(*damaged);
            continue;
        }
        if (const auto* died = std::get_if<Died>(&event))
            report_slow_harm([&](const SlowHarm& harm) { return harm.sum.fighter == died->fighter; });
        auto told = happening_of(*this, event);
        if (!told) continue;
        told->tick = tick;
        happened.push_back(std::move(*told));
    }
    constexpr Tick told_every = 60;
    report_slow_harm([&](const SlowHarm& harm) { return harm.last != tick || tick - harm.from + 1 >= told_every; });

    // There is no event for an interrupted reload …
    for (const Fighter& fighter : match().fighters) {
        const bool reloads = fighter.reload_left > 0, did = reloading_[fighter.number];
        reloading_[fighter.number] = reloads;
        const bool finished = std::ranges::any_of(started.host.events, [&](const Event& event) {
            const auto* reloaded = std::get_if<Reloaded>(&event);
            return reloaded && reloaded->fighter == fighter.number;
        });
        if (!did || reloads || finished) continue;
        happened.push_back({.tick = tick,
                            .event = "reload interrupted",
                            .line = fmt::format("{}: перезарядка прервана", name_of(fighter.number)),
                            .who = name_of(fighter.number)});
    }
    report_charges(tick);
}

// … nor for a guardian that begins to charge its beam.
void Playback::report_charges(Tick tick) {
    const auto before = std::exchange(charging_, {});
    for (const Guardian& guardian : match().guardians->all) {
        if (guardian.beam_charge == 0) continue;
        charging_.push_back(guardian.number);
        if (std::ranges::find(before, guardian.number) != before.end()) continue;
        happened.push_back({.tick = tick,
                            .event = "guardian charge",
                            .line = fmt::format("{}: поднял руку, копит луч", name_of_guardian(guardian.number)),
                            .who = name_of_guardian(guardian.number)});
    }
}

void Playback::add_slow_harm(const Damaged& damaged) {
    const Tick now = match().tick;
    const auto known = std::ranges::find_if(slow_harm_, [&](const SlowHarm& harm) {
        return harm.sum.fighter == damaged.fighter && harm.sum.cause == damaged.cause;
    });
    if (known == slow_harm_.end()) {
        slow_harm_.push_back({damaged, now, now});
        return;
    }
    known->sum.amount += damaged.amount;
    known->last = now;
}

void Playback::report_slow_harm(const std::function<bool(const SlowHarm&)>& is_over) {
    std::erase_if(slow_harm_, [&](const SlowHarm& harm) {
        if (!is_over(harm)) return false;
        happened.push_back(*happening_of(*this, harm.sum));
        happened.back().tick = match().tick;
        return true;
    });
}

void Playback::report_notes() {
    for (; notes_reported_ < run().notes.size(); ++notes_reported_) {
        const Note& note = run().notes[notes_reported_];
        std::string place = note.line == 0 ? "" : fmt::format(", строка {}", note.line);
        if (!note.who.empty()) place += ", " + note.who;
        happened.push_back({.tick = note.tick,
                            .event = "warning",
                            .line = fmt::format("предупреждение{}: {}", place, note.text),
                            .who = note.who});
    }
}

void Playback::report_sounds(Tick tick) {
    for (const Entry* entry : sounds_) {
        const auto& cue = std::get<SoundCue>(entry->what);
        if (entry->tick == tick)
            happened.push_back({.tick = tick,
                                .event = "sound",
                                .line = fmt::format("звук {}", cue.sound),
                                .sound = std::string(cue.sound)});
        if (cue.ticks > 0 && entry->tick + cue.ticks == tick)
            happened.push_back({.tick = tick,
                                .event = "sound end",
                                .line = fmt::format("звук {} умолк", cue.sound),
                                .sound = std::string(cue.sound)});
    }
}

}  // namespace qv_film
