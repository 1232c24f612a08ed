#include "qv_film/happening.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/table.hpp"
#include "qv_base/text.hpp"
#include "qv_film/playback.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/laid.hpp"

namespace qv_film {
namespace {

using namespace qv_sim::sim;

constexpr bool is_environmental(const Cause& cause) { return !cause.by_fighter() && cause.kind != CauseKind::guardian; }

// Turns an event into what is reported of it; most events are left out.
struct EventDescriber {
    const Playback& film;

    std::string name(FighterId fighter) const { return film.name_of(fighter); }
    std::string guardian(GuardianId number) const { return film.name_of_guardian(number); }

    // What a shot hit, worded to follow "попала в" and "ушёл в".
    std::string struck_text(Struck struck) const {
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

    // Worded to follow "от".
    std::string cause(const Cause& cause) const {
        if (cause.by_fighter()) return name(cause.fighter);
        if (cause.kind == CauseKind::guardian) return guardian(cause.guardian);
        constexpr qv_base::Table<CauseKind, std::string_view> words{
            {"темноты", "внезапной смерти", "лавы", "", "", "", "тока", "радиации", "крапивы", "лиан", "", "", ""}};
        return std::string(words[cause.kind]);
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
        return done("beam", it.fighter, "луч рейлгана ушёл в " + struck_text(it.end));
    }
    std::optional<Happening> operator()(const BulletEnd& it) const {
        return done("shot ended", it.fighter, "пуля попала в " + struck_text(it.struck));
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
        auto told =
            done("death", it.fighter, (is_environmental(it.cause) ? "гибель от " : "гибель, убил ") + cause(it.cause));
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
        auto told = done("ammo given", it.fighter, "получил патроны");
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
        return by_guardian("guardian beam", it.guardian, "чёрный луч — попал в " + struck_text(it.struck));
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

    std::optional<Happening> operator()(const TwistWarning& it) const {
        return Happening{.event = "turn warning", .line = "Куб: предупреждение о повороте" + turn(it.move)};
    }
    std::optional<Happening> operator()(const TwistTurning&) const {
        return Happening{.event = "turn starts", .line = "Куб: слой поворачивается"};
    }
    std::optional<Happening> operator()(const TwistDone&) const {
        return Happening{.event = "turn ends", .line = "Куб: слой повёрнут"};
    }

    // The layer, counted from the nearer of its two faces, and when it turns.
    std::string turn(const qv_cube::Move& move) const {
        const auto& match = film.match();
        const auto twist = std::ranges::find(match.calendar->twists, move, &Twist::move);
        if (twist == match.calendar->twists.end()) return {};
        const int size = match.cube.size;
        const bool far = move.layer * 2 >= size;
        const auto face = static_cast<std::size_t>(move.axis * 2 + (far ? 1 : 0));
        return fmt::format(" — грань {}, глубина {}, {}; вращение с {} по {} с", face_words[face],
                           far ? size - 1 - move.layer : +move.layer,
                           (move.direction == 1) == far ? "по часовой" : "против часовой", seconds_text(twist->seal),
                           seconds_text(twist->commit));
    }

    template <class Other>
    std::optional<Happening> operator()(const Other&) const {
        return {};
    }
};

}  // namespace

std::optional<Happening> happening_of(const Playback& film, const qv_sim::sim::Event& event) {
    return std::visit(EventDescriber{film}, event);
}

}  // namespace qv_film
