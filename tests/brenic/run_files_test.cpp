#include "brenic/run_files.hpp"

#include <csignal>
#include <cstdlib>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "own_folder.hpp"
#include "qv_base/files.hpp"
#include "qv_base/log.hpp"

namespace brenic::run_files {
namespace {

// A run's log is open until its process ends, so every case runs in a process of its own.
struct RunFiles : testing::Test {
    OwnFolder own;
    const std::filesystem::path& folder = own.path;

    void SetUp() override { setenv("XDG_CONFIG_HOME", folder.c_str(), 1); }

    std::string log(const char* name = "last-run.log") {
        return qv_base::read_file(folder / "game" / name).value_or("(none)");
    }
};

template <class Run>
int in_process(Run run) {
    pid_t child = fork();
    if (child == 0) {
        run();
        std::_Exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return status;
}

TEST_F(RunFiles, CopiesSideBySideHaveLogsOfTheirOwn) {
    in_process([&] {
        std::string first = open("game", "GAME").value();
        say("first");
        qv_base::Log{"test"}.info("a line of the log");
        in_process([] {
            open("game", "GAME").value();
            write("second\n");
        });
    });
    EXPECT_TRUE(log().starts_with("first\n")) << log();
    EXPECT_NE(log().find("info test: a line of the log\n"), std::string::npos) << log();
    EXPECT_EQ(log("last-run-2.log"), "second\n");
    EXPECT_EQ(log("last-run-3.log"), "(none)");
}

TEST_F(RunFiles, AContinuedLogGrowsAndIsNotInherited) {
    std::filesystem::path path = folder / "kept.log";
    (void)qv_base::replace_file(path, "old\n");
    setenv("GAME_LOG_APPEND", path.c_str(), 1);
    in_process([] {
        open("game", "GAME").value();
        write(std::getenv("GAME_LOG_APPEND") == nullptr ? "new\n" : "inherited\n");
    });
    EXPECT_EQ(qv_base::read_file(path).value(), "old\nnew\n");
    unsetenv("GAME_LOG_APPEND");
}

TEST_F(RunFiles, AnUncaughtExceptionIsLogged) {
    int status = in_process([] {
        std::set_terminate([] { std::_Exit(3); });
        open("game", "GAME").value();
        std::thread([] { throw std::runtime_error("the roof fell in"); }).join();
    });
    EXPECT_EQ(WEXITSTATUS(status), 3) << "the earlier handler still runs";
    EXPECT_EQ(log(), "panic: the roof fell in\n");
}

TEST_F(RunFiles, ACrashLeavesItsSignalAndItsStackAndTheNextRunKeepsThem) {
    const int status = in_process([] {
        open("game", "GAME").value();
        ::raise(SIGSEGV);
    });
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGSEGV);
    const std::string crash = log();
    EXPECT_TRUE(crash.starts_with("crash: SEGV\n")) << crash;
    EXPECT_NE(crash.find("brenic_tests("), std::string::npos) << crash;
    for (int run = 0; run < 2; ++run) in_process([] { open("game", "GAME").value(); });
    EXPECT_EQ(log(), "");
    EXPECT_EQ(log("last-crash.log"), crash);
}

TEST_F(RunFiles, SayWhyThereIsNoLog) {
    (void)qv_base::replace_file(folder / "game", "in the way");
    EXPECT_EQ(open("game", "GAME").error(), (folder / "game").string() + ": Not a directory");
    setenv("XDG_CONFIG_HOME", "relative", 1);
    setenv("HOME", "", 1);
    EXPECT_EQ(open("game", "GAME").error(), "no settings directory");
    setenv("HOME", "/somewhere", 1);
    EXPECT_EQ(settings_folder("game"), "/somewhere/.config/game");
}

}  // namespace
}  // namespace brenic::run_files
