#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "qv_base/vec.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/config/units.hpp"

// tutorial.ron: the course of the tutorial. The document explains how a course is written.
// Rooms are named from the room where the player starts; points are (u, v) on the floor of their room in metres.
namespace qv_sim::config {

struct RoomRef {
    enum class Kind : std::uint8_t {
        Player,  // the start room itself
        Seam,    // a neighbour on the same face of the Cube
        Ridge,   // a neighbour over an edge of the Cube
    };
    Kind kind = Kind::Player;
    std::uint8_t index = 0;  // which of the two neighbours

    bool operator==(const RoomRef&) const = default;
};

struct StandAt {
    Vec2 at;
    Vec2 facing;

    bool operator==(const StandAt&) const = default;
};

// The solid of a prop.
struct PieceBox {
    float u = 0;
    float v = 0;
    float height = 0;

    bool operator==(const PieceBox&) const = default;
};
struct PiecePost {
    float radius = 0;
    float height = 0;

    bool operator==(const PiecePost&) const = default;
};
struct PieceBall {
    float radius = 0;

    bool operator==(const PieceBall&) const = default;
};
struct PieceLog {
    float radius = 0;
    float length = 0;

    bool operator==(const PieceLog&) const = default;
};
using PieceShape = std::variant<PieceBox, PiecePost, PieceBall, PieceLog>;

struct PieceSpec {
    RoomRef room;
    Vec2 at;
    PropKind prop = PropKind::Boulder;
    PieceShape shape;
    float turn = 0;  // degrees about the floor's up

    bool operator==(const PieceSpec&) const = default;
};

// What a mannequin does.
enum class Script : std::uint8_t { Stand, BackToPlayer, Shoot };

// What begins with a step.
namespace action {

struct Mannequin {
    std::uint8_t who = 0;
    RoomRef room;
    Vec2 at;
    Vec2 facing;
    Script script = Script::Stand;
    std::optional<std::uint32_t> mark;

    bool operator==(const Mannequin&) const = default;
};
struct Withdraw {
    std::uint8_t who = 0;

    bool operator==(const Withdraw&) const = default;
};
struct Order {
    std::uint8_t who = 0;
    Script script = Script::Stand;

    bool operator==(const Order&) const = default;
};
struct TwistNow {
    std::uint8_t move = 0;

    bool operator==(const TwistNow&) const = default;
};
struct Darken {
    RoomRef room;

    bool operator==(const Darken&) const = default;
};
struct AllowUlts {
    bool allowed = false;

    bool operator==(const AllowUlts&) const = default;
};
struct AllowAbilities {
    bool allowed = false;

    bool operator==(const AllowAbilities&) const = default;
};
struct Give {
    Ability ability = Ability::Shield;

    bool operator==(const Give&) const = default;
};
struct FillUlt {
    bool operator==(const FillUlt&) const = default;
};
struct Goal {
    RoomRef room;
    Vec2 at;

    bool operator==(const Goal&) const = default;
};
struct Item {
    ItemKind item = ItemKind::Medkit;
    std::uint32_t rounds = 0;
    RoomRef room;
    Vec2 at;

    bool operator==(const Item&) const = default;
};

}  // namespace action

using Action =
    std::variant<action::Mannequin, action::Withdraw, action::Order, action::TwistNow, action::Darken,
                 action::AllowUlts, action::AllowAbilities, action::Give, action::FillUlt, action::Goal, action::Item>;

// What ends a step. A filter that is left out takes everything.
namespace done {

struct Next {
    bool operator==(const Next&) const = default;
};
struct After {
    Ticks time;

    bool operator==(const After&) const = default;
};
struct Killed {
    std::uint32_t mark = 0;

    bool operator==(const Killed&) const = default;
};
struct Goal {
    bool operator==(const Goal&) const = default;
};
struct Crouched {
    bool operator==(const Crouched&) const = default;
};
struct Sprinted {
    bool operator==(const Sprinted&) const = default;
};
struct Jumped {
    bool operator==(const Jumped&) const = default;
};
struct Reloaded {
    bool operator==(const Reloaded&) const = default;
};
struct GrenadeThrown {
    bool operator==(const GrenadeThrown&) const = default;
};
struct UltStarted {
    bool operator==(const UltStarted&) const = default;
};
struct TwistDone {
    bool operator==(const TwistDone&) const = default;
};
struct Hidden {
    bool operator==(const Hidden&) const = default;
};
struct EnteredRoom {
    std::optional<bool> over_ridge;
    std::optional<bool> other_block;

    bool operator==(const EnteredRoom&) const = default;
};
struct Fired {
    std::optional<Weapon> weapon;

    bool operator==(const Fired&) const = default;
};
struct Hit {
    std::optional<Weapon> kind;
    std::optional<bool> headshot;

    bool operator==(const Hit&) const = default;
};
struct Struck {
    std::optional<bool> from_behind;

    bool operator==(const Struck&) const = default;
};
struct WeaponSwitched {
    std::optional<Weapon> weapon;

    bool operator==(const WeaponSwitched&) const = default;
};
struct PickedUp {
    std::optional<ItemKind> item;

    bool operator==(const PickedUp&) const = default;
};
struct AbilityUsed {
    std::optional<Ability> ability;

    bool operator==(const AbilityUsed&) const = default;
};

}  // namespace done

using Done = std::variant<done::Next, done::After, done::Killed, done::Goal, done::Crouched, done::Sprinted,
                          done::Jumped, done::Reloaded, done::GrenadeThrown, done::UltStarted, done::TwistDone,
                          done::Hidden, done::EnteredRoom, done::Fired, done::Hit, done::Struck, done::WeaponSwitched,
                          done::PickedUp, done::AbilityUsed>;

struct Step {
    std::string text;
    std::vector<Action> start;
    Done done;

    bool operator==(const Step&) const = default;
};

struct Chapter {
    std::string id;
    std::string title;
    std::optional<Race> race;
    std::vector<RoomRef> seeded;
    std::vector<PieceSpec> pieces;
    StandAt player;
    std::vector<Race> mannequins;
    std::vector<Step> steps;

    bool operator==(const Chapter&) const = default;
};

struct CourseConfig {
    float goal_radius = 0;
    std::vector<Chapter> chapters;

    bool operator==(const CourseConfig&) const = default;
};

}  // namespace qv_sim::config
