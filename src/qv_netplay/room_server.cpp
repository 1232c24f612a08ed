#include "qv_netplay/room_server.hpp"

#include <algorithm>
#include <array>
#include <fmt/format.h>

#include "qv_base/hash.hpp"
#include "qv_base/log.hpp"
#include "qv_match/names.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_netplay {
namespace {

constexpr qv_base::Log log{"qv_netplay::room_server"};

constexpr int most_datagrams = 1000;  // per step, so that a flood doesn't hold up the matches
constexpr int most_ticks = 120;       // per match and step, when it has to catch up
constexpr std::uint8_t most_lag = 20;
constexpr Time build_poll_interval = 5'000;
constexpr std::uint64_t match_seeds = 0x4D41544348534545;

RoomOptions options_of(const qv_net::Room& room, const RoomServerSettings& settings) {
    return RoomOptions::read(room.options, settings.bots);
}

std::vector<qv_net::RoomMember> members_of(const qv_net::Room& room) {
    std::vector<qv_net::RoomMember> members;
    for (const auto& [seat, place] : room.places)
        if (place.player) members.push_back({seat, place.race, place.name});
    return members;
}

}  // namespace

RoomServer::RoomServer(const RoomServerSettings& settings, Transport& transport, Workers* workers)
    : settings_(settings),
      transport_(transport),
      workers_(workers),
      net_(settings.net),
      seeds_(settings.net.seed ^ match_seeds) {}

std::size_t RoomServer::matches_without_room() const {
    return static_cast<std::size_t>(
        std::ranges::count_if(matches_, [&](const auto& match) { return !net_.room(match.first); }));
}

const Host* RoomServer::match(RoomCode room) const {
    const auto match = matches_.find(room);
    return match != matches_.end() && match->second.host ? &*match->second.host : nullptr;
}

// --- A step ---

std::error_code RoomServer::step(Time now) {
    const auto began = profiling_time();
    if (const auto error = receive(now)) return error;
    net_.poll(now);
    watch_rooms();
    handle_net_events(now);
    for (const auto code : deadlines_.take_due(now)) attempt(code, &RoomServer::advance, now);
    send();

    const auto took = profiling_time() - began;
    counters.longest_step_ns = std::max(counters.longest_step_ns, took);
    if (samples) samples->step_ns.push_back(qv_base::saturate<std::uint32_t>(took));
    return {};
}

// An exception ends only the match that it comes from.
void RoomServer::attempt(RoomCode code, void (RoomServer::*work)(RoomCode, Time), Time now) {
    try {
        (this->*work)(code, now);
    } catch (const std::exception& fault) {
        log.error("room {}: the match is broken off: {}", code, fault.what());
        if (matches_.contains(code)) return finish(code);
        net_.end_match(code, {});  // it may have been announced already
        net_.refuse_start(code, qv_net::RoomFault::bad_settings);
        events.push_back(StartRefused{code, fault.what()});
    }
}

Time RoomServer::next_deadline() const { return std::min(net_.next_deadline(), deadlines_.next()); }

std::error_code RoomServer::receive(Time now) {
    // One byte more, to notice datagrams that are too long.
    std::array<std::uint8_t, qv_net::most_datagram_bytes + 1> buffer;
    for (int i = 0; i < most_datagrams; ++i) {
        const auto received = transport_.receive(buffer);
        if (!received) return received.error();
        if (!*received) break;
        ++counters.received;
        counters.received_bytes += (*received)->size;
        net_.receive(now, (*received)->from, std::span(buffer).first((*received)->size));
    }
    return {};
}

void RoomServer::send() {
    for (const auto& mail : std::exchange(net_.outgoing, {})) transport_.send(mail);
}

void RoomServer::say_goodbye() {
    net_.close_all();
    send();
}

// --- Rooms ---

void RoomServer::watch_rooms() {
    if (seen_changes_ == net_.room_changes()) return;
    std::erase_if(known_, [&](const auto& known) {
        if (net_.room(known.first)) return false;
        events.push_back(RoomClosed{known.first});
        if (matches_.contains(known.first)) deadlines_.set(known.first, 0);  // nobody plays it any more
        return true;
    });
    for (const auto& [code, room] : net_.rooms()) watch_room(code, room);
    seen_changes_ = net_.room_changes();
}

void RoomServer::watch_room(RoomCode code, const qv_net::Room& room) {
    const bool is_new = !known_.contains(code);
    auto& known = known_[code];
    const auto options = options_of(room, settings_);
    const auto game = resolve(options, settings_.defaults, settings_.rules);
    net_.set_room_summary(code, summary_of(options, settings_.defaults), game.has_value());
    const auto unplayable = game ? std::string() : game.error();
    if (!game && known.unplayable != unplayable) events.push_back(Unplayable{code, unplayable});
    known.unplayable = unplayable;

    const auto* owner = room.owner_place();
    if (owner && !is_new && known.owner != room.owner) events.push_back(OwnerChanged{code, room.owner});
    if (owner) known.owner = room.owner;

    auto members = members_of(room);
    if (is_new)
        events.push_back(RoomCreated{code, !room.is_private, owner ? owner->name : std::string()});
    else if (members != known.members)
        events.push_back(PlayerCount{code, members.size()});
    known.members = std::move(members);
}

