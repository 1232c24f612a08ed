#include "qv_game/camera/grading.hpp"

#include <array>
#include <cmath>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

namespace {

constexpr float lamplit = 0.25f;  // stops over starlight

// By biome: warm above 0, cool below; magenta above 0, green below.
struct Tone {
    float temperature = 0, tint = 0;
};
constexpr std::array<Tone, qv_sim::config::biome_count> tones{{{0, -0.16f},
                                                               {-0.2f, 0},
                                                               {0.2f, 0.04f},
                                                               {0.16f, 0},
                                                               {0.08f, -0.08f},
                                                               {-0.06f, 0},
                                                               {0.04f, 0.16f},
                                                               {-0.12f, 0.12f},
                                                               {-0.16f, -0.08f},
                                                               {0.08f, -0.04f},
                                                               {-0.2f, 0.04f},
                                                               {0.16f, 0.02f}}};

}  // namespace

RoomLight room_light(const Sim& sim, qv_cube::Room room, const Eye& eye) {
    if (eye.outside >= 0.5f) return {};
    const Tone tone = tones[static_cast<std::size_t>(sim.arena->layouts[room].biome)];
    return {sim.lit.has(room) ? lamplit : 0, tone.temperature, tone.tint};
}

void grade(engine::render::Grading& grading, const RoomLight& light, std::optional<float> seconds) {
    const float share = seconds ? 1 - std::exp(-2 * *seconds) : 1;
    grading.exposure += (light.exposure - grading.exposure) * share;
    grading.temperature += (light.temperature - grading.temperature) * share;
    grading.tint += (light.tint - grading.tint) * share;
}

}  // namespace qv_game
