#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/config/units.hpp"

// modes.ron: the game modes and the turn of a layer by a fighter. The document explains every number.
namespace qv_sim::config {

struct CourseConfig;

struct Fraction {
    std::uint32_t part = 0;
    std::uint32_t whole = 1;

    bool operator==(const Fraction&) const = default;
};
QV_TUPLE(Fraction, part, whole)

// A fighter brought to zero health while its partner stands.
struct FallenConfig {
    Ticks term;
    std::uint32_t reserve = 0;
    float raise_radius = 0;
    Ticks raise_time;
    std::uint32_t raised_health = 0;
    Fraction raised_stamina;
    float crawl = 0;
    float crawl_lava = 0;

    bool operator==(const FallenConfig&) const = default;
};
QV_RECORD(FallenConfig, term, reserve, raise_radius, raise_time, raised_health, raised_stamina, crawl, crawl_lava)

struct BattleRoyaleConfig {
    std::string key;
    std::string name;
    FallenConfig fallen;

    bool operator==(const BattleRoyaleConfig&) const = default;
};
QV_RECORD(BattleRoyaleConfig, key, name, fallen)

struct DeathmatchConfig {
    std::string key;
    std::string name;
    std::uint8_t fighters_per_race = 0;
    std::uint16_t kills = 0;
    Ticks time_limit;
    Ticks respawn;
    std::uint8_t start_twists = 0;
    Ticks start_time;
    Chance repeat;
    Ticks restock;
    Ticks drop_lifetime;

    bool operator==(const DeathmatchConfig&) const = default;
};
QV_RECORD(DeathmatchConfig, key, name, fighters_per_race, kills, time_limit, respawn, start_twists, start_time, repeat,
          restock, drop_lifetime)

struct SingleConfig {
    std::string key;
    std::string name;

    bool operator==(const SingleConfig&) const = default;
};
QV_RECORD(SingleConfig, key, name)

struct TutorialConfig {
    std::string key;
    std::string name;
    Ticks shot_every;
    std::uint32_t shot_damage = 0;               // percent
    std::shared_ptr<const CourseConfig> course;  // tutorial.ron; copies of a configuration share it

    bool operator==(const TutorialConfig& other) const;
};
QV_RECORD(TutorialConfig, key, name, shot_every, shot_damage, left_out(course))

struct TrainingConfig {
    std::string key;
    std::string name;

    bool operator==(const TrainingConfig&) const = default;
};
QV_RECORD(TrainingConfig, key, name)

// What a fighter can't do while its hands hold the Cube.
struct Hands {
    bool fire = false;
    bool strike = false;
    bool grenade = false;
    bool weapon = false;
    bool reload = false;
    bool pick_up = false;
    bool ultimate = false;
    bool shield = false;
    bool heal = false;
    bool scan = false;
    bool ammo = false;
    bool ascetic = false;
    bool eraser = false;
    bool world_twist = false;

    bool operator==(const Hands&) const = default;
};
QV_RECORD(Hands, fire, strike, grenade, weapon, reload, pick_up, ultimate, shield, heal, scan, ammo, ascetic, eraser,
          world_twist)

struct PlayerTurnConfig {
    Ticks longest;
    Ticks shortest_interval;
    std::uint32_t stamina_cost = 0;
    Ticks rest;
    Hands hands;

    bool operator==(const PlayerTurnConfig&) const = default;
};
QV_RECORD(PlayerTurnConfig, longest, shortest_interval, stamina_cost, rest, hands)

struct ModesConfig {
    BattleRoyaleConfig battle_royale;
    DeathmatchConfig deathmatch;
    SingleConfig single;
    TutorialConfig tutorial;
    TrainingConfig training;
    PlayerTurnConfig player_turn;

    // What the command line calls a game mode, and what players read.
    std::string_view key(GameMode mode) const;
    std::string_view name(GameMode mode) const;
    // The key in bots.ron of the numbers that its bots use: the deathmatch's wherever kills win.
    std::string_view bots_key(GameMode mode) const;
    // Finds playable game modes only.
    std::optional<GameMode> find_by_key(std::string_view key) const;

    bool operator==(const ModesConfig&) const = default;
};
QV_RECORD(ModesConfig, battle_royale, deathmatch, single, tutorial, training, player_turn)

}  // namespace qv_sim::config
