#include "qv_show/rooms/floor/plain_floor.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "qv_base/table.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/floor/drifts.hpp"
#include "qv_show/rooms/floor/floor.hpp"
#include "qv_show/rooms/noise.hpp"
#include "qv_show/rooms/things/stand.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show::rooms {

namespace {

using qv_cube::Room;
using qv_sim::config::Biome;
using qv_sim::map::RoomFrame;

struct Palette {
    Vec3 one, other;  // sRGB, side by side
    Vec3 patch;       // in larger patches; for tiles, the joints
    bool tiled = false;
};
constexpr qv_base::Table<qv_sim::config::Biome, Palette> palettes{{
    {{0.29f, 0.42f, 0.2f}, {0.35f, 0.48f, 0.23f}, {0.48f, 0.39f, 0.27f}},         // Forest
    {{0.74f, 0.65f, 0.46f}, {0.68f, 0.6f, 0.43f}, {0.58f, 0.57f, 0.46f}},         // Lagoon
    {{0.4f, 0.32f, 0.31f}, {0.33f, 0.27f, 0.27f}, {0.5f, 0.34f, 0.28f}},          // Forge
    {{0.72f, 0.48f, 0.3f}, {0.65f, 0.41f, 0.26f}, {0.8f, 0.59f, 0.39f}},          // Crystal Canyon
    {{0.62f, 0.48f, 0.43f}, {0.54f, 0.42f, 0.38f}, {0.76f, 0.67f, 0.44f}},        // Mycelium
    {{0.56f, 0.56f, 0.56f}, {0.5f, 0.5f, 0.51f}, {0.41f, 0.41f, 0.43f}},          // Regolith
    {{0.27f, 0.42f, 0.27f}, {0.33f, 0.5f, 0.31f}, {0.5f, 0.42f, 0.38f}},          // Blooming Garden
    {{0.24f, 0.2f, 0.35f}, {0.2f, 0.17f, 0.3f}, {0.4f, 0.27f, 0.66f}, true},      // Quantum Field
    {{0.39f, 0.46f, 0.47f}, {0.33f, 0.4f, 0.42f}, {0.1f, 0.5f, 0.42f}, true},     // Server Room
    {{0.5f, 0.48f, 0.42f}, {0.45f, 0.43f, 0.38f}, {0.27f, 0.26f, 0.24f}, true},   // Reactor
    {{0.3f, 0.28f, 0.37f}, {0.25f, 0.23f, 0.32f}, {0.42f, 0.32f, 0.42f}, true},   // Abode
    {{0.66f, 0.54f, 0.39f}, {0.59f, 0.48f, 0.345f}, {0.4f, 0.31f, 0.22f}, true},  // Labyrinth
}};

Vec3 mix(Vec3 a, Vec3 b, float share) { return a + (b - a) * share; }

// How dark it is around the things that stand in a room.
class Contact {
  public:
    Contact(const Arena& arena, Room room) {
        for (const auto& piece : arena.layouts[room].pieces)
            stands_.push_back(stand_of(arena.frames[room], piece.solid));
    }

    float light(Vec3 at) const {
        constexpr float reach = 0.8f;
        float light = 1;
        for (const Stand& stand : stands_) {
            const Vec3 own = engine::rotate(engine::inverse(stand.place.rotation), at - stand.place.translation);
            const float x = std::max(std::abs(own.x) - stand.size.x / 2, 0.0f);
            const float z = std::max(std::abs(own.z) - stand.size.z / 2, 0.0f);
            light = std::min(light, 0.5f + 0.5f * smooth(0, reach, std::sqrt(x * x + z * z)));
        }
        return light;
    }

  private:
    std::vector<Stand> stands_;
};

class Layer {
  public:
    Layer(const Arena& arena, Room room, bool coarse)
        : arena_(arena),
          frame_(arena.frames[room]),
          palette_(palettes[arena.layouts[room].biome]),
          contact_(arena, room),
          coarse_(coarse),
          seed_(static_cast<std::uint32_t>(room) * 7919u) {
        biomes_.fill(arena.layouts[room].biome);
        for (const Room other : rooms_of_block(arena, frame_.block))
            biomes_[arena.frames[other].normal_axis] = arena.layouts[other].biome;
    }

    Mesh lay(Room room) {
        const auto lines = [&](bool ridge) {
            return floor_lines(arena_.shape, ridge, coarse_ ? coarse_step(arena_.shape) : 1);
        };
        const auto us = lines(frame_.ridge[0]), vs = lines(frame_.ridge[1]);
        const bool tiled = palette_.tiled && !coarse_;
        const std::size_t step = tiled ? 2 : 1;
        const auto next = [&](const std::vector<float>& all, std::size_t i) {
            return all[i] < arena_.shape.room_size - 0.01f ? i + step : i + 1;
        };
        for (std::size_t i = 0; i + 1 < us.size(); i = next(us, i))
            for (std::size_t j = 0; j + 1 < vs.size(); j = next(vs, j)) {
                const Vec2 from{us[i], vs[j]}, to{us[next(us, i)], vs[next(vs, j)]};
                tiled ? tile(from, to, i / 2 + j / 2) : earth(from, to, i * 64 + j);
            }
        if (!coarse_ && !palette_.tiled) drift(room);  // on tiles it would hide their joints
        return brenic_api::finished(std::move(mesh_));
    }

  private:
    // Corners inside the room are moved off the grid at random, so that no straight lines show.
    Vec3 corner(Vec2 at) const {
        const float side = arena_.shape.room_size;
        if (at.x > 0.5f && at.y > 0.5f && at.x < side - 0.5f && at.y < side - 0.5f) {
            const int column = static_cast<int>(at.x), row = static_cast<int>(at.y);
            at = at +
                 Vec2{cell_value(64, seed_, column, row) - 0.5f, cell_value(64, seed_ + 1, column, row) - 0.5f} * 0.7f;
        }
        return to_block(frame_, Vec3{at.x, at.y, 0});
    }

