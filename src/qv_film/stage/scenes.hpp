#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "qv_base/count.hpp"
#include "qv_base/fields.hpp"
#include "qv_sim/config/kinds.hpp"

namespace qv_film::stage {

// Situations to look at. A scene is set up in the first tick of the fight, and held from then on.
enum class Scene : std::uint8_t {
    rifle,
    shotgun,
    pistol,
    arsenal,
    incoming,
    ricochet,
    zones,
    grass,
    spores,
    server_room,
    quantum_field,
    garden,
    turn,
    decoy,
    phase,
    phase_side,
    phase_marks,
    phase_marks_home,
    phase_marks_dark,
    skin,
    ambush,
    rebound,
    grass_shot,
    grass_self,
    dive,
    heat,
    duel,
    sword,
    death,
    death_drop,
    crowd,
    lod,
    canopy,
    ridge,
    corner,
    gate,
    gate_through,
    edge_room,
    centre_room,
    aim_pistol,
    aim_rifle,
    aim_sword,
    aim_shotgun,
    blocked_aim,
    aim_railgun,
    railgun,
    rail_ricochet,
    items,
    eraser_dark,
    veil,
    impacts,
    splash,
    pickup,
    hud,
    hud_dark,
    aim_assault,
    assault,
    headshot,
    shield,
    grenade,
    grenade_dark,
    grenade_wall,
    grenade_near,
    saber,
    saber_dark,
    guardian,
    guardian_far,
    guardian_spheres,
    guardian_plain,
    guardian_beam,
    guardian_beam_dark,
    guardian_hud,
    duo_mate,
    duo_mate_far,
    duo_down,
    duo_raise,
    duo_own_down,
    duo_crawl,
    duo_own_crawl,
    duo_water,
};
QV_NAMES(Scene, "rifle", "shotgun", "pistol", "arsenal", "incoming", "ricochet", "zones", "grass", "spores",
         "server-room", "quantum-field", "garden", "turn", "decoy", "phase", "phase-side", "phase-marks",
         "phase-marks-home", "phase-marks-dark", "skin", "ambush", "rebound", "grass-shot", "grass-self", "dive",
         "heat", "duel", "sword", "death", "death-drop", "crowd", "lod", "canopy", "ridge", "corner", "gate",
         "gate-through", "edge-room", "centre-room", "aim-pistol", "aim-rifle", "aim-sword", "aim-shotgun",
         "blocked-aim", "aim-railgun", "railgun", "rail-ricochet", "items", "eraser-dark", "veil", "impacts", "splash",
         "pickup", "hud", "hud-dark", "aim-assault", "assault", "headshot", "shield", "grenade", "grenade-dark",
         "grenade-wall", "grenade-near", "saber", "saber-dark", "guardian", "guardian-far", "guardian-spheres",
         "guardian-plain", "guardian-beam", "guardian-beam-dark", "guardian-hud", "duo-mate", "duo-mate-far",
         "duo-down", "duo-raise", "duo-own-down", "duo-crawl", "duo-own-crawl", "duo-water")
inline constexpr std::size_t scene_count = qv_base::count_of<Scene>();

// For the help of the command line, in Russian.
std::string_view help_of(Scene scene);

// The match for a scene, unless somebody asks for something else.
struct SceneMatch {
    std::uint8_t size = 2;
    std::uint8_t team_size = 1;
    std::optional<qv_sim::config::Race> race;
    std::uint64_t seed = 1;  // of a match that shows it well
};
SceneMatch match_of(Scene scene);

}  // namespace qv_film::stage
