#include "qv_game/sound/triggers.hpp"

#include <algorithm>

#include "qv_base/table.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

// The sounds of events. watching.cpp has those that no event reports.
namespace qv_game::sound {

namespace {

using qv_sim::config::ItemKind, qv_sim::config::Weapon;

constexpr float chest = 1.2f;        // metres over the feet
constexpr float whiz_reach = 3;      // a bullet that passes closer is heard …
constexpr float whiz_rest = 0.5f;    // … if it flies on
constexpr Tick harm_pause = 18;      // between the sounds of continuous harm
constexpr Tick cry_pause = 30;       // a cry takes 0.4 s, and nobody cries twice at once
constexpr Tick moan_pause = 105;     // for a fighter who burns or stands in the dark
constexpr Tick heal_pause = 180;     // health comes back little by little
constexpr Tick enter_pause = 600;    // a guardian that walks to and fro is announced once
constexpr Tick dissolve_after = 72;  // a fallen guardian's robe settles

template <class... Each>
struct Cases : Each... {
    using Each::operator()...;
};

// By Weapon.
constexpr qv_base::Table<Weapon, std::string_view> shots{
    {"", "shot_pistol", "shot_assault", "shot_shotgun", "shot_rifle", "shot_railgun"}};
constexpr qv_base::Table<Weapon, std::string_view> reloads{
    {"", "reload_pistol", "reload_assault", "reload_shotgun", "reload_rifle", "reload_railgun"}};

// Continuous harm, dealt tick after tick.
bool is_continuous(CauseKind kind) {
    switch (kind) {
        case CauseKind::darkness:
        case CauseKind::sudden_death:
        case CauseKind::lava:
        case CauseKind::live_track:
        case CauseKind::radiation:
        case CauseKind::ultimate: return true;
        default: return false;
    }
}

bool is_recent(std::optional<Tick> last, Tick now, Tick pause) { return last && *last <= now && now - *last < pause; }

std::string_view pickup_of(const PickedUp& found) {
    if (found.kind == ItemKind::Medkit) return {};  // the healing is heard
    if (!found.new_weapon) return "pickup_ammo";
    return found.kind == ItemKind::AutoRifle ? "pickup_assault" : "pickup_weapon";
}

Vec3 middle_of(const Sim& sim, Room room) {
    const float half = sim.arena->shape.room_size / 2;
    return qv_sim::arena::floor_point(site(sim), room, {half, half});
}

}  // namespace

Triggers::Heard Triggers::listen(const Moment& moment) {
    const Sim& sim = moment.sim;
    heard_ = {};
    if (!phase_) phase_ = phase_at(sim.mode->plan, sim.tick);
    if (known_.size() != sim.fighters.size()) {
        known_.assign(sim.fighters.size(), {});
        for (std::size_t i = 0; i < known_.size(); ++i) {  // so that nobody marches in step
            const float phase = static_cast<float>(i) * 0.618034f;
            known_[i].stride = phase - std::floor(phase);
            known_[i].weapon = sim.fighters[i].in_hand;
        }
    }
    for (const Fighter& fighter : sim.fighters)
        if (!fighter.unseen) known_[fighter.number].feet = fighter.motion.position;

    for (const Event& event : moment.events) hear(moment, event);
    hear_guardians(moment);
    for (const Fighter& fighter : sim.fighters) watch(moment, fighter);
    watch_grenades(moment);
    watch_time(moment);
    std::erase_if(later_, [&](const Later& later) {
        if (later.at > sim.tick) return false;
        heard_.requests.push_back(later.request);
        return true;
    });
    find_loops(moment);
    return std::move(heard_);
}

void Triggers::add(std::string_view sound, Vec3 place, float gain) {
    if (!sound.empty()) heard_.requests.push_back({.sound = sound, .place = place, .gain = gain});
}

void Triggers::add(std::string_view sound, FighterId fighter, float gain) {
    if (sound.empty() || fighter >= known_.size()) return;
    const std::optional<Vec3>& feet = known_[fighter].feet;
    if (!feet) {
        ++hidden;
        return;
    }
    heard_.requests.push_back({sound, *feet, fighter, gain});
}

void Triggers::add(std::string_view sound, float gain) { heard_.requests.push_back({.sound = sound, .gain = gain}); }

void Triggers::hear(const Moment& moment, const Event& event) {
    const Sim& sim = moment.sim;
    // clang-format off
    const auto cases = Cases{
        // The Cube and the match
        [&](const PhaseChanged& change) {
            const auto before = std::exchange(phase_, change.phase);
            if (before != phase_ && phase_ != MatchPhase::sudden_death)
                add(before == MatchPhase::scramble ? "match_start" : "phase_change");
        },
        // The scramble needs no warnings: one layer after another turns, and everybody stands still.
        [&](const TwistWarning&) {
            if (phase_ != MatchPhase::scramble) add("twist_siren");
        },
        [&](const TwistTurning&) {
            if (phase_ != MatchPhase::scramble) add("veil_on", 0.7f);
        },
        [&](const TwistDone&) {
            add("twist_lock");
            if (phase_ != MatchPhase::scramble) add("veil_off", 0.5f);
        },
        [&](const BlackoutAnnounced&) { add("blackout_warning"); },
        [&](const BlackoutFlicker&) { add("blackout_flicker"); },
        [&](const RoomsDark&) { add("lights_out"); },
        [&](const SuddenDeath&) { add("sudden_death_start"); },
        [&](const MatchEnded& end) { hear_end(moment, end); },

        // Firearms
        [&](const WeaponTaken& taken) {
            Weapon& before = known_[taken.fighter].weapon;
            if (before == Weapon::Sword && taken.weapon != Weapon::Sword) add("sword_retract", taken.fighter, 0.7f);
            add(taken.weapon == Weapon::Sword ? "sword_ignite" : "weapon_switch", taken.fighter);
            before = taken.weapon;
        },
        [&](const ReloadStarted& start) { add(reloads[start.weapon], start.fighter); },
        [&](const Shot& shot) {
            known_[shot.fighter].shot_from = shot.eye;
            add(shots[shot.weapon], shot.fighter);
        },
        [&](const QueuedShot& shot) {
            known_[shot.fighter].shot_from = shot.from;
            add("shot_assault", shot.from, 0.8f);
        },
        [&](const HelperShot& shot) { add("shot_pistol", shot.from, 0.8f); },
        [&](const ChargedShot& shot) { add("shot_charged", shot.fighter, 0.7f); },
        [&](const BulletEnd& end) { hear_end(moment, end); },
        [&](const Ricochet& bounce) { add("bullet_ricochet", bounce.point); },
        [&](const Beam& beam) {
            if (beam.bounced > 0) add("beam_ricochet", beam.corner);
            for (const Fighter& fighter : sim.fighters)
                if (beam.struck.has(fighter.number)) add("beam_hit", fighter.number);
            if (beam.end.kind != StruckKind::nothing) add("beam_impact", beam.to);
        },
        [&](const SkinSpent& skin) { add("skin_deflect", skin.fighter); },

        // Blows and harm
        [&](const Damaged& harm) { hear_harm(moment, harm); },
        [&](const Swing& swing) { add("sword_swing", swing.fighter); },
        [&](const StrikeStarted& strike) { add("strike_swing", strike.fighter); },
        [&](const StrikeLanded& strike) { add("strike_hit", strike.fighter); },
        [&](const Rammed& ram) { add("ram_hit", ram.fighter); },
        [&](const Died& death) { add("death", death.fighter); },
        [&](const Fell& fall) { add("death", fall.fighter, 0.8f); },

        // Shields, grenades, items
        [&](const ShieldOpening& shield) { add("shield_open", shield.fighter); },
        [&](const ShieldClosing& shield) { add("shield_close", shield.fighter); },
        [&](const ShieldStopped& shield) { add("shield_hit", shield.point); },
        [&](const PinPulled& pin) { add("grenade_pin", pin.fighter); },
        [&](const GrenadeThrown& grenade) {
            if (length(grenade.velocity) > 0) add("grenade_throw", grenade.fighter);
        },
        [&](const GrenadeBounced& grenade) { add("grenade_bounce", grenade.point); },
        [&](const GrenadeExploded& grenade) { add("grenade_blast", grenade.point); },
        [&](const Healed& heal) { hear_heal(moment, heal); },
        [&](const PickedUp& found) { add(pickup_of(found), found.fighter); },
        [&](const AmmoGiven& given) { add("pickup_ammo", given.fighter); },

        // What the biomes do
        [&](const WallPassed& passed) { add("phase_through", passed.fighter); },
        [&](const HeatChanged& heat) { add(heat.hot ? "robot_heat" : "robot_cool", heat.fighter); },
        [&](const TrackChanged& track) {
            if (track.state != TrackState::off)
                add(track.state == TrackState::live ? "track_live" : "track_warning", middle_of(sim, track.room));
        },
        [&](const RadiationChanged& radiation) {
            if (radiation.level > 0) add("geiger_click", radiation.fighter);
        },
        [&](const Irradiated& hit) { add("irradiated", hit.fighter); },
        [&](const VinesGrabbed& vines) { add("vine_grab", vines.fighter); },
        [&](const Jumped& jump) {
            const std::string_view sound = jump.wormhole ? "wormhole_jump" : "tile_jump";
            add(sound, jump.from);
            if (jump.fighter == moment.viewed)
                add(sound, jump.fighter);
            else
                add(sound, jump.to);
        },

        // Guardians; hear_guardians announces all that arrive together
        [&](const GuardianSwing& swing) { add_guardian("strike_swing", swing.guardian); },
        [&](const GuardianBlow& blow) { add_guardian("guardian_strike", blow.guardian); },
        [&](const GuardianShieldUp& shield) { add_guardian("shield_open", shield.guardian); },
        [&](const GuardianShieldDown& shield) { add_guardian("shield_close", shield.guardian); },
        [&](const GuardianBeam& beam) {
            add("guardian_beam", beam.from);
            if (beam.struck.kind != StruckKind::nothing)
                add(beam.struck.kind == StruckKind::fighter ? "beam_hit" : "beam_impact", beam.to);
        },
        [&](const GuardianShieldHit& hit) { add("guardian_shield_hit", hit.point); },
        [&](const GuardianDied& death) {
            add_guardian("guardian_death", death.guardian);
            if (const auto* guardian = known_guardian(death.guardian))
                later_.push_back({sim.tick + dissolve_after, {"guardian_dissolve", guardian->place}});
        },
        [](const auto&) {}};
    // clang-format on
    std::visit(cases, static_cast<const AnyEvent&>(event));
}

// The impact of a bullet, and its whiz if it passed the listener.
void Triggers::hear_end(const Moment& moment, const BulletEnd& end) {
    add(hit_at(moment.sim, end.point, end.struck), end.point);
    const std::optional<Vec3>& from = known_[end.fighter].shot_from;
    if (!from || end.fighter == moment.viewed || !moment.ears.fighter) return;
    if (end.struck.kind == StruckKind::fighter && end.struck.number == moment.viewed) return;
    const Vec3 ear =
        moment.sim.fighters[moment.viewed].motion.position + moment.sim.fighters[moment.viewed].motion.up * chest;
    const Vec3 way = end.point - *from;
    const float along = dot(way, way);
    if (along == 0) return;
    const Vec3 closest = *from + way * std::clamp(dot(ear - *from, way) / along, 0.0f, 1.0f);
    if (length(closest - ear) < whiz_reach && length(closest - end.point) > whiz_rest) add("bullet_whiz", closest);
}

void Triggers::hear_harm(const Moment& moment, const Damaged& harm) {
    const Tick now = moment.sim.tick;
    Known& known = known_[harm.fighter];
    const bool slow = is_continuous(harm.cause.kind);
    if (slow) {
        if (is_recent(known.harmed_at, now, harm_pause)) return;
        known.harmed_at = now;
    }
    switch (harm.cause.kind) {
        case CauseKind::live_track: add("current_shock", harm.fighter); break;
        case CauseKind::radiation: add("geiger_click", harm.fighter); return;
        case CauseKind::nettles: add("nettle_sting", harm.fighter); break;
        case CauseKind::weapon:
            if (harm.cause.weapon == Weapon::Sword) add("sword_hit", harm.fighter);
            break;
        case CauseKind::guardian:
            if (harm.cause.thorns) add("guardian_thorns", harm.fighter);
            break;
        default: break;
    }
    if (harm.head) add("hit_headshot", harm.fighter);
    if (is_recent(known.cried_at, now, slow ? moan_pause : cry_pause)) return;
    known.cried_at = now;
    add("hurt", harm.fighter);
}

void Triggers::hear_heal(const Moment& moment, const Healed& heal) {
    if (heal.source == HealSource::medkit) return add("medkit_heal", heal.fighter);
    if (heal.source != HealSource::home) return;
    const Tick now = moment.sim.tick;
    std::optional<Tick>& last = known_[heal.fighter].healed_at;
    if (!is_recent(last, now, heal_pause)) add("home_regen", heal.fighter);
    last = now;
}

void Triggers::hear_end(const Moment& moment, const MatchEnded& end) {
    const auto& fighters = moment.sim.fighters;
    const bool won = end.winner && fighters[*end.winner].team == fighters[moment.player].team;
    add(won ? "victory" : "defeat");
}

void Triggers::hear_guardians(const Moment& moment) {
    const Sim& sim = moment.sim;
    int came = 0;
    for (const Event& event : moment.events)
        if (const auto* guardian = std::get_if<GuardianCame>(&event)) {
            add("guardian_rise", guardian->point);
            ++came;
        }
    if (came > 0) add(came > 1 ? "voice_guardian_many" : "voice_guardian");

    std::vector<KnownGuardian> now;
    for (const Guardian& guardian : sim.guardians->all) {
        const KnownGuardian* before = known_guardian(guardian.number);
        now.push_back({guardian.number, guardian.motion.position, guardian.room, guardian.beam_charge > 0});
        if (now.back().charges && (before == nullptr || !before->charges))
            add("guardian_charge", guardian.motion.position);
        const bool enters =
            before != nullptr && before->room != guardian.room && guardian.room == sim.fighters[moment.viewed].room;
        if (!enters || (entered_at_ && sim.tick < *entered_at_ + enter_pause)) continue;
        entered_at_ = sim.tick;
        add("voice_guardian_enter");
    }
    guardians_ = std::move(now);
}

const Triggers::KnownGuardian* Triggers::known_guardian(GuardianId number) const {
    const auto found = std::ranges::find(guardians_, number, &KnownGuardian::number);
    return found == guardians_.end() ? nullptr : &*found;
}

void Triggers::add_guardian(std::string_view sound, GuardianId number) {
    if (const KnownGuardian* guardian = known_guardian(number)) add(sound, guardian->place);
}

}  // namespace qv_game::sound
