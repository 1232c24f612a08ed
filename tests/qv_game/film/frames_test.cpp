#include "qv_game/film/frames.hpp"

#include <csignal>
#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

#include "own_folder.hpp"
#include "qv_base/files.hpp"
#include "qv_game/cli/parse.hpp"

namespace qv_game::film {
namespace {

using std::chrono::nanoseconds;

// The first picture shows the first moment and the last one the end, even if the end falls between two pictures.
TEST(Frames, CoverTheWholePart) {
    struct Case {
        Frames frames;
        std::size_t count;
        nanoseconds second, last;
    };
    const Case cases[] = {
        {{.rate = 30, .from = 60, .to = 180}, 61, nanoseconds(33'333'333), nanoseconds(2'000'000'000)},
        {{.rate = 25, .to = 61}, 27, nanoseconds(40'000'000), nanoseconds(1'016'666'666)},
        {{.rate = 1000, .step = 500, .to = 90}, 4, nanoseconds(500'000'000), nanoseconds(1'500'000'000)},
        {{.rate = 1000, .step = 600'000, .to = 36'000}, 2, nanoseconds(600'000'000'000), nanoseconds(600'000'000'000)},
    };
    for (const auto& [frames, count, second, last] : cases) {
        EXPECT_EQ(frames.count(), count);
        EXPECT_EQ(frames.time(0).count(), 0);
        EXPECT_EQ(frames.time(1), second);
        EXPECT_EQ(frames.time(count - 1), last);
        EXPECT_LT(frames.time(count - 2), last);
    }
}

// The sound lasts as long as the part that is shown, in which somebody shoots.
TEST(Frames, TheSoundFitsThePart) {
    const OwnFolder own;
    const std::string pictures = own.path.string();
    const char* typed[] = {
        "--film", "tests/films/duel.json", "--film-frames", pictures.c_str(), "--film-from", "2500", "--film-to",
        "3500"};
    const auto launch = cli::check_launch(cli::parse(typed).value()).value();
    Frames frames = *frames_of(launch);
    ASSERT_TRUE(add_sound(frames, launch, "assets/audio"));
    const std::string wave = qv_base::read_file(*frames.sound).value();
    constexpr std::size_t head = 44, tick = 48000 / 60 * 2 * sizeof(float);
    EXPECT_EQ(wave.size(), head + 61 * tick);
    EXPECT_NE(wave.find_first_not_of('\0', head), std::string::npos);
}

// Even if our parent process ignores its children, as some window managers do.
TEST(Frames, AVideoThatFailsIsReported) {
    const OwnFolder own;
    const std::filesystem::path ffmpeg = own.path / "ffmpeg";
    std::ofstream(ffmpeg) << "#!/bin/sh\nexit 3\n";
    std::filesystem::permissions(ffmpeg, std::filesystem::perms::owner_all);
    const std::string path = std::getenv("PATH");
    ::setenv("PATH", own.path.c_str(), 1);
    const auto handler = std::signal(SIGCHLD, SIG_IGN);
    EXPECT_EQ(join({.folder = own.path}), 1);
    std::signal(SIGCHLD, handler);
    ::setenv("PATH", path.c_str(), 1);
}

}  // namespace
}  // namespace qv_game::film
