#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>
#include <map>
#include <span>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "engine/scene/animation.hpp"
#include "qv_base/files.hpp"
#include "qv_show/fighters/body/held.hpp"

// The fighters' and the guardian's files hold what the game looks for, and their feet do not slide.
namespace qv_show {
namespace {

using engine::Affine;
using engine::Vec3;
using engine::asset::Model;

Model read(const std::string& name) {
    auto file = qv_base::read_file("assets/models/" + name + ".glb");
    if (!file) throw std::runtime_error("there is no " + name);
    auto model = engine::asset::read_model(engine::asset::bytes_of(*file));
    if (!model) throw std::runtime_error(name + ": " + model.error());
    return std::move(*model);
}

std::uint32_t find_node(const Model& model, std::string_view name) {
    auto found = std::ranges::find(model.nodes, name, &engine::asset::ModelNode::name);
    return static_cast<std::uint32_t>(found - model.nodes.begin());
}

// Where each node is at a time of a clip.
std::vector<Affine> places(const Model& model, std::uint32_t clip, float time) {
    std::vector<engine::Transform> local;
    engine::scene::pose(model, {{.clip = clip, .time = time, .speed = 0}}, {}, local);
    std::vector<Affine> out;
    for (std::size_t i = 0; i < model.nodes.size(); ++i) {
        Affine here = local[i].affine();
        out.push_back(model.nodes[i].parent ? out[*model.nodes[i].parent] * here : here);
    }
    return out;
}

const std::string fighters[] = {"humans",   "reptilians", "robots",   "geodes", "mycelians", "selenites", "plants",
                                "quantums", "cybers",     "isotopes", "cult",   "minotaurs", "support"};

TEST(Figures, HaveTheirBonesSocketsClipsAndLevels) {
    std::uintmax_t bytes = 0;
    const Model first = read("fighters/humans");
    EXPECT_EQ(first.clips.size(), 29u);
    for (const std::string& name : fighters) {
        SCOPED_TRACE(name);
        bytes += std::filesystem::file_size("assets/models/fighters/" + name + ".glb");
        const Model model = read("fighters/" + name);
        ASSERT_EQ(model.skins.size(), 1u);
        EXPECT_EQ(model.skins[0].joints.size(), 20u);
        for (const char* socket : {"socket_head", "socket_hand_r", "socket_chest"})
            EXPECT_LT(find_node(model, socket), model.nodes.size()) << socket;
        ASSERT_EQ(model.clips.size(), first.clips.size());
        for (std::size_t i = 0; i < model.clips.size(); ++i) EXPECT_EQ(model.clips[i].name, first.clips[i].name);

        // One look of a slot is worn at a time.
        std::map<int, std::size_t> body, look;
        for (const auto& node : model.nodes) {
            auto level = brenic_api::split_lod_suffix(node.name);
            if (!level) continue;
            std::size_t triangles = 0;
            for (std::uint32_t p : node.primitives) triangles += model.primitives[p].mesh.indices.size() / 3;
            std::size_t& sum = node.name.starts_with("look_") ? look[*level] : body[*level];
            sum = std::max(sum, triangles);
        }
        EXPECT_LT(find_node(model, name + "_lod0"), model.nodes.size());
        EXPECT_TRUE(body[0] > 0 && body[0] + look[0] <= 12000) << body[0];
        EXPECT_TRUE(body[1] > 0 && body[1] + look[1] <= 2000) << body[1];
    }
    EXPECT_LE(bytes, 9'000'000u);

    for (const char* look : {"look_headwear_beret", "look_headwear_tricorne"})
        EXPECT_LT(find_node(read("fighters/mycelians"), std::string(look) + "_lod1"), 99u) << look;
    for (const char* look : {"look_face_blossom", "look_face_succulent"})
        EXPECT_LT(find_node(read("fighters/plants"), std::string(look) + "_lod1"), 99u) << look;
    EXPECT_EQ(read("spike/testbot").clips.size(), 3u);
}

// What a fighter stands on: a point of a bone, and how high it is when it touches the ground.
struct Touch {
    const char* bone;
    Vec3 point;
    float height = 0;
};
constexpr Vec3 ball{0, -0.09f, 0.15f}, heel{0, -0.09f, -0.075f};
constexpr Touch soles[] = {{"foot_l", ball}, {"foot_l", heel}, {"foot_r", ball}, {"foot_r", heel}};
constexpr Touch knees[] = {{"shin_l", {}, 0.07f}, {"shin_r", {}, 0.07f}};

// What touches the ground moves back as fast as the fighter moves on, and nothing sinks into the floor.
TEST(Figures, WalkWithoutSliding) {
    const std::map<std::string, Vec3> speeds{
        {"Walk_F", {0, 0, 3}},          {"Run_F", {0, 0, 6}},           {"Run_B", {0, 0, -4.8f}},
        {"Walk_B", {0, 0, -2.4f}},      {"Strafe_L", {6, 0, 0}},        {"Strafe_R", {-6, 0, 0}},
        {"Crouch_Walk", {0, 0, 3}},     {"Crouch_Strafe_L", {3, 0, 0}}, {"Crouch_Strafe_R", {-3, 0, 0}},
        {"Downed_Crawl", {0, 0, 1.5f}},
    };
    const Model model = read("fighters/humans");
    constexpr int steps = 60;
    for (std::uint32_t clip = 0; clip < model.clips.size(); ++clip) {
        const auto& [name, duration, curves] = model.clips[clip];
        SCOPED_TRACE(name);
        float lowest = 1, slid = 0;
        int on_ground = 0;
        std::span<const Touch> touches = name == "Downed_Crawl" ? std::span<const Touch>(knees) : soles;
        std::vector<Vec3> before(touches.size());
        for (int i = 0; i <= steps; ++i) {
            auto now = places(model, clip, duration * static_cast<float>(i) / steps);
            for (std::size_t k = 0; k < touches.size(); ++k) {
                const Touch& touch = touches[k];
                Vec3 at = now[find_node(model, touch.bone)].point(touch.point);
                lowest = std::min(lowest, at.y);
                float reach = touch.height + 0.002f;
                auto speed = speeds.find(name);
                if (speed != speeds.end() && i > 0 && at.y < reach && before[k].y < reach) {
                    Vec3 moved = (at - before[k]) * (steps / duration);
                    slid += length(moved + speed->second) / length(speed->second);
                    ++on_ground;
                }
                before[k] = at;
            }
        }
        EXPECT_GT(lowest, -0.02f);
        if (speeds.contains(name)) {
            EXPECT_GT(on_ground, 8);
            EXPECT_LT(slid / static_cast<float>(on_ground), 0.1f);
        }
    }
}

// The left fist closes round the right one on a pistol and is far from it on a long weapon; a gun points along the
// right forearm, a blade past the thumb.
TEST(Figures, HandsCloseRoundWhatTheyHold) {
    const Model model = read("fighters/humans");
    const struct {
        const char* clip;
        float apart;
        Vec3 points;  // from the right hand
    } holds[] = {
        {"Aim_Pistol", 0.04f, {0, -1, 0}}, {"Aim_Rifle", 0.3f, {0, -1, 0}}, {"Hold_Sword", 0, {0, -0.26f, 0.97f}}};
    for (const auto& hold : holds) {
        SCOPED_TRACE(hold.clip);
        const auto clip = std::ranges::find(model.clips, hold.clip, &engine::asset::Clip::name);
        const auto now = places(model, static_cast<std::uint32_t>(clip - model.clips.begin()), 0);
        const auto &socket = now[find_node(model, "socket_hand_r")], &hand = now[find_node(model, "hand_r")];
        EXPECT_GT(dot(socket.z, hand.x * hold.points.x + hand.y * hold.points.y + hand.z * hold.points.z), 0.99f);
        if (hold.apart == 0) continue;
        const Vec3 left = now[find_node(model, "hand_l")].point(fighters::left_fist);
        EXPECT_NEAR(distance(left, socket.translation), hold.apart, 0.02f);
    }
}

TEST(Figures, TheGuardianPointsWhereItsBeamBegins) {
    const Model model = read("guardian");
    EXPECT_EQ(model.clips.size(), 24u);
    auto clip = std::ranges::find(model.clips, "Aim_Rifle", &engine::asset::Clip::name);
    Vec3 hand =
        places(model, static_cast<std::uint32_t>(clip - model.clips.begin()), 0)[find_node(model, "socket_hand_r")]
            .translation;
    EXPECT_NEAR(hand.z, 0.85f, 0.05f);
    EXPECT_NEAR(hand.y, 1.95f, 0.05f);
    float top = 0;
    for (const auto& primitive : model.primitives) top = std::max(top, primitive.mesh.bounds.high.y);
    EXPECT_NEAR(top, 2.43f, 0.03f);
}

}  // namespace
}  // namespace qv_show
