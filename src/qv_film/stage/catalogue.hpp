#pragma once

#include <string>
#include <string_view>

#include "qv_base/table.hpp"
#include "qv_film/stage/plan.hpp"

// The scenes, each with the function that sets it up: it searches, and only then puts everybody in place. It returns
// why there is no place for the scene, or an empty string.
namespace qv_film::stage {

struct SceneEntry {
    std::string (*set_up)(Set& set);
    std::string_view help;  // for players, in Russian
    SceneMatch match{};
};
const SceneEntry& entry_of(Scene scene);

// shots.cpp
std::string shot_across(Set& set);
std::string shot_past(Set& set);
std::string line_up(Set& set);
std::string through_two(Set& set);
std::string shot_at_geode(Set& set);
std::string shot_dead(Set& set);
// impacts.cpp
std::string shot_at_crystal(Set& set);
std::string rebound(Set& set);
std::string impacts(Set& set);
// groups.cpp
std::string duel(Set& set);
std::string crowd(Set& set);
std::string row_through_gate(Set& set);
std::string pickup_run(Set& set);
std::string screen_fight(Set& set);
// ground.cpp
std::string zone_tour(Set& set);
std::string grass_watch(Set& set);
std::string grass_ambush(Set& set);
std::string own_grass(Set& set);
std::string dive(Set& set);
std::string heat(Set& set);
std::string spore_cloud(Set& set);
std::string mirror_decoy(Set& set);
std::string canopy(Set& set);
// homes.cpp
std::string track_watch(Set& set);
std::string tile_pairs(Set& set);
std::string vine_ring(Set& set);
// views.cpp
std::string arena_view(Set& set);
std::string far_wall(Set& set);
std::string seam_corner(Set& set);
std::string through_wall(Set& set);
std::string turning_layer(Set& set);
std::string veil(Set& set);
// hands.cpp
std::string aim_drill(Set& set);
std::string blocked_aim(Set& set);
std::string item_rows(Set& set);
std::string sword_cut(Set& set);
std::string sabers(Set& set);
std::string shields(Set& set);
// grenades.cpp
std::string throw_along_lane(Set& set);
std::string throw_at_wall(Set& set);
std::string grenade_near(Set& set);
// guardians.cpp
std::string guardian_walk(Set& set);
std::string guardian_beam(Set& set);
std::string guardian_signs(Set& set);
// pairs.cpp
std::string pair(Set& set);

// The names of weapons in the log.
constexpr std::string_view spoken(Weapon weapon) {
    constexpr qv_base::Table<Weapon, std::string_view> words{
        {"sword", "pistol", "assault rifle", "shotgun", "sniper rifle", "railgun"}};
    return words[weapon];
}

}  // namespace qv_film::stage
