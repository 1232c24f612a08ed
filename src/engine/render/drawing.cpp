#include "engine/render/drawing.hpp"

#include <algorithm>
#include <tuple>

namespace engine::render {

std::vector<Item> in_sight(const Frame& frame, const Camera& camera, const Frustum& frustum) {
    std::vector<Item> items;
    items.reserve(frame.things.size());
    const Vec3 eye = camera.place.translation, ahead = normalized(-camera.place.z);
    for (const Thing& thing : frame.things) {
        if (!(thing.layers & camera.layers) || thing.mesh->count == 0) continue;
        const Box box = box_of(thing);
        const float seen =
            thing.range == VisibleRange{}
                ? 1
                : seen_at(thing.range, distance(thing.range.from_bounds ? box.centre : thing.place.translation, eye));
        if (seen <= 0 || !(thing.never_culled || frustum.touches(box))) continue;
        items.push_back({&thing, dot(box.centre - eye, ahead), seen, box.radius()});
    }
    return items;
}

std::vector<Item> casters(const Frame& frame, const Frustum& frustum, std::uint64_t layers) {
    std::vector<Item> items;
    for (const Thing& thing : frame.things) {
        if (!thing.casts_shadow || !(thing.layers & layers) || thing.mesh->count == 0 || thing.material->blended())
            continue;
        if (thing.never_culled || frustum.touches(box_of(thing))) items.push_back({&thing});
    }
    return items;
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
            .seen = item.seen,
            .receives_shadow = item.thing->receives_shadow ? 1.0f : 0.0f};
}

bool skinned(const Item& item) { return !item.thing->joints.empty() && item.thing->mesh->skinned(); }

// Gives the thing's joints a place in a window, and the number of their first.
float place_joints(DrawList& list, std::span<const Affine> joints) {
    joints = joints.first(std::min(joints.size(), most_joints));
    if (list.joints.empty() || list.joints.back().size() + joints.size() * 3 > most_joints * 3)
        list.joints.emplace_back();
    const float first = static_cast<float>(list.joints.back().size() / 3);
    for (const Affine& joint : joints) add_rows(list.joints.back(), joint);
    return first;
}

}  // namespace

void fill(DrawList& list, std::vector<Item> items, const PassLook& pass, Pipelines& pipelines) {
    struct Sorted {
        std::uint64_t kind = 0;
        float order = 0;
        const Item* item = nullptr;
    };
    std::vector<Sorted> sorted;
    sorted.reserve(items.size());
    list.instances.reserve(items.size());
    for (const Item& item : items) {
        const Material& material = *item.thing->material;
        if (material.blended())
            sorted.push_back({~std::uint64_t{0}, material.surface.sort_bias - item.metres, &item});
        else
            sorted.push_back({std::uint64_t{material.number & 0xFFFFFF} << 24 | (item.thing->mesh->number & 0xFFFFFF),
                              item.metres, &item});
    }
    std::ranges::stable_sort(
        sorted, [](const Sorted& a, const Sorted& b) { return std::tie(a.kind, a.order) < std::tie(b.kind, b.order); });

    for (const Sorted& next : sorted) {
        const Thing& thing = *next.item->thing;
        const DrawLook look{.skinned = skinned(*next.item), .fading = next.item->seen < 1};
        InstanceBlock instance = instance_of(*next.item);
        if (look.skinned) instance.first_joint = place_joints(list, thing.joints);
        const auto window = static_cast<std::uint32_t>(list.joints.empty() ? 0 : list.joints.size() - 1);

        Batch* last = list.batches.empty() ? nullptr : &list.batches.back();
        const bool goes_on = last && last->mesh == thing.mesh && last->material == thing.material &&
                             last->look == look && last->joints == window;
        if (!goes_on)
            last = &list.batches.emplace_back(Batch{.mesh = thing.mesh,
                                                    .material = thing.material,
                                                    .pipeline = &pipelines.find(*thing.material, pass, look),
                                                    .look = look,
                                                    .first = static_cast<std::uint32_t>(list.instances.size()),
                                                    .joints = window});
        ++last->count;
        last->size = std::max(last->size, next.item->size);
        list.instances.push_back(instance);
    }
    const auto blended = std::ranges::find_if(list.batches, [](const Batch& b) { return b.material->blended(); });
    std::ranges::stable_sort(list.batches.begin(), blended, {}, &Batch::size);
}

}  // namespace engine::render
