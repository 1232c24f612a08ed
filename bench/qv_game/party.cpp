#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <list>
#include <map>
#include <set>
#include <unistd.h>

#include "engine/app/clock.hpp"
#include "qv_base/log.hpp"
#include "qv_game/battle/matches.hpp"
#include "qv_game/menu/network/net_step.hpp"
#include "qv_game/menu/steps.hpp"
#include "qv_game/net/session_step.hpp"
#include "qv_net/bad_line.hpp"
#include "qv_netplay/room_options.hpp"
#include "qv_netplay/room_server.hpp"
#include "qv_sim/sim/results.hpp"

// Evenings among friends, drawn by chance and played on a clock of their own, a few a second:
//
//     bench_qv_game_party [PARTIES [FIRST [tell]]]          `tell` writes down all that happens
//
// Everybody's game is the real one without its pictures: the session, the network's pages and the steps of the frame.
// Friends host, join, begin battles, leave and come back, while lines are bad or cut, programs stand still or break
// down, most of all as a battle begins or ends. Then everything becomes quiet, and it fails when a page waits for ever,
// when somebody is in another room than his server thinks, when he who was there has missed a battle or seen another
// end, or when a server doesn't notice that all have gone.
//
// Clocks, sockets, and the threads of builders and hosted games are those of the world below. The linker takes them in
// place of the library's, as long as they are all that others use of udp_socket.cpp, builders.cpp and
// hosted_server.cpp.

using namespace qv_game;
using qv_net::Address, qv_net::second, qv_net::Time;
using qv_show::NetRow;
using Screen = NetGame::Screen;

namespace {

// ---- the machines, and what is between them

struct Dice {
    std::uint64_t state = 0;

    std::uint64_t next() { return qv_base::mix64(state += qv_base::splitmix_step); }
    int below(int end) { return static_cast<int>(next() % static_cast<std::uint64_t>(end)); }
    bool chance(int percent) { return below(100) < percent; }
    Time between(Time least, Time most) { return least + next() % (most - least + 1); }
};

struct Machine {
    qv_net::test::Line line;  // half of the way to another one
    Time builds_for = second / 5;
    Time cut_until = 0, stands_until = 0;
    std::uint16_t next_port = 30'000;
};

struct Letter {
    Time arrived = 0;
    Address from;
    qv_net::Bytes bytes;
};

struct Served {
    const HostedServer* game = nullptr;  // that it belongs to; none: it stands for itself
    int machine = 0;
    Time since = 0;
    std::atomic<bool>* in_use = nullptr;
    std::unique_ptr<qv_netplay::UdpSocket> socket;
    std::unique_ptr<qv_netplay::RoomServer> server;
    std::set<std::uint64_t> decided;  // matches, by their seeds
};

struct World {
    Time now = second;
    Dice dice;
    std::vector<Machine> machines;
    int running = 0;                            // whose program it is that calls
    std::map<int, std::deque<Letter>> sockets;  // by machine and port
    qv_net::test::BadNet net{{}};
    std::multimap<Time, std::move_only_function<void()>> builds;
    std::list<Served> servers;
} world;

Address address_of(int machine, int port) {
    return qv_net::ipv4(10, 0, 0, static_cast<std::uint8_t>(machine + 1), static_cast<std::uint16_t>(port));
}
int machine_at(const Address& address) { return address.ip[0] == 127 ? world.running : address.ip[3] - 1; }
int socket_at(const Address& address) { return machine_at(address) << 16 | address.port; }

void deliver() {
    while (const auto arrival = world.net.take(world.now)) {
        const bool here = arrival->from.ip == arrival->to.ip;
        const int machine = world.running = machine_at(arrival->to);
        const auto socket = world.sockets.find(socket_at(arrival->to));
        if (socket == world.sockets.end() || (!here && world.machines[machine].cut_until > world.now)) continue;
        constexpr std::size_t most_letters = 300;  // that a system keeps
        if (socket->second.size() < most_letters)
            socket->second.push_back(
                {world.now, here ? qv_net::ipv4(127, 0, 0, 1, arrival->from.port) : arrival->from, arrival->bytes});
    }
}

}  // namespace

// Whoever asks for the time is told that of the world.
std::chrono::steady_clock::time_point std::chrono::steady_clock::now() noexcept {
    return time_point(std::chrono::microseconds(world.now));
}
std::chrono::system_clock::time_point std::chrono::system_clock::now() noexcept {
    return time_point(std::chrono::microseconds(world.now));
}

