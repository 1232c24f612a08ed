#pragma once

#include <array>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "qv_game/sound/ears.hpp"
#include "qv_game/sound/surface.hpp"
#include "qv_show/tape.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/phase.hpp"

namespace qv_film {
struct Film;
}
namespace qv_sim::sim {
struct BulletEnd;
struct Damaged;
struct Healed;
struct MatchEnded;
}  // namespace qv_sim::sim

namespace qv_game::sound {

// A tick of a match, with what a listener needs to know of it.
struct Moment {
    const Sim& sim;
    const qv_show::TapeFrame& frame;
    std::span<const Event> events;
    FighterId player = no_fighter, viewed = no_fighter;
    Ears ears;
    bool muted = false;  // fast-forwarded, or the backdrop of the menu
    const qv_film::Film* film = nullptr;
};

// Something that sounds, before it is clear whether anybody hears it.
struct Request {
    std::string_view sound;
    std::optional<Vec3> place = {};  // in the match
    std::optional<FighterId> fighter = {};
    float gain = 1;
};

// A sound that goes on for as long as it is asked for.
struct WantedLoop {
    std::string_view sound;
    float level = 1;
    Tick ramp = 1;  // from silence to full level
};

// Finds out what there is to hear, from events and from what has changed since the last tick.
class Triggers {
  public:
    struct Heard {
        std::vector<Request> requests;
        std::vector<WantedLoop> loops;
    };

    Heard listen(const Moment& moment);

    std::uint32_t hidden = 0;  // sounds left out because their fighter's place is unknown

  private:
    // How a fighter was a tick ago.
    struct Known {
        float stride = 0;  // share of a step that is done
        Tick in_air = 0;
        std::optional<Vec3> feet;  // last known
        std::optional<Vec3> shot_from;
        qv_sim::config::Weapon weapon{};
        bool concealed = false, in_water = false, dazed = false, in_eclipse = false;
        bool pulled_empty = false;
        std::optional<Tick> harmed_at, cried_at, healed_at, forged_at;
    };
    struct KnownGuardian {
        GuardianId number = 0;
        Vec3 place;
        Room room{};
        bool charges = false;
    };
    struct Later {
        Tick at = 0;
        Request request;
    };

    void add(std::string_view sound, Vec3 place, float gain = 1);
    void add(std::string_view sound, FighterId fighter, float gain = 1);
    void add(std::string_view sound, float gain = 1);  // everywhere
    void loop(std::string_view sound, float level, Tick ramp);

    void hear(const Moment& moment, const Event& event);
    void hear_end(const Moment& moment, const BulletEnd& end);
    void hear_harm(const Moment& moment, const Damaged& harm);
    void hear_heal(const Moment& moment, const Healed& heal);
    void hear_guardians(const Moment& moment);
    const KnownGuardian* known_guardian(GuardianId number) const;
    void add_guardian(std::string_view sound, GuardianId number);
    void hear_end(const Moment& moment, const MatchEnded& end);

    void watch(const Moment& moment, const Fighter& fighter);
    void watch_feet(const Moment& moment, const Fighter& fighter, Known& known);
    void watch_hands(const Moment& moment, const Fighter& fighter, Known& known);
    void watch_grenades(const Moment& moment);
    void watch_time(const Moment& moment);
    void find_loops(const Moment& moment);

    Heard heard_;
    std::vector<Known> known_;
    std::vector<KnownGuardian> guardians_;  // a tick ago
    std::optional<Tick> entered_at_;
    std::vector<Later> later_;
    std::optional<MatchPhase> phase_;
};

}  // namespace qv_game::sound
