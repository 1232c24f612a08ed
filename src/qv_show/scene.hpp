#pragma once

#include <cstdint>
#include <span>

#include "engine/ecs/entity.hpp"
#include "engine/math.hpp"
#include "qv_match/looks.hpp"
#include "qv_show/camera_mode.hpp"
#include "qv_show/quality.hpp"
#include "qv_show/tape.hpp"

namespace qv_film {
struct FilmRun;
}

// What every view of a battle is given in every frame. Views draw and decide nothing: what they keep from frame to
// frame are components of entities below `root`, which are removed with the battle.
namespace qv_show {

struct Eye {
    engine::Transform place;
    float angle = 0;  // of view, vertical, radians
    CameraMode mode{};
    float near = 0;        // 0 over the shoulder, 1 at the eyes
    float outside = 0;     // 0 at the fighter, 1 where the whole Cube is seen
    bool follows = false;  // the viewed fighter; else a film or a poster places it
};

struct TimedEvent;

// How much of the darkness around a guardian is shown: all, with dimmed lamps; only the dark air; or nothing.
enum class GuardianDark : std::uint8_t { whole, air, none };

struct Scene {
    const Sim& sim;
    const TapeFrame& frame;
    std::span<const TimedEvent> events;  // of this frame's ticks
    FighterId player, viewed;
    std::span<const float> opacity;         // by fighter; 0: not drawn
    std::span<const qv_match::Look> looks;  // by fighter
    const qv_film::FilmRun* film = nullptr;
    FighterSet bare{};  // those shown with empty hands, whatever the match says
    const Eye& eye;
    const Quality& quality;
    engine::ecs::Entity root;
    float created = 1;        // how much of the world has been created, from 0 to 1
    float seconds = 0;        // since the last frame
    bool turns_cube = false;  // the player is choosing a layer to turn
    GuardianDark guardian_dark = GuardianDark::whole;
    bool eased = true;  // false: every eased value jumps to its end
};

}  // namespace qv_show
