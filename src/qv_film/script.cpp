#include "qv_film/script.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <set>

#include "qv_film/node.hpp"
#include "qv_film/sounds.hpp"
#include "qv_film/things.hpp"
#include "qv_film/words.hpp"
#include "qv_film/world.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/geom/placing.hpp"

namespace qv_film {
namespace {

using namespace qv_sim::config;
using qv_match::RuleSet;

constexpr float aim_height = 1.2f;  // of a point to look at, when its text gives none
constexpr std::uint64_t most_seed = ~std::uint64_t{0};

struct Reader {
    const RuleSet& rules;
    const Config& config = *rules.config;
    Film film{};
    std::vector<Fault> faults{};
    std::vector<ThingKind> things = thing_kinds(config);
    CameraShot camera{};  // as the entries so far leave it

    // Reads what it can; a fault costs only this record.
    template <class Read>
    void keep(Read read) {
        try {
            read();
        } catch (Fault& fault) {
            faults.push_back(std::move(fault));
        }
    }

    // ---- Values that several records share ----

    Room room(const Node& node) const {
        const auto rooms = static_cast<std::uint64_t>(qv_cube::room_count(film.edge));
        const auto* number = std::get_if<json::Number>(&node.value.held);
        if (!number || number->text.size() > 4 || node.whole(most_seed) >= rooms)
            node.fail(fmt::format("a room is a number 0..{}", rooms));
        return Room(node.whole(rooms));
    }
    std::optional<Room> room_in(const Node& record) const {
        const auto node = record.find("room");
        return node ? std::optional(room(*node)) : std::nullopt;
    }

    static Vec3 point(const Node& node, float height) {
        if (!node.is_list()) node.fail("must be a point [u, v] or [u, v, h]");
        const auto numbers = node.elements();
        if (numbers.size() != 2 && numbers.size() != 3) node.fail("must be a point [u, v] or [u, v, h]");
        return {numbers[0].number(), numbers[1].number(), numbers.size() == 3 ? numbers[2].number() : height};
    }
    static Vec3 floor_point(const Node& node) {
        const Vec3 at = point(node, 0);
        if (at.z != 0) node.fail("a place on the floor is [u, v] or [u, v, 0]");
        return at;
    }
    void require_on_floor(const Node& node, Vec3 at) const {
        const float side = config.arena.room_flat_size;
        if (!(at.x >= 0 && at.x <= side && at.y >= 0 && at.y <= side))
            node.fail(fmt::format("u and v from 0 to {}: on the floor of the room", side));
    }

    Race race(const Node& node) const { return static_cast<Race>(node.word_of(race_words, "race", "races")); }
    static Weapon weapon(const Node& node, std::string_view what = "weapon") {
        return static_cast<Weapon>(node.word_of(weapon_words, what, fmt::format("{}s", what)));
    }

    template <class List>
    static std::optional<std::size_t> named(const List& list, std::string_view name) {
        const auto found = std::ranges::find(list, name, &List::value_type::name);
        return found == list.end() ? std::nullopt : std::optional(static_cast<std::size_t>(found - list.begin()));
    }
    template <class List>
    static std::string names_of(const List& list) {
        std::vector<std::string_view> names;
        for (const auto& entry : list) names.push_back(entry.name);
        return joined(names);
    }
    ActorIndex actor(const Node& node) const {
        if (const auto found = named(film.actors, node.word())) return *found;
        std::string message = fmt::format("no actor \"{}\"; actors: {}", node.word(), names_of(film.actors));
        if (!film.guardians.empty()) message += "; guardians: " + names_of(film.guardians);
        node.fail(std::move(message));
    }
    Target target(const Node& node, std::optional<Room> in) const {
        if (!node.is_text()) return Spot{in, point(node, aim_height)};
        if (named(film.guardians, node.word()))
            node.fail(fmt::format("\"{}\" is a guardian; here an actor's name or a point [u, v, h]", node.word()));
        return actor(node);
    }

