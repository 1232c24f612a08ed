#include <algorithm>
#include <fmt/format.h>

#include "qv_base/text.hpp"
#include "qv_film/output.hpp"
#include "qv_film/words.hpp"

// The events of a film as text for people.
namespace qv_film {
namespace {

std::string place_text(const Spot& spot, std::string_view room = "комнату") {
    return fmt::format("{}[{}, {}, {}]", spot.room ? fmt::format("{} {} ", room, *spot.room) : "",
                       qv_base::number_text(spot.at.x), qv_base::number_text(spot.at.y),
                       qv_base::number_text(spot.at.z));
}

// Puts an entry of the script into a sentence.
struct EntryDescriber {
    const Film& film;

    std::string target(const Target& target) const {
        if (const auto* actor = std::get_if<ActorIndex>(&target)) return film.actors[*actor].name;
        return place_text(std::get<Spot>(target));
    }

    std::string operator()(const ActorOrder& order) const {
        std::string details;
        switch (order.verb) {
            case Verb::walk:
            case Verb::run:
            case Verb::throw_grenade: details = " в " + target(*order.at); break;
            case Verb::turn: details = " к " + target(*order.at); break;
            case Verb::shoot: details = fmt::format(" в {} {} с", target(*order.at), seconds_text(order.ticks)); break;
            case Verb::weapon: details = fmt::format(" {}", word_of(order.weapon)); break;
            case Verb::twist: details = fmt::format(" {}", arrow_words[order.arrow]); break;
            case Verb::set:
                if (order.gauges.health) details += fmt::format(" здоровье {}%", *order.gauges.health);
                if (order.gauges.stamina) details += fmt::format(" выносливость {}%", *order.gauges.stamina);
                if (order.gauges.ultimate) details += fmt::format(" ульту {}%", *order.gauges.ultimate);
                break;
            default: break;
        }
        return fmt::format("{}: {}{}", film.actors[order.actor].name, words_of(order.verb).russian, details);
    }
    std::string operator()(const GuardianOrder& order) const {
        const auto& name = film.guardians[order.guardian].name;
        if (order.verb == GuardianVerb::set) return fmt::format("{}: задаёт здоровье {}%", name, order.health);
        if (order.verb == GuardianVerb::turn) return fmt::format("{}: поворачивается к {}", name, target(*order.at));
        return fmt::format("{}: луч в {}", name, target(*order.at));
    }
    std::string operator()(const CameraShot& shot) const {
        if (shot.eyes) return "камера: глазами первого актёра, от первого лица";
        const auto over = shot.over > 0 ? fmt::format("переезд за {} с ", qv_base::number_text(shot.over)) : "";
        return fmt::format("камера: {}в {}, смотрит на {}", over, place_text({shot.room, shot.at}), target(shot.look));
    }
    std::string operator()(const SoundCue& cue) const {
        return fmt::format("звук {}{}{}{}, громкость {}", cue.sound,
                           cue.at ? ", " + place_text(*cue.at, "комната") : "",
                           cue.ticks > 0 ? fmt::format(" на {} с", seconds_text(cue.ticks)) : "",
                           cue.every > 0 ? fmt::format(" каждые {} с", seconds_text(cue.every)) : "",
                           qv_base::number_text(cue.volume));
    }
    std::string operator()(const CubeTurn& turn) const {
        const auto* face = std::get_if<qv_cube::Face>(&turn.face);
        return fmt::format("Куб: поворот грани {}, глубина {}, {}",
                           face ? std::string(word_of(*face)) : fmt::format("комнаты {}", std::get<Room>(turn.face)),
                           turn.depth, turn.clockwise ? "по часовой" : "против часовой");
    }
};

}  // namespace

Output events(const FilmPtr& film, const qv_match::RuleSet& rules, Part shown) {
    auto playback = Playback::of(film, rules);
    if (!playback) return {playback.error() + '\n', 1};
    std::vector<std::pair<Tick, std::string>> lines;
    const auto take = [&] {
        // Sounds are already listed by the entries that order them.
        for (auto& happening : std::exchange(playback->happened, {}))
            if (shown.has(happening.tick) && happening.event != "sound")
                lines.emplace_back(happening.tick, std::move(happening.line));
    };
    auto next = film->entries.begin();
    while (playback->match().tick < shown.to) {
        for (; next != film->entries.end() && next->tick <= playback->match().tick; ++next)
            if (shown.has(next->tick)) lines.emplace_back(next->tick, std::visit(EntryDescriber{*film}, next->what));
        playback->step();
        take();
    }
    if (shown.to == film->ticks) playback->finish();
    take();

    std::string text = fmt::format("ролик {}: {} с, показ с {} по {} с\n", film->name, seconds_text(film->ticks),
                                   seconds_text(shown.from), seconds_text(shown.to));
    for (const auto& [tick, line] : lines)
        text += fmt::format("{:>8} с  такт {:>5}  {}\n", seconds_text(tick), tick, line);
    return {std::move(text)};
}

}  // namespace qv_film
