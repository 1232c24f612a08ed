#include "qv_show/rooms/floor/ground_pictures.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "qv_show/rooms/noise.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show::rooms {

namespace {

using engine::asset::Image;

struct Texel {
    Vec3 colour;       // linear
    float height = 0;  // metres
};

Vec3 mix(Vec3 a, Vec3 b, float share) { return a + (b - a) * share; }

// A grid of tiles: which one a place is on, and how far from its nearest edge, in tiles.
struct Tile {
    int column = 0, row = 0;
    float edge = 0;
    Vec2 inside;
};
Tile tile_at(Vec2 at, int across) {
    const Vec2 p = at * static_cast<float>(across);
    Tile tile{static_cast<int>(std::floor(p.x)), static_cast<int>(std::floor(p.y))};
    tile.inside = {p.x - std::floor(p.x), p.y - std::floor(p.y)};
    tile.edge = std::min({tile.inside.x, 1 - tile.inside.x, tile.inside.y, 1 - tile.inside.y});
    return tile;
}

// Distorts a position, so that straight edges and the grid of the noise become natural lines.
Vec2 bent(Vec2 at, std::uint32_t s) {
    return at + Vec2{hills(8, 2, s ^ 8, at) - 0.5f, hills(8, 2, s ^ 9, at) - 0.5f} * 0.09f +
           Vec2{hills(32, 2, s ^ 10, at) - 0.5f, hills(32, 2, s ^ 11, at) - 0.5f} * 0.02f;
}

// ---- One rule for each biome. Layers of noise are told apart by the number that their seed is mixed with.

// Grass over earth that shows in patches, and a fallen leaf here and there.
Texel forest(Vec2 at, std::uint32_t s) {
    const float blades = hills(48, 3, s ^ 1, at), grain = hills(128, 2, s ^ 2, at);
    // Two grids at an angle to each other hide both.
    const Vec2 away = bent(at, s), across{away.x + away.y, away.x - away.y};
    const float thin = 0.5f * (hills(5, 2, s ^ 3, away) + hills(4, 2, s ^ 6, across)),
                torn = hills(16, 3, s ^ 4, across);
    const float bare = smooth(0, 0.05f, thin + (torn - 0.5f) * 0.2f - 0.61f);
    const float growth = smooth(0, 0.5f, blades * 0.75f + grain * 0.25f - 0.3f), earth = grain * 0.5f + 0.75f;
    Texel texel{
        mix(mix({0.04f, 0.11f, 0.024f}, {0.064f, 0.165f, 0.034f}, growth), Vec3{0.11f, 0.08f, 0.046f} * earth, bare),
        (1 - bare) * (blades * 0.006f + grain * 0.002f) + grain * bare * 0.002f};
    if (const Pebble leaf = pebbles(22, s ^ 5, at); leaf.near < 0.12f && leaf.value < 0.12f) {
        texel.colour = Vec3{0.16f, 0.1f, 0.035f} * (grain * 0.6f + 0.7f);
        texel.height += 0.002f;
    }
    return texel;
}

// Sand rippled by water, with shells in it.
Texel lagoon(Vec2 at, std::uint32_t s) {
    const float drift = hills(4, 3, s ^ 1, at), grain = hills(128, 2, s ^ 2, at), wet = hills(6, 3, s ^ 3, at);
    const float ripple = 0.5f + 0.5f * std::sin(2 * engine::pi * (at.y * 20 + drift * 3.2f));
    Texel texel{mix({0.27f, 0.215f, 0.13f}, {0.43f, 0.345f, 0.205f}, 0.25f + 0.45f * ripple + 0.3f * grain),
                ripple * 0.007f + grain * 0.0015f};
    texel.colour = texel.colour * (1 - 0.2f * smooth(0.4f, 0.75f, wet));
    if (const Pebble shell = pebbles(18, s ^ 4, at); shell.near < 0.14f && shell.value < 0.1f) {
        texel.colour = mix({0.5f, 0.4f, 0.33f}, {0.42f, 0.22f, 0.18f}, shell.near * 6);
        texel.height += 0.003f;
    }
    return texel;
}

// Plates of cooled lava, still hot deep in the cracks.
Texel forge(Vec2 at, std::uint32_t s) {
    const Vec2 away = bent(at, s);
    const Pebble plate = pebbles(7, s ^ 1, away), crust = pebbles(17, s ^ 2, away);
    const float grain = hills(96, 3, s ^ 3, at), crack = smooth(0.1f, 0.015f, plate.next - plate.near);
    const float seam = smooth(0.06f, 0, crust.next - crust.near);
    const Vec3 rock = Vec3{0.13f, 0.092f, 0.084f} * ((0.75f + 0.5f * plate.value) * (0.7f + 0.6f * grain));
    return {mix(rock * (1 - 0.45f * seam), {0.06f, 0.014f, 0.006f}, crack * (0.2f + 0.6f * plate.value)),
            grain * 0.004f - crack * 0.009f - seam * 0.002f};
}

// Sandstone in layers, worn so that each shows, with chips of amber.
Texel canyon(Vec2 at, std::uint32_t s) {
    const float flow = hills(2, 3, s ^ 1, at), wear = hills(12, 2, s ^ 2, at), grit = hills(24, 3, s ^ 6, at);
    const float grain = hills(128, 2, s ^ 4, at);
    const float layer = std::fmod(at.x * 3 + at.y * 5 + flow * 5 + wear * 0.35f, 1.0f);
    const float step = smooth(0.9f, 1, layer);
    Texel texel{mix({0.35f, 0.185f, 0.085f}, {0.41f, 0.235f, 0.113f}, smooth(0.05f, 0.75f, layer) * (1 - step)),
                (1 - step) * layer * 0.002f + grit * 0.004f + grain * 0.0015f};
    texel.colour = texel.colour * (0.6f + 0.46f * grit + 0.28f * grain);
    if (const Pebble stone = pebbles(14, s ^ 7, at); stone.near < 0.16f && stone.value < 0.18f) {
        texel.colour = texel.colour * 0.62f;
        texel.height += 0.004f;
    }
    if (const Pebble chip = pebbles(26, s ^ 5, at); chip.near < 0.1f && chip.value < 0.05f)
        texel.colour = {0.42f, 0.2f, 0.03f};
    return texel;
}

// Felt of threads, with small caps that push through.
Texel mycelium(Vec2 at, std::uint32_t s) {
    const float knots = hills(10, 2, s ^ 1, at), felt = hills(40, 2, s ^ 2, at), grain = hills(128, 2, s ^ 3, at);
    const float thread =
        smooth(0.07f, 0.015f, std::abs(knots - 0.5f)) + 0.7f * smooth(0.05f, 0.01f, std::abs(felt - 0.5f));
    Texel texel{mix({0.28f, 0.19f, 0.13f}, {0.38f, 0.275f, 0.185f}, felt) * (0.82f + 0.36f * grain),
                felt * 0.005f + grain * 0.002f + std::min(thread, 1.0f) * 0.003f};
    texel.colour = mix(texel.colour, {0.56f, 0.48f, 0.31f}, std::min(thread, 1.0f) * 0.6f);
    if (const Pebble cap = pebbles(26, s ^ 4, at); cap.near < 0.22f && cap.value < 0.14f) {
        texel.colour = mix({0.34f, 0.21f, 0.03f}, {0.2f, 0.105f, 0.018f}, cap.near * 4);
        texel.height += 0.008f * (1 - cap.near * 4);
    }
    if (const Pebble spore = pebbles(64, s ^ 5, at); spore.near < 0.2f && spore.value < 0.08f)
        texel.colour = {0.33f, 0.3f, 0.16f};
    return texel;
}

// Undisturbed dust with small craters.
Texel regolith(Vec2 at, std::uint32_t s) {
    const float grain = hills(128, 2, s ^ 1, at), soft = hills(16, 3, s ^ 2, at);
    Texel texel{Vec3{0.26f, 0.257f, 0.25f} * (0.66f + 0.35f * soft + 0.25f * grain), soft * 0.006f + grain * 0.0015f};
    for (const int across : {5, 11, 23}) {
        const Pebble crater = pebbles(across, s ^ static_cast<std::uint32_t>(across), at);
        const float radius = 0.12f + 0.2f * crater.value, from = crater.near / radius;
        if (crater.value > 0.55f || from > 2.5f) continue;
        const float rim = std::exp(-18 * (from - 1) * (from - 1)), bowl = std::exp(-3 * from * from);
        texel.height += (rim * 0.5f - bowl) * 0.05f / static_cast<float>(across);
        texel.colour = texel.colour * (1 + 0.28f * rim - 0.3f * bowl);
    }
    return texel;
}

// Moss, and petals on it.
Texel garden(Vec2 at, std::uint32_t s) {
    const float moss = hills(40, 3, s ^ 1, at), grain = hills(128, 2, s ^ 2, at), shade = hills(5, 3, s ^ 3, at);
    Texel texel{mix({0.072f, 0.17f, 0.068f}, {0.112f, 0.24f, 0.092f}, smooth(0.25f, 0.8f, moss * 0.7f + grain * 0.3f)) *
                    (0.85f + 0.3f * shade),
                moss * 0.005f + grain * 0.0015f};
    if (const Pebble petal = pebbles(12, s ^ 5, at); petal.near < 0.13f && petal.value < 0.3f) {
        texel.colour = mix({0.34f, 0.06f, 0.19f}, {0.42f, 0.2f, 0.3f}, petal.value * 3.3f) * (1 - petal.near * 3);
        texel.height += 0.002f;
    }
    return texel;
}

// Dark glass in tiles. Some are shifted, and shine a little.
Texel quantum(Vec2 at, std::uint32_t s) {
    const float grain = hills(64, 2, s ^ 2, at), drift = hills(6, 3, s ^ 3, at);
    const Tile tile = tile_at(at, 8);
    const float value = cell_value(8, s ^ 1, tile.column, tile.row), shifted = value > 0.82f ? 1.0f : 0.0f;
    const float joint = smooth(0.045f, 0.02f, tile.edge);
    const Vec3 glass = mix({0.05f, 0.037f, 0.1f}, {0.088f, 0.063f, 0.17f}, 0.6f * value + 0.4f * drift);
    return {mix(glass * (0.85f + 0.3f * grain) * (1 + 0.6f * shifted), {0.1f, 0.055f, 0.26f}, joint * (0.2f + shifted)),
            shifted * 0.006f - joint * 0.005f};
}

// Plates of metal with traces that run between them.
Texel server_room(Vec2 at, std::uint32_t s) {
    const float scratch = hills(96, 2, s ^ 1, at);
    const Tile plate = tile_at(at, 4), lane = tile_at(at, 32);
    const float joint = smooth(0.02f, 0.008f, plate.edge), value = cell_value(4, s ^ 2, plate.column, plate.row);
    const bool along = value < 0.5f;
    const float across_lane = along ? lane.inside.y : lane.inside.x;
    const float chosen = cell_value(32, s ^ 3, along ? 0 : lane.column, along ? lane.row : 0);
    const float trace = chosen < 0.22f && plate.edge > 0.07f ? smooth(0.2f, 0.08f, std::abs(across_lane - 0.5f)) : 0;
    const Pebble rivet = pebbles(20, s ^ 4, at);
    Texel texel{Vec3{0.092f, 0.12f, 0.126f} * (0.75f + 0.3f * value + 0.25f * scratch),
                scratch * 0.0006f - joint * 0.004f - trace * 0.0012f};
    texel.colour = mix(texel.colour * (1 - 0.7f * joint), {0.025f, 0.15f, 0.12f}, trace * 0.75f);
    if (rivet.near < 0.07f && rivet.value < 0.12f) texel.colour = texel.colour * 1.7f;
    return texel;
}

// Old concrete with worn lines of paint.
Texel reactor(Vec2 at, std::uint32_t s) {
    const float stain = hills(16, 3, s ^ 2, at), grain = hills(128, 2, s ^ 3, at), worn = hills(5, 2, s ^ 6, at);
    const Tile slab = tile_at(at, 2);
    const float joint = smooth(0.012f, 0.005f, slab.edge);
    Texel texel{Vec3{0.24f, 0.234f, 0.208f} *
                    (0.6f + 0.35f * stain + 0.25f * grain + 0.12f * cell_value(2, s ^ 1, slab.column, slab.row)),
                stain * 0.002f + grain * 0.0012f - joint * 0.004f};
    texel.colour = texel.colour * (1 - 0.6f * joint);
    const bool painted = cell_value(2, s ^ 7, slab.column, slab.row) < 0.35f;
    const float line = smooth(0.012f, 0.006f, std::abs(slab.edge - 0.075f));
    if (painted && worn + grain * 0.3f < 0.72f) texel.colour = mix(texel.colour, {0.33f, 0.27f, 0.02f}, line * 0.8f);
    const Vec2 bent = at + Vec2{hills(8, 2, s ^ 8, at), hills(8, 2, s ^ 9, at)} * 0.1f;
    const Pebble crack = pebbles(6, s ^ 5, bent);
    const float open = smooth(0.05f, 0.005f, crack.next - crack.near) * smooth(0.45f, 0.6f, worn);
    texel.colour = texel.colour * (1 - 0.6f * open);
    texel.height -= open * 0.004f;
    if (const Pebble pore = pebbles(80, s ^ 4, at); pore.near < 0.2f && pore.value < 0.08f) texel.height -= 0.002f;
    return texel;
}

// Polished black slabs, some inlaid with silver stars.
Texel abode(Vec2 at, std::uint32_t s) {
    const float vein = hills(8, 3, s ^ 2, at), grain = hills(96, 2, s ^ 3, at), dust = hills(6, 3, s ^ 4, at);
    const Tile slab = tile_at(at, 4);
    const float joint = smooth(0.022f, 0.01f, slab.edge);
    Texel texel{
        mix({0.066f, 0.057f, 0.088f}, {0.118f, 0.1f, 0.146f}, vein * 0.6f + dust * 0.4f) * (0.8f + 0.4f * grain),
        grain * 0.0006f - joint * 0.003f};
    texel.colour = mix(texel.colour, {0.14f, 0.09f, 0.11f}, smooth(0.03f, 0.005f, std::abs(vein - 0.52f)) * 0.55f);
    texel.colour = texel.colour * (1 - 0.55f * joint);
    if (cell_value(4, s ^ 1, slab.column, slab.row) < 0.3f) {
        const Vec2 from = slab.inside - Vec2{0.5f, 0.5f};
        const float rays = 0.11f + 0.09f * std::cos(8 * std::atan2(from.y, from.x));
        const float star = smooth(rays + 0.012f, rays - 0.012f, length(from));
        texel.colour = mix(texel.colour, {0.3f, 0.27f, 0.33f}, star * 0.8f);
        texel.height += star * 0.001f;
    }
    if (const Pebble speck = pebbles(24, s ^ 5, at); speck.near < 0.05f && speck.value < 0.12f)
        texel.colour = {0.26f, 0.24f, 0.3f};
    return texel;
}

// Slabs of one metre with sand in the joints. The shader lays any slab beside any other, so all their edges must match.
Texel labyrinth(Vec2 at, std::uint32_t s) {
    const Tile slab = tile_at(at, 4);
    const float bright = 0.82f + 0.3f * cell_value(4, s ^ 1, slab.column, slab.row);
    const Vec3 tone = cell_value(4, s ^ 2, slab.column, slab.row) < 0.3f ? Vec3{0.474f, 0.337f, 0.188f}
                                                                         : Vec3{0.392f, 0.296f, 0.188f};
    const float rough = hills(24, 3, s ^ 3, at), grain = hills(128, 2, s ^ 4, at), moss = hills(5, 3, s ^ 5, at);
    const float worn = 0.84f + 0.26f * rough, fine = 0.9f + 0.2f * grain;
    const float groove = smooth(0.06f, 0, slab.edge);
    const float at_joint = smooth(0.06f, 0, slab.edge), patches = moss + (0.6f - moss) * at_joint;
    const float grown = smooth(0.58f, 0.75f, 0.2f * smooth(0.1f, 0, slab.edge) + patches);
    const Vec3 stone = tone * (bright * worn * fine * (1 - 0.2f * groove));
    return {mix(stone, Vec3{0.584f, 0.456f, 0.27f} * fine, grown),
            0.004f * cell_value(4, s ^ 6, slab.column, slab.row) * (1 - grown) + 0.0015f * grain + 0.002f * rough -
                0.003f * groove};
}

// Round stones of two sizes, pressed into earth.
Texel pressed_gravel(Vec2 at, std::uint32_t s) {
    const float grain = hills(128, 2, s ^ 1, at), soft = hills(6, 3, s ^ 2, at);
    const Pebble large = pebbles(40, s ^ 3, at), small = pebbles(88, s ^ 4, at);
    const auto roundness = [](const Pebble& stone, float size) {
        return smooth(0, 0.2f, std::min(size - stone.near, 0.7f * (stone.next - stone.near)));
    };
    const float above = large.value < 0.45f ? roundness(large, 0.55f) : 0, below = roundness(small, 0.6f);
    const Vec3 earth = Vec3{0.15f, 0.11f, 0.075f} * (0.7f + 0.6f * grain);
    const auto stone = [&](float value) { return mix({0.2f, 0.155f, 0.112f}, {0.31f, 0.27f, 0.22f}, value); };
    const Vec3 ground = mix(earth, stone(small.value) * (0.8f + 0.3f * grain), below * 0.8f);
    return {mix(ground, stone(large.value * 2.2f) * (0.85f + 0.3f * grain), above) * (0.75f + 0.5f * soft),
            std::max(above * 0.01f, below * 0.004f) + grain * 0.001f};
}

constexpr std::array rules{forest,  lagoon,      forge,   canyon, mycelium,  regolith,      garden,
                           quantum, server_room, reactor, abode,  labyrinth, pressed_gravel};
static_assert(rules.size() == ground_count);

// ---- Textures with all their mip levels

std::uint8_t byte_of(float share) {
    return static_cast<std::uint8_t>(std::lround(std::clamp(share, 0.0f, 1.0f) * 255));
}
float encoded(float linear) {
    const float c = std::clamp(linear, 0.0f, 1.0f);
    return c <= 0.0031308f ? 12.92f * c : 1.055f * std::pow(c, 1 / 2.4f) - 0.055f;
}

Image picture(std::vector<Vec3> level, std::uint32_t side, bool normals) {
    Image image{.width = side, .height = side, .mip_levels = 0, .sampling = {.repeat = true}, .only_for_drawing = true};
    image.format = normals ? engine::asset::PixelFormat::rgba8 : engine::asset::PixelFormat::rgba8_srgb;
    for (;; side /= 2) {
        ++image.mip_levels;
        for (const Vec3 texel : level) {
            for (std::size_t c = 0; c < 3; ++c)
                image.pixels.push_back(byte_of(normals ? texel[c] * 0.5f + 0.5f : encoded(texel[c])));
            image.pixels.push_back(255);
        }
        if (side == 1) return image;
        std::vector<Vec3> smaller;
        for (std::uint32_t y = 0; y < side; y += 2)
            for (std::uint32_t x = 0; x < side; x += 2) {
                const std::size_t i = std::size_t{y} * side + x;
                const Vec3 mean = (level[i] + level[i + 1] + level[i + side] + level[i + side + 1]) * 0.25f;
                smaller.push_back(normals ? engine::normalized(mean) : mean);
            }
        level = std::move(smaller);
    }
}

}  // namespace

