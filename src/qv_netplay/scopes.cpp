#include "qv_netplay/scopes.hpp"

namespace qv_netplay {
namespace {

using namespace sim;

Scope seen(FighterId fighter) { return {.kind = ScopeKind::fighter, .fighter = fighter}; }
Scope pair(FighterId fighter, FighterId other) { return {.kind = ScopeKind::pair, .fighter = fighter, .other = other}; }
Scope pair(FighterId fighter, const Cause& cause) {
    return cause.by_fighter() ? pair(fighter, cause.fighter) : seen(fighter);
}
Scope sighted(FighterId fighter, Vec3 point) {
    return {.kind = ScopeKind::sighted, .fighter = fighter, .point = point};
}
Scope heard(FighterId fighter, Vec3 point) { return {.kind = ScopeKind::heard, .fighter = fighter, .point = point}; }

template <class Kind, class... Kinds>
concept OneOf = (std::is_same_v<Kind, Kinds> || ...);

// What a fighter feels and nobody else may know.
template <class Kind>
concept Private = OneOf<Kind, BarFull>;

// What a fighter does or undergoes: sent to whoever sees it.
template <class Kind>
concept Deed = OneOf<Kind, WeaponTaken, ReloadStarted, Reloaded, WallPassed, HeatChanged, RadiationChanged, ShotCharged,
                     ChargedShot, VinesGrabbed, Jumped, Swing, Waved, StrikeStarted, StrikeLanded, Healed, PickedUp,
                     ItemDropped, Respawned, Placed, ShieldOpening, ShieldClosing, AuraOn, AuraOff, AmmoGiven,
                     UltimateStarted, UltimateEnded, GrenadeDropped>;

// What is no secret: the course of the match, deaths, what lies in rooms, guardians, and explosions.
template <class Kind>
concept Public = OneOf<Kind, PhaseChanged, TwistAnnounced, PlayerTwist, TwistWarning, TwistTurning, TwistDone,
                       BlackoutAnnounced, BlackoutFlicker, RoomsDark, SuddenDeath, TrackChanged, Died, ItemReturned,
                       ItemVanished, ItemLaid, GrenadeExploded, GuardianCame, GuardianShieldUp, GuardianShieldDown,
                       GuardianSwing, GuardianBlow, GuardianBeam, GuardianShieldHit, GuardianDamaged, GuardianDied,
                       GuardianLoot, FallenDied, LineWithdrawn, LineSaid, MatchEnded>;

struct ScopeOf {
    // A forgotten event would reveal hidden players to everybody.
    template <class Kind>
    Scope operator()(const Kind&) const {
        static_assert(sizeof(Kind) == 0,
                      "who may hear of this event? Name it in Private, Deed or Public, or say it below");
        return {};
    }
    template <Private Kind>
    Scope operator()(const Kind& it) const {
        return {.kind = ScopeKind::itself, .fighter = it.fighter};
    }
    template <Public Kind>
    Scope operator()(const Kind&) const {
        return {.kind = ScopeKind::everyone};
    }
    template <Deed Kind>
    Scope operator()(const Kind& it) const {
        return seen(it.fighter);
    }
    Scope operator()(const Damaged& it) const { return pair(it.fighter, it.cause); }
    Scope operator()(const Fell& it) const { return pair(it.fighter, it.cause); }
    Scope operator()(const SkinSpent& it) const { return pair(it.fighter, it.shooter); }
    Scope operator()(const Irradiated& it) const { return pair(it.fighter, it.shooter); }
    Scope operator()(const Rammed& it) const { return pair(it.fighter, it.rammer); }
    Scope operator()(const ShieldStopped& it) const { return pair(it.fighter, it.attacker); }
    Scope operator()(const Raised& it) const { return pair(it.fighter, it.raiser); }
    Scope operator()(const Shot& it) const { return heard(it.fighter, it.eye); }
    Scope operator()(const QueuedShot& it) const { return heard(it.fighter, it.from); }
    // For a bullet that couldn't be identified.
    Scope operator()(const BulletEnd& it) const { return sighted(it.fighter, it.point); }
    Scope operator()(const Ricochet& it) const { return sighted(it.fighter, it.point); }
    Scope operator()(const EraserPressed& it) const { return sighted(it.fighter, it.point); }
    Scope operator()(const AbilityEffect& it) const {
        if (it.thing != ErasedThing::grenade) return sighted(it.fighter, it.point);
        return {.kind = ScopeKind::grenade_seen, .number = it.number, .point = it.point};
    }
    Scope operator()(const HelperHit& it) const { return sighted(it.owner, it.point); }
    Scope operator()(const HelperGone& it) const { return sighted(it.owner, it.point); }
    Scope operator()(const Beam& it) const {
        Scope scope{.kind = ScopeKind::traced, .fighter = it.fighter, .way = {}, .involved = it.struck};
        if (it.bounced)
            scope.way = {{it.from, it.corner}, {it.corner, it.to}};
        else
            scope.way = {{it.from, it.to}};
        return scope;
    }
    Scope operator()(const HelperShot& it) const {
        Scope scope{.kind = ScopeKind::traced, .fighter = it.owner, .way = {{it.from, it.to}}, .involved = {}};
        if (it.target) scope.involved.add(*it.target);
        return scope;
    }
    Scope operator()(const PinPulled& it) const { return {.kind = ScopeKind::near, .fighter = it.fighter}; }
    Scope operator()(const GrenadeThrown& it) const {
        return {.kind = ScopeKind::grenade_trace, .fighter = it.fighter, .number = it.number, .way = {}};
    }
    Scope operator()(const GrenadeBounced& it) const { return {.kind = ScopeKind::grenade, .number = it.number}; }
    Scope operator()(const GrenadeRests& it) const {
        return {.kind = ScopeKind::grenade_seen, .number = it.number, .point = it.point};
    }
};

}  // namespace

Scope scope_of(const Event& event) { return std::visit(ScopeOf{}, static_cast<const AnyEvent&>(event)); }

}  // namespace qv_netplay
