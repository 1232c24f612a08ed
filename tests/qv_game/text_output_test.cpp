#include "qv_game/text_output.hpp"

#include <gtest/gtest.h>

#include "own_folder.hpp"
#include "qv_base/files.hpp"
#include "qv_game/cli/launch.hpp"
#include "qv_game/cli/parse.hpp"

namespace qv_game {
namespace {

struct Outcome {
    std::optional<int> exit_code;
    std::string out, fault;
};

Outcome run(std::vector<const char*> arguments) {
    const auto launch = cli::check_launch(cli::parse(arguments).value()).value();
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    const auto exit_code = write_text_output(launch);
    return {exit_code, testing::internal::GetCapturedStdout(), testing::internal::GetCapturedStderr()};
}

}  // namespace

TEST(TextOutput, EndsTheProgramWithItsExitCode) {
    const OwnFolder own;
    const std::string film = "tests/films/duel.json", feed = own.path / "feed.txt", nowhere = own.path / "no/feed.txt";

    EXPECT_FALSE(run({"--no-menu"}).exit_code);

    const Outcome check = run({"--film", "/nowhere.json", "--film-check"});
    EXPECT_EQ(check.exit_code, 1);
    EXPECT_EQ(check.out, "/nowhere.json: No such file or directory\n");

    const Outcome written = run({"--film", film.c_str(), "--film-events", feed.c_str()});
    EXPECT_EQ(written.exit_code, 0);
    EXPECT_EQ(written.out, "");
    EXPECT_EQ(qv_base::read_file(feed), qv_base::read_file("tests/films/duel.txt"));

    const Outcome lost = run({"--film", film.c_str(), "--film-events", nowhere.c_str()});
    EXPECT_EQ(lost.exit_code, 1);
    EXPECT_EQ(lost.fault, "quarvel: --film-events " + nowhere + ": No such file or directory\n");
}

}  // namespace qv_game
