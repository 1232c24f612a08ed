#include "qv_show/test_scene.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "brenic_api/mesh.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/render/sky_light.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/sky/sky.hpp"
#include "qv_show/sky/stars.hpp"

namespace qv_show::test_scene {

namespace {

using engine::Quat;
using engine::Transform;
using engine::Vec3;
using engine::Vec4;
using engine::app::Phase;
using engine::asset::Handle;
using engine::asset::Mesh;
using engine::ecs::Entity;
using engine::ecs::View;
namespace scene = engine::scene;
namespace render = engine::render;

constexpr float half = 10, radius = 2, wall_height = 0.35f;

// In pairs of opposite faces.
constexpr std::array<Vec3, 6> face_colours{Vec3{0.55f, 0.045f, 0.035f}, Vec3{0.75f, 0.2f, 0.02f},
                                           Vec3{0.62f, 0.62f, 0.6f},    Vec3{0.7f, 0.5f, 0.03f},
                                           Vec3{0.03f, 0.33f, 0.08f},   Vec3{0.03f, 0.09f, 0.5f}};
constexpr Vec3 sun_place{9, 30, 40};
constexpr std::uint64_t sky_seed = 0x7E20261114;  // with a black hole beside the Cube
constexpr Vec3 wall_colour{0.05f, 0.05f, 0.055f};

Vec3 axis(std::size_t face) {
    Vec3 out;
    out[face / 2] = face % 2 == 0 ? 1.0f : -1.0f;
    return out;
}

// Lines across a face: fine inside the rooms, and one strip for each wall.
struct Strips {
    std::vector<float> lines;
    std::vector<bool> is_wall;  // between two lines each

    Strips(std::uint32_t rooms, float half_side) {
        constexpr std::uint32_t pieces = 12;
        const float room = 2 * half_side / static_cast<float>(rooms), wall = room * 0.035f;
        auto add = [&](float line, bool wall_before) {
            if (!lines.empty()) is_wall.push_back(wall_before);
            lines.push_back(line);
        };
        for (std::uint32_t r = 0; r < rooms; ++r) {
            float start = -half_side + room * static_cast<float>(r);
            if (r == 0) add(start, false);
            for (std::uint32_t i = 0; i <= pieces; ++i)
                add(start + wall + (room - 2 * wall) * static_cast<float>(i) / pieces, i == 0);
            add(start + room, true);
        }
    }
};

// One face of the cube, as quads at two heights with the sides of the walls between them.
class Face {
  public:
    Face(Mesh& mesh, std::size_t face, const Strips& strips, float half_side, float edge, float wall)
        : mesh_(mesh), face_(face), strips_(strips), half_side_(half_side), edge_(edge), wall_(wall) {}

    void build() {
        const std::size_t count = strips_.is_wall.size();
        for (std::size_t i = 0; i < count; ++i)
            for (std::size_t j = 0; j < count; ++j) {
                add_top(i, j);
                if (!is_wall(i, j)) continue;
                if (i > 0 && !is_wall(i - 1, j)) add_side(i, j, i, j + 1, {-1, 0});
                if (i + 1 < count && !is_wall(i + 1, j)) add_side(i + 1, j, i + 1, j + 1, {1, 0});
                if (j > 0 && !is_wall(i, j - 1)) add_side(i, j, i + 1, j, {0, -1});
                if (j + 1 < count && !is_wall(i, j + 1)) add_side(i, j + 1, i + 1, j + 1, {0, 1});
            }
    }

  private:
    struct Point {
        Vec3 position, normal;
    };

    bool is_wall(std::size_t i, std::size_t j) const { return strips_.is_wall[i] || strips_.is_wall[j]; }

    Vec3 on_face(float u, float v, float out) const {
        Vec3 p = axis(face_) * out;
        p[(face_ / 2 + 1) % 3] = u;
        p[(face_ / 2 + 2) % 3] = v;
        return p;
    }

    Point at(std::size_t i, std::size_t j, float height) const {
        Vec3 flat = on_face(strips_.lines[i], strips_.lines[j], half_side_), inner = flat;
        for (std::size_t a = 0; a < 3; ++a) inner[a] = std::clamp(inner[a], edge_ - half_side_, half_side_ - edge_);
        Vec3 normal = engine::normalized(flat - inner);
        return {inner + normal * (edge_ + height), normal};
    }

    void add_top(std::size_t i, std::size_t j) {
        bool wall = is_wall(i, j);
        std::array<Vec3, 4> corners, normals;
        const std::pair<std::size_t, std::size_t> around[] = {{i, j}, {i + 1, j}, {i + 1, j + 1}, {i, j + 1}};
        for (std::size_t c = 0; c < 4; ++c) {
            Point p = at(around[c].first, around[c].second, wall ? wall_ : 0);
            corners[c] = p.position;
            normals[c] = p.normal;
        }
        brenic_api::add_quad(mesh_, corners, normals, engine::with_w(wall ? wall_colour : face_colours[face_], 1));
    }

    void add_side(std::size_t i, std::size_t j, std::size_t k, std::size_t l, engine::Vec2 towards) {
        Vec3 normal = on_face(towards.x, towards.y, 0);
        brenic_api::add_quad(
            mesh_, {at(i, j, 0).position, at(k, l, 0).position, at(k, l, wall_).position, at(i, j, wall_).position},
            {normal, normal, normal, normal}, engine::with_w(wall_colour, 1));
    }

