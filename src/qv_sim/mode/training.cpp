#include "qv_sim/mode/training.hpp"

#include <array>
#include <span>
#include <utility>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/game/schedule.hpp"
#include "qv_sim/mode/furnishing.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::mode {

using config::ItemKind;

namespace {

constexpr std::size_t mannequin_count = 20;
constexpr std::uint64_t races_domain = 14;

struct Place {
    std::uint8_t room = 0;
    Vec2 at;
};
constexpr Place player_place{0, {4, 4}};
constexpr Vec2 player_looks_at{10, 10};
constexpr Place guardian_place{3, {1, 6}};
constexpr std::array<Place, mannequin_count> mannequin_places{{
    {0, {9, 6.5f}},     {0, {15, 14}},    {1, {6, 13}},     {1, {14, 7.5f}},     {1, {4, 7}},
    {1, {10, 17}},      {1, {16, 16.5f}}, {1, {12, 12}},    {2, {12, 15}},       {2, {5, 7}},
    {2, {15.5f, 9}},    {2, {8, 11.5f}},  {2, {4, 15.5f}},  {2, {16.5f, 17}},    {3, {15, 12}},
    {3, {12.5f, 7.5f}}, {3, {4, 13}},     {3, {10.5f, 17}}, {3, {16.5f, 16.5f}}, {3, {11.5f, 11.5f}},
}};

// Firearms and grenades lie in a row in every room; the player stands where the first room's row begins.
struct Shelf {
    Sim& sim;
    std::vector<Room> rooms = home_rooms(sim, sim.mode->player);
    std::vector<int> laid = std::vector<int>(rooms.size());

    void lay(std::size_t place, ItemKind kind, std::uint32_t amount) {
        const std::size_t room = place % rooms.size();
        const Vec2 at{5 + 1.5f * static_cast<float>(laid[room]++), 3};
        sim.drop_orders.push_back(PutItem{
            .room = rooms[room], .kind = kind, .amount = amount, .from = floor_point(site(sim), rooms[room], at)});
    }
};

}  // namespace

std::vector<config::Race> training_races(config::Race player, std::uint64_t seed) {
    auto stream = rng::Stream::from_seed(seed, races_domain);
    std::vector<config::Race> races(1 + mannequin_count, player);
    const std::span mannequins(races.begin() + 1, races.end());
    for (std::size_t i = 0; i < mannequin_count; ++i)
        mannequins[i] = static_cast<config::Race>(i < config::race_count ? i : stream.below(config::race_count));
    for (std::uint32_t i = mannequin_count; i > 1; --i) std::swap(mannequins[i - 1], mannequins[stream.below(i)]);
    return races;
}

namespace {

RespawnOrder training_spawn(const Sim& sim, FighterId fighter) {
    const auto rooms = home_rooms(sim, sim.mode->player);
    if (fighter == 0) return {.fighter = 0, .room = rooms[0], .stand = Stand{player_place.at, player_looks_at}};
    const auto& place = mannequin_places[fighter - 1u];
    const float middle = sim.config->arena.room_flat_size / 2;
    return {.fighter = fighter,
            .room = rooms[place.room],
            .stand = Stand{place.at, {middle, middle}},
            .conduct = Conduct::stands};
}

void respawn_in_training(Sim& sim, FighterId number) {
    if (number != training_guardian) return sim.respawns.push_back(training_spawn(sim, number));
    const Room room = home_rooms(sim, sim.mode->player)[guardian_place.room];
    const float middle = sim.config->arena.room_flat_size / 2;
    const Vec3 at = arena::floor_point(site(sim), room, guardian_place.at);
    const auto guardian = game::add_guardian(sim, at, arena::floor_point(site(sim), room, {middle, middle}) - at);
    game::hold_guardian(sim, guardian, true);
}

void set_up_training(Sim& sim) {
    set_up_default(sim);
    respawn_in_training(sim, training_guardian);
    Shelf shelf{sim};
    for (const Room room : shelf.rooms) remove_core(sim, room);
    shelf.laid.front() = 1;
    const auto& firearms = sim.config->weapons.firearms;
    std::size_t place = 0;
    for (int row = 0; row < 2; ++row)
        for (const auto& [weapon, firearm] : firearms)
            shelf.lay(place++, config::item_of(weapon), firearm.magazine * 2);
    for (std::size_t room = 0; room < shelf.rooms.size(); ++room)
        for (int grenade = 0; grenade < 2; ++grenade) shelf.lay(room, ItemKind::Grenade, 1);
}

}  // namespace

const Rules training_rules = {
    .set_up = set_up_training,
    .first_spawn = [](const Sim& sim, FighterId fighter, Room) { return std::optional(training_spawn(sim, fighter)); },
    .on_death =
        [](Sim& sim, FighterId fighter, FighterId) {
            if (fighter == 0) return respawn_later(sim, fighter);
            game::schedule_respawn(sim, fighter, qv_base::add_ticks(sim.tick, training_respawn_time));
        },
    .on_respawn = respawn_in_training,
    .on_guardian_death =
        [](Sim& sim) {
            game::schedule_respawn(sim, training_guardian, qv_base::add_ticks(sim.tick, training_respawn_time));
        },
};

}  // namespace qv_sim::mode
