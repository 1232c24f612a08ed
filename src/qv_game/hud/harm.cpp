#include "qv_game/hud/harm.hpp"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>

#include "qv_game/hud/feed.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

namespace {

constexpr float full_circle = 2 * std::numbers::pi_v<float>;
constexpr float strongest = 50;  // points; more harm flashes no brighter

Tick age(const Scene& scene, Tick tick) { return scene.sim.tick > tick ? scene.sim.tick - tick : 0; }

// Where a grenade went off that hurt somebody in this tick.
std::optional<Vec3> blast_of(std::span<const TimedEvent> log, Tick tick, FighterId thrower) {
    for (const TimedEvent& happened : log | std::views::reverse)
        if (const auto* blast = std::get_if<GrenadeExploded>(&happened.event);
            blast && happened.tick == tick && blast->fighter == thrower)
            return blast->point;
    return {};
}

// In the picture; none for harm that comes from everywhere.
std::optional<Vec3> source_of(const Scene& scene, std::span<const TimedEvent> log, Tick tick, const Cause& cause) {
    if (cause.kind == CauseKind::grenade)
        if (const auto point = blast_of(log, tick, cause.fighter)) return in_picture(scene.frame, *point);
    if (cause.kind == CauseKind::guardian) {
        const auto& guardians = scene.frame.guardians;
        const auto found = std::ranges::find(guardians, cause.guardian.value, &Body::number);
        return found == guardians.end() ? std::nullopt : std::optional(found->feet + found->up);
    }
    if (cause.fighter >= scene.frame.fighters.size() || cause.fighter == scene.viewed) return {};
    const Body& body = scene.frame.fighters[cause.fighter];
    return body.known ? std::optional(body.feet + body.up) : std::nullopt;
}

// From the viewed fighter; none for what is right above or below it.
std::optional<Vec3> way_to(const Scene& scene, Vec3 point) {
    const Body& own = scene.frame.fighters[scene.viewed];
    const Vec3 way = point - (own.feet + own.up);
    const float far = length(way);
    if (far <= 0) return {};
    const Vec3 unit = way / far;
    if (length(unit - own.up * dot(unit, own.up)) < 0.5f) return {};
    return unit;
}

float bearing_of(const Scene& scene, Vec3 way) {
    const Vec3 up = scene.frame.fighters[scene.viewed].up;
    const Vec3 ahead = engine::rotate(scene.eye.place.rotation, {0, 0, -1}), level = ahead - up * dot(ahead, up);
    return std::atan2(dot(way, cross(level, up)), dot(way, level));
}

}  // namespace

std::vector<HurtArrow> arrows_of(const Scene& scene, std::span<const TimedEvent> log) {
    constexpr Tick shown_for = 80;
    constexpr std::size_t most = 4;
    std::vector<HurtArrow> arrows;
    FighterSet told;
    for (const TimedEvent& happened : log | std::views::reverse) {
        const auto* harm = std::get_if<Damaged>(&happened.event);
        const Tick old = age(scene, happened.tick);
        if (!harm || harm->fighter != scene.viewed || old >= shown_for || arrows.size() == most) continue;
        const FighterId from = harm->cause.fighter;
        if (!is_aimed(harm->cause) || told.has(from)) continue;
        const auto source = source_of(scene, log, happened.tick, harm->cause);
        if (!source) continue;
        told.add(from);
        const Vec3 way = *source - scene.frame.fighters[scene.viewed].feet;
        arrows.push_back({bearing_of(scene, way), 1 - static_cast<float>(old) / shown_for});
    }
    return arrows;
}

void Harm::add(Tick tick, std::optional<Vec3> direction, float points) {
    constexpr float fades_in = 18;
    const float left = std::exp(-static_cast<float>(tick > last ? tick - last : 0) / fades_in);
    directed = directed * left;
    directed_points *= left;
    undirected_points *= left;
    last = tick;
    if (direction) directed = directed + *direction * points;
    (direction ? directed_points : undirected_points) += points;
}

std::optional<Vec3> Harm::direction() const {
    const float together = length(directed);
    if (together <= directed_points / 2 || together <= undirected_points) return {};
    return directed / together;
}

Harm harm_of(const Scene& scene, std::span<const TimedEvent> log) {
    Harm harm;
    for (const TimedEvent& happened : log) {
        const auto* hit = std::get_if<Damaged>(&happened.event);
        if (!hit || hit->fighter != scene.viewed || hit->amount <= 0) continue;
        const auto source = source_of(scene, log, happened.tick, hit->cause);
        harm.add(happened.tick, source ? way_to(scene, *source) : std::nullopt, static_cast<float>(hit->amount) / 100);
    }
    return harm;
}

std::array<float, flash_count> flashes(float points, std::optional<float> bearing) {
    std::array<float, flash_count> lit{};
    const float strength = std::clamp(points / strongest, 0.0f, 1.0f);
    // Harm in tiny amounts hardly shows.
    constexpr float wound = 4;  // points
    const float glow = 0.35f * std::min(points / wound, 1.0f) + 0.5f * strength;
    if (!bearing) {
        lit.fill(glow * 0.8f);
        return lit;
    }
    // Strong harm lights one spot more.
    const auto count = std::lround(flash_count * (0.25f + strength / 12));
    std::array<std::pair<float, std::size_t>, flash_count> spots;
    for (std::size_t i = 0; i < flash_count; ++i)
        spots[i] = {std::abs(std::remainder(static_cast<float>(i) / flash_count * full_circle - *bearing, full_circle)),
                    i};
    std::ranges::sort(spots);
    for (const auto& [off, spot] : std::span(spots).first(static_cast<std::size_t>(count)))
        lit[spot] = glow * (1 - off / full_circle * 2);
    return lit;
}

std::array<float, flash_count> flashes_of(const Scene& scene, std::span<const TimedEvent> log) {
    constexpr float shown_for = 36;
    const Harm harm = harm_of(scene, log);
    const float passed = static_cast<float>(age(scene, harm.last)) / shown_for;
    if (harm.last == 0 || passed >= 1) return {};
    const auto way = harm.direction();
    auto lit = flashes(harm.directed_points + harm.undirected_points,
                       way ? std::optional(bearing_of(scene, *way)) : std::nullopt);
    for (float& spot : lit) spot *= 1 - passed * passed * (3 - 2 * passed);
    return lit;
}

float wall_wash(const Scene& scene, std::span<const TimedEvent> log) {
    constexpr float strength = 0.6f, clears = 18;  // ticks
    if (!fighters::is_in_first_person(scene, scene.viewed)) return 0;
    for (const TimedEvent& happened : log | std::views::reverse) {
        const auto* passed = std::get_if<WallPassed>(&happened.event);
        if (!passed || passed->fighter != scene.viewed) continue;
        const float left = 1 - (static_cast<float>(age(scene, happened.tick)) - scene.frame.gap) / clears;
        return strength * smooth(left);
    }
    return 0;
}

}  // namespace qv_game