void RoomServer::handle_net_events(Time now) {
    while (!net_.events.empty()) {
        const auto event = std::move(net_.events.front());
        net_.events.pop_front();
        if (const auto* it = std::get_if<qv_net::PeerConnected>(&event)) events.push_back(ClientConnected{it->address});
        if (const auto* it = std::get_if<qv_net::PeerClosed>(&event))
            events.push_back(ClientLeft{it->address, it->reason});
        if (const auto* it = std::get_if<qv_net::StartRequested>(&event))
            attempt(it->room, &RoomServer::start_match, now);
        if (const auto* it = std::get_if<qv_net::SeatGone>(&event))
            events.push_back(SeatToBot{it->room, it->seat, it->tick});
        if (const auto* it = std::get_if<qv_net::SeatReturned>(&event)) {
            const auto match = matches_.find(it->room);
            if (match != matches_.end()) match->second.authority.player_returned(it->seat);
            events.push_back(
                SeatBack{it->room, it->seat, it->address, it->from_bot ? std::optional(it->tick) : std::nullopt});
        }
    }
}

// --- A match begins ---

void RoomServer::start_match(RoomCode code, Time now) {
    const auto refuse = [&](std::string reason) { events.push_back(StartRefused{code, std::move(reason)}); };
    if (matches_.size() >= settings_.max_matches) {
        net_.refuse_start(code, qv_net::RoomFault::too_many_rooms);
        return refuse(fmt::format("предел партий: {}", settings_.max_matches));
    }
    const auto* room = net_.room(code);
    if (!room) return refuse("нет такой комнаты");
    const auto options = options_of(*room, settings_);
    const auto game = resolve(options, settings_.defaults, settings_.rules);
    if (!game) {
        net_.refuse_start(code, qv_net::RoomFault::bad_settings);
        return refuse(game.error());
    }

    constexpr std::uint64_t largest = 9'999'999'999;  // that a player can type, to play the match again
    const auto seed = options.seed ? *options.seed : 1 + qv_base::mix64(seeds_ += qv_base::splitmix_step) % largest;
    const auto members = members_of(*room);
    const auto spec = room_match_spec(seed, members, options.pilot, *game, settings_.rules);
    const auto bytes = spec.to_bytes();
    qv_base::Fnv1a hash;
    hash.bytes(bytes);
    if (const auto fault = net_.start_match(code, {bytes, hash.value, settings_.input_delay}, now))
        return refuse(std::string(name_of(*fault)));

    const auto& started = *net_.room(code)->match;
    const auto names = name_seed(started.start_at, seed);
    RoomMatch match{.build = MatchBuild(spec, settings_.rules, names, workers_),
                    .authority = Authority({.room = code,
                                            .seats = started.seats,
                                            .state_interval = settings_.net.state_interval,
                                            .visibility = settings_.visibility}),
                    .game = *game,
                    .bots = options.pilot,
                    .seed = seed};
    MatchStarted event{.room = code,
                       .mode = std::string(settings_.rules.config->modes.key(game->mode)),
                       .cube = game->cube,
                       .seed = seed,
                       .lead = started.lead};
    match.players =
        static_cast<std::size_t>(std::ranges::count_if(spec.seats, [](const auto& seat) { return !seat.is_bot(); }));
    match.bot_seats = spec.seats.size() - match.players;
    event.players = match.players;
    event.bots = match.bot_seats;
    for (const auto& member : members)
        if (!member.name.empty()) match.names.emplace_back(member.seat, member.name);
    const auto called = qv_match::seat_names(qv_match::draw_bot_names(names, spec.seats.size()), match.names);
    for (std::size_t seat = 0; seat < spec.seats.size(); ++seat)
        if (!spec.seats[seat].is_bot()) event.names.push_back(called[seat]);
    matches_.insert_or_assign(code, std::move(match));
    deadlines_.set(code, started.start_at);
    ++counters.matches_started;
    events.push_back(std::move(event));
}

// --- … and goes on ---

void RoomServer::advance(RoomCode code, Time now) {
    auto& match = matches_.at(code);
    const auto* room = net_.room(code);
    if (!room || !room->match) return finish(code);
    const auto started = *room->match;

    if (match.ended_at) {
        if (now >= qv_net::later(*match.ended_at, settings_.linger)) return finish(code);
        match.authority.send_match(*match.host, net_);  // results included, to players who return only now
        // Stamped with the tick that would be due, or clients would take it for an old state.
        const auto due = qv_net::ticks_due(started.start_at, now, settings_.net.max_tick);
        if (due >= match.authority.next_state()) match.authority.update_players(*match.host, net_, due);
        return schedule(code, now);
    }
    if (!match.host && match.build.ready()) {
        auto built = match.build.take();
        if (!built) {
            net_.refuse_start(code, qv_net::RoomFault::bad_settings);
            events.push_back(StartRefused{code, built.error()});
            return finish(code);
        }
        match.host = std::move(*built);
        match.host->name_seats(name_seed(started.start_at, match.seed), match.names);
        match.authority.bind(*match.host);
    }
    if (!match.host) return deadlines_.set(code, now + build_poll_interval);
    if (!play_ticks(code, match, started, now)) match.ended_at = now;
    schedule(code, now);
}

