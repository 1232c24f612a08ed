// Draws models as the game does, in the light of a room, to judge how they look:
//
//     bench_qv_show_sheet OUT.png FILE.glb... [only=TEXT] [clip=NAME] [item=NAME] [width=640] [columns=4] [dark] [far]
//     [black]
//
// A kit: a picture for each kind with its variants from the smallest to the largest size that rooms ask for, and a
// fighter beside them. Any other model: a row with its front, its sides and its back, or moments of a clip, with an
// item in its hand.
// `only` chooses kinds, or what a fighter wears, by a part of their name; `dark`: a room without lamps; `far`: the
// level of detail for far away; `black`: dark outlines, 40 pixels high.
#include <algorithm>
#include <cstdio>
#include <map>
#include <string>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "engine/asset/png.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/animation.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/scene/tree.hpp"
#include "qv_base/files.hpp"
#include "qv_show/kits/kit.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/props.hpp"

namespace {

using namespace engine;
using asset::Bounds;
using asset::Handle;
using ecs::Entity;
using scene::Drawn;
using scene::Material;
namespace kits = qv_show::kits;

struct Wishes {
    std::string out, only, clip, item;
    std::vector<std::string> files;
    std::uint32_t width = 640, columns = 4;
    bool tall = false;  // pictures of something upright
    bool dark = false, far = false, black = false;
};

struct Picture {
    std::uint32_t width = 0, height = 0;
    std::vector<std::uint8_t> rgb;
};

// The smallest and the largest stretch that rooms use, and how many radii above the floor the highest ball lies.
struct Stretch {
    kits::Form form{};
    Vec3 low, high;
    float lift = 0;
};
using Sizes = std::map<std::string, Stretch>;  // by "Kind.form"

Stretch stretch_of(const qv_sim::config::ItemBox& box) {
    auto at = [](float length, float width, float height) {
        return Vec3{std::max(length, width), height, std::min(length, width)};
    };
    return {kits::Form::box, at(box.length.from, box.width.from, box.height.from),
            at(box.length.to, box.width.to, box.height.to)};
}
Stretch stretch_of(const qv_sim::config::ItemPost& post) {
    return {kits::Form::post,
            {2 * post.radius.from, post.height.from, 2 * post.radius.from},
            {2 * post.radius.to, post.height.to, 2 * post.radius.to}};
}
Stretch stretch_of(const qv_sim::config::ItemLog& log) {
    return {kits::Form::log,
            {log.length.from, 2 * log.radius.from, 2 * log.radius.from},
            {log.length.to, 2 * log.radius.to, 2 * log.radius.to}};
}
Stretch stretch_of(const qv_sim::config::ItemBall& ball) {
    return {kits::Form::ball, Vec3{2, 2, 2} * ball.radius.from, Vec3{2, 2, 2} * ball.radius.to, ball.lift};
}

Sizes sizes_of_rooms() {
    Sizes out;
    auto add = [&](const qv_sim::config::ItemTemplate& item) {
        Stretch one = std::visit([](const auto& shape) { return stretch_of(shape); }, item.shape);
        std::string name(qv_base::name_of(item.prop));
        Stretch& all = out.try_emplace(name + "." + std::string(kits::name_of(one.form)), one).first->second;
        all.low = {std::min(all.low.x, one.low.x), std::min(all.low.y, one.low.y), std::min(all.low.z, one.low.z)};
        all.high = {std::max(all.high.x, one.high.x), std::max(all.high.y, one.high.y),
                    std::max(all.high.z, one.high.z)};
        all.lift = std::max(all.lift, one.lift);
    };
    for (const auto& biome : qv_sim::config::shared()->templates)
        for (const auto& variant : biome.variants)
            for (const auto& piece : variant.pieces)
                std::visit(
                    [&](const auto& one) {
                        if constexpr (requires { one.item; }) add(one.item);
                    },
                    piece);
    return out;
}

class Studio {
  public:
    explicit Studio(const Wishes& wishes)
        : wishes_(wishes), device_(gpu::open({.backend = gpu::Backend::vulkan}).value()), renderer_(*device_) {
        asset::add_library(app_, "assets");
        scene::add_tree(app_);
        scene::add_models(app_);
        scene::add_animation(app_);
        height_ = wishes.tall ? wishes.width * 4 / 3 : wishes.width / 2;
        scene::add_drawing(app_,
                           {.device = device_.get(), .renderer = &renderer_, .width = wishes.width, .height = height_});
        light();
    }

    // A thing of the picture to come.
    Entity put(Transform at) {
        Entity root = app_.world.spawn(at, scene::Visibility::inherited);
        things_.push_back(root);
        return root;
    }

    void below(Entity root, Transform at, Handle<asset::Mesh> mesh, Handle<Material> material) {
        Entity part = app_.world.spawn(at, Drawn{std::move(mesh), std::move(material)});
        app_.world.adopt(root, part);
    }