    static std::optional<std::uint8_t> percent(const Node& record, std::string_view key) {
        const auto node = record.find(key);
        return node ? std::optional(static_cast<std::uint8_t>(node->whole(100))) : std::nullopt;
    }
    static Gauges gauges(const Node& record) {
        Gauges gauges;
        gauges.ultimate = percent(record, "ult");
        gauges.stamina = percent(record, "stamina");
        gauges.health = percent(record, "health");
        return gauges;
    }

    // ---- The head ----

    void read_head(const Node& node) {
        node.allow(std::array<std::string_view, 4>{"length", "fps", "size", "hud"});
        const Node length = node.at("length");
        film.length = length.number();
        if (!(film.length > 0 && film.length <= 600)) length.fail("seconds, above 0 and at most 600");
        film.ticks = ticks_of(film.length);
        if (const auto fps = node.find("fps")) {
            film.fps = static_cast<std::uint32_t>(fps->whole(240));
            if (film.fps == 0u) fps->fail("frames a second, 1 to 240");
        }
        if (const auto size = node.find("size")) film.size = read_size(*size);
        if (const auto hud = node.find("hud")) film.hud = hud->flag();
    }

    static std::pair<std::uint32_t, std::uint32_t> read_size(const Node& node) {
        try {
            const auto sides = node.elements();
            if (sides.size() == 2) {
                const auto width = sides[0].whole(7680), height = sides[1].whole(4320);
                if (width >= 16 && height >= 16)
                    return {static_cast<std::uint32_t>(width), static_cast<std::uint32_t>(height)};
            }
        } catch (const Fault&) {
        }
        node.fail("[width, height] in pixels, 16 to 7680 by 4320");
    }

    void read_world(const Node& node) {
        node.allow(
            std::array<std::string_view, 8>{"cube", "seed", "faces", "dress", "rooms", "actors", "guardians", "items"});
        if (const auto edge = node.find("cube")) {
            film.edge = static_cast<std::uint8_t>(edge->whole(255));
            if (film.edge < 2 || film.edge > 4) edge->fail("an edge of the Cube this build plays: 2 to 4");
        }
        if (const auto seed = node.find("seed")) film.seed = seed->whole(most_seed);
        film.faces = drawn_faces(config.races, film.seed);
        if (const auto faces = node.find("faces")) read_faces(*faces);
        read_names(node);
        for (const Node& dress : node.list("dress")) read_dress(dress);
    }

    void read_faces(const Node& node) {
        const auto races = node.elements();
        if (races.size() != film.faces.size()) node.fail("six races, by the faces XNeg, XPos, YNeg, YPos, ZNeg, ZPos");
        for (std::size_t i = 0; i < races.size(); ++i) {
            film.faces[i] = race(races[i]);
            if (std::ranges::count(std::span(film.faces).first(i), film.faces[i]) > 0)
                races[i].fail("a race stands on one face only");
        }
    }

    // Names come first, for records speak of each other.
    void read_names(const Node& world) {
        const auto is_name = [](std::string_view name) {
            return !name.empty() &&
                   std::ranges::none_of(name, [](char c) { return static_cast<unsigned char>(c) < 0x20; });
        };
        const auto actors = world.list("actors");
        if (actors.empty())
            (world.find("actors") ? *world.find("actors") : world).fail("a film needs at least one actor");
        for (const Node& node : actors) {
            const Node name = node.at("name");
            if (!is_name(name.word()) || named(film.actors, name.word())) name.fail("a name of its own, not empty");
            film.actors.push_back({.name = name.word()});
        }
        for (const Node& node : world.list("guardians")) {
            const Node name = node.at("name");
            if (!is_name(name.word()) || named(film.actors, name.word()) || named(film.guardians, name.word()))
                name.fail("a name of its own among the actors and the guardians, not empty");
            film.guardians.push_back({.name = name.word()});
        }
    }

    void read_dress(const Node& node) {
        const auto pair = node.is_list() ? node.elements() : std::vector<Node>{};
        if (pair.size() != 2) node.fail("a room and a race: [room, \"race\"]");
        const Room dressed = room(pair[0]);
        const Race wearer = race(pair[1]);
        if (std::ranges::find(film.dress, dressed, &std::pair<Room, Race>::first) != film.dress.end())
            pair[0].fail("this room is dressed above already");
        film.dress.emplace_back(dressed, wearer);
    }

