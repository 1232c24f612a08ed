#pragma once

#include <cstdint>
#include <expected>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "qv_ai/bot/brain.hpp"
#include "qv_match/rules.hpp"
#include "qv_match/spec.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/perception.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_match {

namespace sim = qv_sim::sim;
using qv_ai::bot::Brain;
using qv_base::Tick;

struct Journal;

// Plays a whole match, as films and stages do.
struct Script {
    virtual ~Script() = default;
    // Called before every tick; it may change the match. True: it has set all commands, and nobody else is asked.
    virtual bool step(sim::Sim& sim, std::span<sim::Command> commands) = 0;
};

// A match with its seats: who plays which fighter, under which name. Bots think for themselves, the commands of all
// other seats come from outside.
struct Host {
    Host();
    Host(Host&&) noexcept;
    Host& operator=(Host&&) noexcept;
    ~Host();

    // `more` adds only what a spec can't say: chapter and step, and what films and stages set by hand.
    static std::expected<Host, HostError> make(MatchSpec spec, const RuleSet& rules, const sim::MatchSetup& more = {});

    // For a seat without a brain. The command counts for this one tick; it is dropped if it comes too late, and
    // replaces an earlier one for the same tick.
    void put_input(SeatNumber seat, Tick tick, const sim::Command& command);

    // Plays one tick and returns the results once there are any. A match that is over no longer changes.
    const sim::Results* step();
    bool is_over() const;  // or the replay has no more ticks

    // Lets a bot play for a player who has left, until the player takes the seat back.
    void hand_to_bot(SeatNumber seat, Pilot pilot);
    void take_back(SeatNumber seat);

    // Names every seat: as its player chose, or with a name drawn from `seed` if that is missing or empty.
    void name_seats(std::uint64_t seed, std::span<const std::pair<SeatNumber, std::string>> chosen);

    SeatNumber seat_of(sim::FighterId fighter) const { return fighter_seats[fighter]; }
    const std::string& name_of(sim::FighterId fighter) const { return seat_names[fighter_seats[fighter]]; }

    sim::Sim sim;
    std::vector<sim::Event> events;              // of the last step; before the first, of making the match
    std::vector<std::unique_ptr<Brain>> brains;  // by fighter; null: its commands come from outside
    std::shared_ptr<Script> script;
    std::shared_ptr<const Journal> journal;  // for a replay: gives the commands; the match stops at its end

    MatchSpec spec;
    RuleSet rules;
    std::vector<sim::FighterId> seat_fighters;
    std::vector<SeatNumber> fighter_seats;
    std::vector<std::string> seat_names;

    // The commands of the seats without a bot of their own, tick by tick in seat order, from which a Journal is made.
    bool records = false;
    std::vector<sim::Command> record;

  private:
    struct Input {
        SeatNumber seat = 0;
        Tick tick = 0;
        sim::Command command;
    };

    void seat_brain(sim::FighterId fighter, Pilot pilot, const qv_ai::profile::Levels& levels);
    void ask_brains();
    void take_inputs();
    void write_record();

    std::vector<Input> inputs_;
    // Bots think one after another and share a perception; only what lasts from tick to tick is kept per fighter.
    sim::Perception perception_;
    std::vector<sim::Sight> sights_;
    std::vector<sim::Command> commands_;
};

}  // namespace qv_match
