#include <fmt/format.h>
#include <fmt/ranges.h>
#include <set>

#include "qv_film/script_reader.hpp"
#include "qv_film/words.hpp"
#include "qv_film/world.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/geom/placing.hpp"

// How a film is shown, and who and what stands where when it begins.
namespace qv_film {

void ScriptReader::read_head(const Node& node) {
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

std::pair<std::uint32_t, std::uint32_t> ScriptReader::read_size(const Node& node) {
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

void ScriptReader::read_world(const Node& node) {
    node.allow(
        std::array<std::string_view, 8>{"cube", "seed", "faces", "dress", "rooms", "actors", "guardians", "items"});
    if (const auto edge = node.find("cube")) {
        film.edge = static_cast<std::uint8_t>(edge->whole(255));
        if (film.edge < 2 || film.edge > 4) edge->fail("an edge of the Cube this build plays: 2 to 4");
    }
    if (const auto seed = node.find("seed")) film.seed = seed->whole(~std::uint64_t{0});
    film.faces = random_faces(config.races, film.seed);
    if (const auto faces = node.find("faces")) read_faces(*faces);
    read_names(node);
    for (const Node& dress : node.list("dress")) read_dress(dress);
}

void ScriptReader::read_faces(const Node& node) {
    const auto races = node.elements();
    if (races.size() != film.faces.size()) node.fail("six races, by the faces XNeg, XPos, YNeg, YPos, ZNeg, ZPos");
    for (std::size_t i = 0; i < races.size(); ++i) {
        film.faces[i] = race(races[i]);
        if (std::ranges::count(std::span(film.faces).first(i), film.faces[i]) > 0)
            races[i].fail("a race stands on one face only");
    }
}

void ScriptReader::read_names(const Node& world) {
    const auto is_name = [](std::string_view name) {
        return !name.empty() && std::ranges::none_of(name, [](char c) { return static_cast<unsigned char>(c) < 0x20; });
    };
    const auto actors = world.list("actors");
    const Node owner = world.find("actors").value_or(world);
    if (actors.empty()) throw Fault{owner.value.line, "world.actors", "a film needs at least one actor"};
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

void ScriptReader::read_dress(const Node& node) {
    const auto pair = node.is_list() ? node.elements() : std::vector<Node>{};
    if (pair.size() != 2) node.fail("a room and a race: [room, \"race\"]");
    const Room dressed = room(pair[0]);
    const Race wearer = race(pair[1]);
    if (std::ranges::find(film.dress, dressed, &std::pair<Room, Race>::first) != film.dress.end())
        pair[0].fail("this room is dressed above already");
    film.dress.emplace_back(dressed, wearer);
}

void ScriptReader::read_room(const Node& node) {
    node.allow(std::array<std::string_view, 3>{"room", "light", "things"});
    RoomSetting setting{.room = room(node.at("room"))};
    if (std::ranges::find(film.rooms, setting.room, &RoomSetting::room) != film.rooms.end())
        node.at("room").fail("this room is set above already");
    if (const auto own = node.find("things")) read_things(*own, setting);
    if (const auto light = node.find("light")) setting.light = light->flag();
    film.rooms.push_back(std::move(setting));
}

void ScriptReader::read_things(const Node& node, RoomSetting& setting) const {
    setting.keeps_things = node.is_text() && node.word() == "as-is";
    if (setting.keeps_things || (node.is_text() && node.word() == "clean")) return;
    if (!node.is_list()) node.fail("\"as-is\", \"clean\" or a list of things [{\"thing\": ..., \"at\": [u, v]}]");
    for (const Node& thing : node.elements()) setting.things.push_back(read_thing(thing));
}

Thing ScriptReader::read_thing(const Node& node) const {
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

// Where somebody stands, and what he looks at.
template <class Who>
void ScriptReader::read_placement(const Node& node, Who& who) const {
    const Room in = room(node.at("room"));
    const Node at = node.at("at");
    who.line = at.value.line;
    who.at = {in, point(at, 0)};
    require_on_floor(at, who.at.at);
    if (who.at.at.z < 0) at.fail("the height h of the feet is 0 or more");
    if (const auto look = node.find("look")) who.look = target(*look, who.at.room);
    const auto facing = node.find("facing");
    if (facing) who.facing = facing->number();
    if (facing && who.look) facing->fail("either \"look\" or \"facing\", not both");
}

void ScriptReader::read_actor(const Node& node, ActorIndex index) {
    node.allow(std::array<std::string_view, 16>{"name", "race", "room", "at", "look", "facing", "weapon", "carry",
                                                "ability", "ult", "stamina", "health", "ammo", "grenades", "blade",
                                                "wear"});
    Actor& actor = film.actors[index];
    actor.race = race(node.at("race"));
    read_placement(node, actor);
    if (actor.look == Target{index}) node.at("look").fail("an actor does not look at itself");
    read_weapons(node, actor);
    if (const auto ability = node.find("ability"))
        actor.ability = static_cast<Ability>(ability->word_of(ability_words, "ability", "abilities"));
    if (const auto blade = node.find("blade"))
        actor.blade = static_cast<qv_match::Blade>(blade->word_of(blade_words, "blade colour", "blade colours"));
    if (const auto wear = node.find("wear")) read_wear(*wear, actor);
    actor.gauges = gauges(node);
}

void ScriptReader::read_weapons(const Node& node, Actor& actor) const {
    if (const auto held = node.find("weapon")) {
        actor.bare = held->word() == "none";
        if (!actor.bare) actor.weapon = weapon(*held);
    }
    for (const Node& carried : node.list("carry")) {
        if (!carried.is_text()) carried.fail("a weapon in quotes");
        const Weapon also = weapon(carried);
        const bool has =
            also == Weapon::Sword || also == actor.weapon || std::ranges::find(actor.carry, also) != actor.carry.end();
        if (!has) actor.carry.push_back(also);
    }
    if (const auto rounds = node.find("ammo")) {
        const auto most = config.weapons.max_rounds(actor.weapon);
        if (!most) rounds->fail("the sword and empty hands have no rounds");
        actor.rounds = static_cast<std::uint32_t>(rounds->whole(*most));
    }
    if (const auto grenades = node.find("grenades"))
        actor.grenades = static_cast<std::uint8_t>(grenades->whole(config.weapons.grenade.max_carried));
}

void ScriptReader::read_wear(const Node& node, Actor& actor) {
    const auto* choices = std::get_if<json::Object>(&node.value.held);
    if (!choices) node.fail("must be an object { ... }");
    for (const auto& [slot, held] : *choices) {
        const Node variant = node.at(slot);
        const auto worn = qv_match::looks().put_on(actor.wear, actor.race, slot, variant.word());
        if (!worn) variant.fail(worn.error());
    }
}

void ScriptReader::read_guardian(const Node& node, GuardianActor& guardian) const {
    node.allow(std::array<std::string_view, 6>{"name", "room", "at", "look", "facing", "health"});
    read_placement(node, guardian);
    guardian.health = percent(node, "health");
}

void ScriptReader::read_item(const Node& node) {
    node.allow(std::array<std::string_view, 4>{"item", "room", "at", "rounds"});
    constexpr auto kinds = std::span(item_words).subspan(1);  // swords can't lie on the floor
    const Node word = node.at("item");
    const auto kind = std::ranges::find_if(kinds, [&](auto known) { return word.is(known); });
    if (kind == kinds.end()) word.fail("items: " + joined(kinds));
    LaidItem item{.kind = static_cast<ItemKind>(kind - kinds.begin() + 1)};

    const auto most =
        item.kind < ItemKind::Medkit ? config.weapons.max_rounds(static_cast<Weapon>(item.kind)) : std::nullopt;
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

void ScriptReader::check_races(const std::vector<Node>& actors) const {
    const auto setup = film_setup(film, rules);
    auto places = qv_sim::game::make_roster(setup, *setup.faces).races;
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

}  // namespace qv_film