    // ---- Records of the world ----

    void read_room(const Node& node) {
        node.allow(std::array<std::string_view, 3>{"room", "light", "things"});
        RoomSetting setting{.room = room(node.at("room"))};
        if (std::ranges::find(film.rooms, setting.room, &RoomSetting::room) != film.rooms.end())
            node.at("room").fail("this room is set above already");
        if (const auto own = node.find("things")) read_things(*own, setting);
        if (const auto light = node.find("light")) setting.light = light->flag();
        film.rooms.push_back(std::move(setting));
    }

    void read_things(const Node& node, RoomSetting& setting) const {
        setting.keeps_things = node.is_text() && node.word() == "as-is";
        if (setting.keeps_things || (node.is_text() && node.word() == "clean")) return;
        if (!node.is_list()) node.fail("\"as-is\", \"clean\" or a list of things [{\"thing\": ..., \"at\": [u, v]}]");
        for (const Node& thing : node.elements()) setting.things.push_back(read_thing(thing));
    }

    Thing read_thing(const Node& node) const {
        node.allow(std::array<std::string_view, 3>{"thing", "at", "turn"});
        std::vector<std::string_view> names;
        for (const auto& kind : things) names.push_back(kind.name());
        const Node word = node.at("thing");
        const auto found = std::ranges::find_if(names, [&](auto name) { return word.is(name); });
        if (found == names.end())
            word.fail(fmt::format("no thing \"{}\"; the nearest: {}; the list: --film-things", word.word(),
                                  joined(nearest_names(word.word(), names))));
        const ThingKind& kind = things[static_cast<std::size_t>(found - names.begin())];

        const Node at = node.at("at");
        const Vec3 place = floor_point(at);
        Thing thing{.kind = kind.kind, .at = {place.x, place.y}};
        if (const auto turn = node.find("turn")) thing.turn = turn->number();
        if (!kind.solid) return thing;
        const auto placed = qv_sim::geom::place_turned(*kind.solid, thing.at, thing.turn, config.arena.room_flat_size);
        if (!placed) at.fail(fmt::format("{} here {}", word.word(), qv_sim::geom::to_text(placed.error())));
        return thing;
    }

    template <class Who>
    void read_stand(const Node& node, Who& who) const {
        const Node at = node.at("at");
        who.line = at.value.line;
        who.at = {room(node.at("room")), point(at, 0)};
        require_on_floor(at, who.at.at);
        if (who.at.at.z < 0) at.fail("the height h of the feet is 0 or more");
        if (const auto look = node.find("look")) who.look = target(*look, who.at.room);
        const auto facing = node.find("facing");
        if (facing) who.facing = facing->number();
        if (facing && who.look) facing->fail("either \"look\" or \"facing\", not both");
    }

    void read_actor(const Node& node, ActorIndex index) {
        node.allow(std::array<std::string_view, 16>{"name", "race", "room", "at", "look", "facing", "weapon", "carry",
                                                    "ability", "ult", "stamina", "health", "ammo", "grenades", "blade",
                                                    "wear"});
        Actor& actor = film.actors[index];
        actor.race = race(node.at("race"));
        read_stand(node, actor);
        if (actor.look == Target{index}) node.at("look").fail("an actor does not look at itself");
        read_weapons(node, actor);
        if (const auto ability = node.find("ability"))
            actor.ability = static_cast<Ability>(ability->word_of(ability_words, "ability", "abilities"));
        if (const auto blade = node.find("blade"))
            actor.blade = static_cast<qv_match::Blade>(blade->word_of(blade_words, "blade colour", "blade colours"));
        if (const auto wear = node.find("wear")) read_wear(*wear, actor);
        actor.gauges = gauges(node);
    }

