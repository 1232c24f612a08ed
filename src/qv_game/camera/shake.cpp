#include "qv_game/camera/shake.hpp"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "qv_show/happened.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game {

namespace {

using qv_sim::config::Weapon;

constexpr float decay_ticks = 9;    // ticks in which a jolt loses most of its strength
constexpr float longest = 45;       // ticks
constexpr float blast_reach = 14;   // metres
constexpr float strongest = 0.05f;  // radians, of all together

// A layer of the Cube breaks loose or locks in. It is felt everywhere, and most of all by those who ride on it.
float slam(const TapeFrame& frame, const qv_cube::Move& move, Vec3 feet) {
    constexpr float on_it = 0.034f, beside = 0.018f, anywhere = 0.006f, reach = 14;  // metres from the cut
    const auto& shape = frame.shape;
    const float at = feet[move.axis];
    if (qv_sim::geom::layer_at(shape, at) == move.layer) return on_it;
    float away = reach;
    for (const int border : {move.layer + 0, move.layer + 1})
        if (border > 0 && border < shape.size) away = std::min(away, std::abs(at - cut(shape, border)));
    return anywhere + (beside - anywhere) * (1 - away / reach);
}

float jolt_of(const Event& event, const TapeFrame& frame, FighterId viewed) {
    const Body& body = frame.fighters[viewed];
    if (const auto* blast = std::get_if<GrenadeExploded>(&event))
        return 0.045f * std::max(1 - distance(in_picture(frame, blast->point), body.feet) / blast_reach, 0.0f);
    if (const auto* harm = std::get_if<Damaged>(&event); harm && harm->fighter == viewed && is_blow(*harm))
        return std::min(0.006f + static_cast<float>(harm->amount) * 4e-6f, 0.025f);  // hundredths of an HP
    if (const auto* start = std::get_if<TwistTurning>(&event)) return 0.6f * slam(frame, start->move, body.feet);
    if (const auto* end = std::get_if<TwistDone>(&event)) return slam(frame, end->move, body.feet);
    if (const auto* shot = std::get_if<Shot>(&event); shot && shot->fighter == viewed) {
        if (shot->weapon == Weapon::Shotgun || shot->weapon == Weapon::Railgun) return 0.011f;
        return shot->weapon == Weapon::Rifle ? 0.007f : 0.003f;
    }
    return 0;
}

}  // namespace

float shake(std::span<const TimedEvent> log, const TapeFrame& frame, FighterId viewed) {
    const float now = frame.now();
    float roll = 0;
    for (const TimedEvent& happened : std::views::reverse(log)) {
        const float age = now - static_cast<float>(happened.tick);
        if (age > longest) break;
        if (age < 0) continue;
        const float sign = happened.tick % 2 == 0 ? 1.0f : -1.0f;
        roll += sign * jolt_of(happened.event, frame, viewed) * std::exp(-age / decay_ticks) * std::cos(0.75f * age);
    }
    if (frame.turning && turns(frame, frame.fighters[viewed].feet)) {
        // Stone grinds on stone, hardest in the middle of the turn.
        const float way = frame.turning->done, strength = 0.0035f * std::min(8 * way * (1 - way), 1.0f);
        roll += strength * (std::sin(1.1f * now) + 0.6f * std::sin(1.73f * now));
    }
    return std::clamp(roll, -strongest, strongest);
}

}  // namespace qv_game
