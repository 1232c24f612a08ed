#include "qv_show/rooms/afar/afar.hpp"

#include <utility>

#include "brenic_api/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/floor/floor.hpp"
#include "qv_show/rooms/floor/plain_floor.hpp"
#include "qv_show/rooms/lamps/baked.hpp"
#include "qv_show/rooms/things/plain_things.hpp"
#include "qv_show/rooms/walls/walls.hpp"
#include "qv_show/rooms/zones/zone_paints.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec4;

// The smallest detail worth drawing: three pixels, when the whole Cube fits into the picture.
float finest_of(const qv_sim::geom::Shape& shape) { return 0.16f * static_cast<float>(shape.size); }

Vec3 times(Vec4 a, Vec3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }

class Painter {
  public:
    Painter(const Arena& arena, Room room) : arena_(arena), room_(room) {}

    void lit(Mesh mesh, bool free, const Material& paint = {}) {
        if (mesh.positions.empty()) return;
        mesh.colours.resize(mesh.positions.size(), Vec4{1, 1, 1, 1});
        const std::vector<Vec4> own = mesh.colours;
        mesh = baked(arena_, room_, std::move(mesh), free);
        for (std::size_t i = 0; i < own.size(); ++i)
            mesh.colours[i] =
                engine::with_w(times(paint.base_colour, xyz(mesh.colours[i])) + times(own[i], paint.emission), 1);
        add(std::move(mesh));
    }
    void glowing(Mesh mesh, Vec3 light) {
        for (Vec4& colour : mesh.colours) colour = engine::with_w(times(colour, light), 1);
        add(std::move(mesh));
    }
    Mesh finished() { return brenic_api::finished(std::move(all_)); }

  private:
    void add(Mesh mesh) {
        mesh.uv0.clear();
        mesh.tangents.clear();
        brenic_api::join(all_, std::move(mesh));
    }

    const Arena& arena_;
    Room room_;
    Mesh all_;
};

}  // namespace

Mesh room_from_afar(const Arena& arena, Room room, const Averages* grounds) {
    const float finest = finest_of(arena.shape);
    Painter painter(arena, room);
    painter.lit(grounds ? coarse_floor(arena, room, *grounds) : coarse_plain_floor(arena, room), true);

    painter.lit(coarse_walls(arena, room, finest).metal, false);
    PlainThings things = plain_things(arena, room, finest);
    painter.lit(std::move(things.solid), true);
    painter.glowing(std::move(things.glowing), {1, 1, 1});

    for (std::size_t number = 0; number < qv_sim::config::zone_kind_count; ++number) {
        const auto kind = static_cast<ZoneKind>(number);
        Mesh zones = coarse_zones(arena, room, kind);
        if (!zones.positions.empty())
            painter.lit(std::move(zones), true, *zone_materials(arena, room, kind, false).cap.get());
    }
    return painter.finished();
}

Mesh strips_from_afar(const Arena& arena, Room room) {
    return brenic_api::finished(coarse_walls(arena, room, finest_of(arena.shape)).strip);
}

}  // namespace qv_show::rooms
