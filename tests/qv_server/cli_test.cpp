#include "qv_server/cli.hpp"

#include <array>
#include <cstdio>
#include <gtest/gtest.h>
#include <sstream>
#include <unistd.h>
#include <vector>

#include "own_folder.hpp"
#include "qv_base/digest.hpp"
#include "qv_base/files.hpp"
#include "qv_server/console.hpp"
#include "qv_server/log.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_server {
namespace {

Order order(std::vector<const char*> arguments) {
    arguments.insert(arguments.begin(), "quarvel-server");
    return read_command_line(arguments);
}
std::string refusal(std::vector<const char*> arguments) {
    const auto read = order(std::move(arguments));
    const auto* it = std::get_if<PrintAndExit>(&read);
    return it ? std::to_string(it->status) + ": " + it->text : "accepted";
}

TEST(ServerCommandLine, OptionsGoOverTheFile) {
    const auto read = order({"run", "--config", "assets/server.ron", "--bots= Hard ", "--seed", "+42", "--bind",
                             "[::]:7", "--visibility", "false", "--no-stdin", "--duration=3"});
    const auto& run = std::get<RunArgs>(read);
    EXPECT_EQ(run.settings.bots, "hard");
    EXPECT_EQ(run.settings.seed, 42u);
    EXPECT_TRUE(run.settings.bind.v6);
    EXPECT_FALSE(run.settings.visibility);
    EXPECT_TRUE(run.settings.no_stdin);
    EXPECT_EQ(run.duration, 3u);
    EXPECT_EQ(run.settings.max_rooms, 64u);
    const auto bench = std::get<BenchArgs>(order({"bench", "--cores", "all", "--quick"}));
    EXPECT_EQ(bench.cores, Cores::All);
    EXPECT_TRUE(bench.quick);
    EXPECT_EQ(bench.max, 400u);
}

TEST(ServerCommandLine, WhatMakesNoSenseIsRefused) {
    const struct {
        std::vector<const char*> arguments;
        std::string_view reason;
    } cases[] = {
        {{}, "2: quarvel-server: нужна команда run или bench (--help — подсказка)"},
        {{"walk"}, "2: "},
        {{"help", "walk"}, "2: error: there is no command walk"},
        {{"run", "--version"}, "2: "},
        {{"run", "--seed", "1", "--seed", "2"}, "2: "},
        {{"run", "--seed"}, "2: "},
        {{"run", "--seed", "x"}, "invalid digit found in string"},
        {{"run", "--seed", "18446744073709551616"}, "number too large to fit in target type"},
        {{"run", "--max-players", "25"}, "25 is not in 1..=24"},
        {{"run", "--cube", "256"}, "256 is not in 0..=255"},
        {{"run", "--bind", "127.0.0.1"}, "invalid socket address syntax"},
        {{"run", "--bots", "robot"}, "unknown pilot kind `robot`; known: idle, wander, gunner, easy, normal, hard"},
        {{"run", "--visibility", "FALSE"}, "[possible values: true, false]"},
        {{"bench", "--live", "0"}, "0 is not in 1..=24"},
        {{"bench", "--cores", "All"}, "[possible values: one, all]"},
        {{"run", "--cube", "6"}, "1: quarvel-server: cube: на Кубе 6×6×6"},
        {{"run", "--mode", "single"}, "1: quarvel-server: mode: нет типа игры single; в настройках есть: br, dm"},
        {{"run", "--max-rooms", "0"}, "1: quarvel-server: пределы сессий, комнат и боёв должны быть больше нуля"},
        {{"run", "--max-rooms-per-ip", "0"},
         "1: quarvel-server: пределы сессий, комнат и боёв должны быть больше нуля"},
        {{"run", "--config", "no/such/file"}, "1: quarvel-server: no/such/file: No such file or directory"},
    };
    for (const auto& c : cases) {
        const auto text = refusal(c.arguments);
        EXPECT_NE(text.find(c.reason), text.npos) << text;
    }
    EXPECT_EQ(refusal({"--help"}).substr(0, 3), "0: ");
    EXPECT_NE(refusal({"help", "run"}).find("Usage: quarvel-server run [OPTIONS]"), std::string::npos);
    EXPECT_TRUE(std::holds_alternative<ShowVersion>(order({"-V", "run"})));
}

TEST(ServerSettings, TheExampleHoldsTheDefaults) {
    const auto example = read_settings("assets/server.ron");
    ASSERT_TRUE(example) << example.error();
    EXPECT_EQ(qv_base::first_difference(*example, ServerFile{}), "");
    EXPECT_EQ(fault_of(*example), "");
}

TEST(ServerSettings, ReachTheServer) {
    ServerFile file;
    file.seat_reserve = UINT64_MAX;
    file.mode = "dm";
    file.short_match = true;
    const auto settings = server_settings(file, 9);
    EXPECT_GT(duration_of_seconds(18'446'744'073'710), std::uint64_t{1} << 60);
    EXPECT_GT(settings.net.seat_reserve, std::uint64_t{1} << 60);
    EXPECT_EQ(settings.defaults.mode, qv_netplay::GameMode::Deathmatch);
    EXPECT_NE(settings.net.identity, server_settings({}, 9).net.identity);
    EXPECT_EQ(settings.net.identity.build, server_settings({}, 9).net.identity.build);
}

TEST(Console, TakesManyLinesInPortions) {
    std::string text;
    for (int i = 0; i < 1000; ++i) text += "y\n\n";
    std::istringstream input(text + std::string(100'000, '-') + "\n quit ");
    Console console;
    console.start(input);
    std::vector<std::string> all;
    while (all.empty() || !all.back().empty()) {
        const auto some = console.take();
        EXPECT_LE(some.size(), 100u);
        all.insert(all.end(), some.begin(), some.end());
    }
    ASSERT_EQ(all.size(), 1003u);
    EXPECT_EQ(all[999], "y");
    EXPECT_EQ(all[1000], std::string(500, '-'));
    EXPECT_EQ(all[1001], "quit");
}

TEST(OperatorLog, DoesNotWaitForAReader) {
    std::array<int, 2> pipe{};
    ASSERT_EQ(::pipe(pipe.data()), 0);
    std::fflush(stdout);
    const int screen = ::dup(STDOUT_FILENO);
    ::dup2(pipe[1], STDOUT_FILENO);
    OperatorLog::to_file("/dev/stdout")->write(std::string(1 << 20, '-'));  // more than a pipe holds
    ::dup2(screen, STDOUT_FILENO);
    for (const int file : {pipe[0], pipe[1], screen}) ::close(file);
}

TEST(OperatorLog, BeginsANewFileWhenItsOwnIsRenamed) {
    const OwnFolder folder;
    const std::string path = folder.path / "log";
    const auto log = OperatorLog::to_file(path);
    log->write("old");
    std::filesystem::rename(path, path + ".1");
    log->write("new");
    EXPECT_TRUE(qv_base::read_file(path + ".1").value_or("").ends_with(" old\n"));
    EXPECT_TRUE(qv_base::read_file(path).value_or("").ends_with(" new\n"));
}

TEST(OperatorLog, StampsAndFigures) {
    EXPECT_EQ(time_stamp({.tv_sec = 1'798'740'575, .tv_nsec = 71'999'999}), "2026-12-31 18:09:35.071");
    EXPECT_EQ(time_stamp({.tv_sec = -5, .tv_nsec = 9}), "1970-01-01 00:00:00.000");
    EXPECT_TRUE(cpu_time(process_stat));
    EXPECT_FALSE(cpu_time("/proc/self/no-such-file"));
    EXPECT_GT(resident_memory(), 1'000'000u);
    EXPECT_EQ(megabytes(std::nullopt), "н/д");
    EXPECT_EQ(megabytes(3 << 19), "1.5");
}

}  // namespace
}  // namespace qv_server
