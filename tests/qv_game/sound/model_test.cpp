#include "qv_game/sound/model.hpp"

#include <gtest/gtest.h>

#include "qv_film/scenario.hpp"
#include "qv_film/sounds.hpp"
#include "qv_game/sound/ears.hpp"
#include "qv_game/sound/journal.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_game::sound {
namespace {

using qv_film::Pilot, qv_film::Scenario;

// All sounds of the game, half a second each.
std::vector<Sound> all_sounds() {
    std::vector<Sound> sounds;
    for (const std::string_view id : qv_film::sound_names())
        sounds.push_back({.id = std::string(id),
                          .variants = {{"a", 30}, {"b", 30}},
                          .range = 60,
                          .spatial = true,
                          .category = Category::Weapon});
    return sounds;
}

// A match that stands still, heard through the ears of its first fighter.
struct Stage {
    qv_match::Host host = std::move(qv_film::start({.bots = Pilot::Idle}, qv_match::RuleSet::shared())->host);
    qv_show::TapeFrame frame;
    Model model{all_sounds(), {}, 1, true};
    Vec3 ear;

    Stage() {
        hear({});
        const auto& own = host.sim.fighters[0].motion;
        ear = own.position + own.up * 1.2f;
    }

    // The lines about this sound.
    std::vector<std::string> hear(std::vector<Event> events, std::string_view sound = "", FighterId viewed = 0) {
        ++host.sim.tick;
        capture(host.sim, events, frame);
        std::vector<Order> orders;
        model.step({.sim = host.sim,
                    .frame = frame,
                    .events = events,
                    .player = 0,
                    .viewed = viewed,
                    .ears = ears_of(frame, viewed)},
                   orders);
        auto lines = model.take_lines();
        std::erase_if(lines, [&](const std::string& line) { return !line.contains(sound); });
        return lines;
    }
};

TEST(SoundModel, MergesWhatSoundsTogether) {
    const auto left = [](std::vector<float> places) {
        std::vector<Request> requests;
        for (const float x : places) requests.push_back({.sound = "impact_wood", .place = Vec3{x, 0, 0}});
        Model::merge(requests);
        return requests.size();
    };
    EXPECT_EQ(left({0, 0, 1}), 1u);
    EXPECT_EQ(left({0, 5}), 2u);
    EXPECT_EQ(left({0, 5, 50}), 2u);
}

TEST(SoundModel, ABulletThatPassesWhizzes) {
    Stage stage;
    const Vec3 up = stage.host.sim.fighters[0].motion.up;
    const Vec3 along = engine::normalized(cross(up, Vec3{0.3f, 0.5f, 0.8f}));
    const Vec3 from = stage.ear + up * 2 - along * 10;
    const auto fly = [&](FighterId shooter, float beyond, Struck struck = {}) {
        return stage
            .hear({Shot{shooter, {}, from}, BulletEnd{shooter, stage.ear + up * 2 + along * beyond, struck}},
                  "bullet_whiz")
            .size();
    };
    EXPECT_EQ(stage.hear({BulletEnd{1, stage.ear + up}}, "bullet_whiz").size(), 0u);  // nobody saw it leave
    EXPECT_EQ(fly(1, 10), 1u);
    EXPECT_EQ(fly(1, 0.3f), 0u);
    EXPECT_EQ(fly(0, 10), 0u);
    EXPECT_EQ(fly(1, 10, {StruckKind::fighter, 0}), 0u);
}

TEST(SoundModel, ABlastComesFromItsOwnSide) {
    Stage stage;
    const auto& motion = stage.host.sim.fighters[0].motion;
    const Vec3 right = qv_sim::geom::frame_basis(motion.up, motion.facing).side;
    for (const auto& [way, place] : {std::pair{right, "at=(r +4.0"}, {-right, "at=(r -4.0"}}) {
        const auto lines = stage.hear({GrenadeExploded{.point = stage.ear + way * 4}}, "play grenade_blast");
        ASSERT_EQ(lines.size(), 1u);
        EXPECT_TRUE(lines[0].contains(place)) << lines[0];
    }
}

TEST(SoundModel, NobodyCriesTwiceAtOnce) {
    const auto heard_in_two_seconds = [](CauseKind kind, std::string_view sound) {
        Stage stage;
        std::size_t heard = 0;
        for (int i = 0; i < 120; ++i) heard += stage.hear({Damaged{0, 1, by_nobody(kind)}}, sound).size();
        return heard;
    };
    EXPECT_EQ(heard_in_two_seconds(CauseKind::nettles, "play hurt"), 4u);
    EXPECT_EQ(heard_in_two_seconds(CauseKind::live_track, "play hurt"), 2u);  // continuous damage
    EXPECT_EQ(heard_in_two_seconds(CauseKind::live_track, "play current_shock"), 7u);
}

TEST(SoundModel, TheEndSoundsForThePlayerWhomeverHeWatches) {
    Stage stage;
    EXPECT_EQ(stage.hear({MatchEnded{1}}, "play defeat", 1).size(), 1u);
    EXPECT_EQ(stage.hear({MatchEnded{0}}, "play victory", 1).size(), 1u);
}

TEST(SoundModel, LoopsRiseAndFall) {
    Stage stage;
    Fighter& own = stage.host.sim.fighters[0];
    const auto sounding = [&] {  // the loops that new voices would have to begin
        std::vector<Order> orders;
        stage.model.repeat_loops(orders);
        return orders.size();
    };
    own.in_hand = qv_sim::config::Weapon::Sword;
    for (int i = 0; i < 20; ++i) stage.hear({});
    const std::size_t with_sword = sounding();
    own.in_hand = qv_sim::config::Weapon::Pistol;
    std::vector<std::string> told;
    for (int i = 0; i < 10; ++i)
        for (const std::string& line : stage.hear({}, "sword_hum")) told.push_back(line);
    ASSERT_EQ(told.size(), 2u);
    EXPECT_TRUE(told[0].contains("fade sword_hum -> 0.00"));
    EXPECT_TRUE(told[1].contains("loop- sword_hum voice="));
    EXPECT_EQ(sounding(), with_sword - 1);
}

// The same match always sounds the same, and its fights can be heard.
TEST(SoundJournal, DescribesAMatch) {
    const Scenario scenario{.seed = 3, .autopilot = Pilot::Normal};
    const auto listen = [&] { return journal({scenario, qv_match::RuleSet::shared(), 60 * 60}, all_sounds()); };
    const auto heard = listen();
    EXPECT_EQ(heard.exit_code, 0);
    EXPECT_EQ(heard.text, listen().text);
    EXPECT_TRUE(heard.text.starts_with("audio: seed 3, player fighter "));
    for (const char* sound : {"play shot_", "play step_", "play match_start", "loop+ amb_", "play twist_siren"})
        EXPECT_TRUE(heard.text.contains(sound)) << sound;
}

}  // namespace
}  // namespace qv_game::sound
