#include "qv_game/camera/follow.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "qv_game/camera/around.hpp"
#include "qv_show/title.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

namespace {

using engine::Quat;
using engine::Transform;

constexpr float behind = 4, beside = 1.25f, above = 0.35f;  // metres from the eyes to the camera over the shoulder
constexpr float at_ear = 0.4f, over_ear = 0.2f;             // when it is close
constexpr float bend = 2.5f;                                // metres back, from where on it is fully to his side
constexpr float ahead = 6;                                  // metres from the eyes to what the camera looks at
constexpr float least_ball = 0.05f;                         // metres: the radius that is enough for a moment
constexpr float over_head = 0.6f;                           // metres up, if there is no room beside him
constexpr float off_walls = 0.4f;                           // metres: a wall closer to the camera fills the picture
constexpr float move_out_speed = 2.5f;                      // metres a second, when a wall gives way
constexpr float foreseen = 1.7f;                            // seconds
constexpr float view_seconds = 0.2f, overview_seconds = 0.5f, scope_seconds = 0.1f, look_down_seconds = 0.7f,
                dive_ticks = 60;
constexpr float steady_seconds = 0.1f;
constexpr float outside_angle = engine::radians(45);
constexpr float orbit_height = engine::radians(25), orbit_pace = engine::radians(10);
constexpr float face_pace = 6;   // how quickly the overview goes to another face: shares a second
constexpr float margin = 1.06f;  // so that the Cube does not touch the edge of the picture

void ease(float& value, float goal, float way) {
    value = goal > value ? std::min(value + way, goal) : std::max(value - way, goal);
}

float smooth(float share) { return share * share * (3 - 2 * share); }

// Where a camera is, and what is in the middle of its picture. Between two of them the middle is interpolated, too, so
// that the Cube never leaves the picture.
struct Stand {
    Vec3 at, middle, up;

    Transform place() const { return engine::looking_at(at, middle, up); }
};

// ---- near the fighter

// Where a point of the last frame is now, if the layer that the fighter rides on has carried it.
Vec3 carried(const NearbyArena& around, const FollowCamera& follow, Vec3 point) {
    return around.rides ? engine::rotate(around.layer_rotation() * engine::inverse(follow.layer_rotation), point)
                        : point;
}

// The camera's path: from beside his head diagonally back and out to the side, then straight back. So he keeps his
// place in the picture when a wall cuts the path short, and never covers the crosshair.
struct CameraPath {
    Vec3 close, out, back;

    // `aside` is the share of the way to the side that walls allow. Without room beside his head the path begins above
    // it.
    CameraPath(Vec3 eyes, Vec3 up, Vec3 view, float aside) : back(-view) {
        const Vec3 right = engine::normalized(cross(view, up));
        const float side = beside * aside, near = std::min(side, at_ear);
        close = eyes + right * near + up * std::lerp(over_head, over_ear, near / at_ear);
        out = right * (side - near) + up * ((above - over_ear) * aside) - view * bend;
    }
    Vec3 at(float reach) const {
        return close + out * std::min(reach / bend, 1.0f) + back * std::max(reach - bend, 0.0f);
    }
    float free(const NearbyArena& around, float radius = NearbyArena::ball) const {
        const float share = around.free_distance(close, close + out, radius) / length(out);
        if (share < 0.999f) return share * bend;
        return bend + around.free_distance(close + out, at(behind), radius);
    }
};

struct Near {
    Stand stand;
    float near = 0;
};

// Where the fighter looks from and to, and how both change at the moment.
struct ViewMotion {
    Vec3 eyes, view, up;
    Vec3 run;        // metres a second …
    float runs = 0;  // … for this many seconds, until something stops him
    Vec3 axis;       // of the turn …
    float turn = 0;  // … in radians a second

