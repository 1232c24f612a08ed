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

// All that lasts as long as a match on the screen. A new match brings a new one, so nobody has to clean up.
struct Battle {
    std::variant<qv_match::Host, NetMatch> match;
    std::shared_ptr<qv_film::FilmRun> film;  // while one plays
    qv_film::Scenario scenario;              // of a match on this machine
    qv_match::SeatNumber seat = 0;
    FighterId player = no_fighter;
    std::vector<qv_match::Look> looks;  // by fighter
    bool backdrop = false;              // the Cube behind the menu
    bool stands = false;                // no tick goes by: for a picture, or until all of it is there

    Intent intent;
    Watching watching;
    bool first_person = false;  // the player's choice
    float created = 1;          // how far the world is created; ticks wait for it
    bool rehearsed = false;     // all that will be seen has been shown to the card
    bool asked = false;         // the player, for an ability

    TapeFrame before, now, shown;
    Fades fades;
    std::span<const float> opacity;     // of this frame
    std::vector<Happened> events, log;  // of this frame's ticks; of the last 300 ticks
    std::vector<Happened> death;        // of the tick in which the player's fighter died last
    int headshots = 0;                  // kills of the player's fighter
    float over_for = 0;                 // seconds since the match has ended
    std::unique_ptr<Sim> after;         // what goes on behind its results, for the eye alone
    std::optional<Tick> denied;         // when its ability was last asked for without the stamina …
    std::optional<Tick> too_early;      // … and its ultimate before it was charged
    struct {
        std::uint16_t step = 0;
        Tick since = 0;
    } lesson;  // of the course
    MapUp map_up;
    Follow camera;
    Eye eye;
    engine::ecs::Entity root;

    const Sim* sim() const;  // none while a network match has no state yet
    qv_match::Host* host() { return std::get_if<qv_match::Host>(&match); }
    FighterId viewed() const { return watching.fighter.value_or(player); }
    // Whether the player himself says where his fighter looks.
    bool is_played() const;
};

// A match on this machine, played on to the tick that its scenario asks for.
std::expected<std::unique_ptr<Battle>, std::string> begin_battle(const qv_film::Scenario& scenario,
                                                                 const qv_match::RuleSet& rules);

// One that the session has just built. The session goes on playing it.
std::unique_ptr<Battle> begin_battle(NetMatch match);

// What every tick brings with it, wherever the match is played.
void follow_tick(Battle& battle, const qv_match::Host& host);

// One tick of a match on this machine; of any match, once it is over, what is still seen of it.
void tick(Battle& battle);

// What the player's fighter is told: aimed, and turned as the next tick takes it.
Command command_now(const Battle& battle);

// The moment between the last two ticks. The player's view goes along with his fighter.
void show(Battle& battle, float share);

}  // namespace qv_game