int slabs_of(qv_sim::config::Biome biome) {
    using enum qv_sim::config::Biome;
    switch (biome) {
        case QuantumField: return 8;
        case ServerRoom:
        case Abode:
        case Labyrinth: return 4;
        case Reactor: return 2;
        default: return 0;
    }
}

GroundTextures paint_ground(std::size_t ground, std::uint32_t side) {
    const std::uint32_t seed = static_cast<std::uint32_t>(ground) * 0x9E3779B9 ^ 0x7E0B1E57;
    std::vector<Vec3> colours, normals;
    std::vector<float> heights;
    Vec3 sum;
    for (std::uint32_t y = 0; y < side; ++y)
        for (std::uint32_t x = 0; x < side; ++x) {
            const Vec2 at =
                Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} * (1 / static_cast<float>(side));
            const Texel texel = rules[ground](at, seed);
            colours.push_back(texel.colour);
            heights.push_back(texel.height);
            sum += texel.colour;
        }
    const float apart = 2 * ground_tile / static_cast<float>(side);
    const auto height = [&](std::uint32_t x, std::uint32_t y) {
        return heights[std::size_t{y & (side - 1)} * side + (x & (side - 1))];
    };
    for (std::uint32_t y = 0; y < side; ++y)
        for (std::uint32_t x = 0; x < side; ++x)
            normals.push_back(engine::normalized(
                Vec3{(height(x - 1, y) - height(x + 1, y)) / apart, (height(x, y - 1) - height(x, y + 1)) / apart, 1}));
    const Vec3 average = sum / static_cast<float>(colours.size());
    return {picture(std::move(colours), side, false), picture(std::move(normals), side, true), average};
}

}  // namespace qv_show::rooms
