#pragma once

#include <cstdint>
#include <expected>
#include <memory>
#include <optional>
#include <string>
#include <variant>

#include "qv_film/hold.hpp"
#include "qv_film/stage/scenes.hpp"
#include "qv_match/host.hpp"

namespace qv_film {

using qv_ai::bot::Pilot;
using qv_base::Tick;
using qv_sim::config::GameMode;
using qv_sim::config::Race;

struct Film;
struct FilmRun;
namespace stage {
struct StageRun;
}
using FilmPtr = std::shared_ptr<const Film>;
using JournalPtr = std::shared_ptr<const qv_match::Journal>;

// All that is needed to start a match on this machine, be it from the menu, the command line or a test.
struct Scenario {
    std::uint64_t seed = 1;
    GameMode mode{};
    std::uint8_t size = 2;
    std::uint8_t team_size = 1;
    std::optional<Race> race;          // the player's; none: drawn
    std::optional<std::uint8_t> seat;  // which fighter of that race, from 1 on; none: drawn
    Pilot bots = Pilot::Normal;
    std::optional<Pilot> autopilot;  // plays for the player
    HeldKeys hold;
    std::uint16_t chapter = 0, step = 0;  // where a tutorial begins
    std::variant<std::monostate, FilmPtr, stage::Scene, JournalPtr> script;
    Tick play_to = 0;  // to begin at; the caller plays up to it, as it needs the events
};

struct Started {
    qv_match::Host host;
    qv_match::SeatNumber player = 0;
    std::shared_ptr<FilmRun> film;           // of a film only
    std::shared_ptr<stage::StageRun> stage;  // of a stage only
};

// The error is a text for people.
std::expected<Started, std::string> start(const Scenario& scenario, const qv_match::RuleSet& rules);

// For a stage whose seed nobody chose: the scenario with the first seed whose match has a place for it.
Scenario with_fitting_seed(Scenario scenario, const qv_match::RuleSet& rules);

}  // namespace qv_film
