#include "engine/render/still_shadows.hpp"

#include <algorithm>
#include <bit>

namespace engine::render {

namespace {

// How many frames a thing must stand still before its shadow is cached: shorter stops would cost more than they save.
constexpr std::uint32_t settled = 30;

bool may_stand(const Thing& thing) { return thing.joints.empty() && thing.material->surface.stages.vertex.empty(); }

std::uint64_t mark_of(const Thing& thing) {
    std::uint64_t mark = thing.mesh->number;
    for (const Vec3& row : {thing.place.x, thing.place.y, thing.place.z, thing.place.translation})
        for (const float part : {row.x, row.y, row.z})
            mark = std::rotl((mark ^ std::bit_cast<std::uint32_t>(part)) * 0x9E3779B97F4A7C15, 29);
    return mark;
}

}  // namespace

std::size_t StillShadow::part(std::vector<Item>& casters, std::vector<std::uint64_t>& standing) {
    std::vector<Stander> now;
    standing.clear();
    const auto stands = [&](const Item& item) {
        if (!may_stand(*item.thing)) return false;
        const std::uint64_t mark = mark_of(*item.thing);
        const auto before = std::ranges::lower_bound(standers, mark, {}, &Stander::mark);
        const bool known = before != standers.end() && before->mark == mark;
        now.push_back({mark, known ? std::min(before->frames + 1, settled) : 0});
        if (now.back().frames < settled) return false;
        standing.push_back(mark);
        return true;
    };
    const auto rest = std::stable_partition(casters.begin(), casters.end(), stands);
    std::ranges::sort(now, {}, &Stander::mark);
    std::ranges::sort(standing);
    standers = std::move(now);
    return static_cast<std::size_t>(rest - casters.begin());
}

void StillShadows::start_frame() {
    ++frame_;
    std::erase_if(kept_, [&](const StillShadow& shadow) { return frame_ - shadow.last_frame > settled; });
}

StillShadow& StillShadows::of(std::size_t camera, const ShadowView& from) {
    auto found = std::ranges::find_if(kept_, [&](const StillShadow& shadow) {
        return shadow.camera == camera && shadow.clip_from_world == from.clip_from_world;
    });
    if (found == kept_.end())
        found = kept_.insert(kept_.end(), {.camera = camera, .clip_from_world = from.clip_from_world});
    found->last_frame = frame_;
    return *found;
}

std::size_t StillShadows::bytes() const {
    std::size_t sum = 0;
    for (const StillShadow& shadow : kept_) sum += shadow.map ? gpu::bytes_of(shadow.map->shape) : 0;
    return sum;
}

}  // namespace engine::render