    Mesh& mesh_;
    std::size_t face_;
    const Strips& strips_;
    float half_side_, edge_, wall_;
};

// Turns +y towards the face.
Quat upright_on(std::size_t face) {
    Vec3 up = axis(face);
    if (up.y < 0) return engine::about_axis({1, 0, 0}, engine::pi);
    return up.y > 0 ? Quat{} : engine::about_axis(cross(Vec3{0, 1, 0}, up), engine::pi / 2);
}

scene::Material matte(Vec3 colour, float roughness, float metallic = 0) {
    scene::Material out;
    out.base_colour = engine::with_w(colour, 1);
    out.roughness = roughness;
    out.metallic = metallic;
    return out;
}

// A mast on every face with a light of the face's colour, and blocks that mirror it.
void build_masts(const View& view, Entity root) {
    constexpr float width = 0.3f, ball = 0.55f;
    Handle grey(matte({0.62f, 0.62f, 0.6f}, 0.8f)), mirror(matte({0.86f, 0.88f, 0.92f}, 0.15f, 1));
    Handle ball_mesh(engine::asset::sphere(ball, 5)), block_mesh(engine::asset::box({0.7f, 1.1f, 0.7f}));
    for (std::size_t face = 0; face < 6; ++face) {
        const float height = 3.2f + 0.5f * static_cast<float>(face % 3);
        Vec3 colour = engine::normalized(face_colours[face] + Vec3{0.03f, 0.03f, 0.03f});
        Entity mast = view.spawn_child(root, Transform{axis(face) * half, upright_on(face)});
        view.spawn_child(mast, Transform{{0, height / 2, 0}},
                         scene::Drawn{Handle(engine::asset::box({width / 2, height / 2, width / 2})), grey});
        scene::Material glow = matte({}, 0.5f);
        glow.emission = colour * 6;
        view.spawn_child(mast, Transform{{0, height + ball, 0}},
                         scene::Drawn{.mesh = ball_mesh, .material = Handle(glow), .casts_shadow = false},
                         scene::Lamp{{.colour = colour, .lumens = 900'000, .range = 16, .radius = ball}});
        for (float side : {-1.0f, 1.0f})
            view.spawn_child(mast, Transform{{side * 2.1f, 1.1f, side * 1.2f}, engine::about_axis({0, 1, 0}, 0.5f)},
                             scene::Drawn{block_mesh, mirror});
    }
}

void build(const View& view, const Rules& rules) {
    // Half a turn about a line through two edges swaps a corner with the one opposite.
    Quat turned = rules.opposite_corner ? engine::about_axis({1, -1, 0}, engine::pi) : Quat{};
    Entity root = view.spawn(CubeRoot{}, Transform{{}, turned});
    view.spawn_child(root, Transform{},
                     scene::Drawn{Handle(brenic_api::finished(rounded_cube(3, half, radius, wall_height))),
                                  Handle(matte({1, 1, 1}, 0.85f))});
    build_masts(view, root);

    scene::Sun sun{{.colour = {1, 0.95f, 0.88f}, .lux = 4000}};
    if (rules.shadows) sun.light.shadows = render::ShadowRules{.size = 2048, .first_reach = 40, .reach = 90};
    view.spawn(engine::looking_at(sun_place, {0, 0, 0}), sun);
    const sky::Pattern pattern = sky::pattern_of(sky_seed);
    sky::spawn_stars(view, sky::stars_of(pattern));
    engine::asset::Image painted = sky::paint(pattern);
    view.insert(scene::Surroundings{
        rules.light_from_sky
            ? render::light_of(painted, sky::brightness)
            : render::Ambient::outdoors({0.5f, 0.6f, 1}, {0.5f, 0.5f, 0.6f}, {0.25f, 0.2f, 0.3f}, 70)});

    scene::Camera camera;
    camera.sky = Handle(std::move(painted));
    camera.lens.vertical_angle = engine::radians(40);
    camera.lens.sky = render::Sky{.brightness = sky::brightness};
    camera.lens.smoothing = rules.smoothing;
    if (!rules.hdr) camera.lens.tone = render::ToneCurve::none;
    if (rules.bloom) camera.lens.bloom = render::Bloom{};
    if (rules.ambient_occlusion) camera.lens.ambient_occlusion = render::AmbientOcclusion{};
    if (rules.contact_shadows) camera.lens.contact_shadows = render::ContactShadows{.reach = 1.2f};
    if (rules.mirrors) camera.lens.mirrors = render::Mirrors{.reach = 40};
    camera.lens.depth_prepass = rules.depth_prepass;
    if (rules.fog) camera.lens.fog = render::Fog{.colour = {0.05f, 0.06f, 0.1f}, .start = 30, .reach = 60};
    view.spawn(engine::looking_at({33, 27, 36}, {0, -0.8f, 0}), std::move(camera));
}

void turn(const View& view) {
    float angle = 0.15f * view.get<engine::app::Clock>()->seconds();
    view.each<scene::Place, engine::ecs::With<CubeRoot>, engine::ecs::Write<Transform>>(
        [&](const scene::Place&, engine::ecs::Write<Transform> place) {
            place.edit().rotation = engine::normalized(engine::about_axis({0, 1, 0}, angle) * place->rotation);
        });
}

}  // namespace

Mesh rounded_cube(std::uint32_t rooms, float half_side, float edge, float wall) {
    Mesh mesh;
    Strips strips(rooms, half_side);
    for (std::size_t face = 0; face < 6; ++face) Face(mesh, face, strips, half_side, edge, wall).build();
    return mesh;
}

void add_cube_scene(engine::app::App& app, const Rules& rules) {
    app.add(Phase::startup, "build_cube_scene", [rules](const View& view) { build(view, rules); });
    if (rules.turns) app.add<turn>(Phase::update);
}

}  // namespace qv_show::test_scene
