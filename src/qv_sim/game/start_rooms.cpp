#include "qv_sim/game/start_rooms.hpp"

#include <algorithm>
#include <array>
#include <fmt/format.h>

#include "qv_base/invariant.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/rng/stream.hpp"

namespace qv_sim::game {

namespace {

constexpr std::uint64_t rooms_domain = 15;

// A race's first fighter takes the first room of its face, the second the next one.
std::vector<std::optional<Room>> home_rooms(const MatchSetup& setup, const map::FaceBiomes& faces,
                                            std::span<const config::Race> races) {
    const qv_cube::Cube solved{.size = setup.size};
    std::array<std::size_t, config::race_count> taken{};
    std::vector<std::optional<Room>> rooms;
    for (const auto race : races) {
        const auto home = std::ranges::find(faces, setup.config->races.race(race).home_biome);
        if (home == faces.end()) {
            rooms.emplace_back();
            continue;
        }
        const auto face = static_cast<qv_cube::Face>(home - faces.begin());
        const auto grid = qv_cube::face_grid(solved, face);
        const auto next = taken[static_cast<std::size_t>(race)]++;
        if (next >= grid.count)
            qv_base::invariant_broken(fmt::format("no room of the home face left for {}", qv_base::name_of(race)));
        rooms.emplace_back(grid.rooms()[next]);
    }
    return rooms;
}

}  // namespace

std::vector<Room> start_rooms(const MatchSetup& setup, const map::FaceBiomes& faces,
                              std::span<const config::Race> races) {
    const auto homes = home_rooms(setup, faces, races);
    std::vector<Room> pool;
    for (int room = 0; room < qv_cube::room_count(setup.size); ++room)
        if (std::ranges::find(homes, Room(room)) == homes.end()) pool.push_back(Room(room));

    auto stream = rng::Stream::from_seed(setup.seed, rooms_domain);
    std::vector<Room> rooms;
    for (const auto home : homes) {
        if (home) {
            rooms.push_back(*home);
            continue;
        }
        qv_base::invariant(!pool.empty(), "no start room left for a fighter of a race not of a face");
        const auto drawn = pool.begin() + stream.below(static_cast<std::uint32_t>(pool.size()));
        rooms.push_back(*drawn);
        pool.erase(drawn);
    }
    return rooms;
}

}  // namespace qv_sim::game