namespace qv_netplay {

std::expected<UdpSocket, std::error_code> UdpSocket::bind(const Address& address) {
    const int port = address.port != 0 ? address.port : world.machines[world.running].next_port++;
    const int socket = socket_at(address_of(world.running, port));
    if (!world.sockets.try_emplace(socket).second)
        return std::unexpected(std::make_error_code(std::errc::address_in_use));
    return UdpSocket(socket, false);
}
UdpSocket::UdpSocket(UdpSocket&& other) noexcept : Transport(other), socket_(std::exchange(other.socket_, -1)) {}
UdpSocket& UdpSocket::operator=(UdpSocket&& other) noexcept {
    std::swap(socket_, other.socket_);
    return *this;
}
UdpSocket::~UdpSocket() { world.sockets.erase(socket_); }
std::expected<std::optional<Received>, std::error_code> UdpSocket::receive(std::span<std::uint8_t> buffer) {
    auto& letters = world.sockets.at(socket_);
    if (letters.empty()) return std::nullopt;
    const Letter letter = std::move(letters.front());
    letters.pop_front();
    const auto size = std::min(letter.bytes.size(), buffer.size());
    std::copy_n(letter.bytes.begin(), size, buffer.begin());
    return Received{size, letter.from, world.now - letter.arrived};
}
void UdpSocket::send(const Mail& mail) {
    world.running = socket_ >> 16;
    const int to = machine_at(mail.to);
    const auto &own = world.machines[world.running], &other = world.machines[to];
    const bool here = to == world.running;
    if (!here && std::max(own.cut_until, other.cut_until) > world.now) return;
    world.net.line = here ? qv_net::test::Line{.delay = 50}
                          : qv_net::test::Line{.delay = own.line.delay + other.line.delay,
                                               .jitter = own.line.jitter + other.line.jitter,
                                               .lost = own.line.lost + other.line.lost,
                                               .duplicated = own.line.duplicated + other.line.duplicated};
    world.net.send(address(), {address_of(to, mail.to.port), mail.bytes}, world.now);
}
Address UdpSocket::address() const { return address_of(socket_ >> 16, socket_ & 0xFFFF); }
void UdpSocket::wait(Time) const {}
std::vector<Address> everybody_nearby(std::uint16_t) { return {}; }
std::optional<Address> address_nearby(std::uint16_t port) { return address_of(world.running, port); }
bool is_own_address(const Address& address) { return machine_at(address) == world.running; }

void Builders::begin(std::move_only_function<void()> work) {
    world.builds.emplace(world.now + world.machines[world.running].builds_for, std::move(work));
}

}  // namespace qv_netplay

namespace {

// ---- what happens, and what should not

std::uint64_t seed = 0;  // of the party
int faults = 0;
bool tells = false;
std::map<std::string, int> counts;

template <class... Parts>
void tell(fmt::format_string<Parts...> text, Parts&&... parts) {
    if (tells)
        fmt::print("{:9.3f} {}\n", static_cast<double>(world.now) / 1e6,
                   fmt::format(text, std::forward<Parts>(parts)...));
}
template <class... Parts>
void fault(fmt::format_string<Parts...> text, Parts&&... parts) {
    ++faults;
    fmt::print("party {} at {:.1f} s: {}\n", seed, static_cast<double>(world.now) / 1e6,
               fmt::format(text, std::forward<Parts>(parts)...));
    std::fflush(stdout);
}

const std::shared_ptr<const qv_match::RuleSet>& rules() {
    static const auto it = std::make_shared<const qv_match::RuleSet>(qv_netplay::short_match_rules());
    return it;
}

Served serve(const Address& address, qv_net::ServerSettings net) {
    net.identity = qv_netplay::identity_of(*rules());
    net.start_delay = 3 * second;
    net.seed = world.dice.next();
    net.random_key = false;
    Served it{.machine = world.running, .since = world.now - 1};
    auto socket = qv_netplay::UdpSocket::bind(address);
    if (!socket) return it;
    it.socket = std::make_unique<qv_netplay::UdpSocket>(std::move(*socket));
    it.server = std::make_unique<qv_netplay::RoomServer>(qv_netplay::RoomServerSettings{.rules = *rules(), .net = net},
                                                         *it.socket);
    return it;
}

}  // namespace

