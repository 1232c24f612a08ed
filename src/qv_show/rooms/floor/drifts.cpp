#include "qv_show/rooms/floor/drifts.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "qv_show/rooms/floor/floor.hpp"
#include "qv_show/rooms/floor/ground_pictures.hpp"
#include "qv_show/rooms/noise.hpp"
#include "qv_show/rooms/walls/walls.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/config/props.hpp"

namespace qv_show::rooms {

namespace {

using qv_sim::arena::Arena;
using qv_sim::arena::wall_half_thickness;
using qv_sim::config::ZoneKind;

constexpr float between = 0.45f;  // metres from one cross-section to the next
// Where the points of a cross-section lie, from the wall to its edge.
constexpr std::array rows{0.0f, 0.25f, 0.6f, 1.0f};

struct Section {
    std::array<Vec3, rows.size()> points, ups;
    float height = 0;  // at the wall
};

class Banks {
  public:
    Banks(const Arena& arena, qv_cube::Room room)
        : arena_(arena), room_(room), is_dust_(slabs_of(arena.layouts[room].biome) > 0) {}

    Mesh mesh() && {
        for (const WallPath& path : wall_paths(arena_, room_)) add(path);
        return std::move(mesh_);
    }

  private:
    // Metres to the nearest zone that banks must not bury, at most 3. Only grass and spores may be buried.
    float free_at(Vec3 at) const {
        const Vec3 in_room = to_room(arena_.frames[room_], at);
        float free = 3;
        for (const auto& zone : arena_.layouts[room_].zones)
            if (zone.kind != ZoneKind::Grass && zone.kind != ZoneKind::Spores)
                free = std::min(free, gap(zone.shape, engine::Vec2{in_room.x, in_room.y}));
        return free;
    }

    // 0 on the rounded edges of the Cube: grounds blend there, but a bank has the colour of only one.
    float alone_at(Vec3 at) const {
        const Vec3 shares = face_shares(arena_.shape, nearest_floor(arena_.shape, at).point);
        return smooth(0.9f, 1, shares[arena_.frames[room_].normal_axis]);
    }

    // 0 where the wall is bare. `from_start` and `from_end` are metres along the wall.
    float grown(const WallPath& path, Vec3 at, float from_start, float from_end) const {
        const auto near = [](float metres) { return std::exp(-metres); };
        const float corner = (path.post_at_start ? 0 : near(from_start)) + (path.post_at_end ? 0 : near(from_end));
        const float gate = std::min(path.post_at_start ? from_start : 4, path.post_at_end ? from_end : 4);
        const float hills =
            0.7f * value_noise(at / 2.3f, 0xD21F7) + 0.3f * value_noise(at / 0.9f, 0x51B) + 0.35f * corner;
        return smooth(0.5f, 0.9f, hills) * smooth(0.8f, 3.5f, gate) * smooth(0.5f, 2, free_at(at)) * alone_at(at);
    }

    // Highest at the wall, running out into the floor.
    Section section(const WallPath& path, const WallPath::Point& foot, float from_start, float from_end) const {
        constexpr float sunk = 0.004f;
        const float grown_here = grown(path, foot.at, from_start, from_end);
        const float width = (0.5f + 1.3f * grown_here) * (0.7f + 0.6f * value_noise(foot.at * 1.3f, 0x3A9D));
        Section out{.height = (is_dust_ ? 0.16f : 0.27f) * grown_here};
        for (std::size_t i = 0; i < rows.size(); ++i) {
            const Vec3 over = foot.at + path.side * (wall_half_thickness + width * rows[i]);
            const auto floor = nearest_floor(arena_.shape, over);
            const float left = 1 - rows[i], dents = 0.8f + 0.4f * value_noise(over * 2.2f, 0x77);
            out.points[i] = floor.point + floor.up * (out.height * left * left * dents - sunk);
            out.ups[i] = floor.up;
        }
        return out;
    }

    void add(const WallPath& path) {
        std::vector<float> travelled{0};
        for (std::size_t i = 1; i < path.points.size(); ++i)
            travelled.push_back(travelled.back() + distance(path.points[i - 1].at, path.points[i].at));
        const float whole = travelled.back();
        std::vector<Section> sections;
        for (std::size_t i = 1; i < path.points.size(); ++i) {
            const auto &a = path.points[i - 1], &b = path.points[i];
            const float span = travelled[i] - travelled[i - 1];
            const int steps = std::max(1, static_cast<int>(std::lround(span / between)));
            for (int step = i == 1 ? 0 : 1; step <= steps; ++step) {
                const float share = static_cast<float>(step) / static_cast<float>(steps);
                const float from = travelled[i - 1] + share * span;
                sections.push_back(
                    section(path, {a.at + (b.at - a.at) * share, a.up + (b.up - a.up) * share}, from, whole - from));
            }
        }
        join(sections);
    }

    void join(const std::vector<Section>& sections) {
        constexpr float bare = 0.004f;
        const auto lies = [&](std::size_t i) { return i < sections.size() && sections[i].height > bare; };
        bool goes_on = false;
        for (std::size_t i = 0; i < sections.size(); ++i) {
            if (!lies(i) && !lies(i + 1) && (i == 0 || !lies(i - 1))) {
                goes_on = false;
                continue;
            }
            const auto first = static_cast<std::uint32_t>(mesh_.positions.size());
            for (std::size_t row = 0; row < rows.size(); ++row)
                brenic_api::add_vertex(mesh_, sections[i].points[row], normal(sections, i, row));
            constexpr auto all = static_cast<std::uint32_t>(rows.size());
            for (std::uint32_t at = first; goes_on && at + 1 < first + all; ++at) {
                brenic_api::add_triangle(mesh_, at - all, at, at + 1);
                brenic_api::add_triangle(mesh_, at - all, at + 1, at + 1 - all);
            }
            goes_on = true;
        }
    }

    static Vec3 normal(const std::vector<Section>& sections, std::size_t i, std::size_t row) {
        const Section &before = sections[i - (i > 0)], &after = sections[std::min(i + 1, sections.size() - 1)];
        const Vec3 up = sections[i].ups[row], along = after.points[row] - before.points[row];
        const auto& points = sections[i].points;
        if (row + 1 == rows.size()) return up;  // as the floor that it meets
        const Vec3 out = engine::normalized(cross(along, points[row + 1] - points[row - (row > 0)]));
        return dot(out, up) < 0 ? out * -1 : out;
    }

    const Arena& arena_;
    qv_cube::Room room_;
    bool is_dust_;
    Mesh mesh_;
};

}  // namespace

Mesh drifts(const Arena& arena, qv_cube::Room room) { return Banks(arena, room).mesh(); }

}  // namespace qv_show::rooms
