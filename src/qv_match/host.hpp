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

// Plays a whole match: a film, a stage.
struct Script {
    virtual ~Script() = default;
    // Called before every tick; it may change the match. True: these are the commands, nobody else is asked.
    virtual bool step(sim::Sim& sim, std::span<sim::Command> commands) = 0;
};

// A match with its seats: who plays which fighter, under which name. Bots think for themselves, the commands of all
// other seats come from outside.
struct Host {
    Host();
    Host(Host&&) noexcept;
    Host& operator=(Host&&) noexcept;
    ~Host();

    // Of `more` only what a spec can't say: chapter and step, and what films and stages set by hand.
    static std::expected<Host, HostError> make(MatchSpec spec, const RuleSet& rules, const sim::MatchSetup& more = {});

    // For a seat without a brain. It is used in this one tick and never later; what comes too late is left out, and of
    // two for one tick the later one counts.
    void put_input(SeatNumber seat, Tick tick, const sim::Command& command);

    // One tick. The results stand once the match is over, and it with them.
    const sim::Results* step();
    bool is_over() const;  // or the replay has no more ticks

    // A bot plays on for a player who is gone; he takes the seat back from it.
    void hand_to_bot(SeatNumber seat, Pilot pilot);
    void take_back(SeatNumber seat);

    // The names of bots, and what players chose to be called; an empty name leaves the seat its bot's name.
    void name_seats(std::uint64_t seed, std::span<const std::pair<SeatNumber, std::string>> chosen);

    SeatNumber seat_of(sim::FighterId fighter) const { return fighter_seats[fighter]; }
    const std::string& name_of(sim::FighterId fighter) const { return seat_names[fighter_seats[fighter]]; }

    sim::Sim sim;
    std::vector<sim::Event> events;              // of the last step, at first those of the match's making
    std::vector<std::unique_ptr<Brain>> brains;  // by fighter; none: its seat is played from outside
    std::shared_ptr<Script> script;
    std::shared_ptr<const Journal> journal;  // a replay: it plays the seats, then the match stands still

    MatchSpec spec;
    RuleSet rules;
    std::vector<sim::FighterId> seat_fighters;
    std::vector<SeatNumber> fighter_seats;
    std::vector<std::string> seat_names;

    // What the seats without a bot of their own did, tick after tick, in their order: a Journal is made of it.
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
    // Bots see one after another: only what lasts from tick to tick is kept for each, by fighter, as are the commands.
    sim::Perception perception_;
    std::vector<sim::Sight> sights_;
    std::vector<sim::Command> commands_;
};

}  // namespace qv_match
