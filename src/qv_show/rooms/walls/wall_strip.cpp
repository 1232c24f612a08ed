#include "qv_show/rooms/walls/wall_strip.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "brenic_api/mesh.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec4;

constexpr float sunk = 0.05f;  // below the floor, so that no light comes through
constexpr std::size_t bands = 8;

enum class Kind : std::uint8_t { panel, joint, post, groove };

struct Piece {
    float start = 0, end = 0;  // along the path
    Kind kind{};
};

// A horizontal band of a piece: what it is made of, and how deep it lies behind the face.
struct Band {
    enum class Material : std::uint8_t { metal, strip, rim } material{};
    Vec3 colour;
    float depth = 0;
};

constexpr Vec3 foot{0.1f, 0.094f, 0.086f}, top_colour{0.2f, 0.208f, 0.228f}, plain{0.15f, 0.157f, 0.176f};
constexpr Vec3 joint_colour{0.12f, 0.127f, 0.142f}, post_colour{0.23f, 0.24f, 0.265f}, frame{0.07f, 0.076f, 0.09f};

Band band_of(Kind kind, std::size_t number) {
    using enum Band::Material;
    if (number == 0) return {metal, foot};
    if (number == bands - 1) return {metal, top_colour};
    if (kind == Kind::groove) return {rim, {}, 0.015f};
    if (kind == Kind::post) return {metal, post_colour};
    if (number == 1) return {metal, {0.16f, 0.153f, 0.14f}};
    if (kind == Kind::joint) return {metal, joint_colour};
    constexpr std::array<Band, bands> panel{{{},
                                             {},
                                             {metal, frame, 0.03f},
                                             {metal, {0.03f, 0.031f, 0.038f}, 0.045f},
                                             {metal, frame, 0.03f},
                                             {metal, plain},
                                             {strip, {}},
                                             {}}};
    return panel[number];
}

std::vector<Piece> pieces_of(float length, const WallPath& path) {
    // The light on the posts makes a gate easy to find from across the room.
    constexpr float post = 0.7f, half_joint = 0.125f, groove = 0.08f, groove_end = 0.34f;
    const float start = path.post_at_start ? post : 0, end = path.post_at_end ? length - post : length;
    std::vector<Piece> pieces;
    if (path.post_at_start)
        pieces = {{0, groove, Kind::post}, {groove, groove_end, Kind::groove}, {groove_end, post, Kind::post}};
    int count = std::max(1, static_cast<int>(std::lround((end - start) / 2.5f)));
    if (path.post_at_start && path.post_at_end && count % 2 == 1) ++count;
    const float step = (end - start) / static_cast<float>(count);
    float from = start;
    for (int i = 1; i < count; ++i) {
        const float centre = start + static_cast<float>(i) * step;
        pieces.push_back({from, centre - half_joint, Kind::panel});
        pieces.push_back({centre - half_joint, centre + half_joint, Kind::joint});
        from = centre + half_joint;
    }
    pieces.push_back({from, end, Kind::panel});
    if (path.post_at_end) {
        pieces.push_back({end, length - groove_end, Kind::post});
        pieces.push_back({length - groove_end, length - groove, Kind::groove});
        pieces.push_back({length - groove, length, Kind::post});
    }
    return pieces;
}

class Builder {
  public:
    Builder(WallMeshes& meshes, const WallPath& path, float height, float thickness)
        : meshes_(meshes), path_(path), half_(thickness / 2), heights_{-sunk,          0.3f,          0.45f,
                                                                       1.9f,           1.93f,         height - 0.65f,
                                                                       height - 0.45f, height - 0.3f, height} {
        // On low walls the upper bands push the lower ones down.
        for (std::size_t i = heights_.size() - 1; i-- > 1;)
            heights_[i] = std::clamp(heights_[i], 0.0f, heights_[i + 1]);
        travelled_.push_back(0);
        for (std::size_t i = 1; i < path.points.size(); ++i)
            travelled_.push_back(travelled_.back() + length(path.points[i].at - path.points[i - 1].at));
    }

    void build() {
        const std::vector<Piece> pieces = pieces_of(travelled_.back(), path_);
        std::vector<float> stops = travelled_;
        for (const Piece& piece : pieces) stops.insert(stops.end(), {piece.start, piece.end});
        std::ranges::sort(stops);
        float from = stops.front();
        for (const float to : stops) {
            if (to - from < 1e-4f) continue;
            const float middle = (from + to) / 2;
            const auto piece =
                std::ranges::find_if(pieces, [&](const Piece& p) { return p.start <= middle && middle <= p.end; });
            add_slice(from, to, piece == pieces.end() ? Kind::panel : piece->kind);
            from = to;
        }
        for (std::size_t i = 0; i + 1 < pieces.size(); ++i)
            add_cheeks(pieces[i].end, pieces[i].kind, pieces[i + 1].kind);
        if (path_.post_at_start) add_end(0, -1);
        if (path_.post_at_end) add_end(travelled_.back(), 1);
    }

