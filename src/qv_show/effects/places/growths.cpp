#include "qv_show/effects/places/growths.hpp"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/fighters/body/figure.hpp"
#include "qv_show/share.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::pi;
using engine::Transform;
using engine::Vec2;
using engine::Vec3;
using engine::asset::Mesh;
using engine::ecs::Entity;
using engine::ecs::View;
using qv_sim::arena::Site;
namespace scene = engine::scene;
using scene::Handle;

constexpr Vec3 bark{0.16f, 0.085f, 0.04f}, green{0.16f, 0.3f, 0.04f}, sap{0.35f, 1.5f, 0.25f};

// The bark, which is lit, and the sap that glows between.
struct Form {
    Handle<Mesh> bark, sap;
};

// Identifies a growth: a root by where it leads in its room, vines by whom they hold.
struct Key {
    FighterId of = no_fighter;
    Tick end = 0;
    std::optional<std::pair<Room, Vec2>> to;

    friend bool operator==(const Key&, const Key&) = default;
};
struct Growth {
    Key key;
    Entity entity;
    bool here = true;
};
struct Growths {
    std::vector<Growth> all;
    Handle<scene::Material> bark, sap;
    Form vines;
};

// A round stem with a radius of `thick(share)` metres, and ridges that wind round it.
void add_stem(Mesh& mesh, const std::vector<Vec3>& way, std::uint32_t sides, Vec3 colour, auto&& thick) {
    const auto first = static_cast<std::uint32_t>(mesh.positions.size());
    Vec3 side{0.3f, 0.2f, 1};
    for (std::size_t i = 0; i < way.size(); ++i) {
        const Vec3 ahead = engine::normalized(way[std::min(i + 1, way.size() - 1)] - way[i > 0 ? i - 1 : 0]);
        side = engine::normalized(side - ahead * dot(side, ahead));
        const Vec3 above = cross(ahead, side);
        const float radius = thick(static_cast<float>(i) / static_cast<float>(way.size() - 1));
        for (std::uint32_t k = 0; k < sides; ++k) {
            const float angle = 2 * pi * static_cast<float>(k) / static_cast<float>(sides);
            const float ridge = std::sin(3 * angle + 0.7f * static_cast<float>(i));
            const Vec3 out = side * std::cos(angle) + above * std::sin(angle);
            brenic_api::add_vertex(mesh, way[i] + out * (radius * (1 + 0.14f * ridge)), out,
                                   engine::with_w(colour * (1 + 0.45f * ridge), 1));
        }
    }
    for (std::uint32_t i = 0; i + 1 < way.size(); ++i)
        for (std::uint32_t k = 0; k < sides; ++k) {
            const std::uint32_t a = first + i * sides + k, b = first + i * sides + (k + 1) % sides;
            brenic_api::add_triangle(mesh, a, b, b + sides);
            brenic_api::add_triangle(mesh, a, b + sides, a + sides);
        }
}

