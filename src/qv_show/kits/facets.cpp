#include "qv_show/kits/facets.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <vector>

#include "qv_base/numbers.hpp"

namespace qv_show::kits {

namespace {

using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using engine::asset::Mesh;

constexpr float grid = 0.0001f;  // metres; closer corners are merged
constexpr float same_plane = 0.99f;

using GridPoint = std::array<std::int32_t, 3>;
using Edge = std::pair<GridPoint, GridPoint>;  // the lower end first
using Values = std::array<float, 3>;           // how far a line is from the corners of a triangle

struct Line {
    Values values{1, 1, 1};
    float sharpness = 0;
};

std::int32_t whole(float x) { return qv_base::saturate<std::int32_t>(qv_base::round_half_away(x)); }
GridPoint grid_point(Vec3 at) {
    GridPoint out;
    for (std::size_t i = 0; i < 3; ++i) out[i] = whole(at[i] / grid);
    return out;
}
Vec3 place_of(const GridPoint& at) {
    return Vec3{static_cast<float>(at[0]), static_cast<float>(at[1]), static_cast<float>(at[2])} * grid;
}
Edge edge_of(const GridPoint& a, const GridPoint& b) { return a < b ? Edge{a, b} : Edge{b, a}; }

class Crystal {
  public:
    Crystal(std::span<const Vec3> positions, std::span<const std::uint32_t> indices)
        : positions_(positions), indices_(indices.first(indices.size() / 3 * 3)) {
        for (std::size_t triangle = 0; triangle < triangles(); ++triangle) {
            const auto [a, b, c] = corners(triangle);
            const Vec3 normal = cross(b - a, c - a);
            const float scale = 1 / std::sqrt(dot(normal, normal));
            normals_.push_back(std::isfinite(scale) && scale > 0 ? normal * scale : Vec3{});
            for (std::size_t i = 0; i < 3; ++i) edges_[edge_across(triangle, i)].push_back(triangle);
        }
        for (const auto& [edge, owners] : edges_) {
            const float sharp = sharpness(owners);
            if (sharp <= 0) continue;
            creases_[edge.first].emplace_back(edge.second, sharp);
            creases_[edge.second].emplace_back(edge.first, sharp);
        }
        for (const Vec3 at : positions) highest_ = std::fmax(highest_, at.y);
    }

    Mesh build_mesh() const {
        Mesh out;
        for (std::size_t triangle = 0; triangle < triangles(); ++triangle) {
            const std::array<Line, 3> lines = lines_of(triangle);
            const float facet = number_of(triangle);
            const auto all = corners(triangle);
            for (std::size_t i = 0; i < 3; ++i) {
                out.positions.push_back(all[i]);
                out.normals.push_back(normals_[triangle]);
                out.colours.push_back({lines[0].values[i], lines[1].values[i], lines[2].values[i], lines[0].sharpness});
                out.uv0.push_back({height_on(all[i]), facet});
                out.uv1.push_back({lines[1].sharpness, lines[2].sharpness});
            }
        }
        return out;
    }

  private:
    std::size_t triangles() const { return indices_.size() / 3; }
    std::array<Vec3, 3> corners(std::size_t triangle) const {
        const auto at = [&](std::size_t i) { return positions_[indices_[triangle * 3 + i]]; };
        return {at(0), at(1), at(2)};
    }
    Edge edge_across(std::size_t triangle, std::size_t corner) const {
        const auto all = corners(triangle);
        return edge_of(grid_point(all[(corner + 1) % 3]), grid_point(all[(corner + 2) % 3]));
    }

    // 0 where the surface continues smoothly.
    float sharpness(const std::vector<std::size_t>& owners) const {
        if (owners.size() != 2) return 1;
        const float alike = dot(normals_[owners[0]], normals_[owners[1]]);
        return alike >= same_plane ? 0 : std::sqrt(std::clamp((1 - alike) / 0.3f, 0.0f, 1.0f));
    }

