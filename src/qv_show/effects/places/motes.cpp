#include "qv_show/effects/places/motes.hpp"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <variant>

#include "qv_base/hash.hpp"
#include "qv_base/table.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/views.hpp"
#include "qv_show/share.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::pi;
using engine::Vec2;
using qv_sim::arena::Arena;
using qv_sim::arena::Site;

constexpr float reach = 40, smoke_reach = 22;  // metres to the middle of a room
constexpr std::size_t most_rooms = 3;
constexpr std::uint32_t keys_per_mote = 32;

struct Air {
    const Scene& scene;
    Glows& glows;
    Room room;
    const BiomeLook& look;
    float seconds = 0;
    Vec3 colour;

    const Arena& arena() const { return *scene.sim.arena; }
    // Random from 0 to 1, but always the same for a key.
    float random(std::uint32_t key) const {
        const std::uint64_t seed = qv_base::mix64(room.value + qv_base::splitmix_step);
        return random_share(seed + key * qv_base::splitmix_step);
    }
    Vec2 anywhere(std::uint32_t key) const {
        const float inner = arena().shape.room_size - 2;
        return {1 + random(key) * inner, 1 + random(key + 1) * inner};
    }
    // A random point in a zone that only this biome has; none if the room has no such zone.
    std::optional<Vec2> in_feature(std::uint32_t key) const {
        std::vector<const qv_sim::geom::Footprint*> areas;
        for (const auto& zone : arena().layouts[room].zones)
            if (zone.kind == look.feature) areas.push_back(&zone.shape);
        if (areas.empty()) return {};
        const auto which = static_cast<std::size_t>(random(key) * static_cast<float>(areas.size()));
        const float a = random(key + 1), b = random(key + 2);
        Vec2 at;
        if (const auto* rect = std::get_if<qv_sim::geom::Rect>(areas[which])) {
            at = {rect->min.x + a * (rect->max.x - rect->min.x), rect->min.y + b * (rect->max.y - rect->min.y)};
        } else {
            const auto& disc = std::get<qv_sim::geom::Disc>(*areas[which]);
            const float out = std::sqrt(a) * disc.radius;
            at = {disc.center.x + out * std::cos(2 * pi * b), disc.center.y + out * std::sin(2 * pi * b)};
        }
        const float side = arena().shape.room_size;
        return Vec2{std::clamp(at.x, 0.0f, side), std::clamp(at.y, 0.0f, side)};
    }
    Vec2 spot(std::uint32_t key) const {
        const auto found = in_feature(key);
        return found ? *found : anywhere(key);
    }
    Vec3 point(Vec2 at, float height) const {
        const Vec3 floor = floor_point(Site{arena(), scene.frame.cube}, room, at);
        return in_picture(scene.frame, floor + qv_sim::geom::up_at(arena().shape, floor) * height);
    }
    void cloud(Vec2 at, float height, float size, float opacity) const {
        glows.dust(point(at, height), size, darkness, opacity);
    }
    void shine(Vec2 at, float height, float size, float light) const {
        const float side = arena().shape.room_size;
        // Walls and the floor would cut off a part of it. Near the floor, `draw_glows` moves large ones towards the
        // eye.
        size = std::min({size, at.x, at.y, side - at.x, side - at.y});
        height = std::max(height, std::min(size, 0.2f));
        if (light <= 0.01f || size <= 0.01f) return;
        const Vec3 there = point(at, height);
        // They fade near the eye.
        const float near = std::clamp((length(there - scene.eye.place.translation) - 1) / 3, 0.0f, 1.0f);
        glows.haze(there, size, colour * (light * near * near));
    }
};

// A mote starts over when its life ends, each time in another place.
struct Life {
    std::uint32_t key = 0;
    float share = 0;  // of its life, 0 to 1
};
Life life_of(const Air& air, std::uint32_t mote, float shortest, float longer) {
    const std::uint32_t key = mote * keys_per_mote;
    const float lives = air.seconds / (shortest + longer * air.random(key)) + air.random(key + 1);
    const float past = std::floor(lives);
    return {key + 2 + 7 * static_cast<std::uint32_t>(past), lives - past};
}

void sparks(const Air& air, std::uint32_t mote) {
    const auto [key, share] = life_of(air, mote, 1.6f, 1);
    const Vec2 from = air.spot(key);
    const float side = air.random(key + 3) - 0.5f, height = 0.1f + (1.5f + 2.5f * air.random(key + 4)) * share;
    const float light = (1 - share) * std::min(8 * share, 1.0f);
    air.shine(from + Vec2{side, 0.6f * side} * share, height, 0.09f, 6 * light);
    if (mote % 8 == 0) air.shine(from, 0.3f, 1.8f, 0.12f * (0.6f + 0.4f * std::sin(6 * side + 2 * air.seconds)));
}

void bubbles(const Air& air, std::uint32_t mote) {
    const auto [key, share] = life_of(air, mote, 1, 1);
    const float left = std::min((1 - share) / 0.15f, 1.0f);
    air.shine(air.spot(key), 0.05f + 0.5f * air.random(key + 4) * share, 0.06f + 0.08f * air.random(key + 3),
              1.4f * left);
}

