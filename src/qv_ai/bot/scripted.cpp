#include "qv_ai/bot/scripted.hpp"

#include <array>
#include <cstddef>

#include "qv_base/vec.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/perception.hpp"

namespace qv_ai::bot {

namespace {

using qv_base::Vec3;
using qv_sim::config::Weapon;
using qv_sim::rng::Stream;
using qv_sim::sim::Command;
using qv_sim::sim::Self;

Vec3 random_direction(Stream& stream, const Self& self) {
    const auto [forward, side] = qv_sim::geom::frame_basis(self.up, self.facing);
    for (;;) {
        const float a = 2 * stream.unit() - 1, b = 2 * stream.unit() - 1;
        const float square = a * a + b * b;
        if (!(square > 0.01f && square <= 1)) continue;
        const Vec3 direction = forward * a + side * b;
        return direction / length(direction);
    }
}

void wander(ScriptedBrain& brain, const Self& self, Command& command) {
    command.wish = {0, 1};
    if (brain.turn_left == 0) {
        command.look = random_direction(brain.stream, self);
        brain.turn_left = 30 + brain.stream.below(91);
    }
    --brain.turn_left;
    command.jump = brain.stream.below(120) == 0;
}

// Any firearm that still has rounds, now and then the sword; without rounds always the sword.
Weapon random_weapon(Stream& stream, const Self& self) {
    std::array<Weapon, qv_sim::config::weapon_count> loaded{};
    std::uint32_t count = 0;
    for (std::size_t i = 0; i < self.guns.size(); ++i)
        if (const auto& gun = self.guns[i]; gun && gun->loaded + gun->reserve > 0)
            loaded[count++] = static_cast<Weapon>(i + 1);
    if (count == 0 || stream.next_u64() >> 61 == 0) return Weapon::Sword;
    return loaded[stream.below(count)];
}

void fire_bursts(ScriptedBrain& brain, const Self& self, Command& command) {
    if (brain.burst_left == 0 && brain.stream.below(90) == 0) brain.burst_left = 20 + brain.stream.below(71);
    if (brain.burst_left > 0) {
        --brain.burst_left;
        command.fire = true;
    }
    command.reload = brain.stream.below(300) == 0;
    const bool turned = !(command.look == Vec3{});
    if (turned && brain.stream.below(3) == 0)
        command.weapon = static_cast<std::uint8_t>(1 + static_cast<int>(random_weapon(brain.stream, self)));
}

}  // namespace

ScriptedBrain scripted_brain(Pilot pilot, std::uint64_t seed, qv_sim::sim::FighterId fighter) {
    return {pilot, Stream::from_seed(seed, fighter + 17)};
}

Command think(ScriptedBrain& brain, const qv_sim::sim::Perception& perception) {
    Command command;
    if (brain.pilot != Pilot::Wander && brain.pilot != Pilot::Gunner) return command;
    wander(brain, perception.self, command);
    if (brain.pilot == Pilot::Gunner) fire_bursts(brain, perception.self, command);
    return command;
}

}  // namespace qv_ai::bot
