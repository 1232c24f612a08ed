#pragma once

#include <vector>

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

// The creation of the world: light sweeps along the three axes, cuts the layers, and in a flash the Cube is there.
namespace qv_show::effects {

inline constexpr float genesis_light_start = 0.1f;   // from here on some light is visible
inline constexpr float genesis_flash_start = 0.55f;  // and from here on the Cube

struct GenesisPiece {
    enum class Kind : std::uint8_t { beam, trail, band, plate, flare } kind{};
    engine::Transform place;
    float light = 0;
};
// `height`: of the outline above the floors; `created`: progress from 0 to 1.
std::vector<GenesisPiece> genesis_pieces(const qv_sim::geom::Shape& shape, float height, float created);

void show_genesis(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::effects
