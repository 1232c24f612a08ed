#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_ai/bot/fight.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/geom/trig.hpp"

// Whom a bot fights, and what it keeps track of meanwhile.
namespace qv_ai::bot {

namespace {

using qv_sim::config::Biome;
using qv_sim::config::RaceTrait;
constexpr float infinite = std::numeric_limits<float>::infinity();

// When the bot gets to where it last saw an enemy and finds nobody, it looks around for a while.
void write_off_empty_places(Mind& mind, const Here& here) {
    for (auto& track : mind.memory.tracks) {
        if (track.seen_now || !is_known(mind.memory, track, here.now())) continue;
        if (here.now() - track.last().tick < 60 || distance(track.last().position, here.self().position) >= 3) continue;
        if (mind.tactic.target == track.fighter || track.damage > 0) mind.combat.looks_around_until = here.now() + 180;
        track.written_off = true;
    }
}

void note_action(Mind& mind, const Here& here) {
    auto& combat = mind.combat;
    // Sidesteps in front of an enemy are no progress.
    const bool steps = mind.tactic.mode == Mode::hold;
    const bool moved = !steps && distance(here.self().position, combat.acted_from) > 1;
    if (!moved && !is_busy(here) && here.now() - mind.hands.trigger.last_shot > 6) return;
    combat.acted_at = here.now();
    combat.acted_from = here.self().position;
}

bool sees_enemy_near(const Mind& mind, const Here& here) {
    constexpr float near = 20;
    return std::ranges::any_of(mind.memory.tracks, [&](const Track& track) {
        return track.seen_now && !track.fallen && track.spot.room == here.self().room &&
               distance(track.last().position, here.self().position) < near;
    });
}

void note_idleness(Mind& mind, const Here& here) {
    auto& combat = mind.combat;
    const bool acts = is_busy(here) || here.now() - mind.hands.trigger.last_shot <= 6 ||
                      here.self().shield.phase != qv_sim::sim::ShieldPhase::closed ||
                      distance(here.self().position, combat.idle_at) > 0.5f;
    if (acts) combat.idle_at = here.self().position;
    if (acts || !sees_enemy_near(mind, here)) combat.idle_since = here.now();
}

void count_crowd(Mind& mind, const Here& here) {
    auto& combat = mind.combat;
    combat.crowd = 0;
    combat.crowd_health = 0;
    for (const auto& track : mind.memory.tracks) {
        if (!is_known(mind.memory, track, here.now()) || track.fallen) continue;
        if (!track.seen_now && track.spot.room != here.self().room) continue;
        ++combat.crowd;
        combat.crowd_health += health_of(here, track);
    }
}

// Too many shots that should have hit and didn't: the target may be a decoy.
void doubt_target(Mind& mind, const Here& here) {
    Track* target = track_of(mind.memory, mind.tactic.target);
    const float patience = target && target->mirrored ? 1 : here.profile.decoy_evidence;
    if (!target || !(here.profile.decoy_evidence > 0) || target->expected_hits < patience) return;
    const bool may_trick = here.config.races.race(target->race).race_trait == RaceTrait::SporeDecoy &&
                           biome_of(here, target->spot.room) == Biome::Mycelium;
    if (may_trick) mark_decoy(mind.memory, *target, here.now(), ticks(here.profile.decoy_memory));
}

// ---- Whom ----

bool lies_on_line(const Here& here, Vec3 direction, const Track& other, float reach) {
    const Vec3 way = body_middle(here, other) - here.self().eye;
    const float ahead = dot(way, direction);
    return ahead > 0.5f && ahead <= reach && length(way - direction * ahead) <= 0.6f;
}

float weighted_distance(const Mind& mind, const Here& here, const Track& track) {
    const Vec3 way = body_middle(here, track) - here.self().eye;
    float score = length(way);
    if (mind.tactic.target == track.fighter) score /= 1.25f;
    // A beam goes through everybody on its way, so two in a line are worth more.
    const auto* gun = here.config.weapons.firearm(here.self().in_hand);
    if (!gun || !gun->beam_range) return score;
    const Vec3 direction = qv_sim::geom::normalised(way).value_or(Vec3{});
    const bool two = std::ranges::any_of(mind.memory.tracks, [&](const Track& other) {
        return other.seen_now && other.fighter != track.fighter &&
               lies_on_line(here, direction, other, *gun->beam_range);
    });
    return two ? score / 2 : score;
}

template <class Fits>
Track* nearest(Mind& mind, const Here& here, Fits fits) {
    Track* best = nullptr;
    float least = infinite;
    for (auto& track : mind.memory.tracks) {
        if (!is_known(mind.memory, track, here.now()) || !fits(track)) continue;
        const float score = weighted_distance(mind, here, track);
        if (score >= least) continue;
        least = score;
        best = &track;
    }
    return best;
}

// Standing enemies in sight first, then remembered ones, then the fallen.
Track* choose_target(Mind& mind, const Here& here) {
    // A target that vanished a moment ago is kept.
    const auto is_held = [&](const Track& track) {
        return mind.tactic.target == track.fighter && mind.tactic.mode != Mode::none &&
               here.now() - track.last().tick < blink;
    };
    Track* target =
        nearest(mind, here, [&](const Track& track) { return (track.seen_now || is_held(track)) && !track.fallen; });
    auto& combat = mind.combat;
    if (combat.answers && here.now() >= combat.answers_until) combat.answers.reset();
    Track* answered = track_of(mind.memory, combat.answers);
    const bool valid = answered && !answered->fallen && is_known(mind.memory, *answered, here.now());
    // A bot doesn't shoot past a much nearer enemy to answer a hit.
    const bool nearer =
        target && valid && 2 * weighted_distance(mind, here, *target) < weighted_distance(mind, here, *answered);
    if (valid && (!target || (answered->seen_now && !nearer))) return answered;
    if (target) return target;
    // With nobody else about, the bot finishes off a fallen enemy.
    if (!valid && !has_enemy_in(mind.memory, here, here.self().room))
        if (Track* fallen = nearest(mind, here, [](const Track& track) { return track.fallen && track.seen_now; }))
            return fallen;
    if (Track* known = nearest(mind, here, [](const Track& track) { return !track.fallen; })) return known;
    return nearest(mind, here, [](const Track& track) { return track.fallen; });
}

// A known enemy in the direction that a hit came from becomes the target.
void answer_hits(Mind& mind, const Here& here) {
    auto& combat = mind.combat;
    const Tick span = ticks(here.profile.answer_time);
    const Cue* hit = hit_within(mind.memory, here.now(), 60);
    combat.hit_by_unknown = combat.hit_unseen = false;
    if (!hit) return;
    const Track* shooter = nullptr;
    float best = 0;
    for (const auto& track : mind.memory.tracks) {
        if (!is_known(mind.memory, track, here.now()) || track.fallen) continue;
        if (!track.seen_now && here.now() - track.last().tick > span) continue;
        const Vec3 way = qv_sim::geom::normalised(body_middle(here, track) - here.self().eye).value_or(Vec3{});
        const float close = dot(way, hit->direction);
        if (close <= (track.seen_now ? 0.94f : 0.9f) || close <= best) continue;
        best = close;
        shooter = &track;
    }
    if (shooter) {
        combat.answers = shooter->fighter;
        combat.answers_until = hit->tick + span;
    }
    combat.hit_by_unknown = !shooter && !combat.answers;
    const auto& guardian = mind.memory.guardian_now;
    combat.hit_unseen = !shooter && !(guardian && dot(direction_to(here, guardian->position),
                                                      along_floor(hit->direction, here.self().up)) > 0.9f);
}

// The random choices that are made once per firefight.
void meet(Mind& mind, const Here& here, const Track& target) {
    auto& meeting = mind.combat.meeting;
    if (meeting.with == target.fighter && meeting.since == target.first_seen) return;
    const auto& profile = here.profile;
    auto& draws = mind.draws.fight;
    const auto drawn = [&](float chance) { return draws.unit() < chance; };
    meeting = {.with = target.fighter, .since = target.first_seen};
    meeting.crouch = drawn(blended(mind, profile.crouch_chance, profile.end_crouch_chance));
    meeting.cover = drawn(profile.cover_use);
    meeting.peek = drawn(profile.peek_will);
    meeting.rail_peek = drawn(profile.rail_peek);
    meeting.dive = drawn(profile.dive_ambush);
    meeting.shield = drawn(profile.shield_face);
    meeting.grenade = drawn(profile.grenade_use);
    meeting.assault = drawn(profile.rifle_assault);
    meeting.strafe = drawn(profile.rifle_strafe);
    meeting.crouch_bursts = drawn(profile.rifle_crouch);
}

}  // namespace

bool is_frozen(const Mind& mind, const Here& here) { return here.now() - mind.combat.idle_since >= 60; }

Track* pick_target(Mind& mind, const Here& here) {
    write_off_empty_places(mind, here);
    doubt_target(mind, here);
    note_action(mind, here);
    note_idleness(mind, here);
    count_crowd(mind, here);
    answer_hits(mind, here);
    Track* target = choose_target(mind, here);
    if (target) meet(mind, here, *target);
    return target;
}

}  // namespace qv_ai::bot
