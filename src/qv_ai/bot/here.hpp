#pragma once

#include <optional>

#include "qv_ai/profile/profile.hpp"
#include "qv_base/numbers.hpp"
#include "qv_base/vec.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/sim/perception.hpp"

// What every step of a thought may read, and the small questions that many of them ask.
namespace qv_ai::bot {

using qv_base::Tick;
using qv_base::Vec2;
using qv_base::Vec3;
using qv_sim::sim::FighterId;
using qv_sim::sim::Room;

// A place in the coordinates of its room, so it stays valid when the Cube turns.
struct Spot {
    Room room{};
    Vec2 at;

    friend bool operator==(const Spot&, const Spot&) = default;
};

struct Here {
    const qv_sim::sim::Perception& seen;
    qv_sim::arena::Site site;  // the Cube and its veils as they are perceived
    const qv_sim::config::Config& config;
    const profile::Profile& profile;

    const qv_sim::sim::Self& self() const { return seen.self; }
    Tick now() const { return seen.tick; }
};
Here here_at(const qv_sim::sim::Perception& seen, const qv_sim::arena::Arena& arena,
             const qv_sim::config::Config& config, const profile::Profile& profile);

Tick ticks(float seconds);
inline float in_seconds(Tick time) { return static_cast<float>(time) / 60; }
inline float hp(std::int32_t health) { return static_cast<float>(health) / 100; }
// Whether `moment` was at most `span` ticks ago.
inline bool within(Tick now, std::optional<Tick> moment, Tick span) { return moment && now - *moment <= span; }

// ---- Places ----

// Lit, and not about to go dark.
bool is_usable(const Here& here, Room room);
qv_sim::config::Biome biome_of(const Here& here, Room room);
bool is_home(const Here& here, Room room);  // of its own race

Vec3 point_of(const Here& here, const Spot& spot);
Spot spot_at(const Here& here, Vec3 point);
Vec2 floor_coords(const Here& here, Room room, Vec3 point);
inline Spot own_spot(const Here& here) {
    return {here.self().room, floor_coords(here, here.self().room, here.self().position)};
}
// The nearest place of the room where one can stand.
Spot nearest_free_spot(const Here& here, Spot spot);

// ---- Directions ----

// Without its part along `up`, as a unit vector; zero when nothing is left.
Vec3 along_floor(Vec3 way, Vec3 up);
inline Vec3 direction_to(const Here& here, Vec3 point) {
    return along_floor(point - here.self().position, here.self().up);
}

// ---- Itself ----

float health_share(const Here& here);
float stamina_share(const Here& here);
std::uint32_t rounds_of(const Here& here, qv_sim::config::Weapon weapon);  // loaded and in reserve
std::uint32_t loaded_of(const Here& here, qv_sim::config::Weapon weapon);
std::uint32_t all_rounds(const Here& here);
bool is_busy(const Here& here);  // with a weapon or grenade that is not ready
bool has_trait(const Here& here, qv_sim::config::RaceTrait trait);

}  // namespace qv_ai::bot
