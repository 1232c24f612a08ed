#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "qv_base/fields.hpp"
#include "qv_base/vec.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/geom/placing.hpp"

// tutorial.ron: the course of the tutorial. The head of the document explains how a course is written.
// Points are (u, v) on the flat floor of their room in metres.
namespace qv_sim::config {

// A room, named from the one where the player starts.
struct PlayerRoom {
    bool operator==(const PlayerRoom&) const = default;
};
QV_RECORD_AS(PlayerRoom, "Player", strict)
struct SeamRoom {  // one of the two next to it on its face of the Cube
    std::uint8_t index = 0;

    bool operator==(const SeamRoom&) const = default;
};
QV_RECORD_AS(SeamRoom, "Seam", tuple, index)
struct RidgeRoom {  // one of the two next to it over an edge of the Cube
    std::uint8_t index = 0;

    bool operator==(const RidgeRoom&) const = default;
};
QV_RECORD_AS(RidgeRoom, "Ridge", tuple, index)
using RoomRef = std::variant<PlayerRoom, SeamRoom, RidgeRoom>;
QV_VARIANT(RoomRef)

struct StandAt {
    Vec2 at;
    Vec2 facing;

    bool operator==(const StandAt&) const = default;
};
QV_RECORD(StandAt, at, facing)

// The solid of a prop.
struct PieceBox {
    float u = 0;
    float v = 0;
    float height = 0;

    bool operator==(const PieceBox&) const = default;
};
QV_RECORD_AS(PieceBox, "Box", lenient, u, v, height)
struct PiecePost {
    float radius = 0;
    float height = 0;

    bool operator==(const PiecePost&) const = default;
};
QV_RECORD_AS(PiecePost, "Post", lenient, radius, height)
struct PieceBall {
    float radius = 0;

    bool operator==(const PieceBall&) const = default;
};
QV_RECORD_AS(PieceBall, "Ball", lenient, radius)
struct PieceLog {
    float radius = 0;
    float length = 0;

    bool operator==(const PieceLog&) const = default;
};
QV_RECORD_AS(PieceLog, "Log", lenient, radius, length)
using PieceShape = std::variant<PieceBox, PiecePost, PieceBall, PieceLog>;
QV_VARIANT(PieceShape)

struct PieceSpec {
    RoomRef room;
    Vec2 at;
    PropKind prop = PropKind::Boulder;
    PieceShape shape;
    float turn = 0;  // degrees about the floor's up

    bool operator==(const PieceSpec&) const = default;
};
QV_RECORD(PieceSpec, room, at, prop, shape, (turn))

// In the coordinates of its room.
std::expected<geom::Solid, geom::PlacementError> solid_of(const PieceSpec& piece, float room_flat_size);

// A thing to be picked up.
struct FirearmItem {
    Weapon weapon = Weapon::Pistol;

    bool operator==(const FirearmItem&) const = default;
};
QV_RECORD_AS(FirearmItem, "Firearm", tuple, weapon)
struct MedkitItem {
    bool operator==(const MedkitItem&) const = default;
};
QV_RECORD_AS(MedkitItem, "Medkit", strict)
struct GrenadeItem {
    bool operator==(const GrenadeItem&) const = default;
};
QV_RECORD_AS(GrenadeItem, "Grenade", strict)
using Item = std::variant<FirearmItem, MedkitItem, GrenadeItem>;
QV_VARIANT(Item)

ItemKind kind_of(const Item& item);

// What a mannequin does.
enum class Script : std::uint8_t { Stand, BackToPlayer, Shoot };
QV_NAMES(Script, "Stand", "BackToPlayer", "Shoot")

// What happens when a step begins.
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
QV_LENIENT(Mannequin, who, room, at, facing, script, mark)

struct Withdraw {
    std::uint8_t who = 0;

    bool operator==(const Withdraw&) const = default;
};
QV_TUPLE(Withdraw, who)

struct Order {
    std::uint8_t who = 0;
    Script script = Script::Stand;

    bool operator==(const Order&) const = default;
};
QV_TUPLE(Order, who, script)

struct TwistNow {
    std::uint8_t move = 0;

    bool operator==(const TwistNow&) const = default;
};
QV_TUPLE(TwistNow, move)

struct Darken {
    RoomRef room;

    bool operator==(const Darken&) const = default;
};
QV_TUPLE(Darken, room)

struct AllowUlts {
    bool allowed = false;

    bool operator==(const AllowUlts&) const = default;
};
QV_TUPLE(AllowUlts, allowed)

struct AllowAbilities {
    bool allowed = false;

    bool operator==(const AllowAbilities&) const = default;
};
QV_TUPLE(AllowAbilities, allowed)

struct Give {
    Ability ability = Ability::Shield;

