#include "qv_film/hold.hpp"

#include <utility>

#include "qv_sim/config/units.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/perception.hpp"

namespace qv_film {
namespace {

using qv_base::Tick;
using qv_sim::sim::Command;
using qv_sim::sim::HandState;
using qv_sim::sim::Perception;
using qv_sim::sim::Self;

struct HeldKeysBrain final : qv_ai::bot::Brain {
    HeldKeysBrain(std::unique_ptr<Brain> by, const HeldKeys& keys) : pilot(std::move(by)), hold(keys) {}

    Command think(const Perception& seen, const qv_sim::arena::Arena& arena) override {
        Command command = pilot->think(seen, arena);
        if (hold.ability) command.ability = hold.ability;
        if (seen.phase == qv_sim::sim::MatchPhase::scramble || !seen.self.in_play) return command;

        walk(command);
        command.crouch |= hold.crouch;
        command.fire |= hold.fire;
        command.jump |= hold.jump && seen.self.grounded;
        command.strike |= hold.strike;
        command.ultimate |= hold.ultimate && seen.self.bar_full;
        if (hold.use_ability) {
            command.use_ability = seen.self.ability && !used;
            used |= command.use_ability;
        }
        if (hold.grenade) throw_grenades(seen.self, command);
        return command;
    }

    std::optional<qv_ai::bot::Activity> activity() const override { return pilot->activity(); }

    void walk(Command& command) const {
        constexpr float walking = 0.5f;
        if (hold.pace == Pace::unchanged) return;
        if (hold.pace == Pace::stand) return void(command.wish = {});
        const float speed = length(command.wish);
        const auto way = speed > 0 ? command.wish * (1 / speed) : qv_base::Vec2{0, 1};
        command.wish = hold.pace == Pace::run ? way : way * walking;
    }

    // Aims for a second between pulling the pin and throwing.
    void throw_grenades(const Self& self, Command& command) {
        constexpr Tick aiming = qv_sim::config::ticks_per_second;
        const bool live = self.hand == HandState::swinging || self.hand == HandState::held;
        aimed = live ? aimed + 1 : 0;
        command.grenade = self.hand == HandState::weapon_up && self.grenades > 0;
        if (self.hand != HandState::weapon_up) command.fire = self.hand == HandState::ready || (live && aimed < aiming);
    }

    std::unique_ptr<Brain> pilot;
    HeldKeys hold;
    bool used = false;
    Tick aimed = 0;
};

}  // namespace

std::unique_ptr<qv_ai::bot::Brain> with_held_keys(std::unique_ptr<qv_ai::bot::Brain> pilot, const HeldKeys& hold) {
    if (!hold.presses_keys()) return pilot;
    return std::make_unique<HeldKeysBrain>(std::move(pilot), hold);
}

}  // namespace qv_film