// Three roots that wind around each other from the origin along y, and around the legs of whoever stands at their end.
// z is the height above the floor. `lie(point)` places a point on the real floor, which may bend.
Form root(float reach, std::uint32_t seed, bool full, auto&& lie) {
    constexpr float coil = 0.27f, turns = 1.3f;
    const float straight = std::max(reach - coil, 0.1f), step = full ? 0.22f : 0.45f;
    const auto steps = static_cast<int>(straight / step) + 4, round = full ? 22 : 8;
    const auto bend = [&](float far) {
        return 0.35f * std::sin(1.1f * far + 6 * random_share(seed)) * std::sin(pi * far / straight);
    };
    const auto way = [&](float stem, float out) {
        std::vector<Vec3> points;
        const float turned = stem == 1 ? -1.0f : 1.0f;
        for (int i = 0; i <= steps; ++i) {
            const float share = static_cast<float>(i) / static_cast<float>(steps), far = straight * share;
            const float angle = 1.9f * far + 2.1f * stem,
                        apart = out * (1 - 0.4f * share) * std::min(4 * (1 - share), 1.0f);
            const float comes_up = 0.14f * (1 - smooth(2 * far));
            points.push_back(
                lie({bend(far) + apart * std::sin(angle), far, 0.03f + apart * (1 + std::cos(angle)) - comes_up}));
        }
        for (int i = 1; i <= round; ++i) {
            const float share = static_cast<float>(i) / static_cast<float>(round),
                        angle = 2 * pi * turns * turned * share;
            const float away = coil - 0.07f * share;
            points.push_back(
                lie({away * std::sin(angle), reach - away * std::cos(angle), 0.04f + (0.42f + 0.12f * stem) * share}));
        }
        return points;
    };
    const auto tapers = [](float thick) {
        return [thick](float share) { return thick * (1 - 0.55f * share) * std::min(9 * (1 - share) + 0.08f, 1.0f); };
    };
    Mesh solid, shining;
    for (int stem = 0; stem < (full ? 3 : 1); ++stem)
        add_stem(solid, way(static_cast<float>(stem), 0.075f), full ? 8 : 5, bark, tapers(stem == 0 ? 0.075f : 0.055f));
    if (full)  // fine ones run off into the ground
        for (float far = 0.7f; far < straight - 0.4f;
             far += 0.5f + 0.6f * random_share(seed + solid.positions.size())) {
            const float left = random_share(seed + solid.positions.size() + 1) < 0.5f ? -1.0f : 1.0f;
            std::vector<Vec3> points;
            for (int i = 0; i < 6; ++i) {
                const float share = static_cast<float>(i) / 5;
                points.push_back(
                    lie({bend(far) + left * 0.55f * share, far + 0.3f * share * share, 0.07f - 0.1f * share}));
            }
            add_stem(solid, points, 5, bark, tapers(0.03f));
        }
    if (full) {
        for (const float between : {0.5f, 1.5f}) add_stem(shining, way(between, 0.1f), 5, {1, 1, 1}, tapers(0.02f));
    } else {  // along the back of the only one
        std::vector<Vec3> back = way(0, 0.075f);
        for (std::size_t i = 0; i < back.size(); ++i)
            back[i].z += tapers(0.075f)(static_cast<float>(i) / static_cast<float>(back.size() - 1));
        add_stem(shining, back, 5, {1, 1, 1}, tapers(0.02f));
    }
    return {Handle(brenic_api::finished(std::move(solid))), Handle(brenic_api::finished(std::move(shining)))};
}

// They climb round a body from y = 0.
Form vines() {
    const auto way = [](float stem) {
        std::vector<Vec3> points;
        for (int i = 0; i <= 28; ++i) {
            const float up = 0.045f * static_cast<float>(i) - 0.1f, angle = 1.57f * stem + 5 * up;
            const float out = 0.56f - 0.27f * smooth(2.2f * up);
            points.push_back({out * std::cos(angle), up, out * std::sin(angle)});
        }
        return points;
    };
    const auto tapers = [](float thick) { return [thick](float share) { return thick * (1 - 0.9f * share); }; };
    Mesh solid, shining;
    for (const float stem : {0.0f, 1.0f, 2.0f, 3.0f}) add_stem(solid, way(stem), 7, green, tapers(0.042f));
    for (const float between : {0.4f, 2.4f}) add_stem(shining, way(between), 5, {1, 1, 1}, tapers(0.014f));
    return {Handle(brenic_api::finished(std::move(solid))), Handle(brenic_api::finished(std::move(shining)))};
}

Growths make_growths(const Scene& scene) {
    scene::Material skin;
    skin.roughness = 0.9f;
    if (scene.quality.living) {
        skin.stages.fragment = "worn";
        skin.custom[0] = {0.9f, 0.5f, 0, 0};
    }
    scene::Material light;
    light.lit = false;
    light.base_colour = engine::with_w(sap, 1);
    return {.bark = Handle(std::move(skin)), .sap = Handle(std::move(light)), .vines = vines()};
}

Entity spawn_growth(const View& view, const Scene& scene, const Growths& growths, const Form& form,
                    const Transform& place) {
    const auto drawn = [](const Handle<Mesh>& mesh, const Handle<scene::Material>& material) {
        return scene::Drawn{.mesh = mesh, .material = material, .range = {.hazy = true}};
    };
    const Entity entity = view.spawn_child(scene.root, place, scene::Visibility::inherited, CensusKind::pool,
                                           drawn(form.bark, growths.bark));
    if (form.sap) view.spawn_child(entity, Transform{}, scene::Visibility::inherited, drawn(form.sap, growths.sap));
    return entity;
}