    // Its own edges, where they are creases; then the sharpest creases that end at its corners and bound its facet.
    std::array<Line, 3> lines_of(std::size_t triangle) const {
        std::array<std::optional<Line>, 3> own;
        for (std::size_t i = 0; i < 3; ++i) {
            const float sharp = sharpness(edges_.at(edge_across(triangle, i)));
            if (sharp <= 0) continue;
            own[i] = Line{{0, 0, 0}, sharp};
            own[i]->values[i] = 1;
        }
        const std::vector<Line> others = lines_around(triangle);
        auto next = others.begin();
        std::array<Line, 3> out;
        for (std::size_t i = 0; i < 3; ++i) {
            if (own[i])
                out[i] = *own[i];
            else if (next != others.end())
                out[i] = *next++;
        }
        return out;
    }

    std::vector<Line> lines_around(std::size_t triangle) const {
        const auto all = corners(triangle);
        const Vec3 normal = normals_[triangle];
        std::vector<Line> found;
        for (const Vec3 corner : all) {
            const auto creases = creases_.find(grid_point(corner));
            if (creases == creases_.end()) continue;
            for (const auto& [end, sharp] : creases->second) {
                if (std::ranges::any_of(all, [&](Vec3 at) { return grid_point(at) == end; })) continue;
                const Vec3 way = place_of(end) - place_of(creases->first);
                const float length = std::sqrt(dot(way, way));
                if (length < grid || std::abs(dot(normal, way)) > 0.001f * length) continue;
                const auto& owners = edges_.at(edge_of(creases->first, end));
                const bool bounds_facet = std::ranges::any_of(
                    owners, [&](std::size_t owner) { return dot(normal, normals_[owner]) >= same_plane; });
                if (!bounds_facet) continue;
                const auto values = distances(all, corner, cross(normal, way * (1 / length)));
                if (!values) continue;
                const bool known = std::ranges::any_of(found, [&](const Line& line) {
                    for (std::size_t i = 0; i < 3; ++i)
                        if (std::abs(line.values[i] - (*values)[i]) >= 0.001f) return false;
                    return true;
                });
                if (!known) found.push_back({*values, sharp});
            }
        }
        std::ranges::stable_sort(found, std::ranges::greater{}, &Line::sharpness);
        return found;
    }

    // From a line through one corner; none when it cuts the triangle or is one of its edges.
    static std::optional<Values> distances(const std::array<Vec3, 3>& all, Vec3 corner, Vec3 across) {
        constexpr float epsilon = 0.00001f;
        Values values;
        for (std::size_t i = 0; i < 3; ++i) values[i] = dot(across, all[i] - corner);
        if (values[0] + values[1] + values[2] < 0)
            for (float& value : values) value = -value;
        const float most = std::ranges::max(values);
        if (most < epsilon || std::ranges::min(values) < -epsilon) return {};
        if (std::ranges::count_if(values, [](float value) { return value < epsilon; }) > 1) return {};
        for (float& value : values) value = std::max(value / most, 0.0f);
        return values;
    }

    float number_of(std::size_t triangle) const {
        const Vec3 normal = normals_[triangle];
        const auto step = [](float x) { return static_cast<std::uint32_t>(whole(x * 64)); };
        std::uint32_t hash = step(normal.x) * 0x9E3779B9u ^ step(normal.y) * 0x85EBCA6Bu ^
                             step(normal.z) * 0xC2B2AE35u ^ step(dot(normal, corners(triangle)[0])) * 0x27D4EB2Fu;
        hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
        return static_cast<float>((hash >> 8) ^ (hash >> 20)) / 16777216;
    }

    // Whatever is below the floor counts as the foot.
    float height_on(Vec3 at) const { return std::clamp(at.y / highest_, 0.0f, 1.0f); }

    std::span<const Vec3> positions_;
    std::span<const std::uint32_t> indices_;
    std::vector<Vec3> normals_;                                              // by triangle
    std::map<Edge, std::vector<std::size_t>> edges_;                         // to their triangles
    std::map<GridPoint, std::vector<std::pair<GridPoint, float>>> creases_;  // to their other ends, and how sharp
    float highest_ = grid;
};

}  // namespace

Mesh crystal_facets(std::span<const Vec3> positions, std::span<const std::uint32_t> indices) {
    return Crystal(positions, indices).build_mesh();
}

}  // namespace qv_show::kits