    // With its arms down, or at a moment of a clip. Gives its bounds.
    Bounds put_model(const std::string& file, Transform at, const std::string& clip = "Idle", float share = 0) {
        Handle model = app_.world.need<asset::Library>().load<scene::Model>(file);
        Entity root = put(at);
        app_.world.put(root, scene::ModelRoot{model});
        for (int frame = 0; frame < 500 && app_.world.get<scene::ModelNodes>(root) == nullptr; ++frame) step();
        const auto* nodes = app_.world.get<scene::ModelNodes>(root);
        if (nodes == nullptr) {
            std::fprintf(stderr, "%s: %s\n", file.c_str(), model.asset().error.c_str());
            std::exit(1);
        }
        std::vector<Entity> all = nodes->all;
        std::string worn = wishes_.only;  // one of the looks that exclude each other
        for (Entity node : all) {
            std::string name = app_.world.get<scene::Name>(node)->text;
            auto level = brenic_api::split_lod_suffix(name);
            bool is_look = name.starts_with("look_");
            if (is_look && worn.empty()) worn = name.substr(0, name.rfind("_lod"));
            if ((level && *level != (wishes_.far ? 1 : 0)) || (is_look && name.find(worn) == std::string::npos))
                app_.world.put(node, scene::Visibility::hidden);
        }
        const asset::Model& data = model.asset().value.data;
        auto found = std::ranges::find(data.clips, clip, &asset::Clip::name);
        if (auto* animator = app_.world.edit<scene::Animator>(all.front()); animator && found != data.clips.end())
            animator->playing = {{.clip = static_cast<std::uint32_t>(found - data.clips.begin()),
                                  .time = share * found->duration,
                                  .speed = 0}};
        if (!wishes_.item.empty())
            for (Entity node : all)
                if (app_.world.get<scene::Name>(node)->text == "socket_hand_r") {
                    Handle item =
                        app_.world.need<asset::Library>().load<scene::Model>("models/items/" + wishes_.item + ".glb");
                    app_.world.adopt(node, app_.world.spawn(Transform{}, scene::ModelRoot{item}));
                }
        Bounds bounds;
        for (const Handle<asset::Mesh>& mesh : model.asset().value.meshes) {
            bounds.include(mesh.asset().value.bounds.low);
            bounds.include(mesh.asset().value.bounds.high);
        }
        return bounds;
    }

    // Everything inside `bounds`, seen from an angle around and an angle above; then the place is empty again.
    Picture shoot(const Bounds& bounds, float around, float above, float fill = 1.0f) {
        float aspect = static_cast<float>(wishes_.width) / static_cast<float>(height_);
        Vec3 back =
            normalized(Vec3{std::sin(around) * std::cos(above), std::sin(above), std::cos(around) * std::cos(above)});
        Vec3 side = normalized(cross({0, 1, 0}, back)), up = cross(back, side);
        Vec3 half = bounds.half_size();
        auto reach = [&](Vec3 way) {
            return std::abs(way.x) * half.x + std::abs(way.y) * half.y + std::abs(way.z) * half.z;
        };
        constexpr float lens = 0.5f;  // radians, upright
        float distance = std::max(reach(up), reach(side) / aspect) / std::tan(lens / 2) * 1.04f / fill + reach(back);
        Transform place = looking_at(bounds.centre() + back * distance, bounds.centre());
        app_.world.put(camera_, place);
        app_.world.edit<scene::Camera>(camera_)->lens.vertical_angle = lens;
        while (app_.world.get<asset::Library>()->loading() > 0) step();
        for (int i = 0; i < 3; ++i) step();
        Picture out{wishes_.width, height_, {}};
        auto pixels = device_->read(app_.world.get<scene::Canvas>()->screen);
        for (std::size_t i = 0; i < pixels.size(); ++i)
            if (i % 4 != 3) out.rgb.push_back(std::to_integer<std::uint8_t>(pixels[i]));
        for (Entity thing : things_) app_.world.despawn(thing);
        things_.clear();
        return out;
    }

  private:
    void step() {
        app_.world.need<app::Clock>().next_delta = std::chrono::milliseconds(16);
        app_.frame();
    }

