#include "qv_film/playback.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/text.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/sim/laid.hpp"

namespace qv_film {
namespace {

using namespace qv_sim::sim;

constexpr bool nobodys(const Cause& cause) { return !cause.by_fighter() && cause.kind != CauseKind::guardian; }

// It hurts in every tick, a little.
constexpr bool is_slow(const Cause& cause) { return nobodys(cause) || cause.kind == CauseKind::ultimate; }

// Turns one event into what is told of it; most of them nobody needs to hear of.
struct Teller {
    const Playback& film;

    std::string name(FighterId fighter) const { return film.name_of(fighter); }
    std::string guardian(GuardianId number) const { return film.name_of_guardian(number); }

    // What a shot met, as it follows "попала в" and "ушёл в".
    std::string met(Struck struck) const {
        switch (struck.kind) {
            case StruckKind::nothing: return "пустоту";
            case StruckKind::floor: return "пол";
            case StruckKind::cut_plane: return "завесу поворота";
            case StruckKind::seam_wall: return "стену";
            case StruckKind::fence: return "барьер";
            case StruckKind::piece: return "препятствие";
            case StruckKind::fighter: return name(FighterId(struck.number));
            case StruckKind::photon_shield: return "щит " + name(FighterId(struck.number));
            case StruckKind::guardian: return guardian(GuardianId(struck.number));
            case StruckKind::guardian_shield: return "щит " + guardian(GuardianId(struck.number));
            case StruckKind::helper: return "помощника";
        }
        return {};
    }

    // As it follows "от".
    std::string cause(const Cause& cause) const {
        if (cause.by_fighter()) return name(cause.fighter);
        if (cause.kind == CauseKind::guardian) return guardian(cause.guardian);
        constexpr std::string_view words[] = {"темноты",  "внезапной смерти", "лавы", "", "", "", "рельсов",
                                              "радиации", "крапивы",          "лоз",  "", "", ""};
        return std::string(words[static_cast<std::size_t>(cause.kind)]);
    }

    Happening done(std::string_view event, FighterId who, std::string_view russian) const {
        return {.event = std::string(event), .line = fmt::format("{}: {}", name(who), russian), .who = name(who)};
    }
    Happening armed(std::string_view event, FighterId who, std::string_view russian, Weapon weapon) const {
        auto told = done(event, who, fmt::format("{}{}", russian, word_of(weapon)));
        told.weapon = word_of(weapon);
        return told;
    }

