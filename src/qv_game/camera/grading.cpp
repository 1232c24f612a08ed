#include "qv_game/camera/grading.hpp"

#include <cmath>

#include "qv_base/table.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

namespace {

constexpr float lamplit = 0.5f;  // stops over starlight

// By biome: warm above 0, cool below; magenta above 0, green below.
struct Tone {
    float temperature = 0, tint = 0;
};
constexpr qv_base::Table<qv_sim::config::Biome, Tone> tones{{{0, -0.16f},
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
    const Tone tone = tones[sim.arena->layouts[room].biome];
    const bool lit = sim.lit.has(room);
    return {lit ? lamplit : 0, tone.temperature, tone.tint, lit ? 1 : only_stars};
}

void adapt(float& seen, float light, std::optional<float> seconds) {
    seen += (light - seen) * (seconds ? 1 - std::exp(-2 * *seconds) : 1);
}

void grade(engine::render::Grading& grading, const RoomLight& light, std::optional<float> seconds) {
    adapt(grading.exposure, light.exposure, seconds);
    adapt(grading.temperature, light.temperature, seconds);
    adapt(grading.tint, light.tint, seconds);
}

}  // namespace qv_game
