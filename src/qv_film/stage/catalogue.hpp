#pragma once

#include <string>
#include <string_view>

#include "qv_base/table.hpp"
#include "qv_film/stage/plan.hpp"

// The scenes, each with the function that sets it up: it searches, and only then puts everybody in place. It returns
// why there is no place for the scene, or an empty string.
namespace qv_film::stage {

struct SceneEntry {
    std::string (*set_up)(StageSet& set);
    std::string_view help;  // for players, in Russian
    SceneMatch match{};
};
const SceneEntry& entry_of(Scene scene);

// shots.cpp
std::string shot_across(StageSet& set);
std::string shot_past(StageSet& set);
std::string line_up(StageSet& set);
std::string through_two(StageSet& set);
std::string shot_at_geode(StageSet& set);
std::string shot_dead(StageSet& set);
// impacts.cpp
std::string shot_at_crystal(StageSet& set);
std::string rebound(StageSet& set);
std::string impacts(StageSet& set);
// groups.cpp
std::string duel(StageSet& set);
std::string crowd(StageSet& set);
std::string row_through_gate(StageSet& set);
std::string pickup_run(StageSet& set);
std::string screen_fight(StageSet& set);
// ground.cpp
std::string zone_tour(StageSet& set);
std::string grass_watch(StageSet& set);
std::string grass_ambush(StageSet& set);
std::string own_grass(StageSet& set);
std::string dive(StageSet& set);
std::string heat(StageSet& set);
std::string spore_cloud(StageSet& set);
std::string mirror_decoy(StageSet& set);
std::string canopy(StageSet& set);
// homes.cpp
std::string track_watch(StageSet& set);
std::string tile_pairs(StageSet& set);
std::string vine_ring(StageSet& set);
// views.cpp
std::string arena_view(StageSet& set);
std::string far_wall(StageSet& set);
std::string seam_corner(StageSet& set);
std::string through_wall(StageSet& set);
std::string turning_layer(StageSet& set);
std::string veil(StageSet& set);
// hands.cpp
std::string aim_drill(StageSet& set);
std::string blocked_aim(StageSet& set);
std::string item_rows(StageSet& set);
std::string sword_cut(StageSet& set);
std::string sabers(StageSet& set);
std::string shields(StageSet& set);
// grenades.cpp
std::string throw_along_lane(StageSet& set);
std::string throw_at_wall(StageSet& set);
std::string grenade_near(StageSet& set);
// guardians.cpp
std::string guardian_walk(StageSet& set);
std::string guardian_beam(StageSet& set);
std::string guardian_signs(StageSet& set);
// pairs.cpp
std::string pair(StageSet& set);

// The names of weapons in the log.
constexpr std::string_view weapon_name(Weapon weapon) {
    constexpr qv_base::Table<Weapon, std::string_view> words{
        {"sword", "pistol", "assault rifle", "shotgun", "sniper rifle", "railgun"}};
    return words[weapon];
}

}  // namespace qv_film::stage
