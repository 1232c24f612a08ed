#include <fmt/format.h>
#include <limits>

#include "qv_film/script_reader.hpp"
#include "qv_film/sounds.hpp"
#include "qv_film/words.hpp"

// What happens in a film, and where its camera goes.
namespace qv_film {

void ScriptReader::read_opening(const Node& node) {
    node.allow(std::array<std::string_view, 4>{"room", "at", "look", "ride"});
    camera.room = room(node.at("room"));
    camera.at = point(node.at("at"), aim_height);
    camera.look = target(node.at("look"), camera.room);
    if (const auto ride = node.find("ride")) camera.ride = ride->flag();
    camera.start = -std::numeric_limits<float>::infinity();
    film.shots.push_back(camera);
}

float ScriptReader::over(const Node& node) {
    const auto over = node.find("over");
    if (!over) return 0;
    const float seconds = over->number();
    if (!(seconds > 0)) over->fail("seconds above 0");
    return seconds;
}

CameraShot ScriptReader::read_shot(const Node& node, float time) {
    struct Command {
        std::string_view word;
        std::string_view keys[7];
    };
    constexpr Command commands[] = {{"cut", {"t", "camera", "at", "look", "room", "ride"}},
                                    {"move", {"t", "camera", "to", "look", "room", "over", "ride"}},
                                    {"look", {"t", "camera", "look", "over"}},
                                    {"eyes", {"t", "camera"}}};
    const Node word = node.at("camera");
    const auto command = std::ranges::find(commands, word.word(), &Command::word);
    if (command == std::end(commands)) word.fail("a camera command: cut, move, look or eyes");
    node.allow(given(command->keys));

    CameraShot shot = camera;
    shot.start = time;
    shot.over = over(node);
    shot.eyes = command->word == "eyes";
    if (const auto other = room_in(node)) shot.room = *other;
    if (command->word == "cut") shot.at = point(node.at("at"), aim_height);
    if (command->word == "move") shot.at = point(node.at("to"), aim_height);
    if (const auto look = command->word == "look" ? node.at("look") : node.find("look"))
        shot.look = target(*look, shot.room);
    else if (auto* spot = std::get_if<Spot>(&shot.look))
        spot->room = shot.room;
    if (command->word == "cut") shot.ride = false;
    if (const auto ride = node.find("ride")) shot.ride = ride->flag();
    camera = shot;
    film.shots.push_back(shot);
    return shot;
}

Words ScriptReader::given(Words keys) {
    return keys.first(static_cast<std::size_t>(std::ranges::find(keys, std::string_view{}) - keys.begin()));
}

void ScriptReader::read_entry(const Node& node) {
    const Node t = node.at("t");
    const float time = t.number();
    if (!(time >= 0 && time <= film.length)) t.fail(fmt::format("seconds from 0 to the length {}", film.length));

    const auto who = node.find("who");
    const bool camera_command = node.find("camera").has_value(), sound = node.find("sound").has_value(),
               cube = node.find("cube").has_value();
    if (who.has_value() + camera_command + sound + cube != 1)
        node.fail("an entry has one of \"who\", \"camera\", \"sound\" or \"cube\"");
    Entry entry{.tick = ticks_of(time), .line = node.value.line, .what = {}};
    const auto guardian = who && who->is_text() ? named(film.guardians, who->word()) : std::nullopt;
    if (cube)
        entry.what = read_turn(node);
    else if (guardian)
        entry.what = read_guardian_order(node, *guardian);
    else if (who)
        entry.what = read_order(node, actor(*who));
    else if (camera_command)
        entry.what = read_shot(node, time);
    else
        entry.what = read_sound(node, film.length - time);
    film.entries.push_back(std::move(entry));
}

ActorOrder ScriptReader::read_order(const Node& node, ActorIndex who) const {
    const Node word = node.at("do");
    const auto verb = std::ranges::find(verb_words, word.word(), &VerbWords::word);
    if (verb == std::end(verb_words)) {
        std::vector<std::string_view> all;
        for (const auto& known : verb_words) all.push_back(known.word);
        word.fail(fmt::format("no command \"{}\"; commands: {}", word.word(), joined(all)));
    }
    std::vector<std::string_view> keys{"t", "who", "do"};
    for (const auto key : verb->keys)
        if (!key.empty()) keys.push_back(key);
    node.allow(keys);

    ActorOrder order{.actor = who, .verb = static_cast<Verb>(verb - std::begin(verb_words))};
    const auto in = room_in(node);
    switch (order.verb) {
        case Verb::walk:
        case Verb::run: order.at = Spot{in, floor_point(node.at("to"))}; break;
        case Verb::shoot:
            order.ticks = 1;
            if (const auto time = node.find("for")) {
                const float seconds = time->number();
                if (!(seconds > 0)) time->fail("seconds above 0");
                order.ticks = std::max<Tick>(ticks_of(seconds), 1);
            }
            [[fallthrough]];
        case Verb::turn:
        case Verb::throw_grenade:
            order.at = target(node.at("at"), in);
            if (order.at == Target{who}) node.at("at").fail("not at itself");
            break;
        case Verb::weapon: order.weapon = weapon(node.at("weapon")); break;
        case Verb::twist:
            order.arrow = static_cast<Arrow>(node.at("arrow").word_of(arrow_words, "arrow", "arrows"));
            break;
        case Verb::set:
            order.gauges = gauges(node);
            if (!order.gauges.health && !order.gauges.stamina && !order.gauges.ultimate)
                node.fail("set needs at least one of \"health\", \"stamina\", \"ult\"");
            break;
        default: break;
    }
    return order;
}

GuardianOrder ScriptReader::read_guardian_order(const Node& node, GuardianIndex who) const {
    const Node word = node.at("do");
    const auto verb = std::ranges::find(guardian_verb_words, word.word());
    if (verb == std::end(guardian_verb_words))
        word.fail(fmt::format("a guardian has no command \"{}\"; its commands: {}", word.word(),
                              joined(guardian_verb_words)));
    GuardianOrder order{.guardian = who, .verb = static_cast<GuardianVerb>(verb - std::begin(guardian_verb_words))};
    if (order.verb != GuardianVerb::set) {
        node.allow(std::array<std::string_view, 5>{"t", "who", "do", "at", "room"});
        order.at = target(node.at("at"), room_in(node));
        return order;
    }
    node.allow(std::array<std::string_view, 4>{"t", "who", "do", "health"});
    const auto health = percent(node, "health");
    if (!health) node.fail("set of a guardian needs \"health\"");
    order.health = *health;
    return order;
}

SoundCue ScriptReader::read_sound(const Node& node, float left) const {
    node.allow(std::array<std::string_view, 7>{"t", "sound", "for", "every", "volume", "room", "at"});
    const Node word = node.at("sound");
    const auto sound = std::ranges::find(sound_names(), word.word());
    if (sound == sound_names().end())
        word.fail(fmt::format("no sound \"{}\"; the nearest: {}; the list: --film-things", word.word(),
                              joined(nearest_names(word.word(), sound_names()))));
    SoundCue cue{.sound = *sound};
    const auto time = node.find("for"), every = node.find("every");
    if (time) {
        const float seconds = time->number();
        if (!(seconds > 0 && seconds <= left)) time->fail(fmt::format("seconds, above 0 and to the end: {}", left));
        cue.ticks = std::max<Tick>(ticks_of(seconds), 1);
    }
    if (every) {
        if (!time) every->fail("repeats over \"for\" seconds: give it");
        const float seconds = every->number();
        if (!(seconds >= 0.05f)) every->fail("seconds, 0.05 or more");
        cue.every = std::max<Tick>(ticks_of(seconds), 1);
    }
    if (const auto volume = node.find("volume"))
        cue.volume = volume->number_from(0, 2, "times its usual loudness, 0 to 2");
    const auto in = room_in(node);
    if (const auto at = node.find("at"))
        cue.at = Spot{in.value_or(camera.room), point(*at, aim_height)};
    else if (in)
        node.at("room").fail("a room goes with \"at\"");
    return cue;
}

CubeTurn ScriptReader::read_turn(const Node& node) const {
    node.allow(std::array<std::string_view, 5>{"t", "cube", "face", "depth", "way"});
    if (!node.at("cube").is("turn")) node.at("cube").fail("a command of the Cube: turn");
    CubeTurn turn;
    const Node face = node.at("face");
    if (face.is_text())
        turn.face = static_cast<qv_cube::Face>(face.word_of(face_words, "face", "faces"));
    else if (const auto on = known_room(face))
        turn.face = *on;
    else
        face.fail("a face: XNeg … ZPos, or a room on it");
    if (const auto depth = node.find("depth")) turn.depth = static_cast<std::uint8_t>(depth->whole(255));
    const auto way = node.find("way");
    turn.clockwise = way && way->is("cw");
    if (!turn.clockwise && !(way && way->is("ccw")))
        way.value_or(node).fail("cw or ccw, looking at the face from outside");
    return turn;
}

}  // namespace qv_film
