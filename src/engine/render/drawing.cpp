#include "engine/render/drawing.hpp"

#include <algorithm>
#include <array>
#include <bit>
#include <numeric>

namespace engine::render {

namespace {

float opacity_of(const Thing& thing, const Box& box, const Camera& camera) {
    if (thing.range == VisibleRange{}) return thing.colour.w;
    const Vec3 eye = camera.place.translation;
    const float to_middle = distance(box.centre, eye);
    const float metres = thing.range.from_bounds ? to_middle : distance(thing.place.translation, eye);
    float opacity = thing.colour.w * opacity_at(thing.range, metres);
    if (thing.range.hazy && camera.haze)
        opacity *= opacity_at({.out_start = camera.haze->start, .out_end = camera.haze->end},
                              std::max(to_middle - box.radius(), 0.0f));
    return opacity;
}

// 0 if the box blocks the line from `eye` along `way`, 1 if not. Round things leave the corners of their box empty, so
// its outer quarter counts as free.
float beside(const Box& box, Vec3 eye, Vec3 way, float breadth) {
    constexpr float thick = 0.5f, soft = 0.25f;  // shares of the way from the box's centre to its faces
    // The same share for a point on the line: above 1 it is outside the box.
    const auto out_at = [&](float share) {
        const Vec3 from = eye + way * share - box.centre;
        float out = 0;
        for (const Vec3& half : box.half) {
            const float size = length(half);
            out = std::max(out, std::abs(dot(from, half)) / std::max(size * (size + breadth * share), 1e-9f));
        }
        return out;
    };
    // It has a single minimum, which a ternary search finds.
    float first = 0, last = 0.8f;
    for (int i = 0; i < 10; ++i) {
        const float low = std::lerp(first, last, 0.4f), high = std::lerp(first, last, 0.6f);
        if (out_at(low) < out_at(high))
            last = high;
        else
            first = low;
    }
    // What stands right beside the end stays visible, because it stops shots, unless it reaches far towards the eye.
    const float middle = dot(box.centre - eye, way) / dot(way, way);
    float reach = 0;
    for (const Vec3& half : box.half) reach += std::abs(dot(half, way)) / dot(way, way);
    return std::max((out_at(first) - thick) / soft, std::min(8 * middle - 7, 7 * (middle - reach) - 4));
}

// Things in the way become as clear as glass, and clearer still close to the eye, where they would fill the picture.
float remaining_opacity(const Thing& thing, const Camera& camera) {
    constexpr float glass = 0.06f, near = 2;  // metres
    if (!thing.gives_way || !camera.shown) return 1;
    const Vec3 eye = camera.place.translation;
    const Box box = box_of({{-1, -1, -1}, {1, 1, 1}}, thing.place * *thing.gives_way);
    const float from_eye = distance_to(box, eye);
    float stays = 1;
    for (const Vec3 at : camera.shown->at)
        if (from_eye < distance(at, eye)) stays = std::min(stays, beside(box, eye, at - eye, camera.shown->breadth));
    return std::lerp(glass * std::min(from_eye / near, 1.0f), 1.0f, std::max(stays, 0.0f));
}

}  // namespace

DrawLook look_of(const Item& item) {
    return {.skinned = !item.thing->joints.empty() && item.thing->mesh->skinned(),
            .fading = item.opacity < 1 && !item.thing->material->blended() ? Fading::colour : Fading::none};
}

void find_in_sight(std::vector<Item>& items, const Frame& frame, const Camera& camera, const Frustum& frustum) {
    items.clear();
    const Vec3 eye = camera.place.translation, ahead = normalized(-camera.place.z);
    const Hidden hidden(camera);
    for (const Thing& thing : frame.things) {
        if (!(thing.layers & camera.layers) || thing.mesh->count == 0) continue;
        const Box box = box_of(thing);
        const float opacity = opacity_of(thing, box, camera);
        if (opacity <= 0) continue;
        if (!thing.never_culled && !frustum.touches(box)) continue;
        if (!thing.never_culled && !thing.material->surface.through_walls && hidden.holds(box)) continue;
        Item item{.thing = &thing, .metres = dot(box.centre - eye, ahead), .opacity = opacity, .size = box.radius()};
        if (const float left = remaining_opacity(thing, camera); left < 1) {
            item.gives_way = true;
            item.opacity *= left;
        }
        if (item.opacity > 0) items.push_back(item);
    }
}

void find_casters(std::vector<Item>& items, const Frame& frame, const Camera& camera, const Frustum& frustum) {
    items.clear();
    for (const Thing& thing : frame.things) {
        if (!thing.casts_shadow || !(thing.layers & camera.layers) || thing.mesh->count == 0 ||
            thing.material->blended())
            continue;
        const Box box = box_of(thing);
        // Shadows can't fade: one disappears when its thing is half transparent.
        if (opacity_of(thing, box, camera) < 0.5f) continue;
        if (thing.never_culled || frustum.touches(box)) items.push_back({&thing});
    }
}

namespace {

void add_rows(std::vector<Vec4>& rows, const Affine& m) {
    rows.push_back({m.x.x, m.y.x, m.z.x, m.translation.x});
    rows.push_back({m.x.y, m.y.y, m.z.y, m.translation.y});
    rows.push_back({m.x.z, m.y.z, m.z.z, m.translation.z});
}

InstanceBlock instance_of(const Item& item) {
    const Affine& m = item.thing->place;
    return {.row_x = {m.x.x, m.y.x, m.z.x, m.translation.x},
            .row_y = {m.x.y, m.y.y, m.z.y, m.translation.y},
            .row_z = {m.x.z, m.y.z, m.z.z, m.translation.z},
            .colour = with_w(xyz(item.thing->colour), item.opacity),
            .receives_shadow = item.thing->receives_shadow ? 1.0f : 0.0f};
}

// Adds the thing's joints to a window and returns the number of the first.
float place_joints(DrawList& list, std::span<const Affine> joints, const JoinedLight* light) {
    joints = joints.first(std::min(joints.size(), most_joints - 1));
    if (list.joints.empty() || list.joints.back().size() + (joints.size() + 1) * 3 > most_joints * 3)
        list.joints.emplace_back();
    std::vector<Vec4>& rows = list.joints.back();
    if (light)
        rows.insert(rows.end(), {with_w(light->towards, light->breadth), with_w(light->colour, light->around), Vec4{}});
    const float first = static_cast<float>(rows.size() / 3);
    for (const Affine& joint : joints) add_rows(rows, joint);
    return first;
}

// In the order in which they are drawn.
enum class Kind : std::uint8_t { solid, sky, clear, glow };

constexpr unsigned kind_bits = 62;
Kind kind_of(const Sorted& sorted) { return static_cast<Kind>(sorted.key >> kind_bits); }

// Maps floats to integers that sort in the same order.
std::uint32_t ordered(float number) {
    const auto bits = std::bit_cast<std::uint32_t>(number);
    return bits >> 31 ? ~bits : bits | 1u << 31;
}

// A single integer, because thousands are sorted in every frame: the kind, then the material, the mesh and roughly the
// distance; for transparent things the distance alone.
Sorted sort_key(const Item& item) {
    const Material& material = *item.thing->material;
    const Kind kind = item.solid()                                    ? Kind::solid
                      : material.surface.in_sky                       ? Kind::sky
                      : material.surface.alpha_mode == AlphaMode::add ? Kind::glow
                                                                      : Kind::clear;
    const std::uint64_t first = static_cast<std::uint64_t>(kind) << kind_bits;
    // What gives way is drawn last: everything shows through it, and of several only the nearest is seen.
    const std::uint64_t row = item.gives_way ? ~std::uint64_t{0} << 32 : first;
    if (kind == Kind::clear) return {row | ordered(material.surface.sort_bias - item.metres), &item};
    constexpr unsigned way_bits = 14;
    const std::uint64_t alike = std::uint64_t{material.number & 0xFFFFFF} << 24 | (item.thing->mesh->number & 0xFFFFFF);
    return {first | alike << way_bits | (kind == Kind::solid ? ordered(item.metres) >> (32 - way_bits) : 0), &item};
}

// A stable radix sort, byte by byte.
void sort_by_key(std::vector<Sorted>& sorted, std::vector<Sorted>& spare) {
    spare.resize(sorted.size());
    for (unsigned shift = 0; shift < 64; shift += 8) {
        const auto byte_of = [&](const Sorted& s) { return s.key >> shift & 0xFF; };
        std::array<std::size_t, 256> places{};
        for (const Sorted& s : sorted) ++places[byte_of(s)];
        if (std::ranges::find(places, sorted.size()) != places.end()) continue;  // all have the same
        std::exclusive_scan(places.begin(), places.end(), places.begin(), std::size_t{0});
        for (const Sorted& s : sorted) spare[places[byte_of(s)]++] = s;
        sorted.swap(spare);
    }
}

void add(DrawList& list, const Item& item, const DrawLook& look, const PassLook& pass, Pipelines& pipelines) {
    const Thing& thing = *item.thing;
    Batch* last = list.batches.empty() ? nullptr : &list.batches.back();
    const bool alike = last && last->mesh == thing.mesh && last->material == thing.material && last->look == look;
    const gpu::Pipeline* pipeline = alike ? last->pipeline : pipelines.find(*thing.material, pass, look);
    if (!pipeline) return;

    InstanceBlock instance = instance_of(item);
    const JoinedLight* light = pass.joined_lamps && thing.material->surface.lit ? &item.light : nullptr;
    if (look.skinned || light)
        instance.first_joint = place_joints(list, look.skinned ? thing.joints : std::span<const Affine>{}, light);
    const auto window = static_cast<std::uint32_t>(list.joints.empty() ? 0 : list.joints.size() - 1);

    if (!alike || last->joints != window)
        last = &list.batches.emplace_back(Batch{.thing = &thing,
                                                .mesh = thing.mesh,
                                                .material = thing.material,
                                                .pipeline = pipeline,
                                                .look = look,
                                                .first = static_cast<std::uint32_t>(list.instances.size()),
                                                .joints = window});
    ++last->count;
    last->size = std::max(last->size, item.size);
    list.instances.push_back(instance);
}

}  // namespace

void fill(DrawList& list, std::span<const Item> items, const PassLook& pass, Pipelines& pipelines) {
    list.batches.clear();
    list.instances.clear();
    list.joints.clear();
    std::vector<Sorted>& sorted = list.sorted;
    sorted.clear();
    for (const Item& item : items) sorted.push_back(sort_key(item));
    sort_by_key(sorted, list.spare);

    const auto clear = std::ranges::find_if(sorted, [](const Sorted& s) { return kind_of(s) != Kind::solid; });
    for (auto next = sorted.begin(); next != clear; ++next)
        add(list, *next->item, look_of(*next->item), pass, pipelines);
    std::ranges::stable_sort(list.batches, {}, &Batch::size);
    list.solid = list.batches.size();

    const auto fades = [](const Sorted& s) { return !s.item->thing->material->blended(); };
    for (auto next = clear; next != sorted.end();) {
        if (!fades(*next)) {
            add(list, *next->item, look_of(*next->item), pass, pipelines);
            ++next;
            continue;
        }
        // Fading solid things must not show their insides: consecutive ones write depth first, then colour.
        const auto end = std::find_if_not(next, sorted.end(), fades);
        for (const Fading step : {Fading::depth, Fading::colour})
            for (auto one = next; one != end; ++one)
                add(list, *one->item, {look_of(*one->item).skinned, step}, pass, pipelines);
        next = end;
    }
}

void find_runs(std::vector<Run>& runs, const Batch& batch, const Sight& sight) {
    runs.clear();
    const Thing& thing = *batch.thing;
    const Surface& surface = thing.material->surface;
    // A custom vertex shader may move a part out of its box.
    if (batch.count > 1 || batch.mesh->parts.empty() || thing.never_culled || surface.through_walls ||
        !surface.stages.vertex.empty()) {
        runs.push_back({0, batch.mesh->count});
        return;
    }
    for (const MeshPart& part : batch.mesh->parts) {
        const Box box = box_of(part.bounds, thing.place);
        if (!sight.frustum.touches(box) || sight.hidden.holds(box)) continue;
        if (!runs.empty() && runs.back().first + runs.back().count == part.first)
            runs.back().count += part.count;
        else
            runs.push_back({part.first, part.count});
    }
}

}  // namespace engine::render
