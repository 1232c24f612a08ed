#pragma once

#include <cstdint>
#include <expected>
#include <memory>
#include <span>
#include <vector>

#include "qv_base/numbers.hpp"
#include "qv_cube/cube.hpp"
#include "qv_sim/sim/box.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::sim {

struct BeamTrace;
struct DropOrder;
struct HeardShot;
struct Hit;
struct Item;
struct ItemTimer;
struct Line;
struct MatchSetup;
struct Numbers;
struct Refill;
struct RelocationOrder;
struct RespawnOrder;
struct Rewind;
struct ShotOrder;
struct StagedResults;
struct Timer;

// The game mode does not play on a Cube of this size.
struct RefusedSize {
    std::uint8_t size = 0;
};

// A match. It is a plain value: a copy is a second match that goes on by itself. The same setup and commands give the
// same match everywhere.
//
// The rules are functions over it in game/ and mode/. This header defines none of the records that it holds: include
// those that a rule touches.
struct Sim {
    // --- Never change; copies share them ---
    std::shared_ptr<const config::Config> config;
    std::shared_ptr<const Numbers> numbers;  // computed from the configuration once
    std::shared_ptr<const arena::Arena> arena;
    std::uint64_t seed = 0;
    std::uint8_t team_size = 1;
    bool undecided = false;  // a film: nobody wins

    // --- The Cube and the course of the match ---
    Tick tick = 0;
    qv_cube::Cube cube;
    RoomSet lit;
    std::uint8_t darkened = 0;  // blackouts so far
    Box<Calendar> calendar;
    Box<mode::Mode> mode;
    std::vector<Timer> timers;   // of the game mode
    std::vector<Timer> returns;  // of dead fighters, by number
    std::vector<RespawnOrder> respawns;
    std::vector<RelocationOrder> relocations;
    std::vector<Line> lines;  // that fighters read, in the order in which they were said

    // --- Who and what is in it ---
    std::vector<Fighter> fighters;  // by number
    Box<Laid> laid;
    Box<Guardians> guardians;
    Box<Biomes> biomes;

    std::vector<Bullet> bullets;
    std::vector<ShotOrder> shot_orders;
    std::vector<Grenade> flying;
    std::vector<Grenade> lying;
    Tick grenades_due = qv_base::never;  // the next blast, those in hands included

    std::vector<Item> items;  // on the floor, by number
    std::vector<ItemTimer> item_timers;
    std::vector<Refill> refills;
    std::vector<DropOrder> drop_orders;

    std::uint32_t next_shot = 0;
    std::uint32_t next_grenade = 0;
    ItemId next_item = 0;

    // --- The end ---
    Box<StagedResults> staged;  // decided, but play goes on for a moment
    Box<Results> results;       // over: the match stands still

    // --- Of one tick ---
    std::vector<Damage> damage;  // the queue; nothing else lowers a fighter's health
    std::vector<Hit> hits;
    std::vector<HeardShot> heard;
    std::vector<BeamTrace> beams;
    std::vector<Command> commands;  // as adjusted by take_commands
    FighterSet changed_rooms;
    FighterSet moved_between_ticks;  // by a film or a restore; the next tick counts them as changed

    // --- For others; no rule reads them back ---
    std::vector<Event> events;  // appended in order; the host moves them out
    Box<Rewind> rewind;

    Sim();
    Sim(const Sim&);
    Sim(Sim&&) noexcept;
    Sim& operator=(const Sim&);
    Sim& operator=(Sim&&) noexcept;
    ~Sim();

    static std::expected<Sim, RefusedSize> with_teams(const MatchSetup& setup);

    // Runs one tick, with one command per fighter, in order. Returns the results once the match is over; from then on
    // nothing changes.
    const Results* step(std::span<const Command> commands);

    // Runs one tick of a client's copy: the Cube, and of the fighters only the client's own. What the others do comes
    // from the authority between two steps.
    void step_replica(FighterId own, const Command& command);
};

}  // namespace qv_sim::sim
