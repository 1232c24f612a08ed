#include "qv_show/rooms/light.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/ranges.h>
#include <utility>

#include "engine/scene/components.hpp"
#include "qv_base/log.hpp"
#include "qv_base/table.hpp"
#include "qv_show/rooms/in_room.hpp"
#include "qv_show/rooms/lamps/lamps.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec3;
using engine::ecs::View;
using engine::ecs::Write;
using engine::scene::Drawn;
namespace scene = engine::scene;

constexpr qv_base::Log log{"qv_show::rooms"};

// The lit rooms nearest to the eye. Those chosen before keep their place a little longer.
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

// What remains of a colour when the lights go out. More where lamps light every pixel: there, surfaces already get
// darker as the lamps go out.
constexpr Vec3 starlight{0.38f, 0.45f, 0.67f}, baked_starlight{0.17f, 0.2f, 0.3f};
constexpr Vec3 glimmer{0.3f, 0.3f, 0.3f}, alarm{0.4f, 0.02f, 0.01f};
constexpr float from_lamps = 0.7f;  // the lamps' share of baked light

// Updates the brightness of all rooms and returns which of them changed.
std::vector<bool> note_levels(const Scene& scene, RoomViews& views, std::span<const Darkness> darkness) {
    Dimming& dimming = views.dimming;
    std::vector<bool> changed(views.built.size());
    dimming.dark = 0;
    const float middle = views.arena->shape.room_size / 2;
    for (std::size_t number = 0; number < views.built.size(); ++number) {
        const Room room(number);
        if (!views.shows(number)) continue;
        const float level = level_of(scene, dimming, room);
        float lamps = 1;
        if (!darkness.empty()) {
            const Vec3 floor = qv_sim::arena::floor_point({*views.arena, scene.frame.cube}, room, {middle, middle});
            lamps = remaining_lamp_light(
                darkness, in_picture(scene.frame, floor + up_at(views.arena->shape, floor) * lamp_height));
        }
        dimming.dark += level < 1;
        if (level == dimming.level[number] && lamps == dimming.lamps[number]) continue;
        dimming.level[number] = level;
        dimming.lamps[number] = lamps;
        changed[number] = true;
    }
    if (const std::size_t more = std::exchange(dimming.went_dark, 0))
        log.debug("dark things: tick {}, {} more rooms dark", scene.sim.tick, more);
    return changed;
}

// The light strip along the walls of a dark room pulses in red as a warning.
void colour_rooms(const View& view, const Scene& scene, const RoomViews& views, const std::vector<bool>& changed) {
    const Dimming& dimming = views.dimming;
    const bool bakes = views.quality.baked_light;
    const float seconds = scene.frame.seconds();
    const float breath = 0.6f + 0.4f * std::sin(seconds * 2 * engine::pi / 2.4f);
    const qv_base::Table<InDark, Vec3> left{{bakes ? baked_starlight : starlight, starlight * 1.5f,
                                             baked_starlight * (bakes ? 1 : 0.5f), glimmer, Vec3{1, 1, 1},
                                             Vec3{0.65f, 0.65f, 0.7f}, alarm * breath}};
    view.each<InRoom, Write<Drawn>>([&](const InRoom& in, Write<Drawn> drawn) {
        const float level = dimming.level[in.room];
        if (!changed[in.room] && (in.in_dark != InDark::alarm || level >= 1)) return;
        const float kept = bakes ? 1 - from_lamps * (1 - dimming.lamps[in.room]) : 1;
        const Vec3 dark = left[in.in_dark];
        drawn.edit().colour = engine::with_w((dark + (Vec3{1, 1, 1} - dark) * level) * kept, 1);
    });
    view.each<Haze, Write<Drawn>, Write<scene::Visibility>>(
        [&](const Haze& haze, Write<Drawn> drawn, Write<scene::Visibility> visibility) {
            if (!changed[haze.room]) return;
            const float level = dimming.level[haze.room];
            drawn.edit().colour = {1, 1, 1, 1 - level};
            visibility.set(level < 1 ? scene::Visibility::inherited : scene::Visibility::hidden);
        });
}

void dim_lamps(const View& view, const RoomViews& views, std::span<const Darkness> darkness) {
    view.each<InRoom, RoomLamp, scene::Place, Write<scene::Lamp>>(
        [&](const InRoom& in, const RoomLamp& own, const scene::Place& place, Write<scene::Lamp> lamp) {
            const float level = std::max(views.dimming.level[in.room], 0.0f);
            const float lumens = own.lumens * (own.in_dark ? 1 - level : level) *
                                 remaining_lamp_light(darkness, place.world.translation);
            if (lamp->light.lumens != lumens) lamp.edit().light.lumens = lumens;
        });
}

}  // namespace

void cast_shadows(const View& view, const Scene& scene, RoomViews& views) {
    if (scene.quality.shadows == Quality::Shadows::off) return;
    const bool fine = scene.quality.shadows == Quality::Shadows::high;
    std::vector<Room> rooms = shadow_rooms(scene, views, fine ? 2 : 1);
    const bool same = rooms == views.shadowed;
    if (same && !std::exchange(views.shadows_outdated, false)) return;
    if (!same) log.info("lighting: shadows in rooms {}", rooms);
    views.shadowed = std::move(rooms);
    view.each<InRoom, RoomLamp, Write<scene::Lamp>>(
        [&](const InRoom& in, const RoomLamp& own, Write<scene::Lamp> lamp) {
            const bool casts = own.casts_shadows && std::ranges::find(views.shadowed, in.room) != views.shadowed.end();
            const std::uint32_t wanted = !casts ? 0 : fine ? 2048 : 1024;
            if (lamp->light.shadow_size != wanted) lamp.edit().light.shadow_size = wanted;
        });
}

void update_room_light(const View& view, const Scene& scene, RoomViews& views) {
    const std::vector<Darkness> darkness = darkness_of(scene);
    const std::vector<bool> changed = note_levels(scene, views, darkness);
    const bool any = std::ranges::find(changed, true) != changed.end();
    if (any || views.dimming.dark > 0) colour_rooms(view, scene, views, changed);
    if (any || !darkness.empty() || views.dimming.by_guardians) dim_lamps(view, views, darkness);
    views.dimming.by_guardians = !darkness.empty();
}

}  // namespace qv_show::rooms
