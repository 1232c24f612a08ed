#include "qv_server/program.hpp"

#include <cstdio>
#include <exception>
#include <fmt/format.h>

#include "qv_base/program.hpp"
#include "qv_server/bench.hpp"
#include "qv_server/run.hpp"

namespace qv_server {
namespace {

struct CarryOut {
    int operator()(const ShowVersion&) const {
        fmt::print("{}\n", version_line(qv_match::RuleSet::shared(), false));
        fmt::print("  с --short-match: настройки {:016x}\n", qv_netplay::short_match_rules().fingerprint);
        return ended;
    }
    int operator()(const PrintAndExit& it) const {
        std::fputs(it.text.c_str(), it.status == ended ? stdout : stderr);
        return it.status;
    }
    int operator()(const RunArgs& args) const { return run(args); }
    int operator()(const BenchArgs& args) const { return bench(args); }
};

}  // namespace

int run_program(std::span<const char* const> arguments) {
    qv_base::open_standard_files();
    try {
        return std::visit(CarryOut{}, read_command_line(arguments));
    } catch (const std::exception& fault) {
        fmt::print(stderr, "quarvel-server: {}\n", fault.what());
        return failed;
    }
}

}  // namespace qv_server