    void read_weapons(const Node& node, Actor& actor) const {
        if (const auto held = node.find("weapon")) {
            actor.bare = held->word() == "none";
            if (!actor.bare) actor.weapon = weapon(*held);
        }
        for (const Node& carried : node.list("carry")) {
            if (!carried.is_text()) carried.fail("a weapon in quotes");
            const Weapon also = weapon(carried);
            const bool has = also == Weapon::Sword || also == actor.weapon ||
                             std::ranges::find(actor.carry, also) != actor.carry.end();
            if (!has) actor.carry.push_back(also);
        }
        if (const auto rounds = node.find("ammo")) {
            const auto most = config.weapons.most_rounds(actor.weapon);
            if (!most) rounds->fail("the sword and empty hands have no rounds");
            actor.rounds = static_cast<std::uint32_t>(rounds->whole(*most));
        }
        if (const auto grenades = node.find("grenades"))
            actor.grenades = static_cast<std::uint8_t>(grenades->whole(config.weapons.grenade.max_carried));
    }

    static void read_wear(const Node& node, Actor& actor) {
        const auto* choices = std::get_if<json::Object>(&node.value.held);
        if (!choices) node.fail("must be an object { ... }");
        for (const auto& [slot, held] : *choices) {
            const Node variant = node.at(slot);
            const auto worn = qv_match::looks().put_on(actor.wear, actor.race, slot, variant.word());
            if (!worn) variant.fail(worn.error());
        }
    }

    void read_guardian(const Node& node, GuardianActor& guardian) const {
        node.allow(std::array<std::string_view, 6>{"name", "room", "at", "look", "facing", "health"});
        read_stand(node, guardian);
        guardian.health = percent(node, "health");
    }

    void read_item(const Node& node) {
        node.allow(std::array<std::string_view, 4>{"item", "room", "at", "rounds"});
        constexpr std::string_view kinds[] = {"pistol",  "auto-rifle", "shotgun", "rifle",
                                              "railgun", "medkit",     "grenade"};
        const Node word = node.at("item");
        const auto kind = std::ranges::find_if(kinds, [&](auto known) { return word.is(known); });
        if (kind == std::end(kinds)) word.fail("items: " + joined(kinds));
        LaidItem item{.kind = static_cast<ItemKind>(kind - std::begin(kinds) + 1)};

        const auto most =
            item.kind < ItemKind::Medkit ? config.weapons.most_rounds(static_cast<Weapon>(item.kind)) : std::nullopt;
        if (most) item.rounds = std::min(*most, config.weapons.firearm(static_cast<Weapon>(item.kind))->magazine);
        if (const auto rounds = node.find("rounds")) {
            item.rounds = static_cast<std::uint32_t>(rounds->whole(10000));
            if (most && (item.rounds < 1 || item.rounds > *most)) rounds->fail(fmt::format("1 to {} rounds", *most));
        }
        const Node at = node.at("at");
        item.at = {room(node.at("room")), floor_point(at)};
        require_on_floor(at, item.at.at);
        film.items.push_back(item);
    }

    void check_races(const std::vector<Node>& actors) const {
        const auto setup = film_setup(film, rules);
        auto places = qv_sim::game::seat_races(setup, *setup.faces).races;
        std::set<std::string_view> races;
        for (const Race race : places) races.insert(word_of(race));
        for (std::size_t i = 0; i < film.actors.size(); ++i) {
            const auto so_far = std::span(film.actors).first(i + 1);
            const auto taken = std::ranges::count(so_far, film.actors[i].race, &Actor::race);
            const auto free = std::ranges::count(places, film.actors[i].race);
            if (taken <= free) continue;
            actors[i].at("race").fail(
                fmt::format("a film has {} fighters of this race; races of the faces: {} ({} of each){}", free,
                            fmt::join(races, ", "), places.size() / std::max<std::size_t>(races.size(), 1),
                            free == 0 ? "; a world of other races is the field world.faces, as F3 shows it" : ""));
        }
    }

    // ---- The camera ----