    bool operator==(const Give&) const = default;
};
QV_TUPLE(Give, ability)

struct FillUlt {
    bool operator==(const FillUlt&) const = default;
};
QV_RECORD(FillUlt)

struct Goal {
    RoomRef room;
    Vec2 at;

    bool operator==(const Goal&) const = default;
};
QV_LENIENT(Goal, room, at)

struct Item {
    config::Item item;
    std::uint32_t rounds = 0;
    RoomRef room;
    Vec2 at;

    bool operator==(const Item&) const = default;
};
QV_LENIENT(Item, item, rounds, room, at)

using Action =
    std::variant<Mannequin, Withdraw, Order, TwistNow, Darken, AllowUlts, AllowAbilities, Give, FillUlt, Goal, Item>;
QV_VARIANT(Action)

}  // namespace action
using action::Action;

// What ends a step: mostly something that the player does. Details that are left out may be anything.
namespace done {

struct Next {
    bool operator==(const Next&) const = default;
};
QV_RECORD(Next)

struct After {
    Ticks time;

    bool operator==(const After&) const = default;
};
QV_TUPLE(After, time)

struct Killed {
    std::uint32_t mark = 0;

    bool operator==(const Killed&) const = default;
};
QV_TUPLE(Killed, mark)

struct Goal {
    bool operator==(const Goal&) const = default;
};
QV_RECORD(Goal)

struct Crouched {
    bool operator==(const Crouched&) const = default;
};
QV_RECORD(Crouched)

struct Sprinted {
    bool operator==(const Sprinted&) const = default;
};
QV_RECORD(Sprinted)

struct Jumped {
    bool operator==(const Jumped&) const = default;
};
QV_RECORD(Jumped)

struct Reloaded {
    bool operator==(const Reloaded&) const = default;
};
QV_RECORD(Reloaded)

struct GrenadeThrown {
    bool operator==(const GrenadeThrown&) const = default;
};
QV_RECORD(GrenadeThrown)

struct UltStarted {
    bool operator==(const UltStarted&) const = default;
};
QV_RECORD(UltStarted)

struct TwistDone {
    bool operator==(const TwistDone&) const = default;
};
QV_RECORD(TwistDone)

struct Hidden {
    bool operator==(const Hidden&) const = default;
};
QV_RECORD(Hidden)

struct EnteredRoom {
    std::optional<bool> over_ridge;
    std::optional<bool> other_block;

    bool operator==(const EnteredRoom&) const = default;
};
QV_LENIENT(EnteredRoom, over_ridge, other_block)

struct Fired {
    std::optional<Weapon> weapon;

    bool operator==(const Fired&) const = default;
};
QV_TUPLE(Fired, weapon)

struct Hit {
    std::optional<Weapon> kind;
    std::optional<bool> headshot;

    bool operator==(const Hit&) const = default;
};
QV_LENIENT(Hit, kind, headshot)

struct Struck {
    std::optional<bool> from_behind;

    bool operator==(const Struck&) const = default;
};
QV_LENIENT(Struck, from_behind)

struct WeaponSwitched {
    std::optional<Weapon> weapon;

    bool operator==(const WeaponSwitched&) const = default;
};
QV_TUPLE(WeaponSwitched, weapon)

struct PickedUp {
    std::optional<Item> item;

    bool operator==(const PickedUp&) const = default;
};
QV_TUPLE(PickedUp, (item))

struct AbilityUsed {
    std::optional<Ability> ability;

    bool operator==(const AbilityUsed&) const = default;
};
QV_TUPLE(AbilityUsed, (ability))

using Done = std::variant<Next, After, Killed, Goal, Crouched, Sprinted, Jumped, Reloaded, GrenadeThrown, UltStarted,
                          TwistDone, Hidden, EnteredRoom, Fired, Hit, Struck, WeaponSwitched, PickedUp, AbilityUsed>;
QV_VARIANT(Done)

}  // namespace done
using done::Done;

struct Step {
    std::string text;
    std::vector<Action> start;
    Done done;

    bool operator==(const Step&) const = default;
};
QV_RECORD(Step, text, (start), done)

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
QV_RECORD(Chapter, id, title, race, (seeded), (pieces), player, (mannequins), steps)

// Both count from 0.
struct CoursePlace {
    std::uint16_t chapter = 0;
    std::uint16_t step = 0;

    bool operator==(const CoursePlace&) const = default;
};

struct CourseConfig {
    float goal_radius = 0;
    std::vector<Chapter> chapters;

    // The step of the chapter with this id, or an error message for the person who asked for it.
    std::expected<CoursePlace, std::string> place_of(std::string_view id, std::uint16_t step) const;

    bool operator==(const CourseConfig&) const = default;
};
QV_RECORD(CourseConfig, goal_radius, chapters)

}  // namespace qv_sim::config