    void earth(Vec2 from, Vec2 to, std::size_t cell) {
        const Vec3 a = corner(from), b = corner({to.x, from.y}), c = corner(to), d = corner({from.x, to.y});
        const auto facet = [&](std::array<Vec3, 3> corners, int half) {
            const Vec3 middle = (corners[0] + corners[1] + corners[2]) * (1.0f / 3);
            const float chance = cell_value(4096, seed_ + 2, static_cast<int>(cell), half);
            const float tone = 0.6f * value_noise(middle / 2.1f, 5) + 0.4f * chance;
            lay(corners, [&](Vec3 at) {
                const float patch = smooth(0.56f, 0.84f, value_noise(at / 4.3f, 9));  // fades from corner to corner
                return colour(at, [&](const Palette& palette) {
                    const Vec3 base = mix(palette.one, palette.other, tone);
                    return mix(base, palette.patch, palette.tiled ? 0 : patch * 0.8f) * (0.95f + 0.1f * chance);
                });
            });
        };
        if (cell % 2 == 0) {
            facet({a, b, c}, 0);
            facet({a, c, d}, 1);
        } else {
            facet({a, b, d}, 0);
            facet({b, c, d}, 1);
        }
    }

    void tile(Vec2 from, Vec2 to, std::size_t number) {
        constexpr float joint = 0.065f;  // fades into the tile, or it would break into dashes at a distance
        const float side = arena_.shape.room_size;
        const auto at = [&](float u, float v) { return to_block(frame_, Vec3{u, v, 0}); };
        const bool flat = to.x <= side + 0.01f && to.y <= side + 0.01f;
        const float gap = flat ? joint : 0;
        const Vec2 low = from + Vec2{gap, gap}, high = to - Vec2{gap, gap};
        const std::array<Vec3, 4> outer{at(from.x, from.y), at(to.x, from.y), at(to.x, to.y), at(from.x, to.y)};
        const std::array<Vec3, 4> inner{at(low.x, low.y), at(high.x, low.y), at(high.x, high.y), at(low.x, high.y)};
        const Vec3 middle = (outer[0] + outer[2]) * 0.5f;
        const float chance = cell_value(64, seed_ + 3, static_cast<int>(from.x), static_cast<int>(from.y));
        const Vec3 face = colour(middle, [&](const Palette& palette) {
            return (number % 2 == 0 ? palette.one : palette.other) * (0.94f + 0.12f * chance);
        });
        // In quarters, so that the shade around a thing stays near it.
        const Vec3 centre = (inner[0] + inner[2]) * 0.5f;
        for (std::size_t i = 0; i < 4; ++i) {
            const Vec3 before = (inner[(i + 3) % 4] + inner[i]) * 0.5f, after = (inner[i] + inner[(i + 1) % 4]) * 0.5f;
            lay(std::array{before, inner[i], after, centre}, [&](Vec3) { return face; });
        }
        if (!flat) return;
        const Vec3 line = colour(middle, [](const Palette& palette) { return palette.patch; });
        for (std::size_t i = 0; i < 4; ++i) {
            const std::size_t next = (i + 1) % 4;
            const Vec3 edge = (outer[i] + outer[next]) * 0.5f;
            const std::array corners{
                (inner[i] + inner[next]) * 0.5f, inner[i], outer[i], edge, outer[next], inner[next]};
            lay(corners, [&](Vec3 at) { return at == outer[i] || at == edge || at == outer[next] ? line : face; });
        }
    }

    void drift(Room room) {
        Mesh banks = drifts(arena_, room);
        for (const Vec3 at : banks.positions)
            banks.colours.push_back(engine::with_w(colour(at,
                                                          [&](const Palette& palette) {
                                                              return mix(palette.one, palette.other,
                                                                         value_noise(at / 2.1f, 5));
                                                          }),
                                                   1));
        brenic_api::join(mesh_, std::move(banks));
    }

    // Over a ridge, blends the colours of the biomes on both sides.
    template <class Of>
    Vec3 colour(Vec3 at, Of of) const {
        const Vec3 shares = face_shares(arena_.shape, nearest_floor(arena_.shape, at).point);
        Vec3 sum;
        for (std::size_t a = 0; a < 3; ++a)
            if (shares[a] > 0) sum += linear(of(palettes[biomes_[a]])) * shares[a];
        return sum;
    }

    template <class Of>
    void lay(std::span<const Vec3> corners, Of colour_at) {
        const auto first = static_cast<std::uint32_t>(mesh_.positions.size());
        for (const Vec3 corner : corners) {
            const auto floor = nearest_floor(arena_.shape, corner);
            brenic_api::add_vertex(mesh_, floor.point, floor.up,
                                   engine::with_w(colour_at(corner) * (coarse_ ? 1 : contact_.light(floor.point)), 1));
        }
        for (std::uint32_t i = 1; i + 1 < corners.size(); ++i)
            brenic_api::add_triangle(mesh_, first, first + i, first + i + 1);
    }

    const Arena& arena_;
    const RoomFrame& frame_;
    const Palette& palette_;
    Contact contact_;
    bool coarse_;
    std::uint32_t seed_;
    std::array<Biome, 3> biomes_{};
    Mesh mesh_;
};

}  // namespace

Mesh plain_floor(const Arena& arena, Room room) { return Layer(arena, room, false).lay(room); }
Mesh coarse_plain_floor(const Arena& arena, Room room) { return Layer(arena, room, true).lay(room); }

}  // namespace qv_show::rooms
