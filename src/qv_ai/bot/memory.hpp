#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "qv_ai/bot/here.hpp"

// What a bot knows of others, all of it seen, heard or felt.
namespace qv_ai::bot {

// A target out of sight for less than this is only behind a tree: the bot keeps aiming and doesn't run after it.
constexpr Tick blink = 36;
// What happened less than this ago counts as still going on: a noise, a hit, an attack on the mate.
constexpr Tick just_now = 120;

struct Sighting {
    Tick tick = 0;
    Vec3 position, velocity, up;
    bool crouched = false;
};

// A fighter or guardian that was seen.
struct Track {
    FighterId fighter = qv_sim::sim::no_fighter;  // whose it is; nobody's for a guardian
    std::array<Sighting, 16> sightings;           // the latest ones, in a ring
    std::uint8_t count = 0;
    std::uint8_t latest = 0;
    Tick first_seen = 0;  // since then never out of sight for long: tells one meeting from the next

    bool seen_now = false;
    bool written_off = false;  // the bot looked where it was last seen, and found nobody
    bool fallen = false;
    qv_sim::config::Race race{};
    qv_sim::config::Weapon in_hand{};
    bool shielded = false;
    Vec3 facing;
    Spot spot;  // under the latest sighting

    std::int32_t damage = 0;  // by this bot, as far as it still counts
    float expected_hits = 0;  // since the last real one
    bool mirrored = false;    // there are two of it

    const Sighting& last() const { return sightings[latest]; }
    void add(const Sighting& sighting);
};

// Something heard or felt. Only its direction is known.
struct Cue {
    Tick tick = 0;
    Vec3 direction;
    Vec3 from;  // where the bot's eyes were
    bool hit = false;
};

struct Loot {
    qv_sim::config::ItemKind kind{};
    Vec2 at;
};

// A body that the bot takes for a decoy.
struct DecoyMark {
    FighterId fighter = qv_sim::sim::no_fighter;
    Vec3 point;
    Tick until = 0;
};

struct Memory {
    Tick span = 0;              // how long it remembers
    std::vector<Track> tracks;  // by fighter; without sightings for those it never saw
    std::optional<Tick> sight_tick;

    Track guardian;                                         // the nearest one
    std::optional<qv_sim::sim::SeenGuardian> guardian_now;  // or a moment ago

    std::array<Cue, 8> cues;  // in a ring
    std::uint8_t cue_count = 0;
    std::uint8_t newest_cue = 0;

    qv_cube::Cube cube;  // as it was when the bot learnt all this

    std::vector<std::vector<Loot>> loot;  // by room, as it was when the bot was there
    std::array<DecoyMark, 2> decoys;
};

void take_in(Memory& memory, const Here& here);

// ---- Questions ----

// Seen now, or not long ago and not yet searched for in vain.
bool is_known(const Memory& memory, const Track& track, Tick now);
Track* track_of(Memory& memory, std::optional<FighterId> fighter);
const Track* track_of(const Memory& memory, std::optional<FighterId> fighter);

// Where the middle of its body will be in a moment.
Vec3 body_middle(const Here& here, const Track& track);
float health_of(const Here& here, const Track& track);  // HP, as far as the bot can tell

bool has_enemy_in(const Memory& memory, const Here& here, Room room);
// The nearest known enemy to a point, in metres; infinite without one.
float enemy_distance(const Memory& memory, const Here& here, Vec3 point);

// Calls `look(cue)` for each remembered cue, the newest first, until it returns true; returns that cue.
template <class Look>
const Cue* find_cue(const Memory& memory, Tick now, Look look) {
    for (std::size_t i = 0; i < memory.cue_count; ++i) {
        const Cue& cue = memory.cues[(memory.newest_cue + memory.cues.size() - i) % memory.cues.size()];
        if (now - cue.tick <= memory.span && look(cue)) return &cue;
    }
    return nullptr;
}
const Cue* hit_within(const Memory& memory, Tick now, Tick span);

// Whether an enemy lately fired without hitting this bot, and whether it has stopped firing.
bool fires_at_others(const Memory& memory, const Here& here, const Track& track);
bool has_stopped_firing(const Memory& memory, const Here& here, const Track& track);

// For `span` ticks the bot takes the body that it sees for a decoy.
void mark_decoy(Memory& memory, Track& track, Tick now, Tick span);

}  // namespace qv_ai::bot
