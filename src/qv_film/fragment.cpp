#include "qv_film/fragment.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <numbers>
#include <vector>

#include "qv_cube/geometry.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_film {
namespace {

using namespace qv_sim;
using config::Biome;

std::string_view owner_of(const config::RacesConfig& races, Biome biome) {
    for (const auto& [race, entry] : races.races)
        if (entry.home_biome == biome) return word_of(race);
    return "";
}

// What most rooms of the face look like; the others are dressed.
Biome biome_of(const sim::Sim& match, qv_cube::Face face) {
    const auto& homes = qv_cube::geometry(match.cube.size).home_faces;
    std::array<int, config::biome_count> rooms{};
    for (std::size_t room = 0; room < homes.size(); ++room)
        if (homes[room] == face) ++rooms[static_cast<std::size_t>(match.arena->layouts[room].biome)];
    return static_cast<Biome>(std::ranges::max_element(rooms) - rooms.begin());
}

std::string text_of(Vec3 point) {
    const auto rounded = [](float metres) { return std::round(metres * 100) / 100 + 0.0f; };
    return fmt::format("[{:.2f}, {:.2f}, {:.2f}]", rounded(point.x), rounded(point.y), rounded(point.z));
}

}  // namespace

std::string world_fragment(const sim::Sim& match) {
    const auto& races = match.config->races;
    std::array<Biome, 6> faces{};
    std::vector<std::string> words, dress;
    for (std::size_t i = 0; i < faces.size(); ++i) {
        faces[i] = biome_of(match, static_cast<qv_cube::Face>(i));
        words.push_back(fmt::format("\"{}\"", owner_of(races, faces[i])));
    }
    const auto& homes = qv_cube::geometry(match.cube.size).home_faces;
    for (std::size_t room = 0; room < homes.size(); ++room)
        if (const Biome biome = match.arena->layouts[room].biome; biome != faces[qv_cube::index(homes[room])])
            dress.push_back(fmt::format("[{}, \"{}\"]", room, owner_of(races, biome)));
    return fmt::format(R"("cube": {}, "seed": {}, "faces": [{}]{})", match.cube.size, match.seed,
                       fmt::join(words, ", "),
                       dress.empty() ? "" : fmt::format(R"(, "dress": [{}])", fmt::join(dress, ", ")));
}

std::string camera_fragment(const sim::Sim& match, sim::FighterId number, const Sight& camera) {
    const Room room = match.fighters[number].room;
    const Vec3 ahead = camera.eye + geom::normalised(camera.way).value_or(Vec3{}) * 10;
    return fmt::format("\"camera\": {{\"room\": {}, \"at\": {}, \"look\": {}}}", room,
                       text_of(arena::room_coords(site(match), room, camera.eye)),
                       text_of(arena::room_coords(site(match), room, ahead)));
}

std::string view_fragment(const sim::Sim& match, sim::FighterId number, std::optional<Sight> camera) {
    const auto here = site(match);
    const auto& fighter = match.fighters[number];
    const Vec3 way = arena::room_direction(here, fighter.room, fighter.motion.facing);
    Vec3 feet = arena::room_coords(here, fighter.room, fighter.motion.position);
    feet.z = std::max(feet.z, 0.0f);
    std::string text =
        fmt::format("{}\n\"room\": {}, \"at\": {}, \"facing\": {:.1f}", world_fragment(match), fighter.room,
                    text_of(feet), std::atan2(way.y, way.x) * (180 / std::numbers::pi_v<float>));
    return camera ? text + '\n' + camera_fragment(match, number, *camera) : text;
}

}  // namespace qv_film
