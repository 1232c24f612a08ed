#include "qv_server/bench.hpp"

#include <algorithm>
#include <barrier>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <fstream>
#include <mutex>
#include <numeric>
#include <thread>

#include "qv_base/build.hpp"
#include "qv_server/bench_server.hpp"
#include "qv_server/log.hpp"
#include "qv_server/run.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/flow.hpp"

namespace qv_server {
namespace {

constexpr double late_share_allowed = 1.0;  // percent of the ticks
constexpr double lateness_allowed = 8.333;  // ms, at the 99th percentile

struct Plan {
    std::size_t servers = 1;
    std::vector<std::size_t> stages;  // matches per server
    Time warmup = 0, stage = 0, spread = 0;
};

// Far more than any machine can run.
constexpr std::uint64_t most_servers = 1024, most_matches = 100'000;

Plan plan_of(const BenchArgs& args) {
    Plan plan;
    if (args.cores == Cores::All)
        plan.servers =
            std::clamp<std::uint64_t>(args.threads.value_or(std::thread::hardware_concurrency()), 1, most_servers);
    const auto first = std::clamp<std::uint64_t>(args.start, 1, most_matches);
    const auto last = std::clamp(args.max, first, most_matches);
    plan.stages = {first};
    while (args.step > 0 && last - plan.stages.back() >= args.step)
        plan.stages.push_back(plan.stages.back() + args.step);
    if (args.quick) plan.stages = {2, 4};
    plan.warmup = duration_of_seconds(args.quick ? 1 : args.warmup);
    plan.stage = duration_of_seconds(args.quick ? 2 : std::max<std::uint64_t>(args.stage, 1));

    // Matches begin at different moments, and early enough to be past their scramble when they are measured.
    ServerFile file;
    file.short_match = args.short_match;
    const Time scramble = qv_net::duration_of_ticks(file.rules().config->flow.scramble_duration) + second;
    plan.spread = scramble < plan.warmup ? plan.warmup - scramble : plan.warmup / 2;
    return plan;
}

struct Figures {
    double mean = 0, p99 = 0, most = 0;
};
Figures figures_of(std::vector<std::uint32_t>& samples, double unit) {
    if (samples.empty()) return {};
    std::ranges::sort(samples);
    const auto last = static_cast<double>(samples.size() - 1);
    const auto sum = std::accumulate(samples.begin(), samples.end(), 0.0);
    return {sum / static_cast<double>(samples.size()) / unit, samples[static_cast<std::size_t>(0.99 * last)] / unit,
            samples.back() / unit};
}

// One stage of all servers together.
struct Stage {
    std::size_t matches = 0, servers = 1, running = 0, sessions = 0;
    double ticks_a_second = 0;
    Figures tick, step, late;  // µs, µs, ms
    double late_share = 0;     // percent, here and below
    std::optional<double> cpu;
    double server = 0, clients = 0;
    std::optional<std::uint64_t> memory;
    struct Traffic {
        double states = 0, parts = 0, news = 0;  // per second
        std::uint64_t repeated = 0, overflows = 0;
    };
    std::optional<Traffic> traffic;
    bool behind = false;
};

Stage merge(std::size_t matches, std::vector<Measured> all) {
    constexpr std::uint32_t tick_duration = 16'667;
    Stage stage{.matches = matches, .servers = std::max<std::size_t>(all.size(), 1)};
    qv_netplay::RoomServer::Samples samples;
    Measured sum;
    sum.window = 1;
    std::uint64_t cpu = 0;
    bool cpu_known = true;
    const auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    for (const auto& it : all) {
        append(samples.tick_ns, it.samples.tick_ns);
        append(samples.step_ns, it.samples.step_ns);
        append(samples.late_us, it.samples.late_us);
        sum.window = std::max(sum.window, it.window);
        cpu += it.cpu.value_or(0);
        cpu_known &= it.cpu.has_value();
        sum.clients_ns += it.clients_ns;
        stage.running += it.running;
        stage.sessions += it.sessions;
        sum.states += it.states;
        sum.state_parts += it.state_parts;
        sum.news += it.news;
        sum.missed_inputs += it.missed_inputs;
        sum.overflows += it.overflows;
    }
    const auto window = static_cast<double>(sum.window), seconds = window / second;
    const auto share = [&](double microseconds) {
        return microseconds / window * 100 / static_cast<double>(stage.servers);
    };
    const auto ticks = static_cast<double>(samples.late_us.size());
    const auto late = std::ranges::count_if(samples.late_us, [](auto us) { return us > tick_duration; });
    stage.ticks_a_second = ticks / seconds;
    stage.late_share = 100 * static_cast<double>(late) / std::max(ticks, 1.0);
    stage.server = share(std::accumulate(samples.step_ns.begin(), samples.step_ns.end(), 0.0) / 1000);
    stage.clients = share(static_cast<double>(sum.clients_ns) / 1000);
    if (cpu_known) stage.cpu = share(static_cast<double>(cpu));
    stage.tick = figures_of(samples.tick_ns, 1000);
    stage.step = figures_of(samples.step_ns, 1000);
    stage.late = figures_of(samples.late_us, 1000);
    stage.memory = resident_memory();
    if (sum.states > 0)
        stage.traffic =
            Stage::Traffic{static_cast<double>(sum.states) / seconds, static_cast<double>(sum.state_parts) / seconds,
                           static_cast<double>(sum.news) / seconds, sum.missed_inputs, sum.overflows};
    stage.behind = stage.late_share > late_share_allowed || stage.late.p99 > lateness_allowed;
    return stage;
}

void print_heading(const BenchArgs& args, const Plan& plan) {
    fmt::print(
        "бенчмарк сервера quarvel-server {}: бои с живыми игроками и ботами (живых на партию {}; {}), {} сервер(ов) по "
        "потоку, ступени {}, разгон {} с, замер {} с; старт боёв ступени разнесён случайно на первые {:.1f} с разгона; "
        "просадка — p99 опоздания больше {:.1f} мс или больше {:.0f} % тактов опоздали больше чем на такт\n",
        qv_base::build::version, args.live, state_line(args.state_interval), plan.servers, plan.stages,
        plan.warmup / second, plan.stage / second, static_cast<double>(plan.spread) / second, lateness_allowed,
        late_share_allowed);
    fmt::print(
        "партий | идёт | тактов/с | шаг такта мкс ср/p99/макс | оборот мкс ср/p99/макс | опоздание мс ср/p99/макс | "
        ">такта % | ЦП % | сервер % | клиенты % | RSS МБ | итог\n");
    std::fflush(stdout);
}

void print(const Stage& it) {
    fmt::print(
        "{:>6} | {:>4} | {:>8.0f} | {:>6.1f} / {:>6.1f} / {:>7.1f} | {:>6.1f} / {:>7.1f} / {:>8.1f} | {:>5.2f} / "
        "{:>6.2f} / {:>7.2f} | {:>8.2f} | {:>5} | {:>8.1f} | {:>9.1f} | {:>6} | {}\n",
        it.matches, it.running, it.ticks_a_second, it.tick.mean, it.tick.p99, it.tick.most, it.step.mean, it.step.p99,
        it.step.most, it.late.mean, it.late.p99, it.late.most, it.late_share,
        it.cpu ? fmt::format("{:.1f}", *it.cpu) : "н/д", it.server, it.clients, megabytes(it.memory),
        it.behind ? "ПРОСАДКА" : "в норме");
    if (it.traffic)
        fmt::print(
            "       игрокам: посылок {:.0f}/с в {:.0f} пакетах/с, событий {:.0f}/с; тактов с повторённой командой "
            "игрока {}, переполнений очереди событий {}\n",
            it.traffic->states, it.traffic->parts, it.traffic->news, it.traffic->repeated, it.traffic->overflows);
    std::fflush(stdout);
}

std::string json(const Stage& it, const BenchArgs& args) {
    const auto triple = [](const Figures& f) { return fmt::format("[{:.3f},{:.3f},{:.3f}]", f.mean, f.p99, f.most); };
    const auto traffic =
        it.traffic ? fmt::format(R"({{"parcels_per_sec":{:.1f},"packets_per_sec":{:.1f},"events_per_sec":{:.1f},)"
                                 R"("repeated":{},"overflows":{}}})",
                                 it.traffic->states, it.traffic->parts, it.traffic->news, it.traffic->repeated,
                                 it.traffic->overflows)
                   : "null";
    return fmt::format(
        R"({{"kind":"stage","version":"{}","load":"Rooms","cores":"{}","live":{},"state_interval":{},"servers":{},)"
        R"("matches":{},"running":{},"ticks_per_sec":{:.1f},"step_us":{},"poll_us":{},"late_ms":{},"late_share_pct":{:.4f},)"
        R"("cpu_pct":{},"server_pct":{:.3f},"clients_pct":{:.3f},"rss":{},"sessions":{},"behind":{},"state":{}}})"
        "\n",
        qv_base::build::version, args.cores == Cores::One ? "One" : "All", args.live, args.state_interval, it.servers,
        it.matches, it.running, it.ticks_a_second, triple(it.tick), triple(it.step), triple(it.late), it.late_share,
        it.cpu ? fmt::format("{:.3f}", *it.cpu) : "null", it.server, it.clients,
        it.memory ? std::to_string(*it.memory) : "null", it.sessions, it.behind, traffic);
}

// The first stage that fell behind, and the last before it.
struct Summary {
    const Stage* behind = nullptr;
    const Stage* fine = nullptr;
};
Summary summary_of(const std::vector<Stage>& stages) {
    const auto behind = std::ranges::find(stages, true, &Stage::behind);
    return {behind == stages.end() ? nullptr : &*behind, behind == stages.begin() ? nullptr : &*std::prev(behind)};
}

// All servers play a stage; then one of them adds up what they measured, and says whether there is another.
std::vector<Stage> play(const BenchArgs& args, const Plan& plan) {
    std::mutex lock;
    std::vector<Measured> measured;
    std::vector<Stage> stages;
    bool over = false;
    std::barrier together(static_cast<std::ptrdiff_t>(plan.servers), [&]() noexcept {
        stages.push_back(merge(plan.stages[stages.size()], std::exchange(measured, {})));
        print(stages.back());
        over = stages.size() == plan.stages.size() || (stages.back().behind && !args.keep_going);
    });
    const auto serve = [&](std::size_t number) {
        BenchServer server(args, number, plan.stages.back(), plan.spread);
        std::size_t stage = 0;
        do {
            auto it = server.measure(plan.stages[stage++], plan.warmup, plan.stage,
                                     number == 0 ? duration_of_seconds(args.report_every) : 0);
            {
                const std::lock_guard hold(lock);
                measured.push_back(std::move(it));
            }
            together.arrive_and_wait();
        } while (!over);
    };
    std::vector<std::jthread> threads;
    for (std::size_t i = 0; i < plan.servers; ++i) threads.emplace_back(serve, i);
    threads.clear();
    return stages;
}

}  // namespace

int bench(const BenchArgs& args) {
    std::ofstream file;
    const auto fail = [](std::string_view what) {
        fmt::print(stderr, "quarvel-server: {}: {}\n", what, std::strerror(errno));
        return failed;
    };
    if (args.json) {
        file.open(*args.json, std::ios::app);
        if (!file) return fail(*args.json);
    }
    const auto plan = plan_of(args);
    print_heading(args, plan);
    const auto stages = play(args, plan);

    const auto [behind, fine] = summary_of(stages);
    const auto text = [&](const Stage* stage, std::string_view none) {
        return stage ? fmt::format("{} на сервер, {} всего", stage->matches, stage->matches * plan.servers)
                     : std::string(none);
    };
    fmt::print("итог: просадки с {}; последняя ступень без просадок: {}\n", text(behind, "— (не достигнуты)"),
               text(fine, "—"));
    if (!args.json) return ended;

    std::string lines;
    for (const auto& stage : stages) lines += json(stage, args);
    const auto number = [](const Stage* stage) { return stage ? std::to_string(stage->matches) : std::string("null"); };
    lines += fmt::format(
        R"({{"kind":"summary","version":"{}","load":"Rooms","cores":"{}","live":{},"servers":{},"first_behind":{},"last_fine":{}}})"
        "\n",
        qv_base::build::version, args.cores == Cores::One ? "One" : "All", args.live, plan.servers, number(behind),
        number(fine));
    file << lines << std::flush;
    return file ? ended : fail("JSON");
}

}  // namespace qv_server