void spores(const Air& air, std::uint32_t mote) {
    const auto [key, share] = life_of(air, mote, 4, 5);
    const float way = 2 * pi * air.random(key + 3), far = (0.1f + 0.9f * air.random(key + 4)) * share;
    const Vec2 at = air.spot(key) + Vec2{std::cos(way), std::sin(way)} * far;
    const float light = 0.55f + 0.45f * std::sin(6 * air.random(key + 5) + 2 * air.seconds);
    air.shine(at, 0.2f + 1.6f * air.random(key + 6) * share, 0.11f, 1.6f * light * std::sin(pi * share));
    if (mote % 16 == 0) air.shine(at, 0.5f, 2.4f, 0.06f * std::sin(pi * share));
}

// Fireflies over the grass, petals over a garden: they blink as they sway.
void leaves(const Air& air, std::uint32_t mote) {
    const std::uint32_t key = mote * keys_per_mote;
    const auto feature = mote % 2 == 0 ? air.in_feature(key) : std::nullopt;
    const Vec2 at = feature ? *feature : air.anywhere(key + 12);
    const float phase = 6 * air.random(key + 6), t = air.seconds;
    const Vec2 sway = Vec2{std::sin(phase + 0.35f * t), std::cos(1.3f * phase + 0.27f * t)} * 1.2f;
    const float height = 0.6f + 1.4f * air.random(key + 4) + 0.3f * std::sin(phase + 0.8f * t);
    const float blink = std::sin(pi * std::fmod(t / (2 + 2 * air.random(key + 7)) + air.random(key + 8), 1.0f));
    air.shine(at + sway, height, 0.14f, 4 * blink * blink * blink);
}

void glints(const Air& air, std::uint32_t mote) {
    const auto [key, share] = life_of(air, mote, 0.8f, 1);
    const float flash = std::max(std::sin(pi * std::min(share / 0.4f, 1.0f)), 0.0f);
    const Vec2 at = air.anywhere(key);
    const float height = 0.1f + 2.2f * air.random(key + 3);
    air.shine(at, height, 0.2f, 2.4f * flash);
    air.shine(at, height, 0.07f, 6 * flash);
}

void dust(const Air& air, std::uint32_t mote) {
    const auto [key, share] = life_of(air, mote, 5, 1);
    const Vec2 at = air.anywhere(key) + Vec2{0.8f, -0.4f} * share;
    air.shine(at, 0.2f + 2.4f * air.random(key + 3), 0.1f, 0.8f * std::sin(pi * share));
}

// By Drift.
constexpr qv_base::Table<Drift, void (*)(const Air& air, std::uint32_t mote)> drifts{
    {sparks, bubbles, spores, leaves, glints, dust}};

// Darkness rises from the edge of wells, and sinks back into them.
void smoke(const Air& air, float strength) {
    if (strength <= 0) return;
    constexpr float apart = 0.8f;  // metres
    for (const auto& zone : air.arena().layouts[air.room].zones) {
        if (zone.kind != qv_sim::config::ZoneKind::DarkWell) continue;
        const Vec2 middle = center(zone.shape);
        const auto* rect = std::get_if<qv_sim::geom::Rect>(&zone.shape);
        const Vec2 half = rect != nullptr ? (rect->max - rect->min) * 0.5f : Vec2{};
        const float radius =
            rect != nullptr ? std::max(half.x, half.y) : std::get<qv_sim::geom::Disc>(zone.shape).radius;
        const auto count = static_cast<std::uint32_t>(2 * pi * radius / apart);
        for (std::uint32_t i = 0; i < count; ++i) {
            const auto [key, share] = life_of(air, i, 3, 3);
            const float angle = 2 * pi * (static_cast<float>(i) + air.random(key)) / static_cast<float>(count);
            const Vec2 way{std::cos(angle), std::sin(angle)};
            const float edge = rect == nullptr ? radius
                                               : std::min(half.x / std::max(std::abs(way.x), 1e-3f),
                                                          half.y / std::max(std::abs(way.y), 1e-3f));
            air.cloud(middle + way * (edge - 0.1f - 0.5f * share), 0.15f + 0.25f * share, 0.35f + 0.2f * share,
                      0.7f * strength * std::sin(pi * share));
        }
    }
}

std::vector<std::pair<float, Room>> near_rooms(const Scene& scene) {
    const Arena& arena = *scene.sim.arena;
    const float middle = arena.shape.room_size / 2;
    std::vector<std::pair<float, Room>> near;
    for (std::size_t number = 0; number < arena.layouts.size(); ++number) {
        const Vec3 centre = floor_point(Site{arena, scene.frame.cube}, Room(number), {middle, middle});
        const float away = length(in_picture(scene.frame, centre) - scene.eye.place.translation);
        if (away < reach) near.emplace_back(away, Room(number));
    }
    std::ranges::stable_sort(near, {}, &std::pair<float, Room>::first);
    if (near.size() > most_rooms) near.resize(most_rooms);
    return near;
}

}  // namespace

void add_motes(const engine::ecs::View& view, const Scene& scene, Glows& glows) {
    const auto* rooms = view.get<rooms::RoomViews>(scene.root);
    if (!scene.quality.full_effects || !scene.quality.lamps || rooms == nullptr) return;
    const float seconds = std::max(scene.frame.seconds(), 0.0f);
    for (const auto& [away, room] : near_rooms(scene)) {
        const float level = rooms->dimming.level[room];
        const BiomeLook& look = look_of(scene.sim.arena->layouts[room].biome);
        const Air air{scene, glows, room, look, seconds, linear(look.light) * level};
        smoke(air, std::min((smoke_reach - away) / 5, 1.0f));
        if (level <= 0) continue;
        for (std::uint32_t mote = 0; mote < look.motes; ++mote) drifts[look.drift](air, mote);
    }
}

}  // namespace qv_show::effects
