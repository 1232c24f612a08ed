#include "qv_game/film/scenery.hpp"

#include <gtest/gtest.h>

#include "qv_base/files.hpp"
#include "qv_film/playback.hpp"
#include "qv_film/script.hpp"

namespace qv_game {
namespace {

// The layer of both turns from 3.5 s to 6.5 s.
TEST(Scenery, CarriesTheCameraOfAFilmWithItsRoom) {
    const auto text = qv_base::read_file("tests/films/turn.json");
    ASSERT_TRUE(text);
    const qv_match::RuleSet& rules = qv_match::RuleSet::shared();
    auto playback =
        qv_film::Playback::of(std::make_shared<const qv_film::Film>(*qv_film::read_film(*text, "turn", rules)), rules);
    ASSERT_TRUE(playback);
    const qv_film::FilmRun& run = playback->run();
    qv_show::TapeFrame frame;
    std::optional<engine::Vec3> first, last;
    for (qv_base::Tick tick = 0; tick < 400; ++tick) {
        capture(playback->match(), {}, frame);
        const auto seconds = static_cast<float>(tick) / 60;
        const auto eye = run.camera(playback->match(), seconds, scenery_of(frame, *playback->match().arena)).eye;
        EXPECT_NEAR(distance(eye, frame.fighters[run.fighters.front()].feet), 9.38f, 0.1f) << tick;
        EXPECT_LT(distance(eye, last.value_or(eye)), 1) << "it jumps in tick " << tick;
        if (!first) first = eye;
        last = eye;
        playback->step();
    }
    EXPECT_GT(distance(*first, *last), 3);
}

}  // namespace
}  // namespace qv_game
