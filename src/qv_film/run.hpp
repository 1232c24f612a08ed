#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "qv_cube/cube.hpp"
#include "qv_film/film.hpp"
#include "qv_film/solids.hpp"
#include "qv_film/walk.hpp"
#include "qv_match/host.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter_parts.hpp"

namespace qv_film {

namespace sim = qv_sim::sim;

// Where a film's camera is at one moment.
struct Camera {
    Vec3 eye, look, up;
    std::optional<sim::FighterId> eyes;  // if set: through the eyes of this fighter instead
};

// Where the rooms and the fighters of a match are at one moment. On the screen a layer turns over seconds, in the match
// at once.
struct Scenery {
    std::function<Vec3(Room, Vec3)> point;  // of a room
    std::function<Vec3(sim::FighterId)> chest;
};

// Something that didn't happen as the text asks, or can't be seen as it should.
struct Note {
    Tick tick = 0;
    std::uint32_t line = 0;  // of the order; 0 for none
    std::string who;         // empty for the Cube and the camera
    std::string text;
};

// Plays a film: nobody in its match does anything but what the text says.
struct FilmRun : qv_match::Script {
    FilmRun(FilmPtr film, const sim::Sim& match, std::vector<sim::FighterId> fighters,
            std::vector<sim::GuardianId> guardians);

    bool step(sim::Sim& match, std::span<sim::Command> commands) override;
    // To be called once after the last tick: notes who hasn't arrived or still stands in something.
    void finish(const sim::Sim& match);

    Camera camera(const sim::Sim& match, float seconds) const;
    Camera camera(const sim::Sim& match, float seconds, const Scenery& scenery) const;
    std::size_t shot_at(float seconds) const;

    FilmPtr film;                                               // its things are only drawn
    std::vector<sim::FighterId> fighters;                       // by actor
    std::vector<sim::GuardianId> guardians;                     // by guardian of the film
    sim::FighterSet shown, bare;                                // for the views: who is seen, whose hands are empty
    std::vector<Note> notes;                                    // in the order of their ticks
    std::vector<std::pair<const CubeTurn*, sim::Twist>> turns;  // that were carried out
    Solids solids;

  private:
    // What was ordered in the last tick, and the state of the fighter before it.
    struct Tried {
        const Entry* entry = nullptr;
        sim::ShieldPhase shield{};
        bool aura = false;
        Tick held_until = 0;
        sim::Guns guns;
    };

    // What an actor goes on doing until it is told otherwise.
    struct State {
        std::optional<Walk> walk;
        std::uint32_t walk_line = 0;
        std::optional<Target> turn;

        std::optional<Target> aim;
        Tick shoot_until = 0;
        std::uint32_t shoot_line = 0, shots_before = 0;
        bool aimed = false;

        bool pins = false, live = false;  // `live`: the grenade in the hand was armed a tick ago
        std::optional<Target> throw_at;
        Tick throw_since = 0;
        Vec3 throw_look;

        bool crouches = false;
        sim::Command pressed;  // for one tick only
        std::vector<Tried> tried;
    };

    void note(const sim::Sim& match, std::uint32_t line, std::string who, std::string text);
    void watch_solids(const sim::Sim& match);
    void note_stay(const sim::Sim& match, const SolidWatch::Stay& stay, std::string_view name);
    void turn_cube(sim::Sim& match, const Entry& entry, const CubeTurn& turn);
    void order(sim::Sim& match, const Entry& entry, const ActorOrder& order);
    void order(sim::Sim& match, const Entry& entry, const GuardianOrder& order);
    void twist(sim::Sim& match, const Entry& entry, const ActorOrder& order);

    sim::Command command_of(const sim::Sim& match, ActorIndex actor);
    void check_tried(const sim::Sim& match, ActorIndex actor);
    std::string missed(const sim::Sim& match, const Tried& tried, const sim::Fighter& fighter) const;
    void give_up(const sim::Sim& match, ActorIndex actor);
    std::optional<Vec3> walk(const sim::Sim& match, ActorIndex actor);
    Vec3 wanted_look(const sim::Sim& match, ActorIndex actor);
    void use_grenade(const sim::Sim& match, ActorIndex actor, bool faces, sim::Command& command);

    Vec3 point_of(const sim::Sim& match, const Target& target, Room otherwise) const;
    Camera camera_of(const sim::Sim& match, std::size_t shot, float seconds, const Scenery& scenery) const;
    const qv_cube::Cube& cube_at(Tick tick) const;

    std::size_t next_ = 0, next_turn_ = 0;  // of the entries
    std::vector<State> states_;
    std::vector<std::pair<Tick, qv_cube::Cube>> cubes_;  // each from a tick on
    SolidWatch watch_;
};

// The point of a room in the world when the Cube is turned like `cube`.
Vec3 point_in_room(const qv_sim::arena::Arena& arena, const qv_cube::Cube& cube, Room room, Vec3 at);

bool holds_grenade(const sim::Fighter& fighter);
std::uint32_t ultimate_percent(const sim::Sim& match, const sim::Fighter& fighter);  // how far it is charged

// In percent of the maximum.
void set_gauges(sim::Sim& match, sim::FighterId fighter, const Gauges& gauges);

}  // namespace qv_film