    void read_opening(const Node& node) {
        node.allow(std::array<std::string_view, 4>{"room", "at", "look", "ride"});
        camera.room = room(node.at("room"));
        camera.at = point(node.at("at"), aim_height);
        camera.look = target(node.at("look"), camera.room);
        if (const auto ride = node.find("ride")) camera.ride = ride->flag();
        camera.start = -std::numeric_limits<float>::infinity();
        film.shots.push_back(camera);
    }

    static float over(const Node& node) {
        const auto over = node.find("over");
        if (!over) return 0;
        const float seconds = over->number();
        if (!(seconds > 0)) over->fail("seconds above 0");
        return seconds;
    }

    CameraShot read_shot(const Node& node, float time) {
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

    static Words given(Words keys) {
        return keys.first(static_cast<std::size_t>(std::ranges::find(keys, std::string_view{}) - keys.begin()));
    }

    // ---- What happens ----

    void read_entry(const Node& node) {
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

    ActorOrder read_order(const Node& node, ActorIndex who) const {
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

    GuardianOrder read_guardian_order(const Node& node, GuardianIndex who) const {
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

    SoundCue read_sound(const Node& node, float left) const {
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

    CubeTurn read_turn(const Node& node) const {
        node.allow(std::array<std::string_view, 5>{"t", "cube", "face", "depth", "way"});
        if (!node.at("cube").is("turn")) node.at("cube").fail("a command of the Cube: turn");
        CubeTurn turn;
        const Node face = node.at("face");
        if (face.is_text())
            turn.face = static_cast<qv_cube::Face>(face.word_of(face_words, "face", "faces"));
        else if (std::holds_alternative<json::Number>(face.value.held))
            turn.face = room(face);
        else
            face.fail("a face: XNeg … ZPos, or a room on it");
        if (const auto depth = node.find("depth")) turn.depth = static_cast<std::uint8_t>(depth->whole(255));
        const auto way = node.find("way");
        turn.clockwise = way && way->is("cw");
        if (!turn.clockwise && !(way && way->is("ccw")))
            way.value_or(node).fail("cw or ccw, looking at the face from outside");
        return turn;
    }

    // ---- The whole ----

    void read(const Node& document) {
        document.allow(std::array<std::string_view, 4>{"film", "world", "camera", "script"});
        read_head(document.at("film"));
        const Node world = document.at("world");
        read_world(world);
        keep([&] {
            for (const Node& node : world.list("rooms")) keep([&] { read_room(node); });
        });

        const auto actors = world.list("actors"), guardians = world.list("guardians");
        const std::size_t before = faults.size();
        for (std::size_t i = 0; i < actors.size(); ++i) keep([&] { read_actor(actors[i], i); });
        if (faults.size() == before) keep([&] { check_races(actors); });
        for (std::size_t i = 0; i < guardians.size(); ++i)
            keep([&] { read_guardian(guardians[i], film.guardians[i]); });
        keep([&] {
            for (const Node& node : world.list("items")) keep([&] { read_item(node); });
        });

        read_opening(document.at("camera"));
        keep([&] {
            for (const Node& node : document.list("script")) keep([&] { read_entry(node); });
        });
        std::ranges::stable_sort(film.entries, {}, &Entry::tick);
        std::ranges::stable_sort(film.shots, {}, &CameraShot::start);
    }
};

}  // namespace

std::expected<Film, Problems> read_film(std::string_view text, std::string_view name, const RuleSet& rules) {
    const auto document = json::read(text);
    if (!document)
        return std::unexpected(Problems{fmt::format("{}: line {}, column {}: {}", name, document.error().line,
                                                    document.error().column, document.error().message)});
    Reader reader{.rules = rules};
    reader.film.name = name.ends_with(".json") ? name.substr(0, name.size() - 5) : name;
    reader.keep([&] { reader.read({*document, ""}); });
    if (reader.faults.empty()) return std::move(reader.film);

    std::ranges::stable_sort(reader.faults, {}, &Fault::line);
    Problems problems;
    for (const Fault& fault : reader.faults)
        problems.push_back(fmt::format("{}: line {}: {}: {}", name, fault.line, fault.path, fault.message));
    return std::unexpected(std::move(problems));
}

}  // namespace qv_film