// False once the match is over.
bool RoomServer::play_ticks(RoomCode code, RoomMatch& match, const qv_net::RoomMatch& started, Time now) {
    auto& sim = match.host->sim;
    seat_players(code, match);
    match.authority.send_match(*match.host, net_);
    const auto due = qv_net::ticks_due(started.start_at, now, settings_.net.max_tick);
    for (int i = 0; i < most_ticks && sim.tick < due && !sim.results; ++i) play_tick(code, match, started, now);
    count(match.authority);
    return !sim.results && sim.tick < settings_.net.max_tick;
}

void RoomServer::play_tick(RoomCode code, RoomMatch& match, const qv_net::RoomMatch& started, Time now) {
    auto& host = *match.host;
    const Tick tick = host.sim.tick;
    const auto& places = net_.room(code)->places;
    for (const auto& seat : match.authority.seats()) {
        const auto place = places.find(seat.number);
        if (place == places.end()) continue;
        // When a command is late, the previous one is repeated without its single presses.
        const auto command = net_.take_input(code, seat.number, tick);
        host.put_input(seat.number, tick, command ? *command : qv_net::held(place->second.last_command));
        host.sim.fighters[seat.fighter].lag = std::min(net_.report(code, seat.number).view_delay, most_lag);
    }
    match.authority.before_tick(host.sim);

    const auto late = qv_net::since(qv_net::tick_time(started.start_at, tick), clock ? std::max(clock(), now) : now);
    const auto began = profiling_time();
    host.step();
    match.authority.after_tick(host, net_);
    const auto took = profiling_time() - began;

    ++counters.ticks;
    counters.late_ticks += late > qv_net::duration_of_ticks(1);
    counters.most_late = std::max(counters.most_late, late);
    counters.last_tick_ns = took;
    counters.longest_tick_ns = std::max(counters.longest_tick_ns, took);
    counters.all_ticks_ns += took;
    if (samples) {
        samples->tick_ns.push_back(qv_base::saturate<std::uint32_t>(took));
        samples->late_us.push_back(qv_base::saturate<std::uint32_t>(late));
    }
}

// Bots play for those who are gone, until they come back.
void RoomServer::seat_players(RoomCode code, RoomMatch& match) {
    auto& host = *match.host;
    const auto& places = net_.room(code)->places;
    for (const auto& seat : match.authority.seats()) {
        const auto place = places.find(seat.number);
        const bool bot = place == places.end() || place->second.bot;
        if (bot == (host.brains[seat.fighter] != nullptr)) continue;
        ++(bot ? match.to_bots : match.returned);
        if (bot)
            host.hand_to_bot(seat.number, match.bots);
        else
            host.take_back(seat.number);
        match.authority.seat_changed(seat.number, !bot, host, net_);
    }
}

void RoomServer::schedule(RoomCode code, Time now) {
    const auto& match = matches_.at(code);
    const auto start = net_.room(code)->match->start_at;
    if (!match.ended_at) return deadlines_.set(code, qv_net::tick_time(start, match.host->sim.tick));
    const auto next_state = match.authority.next_state();
    const auto over = qv_net::later(*match.ended_at, settings_.linger);
    const auto state = next_state < settings_.net.max_tick ? qv_net::tick_time(start, next_state) : over;
    deadlines_.set(code, std::max(std::min(over, state), now + 1));
}

void RoomServer::finish(RoomCode code) {
    const auto ended = matches_.extract(code);
    if (ended.empty()) return;
    const auto& match = ended.mapped();
    deadlines_.remove(code);

    MatchEnded event{.room = code,
                     .seed = match.seed,
                     .players = match.players,
                     .bots = match.bot_seats,
                     .to_bots = match.to_bots,
                     .returned = match.returned};
    if (match.host) event.ticks = match.host->sim.tick;
    if (match.host && match.host->sim.results) {
        const auto& results = *match.host->sim.results;
        event.finished = true;
        event.digest = results_digest(results);
        if (results.winner) {
            event.winner = match.host->seat_of(*results.winner);
            event.winner_name = match.host->name_of(*results.winner);
        }
    }
    net_.end_match(code,
                   {.finished = event.finished, .winner = event.winner, .tick = event.ticks, .digest = event.digest});
    ++counters.matches_ended;
    events.push_back(std::move(event));
}

void RoomServer::count(Authority& authority) {
    const auto told = std::exchange(authority.counters, {});
    counters.told.states += told.states;
    counters.told.news += told.news;
    counters.told.matches += told.matches;
}

}  // namespace qv_netplay