std::expected<std::unique_ptr<HostedServer>, std::string> HostedServer::start(const qv_match::RuleSet&,
                                                                              std::uint16_t port) {
    auto served = serve(qv_net::ipv4(0, 0, 0, 0, port),
                        {.owner_timeout = 60 * second, .kind = qv_net::ServerKind::hosted_by_client});
    if (!served.server) return std::unexpected("the port is taken");
    std::unique_ptr<HostedServer> server(new HostedServer);
    server->port_ = port;
    served.game = server.get();
    served.in_use = &server->in_use_;
    world.servers.push_back(std::move(served));
    return server;
}
HostedServer::~HostedServer() {
    const auto own = std::ranges::find(world.servers, this, &Served::game);
    own->server->say_goodbye();
    world.servers.erase(own);
}

namespace {

// ---- the friends

struct Friend {
    int machine = 0;
    std::string ticket;
    engine::ecs::World parts;
    engine::ecs::Reader reader;
    std::unique_ptr<ClientState> state;
    Time next_frame = 0, next_deed = 0, frame_takes = second / 30;
    std::promise<std::expected<std::unique_ptr<Battle>, std::string>> backdrop;  // never comes, but holds up the rest
    Time backdrop_at = 0;
    Time disturbed_until = 0;  // by what he did, or what befell him
    std::vector<Time> troubles;
    std::map<std::uint64_t, std::uint64_t> results;  // that he saw, by the seeds of the matches
    Screen told = Screen::lobby;