    std::optional<Happening> operator()(const Shot& it) const {
        return armed("shot", it.fighter, "выстрел, ", it.weapon);
    }
    std::optional<Happening> operator()(const Swing& it) const { return done("swing", it.fighter, "удар мечом"); }
    std::optional<Happening> operator()(const StrikeStarted& it) const {
        return armed("blow", it.fighter, "замах для удара, ", it.weapon);
    }
    std::optional<Happening> operator()(const StrikeLanded& it) const {
        return armed("strike", it.fighter, "удар, ", it.weapon);
    }
    std::optional<Happening> operator()(const Beam& it) const {
        return done("beam", it.fighter, "луч рейлгана ушёл в " + met(it.end));
    }
    std::optional<Happening> operator()(const BulletEnd& it) const {
        return done("shot ended", it.fighter, "пуля попала в " + met(it.struck));
    }
    std::optional<Happening> operator()(const ShieldStopped& it) const {
        auto told = done("shot stopped by the shield", it.fighter, "");
        told.by = name(it.attacker);
        told.line = fmt::format("выстрел {} остановлен щитом {}", told.by, told.who);
        return told;
    }
    std::optional<Happening> operator()(const Damaged& it) const {
        const float hp = static_cast<float>(it.amount) / 100;
        auto told = done("hit", it.fighter,
                         fmt::format("попадание от {}, урон {}{}", cause(it.cause), qv_base::number_text(hp),
                                     it.head ? " (в голову)" : ""));
        told.by = cause(it.cause);
        told.damage = hp;
        return told;
    }
    std::optional<Happening> operator()(const Died& it) const {
        auto told = done("death", it.fighter, (nobodys(it.cause) ? "гибель от " : "гибель, убил ") + cause(it.cause));
        told.by = cause(it.cause);
        return told;
    }
    std::optional<Happening> operator()(const ShieldOpening& it) const {
        return done("shield up", it.fighter, "щит поднят");
    }
    std::optional<Happening> operator()(const ShieldClosing& it) const {
        return done("shield down", it.fighter, "щит опущен");
    }
    std::optional<Happening> operator()(const AuraOn& it) const { return done("aura on", it.fighter, "аура включена"); }
    std::optional<Happening> operator()(const AuraOff& it) const {
        return done("aura off", it.fighter, "аура выключена");
    }
    std::optional<Happening> operator()(const AmmoGiven& it) const {
        auto told = done("ammo given", it.fighter, "раздал патроны");
        told.rounds = it.rounds;
        return told;
    }
    std::optional<Happening> operator()(const EraserPressed& it) const {
        return done("eraser ring", it.fighter, "кольцо стирателя");
    }
    std::optional<Happening> operator()(const UltimateStarted& it) const {
        auto told = done("ult started", it.fighter, "ульта началась");
        const auto& statues = film.match().laid->statues;
        const auto statue = std::ranges::find(statues, it.fighter, &Statue::owner);
        if (statue != statues.end())
            told.line +=
                fmt::format("; статуя {} стоит в [{:.1f}, {:.1f}]", told.who, statue->place.x, statue->place.y);
        return told;
    }
    std::optional<Happening> operator()(const UltimateEnded& it) const {
        return done("ult ended", it.fighter, "ульта кончилась");
    }
    std::optional<Happening> operator()(const PinPulled& it) const {
        return done("grenade armed", it.fighter, "чека сорвана");
    }
    std::optional<Happening> operator()(const GrenadeThrown& it) const {
        return done("grenade thrown", it.fighter, "граната брошена");
    }
    std::optional<Happening> operator()(const GrenadeExploded& it) const {
        return done("grenade exploded", it.fighter, "граната взорвалась");
    }
    std::optional<Happening> operator()(const PickedUp& it) const {
        auto told = done("picked up", it.fighter, "подобрал предмет");
        if (it.kind < ItemKind::Medkit) told.weapon = word_of(static_cast<Weapon>(it.kind));
        told.rounds = it.amount;
        return told;
    }
    std::optional<Happening> operator()(const WeaponTaken& it) const {
        return armed("weapon", it.fighter, "в руке ", it.weapon);
    }
    std::optional<Happening> operator()(const ReloadStarted& it) const {
        return armed("reload", it.fighter, "перезарядка, ", it.weapon);
    }
    std::optional<Happening> operator()(const Reloaded& it) const {
        return armed("reloaded", it.fighter, "перезарядка окончена, ", it.weapon);
    }
    std::optional<Happening> operator()(const Waved& it) const { return done("wave", it.fighter, "машет рукой"); }

    Happening by_guardian(std::string_view event, GuardianId number, std::string_view russian) const {
        return {.event = std::string(event),
                .line = fmt::format("{}: {}", guardian(number), russian),
                .who = guardian(number)};
    }
    std::optional<Happening> operator()(const GuardianBeam& it) const {
        return by_guardian("guardian beam", it.guardian, "чёрный луч — попал в " + met(it.struck));
    }
    std::optional<Happening> operator()(const GuardianDamaged& it) const {
        const float hp = static_cast<float>(it.amount) / 100;
        auto told = by_guardian("hit", it.guardian,
                                fmt::format("попадание от {}, урон {}", cause(it.cause), qv_base::number_text(hp)));
        told.by = cause(it.cause);
        told.damage = hp;
        return told;
    }
    std::optional<Happening> operator()(const GuardianDied& it) const {
        auto told = by_guardian("death", it.guardian, "гибель, убил " + cause(it.cause));
        told.by = cause(it.cause);
        return told;
    }