    void light() {
        Material floor;
        floor.base_colour = {0.1f, 0.095f, 0.085f, 1};
        floor.roughness = 0.9f;
        if (!wishes_.black)
            app_.world.spawn(Transform{{0, -0.5f, 0}}, Drawn{Handle(asset::box({300, 0.5f, 300})), Handle(floor)});
        float share = wishes_.dark ? 0.04f : wishes_.black ? 0.0f : 1.0f;
        scene::Sun sun{{.colour = {1, 0.96f, 0.9f},
                        .lux = 3300 * share,
                        .shadows = render::ShadowRules{.size = 2048, .first_reach = 12, .reach = 90}}};
        app_.world.spawn(looking_at({5, 12, 6}, {0, 0, 0}), sun);
        app_.world.insert(scene::Surroundings{
            render::Ambient::outdoors({0.85f, 0.92f, 1}, {0.7f, 0.7f, 0.7f}, {0.35f, 0.33f, 0.3f}, 330 * share)});
        scene::Camera camera;
        camera.lens.background = wishes_.black ? Vec3{1, 1, 1} : Vec3{0.05f, 0.06f, 0.075f} * (share + 0.1f);
        camera.lens.bloom = render::Bloom{};
        camera.lens.ambient_occlusion = render::AmbientOcclusion{};
        camera_ = app_.world.spawn(Transform{}, camera);
    }

    Wishes wishes_;
    std::uint32_t height_ = 0;
    std::unique_ptr<gpu::Device> device_;
    render::Renderer renderer_;
    app::App app_;
    Entity camera_;
    std::vector<Entity> things_;
};

constexpr const char* fighter = "models/fighters/humans.glb";

// The materials of a kit, as the game makes them.
std::array<Handle<Material>, 4> materials_of(const kits::Kit& kit) {
    std::array<Material, 4> out;
    for (Material& one : out) one.base_colour = {1, 1, 1, 1};
    out[0].roughness = 0.85f;
    out[1].roughness = 0.95f;
    out[1].double_sided = true;
    out[1].cull = gpu::Cull::none;
    out[2].roughness = 0.45f;
    out[2].metallic = 0.55f;
    out[3].roughness = 0.6f;
    out[3].base_colour = {0.4f, 0.4f, 0.4f, 1};
    out[3].emission = kit.glow.value_or(Vec3{}) * 0.35f;
    return {Handle(out[0]), Handle(out[1]), Handle(out[2]), Handle(out[3])};
}

void put_kit_model(Studio& studio, const kits::Model& model, const std::array<Handle<Material>, 4>& materials,
                   Vec3 stretch, Vec3 at, Bounds& bounds) {
    Entity root = studio.put({at});
    for (const kits::Part& part : model.parts) {
        Transform placed = kits::placed(part, stretch);
        for (const kits::Primitive& primitive : part.primitives) {
            studio.below(root, placed, Handle(primitive.mesh), materials[static_cast<std::size_t>(primitive.surface)]);
            Affine in_world = Transform{at}.affine() * placed.affine();
            bounds.include(in_world.point(primitive.mesh.bounds.low));
            bounds.include(in_world.point(primitive.mesh.bounds.high));
        }
    }
}

std::vector<Picture> shoot_kit(Studio& studio, const kits::Kit& kit, const Wishes& wishes) {
    std::map<std::string, std::vector<const kits::Model*>> kinds;
    std::vector<std::string> order;
    for (const kits::Model& model : kit.models) {
        std::string name = model.kind + "." + std::string(kits::name_of(model.form));
        if (name.find(wishes.only) == std::string::npos) continue;
        if (kinds[name].empty()) order.push_back(name);
        kinds[name].push_back(&model);
    }
    Sizes sizes = sizes_of_rooms();
    auto materials = materials_of(kit);
    std::vector<Picture> out;
    for (const std::string& name : order) {
        const auto& variants = kinds[name];
        auto found = sizes.find(name);
        Stretch range = found != sizes.end() ? found->second : Stretch{{}, {1.2f, 1.6f, 1.2f}, {2, 3, 2}};
        if (variants.front()->form == kits::Form::deco) range = {{}, {0.5f, 0.5f, 0.5f}, {1, 1, 1}};
        Bounds bounds;
        float x = 0;
        for (std::size_t i = 0; i < variants.size(); ++i) {
            float share = variants.size() > 1 ? static_cast<float>(i) / static_cast<float>(variants.size() - 1) : 1;
            Vec3 stretch = range.low + (range.high - range.low) * share;
            x += stretch.x / 2;
            put_kit_model(studio, *variants[i], materials, stretch, {x, range.lift * stretch.y / 2, 0}, bounds);
            x += stretch.x / 2 + 0.45f + 0.12f * stretch.x;
        }
        studio.put_model(fighter, {{x + 0.3f, 0, 0.3f}, about_axis({0, 1, 0}, 0.3f)});
        bounds.include({x + 0.6f, 1.85f, 0.6f});
        bounds.include({0, 0, 0});
        out.push_back(studio.shoot(bounds, 0.45f, 0.22f, 1.25f));
        std::printf("%zu: %s\n", out.size(), name.c_str());
    }
    return out;
}

std::vector<Picture> shoot_model(Studio& studio, const std::string& file, const Wishes& wishes) {
    std::vector<Picture> out;
    constexpr float sides[] = {0.7f, pi / 2, pi + 0.5f, 0};
    float lift = wishes.tall ? 0 : 1;  // what is held floats, so that the floor hides nothing
    for (int i = 0; i < 4; ++i) {
        Bounds bounds = studio.put_model(file, {{0, lift, 0}}, wishes.clip.empty() ? "Idle" : wishes.clip,
                                         wishes.clip.empty() ? 0 : static_cast<float>(i) / 4);
        bounds.low.y += lift;
        bounds.high.y += lift;
        out.push_back(studio.shoot(bounds, wishes.clip.empty() ? sides[i] : 1.2f, wishes.tall ? 0.08f : 0.25f));
    }
    return out;
}

// Fighters stand 40 pixels high, whatever the size of their picture.
Picture outline(const Picture& picture) {
    std::uint32_t step = picture.height / 42;
    Picture out{picture.width / step, picture.height / step, {}};
    for (std::uint32_t y = 0; y < out.height; ++y)
        for (std::uint32_t x = 0; x < out.width; ++x) {
            std::uint32_t sum = 0;
            for (std::uint32_t i = 0; i < step * step; ++i)
                sum += picture.rgb[((y * step + i / step) * picture.width + x * step + i % step) * 3];
            for (int c = 0; c < 3; ++c) out.rgb.push_back(static_cast<std::uint8_t>(sum / (step * step)));
        }
    return out;
}

void save(const std::vector<Picture>& pictures, std::uint32_t columns, const std::string& path) {
    std::uint32_t wide = pictures.front().width, high = pictures.front().height;
    columns = std::min<std::uint32_t>(columns, static_cast<std::uint32_t>(pictures.size()));
    auto rows = (static_cast<std::uint32_t>(pictures.size()) + columns - 1) / columns;
    std::vector<std::uint8_t> all(std::size_t{wide} * columns * high * rows * 3);
    for (std::uint32_t i = 0; i < pictures.size(); ++i)
        for (std::uint32_t y = 0; y < high; ++y)
            std::copy_n(pictures[i].rgb.begin() + std::ptrdiff_t{y} * wide * 3, wide * 3,
                        all.begin() + ((std::ptrdiff_t{i / columns} * high + y) * columns + i % columns) * wide * 3);
    auto png = asset::write_png(wide * columns, high * rows, all).value();
    if (auto fault = qv_base::replace_file(path, {reinterpret_cast<const char*>(png.data()), png.size()}))
        std::fprintf(stderr, "%s: %s\n", path.c_str(), fault.message().c_str());
}

Wishes read_wishes(int count, char** words) {
    Wishes out;
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        if (word.starts_with("only="))
            out.only = word.substr(5);
        else if (word.starts_with("clip="))
            out.clip = word.substr(5);
        else if (word.starts_with("item="))
            out.item = word.substr(5);
        else if (word.starts_with("width="))
            out.width = static_cast<std::uint32_t>(std::stoul(word.substr(6)));
        else if (word.starts_with("columns="))
            out.columns = static_cast<std::uint32_t>(std::stoul(word.substr(8)));
        else if (word == "dark")
            out.dark = true;
        else if (word == "far")
            out.far = true;
        else if (word == "black")
            out.black = true;
        else if (out.out.empty())
            out.out = word;
        else
            out.files.push_back(word.starts_with("assets/") ? word.substr(7) : word);
    }
    out.tall = !out.files.empty() && out.files.front().find("kits/") == std::string::npos &&
               out.files.front().find("items/") == std::string::npos;
    return out;
}

}  // namespace

