#include "qv_game/party.hpp"

#include "engine/app/clock.hpp"
#include "own_folder.hpp"
#include "qv_game/battle/matches.hpp"
#include "qv_game/menu/network/net_step.hpp"
#include "qv_game/net/net_play.hpp"
#include "qv_game/net/session_step.hpp"
#include "qv_netplay/room_options.hpp"
#include "qv_netplay/world.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game::test {
namespace {

using qv_net::Address, qv_net::second, qv_net::Time;
using qv_netplay::test::World, qv_netplay::test::WorldMachine;
using qv_show::NetRow;
using Screen = NetGame::Screen;

// Rules for longer battles, which leave time to go and come back.
const Rules& usual_rules() {
    static const Rules it = std::make_shared<const qv_match::RuleSet>(qv_netplay::short_match_rules());
    return it;
}

constexpr std::string_view name_of(Screen screen) {
    constexpr std::string_view names[] = {"lobby", "rooms", "connecting", "room", "starting", "battle", "error"};
    return names[static_cast<std::size_t>(screen)];
}

// A server that belongs to none of the friends.
struct Dedicated : qv_netplay::Service {
    Dedicated(WorldMachine& machine, const Rules& rules, qv_netplay::Transport& socket)
        : server({.rules = *rules,
                  .net = {.start_delay = 3 * second,
                          .identity = qv_netplay::identity_of(*rules),
                          .seed = machine.random(),
                          .key = {{machine.random(), machine.random()}}}},
                 socket, &machine) {}
    std::optional<Time> step(Time now) override {
        server.step(now);
        server.events.clear();
        return server.next_deadline();
    }
    qv_netplay::RoomServer server;
};

const qv_netplay::RoomServer& server_of(const qv_netplay::Service& service) {
    if (const auto* hosted = dynamic_cast<const HostedGame*>(&service)) return hosted->server();
    return dynamic_cast<const Dedicated&>(service).server;
}

struct Friend {
    int number = 0;
    std::shared_ptr<WorldMachine> machine;
    std::string ticket;
    engine::ecs::World parts;
    engine::ecs::Reader reader;
    std::unique_ptr<ClientState> state;
    Time next_frame = 0, next_deed = 0, frame_takes = second / 30;
    Time disturbed_until = 0;              // by what he did, or what happened to him
    bool until_next_time = false;          // that a battle begins or ends
    bool returns = false;                  // to his seat
    Time starts_at = qv_net::no_deadline;  // the next battle, if he may
    bool reads_results = false;
    std::uint64_t refused = 0;  // by the copy of the match
    Time in_step_at = 0;        // the last time that he was in step with his battle
    std::vector<Time> troubles;
    std::map<std::uint64_t, std::uint64_t> results;  // that he saw, by the seeds of the matches
    Screen told = Screen::lobby;

    void disturb(Time until) { disturbed_until = std::max(disturbed_until, until); }
    NetGame& net() const { return state->menu.choices.net; }
    const NetMatch* match() const { return state->battle ? std::get_if<NetMatch>(&state->battle->match) : nullptr; }
    bool waits() const {
        const Screen screen = net().screen;
        return screen == Screen::connecting || screen == Screen::starting || screen == Screen::battle ||
               (screen == Screen::room && !state->session.has_link());
    }
};

// What everybody knows of a match at the same tick, however slow their connection is.
std::uint64_t common_digest(const qv_sim::sim::Sim& sim) {
    qv_base::Fnv1a digest;
    for (const auto orientation : sim.cube.blocks()) digest.byte(orientation);
    digest.bytes(sim.lit.bytes());
    digest.byte(sim.darkened);
    for (const auto& fighter : sim.fighters) {
        digest.byte(static_cast<std::uint8_t>(fighter.race));
        digest.byte(static_cast<std::uint8_t>(fighter.team));
    }
    return digest.value;
}

class Party {
  public:
    Party(std::uint64_t seed, bool tells);
    Evening hold();

  private:
    struct Meeting {
        std::string server;
        qv_net::RoomCode room = 0;
    };
    struct Watched {  // a match on a server
        std::uint64_t seed = 0;
        std::optional<std::uint64_t> end;  // its results
        Time ended_at = 0;
        std::vector<const Friend*> players;  // who were there then
    };