    std::optional<Happening> operator()(const TwistWarning&) const {
        return Happening{.event = "turn warning", .line = "Куб: предупреждение о повороте"};
    }
    std::optional<Happening> operator()(const TwistTurning&) const {
        return Happening{.event = "turn starts", .line = "Куб: слой поворачивается"};
    }
    std::optional<Happening> operator()(const TwistDone&) const {
        return Happening{.event = "turn ends", .line = "Куб: слой повёрнут"};
    }

    template <class Other>
    std::optional<Happening> operator()(const Other&) const {
        return {};
    }
};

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
    if (started.film) tell_sounds(match().tick);
    started.host.step();
    if (started.film) tell_notes();
    tell_events(match().tick);
}

void Playback::finish() {
    tell_slow_harm([](const SlowHarm&) { return true; });
    if (!started.film) return;
    started.film->finish(match());
    tell_notes();
}

void Playback::tell_events(Tick tick) {
    for (const Event& event : started.host.events) {
        if (const auto* damaged = std::get_if<Damaged>(&event); damaged && is_slow(damaged->cause)) {
            add_slow_harm(*damaged);
            continue;
        }
        if (const auto* died = std::get_if<Died>(&event))
            tell_slow_harm([&](const SlowHarm& harm) { return harm.sum.fighter == died->fighter; });
        auto told = std::visit(Teller{*this}, static_cast<const AnyEvent&>(event));
        if (!told) continue;
        told->tick = tick;
        happened.push_back(std::move(*told));
    }
    constexpr Tick told_every = 60;
    tell_slow_harm([&](const SlowHarm& harm) { return harm.last != tick || tick - harm.from + 1 >= told_every; });

    // No event tells that a reload is broken off.
    for (const Fighter& fighter : match().fighters) {
        const bool reloads = fighter.reload_left > 0, did = reloading_[fighter.number];
        reloading_[fighter.number] = reloads;
        const bool finished = std::ranges::any_of(started.host.events, [&](const Event& event) {
            const auto* reloaded = std::get_if<Reloaded>(&event);
            return reloaded && reloaded->fighter == fighter.number;
        });
        if (!did || reloads || finished) continue;
        happened.push_back(Teller{*this}.done("reload interrupted", fighter.number, "перезарядка прервана"));
        happened.back().tick = tick;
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

void Playback::tell_slow_harm(const std::function<bool(const SlowHarm&)>& is_over) {
    std::erase_if(slow_harm_, [&](const SlowHarm& harm) {
        if (!is_over(harm)) return false;
        happened.push_back(*Teller{*this}(harm.sum));
        happened.back().tick = match().tick;
        return true;
    });
}

void Playback::tell_notes() {
    for (; notes_told_ < run().notes.size(); ++notes_told_) {
        const Note& note = run().notes[notes_told_];
        std::string place = note.line == 0 ? "" : fmt::format(", строка {}", note.line);
        if (!note.who.empty()) place += ", " + note.who;
        happened.push_back({.tick = note.tick,
                            .event = "warning",
                            .line = fmt::format("предупреждение{}: {}", place, note.text),
                            .who = note.who});
    }
}

void Playback::tell_sounds(Tick tick) {
    for (const Entry& entry : run().film->entries) {
        const auto* cue = std::get_if<SoundCue>(&entry.what);
        if (!cue) continue;
        if (entry.tick == tick)
            happened.push_back({.tick = tick,
                                .event = "sound",
                                .line = fmt::format("звук {}", cue->sound),
                                .sound = std::string(cue->sound)});
        if (cue->ticks > 0 && entry.tick + cue->ticks == tick)
            happened.push_back({.tick = tick,
                                .event = "sound end",
                                .line = fmt::format("звук {} умолк", cue->sound),
                                .sound = std::string(cue->sound)});
    }
}

}  // namespace qv_film
