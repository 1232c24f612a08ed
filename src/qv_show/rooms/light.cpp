#include "qv_show/rooms/light.hpp"

#include <algorithm>
#include <fmt/ranges.h>
#include <utility>

#include "engine/scene/components.hpp"
#include "qv_base/log.hpp"
#include "qv_show/rooms/in_room.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec3;
using engine::ecs::View;
using engine::ecs::Write;
using engine::scene::Drawn;
namespace scene = engine::scene;

constexpr qv_base::Log log{"qv_show::rooms"};

// The lit rooms nearest to the eye. Those that were chosen before stay a little longer.
std::vector<Room> shadow_rooms(const Scene& scene, const RoomViews& views, std::size_t most) {
    constexpr float farthest = 60, staying = 8;
    std::vector<std::pair<float, Room>> found;
    const float middle = views.arena->shape.room_size / 2;
    for (std::size_t number = 0; number < views.built.size(); ++number) {
        const Room room(number);
        if (views.built[number] == Entity{} || !scene.sim.lit.has(room)) continue;
        const Vec3 centre = qv_sim::arena::floor_point({*views.arena, scene.frame.cube}, room, {middle, middle});
        const float away = length(in_picture(scene.frame, centre) - scene.eye.place.translation);
        const bool chosen = std::ranges::find(views.shadowed, room) != views.shadowed.end();
        if (away < farthest) found.emplace_back(away - (chosen ? staying : 0), room);
    }
    std::ranges::sort(found);
    std::vector<Room> rooms;
    for (const auto& [away, room] : found)
        if (rooms.size() < most) rooms.push_back(room);
    std::ranges::sort(rooms);
    return rooms;
}

}  // namespace

void cast_shadows(const View& view, const Scene& scene, RoomViews& views) {
    if (scene.quality.shadows == Quality::Shadows::off) return;
    const bool fine = scene.quality.shadows == Quality::Shadows::high;
    std::vector<Room> rooms = shadow_rooms(scene, views, fine ? 2 : 1);
    const bool same = rooms == views.shadowed;
    if (same && !std::exchange(views.relit, false)) return;
    if (!same) log.info("lighting: shadows in rooms {}", rooms);
    views.shadowed = std::move(rooms);
    view.each<InRoom, Write<scene::Lamp>>([&](const InRoom& in, Write<scene::Lamp> lamp) {
        const bool casts = std::ranges::find(views.shadowed, in.room) != views.shadowed.end();
        const std::uint32_t wanted = !casts ? 0 : fine ? 2048 : 1024;
        if (lamp->light.shadow_size != wanted) lamp.edit().light.shadow_size = wanted;
    });
}

void dim(const View& view, const Scene& scene, RoomViews& views) {
    constexpr Vec3 left{0.14f, 0.16f, 0.23f};  // of a dark room's look: starlight, one still finds the way
    constexpr float from_lamps = 0.7f;         // of the light that meshes keep
    Dimming& dimming = views.dimming;
    std::vector<bool> changed(views.built.size());
    bool any = false;
    for (std::size_t room = 0; room < views.built.size(); ++room) {
        if (views.built[room] == Entity{}) continue;
        const float level = level_of(scene, dimming, Room(room)), lamps = lamps_of(scene, *views.arena, Room(room));
        if (level == dimming.level[room] && lamps == dimming.lamps[room]) continue;
        if (auto visibility = view.write<scene::Visibility>(views.built[room]))
            visibility->set(scene::Visibility::inherited);
        dimming.level[room] = level;
        dimming.lamps[room] = lamps;
        any = changed[room] = true;
    }
    if (!any) return;
    view.each<InRoom, Write<Drawn>>([&](const InRoom& in, Write<Drawn> drawn) {
        if (!changed[in.room]) return;
        const float kept = views.quality.baked_light ? 1 - from_lamps * (1 - dimming.lamps[in.room]) : 1;
        const Vec3 bright = left + (Vec3{1, 1, 1} - left) * dimming.level[in.room];
        drawn.edit().colour = engine::with_w(bright * kept, 1);
    });
    view.each<Haze, Write<Drawn>, Write<scene::Visibility>>(
        [&](const Haze& haze, Write<Drawn> drawn, Write<scene::Visibility> visibility) {
            if (!changed[haze.room]) return;
            const float level = dimming.level[haze.room];
            drawn.edit().colour = {1, 1, 1, 1 - level};
            visibility.set(level < 1 ? scene::Visibility::inherited : scene::Visibility::hidden);
        });
    view.each<InRoom, RoomLamp, Write<scene::Lamp>>(
        [&](const InRoom& in, const RoomLamp& own, Write<scene::Lamp> lamp) {
            if (changed[in.room])
                lamp.edit().light.lumens = own.lumens * dimming.level[in.room] * dimming.lamps[in.room];
        });
}

}  // namespace qv_show::rooms