    template <class... Parts>
    void tell(fmt::format_string<Parts...> text, Parts&&... parts) const {
        if (tells_) fmt::print("{:9.3f} {}\n", seconds(), fmt::format(text, std::forward<Parts>(parts)...));
    }
    template <class... Parts>
    void fault(fmt::format_string<Parts...> text, Parts&&... parts) {
        const std::string what = fmt::format(text, std::forward<Parts>(parts)...);
        evening_.faults.push_back(fmt::format("party {} at {:.1f} s: {}", world_.seed, seconds(), what));
        tell("FAULT: {}", what);
    }
    double seconds() const { return static_cast<double>(world_.now) / 1e6; }

    void start_server();
    void start_game(Friend& he);
    void play_frame(Friend& he);
    void follow_return(Friend& he);
    void press(Friend& he, NetRow row, Act act = Act::enter, std::size_t index = 0);
    void leave(Friend& he);
    void have_trouble(Friend& he);
    const qv_net::Room* room_of(const Meeting& meeting) const;
    void enter_some_game(Friend& he);
    void use_room(Friend& he);
    void do_something(Friend& he);

    void something_happens(Time within);
    const Friend* friend_at(const WorldMachine& server, const Address& address) const;
    const Friend* host_of(const WorldMachine& server) const { return friend_at(server, qv_net::ipv4(127, 0, 0, 1, 0)); }
    void watch(const WorldMachine& machine, const qv_netplay::RoomServer& server);
    std::vector<const Friend*> players(const WorldMachine& machine, const qv_net::Room& room) const;
    void compare(const WorldMachine& machine, const Watched& match);
    bool in_step(const Friend& he) const;
    bool agrees(const Friend& he);
    void run(Time most, bool quiet, const std::function<bool()>& done = {});
    void each_server(const auto& look) const {
        for (const auto& machine : world_.machines)
            for (const auto* service : machine->services()) look(*machine, server_of(*service));
    }

