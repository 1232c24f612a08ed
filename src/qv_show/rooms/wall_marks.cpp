#include "qv_show/rooms/wall_marks.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "qv_show/biomes.hpp"
#include "qv_show/rooms/noise.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec3;
using engine::Vec4;
using qv_sim::config::Biome;

// sRGB.
constexpr std::array<Vec3, qv_sim::config::biome_count> heaps{{
    {0.27f, 0.44f, 0.13f},  // Forest: moss
    {0.86f, 0.8f, 0.64f},   // Lagoon: sand
    {0.2f, 0.15f, 0.15f},   // Forge: ash
    {0.86f, 0.53f, 0.28f},  // Crystal Canyon: sand
    {0.78f, 0.68f, 0.24f},  // Mycelium: spores
    {0.74f, 0.76f, 0.8f},   // Regolith: frost
    {0.82f, 0.45f, 0.56f},  // Blooming Garden: petals
    {0.36f, 0.26f, 0.72f},  // Quantum Field: rime
    {0.16f, 0.42f, 0.38f},  // Server Room: dust
    {0.6f, 0.52f, 0.24f},   // Reactor: its own dust
    {0.16f, 0.12f, 0.24f},  // Abode: soot
    {0.82f, 0.66f, 0.45f}   // Labyrinth: sand
}};

Vec3 heap_of(Biome biome) { return linear(heaps[static_cast<std::size_t>(biome)]); }

// A third of the room's own light, and as bright as white.
Vec3 light_of(Biome biome) {
    const Vec3 light = linear(look_of(biome).light);
    return (light * (1 / dot(light, {0.2126f, 0.7152f, 0.0722f})) + Vec3{2, 2, 2}) / 3;
}

}  // namespace

engine::scene::Material wall_material(Biome biome, float wall_height, bool living) {
    engine::scene::Material metal;
    metal.metallic = 0.25f;
    if (!living) return metal;
    metal.stages.fragment = "wall";
    metal.custom[0] = engine::with_w(heap_of(biome), wall_height);
    metal.custom[1] = engine::with_w(light_of(biome), 0);
    return metal;
}

void paint_mark(engine::asset::Mesh& wall, Biome biome, float wall_height) {
    constexpr float highest = 0.46f;  // metres
    const Vec3 heap = heap_of(biome), light = light_of(biome);
    for (std::size_t i = 0; i < wall.positions.size(); ++i) {
        Vec4& colour = wall.colours[i];
        const float share = colour.w, along = dot(wall.positions[i], {7.3f, 5.1f, 3.7f});
        const float covered =
            std::clamp(1 - share * wall_height / highest, 0.0f, 1.0f) * (0.75f + 0.25f * std::sin(along));
        const Vec3 own = xyz(colour), lit = Vec3{1, 1, 1} + (light - Vec3{1, 1, 1}) * eased(0.3f, 0.95f, share);
        const Vec3 shown = own + (heap - own) * covered;
        colour = {shown.x * lit.x, shown.y * lit.y, shown.z * lit.z, 1};
    }
}

}  // namespace qv_show::rooms
