#include <fmt/format.h>

#include "qv_film/script_reader.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/config/arena.hpp"

// Values that several records of a film's text have in common.
namespace qv_film {

std::optional<Room> ScriptReader::known_room(const Node& node) const {
    const auto number = node.whole();
    const bool known = number && *number < static_cast<std::uint64_t>(qv_cube::room_count(film.edge));
    return known ? std::optional(Room(*number)) : std::nullopt;
}

Room ScriptReader::room(const Node& node) const {
    const auto known = known_room(node);
    if (!known) node.fail(fmt::format("a room is a number 0..{}", qv_cube::room_count(film.edge)));
    return *known;
}

std::optional<Room> ScriptReader::room_in(const Node& record) const {
    const auto node = record.find("room");
    return node ? std::optional(room(*node)) : std::nullopt;
}

Vec3 ScriptReader::point(const Node& node, float height) {
    if (!node.is_list()) node.fail("must be a point [u, v] or [u, v, h]");
    const auto numbers = node.elements();
    if (numbers.size() != 2 && numbers.size() != 3) node.fail("must be a point [u, v] or [u, v, h]");
    return {numbers[0].number(), numbers[1].number(), numbers.size() == 3 ? numbers[2].number() : height};
}

Vec3 ScriptReader::floor_point(const Node& node) {
    const Vec3 at = point(node, 0);
    if (at.z != 0) node.fail("a place on the floor is [u, v] or [u, v, 0]");
    return at;
}

void ScriptReader::require_on_floor(const Node& node, Vec3 at) const {
    const float side = config.arena.room_flat_size;
    if (!(at.x >= 0 && at.x <= side && at.y >= 0 && at.y <= side))
        node.fail(fmt::format("u and v from 0 to {}: on the floor of the room", side));
}

Race ScriptReader::race(const Node& node) { return static_cast<Race>(node.word_of(race_words, "race", "races")); }

Weapon ScriptReader::weapon(const Node& node) {
    return static_cast<Weapon>(node.word_of(weapon_words, "weapon", "weapons"));
}

ActorIndex ScriptReader::actor(const Node& node) const {
    if (const auto found = named(film.actors, node.word())) return *found;
    std::string message = fmt::format("no actor \"{}\"; actors: {}", node.word(), names_of(film.actors));
    if (!film.guardians.empty()) message += "; guardians: " + names_of(film.guardians);
    node.fail(std::move(message));
}

Target ScriptReader::target(const Node& node, std::optional<Room> in) const {
    if (!node.is_text()) return Spot{in, point(node, aim_height)};
    if (named(film.guardians, node.word()))
        node.fail(fmt::format("\"{}\" is a guardian; here an actor's name or a point [u, v, h]", node.word()));
    return actor(node);
}

std::optional<std::uint8_t> ScriptReader::percent(const Node& record, std::string_view key) {
    const auto node = record.find(key);
    return node ? std::optional(static_cast<std::uint8_t>(node->whole(100))) : std::nullopt;
}

Gauges ScriptReader::gauges(const Node& record) {
    Gauges gauges;
    gauges.ultimate = percent(record, "ult");
    gauges.stamina = percent(record, "stamina");
    gauges.health = percent(record, "health");
    return gauges;
}

}  // namespace qv_film
