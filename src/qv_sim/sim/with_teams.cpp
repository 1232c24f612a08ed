#include <fmt/format.h>
#include <map>
#include <mutex>
#include <tuple>

#include "qv_base/invariant.hpp"
#include "qv_cube/lit_rooms.hpp"
#include "qv_cube/solver.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/population.hpp"
#include "qv_sim/game/start_rooms.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/map/rooms.hpp"
#include "qv_sim/mode/furnishing.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/programme.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_sim::sim {

using config::GameMode;

namespace {

bool is_supported_size(const MatchSetup& setup) {
    const auto traits = traits_of(setup.mode);
    const bool any_size = setup.any_size && !traits.mannequins;
    return setup.size >= qv_cube::min_size && setup.size <= (any_size ? qv_cube::max_size : traits.largest_cube);
}

void require_team_size(const MatchSetup& setup) {
    const auto size = setup.teams.team_size;
    if (size >= 1 && size <= traits_of(setup.mode).largest_team) return;
    qv_base::invariant_broken(fmt::format("Sim::with_teams: the game mode number {} does not play teams of {}",
                                          static_cast<int>(setup.mode), size));
}

// A room has the biome of its face. Where all races play there is no face for each, so a fighter's home is its start
// room.
std::vector<config::Biome> room_biomes(const MatchSetup& setup, const map::FaceBiomes& faces,
                                       const game::Roster& roster, std::span<const Room> start_rooms) {
    auto biomes = map::room_biomes(setup.size, faces);
    if (config::traits_of(setup.mode).all_races)
        for (std::size_t i = 0; i < start_rooms.size(); ++i)
            biomes[start_rooms[i]] = setup.config->races.race(roster.races[i]).home_biome;
    for (std::size_t room = 0; room < std::min(biomes.size(), setup.rooms.size()); ++room)
        biomes[room] = setup.rooms[room].value_or(biomes[room]);
    return biomes;
}

// The training and the tutorial place everybody themselves.
std::vector<Room> first_rooms(const MatchSetup& setup, const map::FaceBiomes& faces, const game::Roster& roster) {
    if (!setup.start_rooms.empty()) return setup.start_rooms;
    if (setup.mode == GameMode::Training || setup.mode == GameMode::Tutorial)
        return std::vector<Room>(roster.races.size());
    return game::start_rooms(setup, faces, roster.races);
}

std::shared_ptr<const arena::Arena> make_arena(const MatchSetup& setup, std::span<const config::Biome> biomes) {
    return worldgen::make_arena(setup.size, *setup.config, mode::make_rooms(setup, biomes));
}

// A player who hosts a match for friends runs it twice, as server and as client: both share one arena.
std::shared_ptr<const arena::Arena> share_arena(const MatchSetup& setup, const std::vector<config::Biome>& biomes) {
    if (setup.arena) return setup.arena;
    if (!config::traits_of(setup.mode).multiplayer) return make_arena(setup, biomes);
    struct Shared {
        std::once_flag made;
        std::shared_ptr<const arena::Arena> arena;
    };
    static std::mutex lock;
    static std::map<
        std::tuple<decltype(setup.config), std::uint64_t, int, config::GameMode, std::vector<config::Biome>>,
        std::weak_ptr<Shared>>
        all;  // in use
    std::shared_ptr<Shared> shared;
    {
        const std::lock_guard hold(lock);
        std::erase_if(all, [](const auto& known) { return known.second.expired(); });
        auto& known = all[{setup.config, setup.seed, setup.size, setup.mode, biomes}];
        shared = known.lock();
        if (!shared) known = shared = std::make_shared<Shared>();
    }
    std::call_once(shared->made, [&] { shared->arena = make_arena(setup, biomes); });
    return {shared, shared->arena.get()};
}

}  // namespace

std::expected<Sim, RefusedSize> Sim::with_teams(const MatchSetup& setup) {
    require_team_size(setup);
    if (!is_supported_size(setup)) return std::unexpected(RefusedSize{setup.size});
    qv_cube::prepare_solver();  // begun with the menu's Cube, so that no battle royale waits for it

    const auto faces = game::pick_face_biomes(setup);
    const auto roster = game::make_roster(setup, faces);
    const auto rooms = first_rooms(setup, faces, roster);

    Sim sim;
    sim.config = setup.config;
    sim.numbers = std::make_shared<const Numbers>(*setup.config);
    sim.arena = share_arena(setup, room_biomes(setup, faces, roster, rooms));
    sim.seed = setup.seed;
    sim.team_size = setup.teams.team_size;
    sim.cube.size = setup.size;
    sim.lit = qv_cube::all_rooms(setup.size);
    *sim.mode = mode::make_mode(setup);
    if (setup.mode == GameMode::MenuBackdrop) mode::scramble_for_menu(sim.cube);
    game::populate(sim, roster, rooms);
    return sim;
}

}  // namespace qv_sim::sim
