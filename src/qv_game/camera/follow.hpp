#pragma once

#include <optional>

#include "qv_show/scene.hpp"

namespace qv_game {

using namespace qv_show;

// What the camera of a battle keeps from frame to frame.
struct FollowCamera {
    FighterId of = no_fighter;
    float first = 0;              // 0 over the shoulder, 1 at the eyes
    float aside = 1;              // the share of its way to the side of the eyes that walls allow …
    float reach = 0;              // … and the metres back from there
    float pull_back_delay = 0;    // seconds before it moves back again
    float height = 0;             // of the eyes over the feet
    float look_down = 0;          // 1 when it looks down at the dead
    Vec3 eyes, view;              // of the last frame …
    engine::Quat layer_rotation;  // … and how far the layer under them had turned
    float overview = 0;           // 0 at the fighter, 1 over its face of the Cube
    float scope = 0;
    std::optional<qv_cube::Face> face;  // that the overview shows …
    Vec3 face_up;                       // … and which way is up in it
    struct Over {
        Vec3 normal, up;
    };
    std::optional<Over> over;  // the face that the camera is on its way to
};

struct FollowWish {
    FighterId viewed = no_fighter;
    Vec3 view;                        // where it looks, in the picture
    bool watched = false;             // the player only watches, and doesn't turn it
    bool first = false;               // from the eyes
    bool overview = false;            // Tab is held
    bool scope = false;               // the right button is, with a rifle in hand
    std::optional<CameraMode> fixed;  // of the whole run
    float created = 1;                // how far the world is created before the match begins
    float creation_seconds = 0;
    float angle = 1;   // of view, vertical, radians
    float aspect = 1;  // of the picture, width to height
    float seconds = 0;
    bool eased = true;
};

// Updates the camera of a match for this frame.
Eye follow(FollowCamera& follow, const Sim& sim, const TapeFrame& frame, const FollowWish& wish);

// The factor by which the scope slows turns of the mouse.
float scope_share(const FollowCamera& follow);

}  // namespace qv_game