    Vec3 eyes_in(float seconds) const { return eyes + run * std::min(seconds, runs); }
    Vec3 view_in(float seconds) const {
        return turn == 0 ? view : engine::rotate(engine::about_axis(axis, turn * seconds), view);
    }
    CameraPath path_in(float seconds, float aside) const { return {eyes_in(seconds), up, view_in(seconds), aside}; }
    // The share of the way to the side that walls and things beside him allow.
    float aside_in(const NearbyArena& around, float seconds) const {
        const Vec3 from = eyes_in(seconds), out = engine::normalized(cross(view_in(seconds), up)) * beside + up * above;
        const float whole = length(out);
        const float free = around.free_distance(from, from + out * (1 + off_walls / whole)) - off_walls;
        return std::max(free, 0.0f) / whole;
    }
};

ViewMotion view_motion(FollowCamera& follow, const NearbyArena& around, const FollowWish& wish, Vec3 eyes, Vec3 up) {
    constexpr float put = 20;  // metres a second: nobody runs that fast, so he was placed there
    ViewMotion motion{.eyes = eyes, .view = wish.view, .up = up};
    const Vec3 last_eyes = carried(around, follow, std::exchange(follow.eyes, eyes));
    const Vec3 last_view = carried(around, follow, std::exchange(follow.view, wish.view));
    follow.layer_rotation = around.layer_rotation();
    if (!wish.eased || wish.seconds <= 0 || distance(eyes, last_eyes) > put * wish.seconds) return motion;
    motion.run = (eyes - last_eyes) / wish.seconds;
    if (const float pace = length(motion.run); pace > 0)
        motion.runs = around.free_distance(eyes, eyes + motion.run * foreseen) / pace;
    motion.axis = cross(last_view, wish.view);
    motion.turn = std::atan2(length(motion.axis), dot(last_view, wish.view)) / wish.seconds;
    return motion;
}

// A fighter who turns or runs may bring a wall between himself and the camera. It starts to move in early enough to
// need no haste, and moves out slowly. `free_in(seconds)`: how far out it may be by then.
float eased(float now, float seconds, const auto& free_in) {
    constexpr int looks = 18;
    float pace = -move_out_speed;
    for (int i = 1; i <= looks; ++i) {
        const float then = foreseen * static_cast<float>(i) / looks;
        pace = std::max(pace, (now - free_in(then)) / std::max(then, seconds));
    }
    return std::min(now - pace * seconds, free_in(0));
}

// Turns can't be foreseen. So the closer things are beside its path, the less far back the camera stays: then no turn
// pulls it in faster than the view rotates.
float reach_for_turns(const NearbyArena& around, const ViewMotion& motion, float aside) {
    constexpr float apart = 0.15f, nearer = 0.5f, least = 1.5f;  // radians; metres for each; metres
    constexpr int sides = 5;
    float reach = behind;
    for (int i = -sides; i <= sides; ++i) {
        const float angle = apart * static_cast<float>(i);
        const Vec3 view = engine::rotate(engine::about_axis(motion.up, angle), motion.view);
        const float free = CameraPath(motion.eyes, motion.up, view, aside).free(around);
        reach = std::min(reach, std::max(free, least) + nearer * std::abs(angle));
    }
    return reach;
}

// The dead player lies below the middle of the picture, and below the text about his death. The camera only tilts down
// at him: right above him, turning towards him could spin the view. `level` is where it already looks.
Vec3 down_at(const Body& dead, Vec3 from, Vec3 level) {
    constexpr float over = 0.9f, least = 0.4f;  // metres over him; ahead for each one down
    const Vec3 to = dead.feet + dead.up * over - from;
    const float down = -dot(to, dead.up);
    return engine::normalized(level * std::max(dot(to, level), least * down) - dead.up * down);
}

// Interpolates views without passing through straight up or down, where the picture would spin: the steeper the view,
// the slower it turns.
Vec3 between_views(Vec3 from, Vec3 to, Vec3 up, float share) {
    const float rise = std::lerp(std::asin(std::clamp(dot(from, up), -1.0f, 1.0f)),
                                 std::asin(std::clamp(dot(to, up), -1.0f, 1.0f)), share);
    const Vec3 start = from - up * dot(from, up), goal = to - up * dot(to, up);
    const float turn = std::atan2(dot(cross(start, goal), up), dot(start, goal));
    const Vec3 turned = engine::rotate(engine::about_axis(up, turn * share * std::cos(rise)), start);
    return engine::normalized(length(start) > 1e-3f ? turned : goal) * std::cos(rise) + up * std::sin(rise);
}

// With a wall at his back the camera stays beside his head, or in a corner above it. So it never has to enter his head,
// which would change the view with every turn.
Near near_place(FollowCamera& follow, const Sim& sim, const TapeFrame& frame, FollowWish wish) {
    const Body& body = frame.fighters[wish.viewed];
    const Vec3 eyes = body.feet + body.up * follow.height;
    const NearbyArena around(sim, frame, eyes);
    // Bots turn in jerks, ten a second. They are smoothed out for players who watch.
    if (wish.watched && wish.eased && !body.teleported)
        wish.view = between_views(carried(around, follow, follow.view), wish.view, body.up,
                                  1 - std::exp(-wish.seconds / steady_seconds));
    // Wherever a dead fighter looked last, the camera goes where it can look down at him.
    const float look_down = smooth(follow.look_down);
    wish.view = engine::normalized(wish.view - body.up * (dot(wish.view, body.up) * look_down));
    const ViewMotion motion = view_motion(follow, around, wish, eyes, body.up);
    const auto aside_in = [&](float seconds) { return motion.aside_in(around, seconds); };
    follow.aside = wish.eased ? eased(follow.aside, wish.seconds, aside_in) : aside_in(0);
    // What is further in the future is less certain, and pulls the camera in less.
    const auto reach_in = [&](float seconds) {
        constexpr float doubt = 4;  // metres a second
        return std::max(motion.path_in(seconds, follow.aside).free(around), doubt * seconds);
    };
    if (wish.eased) {
        constexpr float soon = 0.4f, rest = 1.2f;  // seconds
        constexpr float glide = 10;                // shares a second
        constexpr float close = 1.8f;              // metres: he fills so much of the picture that it moves at once
        const float goal = reach_for_turns(around, motion, follow.aside);
        const float wanted = std::min(eased(follow.reach, wish.seconds, reach_in),
                                      std::lerp(follow.reach, goal, std::min(wish.seconds / soon, 1.0f)));
        // An obstacle that wasn't foreseen pulls it in within a few frames. Until then it may pass close to things, but
        // never through them.
        const float next = std::min(std::max(wanted, follow.reach * std::exp(-glide * wish.seconds)),
                                    motion.path_in(0, follow.aside).free(around, least_ball));
        // Without a rest it would go to and fro with every foreseen obstacle that never comes.
        follow.pull_back_delay = next < follow.reach ? rest : std::max(follow.pull_back_delay - wish.seconds, 0.0f);
        if (next < follow.reach || follow.pull_back_delay == 0 || follow.reach < close) follow.reach = next;
    } else {
        follow.reach = std::min(reach_in(0), reach_for_turns(around, motion, follow.aside));
    }

    const float first = smooth(follow.first);
    const Vec3 at = eyes + (motion.path_in(0, follow.aside).at(follow.reach) - eyes) * (1 - first);
    const Vec3 view = wish.view + (down_at(body, at, wish.view) - wish.view) * look_down;
    return {{at, at + view * ahead, body.up}, first};
}

// ---- from outside

// Half the angle of view across the narrower side of the picture.
float narrow_half_angle(const FollowWish& wish) {
    const float half = std::tan(outside_angle / 2);
    return std::atan(half * std::min(wish.aspect, 1.0f));
}

Vec3 axis_vector(std::uint8_t axis, float sign) {
    Vec3 out;
    out[axis] = sign;
    return out;
}

Vec3 normal_of(qv_cube::Face face) {
    return axis_vector(qv_cube::axis_of(face), static_cast<float>(qv_cube::sign(qv_cube::side_of(face))));
}

// Begins over the room of the viewed fighter and goes round the Cube.
Stand orbit_stand(const TapeFrame& frame, const FollowWish& wish) {
    const auto& shape = frame.shape;
    const Vec3 front = normal_of(qv_sim::geom::spot_under(shape, frame.fighters[wish.viewed].feet).face);
    const Vec3 up = std::abs(front.y) > 0.5f ? Vec3{0, 0, 1} : Vec3{0, 1, 0};
    const float seconds = wish.created * wish.creation_seconds + frame.seconds();
    const float angle = orbit_pace * seconds;
    const Vec3 flat = front * std::cos(angle) + cross(up, front) * std::sin(angle);
    const float radius = qv_show::bounding_radius(shape);
    const Vec3 towards = flat * std::cos(orbit_height) + up * std::sin(orbit_height);
    return {towards * (margin * radius / std::sin(narrow_half_angle(wish))), {}, up};
}

Vec3 turned_towards(Vec3 from, Vec3 to, float share) {
    const float angle = std::acos(std::clamp(dot(from, to), -1.0f, 1.0f));
    Vec3 axis = cross(from, to);
    if (length(axis) < 1e-3f) axis = cross(from, std::abs(from.y) < 0.9f ? Vec3{0, 1, 0} : Vec3{1, 0, 0});
    return engine::rotate(engine::about_axis(axis, angle * share), from);
}

// A straight line from a fighter to the far side would pass through the Cube. This path leads around it.
Stand between(const Stand& from, const Stand& to, float share) {
    if (share <= 0) return from;
    if (share >= 1) return to;
    const float start = length(from.at), end = length(to.at);
    return {turned_towards(from.at / start, to.at / end, share) * (start + (end - start) * share),
            from.middle + (to.middle - from.middle) * share, turned_towards(from.up, to.up, share)};
}

// Over the face that the fighter is on.
Stand overview_stand(FollowCamera& follow, const TapeFrame& frame, const FollowWish& wish) {
    const auto face = qv_sim::geom::spot_under(frame.shape, frame.fighters[wish.viewed].feet).face;
    if (follow.face != face) {
        const std::uint8_t rows = qv_cube::row_axis(face), columns = qv_cube::column_axis(face);
        const std::uint8_t nearest = std::abs(wish.view[rows]) > std::abs(wish.view[columns]) ? rows : columns;
        follow.face = face;
        follow.face_up = axis_vector(nearest, wish.view[nearest] < 0 ? -1.0f : 1.0f);
    }
    const float half = frame.shape.flat_half + frame.shape.edge_radius;
    // A face that turns needs room for its corners.
    float wide = 1;
    if (frame.turning && frame.turning->move.axis == qv_cube::axis_of(face) && turns(frame, normal_of(face) * half)) {
        const float angle = 2 * std::acos(std::clamp(std::abs(rotation(*frame.turning).w), 0.0f, 1.0f));
        wide = std::abs(std::cos(angle)) + std::abs(std::sin(angle));
    }
    const float away = half + margin * wide * half / std::tan(narrow_half_angle(wish));
    const float share = wish.eased ? 1 - std::exp(-face_pace * wish.seconds) : 1;
    if (!follow.over) follow.over = {normal_of(face), follow.face_up};
    follow.over = {turned_towards(follow.over->normal, normal_of(face), share),
                   turned_towards(follow.over->up, follow.face_up, share)};
    return {follow.over->normal * away, {}, follow.over->up};
}

// From the creation of the world until shortly before the first fighting tick all see the whole Cube.
float orbit_share(const Sim& sim, const TapeFrame& frame) {
    const float left = static_cast<float>(sim.mode->plan.scramble_end) - frame.now();
    return std::clamp(left / dive_ticks, 0.0f, 1.0f);
}

void ease_all(FollowCamera& follow, const Sim& sim, const FollowWish& wish, bool first, bool overview) {
    const float height =
        qv_sim::game::eye_height(sim, sim.fighters[wish.viewed].crouched || sim.fighters[wish.viewed].fall.has_value());
    const bool cut = follow.of != wish.viewed || !wish.eased;
    const auto way = [&](float seconds) { return cut ? 1 : wish.seconds / seconds; };
    ease(follow.first, first ? 1.0f : 0.0f, way(view_seconds));
    ease(follow.scope, wish.scope ? 1.0f : 0.0f, way(scope_seconds));
    ease(follow.overview, overview ? 1.0f : 0.0f, wish.eased ? wish.seconds / overview_seconds : 1);
    const bool alive = sim.fighters[wish.viewed].is_alive();
    ease(follow.look_down, alive ? 0.0f : 1.0f, alive ? 1 : way(look_down_seconds));
    ease(follow.height, height, cut ? 10 : wish.seconds * move_out_speed);
    if (!overview && follow.overview == 0) {
        follow.face.reset();
        follow.over.reset();
    }
    follow.of = wish.viewed;
}

}  // namespace

