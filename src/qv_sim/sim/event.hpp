#pragma once

#include <cstdint>
#include <optional>
#include <type_traits>
#include <variant>

#include "qv_cube/move.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/ids.hpp"
#include "qv_sim/sim/line.hpp"
#include "qv_sim/sim/phase.hpp"
#include "qv_sim/sim/struck.hpp"

// What happened in a tick, for code that draws, plays, records or sends it. Rules append events and never read them,
// except in the tutorial. An event owns no memory, so appending one allocates nothing but space in the list.
//
// Fields are in the order in which the network sends them. Amounts of health are hundredths of an HP.
namespace qv_sim::sim {

using config::ItemKind;
using config::Weapon;

// clang-format off

// --- The Cube and the course of the match ---
struct PhaseChanged { MatchPhase phase{}; };
struct TwistAnnounced { Move move; Tick end = 0; };
struct PlayerTwist { FighterId fighter = 0; Move move; Tick end = 0; };
struct TwistWarning { Move move; };
struct TwistTurning { Move move; };
struct TwistDone { Move move; };
struct BlackoutAnnounced { std::uint8_t step = 0; RoomSet rooms; };
struct BlackoutFlicker { std::uint8_t step = 0; };
struct RoomsDark { std::uint8_t step = 0; RoomSet rooms; };
struct SuddenDeath {};

// --- Harm and firearms ---
struct Damaged { FighterId fighter = 0; std::int32_t amount = 0; Cause cause; bool head = false; };
struct WeaponTaken { FighterId fighter = 0; Weapon weapon{}; };
struct ReloadStarted { FighterId fighter = 0; Weapon weapon{}; };
struct Reloaded { FighterId fighter = 0; Weapon weapon{}; };
struct Shot { FighterId fighter = 0; Weapon weapon{}; Vec3 eye; };
struct BulletEnd { FighterId fighter = 0; Vec3 point; Struck struck; };
struct Beam {
    FighterId fighter = 0;
    Vec3 from;
    std::uint32_t bounced = 0;
    Vec3 corner;
    Vec3 to;
    Struck end;
    FighterSet struck;
};
struct Ricochet { FighterId fighter = 0; Vec3 point; };
struct SkinSpent { FighterId fighter = 0; FighterId shooter = 0; };

// --- What the ground and the biomes do ---
struct WallPassed { FighterId fighter = 0; Vec3 from, to; };
struct HeatChanged { FighterId fighter = 0; bool hot = false; };
enum class TrackState : std::uint8_t { warning, live, off };
struct TrackChanged { Room room = 0; std::uint8_t quarter = 0; TrackState state{}; };
struct RadiationChanged { FighterId fighter = 0; std::uint8_t level = 0; };
struct ShotCharged { FighterId fighter = 0; };
struct ChargedShot { FighterId fighter = 0; std::uint32_t shot = 0; };
struct Irradiated { FighterId fighter = 0; FighterId shooter = 0; };
struct VinesGrabbed { FighterId fighter = 0; };
struct Jumped { FighterId fighter = 0; Vec3 from, to; bool wormhole = false; bool image = false; };
struct Rammed { FighterId fighter = 0; FighterId rammer = 0; };

// --- Blows and gestures ---
struct Swing { FighterId fighter = 0; };
struct Waved { FighterId fighter = 0; };
struct StrikeStarted { FighterId fighter = 0; Weapon weapon{}; };
struct StrikeLanded { FighterId fighter = 0; Weapon weapon{}; };

// --- Health, items, life and death ---
enum class HealSource : std::uint8_t { home, medkit, rest, shield, aura, drain };
struct Healed { FighterId fighter = 0; std::int32_t amount = 0; HealSource source{}; };  // many in every tick
struct PickedUp {
    FighterId fighter = 0;
    ItemId item = 0;
    ItemKind kind{};
    std::uint32_t amount = 0;
    bool new_weapon = false;
    bool gone = false;  // nothing of it is left on the floor
};
struct ItemDropped { FighterId fighter = 0; ItemId item = 0; ItemKind kind{}; std::uint32_t amount = 0; };
struct Died { FighterId fighter = 0; Cause cause; bool head = false; };
struct Respawned { FighterId fighter = 0; Room room = 0; };
struct Placed { FighterId fighter = 0; Room room = 0; Vec3 at, look; };
struct ItemReturned { Room room = 0; ItemId item = 0; ItemKind kind{}; std::uint32_t amount = 0; };
struct ItemVanished { ItemId item = 0; };
struct ItemLaid { Room room = 0; ItemId item = 0; ItemKind kind{}; std::uint32_t amount = 0; };

// --- Abilities and ultimates ---
struct ShieldOpening { FighterId fighter = 0; };
struct ShieldClosing { FighterId fighter = 0; };
struct AuraOn { FighterId fighter = 0; };
struct AuraOff { FighterId fighter = 0; };
struct AmmoGiven { FighterId fighter = 0; Weapon weapon{}; std::uint32_t rounds = 0; };
struct EraserPressed { FighterId fighter = 0; Vec3 point; };
enum class ErasedThing : std::uint8_t { item, grenade, ability, ultimate, trace };
struct AbilityEffect { FighterId fighter = 0; ErasedThing thing{}; std::uint32_t number = 0; Vec3 point; };
struct BarFull { FighterId fighter = 0; };
struct UltimateStarted { FighterId fighter = 0; };
struct QueuedShot { FighterId fighter = 0; std::uint32_t shot = 0; Vec3 from, velocity; };  // from a ShotOrder
struct UltimateEnded { FighterId fighter = 0; };
struct HelperShot { FighterId owner = 0; std::optional<FighterId> target; Vec3 from, to; Struck struck; };
struct HelperHit { HelperId helper = 0; FighterId owner = 0; Cause cause; std::int32_t amount = 0; Vec3 point; };
enum class HelperEnd : std::uint8_t { time, owner_dead, destroyed };
struct HelperGone { HelperId helper = 0; FighterId owner = 0; Vec3 point; HelperEnd why{}; };
struct ShieldStopped { FighterId fighter = 0; FighterId attacker = 0; Vec3 point; };

// --- Grenades ---
struct PinPulled { FighterId fighter = 0; };
struct GrenadeThrown { FighterId fighter = 0; std::uint32_t number = 0; Vec3 point, velocity; };  // dropped: velocity 0
struct GrenadeBounced { std::uint32_t number = 0; Vec3 point, velocity; Struck struck; };
struct GrenadeRests { std::uint32_t number = 0; Vec3 point; };
struct GrenadeExploded { FighterId fighter = 0; std::uint32_t number = 0; Vec3 point; Struck struck; };
struct GrenadeDropped { FighterId fighter = 0; ItemId item = 0; };

// --- Guardians ---
struct GuardianCame { GuardianId guardian = 0; Room room = 0; Vec3 point; };
struct GuardianShieldUp { GuardianId guardian = 0; };
struct GuardianShieldDown { GuardianId guardian = 0; };
struct GuardianSwing { GuardianId guardian = 0; };
struct GuardianBlow { GuardianId guardian = 0; std::optional<FighterId> fighter; };
struct GuardianBeam { GuardianId guardian = 0; Vec3 from, to; Struck struck; };
struct GuardianShieldHit { GuardianId guardian = 0; FighterId attacker = 0; Vec3 point; };
struct GuardianDamaged { GuardianId guardian = 0; std::int32_t amount = 0; Cause cause; };
struct GuardianDied { GuardianId guardian = 0; Cause cause; };
struct GuardianLoot { GuardianId guardian = 0; ItemId item = 0; ItemKind kind{}; std::uint32_t amount = 0; };

// --- The fallen, lines, the end ---
struct Fell { FighterId fighter = 0; Cause cause; bool head = false; };
struct Raised { FighterId fighter = 0; FighterId raiser = 0; };
enum class FallenEnd : std::uint8_t { finished, term, team_out };
struct FallenDied { FighterId fighter = 0; FallenEnd how{}; std::optional<Cause> cause; };  // a cause when finished
struct LineWithdrawn { LineSlot slot{}; std::optional<Audience> audience; };  // none: every audience
struct LineSaid { Line line; };
struct MatchEnded { std::optional<FighterId> winner; };

// Who is sent an event over the network. A client runs a copy of the match and isn't sent what that works out itself.
enum class Hears : std::uint8_t {
    all,
    others,  // all but the player of its `fighter`
    nobody,  // every copy works it out
};

// An event, its number on the network, and who is sent it.
template <class Event, std::uint8_t number, Hears hears = Hears::all>
struct Told {};

struct Telling {
    std::uint8_t number = 0;
    Hears hears{};
};

template <class... Rows>
struct EventList;
template <class... Kinds, std::uint8_t... numbers, Hears... hears>
struct EventList<Told<Kinds, numbers, hears>...> {
    using Any = std::variant<Kinds...>;
    static constexpr Telling tellings[] = {{numbers, hears}...};  // by the index of the variant
};

// The number for the next new kind.
inline constexpr std::uint8_t next_event_number = 81;

using Events = EventList<
    // --- The Cube and the course of the match ---
    Told<PhaseChanged, 0, Hears::nobody>,
    Told<TwistAnnounced, 1, Hears::nobody>,
    Told<PlayerTwist, 79>,
    Told<TwistWarning, 2, Hears::nobody>,
    Told<TwistTurning, 3, Hears::nobody>,
    Told<TwistDone, 4, Hears::nobody>,
    Told<BlackoutAnnounced, 5, Hears::nobody>,
    Told<BlackoutFlicker, 6, Hears::nobody>,
    Told<RoomsDark, 7, Hears::nobody>,
    Told<SuddenDeath, 8, Hears::nobody>,
    // --- Harm and firearms ---
    Told<Damaged, 9>,
    Told<WeaponTaken, 10, Hears::others>,
    Told<ReloadStarted, 11, Hears::others>,
    Told<Reloaded, 12, Hears::others>,
    Told<Shot, 13, Hears::others>,
    Told<BulletEnd, 14>,
    Told<Beam, 15>,
    Told<Ricochet, 16, Hears::nobody>,
    Told<SkinSpent, 17>,
    // --- What the ground and the biomes do ---
    Told<WallPassed, 18, Hears::others>,
    Told<HeatChanged, 19, Hears::others>,
    Told<TrackChanged, 56>,
    Told<RadiationChanged, 57>,
    Told<ShotCharged, 58>,
    Told<ChargedShot, 59>,
    Told<Irradiated, 60>,
    Told<VinesGrabbed, 61>,
    Told<Jumped, 62>,
    Told<Rammed, 63>,
    // --- Blows and gestures ---
    Told<Swing, 20, Hears::others>,
    Told<Waved, 80, Hears::others>,
    Told<StrikeStarted, 77, Hears::others>,
    Told<StrikeLanded, 78, Hears::others>,
    // --- Health, items, life and death ---
    Told<Healed, 21>,
    Told<PickedUp, 22>,
    Told<ItemDropped, 23>,
    Told<Died, 24>,
    Told<Respawned, 26>,
    Told<Placed, 55>,
    Told<ItemReturned, 27>,
    Told<ItemVanished, 28>,
    Told<ItemLaid, 49>,
    // --- Abilities and ultimates ---
    Told<ShieldOpening, 29, Hears::others>,
    Told<ShieldClosing, 30, Hears::others>,
    Told<AuraOn, 64, Hears::others>,
    Told<AuraOff, 65, Hears::others>,
    Told<AmmoGiven, 73, Hears::others>,
    Told<EraserPressed, 75, Hears::others>,
    Told<AbilityEffect, 76>,
    Told<BarFull, 66>,
    Told<UltimateStarted, 67>,
    Told<QueuedShot, 74>,
    Told<UltimateEnded, 68>,
    Told<HelperShot, 70>,
    Told<HelperHit, 71>,
    Told<HelperGone, 72>,
    Told<ShieldStopped, 31>,
    // --- Grenades ---
    Told<PinPulled, 32, Hears::others>,
    Told<GrenadeThrown, 33, Hears::others>,
    Told<GrenadeBounced, 50>,
    Told<GrenadeRests, 51>,
    Told<GrenadeExploded, 34, Hears::others>,
    Told<GrenadeDropped, 35>,
    // --- Guardians ---
    Told<GuardianCame, 36>,
    Told<GuardianShieldUp, 38>,
    Told<GuardianShieldDown, 39>,
    Told<GuardianSwing, 40>,
    Told<GuardianBlow, 41>,
    Told<GuardianBeam, 46>,
    Told<GuardianShieldHit, 42>,
    Told<GuardianDamaged, 43>,
    Told<GuardianDied, 44>,
    Told<GuardianLoot, 45>,
    // --- The fallen, lines, the end ---
    Told<Fell, 52>,
    Told<Raised, 53>,
    Told<FallenDied, 54>,
    Told<LineWithdrawn, 47>,
    Told<LineSaid, 48>,
    Told<MatchEnded, 25>>;
// clang-format on

using AnyEvent = Events::Any;

// `sim.events.push_back(Reloaded{fighter, weapon})`; std::get_if and std::visit read it. The network sends the number
// in Events::tellings, not index().
struct Event : AnyEvent {
    using AnyEvent::AnyEvent;
};

static_assert(std::is_trivially_copyable_v<Event> && sizeof(Event) <= 152);

}  // namespace qv_sim::sim