  private:
    WallPath::Point at(float distance) const {
        std::size_t i = 1;
        while (i + 1 < travelled_.size() && travelled_[i] < distance) ++i;
        const float span = std::max(travelled_[i] - travelled_[i - 1], 1e-6f);
        const float share = std::clamp((distance - travelled_[i - 1]) / span, 0.0f, 1.0f);
        const auto &a = path_.points[i - 1], &b = path_.points[i];
        return {a.at + (b.at - a.at) * share, engine::normalized(a.up + (b.up - a.up) * share)};
    }
    Vec3 corner(const WallPath::Point& foot_point, float height, float depth) const {
        return foot_point.at + foot_point.up * height + path_.side * (half_ - depth);
    }
    static Vec4 colour_of(const Band& band) {
        return band.material == Band::Material::metal ? engine::with_w(band.colour, 1) : Vec4{1, 1, 1, 1};
    }
    Mesh& mesh_of(const Band& band) const {
        if (band.material == Band::Material::strip) return meshes_.strip;
        return band.material == Band::Material::rim ? meshes_.rims : meshes_.metal;
    }
    static void quad(Mesh& mesh, const std::array<Vec3, 4>& corners, Vec3 normal, std::optional<Vec4> colour) {
        brenic_api::add_quad(mesh, corners, {normal, normal, normal, normal}, colour);
    }

    // Steps in the face are narrow. With their true normals they would reflect the sky and look like a dashed white
    // line from afar.
    Vec3 bevelled(Vec3 normal) const { return engine::normalized(normal * 0.4f + path_.side); }

    void add_slice(float from, float to, Kind kind) {
        const WallPath::Point a = at(from), b = at(to);
        const Vec3 up = engine::normalized(a.up + b.up);
        for (std::size_t k = 0; k < bands; ++k) {
            const Band band = band_of(kind, k);
            const float low = heights_[k], high = heights_[k + 1];
            quad(mesh_of(band),
                 {corner(a, low, band.depth), corner(b, low, band.depth), corner(b, high, band.depth),
                  corner(a, high, band.depth)},
                 path_.side, colour_of(band));
            if (k + 1 == bands) break;
            const Band above = band_of(kind, k + 1);
            if (std::abs(above.depth - band.depth) < 1e-5f) continue;
            const Band& ledge = band.depth < above.depth ? band : above;
            const Vec3 colour = ledge.material == Band::Material::metal ? ledge.colour : plain;
            quad(meshes_.metal,
                 {corner(a, high, band.depth), corner(b, high, band.depth), corner(b, high, above.depth),
                  corner(a, high, above.depth)},
                 bevelled(band.depth < above.depth ? up : up * -1), engine::with_w(colour, 1));
        }
        const float top = heights_.back();
        quad(meshes_.metal, {corner(a, top, half_), corner(b, top, half_), corner(b, top, 0), corner(a, top, 0)}, up,
             engine::with_w(top_colour, 1));
    }

    // Where neighbouring pieces lie at different depths.
    void add_cheeks(float distance, Kind before, Kind after) {
        const WallPath::Point here = at(distance);
        const Vec3 along = engine::normalized(at(distance + 0.01f).at - at(distance - 0.01f).at);
        for (std::size_t k = 0; k < bands; ++k) {
            const Band a = band_of(before, k), b = band_of(after, k);
            if (std::abs(a.depth - b.depth) < 1e-5f) continue;
            const Band& out = a.depth < b.depth ? a : b;
            const Vec3 colour = out.material == Band::Material::metal ? out.colour : plain;
            quad(meshes_.metal,
                 {corner(here, heights_[k], a.depth), corner(here, heights_[k], b.depth),
                  corner(here, heights_[k + 1], b.depth), corner(here, heights_[k + 1], a.depth)},
                 bevelled(a.depth < b.depth ? along : along * -1), engine::with_w(colour, 1));
        }
    }

    // The side of a post that faces the gate.
    void add_end(float distance, float way) {
        const WallPath::Point here = at(distance);
        const Vec3 along = engine::normalized(at(distance + 0.01f).at - at(distance - 0.01f).at) * way;
        for (std::size_t k = 0; k < bands; ++k) {
            const Band band = band_of(Kind::post, k);
            quad(meshes_.metal,
                 {corner(here, heights_[k], half_), corner(here, heights_[k], 0), corner(here, heights_[k + 1], 0),
                  corner(here, heights_[k + 1], half_)},
                 along, engine::with_w(band.colour, 1));
        }
    }

    WallMeshes& meshes_;
    const WallPath& path_;
    float half_;
    std::array<float, bands + 1> heights_;
    std::vector<float> travelled_;
};

}  // namespace

void add_wall(WallMeshes& meshes, const WallPath& path, float height, float thickness) {
    if (path.points.size() > 1) Builder(meshes, path, height, thickness).build();
}

void add_coarse_wall(WallMeshes& meshes, const WallPath& path, float height, float thickness, float least_light) {
    constexpr Vec3 panel{0.1f, 0.105f, 0.118f};  // the average of all bands
    constexpr float light = 0.15f;
    const float edge = height - 0.3f, below = edge - std::max(light, least_light);
    // A wider strip is dimmer, so that the total light stays the same.
    const float dimmed = light / (edge - below);
    const Vec3 out = path.side * (thickness / 2);
    for (std::size_t i = 0; i + 1 < path.points.size(); ++i) {
        const auto &a = path.points[i], &b = path.points[i + 1];
        const auto band = [&](Mesh& mesh, float low, float high, Vec3 colour) {
            brenic_api::add_quad(
                mesh,
                {a.at + a.up * low + out, b.at + b.up * low + out, b.at + b.up * high + out, a.at + a.up * high + out},
                {path.side, path.side, path.side, path.side}, engine::with_w(colour, 1));
        };
        band(meshes.metal, -sunk, below, panel);
        band(meshes.strip, below, edge, Vec3{dimmed, dimmed, dimmed});
        band(meshes.metal, edge, height, top_colour);
        brenic_api::add_quad(
            meshes.metal,
            {a.at + a.up * height + out, b.at + b.up * height + out, b.at + b.up * height, a.at + a.up * height},
            {a.up, b.up, b.up, a.up}, engine::with_w(top_colour, 1));
    }
}

}  // namespace qv_show::rooms
