#include "qv_server/bench_server.hpp"

#include <algorithm>
#include <array>
#include <fmt/format.h>

#include "qv_base/hash.hpp"
#include "qv_server/log.hpp"
#include "qv_sim/state/wire.hpp"

namespace qv_server {
namespace {

constexpr auto server_address = qv_net::ipv4(10, 255, 255, 254, 46224);

qv_net::Address player_address(std::uint32_t number) {
    const auto byte = [=](int shift) { return static_cast<std::uint8_t>(number >> shift); };
    return qv_net::ipv4(10, byte(16), byte(8), byte(0), 5000);
}

qv_netplay::RoomServerSettings settings_of(const BenchArgs& args, std::size_t number, std::size_t most_matches) {
    ServerFile file;
    file.bots = qv_base::name_of(args.bots);
    file.short_match = args.short_match;
    file.state_interval = args.state_interval;
    file.max_sessions = most_matches * args.live + 64;
    file.max_rooms = file.max_matches = most_matches + 8;
    return server_settings(file, number * 1'000'003 + args.seed);
}

std::uint64_t draw(std::uint64_t& state) { return qv_base::mix64(state += qv_base::splitmix_step); }

qv_net::Command drawn_command(std::uint64_t& draws) {
    const auto part = [&] { return static_cast<float>(draw(draws) % 2001) / 1000 - 1; };
    const auto step = [&] { return static_cast<float>(draw(draws) % 3) - 1; };
    qv_net::Command command;
    command.look = {part(), part() * 0.3f, part()};
    command.look = qv_sim::state::unpack_direction(qv_sim::state::pack_direction(command.look));
    command.wish = {step(), step()};
    const auto keys = draw(draws);
    command.jump = keys % 8 == 0;
    command.reload = keys % 16 == 1;
    command.fire = keys % 2 == 0;
    command.use_ability = keys % 10 == 3;
    command.ability = static_cast<qv_sim::config::Ability>(keys % 6);
    return command;
}

}  // namespace

BenchServer::BenchServer(const BenchArgs& args, std::size_t number, std::size_t most_matches, Time spread,
                         Clock::Pace pace)
    : args_(args),
      clock_(pace),
      socket_(net_, server_address),
      // A simulated clock doesn't wait for threads.
      server_(settings_of(args, number, most_matches), socket_, pace == Clock::Pace::Real ? &threads_ : nullptr),
      spread_(spread) {
    server_.clock = [this] { return clock_.now(); };
    server_.nanoseconds = [this] { return clock_.nanoseconds(); };
}

Measured BenchServer::measure(std::size_t matches, Time warmup, Time stage, Time report_every) {
    wanted_ = matches;
    fill(clock_.now());
    run_until(qv_net::later(clock_.now(), warmup), 0);

    auto& counters = server_.counters;
    counters.longest_tick_ns = counters.longest_step_ns = counters.most_late = 0;
    server_.samples.emplace();
    clients_ns_ = 0;
    const auto told = counters.told;
    const auto net = server_.net().counters;
    const auto cpu = cpu_time(thread_stat);
    const Time began = clock_.now();
    run_until(qv_net::later(began, stage), report_every);

    Measured it;
    it.window = clock_.now() - began;
    const auto cpu_now = cpu_time(thread_stat);
    if (cpu && cpu_now) it.cpu = qv_net::since(*cpu, *cpu_now);
    it.samples = std::move(*server_.samples);
    server_.samples.reset();
    it.clients_ns = clients_ns_;
    it.running = running();
    it.sessions = server_.net().sessions();
    it.states = counters.told.states - told.states;
    it.news = counters.told.news - told.news;
    it.state_parts = server_.net().counters.state_parts - net.state_parts;
    it.missed_inputs = server_.net().counters.missed_inputs - net.missed_inputs;
    it.overflows = server_.net().counters.news_overflows - net.news_overflows;
    return it;
}

void BenchServer::fill(Time now) {
    while (groups_.size() < wanted_) {
        Group group;
        const auto seed = server_.settings().net.seed;
        for (int i = 0; i < args_.live; ++i) {
            const auto number = next_player_++;
            const qv_net::ClientSettings settings{
                .server = server_address, .identity = server_.settings().net.identity, .seed = seed ^ number};
            group.players.push_back({{settings, now}, {net_, player_address(number)}});
        }
        group.draws = seed ^ next_player_;
        group.start_at = now + draw(group.draws) % std::max<Time>(spread_, 1);
        groups_.push_back(std::move(group));
    }
}

void BenchServer::run_until(Time end, Time report_every) {
    Time next_report = report_every > 0 ? qv_net::later(clock_.now(), report_every) : qv_net::no_deadline;
    for (Time now = clock_.now(); now < end; now = clock_.now()) {
        const auto began = clock_.nanoseconds();
        for (auto& group : groups_)
            if (now >= group.due || has_mail(group)) play(group, now);
        clients_ns_ += clock_.nanoseconds() - began;
        if (server_.step(now)) return;
        server_.events.clear();
        fill(now);
        if (now >= next_report) {
            report();
            next_report = qv_net::later(now, report_every);
        }

        Time next = std::min({server_.next_deadline(), end, next_report});
        for (const auto& group : groups_) next = std::min(next, has_mail(group) ? now : group.due);
        clock_.wait(qv_net::since(clock_.now(), next));
    }
}

bool BenchServer::has_mail(const Group& group) {
    return std::ranges::any_of(group.players, [](const SimPlayer& player) { return player.socket.has_mail(); });
}

Time BenchServer::next_due(const Group& group, Time now) {
    Time next = group.starts && group.start_at > now ? group.start_at : qv_net::no_deadline;
    for (const auto& player : group.players)
        next = std::min(next, player.client.outgoing.empty() ? player.client.next_deadline(now) : now);
    return next;
}

void BenchServer::play(Group& group, Time now) {
    for (auto& player : group.players) play(group, player, now);
    const bool all_connected = std::ranges::all_of(
        group.players, [](const auto& player) { return player.client.phase() == qv_net::Client::Phase::connected; });
    if (all_connected) gather(group, now);
    group.due = next_due(group, now);
}

void BenchServer::play(Group& group, SimPlayer& player, Time now) {
    constexpr std::int64_t command_length = 30;  // ticks
    std::array<std::uint8_t, qv_net::most_datagram_bytes + 1> buffer;
    while (const auto received = *player.socket.receive(buffer))
        player.client.receive(now, received->from, std::span(buffer).first(received->size));
    if (const auto& match = player.client.match()) {
        const auto tick = match->server_tick(player.client.clock(), now);
        if (tick >= player.next_change) {
            player.client.command = drawn_command(group.draws);
            player.next_change = tick + command_length;
        }
    }
    player.client.poll(now);
    for (const auto& event : std::exchange(player.client.events, {}))
        if (&player == &group.players.front() && std::holds_alternative<qv_net::MatchOver>(event)) {
            group.starts = true;
            group.start_at = now + group.draws % (second / 10);
        }
    for (const auto& mail : std::exchange(player.client.outgoing, {})) player.socket.send(mail);
}

// The leader creates a room, the others join it, and whenever no match is running, a new one starts.
void BenchServer::gather(Group& group, Time now) {
    auto& leader = group.players.front().client;
    if (!std::exchange(group.created, true)) leader.ask(qv_net::CreateRoom{.seats = args_.live}, now);
    if (group.room == 0 && leader.room()) group.room = leader.room()->room;
    if (group.room == 0) return;
    if (!std::exchange(group.joined, true))
        for (std::size_t i = 1; i < group.players.size(); ++i)
            group.players[i].client.ask(qv_net::JoinRoom{group.room, {}}, now);
    const bool ready =
        leader.room()->members.size() == group.players.size() && !leader.match() && !leader.waits_for_answer();
    if (!group.starts || !ready || now < group.start_at) return;
    group.starts = false;
    leader.ask(qv_net::StartMatch{}, now);
}

std::size_t BenchServer::running() const {
    return static_cast<std::size_t>(std::ranges::count_if(
        groups_, [](const auto& group) { return group.players.front().client.match().has_value(); }));
}

void BenchServer::report() const {
    fmt::print("  … {} партий, сессий {}, RSS {} МБ, ЦП процесса {} с\n", running(), server_.net().sessions(),
               megabytes(resident_memory()), whole_seconds(cpu_time(process_stat)));
    std::fflush(stdout);
}

}  // namespace qv_server
