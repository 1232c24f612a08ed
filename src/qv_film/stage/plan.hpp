#pragma once

#include <cstdint>
#include <expected>
#include <fmt/format.h>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "qv_film/stage/scenes.hpp"
#include "qv_film/stage/scout.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/command.hpp"

namespace qv_film::stage {

using sim::FighterId;

// Somebody who has a part in the scene. It looks at its target all the time.
struct StageActor {
    FighterId fighter = 0;
    Vec3 target;
    std::optional<Weapon> fires;         // at the target, as long as it lives
    float strafe = 0;                    // 1: runs to the right
    bool walks = false;                  // forward
    std::optional<Spot> spot;            // the target is this point of a room, wherever the room turns
    std::optional<FighterId> mirage_of;  // looks at the first mirage that this fighter sees
};

// From this tick on an actor fires and crouches as given here; it may also be put somewhere else.
struct StageOrder {
    std::string_view label;
    Tick tick = 0;
    FighterId fighter = 0;
    bool crouch = false;
    std::optional<Weapon> fires;
    std::optional<Place> at;
};
std::string text_of(std::span<const StageOrder> orders);  // "dives from tick 0, stands up from tick 240"

struct StageRun;
// What a scene does in every tick besides: `Loop` before its actors get their commands, `Keys` to these commands.
using Loop = std::function<void(StageRun& run, sim::Sim& match, Tick tick)>;
using Keys =
    std::function<void(const StageRun& run, const sim::Sim& match, Tick tick, std::span<sim::Command> commands)>;

struct StagePlan {
    Scene scene{};
    FighterId player = 0;
    Tick staged_at = 0;
    std::vector<StageActor> actors;
    std::vector<StageOrder> orders;
    std::vector<std::string> notes;  // for the log: who does what, and when to look
    bool aims = false;               // the player has its target under the crosshair, not only in view
    Loop loop;
    Keys keys;
};

// Gives a fighter this weapon alone, with all the rounds that it can carry.
void arm(sim::Sim& match, FighterId fighter, Weapon weapon);

// The set of a scene in the making. A search comes first and changes nothing; then everybody is put in place.
struct StageSet {
    StageSet(sim::Sim& played, Scene wanted, FighterId eyes);

    // ---- Who ----
    using Wish = std::function<bool(const sim::Fighter&)>;
    // The first fighter without a part who fits the first wish, else the second …, else anybody; the player when no
    // other is left.
    FighterId pick(std::initializer_list<Wish> wishes = {});
    bool is_idle(FighterId fighter) const { return !taken_.has(fighter); }
    static Wish of(Race race);
    static Wish not_of(Race race);

    // ---- Where and how ----
    StageActor& put(FighterId fighter, Place place, Vec3 target, std::optional<Weapon> fires = {});
    void stand(FighterId fighter, Place place, Vec3 target);  // without making it an actor
    void arm(FighterId fighter, Weapon weapon) { stage::arm(match, fighter, weapon); }
    void arm_all(FighterId fighter, Weapon in_hand);
    void clear_floor();
    void keep_in_rooms();  // from now on the targets set so far turn with their rooms

    // ---- When ----
    std::optional<Tick> dark_at(Room room) const;
    void sort_by_darkness(std::vector<Room>& rooms) const;  // those that never go dark come last
    std::string darkness_text(Room room) const;
    // The next turn that is announced already and begins more than `after` ticks from now.
    const sim::Twist* next_twist(Tick after) const;
    int layer_of(Room room, qv_cube::Axis axis) const;

    template <class... Args>
    void say(fmt::format_string<Args...> text, Args&&... args) {
        plan.notes.push_back(fmt::format(text, std::forward<Args>(args)...));
    }

    sim::Sim& match;
    FighterId player;
    Scout scout;
    StagePlan plan;
    std::vector<Vec3> sights;    // points to show in the player's picture if it only watches
    bool idle_in_light = false;  // the others wait in the room that stays lit longest

  private:
    sim::FighterSet taken_;
};

// Either the plan, with everybody in place, or why the match has no place for the scene.
std::expected<StagePlan, std::string> set_up(sim::Sim& match, Scene scene, FighterId player);

}  // namespace qv_film::stage
