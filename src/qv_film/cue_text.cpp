#include "qv_film/cue_text.hpp"

#include <fmt/format.h>

#include "qv_base/text.hpp"
#include "qv_film/words.hpp"

namespace qv_film {
namespace {

using qv_base::number_text;

std::string place_text(const Spot& spot) {
    return fmt::format("{}[{}, {}, {}]", spot.room ? fmt::format("room {} ", *spot.room) : "", number_text(spot.at.x),
                       number_text(spot.at.y), number_text(spot.at.z));
}

struct EntryDescriber {
    const Film& film;

    std::string target(const Target& target) const {
        if (const auto* actor = std::get_if<ActorIndex>(&target)) return film.actors[*actor].name;
        return place_text(std::get<Spot>(target));
    }

    std::string details(const ActorOrder& order) const {
        switch (order.verb) {
            case Verb::walk:
            case Verb::run: return " to " + target(*order.at);
            case Verb::turn:
            case Verb::throw_grenade: return " at " + target(*order.at);
            case Verb::shoot: return fmt::format(" at {} for {} s", target(*order.at), seconds_text(order.ticks));
            case Verb::weapon: return fmt::format(" {}", word_of(order.weapon));
            case Verb::twist: return fmt::format(" {}", arrow_words[order.arrow]);
            case Verb::set: break;
            default: return {};
        }
        std::string all;
        if (order.gauges.health) all += fmt::format(" health {}%", *order.gauges.health);
        if (order.gauges.stamina) all += fmt::format(" stamina {}%", *order.gauges.stamina);
        if (order.gauges.ultimate) all += fmt::format(" ult {}%", *order.gauges.ultimate);
        return all;
    }

    std::string operator()(const ActorOrder& order) const {
        return fmt::format("{}: {}{}", film.actors[order.actor].name, words_of(order.verb).word, details(order));
    }
    std::string operator()(const GuardianOrder& order) const {
        return fmt::format("{}: {}{}", film.guardians[order.guardian].name, guardian_verb_words[order.verb],
                           order.at ? " at " + target(*order.at) : fmt::format(" health {}%", order.health));
    }
    std::string operator()(const CameraShot& shot) const {
        if (shot.eyes) return "camera through the eyes of the first actor";
        return fmt::format("camera {} {}, looks at {}",
                           shot.over > 0 ? fmt::format("moves over {} s to", number_text(shot.over)) : "cuts to",
                           place_text({shot.room, shot.at}), target(shot.look));
    }
    std::string operator()(const SoundCue& cue) const {
        return fmt::format("sound {}{}{}{}, volume {}", cue.sound, cue.at ? " at " + place_text(*cue.at) : "",
                           cue.ticks > 0 ? fmt::format(" for {} s", seconds_text(cue.ticks)) : "",
                           cue.every > 0 ? fmt::format(" every {} s", seconds_text(cue.every)) : "",
                           number_text(cue.volume));
    }
    std::string operator()(const CubeTurn& turn) const {
        const auto* face = std::get_if<qv_cube::Face>(&turn.face);
        return fmt::format(
            "the Cube turns {}, depth {}, {}",
            face ? std::string(word_of(*face)) : fmt::format("the face of room {}", std::get<Room>(turn.face)),
            turn.depth, turn.clockwise ? "cw" : "ccw");
    }
};

}  // namespace

std::string cue_text(const Film& film, const Entry& entry) { return std::visit(EntryDescriber{film}, entry.what); }

}  // namespace qv_film
