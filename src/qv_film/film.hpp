#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "qv_base/numbers.hpp"
#include "qv_base/vec.hpp"
#include "qv_cube/shape.hpp"
#include "qv_match/looks.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/map/rooms.hpp"

// A film: a small world on the Cube and a timeline of events in it. script.hpp reads it from a text, run.hpp plays it.
namespace qv_film {

using qv_base::Tick;
using qv_base::Vec2;
using qv_base::Vec3;
using qv_cube::Room;
using qv_sim::config::Ability;
using qv_sim::config::ItemKind;
using qv_sim::config::PropKind;
using qv_sim::config::Race;
using qv_sim::config::Weapon;

inline constexpr float aim_height = 1.2f;  // metres above an actor's feet, or above a floor: where others look

// Indices into the lists of the film.
using ActorIndex = std::size_t;
using GuardianIndex = std::size_t;

// A point of a room: (u, v) on its floor and the height over it. Without a room, it lies in that of the actor.
struct Spot {
    std::optional<Room> room;
    Vec3 at;

    friend bool operator==(const Spot&, const Spot&) = default;
};
using Target = std::variant<ActorIndex, Spot>;

// Percent.
struct Gauges {
    std::optional<std::uint8_t> health, stamina, ultimate;
};

struct Actor {
    std::string name;
    std::uint32_t line = 0;  // of the text
    Race race{};
    Spot at;
    std::optional<Target> look;
    float facing = 0;  // degrees from u towards v; used without `look`
    Weapon weapon = Weapon::Sword;
    bool bare = false;  // empty hands; in the match it holds a sword that it never uses
    std::vector<Weapon> carry;
    std::optional<std::uint32_t> rounds;  // for the weapon in hand
    std::uint8_t grenades = 0;
    std::optional<Ability> ability;
    std::optional<qv_match::Blade> blade;
    qv_match::Look wear;
    Gauges gauges;
};

struct GuardianActor {
    std::string name;
    std::uint32_t line = 0;
    Spot at;
    std::optional<Target> look;
    float facing = 0;
    std::optional<std::uint8_t> health;  // percent
};

// It is only drawn; the match doesn't know it.
struct Thing {
    PropKind kind{};
    Vec2 at;
    float turn = 0;  // degrees
};

struct RoomSetting {
    Room room = 0;
    std::optional<bool> light;
    bool keeps_things = true;  // pieces and decorations of its own; zones always stay
    std::vector<Thing> things;
};

struct LaidItem {
    ItemKind kind{};
    std::uint32_t rounds = 0;
    Spot at;
};

// ---- What happens ----

enum class Verb : std::uint8_t {
    walk,
    run,
    stop,
    turn,
    shoot,
    weapon,
    ability,
    ult,
    grenade,
    pin,
    throw_grenade,
    crouch,
    stand,
    jump,
    holster,
    reload,
    strike,
    wave,
    set,
    twist,
};

// The layer that an actor turns, as it sees the Cube: towards itself and away, left and right, round the axis under it.
enum class Arrow : std::uint8_t {
    left_toward,
    left_away,
    right_toward,
    right_away,
    far_left,
    far_right,
    near_left,
    near_right,
    own_ccw,
    own_cw,
    far_ccw,
    far_cw,
};

struct ActorOrder {
    ActorIndex actor = 0;
    Verb verb{};
    std::optional<Target> at;  // where it goes, looks, shoots or throws
    Tick ticks = 0;            // of shooting
    Weapon weapon{};
    Gauges gauges;
    Arrow arrow{};
};

enum class GuardianVerb : std::uint8_t { beam, turn, set };
struct GuardianOrder {
    GuardianIndex guardian = 0;
    GuardianVerb verb{};
    std::optional<Target> at;
    std::uint8_t health = 0;  // percent
};

struct CameraShot {
    float start = 0;  // seconds
    float over = 0;   // seconds to move there from the previous shot; 0 is a cut
    Room room = 0;
    Vec3 at;
    Target look;
    bool ride = false;  // with its room when that turns
    bool eyes = false;  // through the eyes of the first actor
};

struct SoundCue {
    std::string_view sound;
    std::optional<Spot> at;
    float volume = 1;
    Tick ticks = 0;  // 0: once
    Tick every = 0;  // 0: without pauses
};

struct CubeTurn {
    std::variant<qv_cube::Face, Room> face;  // or the one that a room is on
    std::uint8_t depth = 0;
    bool clockwise = true;  // as seen from outside the Cube
};

struct Entry {
    Tick tick = 0;
    std::uint32_t line = 0;  // of the text
    std::variant<ActorOrder, GuardianOrder, CameraShot, SoundCue, CubeTurn> what;
};

struct Film {
    std::string name;
    float length = 0;  // seconds
    Tick ticks = 0;
    std::optional<std::uint32_t> fps;
    std::optional<std::pair<std::uint32_t, std::uint32_t>> size;  // pixels
    bool hud = false;

    std::uint8_t edge = 2;
    std::uint64_t seed = 1;
    std::array<Race, 6> faces{};  // whose home each face is, by qv_cube::Face
    std::vector<std::pair<Room, Race>> dress;
    std::vector<RoomSetting> rooms;
    std::vector<Actor> actors;
    std::vector<GuardianActor> guardians;
    std::vector<LaidItem> items;

    std::vector<CameraShot> shots;  // by their start
    std::vector<Entry> entries;     // by their tick, then as in the text
};
using FilmPtr = std::shared_ptr<const Film>;

// The direction of (1, 0) is 0°, that of (0, 1) 90°.
float degrees_of(Vec2 direction);

// Times as people write them.
Tick ticks_of(float seconds);
Tick ticks_of_milliseconds(std::uint32_t milliseconds);
std::uint32_t milliseconds_of(Tick tick);
std::string seconds_text(Tick tick);  // "2.500"

}  // namespace qv_film
