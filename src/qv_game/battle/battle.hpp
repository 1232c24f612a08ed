#pragma once

#include <memory>
#include <variant>
#include <vector>

#include "qv_film/scenario.hpp"
#include "qv_game/battle/aim.hpp"
#include "qv_game/battle/fades.hpp"
#include "qv_game/battle/watching.hpp"
#include "qv_game/camera/follow.hpp"
#include "qv_game/hud/facing.hpp"
#include "qv_game/input/intent.hpp"
#include "qv_game/net/net_match.hpp"
#include "qv_match/host.hpp"
#include "qv_match/looks.hpp"
#include "qv_show/happened.hpp"
#include "qv_show/scene.hpp"

namespace qv_game {

// Everything that lasts as long as a match on the screen. Each match gets a new one, so nothing has to be cleaned up.
struct Battle {
    std::variant<qv_match::Host, NetMatch> match;
    std::shared_ptr<qv_film::FilmRun> film;  // while one plays
    qv_film::Scenario scenario;              // of a match on this machine
    qv_match::SeatNumber seat = 0;
    FighterId player = no_fighter;
    std::vector<qv_match::Look> looks;  // by fighter
    bool backdrop = false;              // the Cube behind the menu
    bool paused = false;                // for a picture, or until everything is loaded

    Intent intent;
    Watching watching;
    bool first_person = false;  // the player's choice
    float created = 1;          // how far the world is created; ticks wait for it
    bool rehearsed = false;     // the graphics card has begun to prepare everything that will be seen
    bool asked = false;         // whether the player has been asked to choose an ability

    TapeFrame before, now, shown;
    Fades fades;
    std::span<const float> opacity;        // of this frame
    std::vector<TimedEvent> events, log;   // of this frame's ticks; of the last 300 ticks
    std::vector<TimedEvent> death;         // of the tick in which the player's fighter last died
    int headshots = 0;                     // kills of the player's fighter
    float seconds_since_end = 0;           // of the match
    std::unique_ptr<Sim> after;            // what still moves behind its results, only to be looked at
    std::optional<Tick> denied;            // when the player last used the ability without enough stamina …
    std::optional<Tick> ultimate_pressed;  // … and when he last pressed the ultimate
    struct {
        std::uint16_t step = 0;
        Tick since = 0;
    } lesson;  // of the course
    MapUp map_up;
    FollowCamera camera;
    Eye eye;
    engine::ecs::Entity root;

    const Sim* sim() const;  // none while a network match has no state yet
    qv_match::Host* host() { return std::get_if<qv_match::Host>(&match); }
    FighterId viewed() const { return watching.fighter.value_or(player); }
    // Whether the player controls his fighter, rather than a bot, a script or a replay.
    bool is_played() const;
};

// Begins a match on this machine and plays it up to the tick that its scenario asks for.
std::expected<std::unique_ptr<Battle>, std::string> begin_battle(const qv_film::Scenario& scenario,
                                                                 const qv_match::RuleSet& rules);

// Shows a match that the session has just built, and that the session goes on playing.
std::unique_ptr<Battle> begin_battle(NetMatch match);

// Call it after every tick, wherever the match is played.
void record_tick(Battle& battle, const qv_match::Host& host);

// Plays one tick of a match on this machine. Once any match is over, only what still moves behind its results.
void tick(Battle& battle);

// The command for the player's fighter: aimed, and turned to fit the Cube of the next tick.
Command command_now(const Battle& battle);

// Interpolates between the last two ticks. The player's view turns along with his fighter.
void show(Battle& battle, float share);

}  // namespace qv_game
