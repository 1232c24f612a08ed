#include "qv_sim/map/rooms.hpp"

#include <algorithm>
#include <set>
#include <utility>

#include "qv_base/invariant.hpp"
#include "qv_cube/geometry.hpp"
#include "qv_cube/graph.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/rng/stream.hpp"

namespace qv_sim::map {

FaceBiomes random_faces(const config::RacesConfig& config, std::span<const config::Race> picked, std::uint64_t seed) {
    FaceBiomes faces = config::face_biomes;
    auto stream = rng::Stream::from_seed(seed, 273);
    for (std::uint32_t i = 5; i > 0; --i) std::swap(faces[i], faces[stream.below(i + 1)]);

    std::set<config::Race> wanted;
    for (const config::Race race : picked)
        if (wanted.size() < faces.size()) wanted.insert(race);
    std::set<Biome> homes;
    for (const config::Race race : wanted) homes.insert(config.race(race).home_biome);
    for (const config::Race race : wanted) {
        const Biome home = config.race(race).home_biome;
        if (std::ranges::find(faces, home) != faces.end()) continue;
        std::size_t last = faces.size();
        while (last > 0 && homes.contains(faces[last - 1])) --last;
        qv_base::invariant(last > 0, "six races find room on six faces");
        faces[last - 1] = home;
    }
    return faces;
}

std::vector<Biome> room_biomes(int size, const FaceBiomes& faces) {
    std::vector<Biome> biomes;
    for (const qv_cube::Face face : qv_cube::geometry(size).home_faces) biomes.push_back(faces[qv_cube::index(face)]);
    return biomes;
}

qv_cube::RoomSet rooms_in_reach(const qv_cube::Cube& cube, const qv_cube::RoomSet& from, int steps,
                                std::optional<qv_cube::Move> turning) {
    qv_cube::RoomSet reach = qv_cube::rooms_within(qv_cube::room_graph(cube), from, steps);
    if (!turning) return reach;
    qv_cube::Cube after = cube;
    qv_cube::turn(after, *turning);
    return reach | qv_cube::rooms_within(qv_cube::room_graph(after), from, steps);
}

bool dark_beside_lit(const qv_cube::Cube& cube, const qv_cube::RoomSet& lit, qv_cube::Room room) {
    return !lit.has(room) &&
           std::ranges::any_of(qv_cube::neighbours(cube, room), [&](const auto& next) { return lit.has(next.room); });
}

}  // namespace qv_sim::map
