#include "qv_game/input/intent.hpp"

#include <algorithm>
#include <cmath>

#include "engine/math.hpp"
#include "qv_sim/geom/trig.hpp"

namespace qv_game {

namespace {

using qv_sim::sim::Command;
using enum Control;

constexpr std::uint8_t trigger_ticks = 1 + 12;  // a press that comes a moment too early is not lost
constexpr float steepest = 85;                  // degrees, of the view
constexpr float full_stick = 0.9f;              // beyond it the fighter runs

// A fighter walks unless it is told to run; `walk` is the length of a wish to walk.
Vec2 wish_of(const Intent& intent, float walk, auto on) {
    const Vec2 keys{static_cast<float>(on(right)) - static_cast<float>(on(left)),
                    static_cast<float>(on(forward)) - static_cast<float>(on(back))};
    if (const float size = length(keys); size > 0) return keys * ((on(run) ? 1 : walk) / size);
    const float tilt = length(intent.walk);
    if (tilt > full_stick) return intent.walk * (1 / tilt);
    return intent.walk * (walk / full_stick);
}

}  // namespace

void take(Intent& intent, const Controls& controls) {
    intent.held = controls.all.held;
    intent.pressed |= controls.all.pressed;
    intent.walk = controls.walk;
    if (controls.pressed(fire)) intent.trigger_left = trigger_ticks;
}

Command wanted(const Intent& intent, float walk, bool holds_trigger) {
    const auto pressed = [&](Control control) { return intent.pressed[Controls::index(control)]; };
    const auto on = [&](Control control) { return intent.held[Controls::index(control)] || pressed(control); };
    Command command;
    command.wish = wish_of(intent, walk, on);
    command.jump = on(jump);
    command.fire = (holds_trigger && on(fire)) || intent.trigger_left > 0;
    command.crouch = on(crouch);
    command.reload = pressed(reload);
    command.use_ability = pressed(ability);
    command.ultimate = pressed(ultimate);
    command.grenade = pressed(grenade);
    command.strike = pressed(strike);
    command.wave = pressed(wave);
    command.weapon = intent.new_weapon;
    constexpr std::size_t slots = Controls::index(weapon_6) - Controls::index(weapon_1) + 1;
    static_assert(slots == qv_sim::config::weapon_count, "every weapon has a key");
    for (std::uint8_t slot = 0; slot < slots; ++slot)
        if (intent.pressed[Controls::index(weapon_1) + slot]) command.weapon = static_cast<std::uint8_t>(slot + 1);
    command.twist = intent.twist;
    return command;
}

void spend_presses(Intent& intent) {
    intent.pressed.reset();
    intent.twist.reset();
    intent.new_weapon = 0;
    if (intent.trigger_left > 0) --intent.trigger_left;
}

void turn_view(Intent& intent, Vec3 up, Vec2 degrees) {
    const auto frame = qv_sim::geom::frame_basis(up, intent.view);
    const float height = std::asin(std::clamp(dot(intent.view, up), -1.0f, 1.0f));
    const float limit = engine::radians(steepest);
    const float pitch = std::clamp(height + engine::radians(degrees.y), -limit, limit);
    const float yaw = engine::radians(degrees.x);
    const Vec3 flat = frame.forward * std::cos(yaw) + frame.side * std::sin(yaw);
    intent.view = engine::normalized(flat * std::cos(pitch) + up * std::sin(pitch));
}

}  // namespace qv_game