    NetGame& net() const { return state->menu.choices.net; }
    const NetMatch* match() const { return state->battle ? std::get_if<NetMatch>(&state->battle->match) : nullptr; }
    bool sees_results() const { return match() != nullptr && match()->sim() != nullptr && match()->sim()->results; }
};
std::vector<std::unique_ptr<Friend>> friends;
struct Meeting {
    std::string server;
    qv_net::RoomCode room = 0;
};
std::vector<Meeting> meetings;  // that friends tell each other

constexpr std::string_view name_of(Screen screen) {
    constexpr std::string_view names[] = {"lobby", "rooms", "connecting", "room", "starting", "battle", "error"};
    return names[static_cast<std::size_t>(screen)];
}

void start_game(Friend& he) {
    world.running = he.machine;
    he.state.reset();
    he.state = std::make_unique<ClientState>(
        ClientState{.launch = {.rules = rules(), .run = cli::Play{.menu = true}},
                    .hud_images = {},
                    .session = Session({.rules = rules(), .ticket = he.ticket, .autopilot = qv_match::Pilot::Easy}),
                    .applied = {.levels = Levels{}}});
    he.state->menu.choices.rules = rules();
    he.state->menu.pages = {MainList{}, NetworkPage{}};
    he.net().seats = static_cast<std::uint8_t>(world.dice.chance(70) ? 24 : 2 + world.dice.below(8));
}

void break_down(Friend& he) {  // nobody says goodbye
    Machine& machine = world.machines[he.machine];
    const Time cut = std::exchange(machine.cut_until, world.now + 1);
    start_game(he);
    machine.cut_until = cut;
}

void play_frame(Friend& he) {
    world.running = he.machine;
    ClientState& state = *he.state;
    const engine::ecs::View view(he.parts, he.reader);
    step_session(state, view);
    follow_session(state, view);
    for (const Request& request : state.requests)
        if (const auto* start = std::get_if<StartMatch>(&request))
            if (const auto* sim = std::get<NetMatch>(start->match).sim()) state.sky.seed = sim->seed;  // needs no paint
    carry_out(state, view);
    if (world.now >= he.backdrop_at) state.coming = {};
    he.reader.apply(he.parts);
    if (state.battle) state.battle->events.clear();
    state.controls = {};
    if (he.sees_results()) {
        const auto& sim = *he.match()->sim();
        he.results[sim.seed] = qv_netplay::results_digest(*sim.results);
    }
    if (he.net().screen == he.told) return;
    he.told = he.net().screen;
    ++counts[fmt::format("on the page: {}", name_of(he.told))];
    tell("{}: {} {}{}", he.machine, name_of(he.told), he.net().message,
         he.told == Screen::error ? he.net().error.front() : "");
    if (he.told != Screen::room || !he.net().owns_room()) return;
    const auto& net = he.net();
    meetings.push_back({net.hosted ? to_text(address_of(he.machine, *net.hosted)) : net.server, net.room->room});
}

// On the page in front, if it has such a row.
void press(Friend& he, NetRow row, Act act = Act::enter, std::size_t index = 0) {
    Menu& menu = he.state->menu;
    auto* page = menu.open() ? std::get_if<NetworkPage>(&menu.pages.back()) : nullptr;
    const auto there = [&](const NetworkPage& it) { return it.row == row && it.index == index; };
    if (page == nullptr || std::ranges::none_of(rows_of(menu.choices), there)) return;
    *page = {.row = row, .index = index};
    tell("{} presses row {}", he.machine, static_cast<int>(row));
    ask(*he.state, menu.take(Action{act}).requests);
    if (row != NetRow::cube || he.state->coming.valid()) return;
    // The menu's Cube is made anew.
    he.backdrop = {};
    he.state->coming = he.backdrop.get_future();
    he.backdrop_at = world.now + world.dice.between(second / 10, 2 * second);
}

void leave(Friend& he) {
    he.disturbed_until = world.now;
    if (he.match() != nullptr) {
        tell("{} leaves the battle", he.machine);
        ask(*he.state, {LeaveMatch{}});
    } else {
        press(he, he.net().screen == Screen::room ? NetRow::leave : NetRow::back);
    }
}

void have_trouble(Friend& he) {
    Dice& dice = world.dice;
    Machine& machine = world.machines[he.machine];
    const int kind = dice.below(10);
    const Time until = world.now + dice.between(second / 20, (dice.chance(90) ? 8 : 150) * second);
    ++counts[kind < 3   ? "trouble: a cut line"
             : kind < 5 ? "trouble: stands still"
             : kind < 7 ? "trouble: breaks down"
                        : "trouble: leaves"];
    if (kind < 5) {
        he.disturbed_until = (kind < 3 ? machine.cut_until : machine.stands_until) = until;
        tell("{} {} for {:.1f} s", he.machine, kind < 3 ? "has no line" : "stands still",
             static_cast<double>(until - world.now) / 1e6);
        return;
    }
    he.next_deed = world.now + dice.between(second / 50, 2 * second);
    if (kind >= 7 && he.net().screen != Screen::lobby) return leave(he);
    tell("{} breaks down", he.machine);
    he.disturbed_until = world.now;
    break_down(he);
}

void enter_some_game(Friend& he) {
    Dice& dice = world.dice;
    NetGame& net = he.net();
    net.closed = dice.chance(30);
    if (net.offer && dice.chance(70)) return press(he, NetRow::rejoin);
    if (!meetings.empty() && dice.chance(85)) {
        const Meeting& it = dice.chance(80) ? meetings.back() : meetings[dice.next() % meetings.size()];
        net.address = it.server;
        net.code = fmt::format("{:06}", it.room);
        return press(he, dice.chance(25) ? NetRow::address : NetRow::join);
    }
    const bool has_server = !world.servers.empty() && world.servers.front().game == nullptr;
    if (!has_server || dice.chance(20)) return press(he, NetRow::host);
    net.address = to_text(world.servers.front().socket->address());
    press(he, dice.chance(70) ? NetRow::create : NetRow::address);
}

void use_room(Friend& he) {
    Dice& dice = world.dice;
    if (he.match() != nullptr) {
        he.state->controls.all.pressed[Controls::index(Control::enter)] = dice.chance(60);
        return;
    }
    const Act way = dice.chance(50) ? Act::left : Act::right;
    if (dice.chance(35)) return press(he, NetRow::race, way);
    constexpr NetRow rows[] = {NetRow::mode, NetRow::teams, NetRow::cube, NetRow::bots};
    if (he.net().owns_room() && dice.chance(40)) return press(he, rows[dice.below(4)], way);
    // Most wait for the others.
    if (he.net().room->members.size() == friends.size() || dice.chance(20)) press(he, NetRow::start);
}

void do_something(Friend& he) {
    Dice& dice = world.dice;
    const auto& rooms = he.net().rooms;
    world.running = he.machine;
    if (dice.chance(2)) return have_trouble(he);
    switch (he.net().screen) {
        case Screen::lobby: return enter_some_game(he);
        case Screen::rooms:
            if (rooms && !rooms->rooms.empty() && dice.chance(80))
                return press(he, NetRow::room, Act::enter, dice.next() % rooms->rooms.size());
            return press(he, dice.chance(50) ? NetRow::create : NetRow::back);
        case Screen::room: return use_room(he);
        case Screen::error: return press(he, NetRow::back);
        default: return;
    }
}

// ---- the servers

void trouble_some(Time from, Time to) {
    for (int i = world.dice.below(4); i > 0; --i)
        friends[world.dice.next() % friends.size()]->troubles.push_back(world.dice.between(from, to));
}

// Whoever was there all the time has seen the same end.
void compare(const Served& served, const qv_netplay::MatchEnded& match) {
    const auto* room = served.server->net().room(match.room);
    if (room == nullptr) return;
    const auto quiet = [&](const Friend& he) { return he.disturbed_until + 15 * second < world.now; };
    for (const auto& [seat, place] : room->places) {
        if (!place.player) continue;
        world.running = served.machine;
        const auto number = static_cast<std::size_t>(machine_at(*place.player));
        const Friend& he = *friends[number];
        const bool served_well = served.game == nullptr || quiet(*friends[static_cast<std::size_t>(served.machine)]);
        if (!quiet(he) || !served_well) continue;
        const auto seen = he.results.find(match.seed);
        ++counts["saw the end"];
        if (seen == he.results.end())
            fault("{} was there and has not seen how the battle ended, on the page {}", number, name_of(he.told));
        else if (seen->second != match.digest)
            fault("{} has seen another end of the battle", number);
    }
}

void step(Served& served) {
    world.running = served.machine;
    if (world.machines[served.machine].stands_until > world.now) return;
    auto& server = *served.server;
    server.step(world.now - served.since);
    for (const auto& event : std::exchange(server.events, {})) {
        tell("    server of {}: {}", served.machine, line_of(event));
        if (std::holds_alternative<qv_netplay::MatchStarted>(event)) trouble_some(world.now, world.now + 5 * second);
        if (const auto* it = std::get_if<qv_netplay::MatchEnded>(&event)) {
            ++counts["battles"];
            compare(served, *it);
            trouble_some(world.now, world.now + second);
        }
    }
    for (const auto& [code, room] : server.net().rooms())
        if (const auto* match = server.match(code);
            match != nullptr && match->sim.results && served.decided.insert(match->sim.seed).second)
            trouble_some(world.now, world.now + 3 * second);
    if (served.in_use != nullptr) *served.in_use = server.net().sessions() > 0 || !server.net().rooms().empty();
}

// ---- an evening

void run(Time most, bool quiet, const std::function<bool()>& done = {}) {
    for (const Time end = world.now + most; world.now < end && !(done && done());) {
        deliver();
        while (!world.builds.empty() && world.builds.begin()->first <= world.now)
            world.builds.extract(world.builds.begin()).mapped()();
        Time next = world.net.next();
        for (Served& served : world.servers) {
            step(served);
            next = std::min(next, std::max(served.server->next_deadline() + served.since,
                                           world.machines[served.machine].stands_until));
        }
        for (const auto& he : friends) {
            world.running = he->machine;
            const auto due = [&](Time at) { return at <= world.now; };
            if (quiet)
                he->troubles.clear();
            else if (due(world.machines[he->machine].stands_until) && std::erase_if(he->troubles, due) > 0)
                have_trouble(*he);
            const Time stands_until = world.machines[he->machine].stands_until;
            if (due(std::max(stands_until, he->next_frame))) {
                he->next_frame = world.now + he->frame_takes;
                if (!quiet && due(he->next_deed)) {
                    const bool hurries = world.dice.chance(20);
                    he->next_deed = world.now + world.dice.between(second / 50, (hurries ? second / 3 : 4 * second));
                    do_something(*he);
                }
                play_frame(*he);
            }
            next = std::min(next, std::max(he->next_frame, stands_until));
        }
        if (!world.builds.empty()) next = std::min(next, world.builds.begin()->first);
        world.now = std::min(end, std::max(next, world.now + 1000));
    }
}

void meet(const std::string& folder) {
    world = {.dice = {seed}};
    Dice& dice = world.dice;
    const int count = 2 + dice.below(dice.chance(10) ? 11 : 6);
    world.machines.resize(static_cast<std::size_t>(count) + 1);
    world.net = qv_net::test::BadNet({}, seed);
    if (dice.chance(60)) {
        world.running = count;
        world.servers.push_back(serve(qv_net::ipv4(0, 0, 0, 0, first_port), {}));
    }
    const int lines = dice.below(3);  // good, far away, bad
    for (int i = 0; i < count; ++i) {
        Machine& machine = world.machines[static_cast<std::size_t>(i)];
        machine.line.delay = dice.between(1'000, lines == 0 ? 2'000 : 45'000);
        if (lines == 2) machine.line = {machine.line.delay, dice.between(0, 30'000), dice.below(80), dice.below(20)};
        machine.builds_for = dice.between(second / 20, (dice.chance(80) ? 1 : 9) * second);
        auto& he = *friends.emplace_back(std::make_unique<Friend>());
        he.machine = i;
        if (dice.chance(60)) he.ticket = fmt::format("{}/{}/ticket", folder, i);
        he.frame_takes = second / (dice.chance(70) ? 30 : dice.chance(70) ? 60 : 12);
        he.next_deed = world.now + dice.between(0, static_cast<Time>(i + 1) * second);
        he.parts.insert(engine::app::Clock{});
        start_game(he);
    }
}

bool waits(const Friend& he) {
    const Screen screen = he.net().screen;
    return screen == Screen::connecting || screen == Screen::starting || screen == Screen::battle ||
           (screen == Screen::room && !he.state->session.has_link());
}

// Of one who broke down, a server may still keep an older place.
bool is_at(const Served& served, const Friend& he) {
    const auto& seen = *he.net().room;
    const auto* room = served.server->net().room(seen.room);
    const auto place = room != nullptr ? room->places.find(seen.own) : decltype(room->places.find(0)){};
    world.running = served.machine;
    return room != nullptr && place != room->places.end() && place->second.player &&
           machine_at(*place->second.player) == he.machine && seen.owner == room->owner &&
           seen.in_match == room->match.has_value() && seen.members.size() == room->players() &&
           seen.options == room->options;
}

void hold_party(const std::string& folder) {
    meet(folder);
    run(world.dice.between(40, 160) * second, false);

    tell("all is quiet");
    for (Machine& machine : world.machines) {
        machine.cut_until = machine.stands_until = 0;
        machine.line = {.delay = std::min<Time>(machine.line.delay, 25'000)};
    }
    const auto battles = [] {
        std::size_t all = 0;
        for (const Served& served : world.servers) all += served.server->matches();
        return all;
    };
    run(20 * second, true);
    run(240 * second, true, [&] { return battles() == 0; });
    if (battles() > 0) fault("a battle never ends");
    run(20 * second, true);
    run(125 * second, true, [] { return std::ranges::none_of(friends, [](const auto& he) { return waits(*he); }); });
    for (const auto& he : friends)
        if (waits(*he)) fault("{} waits for ever on the page {}", he->machine, name_of(he->told));
    const auto agrees = [](const auto& he) {
        return he->net().screen != Screen::room ||
               std::ranges::any_of(world.servers, [&](const Served& it) { return is_at(it, *he); });
    };
    run(second, true, [&] { return std::ranges::all_of(friends, agrees); });  // news may be on its way
    for (const auto& he : friends)
        if (!agrees(he)) fault("{} sees another room than his server", he->machine);

    tell("all go home");
    for (const auto& he : friends) leave(*he);
    run(second, true);
    for (const auto& he : friends)
        if (he->net().screen != Screen::lobby) leave(*he);
    run(3 * second, true);
    for (const auto& he : friends)
        if (he->net().screen != Screen::lobby) fault("{} can't leave the page {}", he->machine, name_of(he->told));
    const auto in_use = [] {
        return std::ranges::any_of(world.servers, [](const Served& it) {
            const auto& net = it.server->net();
            return it.game != nullptr || net.sessions() > 0 || !net.rooms().empty() || it.server->matches() > 0;
        });
    };
    run(200 * second, true, [&] { return !in_use(); });
    if (in_use()) fault("a server doesn't notice that all have gone");
    friends.clear();
    meetings.clear();
    world.servers.clear();
}

}  // namespace

int main(int count, char** words) {
    const auto number = [&](int at, std::uint64_t usual) {
        return count > at ? std::strtoull(words[at], nullptr, 10) : usual;
    };
    const std::uint64_t parties = number(1, 100), first = number(2, 1);
    tells = count > 3;
    qv_base::set_log_level("", qv_base::LogLevel::error);
    qv_base::add_log_sink([](qv_base::LogLevel, std::string_view, std::string_view line) { fault("{}", line); });
    std::signal(SIGABRT, [](int) { fault("the program breaks down"); });
    const std::string folder = std::filesystem::temp_directory_path() / fmt::format("party-{}", ::getpid());
    for (seed = first; seed < first + parties; ++seed) {
        hold_party(folder);
        std::filesystem::remove_all(folder);
    }
    for (const auto& [what, times] : counts) fmt::print("{:8} {}\n", times, what);
    fmt::print("{} parties, {} faults\n", parties, faults);
    return faults == 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}
