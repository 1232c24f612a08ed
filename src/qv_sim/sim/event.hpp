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
enum class SentTo : std::uint8_t {
    all,
    others,  // all but the player of its `fighter`
    nobody,  // every copy works it out
};

// An event, its number on the network, and who is sent it.
template <class Event, std::uint8_t number, SentTo sent_to = SentTo::all>
struct EventRow {};

struct EventInfo {
    std::uint8_t number = 0;
    SentTo sent_to{};
};

template <class... Rows>
struct EventList;
template <class... Kinds, std::uint8_t... numbers, SentTo... sent_to>
struct EventList<EventRow<Kinds, numbers, sent_to>...> {
    using Any = std::variant<Kinds...>;
    static constexpr EventInfo info[] = {{numbers, sent_to}...};  // by the index of the variant
};

// The number for the next new kind.
inline constexpr std::uint8_t next_event_number = 81;

using Events = EventList<
    // --- The Cube and the course of the match ---
    EventRow<PhaseChanged, 0, SentTo::nobody>,
    EventRow<TwistAnnounced, 1, SentTo::nobody>,
    EventRow<PlayerTwist, 79>,
    EventRow<TwistWarning, 2, SentTo::nobody>,
    EventRow<TwistTurning, 3, SentTo::nobody>,
    EventRow<TwistDone, 4, SentTo::nobody>,
    EventRow<BlackoutAnnounced, 5, SentTo::nobody>,
    EventRow<BlackoutFlicker, 6, SentTo::nobody>,
    EventRow<RoomsDark, 7, SentTo::nobody>,
    EventRow<SuddenDeath, 8, SentTo::nobody>,
    // --- Harm and firearms ---
    EventRow<Damaged, 9>,
    EventRow<WeaponTaken, 10, SentTo::others>,
    EventRow<ReloadStarted, 11, SentTo::others>,
    EventRow<Reloaded, 12, SentTo::others>,
    EventRow<Shot, 13, SentTo::others>,
    EventRow<BulletEnd, 14>,
    EventRow<Beam, 15>,
    EventRow<Ricochet, 16, SentTo::nobody>,
    EventRow<SkinSpent, 17>,
    // --- What the ground and the biomes do ---
    EventRow<WallPassed, 18, SentTo::others>,
    EventRow<HeatChanged, 19, SentTo::others>,
    EventRow<TrackChanged, 56>,
    EventRow<RadiationChanged, 57>,
    EventRow<ShotCharged, 58>,
    EventRow<ChargedShot, 59>,
    EventRow<Irradiated, 60>,
    EventRow<VinesGrabbed, 61>,
    EventRow<Jumped, 62>,
    EventRow<Rammed, 63>,
    // --- Blows and gestures ---
    EventRow<Swing, 20, SentTo::others>,
    EventRow<Waved, 80, SentTo::others>,
    EventRow<StrikeStarted, 77, SentTo::others>,
    EventRow<StrikeLanded, 78, SentTo::others>,
    // --- Health, items, life and death ---
    EventRow<Healed, 21>,
    EventRow<PickedUp, 22>,
    EventRow<ItemDropped, 23>,
    EventRow<Died, 24>,
    EventRow<Respawned, 26>,
    EventRow<Placed, 55>,
    EventRow<ItemReturned, 27>,
    EventRow<ItemVanished, 28>,
    EventRow<ItemLaid, 49>,
    // --- Abilities and ultimates ---
    EventRow<ShieldOpening, 29, SentTo::others>,
    EventRow<ShieldClosing, 30, SentTo::others>,
    EventRow<AuraOn, 64, SentTo::others>,
    EventRow<AuraOff, 65, SentTo::others>,
    EventRow<AmmoGiven, 73, SentTo::others>,
    EventRow<EraserPressed, 75, SentTo::others>,
    EventRow<AbilityEffect, 76>,
    EventRow<BarFull, 66>,
    EventRow<UltimateStarted, 67>,
    EventRow<QueuedShot, 74>,
    EventRow<UltimateEnded, 68>,
    EventRow<HelperShot, 70>,
    EventRow<HelperHit, 71>,
    EventRow<HelperGone, 72>,
    EventRow<ShieldStopped, 31>,
    // --- Grenades ---
    EventRow<PinPulled, 32, SentTo::others>,
    EventRow<GrenadeThrown, 33, SentTo::others>,
    EventRow<GrenadeBounced, 50>,
    EventRow<GrenadeRests, 51>,
    EventRow<GrenadeExploded, 34, SentTo::others>,
    EventRow<GrenadeDropped, 35>,
    // --- Guardians ---
    EventRow<GuardianCame, 36>,
    EventRow<GuardianShieldUp, 38>,
    EventRow<GuardianShieldDown, 39>,
    EventRow<GuardianSwing, 40>,
    EventRow<GuardianBlow, 41>,
    EventRow<GuardianBeam, 46>,
    EventRow<GuardianShieldHit, 42>,
    EventRow<GuardianDamaged, 43>,
    EventRow<GuardianDied, 44>,
    EventRow<GuardianLoot, 45>,
    // --- The fallen, lines, the end ---
    EventRow<Fell, 52>,
    EventRow<Raised, 53>,
    EventRow<FallenDied, 54>,
    EventRow<LineWithdrawn, 47>,
    EventRow<LineSaid, 48>,
    EventRow<MatchEnded, 25>>;
// clang-format on

using AnyEvent = Events::Any;

// `sim.events.push_back(Reloaded{fighter, weapon})`; std::get_if and std::visit read it. The network sends the number
// in Events::info, not index().
struct Event : AnyEvent {
    using AnyEvent::AnyEvent;
};

static_assert(std::is_trivially_copyable_v<Event> && sizeof(Event) <= 152);

}  // namespace qv_sim::sim