    Evening evening_;
    bool tells_;
    World world_;
    Dice dice_;
    Rules rules_;
    OwnFolder folder_;
    std::shared_ptr<qv_netplay::Service> dedicated_;
    bool server_crashes_ = false;
    std::map<std::pair<std::uint64_t, Tick>, std::uint64_t> common_;  // digests, by match and tick
    std::vector<std::unique_ptr<Friend>> friends_;
    std::vector<Meeting> meetings_;  // that friends tell each other
    std::map<std::pair<const qv_netplay::RoomServer*, qv_net::RoomCode>, Watched> matches_;
};

// ---- the friends

Party::Party(std::uint64_t seed, bool tells)
    : tells_(tells), world_(seed), dice_{seed}, rules_(seed % 16 == 15 ? usual_rules() : quick_rules()) {
    const int count = 2 + dice_.below(dice_.chance(10) ? 11 : 6);
    const int lines = dice_.below(3);  // good, far away, bad
    for (int i = 0; i < count; ++i) {
        auto& he = *friends_.emplace_back(std::make_unique<Friend>());
        he.number = i;
        he.machine = world_.add_machine();
        world_.names[fmt::format("home-{}", i + 1)] = he.machine->address();
        he.machine->line = {.delay = dice_.between(1'000, lines == 0 ? 2'000 : 45'000)};
        if (lines == 2)
            he.machine->line = {he.machine->line.delay, dice_.between(0, 30'000), dice_.below(80), dice_.below(20)};
        he.machine->work_duration = dice_.between(second / 20, (dice_.chance(80) ? 1 : 9) * second);
        if (dice_.chance(60)) he.ticket = folder_.path / std::to_string(i) / "ticket";
        he.frame_takes = second / (dice_.chance(70) ? 30 : dice_.chance(70) ? 60 : 12);
        he.next_deed = world_.now + dice_.between(0, static_cast<Time>(i + 1) * second);
        he.parts.insert(engine::app::Clock{});
        start_game(he);
    }
    world_.add_machine();
    for (const auto& machine : world_.machines) {
        machine->clock = dice_.between(0, 100'000 * second);
        machine->drift = dice_.between(0, 200);
    }
    if (dice_.chance(60)) start_server();
}

void Party::start_server() {
    WorldMachine& machine = *world_.machines.back();
    machine.crash(dedicated_);
    dedicated_ = *machine.serve(machine.address(first_port), [&](qv_netplay::Transport& socket) {
        return std::make_unique<Dedicated>(machine, rules_, socket);
    });
}

void Party::start_game(Friend& he) {
    he.state.reset();
    SessionOptions options{.rules = rules_, .machine = he.machine, .ticket = he.ticket};
    options.autopilot = qv_match::Pilot::Easy;
    he.state = std::make_unique<ClientState>(ClientState{.launch = {.rules = rules_, .run = cli::Play{.menu = true}},
                                                         .hud_images = {},
                                                         .session = Session(std::move(options)),
                                                         .applied = {.levels = Levels{}}});
    Menu& menu = he.state->menu;
    menu.choices.machine = he.machine;
    menu.choices.rules = rules_;
    menu.choices.settings.own_network = true;
    menu.pages = {MainList{}, NetworkPage{}};
    he.net().seats = static_cast<std::uint8_t>(dice_.chance(70) ? 12 : 2 + dice_.below(8));
}

void Party::play_frame(Friend& he) {
    ClientState& state = *he.state;
    const engine::ecs::View view(he.parts, he.reader);
    step_session(state, view);
    for (const NetNotice& notice : state.session.notices) {
        const auto* refused = std::get_if<qv_net::RoomError>(&notice);
        if (std::holds_alternative<BadBattle>(notice) || (refused && refused->fault == qv_net::RoomFault::bad_settings))
            fault("{} hears that the battle can't be played", he.number);
    }
    follow_session(state, view);
    carry_out(state, view);
    he.reader.apply(he.parts);
    if (state.battle) state.battle->events.clear();
    state.controls = {};
    const auto* sim = he.match() ? he.match()->sim() : nullptr;
    if (std::exchange(he.reads_results, sim && sim->results) && he.match() && !sim)
        fault("{} sees no results while the next battle is built", he.number);
    if (sim) {
        if (sim->results) he.results[sim->seed] = qv_netplay::results_digest(*sim->results);
        const auto* copy = he.match()->play->player.replica();  // none while the next battle is built
        const auto refused = copy ? copy->counters.refused : 0;
        if (refused > std::exchange(he.refused, refused))
            fault("{} makes no sense of what the server tells at tick {}", he.number, sim->tick);
        const auto digest = common_digest(*sim);
        if (!sim->results && common_.try_emplace({sim->seed, sim->tick}, digest).first->second != digest)
            fault("{} sees another match at its tick {}", he.number, sim->tick);
    }
    if (in_step(he)) he.in_step_at = world_.now;
    if (world_.now > he.in_step_at + 5 * second) {  // it takes three to notice that a connection is lost
        fault("{} doesn't find back into his battle", he.number);
        he.in_step_at = world_.now;
    }
    follow_return(he);
    const NetGame& net = he.net();
    if (net.screen == he.told) return;
    he.told = net.screen;
    if (he.told == Screen::room && he.match() && state.menu.main())
        fault("{} has the room's page over the results", he.number);
    if (he.told == Screen::connecting) he.disturb(world_.now);
    ++evening_.counts[fmt::format("on the page: {}", name_of(he.told))];
    tell("{}: {} {}{}", he.number, name_of(he.told), net.message, he.told == Screen::error ? net.error.front() : "");
    if (he.told != Screen::room || !net.owns_room()) return;
    meetings_.push_back({net.hosted ? to_text(he.machine->address(*net.hosted)) : net.server, net.room->room});
}

// The others may start the next battle just as he takes his seat back, and he may hear of that before he has the seat.
void Party::follow_return(Friend& he) {
    const auto* link = he.match() ? &he.match()->play->player.link : nullptr;
    const bool returns = link && link->returning() && link->phase() == qv_net::Client::Phase::connected;
    if (std::exchange(he.returns, returns) || !returns) return;
    if (dice_.chance(50)) he.disturbed_until = he.machine->cut_until = world_.now + dice_.between(0, second / 3);
    for (const auto& other : friends_) other->starts_at = world_.now + dice_.between(0, second / 5);
}

// On the page in front, if it has such a row.
void Party::press(Friend& he, NetRow row, Act act, std::size_t index) {
    Menu& menu = he.state->menu;
    auto* page = menu.open() ? std::get_if<NetworkPage>(&menu.pages.back()) : nullptr;
    const auto there = [&](const NetworkPage& it) { return it.row == row && it.index == index; };
    if (page == nullptr || std::ranges::none_of(rows_of(menu.choices), there)) return;
    *page = {.row = row, .index = index};
    tell("{} presses row {}", he.number, static_cast<int>(row));
    std::ranges::move(menu.take(Action{act}).requests, std::back_inserter(he.state->requests));
}

void Party::leave(Friend& he) {
    he.disturb(world_.now);
    if (he.match() == nullptr) return press(he, he.net().screen == Screen::room ? NetRow::leave : NetRow::back);
    tell("{} leaves the battle", he.number);
    he.state->requests.push_back(LeaveMatch{});
}

void Party::have_trouble(Friend& he) {
    enum Kind : std::uint8_t { cut, hangs, sleeps, moves, crashes, leaves };
    constexpr std::string_view names[] = {"has no line", "stands still", "sleeps",
                                          "has moved",   "breaks down",  "leaves"};
    const auto kind = Kind(dice_.below(std::size(names)));
    WorldMachine& machine = *he.machine;
    ++evening_.counts[fmt::format("trouble: {}", names[kind])];
    if (!he.net().offer) machine.calendar = dice_.between(0, 3600 * second);  // which ends offers
    if (kind <= sleeps) {
        const Time until = world_.now + dice_.between(second / 20, (dice_.chance(90) ? 12 : 150) * second);
        (kind == cut ? machine.cut_until : machine.stands_until) = until;
        machine.sleeps = kind == sleeps;
        he.disturb(until);
        he.until_next_time = dice_.chance(40);
        return tell("{} {} for {:.1f} s", he.number, names[kind], static_cast<double>(until - world_.now) / 1e6);
    }
    if (kind == moves) {
        ++(dice_.chance(50) ? machine.network : machine.router);
        he.disturb(world_.now);
        return tell("{} has moved", he.number);
    }
    he.next_deed = world_.now + dice_.between(second / 50, 2 * second);
    if (kind == leaves && he.net().screen != Screen::lobby) return leave(he);
    tell("{} breaks down", he.number);
    he.disturb(world_.now);
    machine.crash(he.state);
    start_game(he);
    he.until_next_time = dice_.chance(50);
    if (he.until_next_time) he.next_deed = world_.now + 20 * second;
}

const qv_net::Room* Party::room_of(const Meeting& meeting) const {
    const qv_net::Room* found = nullptr;
    each_server([&](const auto&, const auto& server) {
        if (const auto* room = server.net().room(meeting.room)) found = room;
    });
    return found;
}

void Party::enter_some_game(Friend& he) {
    NetGame& net = he.net();
    net.closed = dice_.chance(30);
    if (net.searches && net.offer && !he.state->session.ticket())
        fault("{} is offered a battle that he has left", he.number);
    if (net.offer && dice_.chance(70)) return press(he, NetRow::rejoin);
    std::erase_if(meetings_, [&](const Meeting& it) { return !room_of(it) && dice_.chance(70); });
    if (!meetings_.empty() && dice_.chance(85)) {
        const Meeting& it = dice_.chance(80) ? meetings_.back() : dice_.one_of(meetings_);
        if (const auto* room = room_of(it); room && room->match && dice_.chance(70)) return;  // he waits
        net.address = it.server;
        if (dice_.chance(10)) net.address.replace(0, std::string_view("10.0.0.").size(), "home-");
        net.code = fmt::format("{:06}", it.room);
        return press(he, dice_.chance(25) ? NetRow::address : NetRow::join);
    }
    if (!net.found.empty() && dice_.chance(40))
        return press(he, NetRow::game, Act::enter, dice_.next() % net.found.size());
    if (!dedicated_ || dice_.chance(20)) return press(he, NetRow::host);
    net.address = to_text(world_.machines.back()->address(first_port));
    press(he, dice_.chance(70) ? NetRow::create : NetRow::address);
}

void Party::use_room(Friend& he) {
    if (he.match() != nullptr) {
        he.state->controls.all.pressed[Controls::index(Control::enter)] = dice_.chance(60);
        return;
    }
    const Act way = dice_.chance(50) ? Act::left : Act::right;
    if (dice_.chance(35)) return press(he, NetRow::race, way);
    constexpr NetRow rows[] = {NetRow::mode, NetRow::teams, NetRow::bots};
    // Large Cubes take long.
    if (he.net().owns_room() && dice_.chance(40))
        return press(he, dice_.chance(8) ? NetRow::cube : dice_.one_of(rows), way);
    // Most wait for the others.
    if (he.net().room->members.size() == friends_.size() || dice_.chance(20)) press(he, NetRow::start);
}

void Party::do_something(Friend& he) {
    const auto& rooms = he.net().rooms;
    if (dice_.chance(2)) return have_trouble(he);
    switch (he.net().screen) {
        case Screen::lobby: return enter_some_game(he);
        case Screen::rooms:
            if (rooms && !rooms->rooms.empty() && dice_.chance(80))
                return press(he, NetRow::room, Act::enter, dice_.next() % rooms->rooms.size());
            return press(he, dice_.chance(50) ? NetRow::create : NetRow::back);
        case Screen::room: return use_room(he);
        case Screen::error: return press(he, NetRow::back);
        default: return;
    }
}

// ---- the servers

// A battle begins, is decided or is over: the worst moment for anything else.
void Party::something_happens(Time within) {
    if (dice_.chance(2)) server_crashes_ = true;
    for (int i = dice_.below(4); i > 0; --i)
        dice_.one_of(friends_)->troubles.push_back(world_.now + dice_.between(0, within));
    for (const auto& he : friends_) {
        if (!std::exchange(he->until_next_time, false)) continue;
        const Time back = world_.now + dice_.between(0, 3 * second);
        he->next_deed = std::min(he->next_deed, back);
        if (he->disturbed_until <= world_.now) continue;
        he->disturbed_until = back;
        for (Time* end : {&he->machine->cut_until, &he->machine->stands_until})
            *end = std::min(*end, he->disturbed_until);
    }
}

const Friend* Party::friend_at(const WorldMachine& server, const Address& address) const {
    const auto machine = [&](const auto& he) { return he->machine->reaches(server, address); };
    const auto found = std::ranges::find_if(friends_, machine);
    return found != friends_.end() ? found->get() : nullptr;
}

void Party::watch(const WorldMachine& machine, const qv_netplay::RoomServer& server) {
    for (const auto& [code, room] : server.net().rooms()) {
        const auto* host = server.match(code);
        auto known = matches_.find({&server, code});
        if (known != matches_.end() && (!host || host->sim.seed != known->second.seed)) {
            compare(machine, known->second);
            matches_.erase(known);
            something_happens(second);
        }
        if (!host) continue;
        const auto [match, begins] = matches_.try_emplace({&server, code}, Watched{.seed = host->sim.seed});
        if (begins) something_happens(5 * second);
        common_.try_emplace({host->sim.seed, host->sim.tick}, common_digest(host->sim));
        if (!host->sim.results || match->second.end) continue;
        match->second.end = qv_netplay::results_digest(*host->sim.results);
        match->second.ended_at = world_.now;
        match->second.players = players(machine, room);
        something_happens(3 * second);
    }
}

// Whether he acts in his battle and sees it as it is, unless something keeps him or his server from that.
bool Party::in_step(const Friend& he) const {
    constexpr Tick moment = 120;
    const auto* own = he.match() ? he.match()->sim() : nullptr;
    if (!own || own->results || he.told != Screen::battle || he.disturbed_until >= world_.now) return true;
    bool in_step = true;
    each_server([&](const auto& machine, const auto& server) {
        if (std::max(machine.cut_until, machine.stands_until) >= world_.now) return;
        if (!machine.reaches(*he.machine, he.match()->play->player.link.server())) return;
        for (const auto& [code, room] : server.net().rooms()) {
            const auto* match = server.match(code);
            if (!match || match->sim.seed != own->seed || match->sim.results) continue;
            const Tick tick = match->sim.tick;
            const auto is_his = [&](const auto& it) {
                const auto& [seat, place] = it;
                return place.player && friend_at(machine, *place.player) == &he &&
                       tick < place.taken.value_or(0) + moment;
            };
            in_step =
                own->tick < tick + moment && tick < own->tick + moment && std::ranges::any_of(room.places, is_his);
        }
    });
    return in_step;
}

// The friends whom nothing keeps from seeing the whole match.
std::vector<const Friend*> Party::players(const WorldMachine& machine, const qv_net::Room& room) const {
    const auto is_well = [&](const Friend* he) {
        return he && he->disturbed_until + he->machine->work_duration + 5 * second < world_.now;
    };
    std::vector<const Friend*> all;
    const Friend* host = host_of(machine);
    if (host && !is_well(host)) return all;
    for (const auto& [seat, place] : room.places)
        if (const Friend* he = place.player ? friend_at(machine, *place.player) : nullptr; is_well(he))
            all.push_back(he);
    return all;
}

// A match is over for good.
void Party::compare(const WorldMachine& machine, const Watched& match) {
    ++evening_.counts["battles"];
    const Friend* host = host_of(machine);
    if (host && host->disturbed_until >= match.ended_at) return;
    for (const Friend* he : match.players) {
        if (he->disturbed_until >= match.ended_at) continue;
        ++evening_.counts["saw the end"];
        const auto seen = he->results.find(match.seed);
        if (seen == he->results.end())
            fault("{} was there and has not seen how the battle ended, on the page {}", he->number, name_of(he->told));
        else if (seen->second != *match.end)
            fault("{} has seen another end of the battle", he->number);
    }
}

// ---- the evening

void Party::run(Time most, bool quiet, const std::function<bool()>& done) {
    for (const Time end = world_.now + most; world_.now < end && !(done && done());) {
        world_.step();
        each_server([&](const auto& machine, const auto& server) { watch(machine, server); });
        if (std::exchange(server_crashes_, false) && dedicated_ && !quiet) {
            tell("the server breaks down, and begins anew");
            start_server();
            for (const auto& he : friends_) he->disturb(world_.now);
        }
        Time next = world_.next();
        for (const auto& it : friends_) {
            Friend& he = *it;
            const auto due = [&](Time at) { return at <= world_.now; };
            if (quiet) {
                he.troubles.clear();
            } else if (!he.machine->stands() && std::erase_if(he.troubles, due) > 0) {
                have_trouble(he);
                he.next_frame = world_.now;  // what he pressed takes effect before he can press anything else
            }
            if (!he.machine->stands() && due(he.next_frame)) {
                he.next_frame = world_.now + he.frame_takes;
                if (!quiet && due(he.next_deed)) {
                    const bool hurries = dice_.chance(20);
                    he.next_deed = world_.now + dice_.between(second / 50, hurries ? second / 3 : 4 * second);
                    do_something(he);
                }
                if (!quiet && due(he.starts_at)) {
                    he.starts_at = qv_net::no_deadline;
                    press(he, NetRow::start);
                }
                play_frame(he);
            }
            next = std::min(next, std::max(he.next_frame, he.machine->stands_until));
        }
        world_.now = std::min(end, next);
    }
}

// After his program crashed, a server may still have him in an older place.
bool Party::agrees(const Friend& he) {
    if (he.net().screen != Screen::room) return true;
    const auto& seen = *he.net().room;
    bool found = false;
    each_server([&](const auto& machine, const auto& server) {
        const auto* room = server.net().room(seen.room);
        const auto place = room ? room->places.find(seen.own) : decltype(room->places.end()){};
        found |= room && place != room->places.end() && place->second.player &&
                 friend_at(machine, *place->second.player) == &he && seen.owner == room->owner &&
                 seen.in_match == room->match.has_value() && seen.members.size() == room->players() &&
                 seen.options == room->options;
    });
    return found;
}

Evening Party::hold() {
    run(dice_.between(40, 160) * second, false);

    tell("all is quiet");
    for (const auto& machine : world_.machines) {
        machine->cut_until = machine->stands_until = 0;
        machine->line = {.delay = std::min<Time>(machine->line.delay, 25'000)};
    }
    const auto sum = [&](auto what) {
        std::size_t all = 0;
        each_server([&](const auto&, const auto& server) { all += what(server); });
        return all;
    };
    const auto battles = [&] { return sum([](const auto& server) { return server.matches(); }); };
    run(20 * second, true);
    run(240 * second, true, [&] { return battles() == 0; });
    if (battles() > 0) fault("a battle never ends");
    run(20 * second, true);
    run(125 * second, true, [&] { return std::ranges::none_of(friends_, [](const auto& he) { return he->waits(); }); });
    run(second, true, [&] { return std::ranges::all_of(friends_, [&](const auto& he) { return agrees(*he); }); });
    for (const auto& he : friends_) {
        if (he->waits()) fault("{} waits for ever on the page {}", he->number, name_of(he->told));
        if (!agrees(*he)) fault("{} sees another room than his server", he->number);
    }

    tell("all go home");
    for (const auto& he : friends_) leave(*he);
    run(second, true);
    for (const auto& he : friends_)
        if (he->net().screen != Screen::lobby) leave(*he);
    run(3 * second, true);
    for (const auto& he : friends_)
        if (he->net().screen != Screen::lobby) fault("{} can't leave the page {}", he->number, name_of(he->told));
    const auto in_use = [&] {
        return sum([](const auto& server) {
            return server.net().sessions() + server.net().rooms().size() + server.matches();
        });
    };
    const auto hosted = [&] { return sum([](const auto&) { return 1; }) > (dedicated_ ? 1 : 0); };
    run(200 * second, true, [&] { return in_use() == 0 && !hosted(); });
    if (in_use() > 0 || hosted()) fault("a server doesn't notice that all have gone");
    return std::move(evening_);
}

}  // namespace

Evening hold_party(std::uint64_t seed, bool tells) { return Party(seed, tells).hold(); }

}  // namespace qv_game::test
