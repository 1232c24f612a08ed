#include "qv_ai/bot/memory.hpp"

#include <algorithm>
#include <limits>

#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/perception.hpp"
#include "qv_sim/geom/trig.hpp"

namespace qv_ai::bot {

namespace {

using qv_sim::sim::SeenFighter;

constexpr Tick out_of_sight = 16;  // a longer gap between sightings ends a meeting
constexpr float decoy_reach = 2.5f;

Vec3 direction_from(Vec3 from, Vec3 to) { return qv_sim::geom::normalised(to - from).value_or(Vec3{}); }

// ---- Bodies ----

// An enemy last seen in a room that a layer has since carried away went with it.
void follow_turn(Memory& memory, const Here& here) {
    if (memory.cube == here.seen.cube) return;
    memory.cube = here.seen.cube;
    memory.cue_count = 0;
    for (auto& track : memory.tracks) {
        if (track.count == 0) continue;
        auto& last = track.sightings[track.latest];
        last.position = point_of(here, track.spot);
        last.up = qv_sim::geom::up_at(here.site.arena.shape, last.position);
        last.velocity = {};
        track.count = 1;
    }
    memory.guardian.count = 0;
    memory.guardian_now.reset();
}

bool is_marked(Memory& memory, const SeenFighter& body, Tick now) {
    for (auto& mark : memory.decoys) {
        if (mark.until <= now || mark.fighter != body.number || distance(mark.point, body.position) > decoy_reach)
            continue;
        mark.point = body.position;
        return true;
    }
    return false;
}

// Of two bodies of one fighter the bot believes the one that it watched before.
bool is_more_likely(const Track& track, const SeenFighter& body) {
    if (track.count < 2) return false;
    const auto& before = track.sightings[(track.latest + track.sightings.size() - 1) % track.sightings.size()];
    return distance(before.position, body.position) < distance(before.position, track.last().position);
}

bool is_mirrored(const Here& here, const Track& track, const SeenFighter& body) {
    const float most = here.profile.decoy_mirror;
    if (!(most > 0)) return false;
    const float size = here.site.arena.shape.room_size;
    const Vec2 one = floor_coords(here, body.room, track.last().position),
               other = floor_coords(here, body.room, body.position);
    return length(Vec2{size - one.x, size - one.y} - other) <= most;
}

void note_state(const Here& here, Track& track, const SeenFighter& body) {
    if (track.fallen != body.fallen)
        track.damage = body.fallen ? 0
                                   : (static_cast<std::int32_t>(here.config.fighter.max_health) -
                                      static_cast<std::int32_t>(here.config.modes.battle_royale.fallen.raised_health)) *
                                         100;
    track.fallen = body.fallen;
    track.race = body.race;
    track.in_hand = body.in_hand;
    track.shielded = body.shield != qv_sim::sim::ShieldPhase::closed;
    track.facing = body.facing;
    track.spot = {body.room, floor_coords(here, body.room, body.position)};
}

void see(Memory& memory, const Here& here, const SeenFighter& body) {
    if (is_marked(memory, body, here.now())) return;
    if (memory.tracks.size() <= body.number) memory.tracks.resize(body.number + std::size_t{1});
    Track& track = memory.tracks[body.number];
    track.fighter = body.number;
    const Sighting sighting{here.now(), body.position, body.velocity, body.up, body.crouched};
    if (track.seen_now) {
        track.mirrored = is_mirrored(here, track, body);
        if (!is_more_likely(track, body)) return;
        track.sightings[track.latest] = sighting;
    } else {
        if (track.count == 0 || here.now() - track.last().tick > memory.span) track.damage = 0;
        track.mirrored = false;
        track.add(sighting);
    }
    track.seen_now = true;
    track.written_off = false;
    note_state(here, track, body);
}

void see_guardian(Memory& memory, const Here& here) {
    constexpr Tick fear = 180;  // ticks for which the bot remembers one out of sight
    const auto off = [&](const qv_sim::sim::SeenGuardian& guardian) {
        return distance(guardian.position, here.self().position);
    };
    const auto nearest = std::ranges::min_element(here.seen.guardians, {}, off);
    memory.guardian.seen_now = nearest != here.seen.guardians.end();
    if (!memory.guardian.seen_now) {
        if (!memory.guardian_now) return;
        memory.guardian_now->aims_at_me = false;
        if (here.now() - memory.guardian.last().tick > fear) memory.guardian_now.reset();
        return;
    }
    memory.guardian_now = *nearest;
    memory.guardian.spot = {nearest->room, floor_coords(here, nearest->room, nearest->position)};
    memory.guardian.add({here.now(), nearest->position, nearest->velocity, nearest->up, false});
}

void remember_loot(Memory& memory, const Here& here) {
    memory.loot.resize(here.site.arena.layouts.size());
    const Room room = here.self().room;
    auto& loot = memory.loot[room];
    loot.clear();
    for (const auto& item : here.seen.items) loot.push_back({item.kind, floor_coords(here, room, item.point)});
}

void look_around(Memory& memory, const Here& here) {
    if (memory.sight_tick == here.seen.sight_tick) return;
    memory.sight_tick = here.seen.sight_tick;
    for (auto& track : memory.tracks) track.seen_now = false;
    for (const auto& body : here.seen.fighters) see(memory, here, body);
    see_guardian(memory, here);
    remember_loot(memory, here);
}

// ---- Sounds and hits ----

void add_cue(Memory& memory, const Here& here, Vec3 direction, bool hit) {
    if (direction == Vec3{}) return;
    memory.newest_cue = static_cast<std::uint8_t>((memory.newest_cue + 1) % memory.cues.size());
    if (memory.cue_count < memory.cues.size()) ++memory.cue_count;
    memory.cues[memory.newest_cue] = {here.now(), direction, here.self().eye, hit};
    // A decoy doesn't shoot.
    for (auto& mark : memory.decoys)
        if (mark.until > here.now() && dot(direction_from(here.self().eye, mark.point), direction) > 0.97f)
            mark.until = 0;
}

bool is_of_mate(const Here& here, Vec3 direction) {
    const float least = qv_sim::geom::sin_cos_deg(here.config.perception.hearing_error).cos;
    return std::ranges::any_of(here.seen.allies, [&](const qv_sim::sim::Ally& ally) {
        return ally.in_play && !ally.fall && dot(direction_from(here.self().eye, ally.position), direction) >= least;
    });
}

void note_damage(Memory& memory, const Here& here) {
    const std::int32_t full = static_cast<std::int32_t>(here.config.fighter.max_health) * 100;
    for (const auto& dealt : here.seen.dealt) {
        Track* track = track_of(memory, dealt.target);
        if (!track) continue;
        track->expected_hits = 0;
        track->damage += dealt.amount;
        if (track->damage >= full) track->damage = 0;  // it died, and comes back with full health
    }
}

}  // namespace

void Track::add(const Sighting& sighting) {
    if (count == 0 || sighting.tick - last().tick > out_of_sight) first_seen = sighting.tick;
    latest = static_cast<std::uint8_t>((latest + 1) % sightings.size());
    sightings[latest] = sighting;
    if (count < sightings.size()) ++count;
}

void take_in(Memory& memory, const Here& here) {
    follow_turn(memory, here);
    look_around(memory, here);
    note_damage(memory, here);
    if (here.seen.hit_from) add_cue(memory, here, direction_from(here.self().eye, *here.seen.hit_from), true);
    for (const auto& sound : here.seen.sounds)
        if (!is_of_mate(here, sound.direction)) add_cue(memory, here, sound.direction, false);
}

bool is_known(const Memory& memory, const Track& track, Tick now) {
    return track.count > 0 && (track.seen_now || (!track.written_off && now - track.last().tick <= memory.span));
}

const Track* track_of(const Memory& memory, std::optional<FighterId> fighter) {
    if (!fighter || *fighter >= memory.tracks.size()) return nullptr;
    const Track& track = memory.tracks[*fighter];
    return track.count > 0 ? &track : nullptr;
}
Track* track_of(Memory& memory, std::optional<FighterId> fighter) {
    return const_cast<Track*>(track_of(std::as_const(memory), fighter));
}

Vec3 body_middle(const Here& here, const Track& track) {
    const auto& last = track.last();
    const auto& fighter = here.config.fighter;
    const float height = last.crouched || track.fallen ? fighter.crouch_height : fighter.capsule_height;
    return last.position + last.velocity * 0.2f + last.up * (height / 2);
}

float health_of(const Here& here, const Track& track) {
    return std::max(static_cast<float>(here.config.fighter.max_health) - hp(track.damage), 1.0f);
}

bool has_enemy_in(const Memory& memory, const Here& here, Room room) {
    return std::ranges::any_of(memory.tracks, [&](const Track& track) {
        return is_known(memory, track, here.now()) && !track.fallen && track.spot.room == room;
    });
}

float enemy_distance(const Memory& memory, const Here& here, Vec3 point) {
    float nearest = std::numeric_limits<float>::infinity();
    for (const auto& track : memory.tracks)
        if (is_known(memory, track, here.now()) && !track.fallen)
            nearest = std::min(nearest, distance(track.last().position, point));
    return nearest;
}

const Cue* hit_within(const Memory& memory, Tick now, Tick span) {
    return find_cue(memory, now, [&](const Cue& cue) { return cue.hit && now - cue.tick <= span; });
}

bool fires_at_others(const Memory& memory, const Here& here, const Track& track) {
    if (hit_within(memory, here.now(), 90)) return false;
    const Vec3 way = direction_from(here.self().eye, body_middle(here, track));
    return find_cue(memory, here.now(), [&](const Cue& cue) {
        return !cue.hit && here.now() - cue.tick <= 60 && dot(cue.direction, way) > 0.9f;
    });
}

bool has_stopped_firing(const Memory& memory, const Here& here, const Track& track) {
    const Vec3 way = direction_from(here.self().eye, body_middle(here, track));
    const Cue* newest = find_cue(memory, here.now(), [&](const Cue& cue) { return dot(cue.direction, way) > 0.95f; });
    return newest && here.now() - newest->tick >= 90;
}

void mark_decoy(Memory& memory, Track& track, Tick now, Tick span) {
    auto& mark = memory.decoys[memory.decoys[0].until > now ? 1 : 0];
    mark = {track.fighter, track.last().position, now + span};
    track.seen_now = false;
    track.written_off = true;
    track.expected_hits = 0;
}

}  // namespace qv_ai::bot
