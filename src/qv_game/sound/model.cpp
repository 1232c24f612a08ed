#include "qv_game/sound/model.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <limits>

#include "qv_film/film.hpp"
#include "qv_film/run.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_game::sound {

namespace {

constexpr float near_enough = 3;     // metres: equal sounds that are closer are merged
constexpr float wall_cutoff = 900;   // Hz
constexpr float wall_share = 0.6f;   // of the gain: what a wall lets through
constexpr float own_priority = 2;    // a player must hear what he does himself
constexpr float down_share = 0.5f;   // of the loops' gain, for a fighter who is down
constexpr float before_wall = 0.3f;  // metres: an impact on a wall is still on this side of it
constexpr float head = 1.5f;         // metres over the feet

bool is_near(const Request& a, const Request& b) {
    return a.place && b.place && distance(*a.place, *b.place) < near_enough;
}

// Where a request is heard from: its place, or the middle of a fighter who stands there.
Vec3 source_of(const Sim& sim, const Request& request) {
    return request.fighter ? *request.place + sim.fighters[*request.fighter].motion.up * (head / 2) : *request.place;
}

bool is_behind_wall(const Moment& moment, Vec3 source) {
    Vec3 ear = moment.ears.place;
    if (moment.ears.fighter) {  // not the camera's, which looks over a shoulder
        const auto& motion = moment.sim.fighters[*moment.ears.fighter].motion;
        ear = motion.position + motion.up * head;
    }
    const Vec3 way = ear - source;
    const float far = length(way);
    if (far <= before_wall) return false;
    return !qv_sim::arena::line_clear(site(moment.sim), qv_sim::arena::For::Sound, source + way * (before_wall / far),
                                      ear);
}

std::string counts_text(const std::map<std::string, std::uint32_t>& counts) {
    std::string text;
    for (const auto& [id, count] : counts) text += fmt::format(" {}={}", id, count);
    return text;
}

}  // namespace

Model::Model(std::vector<Sound> sounds, const Volumes& volumes, std::uint64_t seed, bool logs)
    : mixer_(std::move(sounds), volumes, logs) {
    std::vector<Order> none;
    mixer_.reset(seed, none);
}

void Model::reset(std::uint64_t seed, std::vector<Order>& orders) {
    mixer_.reset(seed, orders);
    triggers_ = {};
    loops_.clear();
    too_far_.clear();
    fast_muted_ = 0;
    last_.reset();
}

std::uint32_t Model::merge(std::vector<Request>& requests) {
    std::vector<Request> kept;
    for (const Request& request : requests) {
        const auto same = [&](std::size_t back) {
            return kept.size() >= back && kept[kept.size() - back].sound == request.sound;
        };
        if (same(1) && (!request.place || is_near(kept.back(), request) || same(2))) continue;
        kept.push_back(request);
    }
    const auto left_out = static_cast<std::uint32_t>(requests.size() - kept.size());
    requests = std::move(kept);
    return left_out;
}

// Plays the sounds that the film's text asks for.
void Model::play_film(const Moment& moment, Triggers::Heard& heard) const {
    const Tick now = moment.sim.tick;
    for (const qv_film::Entry& entry : moment.film->entries) {
        const auto* cue = std::get_if<qv_film::SoundCue>(&entry.what);
        if (cue == nullptr || now < entry.tick || now - entry.tick >= std::max(cue->ticks, Tick{1})) continue;
        const auto sound = mixer_.find(cue->sound);
        if (!sound) continue;
        if (mixer_.sounds[*sound].looped && cue->ticks > 0) {
            heard.loops.push_back({cue->sound, cue->volume, 1});
            continue;
        }
        const Tick since = now - entry.tick;
        if (since > 0 && (cue->every == 0 || since % cue->every != 0)) continue;
        Request request{.sound = cue->sound, .gain = cue->volume};
        if (cue->at && cue->at->room)
            request.place = qv_film::point_in_room(*moment.sim.arena, moment.sim.cube, *cue->at->room, cue->at->at);
        heard.requests.push_back(request);
    }
}

void Model::step(const Moment& moment, std::vector<Order>& orders) {
    const Tick now = moment.sim.tick;
    if (last_ && now < *last_) last_.reset();
    mixer_.forget_ended(now);

    Triggers::Heard heard = triggers_.listen(moment);
    if (moment.film != nullptr) play_film(moment, heard);
    if (moment.muted) {
        fast_muted_ += static_cast<std::uint32_t>(heard.requests.size());
        heard.requests.clear();
    }
    mixer_.merged += merge(heard.requests);
    std::vector<Decision> decisions;
    for (const Request& request : heard.requests)
        if (const auto decision = decide(moment, request)) decisions.push_back(*decision);
    mixer_.apply(now, std::move(decisions), orders);

    // Loops that are no longer wanted fade out.
    for (Loop& loop : loops_)
        if (std::ranges::none_of(
                heard.loops, [&](const WantedLoop& wanted) { return mixer_.sounds[loop.sound].id == wanted.sound; }))
            heard.loops.push_back({mixer_.sounds[loop.sound].id, 0, loop.ramp});
    for (const WantedLoop& wanted : heard.loops) set_loop_target(now, wanted, moment.muted);
    const float factor = moment.sim.fighters[moment.viewed].is_standing() ? 1 : down_share;
    for (Loop& loop : loops_) fade(now, loop, factor, orders);

    mixer_.peak = std::max(mixer_.peak, mixer_.voices.size());
    last_ = now;
}

