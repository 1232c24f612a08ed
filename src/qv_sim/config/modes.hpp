#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "qv_sim/config/units.hpp"

// modes.ron: the game types and the turn of a layer by a fighter. The document explains every number.
namespace qv_sim::config {

struct CourseConfig;

// A fighter brought to zero health while its partner stands.
struct FallenConfig {
    Ticks term;
    std::uint32_t reserve = 0;
    float raise_radius = 0;
    Ticks raise_time;
    std::uint32_t raised_health = 0;
    std::array<std::uint32_t, 2> raised_stamina = {};  // part and whole
    float crawl = 0;
    float crawl_lava = 0;

    bool operator==(const FallenConfig&) const = default;
};

struct BattleRoyaleConfig {
    std::string key;
    std::string name;
    FallenConfig fallen;

    bool operator==(const BattleRoyaleConfig&) const = default;
};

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

struct SingleConfig {
    std::string key;
    std::string name;

    bool operator==(const SingleConfig&) const = default;
};

struct TutorialConfig {
    std::string key;
    std::string name;
    Ticks shot_every;
    std::uint32_t shot_damage = 0;               // percent
    std::shared_ptr<const CourseConfig> course;  // tutorial.ron; copies of a configuration share it

    bool operator==(const TutorialConfig& other) const;
};

struct TrainingConfig {
    std::string key;
    std::string name;

    bool operator==(const TrainingConfig&) const = default;
};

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

struct PlayerTurnConfig {
    Ticks longest;
    Ticks shortest_interval;
    std::uint32_t stamina_cost = 0;
    Ticks rest;
    Hands hands;

    bool operator==(const PlayerTurnConfig&) const = default;
};

struct ModesConfig {
    BattleRoyaleConfig battle_royale;
    DeathmatchConfig deathmatch;
    SingleConfig single;
    TutorialConfig tutorial;
    TrainingConfig training;
    PlayerTurnConfig player_turn;

    bool operator==(const ModesConfig&) const = default;
};

}  // namespace qv_sim::config