int main(int count, char** words) {
    Wishes wishes = read_wishes(count, words);
    if (wishes.files.empty()) {
        std::fprintf(
            stderr,
            "usage: %s OUT.png FILE.glb... [only=TEXT] [clip=NAME] [item=NAME] [width=N] [dark] [far] [black]\n",
            words[0]);
        return 2;
    }
    Studio studio(wishes);
    std::vector<Picture> pictures;
    for (const std::string& file : wishes.files) {
        auto bytes = qv_base::read_file("assets/" + file);
        auto kit = bytes ? kits::read_kit(asset::bytes_of(*bytes)) : std::unexpected("there is no such file");
        if (!kit) {
            std::fprintf(stderr, "%s: %s\n", file.c_str(), kit.error().c_str());
            return 1;
        }
        bool is_kit = !kit->name.empty();
        auto shot = is_kit ? shoot_kit(studio, *kit, wishes) : shoot_model(studio, file, wishes);
        for (const std::string& warning : kit->warnings)
            if (is_kit) std::fprintf(stderr, "%s: %s\n", file.c_str(), warning.c_str());
        for (Picture& one : shot) pictures.push_back(wishes.black ? outline(one) : std::move(one));
    }
    if (!pictures.empty()) save(pictures, wishes.columns, wishes.out);
}