// `form()` is called only when the growth is new.
void raise(const View& view, const Scene& scene, Growths& growths, const Key& key, const Transform& place,
           auto&& form) {
    const auto found = std::ranges::find(growths.all, key, &Growth::key);
    if (found == growths.all.end()) {
        growths.all.push_back({key, spawn_growth(view, scene, growths, form(), place)});
        return;
    }
    found->here = true;
    if (auto at = view.write<Transform>(found->entity)) at->set(place);
}

// Roots shoot out to those whom they hold, and sink into the ground at the end.
void raise_roots(const View& view, const Scene& scene, Growths& growths, const Roots& roots) {
    constexpr float grow_time = 24, shrink_time = 20;  // ticks
    const TapeFrame& frame = scene.frame;
    const Site site{*scene.sim.arena, frame.cube};
    const float now = frame.now(), left = static_cast<float>(roots.end) - now;
    const auto& rules = scene.sim.config->races.race(scene.sim.fighters[roots.owner].race).ultimate;
    const float grown = std::max(smooth((static_cast<float>(rules.time.count) - left) / grow_time), 0.01f);
    const float risen = std::max(std::min(grown, smooth(left / shrink_time)), 0.01f);
    const Vec2 from = roots.points.front().at;
    const Vec3 foot = floor_point(site, roots.room, from);
    const Vec3 up = world_direction(site, roots.room, {0, 0, 1});
    for (std::size_t i = 1; i < roots.points.size(); ++i) {
        const Vec2 to = roots.points[i].at, ahead = roots.points[i].direction;
        const Vec3 along = world_direction(site, roots.room, {ahead.x, ahead.y, 0}), side = cross(along, up);
        const Vec3 aside = room_direction(site, roots.room, side);
        const auto lie = [&](Vec3 at) {
            const Vec3 floor = floor_point(site, roots.room, from + ahead * at.y + Vec2{aside.x, aside.y} * at.x);
            const Vec3 point = floor + qv_sim::geom::up_at(frame.shape, floor) * at.z - foot;
            return Vec3{dot(point, side), dot(point, along), dot(point, up)};
        };
        const Transform place{
            in_picture(frame, foot - up * (0.1f * (1 - risen))),
            engine::rotation_of(
                {in_picture(frame, foot, side), in_picture(frame, foot, along), in_picture(frame, foot, up), {}}),
            {1, grown, risen}};
        raise(view, scene, growths, {roots.owner, roots.end, std::pair{roots.room, to}}, place,
              [&] { return root(length(to - from), static_cast<std::uint32_t>(i), scene.quality.full_effects, lie); });
    }
}

void raise_vines(const View& view, const Scene& scene, Growths& growths, const Fighter& fighter, Tick end) {
    constexpr float grow_time = 9, shrink_time = 12;  // ticks
    const Body& body = scene.frame.fighters[fighter.number];
    const float left = static_cast<float>(end) - static_cast<float>(scene.frame.tick) + scene.frame.gap;
    const float since = static_cast<float>(scene.sim.config->biomes.garden.vine_hold.count) - left;
    const float grown = std::max(smooth(std::min(since / grow_time, left / shrink_time)), 0.01f);
    // Vines don't turn with the body inside them.
    const Vec3 ahead = std::abs(fighter.motion.up.y) < 0.9f ? Vec3{0, 1, 0} : Vec3{1, 0, 0};
    const engine::Quat stands =
        fighters::upright_rotation(body.up, in_picture(scene.frame, fighter.motion.position, ahead));
    raise(view, scene, growths, {.of = fighter.number, .end = end}, {body.feet, stands, {1, grown, 1}},
          [&] { return growths.vines; });
}

}  // namespace

void show_growths(const View& view, const Scene& scene) {
    auto found = view.write<Growths>(scene.root);
    if (!found) return view.put(scene.root, make_growths(scene));
    Growths& growths = found->unmarked();
    for (Growth& growth : growths.all) growth.here = false;
    for (const Roots& roots : scene.sim.laid->roots) raise_roots(view, scene, growths, roots);
    const auto& garden = scene.sim.biomes->garden;
    for (const Fighter& fighter : scene.sim.fighters)
        if (fighter.number < garden.size() && garden[fighter.number].held_until > scene.sim.tick &&
            scene.opacity[fighter.number] > 0)
            raise_vines(view, scene, growths, fighter, garden[fighter.number].held_until);
    std::erase_if(growths.all, [&](const Growth& growth) {
        if (!growth.here) view.despawn(growth.entity);
        return !growth.here;
    });
}

}  // namespace qv_show::effects
