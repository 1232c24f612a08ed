#include <algorithm>
#include <array>
#include <string>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/lines.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/sim/sim.hpp"

// The banner that says what the Cube does next.
namespace qv_sim::mode {

namespace {

using config::Biome;
using config::GameMode;

constexpr Tick last_moments = 300;  // before sudden death

struct FaceName {
    Biome biome{};
    std::string_view name;
};
// A face is named after the biome with the most rooms on it; in a tie, the first one here wins.
constexpr std::array face_names{
    FaceName{Biome::Regolith, "Regolith"},
    FaceName{Biome::Mycelium, "Mycelium"},
    FaceName{Biome::Forest, "Forest"},
    FaceName{Biome::Lagoon, "Lagoon"},
    FaceName{Biome::Forge, "Forge"},
    FaceName{Biome::CrystalCanyon, "Crystal Canyon"},
    FaceName{Biome::Garden, "Blooming Garden"},
    FaceName{Biome::QuantumField, "Quantum Field"},
    FaceName{Biome::ServerRoom, "Server Room"},
    FaceName{Biome::Reactor, "Reactor"},
    FaceName{Biome::Abode, "Abode"},
    FaceName{Biome::Labyrinth, "Labyrinth"},
};

struct Banner {
    Sim& sim;
    Tick first = 0;  // nothing is shown before the fight begins

    void say(LineStyle style, std::string_view text, Tick counts_to, Tick from, Tick until) const {
        from = std::max(from, first);
        if (from >= until) return;
        game::show_line(sim, {.slot = LineSlot::banner,
                              .style = style,
                              .text = text,
                              .numbers = {{LiveKind::time_left, 0, counts_to}},
                              .from = from,
                              .until = until});
    }

    // Plain at first, then as a warning.
    void count_down(std::string_view text, Tick warning, Tick until) const {
        say(LineStyle::plain, text, until, first, warning);
        say(LineStyle::warning, text, until, warning, until);
    }

    void tell(const Twist& twist) const {
        const bool outer = twist.move.layer == 0 || twist.move.layer + 1 == sim.cube.size;
        count_down(outer ? "Layer turns in {}" : "Middle layer turns in {}", twist.warn, twist.seal);
        say(LineStyle::turning, outer ? "Layer is turning — {} left" : "Middle layer is turning — {} left",
            twist.commit, twist.seal, twist.commit);
    }

    void tell(const Blackout& blackout) const { count_down(text_of(blackout), blackout.flicker, blackout.at); }
    void tell(const SuddenDeathAt& death) const {
        count_down("Sudden death in {}", qv_base::ticks_between(last_moments, death.at), death.at);
    }
    void tell(const NothingAhead&) const {}

    std::string text_of(const Blackout& blackout) const {
        for (const auto face : qv_cube::all_faces)
            if (qv_cube::rooms_on_face(sim.cube, face) == blackout.rooms)
                return std::string(name_of_rooms(blackout.rooms)) + " face goes dark in {}";
        return "Rooms go dark in {}";
    }

    std::string_view name_of_rooms(const RoomSet& rooms) const {
        const auto count = [&](const FaceName& face) {
            return std::ranges::count(rooms, face.biome, [&](Room room) { return sim.arena->layouts[room].biome; });
        };
        return std::ranges::max_element(face_names, {}, count)->name;
    }
};

}  // namespace

void show_forecast(Sim& sim, const Ahead& ahead) {
    if (!traits_of(sim.mode->kind).multiplayer) return;
    game::remove_line(sim, LineSlot::banner, std::nullopt);

    const auto& plan = sim.mode->plan;
    const Banner banner{sim, std::max(sim.tick, plan.scramble_end)};
    if (sim.tick < plan.scramble_end)
        game::show_line(sim, {.slot = LineSlot::banner,
                              .text = "The Cube is scrambling — fight in {}",
                              .numbers = {{LiveKind::time_left, 0, plan.scramble_end}},
                              .until = plan.scramble_end});
    std::visit([&](const auto& next) { banner.tell(next); }, ahead);
    if (phase_at(plan, banner.first) == MatchPhase::sudden_death)
        game::show_line(sim, {.slot = LineSlot::banner,
                              .style = LineStyle::sudden_death,
                              .text = "SUDDEN DEATH — health drains, no healing",
                              .from = banner.first});
}

}  // namespace qv_sim::mode