float scope_share(const FollowCamera& follow) { return 1 - follow.scope / 2; }

Eye follow(FollowCamera& follow, const Sim& sim, const TapeFrame& frame, const FollowWish& wish) {
    const bool first = wish.fixed ? *wish.fixed == CameraMode::first : wish.first;
    const bool at_eyes = first || wish.scope;  // a scope is always seen from the eyes
    const bool overview = wish.fixed ? *wish.fixed == CameraMode::overview : wish.overview;
    FollowWish close_by = wish;
    close_by.eased = wish.eased && follow.of == wish.viewed;  // to another fighter it cuts: a wall may be behind him
    ease_all(follow, sim, wish, at_eyes, overview);

    const Near near = near_place(follow, sim, frame, close_by);
    const float orbit =
        smooth(wish.fixed ? static_cast<float>(*wish.fixed == CameraMode::orbit) : orbit_share(sim, frame));
    const float face = smooth(follow.overview);
    Stand stand = near.stand;
    if (orbit > 0) stand = between(stand, orbit_stand(frame, wish), orbit);
    if (face > 0) stand = between(stand, overview_stand(follow, frame, wish), face);
    Eye eye{.place = stand.place(), .near = near.near, .follows = true};
    eye.outside = std::max(orbit, face);
    eye.mode = face > 0.5f    ? CameraMode::overview
               : orbit > 0.5f ? CameraMode::orbit
               : first        ? CameraMode::first
                              : CameraMode::shoulder;
    // The scope halves the tangent.
    const float close = 2 * std::atan(std::tan(wish.angle / 2) * scope_share(follow));
    eye.angle = close + (outside_angle - close) * eye.outside;
    return eye;
}

}  // namespace qv_game