std::optional<Decision> Model::decide(const Moment& moment, const Request& request) {
    const auto number = mixer_.find(request.sound);
    if (!number) return {};
    const Sound& sound = mixer_.sounds[*number];
    Decision decision{.sound = *number, .gain = mixer_.volumes.of(sound.category) * request.gain};
    if (sound.spatial && request.place) {
        const Ears& ears = moment.ears;
        const Vec3 source = source_of(moment.sim, request);
        const Vec3 way = in_picture(moment.frame, source) - ears.place;
        decision.own = request.fighter && request.fighter == ears.fighter;
        decision.distance = decision.own ? 0 : length(way);
        decision.towards = Vec3{dot(way, cross(ears.ahead, ears.up)), dot(way, ears.up), dot(way, ears.ahead)};
        if (decision.distance >= sound.range) {
            ++too_far_[sound.id];
            return {};
        }
        const float share = 1 - decision.distance / sound.range;
        decision.gain *= share * share;
        if (!decision.own && is_behind_wall(moment, source)) {
            decision.way = "wall";
            decision.cutoff = wall_cutoff;
            decision.gain *= wall_share;
        }
    }
    decision.priority = decision.gain * (decision.own ? own_priority : 1);
    return decision;
}

void Model::set_loop_target(Tick now, const WantedLoop& wanted, bool muted) {
    const auto number = mixer_.find(wanted.sound);
    if (!number) return;
    auto loop = std::ranges::find(loops_, *number, &Loop::sound);
    if (loop == loops_.end()) loop = loops_.insert(loop, Loop{.sound = *number});
    const float target = muted ? 0 : wanted.level;
    loop->ramp = wanted.ramp;
    if (std::abs(target - loop->target) <= 0.000001f) return;
    loop->target = target;
    mixer_.log_line(now, fmt::format("fade {} -> {:.2f}", wanted.sound, target));
}

void Model::fade(Tick now, Loop& loop, float factor, std::vector<Order>& orders) {
    const Sound& sound = mixer_.sounds[loop.sound];
    const float most = 1 / static_cast<float>(std::max(loop.ramp, Tick{1}));
    loop.level += std::clamp(loop.target - loop.level, -most, most);
    const float gain = mixer_.volumes.of(sound.category) * factor * loop.level;
    if (loop.on && loop.level <= 0) {
        loop.on = false;
        std::erase_if(mixer_.voices, [&](const Mixer::Voice& voice) { return voice.number == loop.voice; });
        mixer_.log_line(now, fmt::format("loop- {} voice={}", sound.id, loop.voice));
        orders.push_back(engine::sound::Stop{loop.voice});
    } else if (loop.on && std::abs(gain - loop.gain) > 0.0001f) {
        loop.gain = gain;
        orders.push_back(engine::sound::Gain{loop.voice, gain});
    } else if (!loop.on && loop.level > 0) {
        loop.on = true;
        loop.voice = mixer_.next_voice++;
        loop.gain = gain;
        mixer_.voices.push_back({.number = loop.voice, .sound = loop.sound, .start = now});
        mixer_.log_line(now, fmt::format("loop+ {} voice={}", sound.id, loop.voice));
        orders.push_back(engine::sound::Loop{loop.voice, loop.sound, gain});
    }
}

void Model::repeat_loops(std::vector<Order>& orders) const {
    for (const Loop& loop : loops_)
        if (loop.on) orders.push_back(engine::sound::Loop{loop.voice, loop.sound, loop.gain});
}

void Model::play_interface(std::string_view name, Tick now, std::vector<Order>& orders) {
    const auto number = mixer_.find(name);
    if (!number) return;
    mixer_.apply(now,
                 {Decision{.sound = *number,
                           .gain = mixer_.volumes.of(mixer_.sounds[*number].category),
                           .priority = std::numeric_limits<float>::max(),
                           .own = true}},
                 orders);
}

std::string Model::summary() const {
    return fmt::format(
        "summary:{} | too far:{} | peak_voices={} merged={} dropped={} gave_way={} choked={} fast_muted={} hidden={}",
        counts_text(mixer_.plays), counts_text(too_far_), mixer_.peak, mixer_.merged, mixer_.dropped, mixer_.gave_way,
        mixer_.choked, fast_muted_, triggers_.hidden);
}

}  // namespace qv_game::sound
