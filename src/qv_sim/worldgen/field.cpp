#include "qv_sim/worldgen/field.hpp"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <utility>

#include "qv_sim/geom/line.hpp"

namespace qv_sim::worldgen {

namespace {

constexpr float node_margin = 3.0f;  // from the edges, and from node to node
constexpr config::Span loop_length = {3.0f, 9.0f};

std::vector<Vec2> random_nodes(const Draft& draft, const config::Field& field, Stream& stream) {
    std::vector<Vec2> nodes;
    const std::uint32_t count = draw(field.nodes, stream);
    const float far = std::max(draft.flat - node_margin, node_margin);
    for (std::uint32_t i = 0; i < count; ++i)
        for (int t = 0; t < tries; ++t) {
            Vec2 at = random_point(field.area, draft.flat, stream);
            at = {std::clamp(at.x, node_margin, far), std::clamp(at.y, node_margin, far)};
            if (std::ranges::any_of(nodes, [&](Vec2 other) { return length(other - at) < node_margin; })) continue;
            nodes.push_back(at);
            break;
        }
    return nodes;
}

// Two straight halves, their joint moved sideways.
void lay_lane(Draft& draft, const config::Field& field, Vec2 from, Vec2 to, Stream& stream) {
    const float radius = draw(field.width, stream) / 2;
    const float bend = (2 * stream.unit() - 1) * field.bend;
    const Vec2 way = to - from;
    const Vec2 joint = from + way * 0.5f + Vec2{-way.y, way.x} * bend;
    draft.lanes.push_back({from, joint, radius});
    draft.lanes.push_back({joint, to, radius});
}

struct Joint {
    float distance = std::numeric_limits<float>::infinity();
    std::size_t lane = 0;
    Vec2 at;
};
Joint nearest_joint(const std::vector<geom::Lane>& lanes, Vec2 point) {
    Joint best;
    for (std::size_t i = 0; i < lanes.size(); ++i) {
        const Vec2 at = geom::nearest_on_line(lanes[i].from, lanes[i].to, point);
        if (const float distance = length(at - point); distance < best.distance) best = {distance, i, at};
    }
    return best;
}

// A chain of lanes from node to node, each time to the nearest one left.
void lay_backbone(Draft& draft, const config::Field& field, std::vector<Vec2> nodes, Stream& stream) {
    Vec2 at = nodes.front();
    nodes.erase(nodes.begin());
    if (nodes.empty()) draft.lanes.push_back({at, at, draw(field.width, stream) / 2});
    while (!nodes.empty()) {
        const auto next = std::ranges::min_element(nodes, {}, [&](Vec2 node) { return length(node - at); });
        lay_lane(draft, field, at, *next, stream);
        at = *next;
        nodes.erase(next);
    }
}

// Removes the dead ends of the backbone: everything before its first joint and after its last.
void cut_dead_ends(std::vector<geom::Lane>& lanes, std::size_t backbone, const std::vector<Joint>& joints) {
    std::vector<Joint> on_backbone;
    std::ranges::copy_if(joints, std::back_inserter(on_backbone), [&](const Joint& j) { return j.lane < backbone; });
    if (on_backbone.empty()) return;
    const auto place = [&](const Joint& j) { return std::pair(j.lane, length(j.at - lanes[j.lane].from)); };
    const auto [first, last] = std::ranges::minmax(on_backbone, {}, place);
    lanes[last.lane].to = last.at;
    lanes[first.lane].from = first.at;
    const auto at = [&](std::size_t i) { return lanes.begin() + static_cast<std::ptrdiff_t>(i); };
    lanes.erase(at(last.lane + 1), at(backbone));
    lanes.erase(at(0), at(first.lane));
}

Vec2 point_on_lanes(const std::vector<geom::Lane>& lanes, Stream& stream) {
    const geom::Lane& lane = stream.pick(lanes);
    return lane.from + (lane.to - lane.from) * stream.unit();
}

void lay_loops(Draft& draft, const config::Field& field, Stream& stream) {
    const std::uint32_t loops = draw(field.loops, stream);
    for (std::uint32_t i = 0; i < loops; ++i)
        for (int t = 0; t < tries; ++t) {
            const Vec2 from = point_on_lanes(draft.lanes, stream), to = point_on_lanes(draft.lanes, stream);
            if (const float gap = length(to - from); gap < loop_length.from || gap > loop_length.to) continue;
            lay_lane(draft, field, from, to, stream);
            break;
        }
}

}  // namespace

void lay_lanes(Draft& draft, const config::Field& field, Stream& stream) {
    std::vector<Vec2> nodes = random_nodes(draft, field, stream);
    lay_backbone(draft, field, std::move(nodes), stream);
    const std::size_t backbone = draft.lanes.size();

    std::vector<Vec2> ends = draft.gates;
    ends.insert(ends.end(), draft.layout.markers.begin(), draft.layout.markers.end());
    std::vector<Joint> joints;
    while (!ends.empty()) {
        const auto end =
            std::ranges::min_element(ends, {}, [&](Vec2 point) { return nearest_joint(draft.lanes, point).distance; });
        joints.push_back(nearest_joint(draft.lanes, *end));
        lay_lane(draft, field, *end, joints.back().at, stream);
        ends.erase(end);
    }
    cut_dead_ends(draft.lanes, backbone, joints);
    lay_loops(draft, field, stream);
}

// Keeps rounding from pushing a pool that just fits into what must stay free.
constexpr float rounding_margin = 0.001f;

void flood(Draft& draft, const config::Field& field, Stream& stream) {
    const float wanted = draw(field.share, stream);
    Cover cover(draft.flat);
    std::vector<geom::Disc> pools;
    for (std::uint32_t i = 0; i < field.tries; ++i) {
        const Vec2 at = random_point(config::AreaRoom{}, draft.flat, stream);
        const float radius =
            std::min(draw(field.radius, stream), zone_clearance(draft, field.zone, at) - rounding_margin);
        if (!(radius >= field.radius.from)) continue;
        const geom::Disc pool{at, radius};
        if (cover.add(pool) > 0) {
            pools.push_back(pool);
        } else {
            cover.remove(pool);
        }
    }
    while (!pools.empty() && cover.share() > wanted) {
        const auto gone = pools.begin() + stream.below(static_cast<std::uint32_t>(pools.size()));
        cover.remove(*gone);
        pools.erase(gone);
    }
    for (const geom::Disc& pool : pools) draft.layout.zones.push_back({field.zone, pool});
}

}  // namespace qv_sim::worldgen
