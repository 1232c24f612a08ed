#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/movement/motion.hpp"
#include "qv_sim/sim/fighter_parts.hpp"

// Health is counted in hundredths of an HP, stamina in sixtieths of a point, times in ticks.
namespace qv_sim::sim {

// The slots of Fighter::per_second.
enum class SecondShare : std::uint8_t { darkness, sudden_death, race, regeneration };

// A fighter's fields are grouped by lifetime, so that a whole group can be reset at once: `fighter.end<Deeds>()`.

// Lasts for the whole match.
struct Person {
    FighterId number = no_fighter;  // its place in Sim::fighters
    config::Race race{};
    Team team = 0;
    Conduct conduct = Conduct::plays;
    std::int32_t full_health = 0;
    std::optional<std::uint32_t> mark;  // passed to the game mode when this fighter dies
    std::uint16_t kills = 0;
    std::uint16_t deaths = 0;
    std::int32_t damage_dealt = 0;
    std::optional<config::Ability> ability;
    Ultimate ultimate;
    Tick twist_ready_at = 0;        // dying does not shorten the wait
    std::uint32_t shots = 0;        // fired so far
    std::uint8_t lag = 0;           // set by the host: how many ticks late its player sees the match
    bool played_by_person = false;  // set by the host
};

// Lasts until it respawns: the dead still lie somewhere and have dropped what they held.
struct Presence {
    bool in_play = false;
    std::optional<Tick> died_at;
    std::optional<Tick> hurt_at;
    std::int32_t health = 0;
    movement::Motion motion;

    // update_ground (game/motion.hpp) keeps these up to date.
    Room room = 0;
    std::optional<config::ZoneKind> zone;  // of the floor it stands on
    std::uint8_t zone_piece = no_piece;    // its place in the layout of the room

    std::uint32_t stamina = 0;
    config::Weapon in_hand = config::Weapon::Sword;
    Guns guns;
    std::uint8_t grenades = 0;

    Tick cover_spent = 0;
    Tick skin_ready_at = 0;
    Tick phase_ready_at = 0;
    Tick forge_ticks = 0;
    bool unseen = false;  // a replica does not know where it is
};

// Lasts until it dies.
struct Life {
    std::optional<Blow> last_blow;  // set when health reaches zero, taken by the death in the same tick
    std::optional<Fall> fall;       // set while it lies fallen
    bool crouched = false;
    bool winded = false;                               // it ran out of stamina and walks until it is rested
    std::array<Tick, config::weapon_count> cooling{};  // until the next shot or swing, by weapon
    Tick switch_left = 0;
    std::uint32_t bloom = 0;  // hundredths of a tick until the aim is steady again
    std::uint8_t throw_pause = 0;
    std::array<std::uint32_t, 4> per_second{};  // remainders of per-second amounts, by SecondShare
    std::optional<Tick> hot_until;
    bool exposed = false;  // can't hide again until it leaves this patch
    bool forging = false;
    Daze daze;
};

// Lasts until it falls or dies: what it is doing.
struct Deeds {
    Tick reload_left = 0;
    std::uint8_t strike_left = 0;
    std::uint8_t wave_left = 0;
    GrenadeHand hand;
    Shield shield;
    Held held;
    bool concealed = false;
};

struct Fighter : Person, Presence, Life, Deeds {
    template <class... Parts>
    constexpr void end() {
        ((static_cast<Parts&>(*this) = {}), ...);
    }

    // In play with health left; the fallen are alive.
    constexpr bool is_alive() const { return in_play && health > 0; }
    constexpr bool is_standing() const { return is_alive() && !fall; }

    constexpr std::optional<Rounds>* gun(config::Weapon weapon) {
        return weapon == config::Weapon::Sword ? nullptr : &guns[static_cast<std::size_t>(weapon) - 1];
    }
    constexpr const std::optional<Rounds>* gun(config::Weapon weapon) const {
        return weapon == config::Weapon::Sword ? nullptr : &guns[static_cast<std::size_t>(weapon) - 1];
    }
};

}  // namespace qv_sim::sim
