#include <gtest/gtest.h>
#include <pthread.h>

#include "qv_netplay/gathering.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/ultimates.hpp"
#include "qv_sim/geom/shape.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/items.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/state/digest.hpp"

namespace qv_netplay::test {
namespace {

TEST(NetPlay, AWholeMatchOverABadLine) {
    Gathering game(bad_line, {.rules = short_match_rules()});
    const auto room = game.fill_room(3);
    game.run(15 * second);
    ASSERT_TRUE(game.server.match(room));
    for (const auto& guest : game.guests) {
        const auto& match = *guest.player->match();
        EXPECT_NEAR(match.sim.tick, game.server.match(room)->sim.tick, 15);
        EXPECT_EQ(match.seat_names, game.server.match(room)->seat_names);
    }
    game.log();
    // Guests hear fuses burn down, and the end.
    std::map<std::uint32_t, Tick> fuses;
    int blasts = 0, ends = 0;
    for (auto& guest : game.guests)
        guest.on_tick = [&](const Guest& it) {
            const auto& match = *it.player->match();
            const auto own = it.player->replica()->own();
            for (const auto& event : match.events) {
                ends += std::holds_alternative<sim::MatchEnded>(event);
                const auto* blast = std::get_if<sim::GrenadeExploded>(&event);
                const auto fuse = blast && blast->fighter != own ? fuses.find(blast->number) : fuses.end();
                if (fuse == fuses.end()) continue;
                EXPECT_NEAR(match.sim.tick, fuse->second, 10);
                ++blasts;
            }
            for (const auto* grenades : {&match.sim.flying, &match.sim.lying})
                for (const auto& grenade : *grenades)
                    if (grenade.owner != own) fuses[grenade.number] = grenade.blast_at;
        };
    for (int i = 0; i < 600 && game.server.matches() > 0; ++i) game.run(second);
    const auto log = game.log();
    EXPECT_NE(log.find("бой окончен"), log.npos);
    EXPECT_EQ(log.find("прерван"), log.npos) << log;
    game.run(second);
    EXPECT_GT(blasts, 0);
    EXPECT_EQ(ends, 3);
    for (const auto& guest : game.guests) {
        ASSERT_TRUE(guest.player->match()->sim.results);
        const auto outcome = qv_net::test::heard<qv_net::Outcome>(guest.player->events);
        ASSERT_TRUE(outcome);
        EXPECT_EQ(results_digest(*guest.player->match()->sim.results), outcome->digest);
        EXPECT_EQ(guest.player->replica()->counters.refused, 0u);
        EXPECT_LT(guest.player->replica()->counters.off, guest.player->replica()->counters.compared / 50);
    }
}

TEST(NetPlay, ALostPlayerIsBackInASecond) {
    Gathering game({.delay = 25'000});
    const auto room = game.fill_room(2, {.seed = 3, .mode = deathmatch});
    game.run(15 * second);
    const auto& host = *game.server.match(room);
    auto& player = *game.guests[1].player;
    const auto own = player.replica()->own();
    EXPECT_FALSE(host.brains[own]);

    game.net.lines[client_address(1)].lost = 1000;
    game.run(6 * second);
    EXPECT_TRUE(host.brains[own]);  // a bot plays meanwhile
    game.run(2 * second);
    game.net.lines.clear();
    game.run(second);
    EXPECT_FALSE(host.brains[own]);
    EXPECT_NEAR(player.match()->sim.tick, host.sim.tick, 15);
    const auto& seats = player.replica()->seat_news;
    ASSERT_EQ(seats.size(), 2u) << "that a bot played for him, and that he is back";
    EXPECT_NEAR(seats[1].tick - seats[0].tick, 4 * 60, 60);
    game.run(5 * second);
    EXPECT_LT(distance(player.match()->sim.fighters[own].motion.position, host.sim.fighters[own].motion.position), 3);
    EXPECT_EQ(player.replica()->counters.refused, 0u);
}

TEST(NetPlay, APlayerWhoReturnsAfterTheEndSeesTheResults) {
    Gathering game({.delay = 25'000});
    const auto room = game.fill_room(2, {.seed = 3});
    game.run(15 * second);
    auto& match = const_cast<Host&>(*game.server.match(room));
    game.net.lines[client_address(1)].lost = 1000;
    game.run(6 * second);
    const auto winner = game.guests[0].player->replica()->own();
    while (!match.sim.results) {
        for (const auto& fighter : match.sim.fighters)
            if (fighter.number != winner) match.sim.damage.push_back({.target = fighter.number, .amount = 10'000'000});
        game.run(second / 10);
    }
    game.run(second);
    game.net.lines.clear();
    game.run(3 * second);
    ASSERT_TRUE(game.guests[1].player->match()->sim.results);
    EXPECT_EQ(game.guests[1].player->match()->sim.results->winner, winner);
}

// Turning layers and quantum tiles carry fighters at once. On the screens nobody glides there, or goes somewhere else
// first. Nobody else hears whose bar is full.
TEST(NetPlay, FightersAreCarriedAsOnTheServer) {
    for (const auto& line : {good_line, bad_line}) {
        Gathering game(line);
        const auto room = game.fill_room(8, {.seed = 9, .mode = deathmatch});
        std::map<sim::FighterId, std::vector<sim::Vec3>> before;  // by whose screen it is
        std::map<sim::FighterId, int> jumps;                      // on the server, and not on his own screen
        int turns = 0, all_jumps = 0, displaced = 0, full_bars = 0;
        for (auto& guest : game.guests)
            guest.on_tick = [&](const Guest& it) {
                const auto& match = *it.player->match();
                const auto own = it.player->replica()->own();
                std::vector<sim::Vec3> now;
                for (const auto& fighter : match.sim.fighters)
                    now.push_back(fighter.in_play && !fighter.unseen ? fighter.motion.position : sim::Vec3{});
                auto& then = before[own];
                then.resize(now.size());
                for (const auto& event : match.events) {
                    if (const auto* done = std::get_if<sim::TwistDone>(&event)) {
                        ++turns;
                        for (auto& at : then)
                            if (qv_sim::geom::layer_at(match.sim.arena->shape, at[done->move.axis]) == done->move.layer)
                                at = qv_sim::geom::turned(qv_cube::quarter_turn(done->move), at);
                    }
                    if (const auto* bar = std::get_if<sim::BarFull>(&event)) {
                        EXPECT_EQ(bar->fighter, own);
                        ++full_bars;
                    }
                    if (const auto* jumped = std::get_if<sim::Jumped>(&event)) then[jumped->fighter] = {};
                    if (const auto* back = std::get_if<sim::Respawned>(&event)) then[back->fighter] = {};
                    if (const auto* jumped = std::get_if<sim::Jumped>(&event); jumped && jumped->fighter == own)
                        --jumps[own];
                }
                for (std::size_t i = 0; i < now.size(); ++i)
                    displaced += then[i] != sim::Vec3{} && now[i] != sim::Vec3{} && distance(then[i], now[i]) > 5;
                then = std::move(now);
            };
        sim::Tick last = 0;
        for (int i = 0; i < 100 * 120; ++i) {
            game.run(second / 120);
            const auto* match = game.server.match(room);
            if (!match || std::exchange(last, match->sim.tick) == match->sim.tick) continue;
            for (const auto& event : match->events)
                if (const auto* jumped = std::get_if<sim::Jumped>(&event);
                    jumped && match->seat_of(jumped->fighter) < 8)
                    ++jumps[jumped->fighter], ++all_jumps;
        }
        EXPECT_GT(turns, 0);
        EXPECT_GT(all_jumps, 0);
        EXPECT_GT(full_bars, 0);
        EXPECT_EQ(displaced, 0);
        for (const auto& [fighter, more] : jumps) EXPECT_EQ(more, 0) << "fighter " << fighter.value;
    }
}

// A charge runs straight on and turns only gradually to where its fighter looks: the copy has to know its heading.
TEST(NetPlay, AChargeGoesAsPredicted) {
    qv_match::MatchSpec spec{
        .seed = 11, .mode = GameMode::Deathmatch, .seats = {{.race = qv_sim::config::Race::Minotaurs}}};
    spec.fill(RuleSet::shared(), Pilot::Idle);
    auto host = *Host::make(spec, RuleSet::shared()), copy = *Host::make(spec, RuleSet::shared());
    Replica replica(copy, 0, 3);
    auto& fighter = host.sim.fighters[replica.own()];
    fighter.ultimate.charge = qv_sim::game::full_bar(host.sim);
    const auto [forward, right] = qv_sim::geom::frame_basis(fighter.motion.up, fighter.motion.facing);
    const auto command = [&](Tick tick) {
        const auto [sin, cos] = qv_sim::geom::sin_cos_deg(static_cast<float>(2 * tick + tick / 50 * 100));
        return sim::Command{.wish = {0, 1}, .look = forward * cos + right * sin, .ultimate = tick == 400};
    };
    constexpr Tick ahead = 12;
    while (host.sim.tick < 800) {
        replica.predict(copy, command(copy.sim.tick));
        if (copy.sim.tick <= ahead) continue;
        host.put_input(0, host.sim.tick, command(host.sim.tick));
        host.step();
        if (host.sim.tick % 3 != 0) continue;
        const auto own = pack_zeros(qv_sim::state::write_own(qv_sim::state::own_fighter(host.sim, replica.own())));
        replica.take(copy, qv_net::Snapshot{.tick = host.sim.tick, .own = own});
    }
    EXPECT_GT(fighter.ultimate.until, host.sim.tick);
    EXPECT_GT(replica.counters.compared, 100u);
    EXPECT_LE(replica.counters.off, 1u) << "except at its start";
}

// The copy is ahead: it has already ended a scan when it hears that one of those found has died.
TEST(NetPlay, AScanKeepsTheCopyRight) {
    qv_match::MatchSpec spec{.seed = 11, .mode = GameMode::Deathmatch, .seats = {{}}};
    spec.fill(RuleSet::shared(), Pilot::Idle);
    auto host = *Host::make(spec, RuleSet::shared()), copy = *Host::make(spec, RuleSet::shared());
    Replica replica(copy, 0, 3);
    for (auto* match : {&host, &copy}) match->sim.fighters[replica.own()].ability = qv_sim::config::Ability::Scan;
    const auto& fighter = host.sim.fighters[replica.own()];
    const auto command = [](Tick tick) { return sim::Command{.use_ability = tick == 300}; };
    constexpr Tick ahead = 12;
    while (host.sim.tick < 1200) {
        replica.predict(copy, command(copy.sim.tick));
        if (copy.sim.tick <= ahead) continue;
        if (fighter.held.end == host.sim.tick + ahead / 2)
            host.sim.damage.push_back({.target = *fighter.held.found.begin(), .amount = 1'000'000});
        host.put_input(0, host.sim.tick, command(host.sim.tick));
        host.step();
        if (host.sim.tick % 3 != 0) continue;
        const auto own = pack_zeros(qv_sim::state::write_own(qv_sim::state::own_fighter(host.sim, replica.own())));
        replica.take(copy, qv_net::Snapshot{.tick = host.sim.tick, .own = own});
    }
    EXPECT_GT(fighter.held.ready, 300u);
    EXPECT_GT(replica.counters.compared, 390u) << "of 400";
}

// Even on the screen of its killer, who hears of its death before he is shown its last steps.
TEST(NetPlay, ADeadGuardianIsGone) {
    qv_match::MatchSpec spec{.seed = 11, .mode = GameMode::Deathmatch};
    spec.fill(RuleSet::shared(), Pilot::Idle);
    auto copy = *Host::make(spec, RuleSet::shared());
    Replica replica(copy, 0, 3);
    while (copy.sim.tick < 30) replica.predict(copy, {});
    replica.take(copy, News{30, GuardianNews{{.number = 1, .motion = copy.sim.fighters[1].motion, .health = 100}}});
    const auto cause = sim::by_weapon(replica.own(), qv_sim::config::Weapon::Pistol);
    replica.take(copy, News{30, EventNews{sim::GuardianDied{1, cause}}});
    while (copy.sim.tick < 90) replica.predict(copy, {});
    EXPECT_TRUE(copy.sim.guardians->all.empty());
}

// The eraser's ring takes things from the floor, for everybody.
TEST(NetPlay, WhatIsErasedIsGoneForAll) {
    Gathering game(good_line);
    const auto room = game.fill_room(2, {.seed = 5, .pilot = Pilot::Idle});
    bool pressed = false;
    for (auto& guest : game.guests)
        guest.hands = [&](const Host& host) {
            return sim::Command{.use_ability = pressed && host.sim.tick % 100 == 0,
                                .ability = qv_sim::config::Ability::Eraser};
        };
    game.run(15 * second);
    ASSERT_TRUE(game.server.match(room));
    const auto before = game.server.match(room)->sim.items.size();
    pressed = true;
    game.run(5 * second);
    const auto& items = game.server.match(room)->sim.items;
    EXPECT_LT(items.size(), before);
    for (const auto& guest : game.guests)
        EXPECT_TRUE(
            std::ranges::equal(guest.player->match()->sim.items, items, {}, &sim::Item::number, &sim::Item::number));
}

// A returning player hears where items lie now, and only then does his copy catch up with the turns before that.
TEST(NetPlay, ItemsLieStillWhileACopyCatchesUp) {
    qv_match::MatchSpec spec{.seed = 11, .mode = GameMode::Deathmatch};
    spec.fill(RuleSet::shared(), Pilot::Idle);
    auto copy = *Host::make(spec, RuleSet::shared());
    Replica replica(copy, 0, 3);
    const Tick turned = copy.sim.calendar->twists.front().commit;
    const auto lying = copy.sim.items;
    for (auto item : lying) replica.take(copy, News{turned, ItemNews{item}});
    while (copy.sim.tick < turned) replica.predict(copy, {});
    for (std::size_t i = 0; i < lying.size(); ++i)
        EXPECT_LT(distance(copy.sim.items[i].point, lying[i].point), 0.01f) << "item " << i;
}

// A player who sees four pictures a second still plays every tick.
TEST(NetPlay, ASlowComputerLosesNoCommand) {
    Gathering game({.delay = 30'000});
    game.fill_room(2, {.seed = 9, .mode = deathmatch});
    game.guests[1].slow_frame = second / 4;
    game.run(2 * second);  // until the server knows how slow it is
    const auto missed = game.server.net().counters.missed_inputs;
    game.run(13 * second);
    EXPECT_GT(game.guests[1].player->replica()->counters.predicted, 600u);
    EXPECT_EQ(game.server.net().counters.missed_inputs, missed);
}

// What a player may not know changes no byte that it gets, nor how many there are or when they come.
TEST(NetPlay, HiddenFightersChangeNoByte) {
    std::vector<std::vector<Bytes>> heard;
    std::vector<std::uint64_t> digests;
    for (const bool lively : {false, true}) {
        Gathering game(good_line);
        game.end.tapped = client_address(0);
        const auto room = game.fill_room(2, {.seed = 5, .pilot = Pilot::Idle});
        for (auto& guest : game.guests) guest.hands = [](const Host&) { return sim::Command{}; };
        game.guests[1].hands = [&](const Host& host) {
            const auto tick = host.sim.tick;
            if (!lively || tick < 360) return sim::Command{};
            // A step forward and one back, so as to pick up nothing: everybody knows what lies on the floor.
            return sim::Command{.wish = {0, tick % 20 < 10 ? 1.0f : -1.0f},
                                .jump = tick % 100 == 0,
                                .crouch = tick % 300 > 250,
                                .strike = tick % 90 == 0,
                                .wave = tick % 200 == 0};
        };
        game.run(14 * second);
        ASSERT_TRUE(game.server.match(room));
        const auto& sim = game.server.match(room)->sim;
        digests.push_back(qv_sim::state::digest(sim));
        heard.push_back(std::move(game.end.tap));
    }
    EXPECT_NE(digests[0], digests[1]);
    ASSERT_EQ(heard[0].size(), heard[1].size());
    for (std::size_t i = 0; i < heard[0].size(); ++i) ASSERT_EQ(heard[0][i], heard[1][i]) << "datagram " << i;
}

TEST(NetPlay, ARoomThatCantBePlayedSaysWhy) {
    Gathering game(good_line);
    game.fill_room(1, {.cube = 6});
    game.run(second);
    EXPECT_EQ(qv_net::test::heard<qv_net::RoomError>(game.guests[0].player->events)->fault,
              qv_net::RoomFault::bad_settings);
    EXPECT_NE(game.log().find("так не сыграть (на Кубе 6×6×6"), std::string::npos);
    EXPECT_EQ(game.server.matches(), 0u);
}

TEST(NetPlay, AMatchThatGetsNoThreadIsNotBuilt) {
    pthread_attr_t usual, vast;
    pthread_getattr_default_np(&usual);
    pthread_attr_init(&vast);
    pthread_attr_setstacksize(&vast, std::size_t{1} << 47);  // more than any system has
    pthread_setattr_default_np(&vast);
    Threads threads;
    MatchBuild build({}, RuleSet::shared(), 1, &threads);
    pthread_setattr_default_np(&usual);
    ASSERT_TRUE(build.ready());
    EXPECT_FALSE(build.take());
}

TEST(NetPlay, AFaultEndsOneMatchAlone) {
    struct Fault : qv_match::Script {
        bool step(sim::Sim&, std::span<sim::Command>) override { throw std::bad_alloc(); }
    };
    Gathering game(good_line);
    const auto broken = game.fill_room(1), sound = game.fill_room(1);
    game.run(8 * second);
    ASSERT_TRUE(game.server.match(broken));
    const_cast<Host*>(game.server.match(broken))->script = std::make_shared<Fault>();
    game.run(second);
    EXPECT_FALSE(game.server.match(broken));
    EXPECT_TRUE(game.server.match(sound));
    EXPECT_NE(game.log().find("итог: прерван"), std::string::npos);
}

TEST(NetPlay, AMatchThatCantBeSetUpFailsAlone) {
    auto config = qv_sim::config::embedded();
    config.races.races.erase(qv_match::Race::Cult);
    Gathering game(good_line, {.rules = RuleSet::of(share(std::move(config)))});
    const auto sound = game.fill_room(1);
    game.run(4 * second);
    auto& owner = *game.add_guest().player;
    owner.link.ask(qv_net::CreateRoom{.seats = 1}, game.now);
    owner.link.ask(qv_net::ChooseRace{static_cast<std::uint8_t>(qv_match::Race::Cult) + 1}, game.now);
    owner.link.ask(qv_net::StartMatch{}, game.now);
    game.run(second);
    EXPECT_EQ(qv_net::test::heard<qv_net::RoomError>(owner.events)->fault, qv_net::RoomFault::bad_settings);
    EXPECT_NE(game.log().find("старт отклонён"), std::string::npos);
    EXPECT_TRUE(game.server.match(sound));
}

TEST(NetPlay, AMatchEndsWithItsRoom) {
    for (const Time start_delay : {Time{0}, 60 * second}) {
        Gathering game(good_line, {.net = {.start_delay = start_delay}});
        game.fill_room(1);
        game.run(8 * second);
        EXPECT_EQ(game.server.matches(), 1u);
        game.guests[0].player->link.ask(qv_net::LeaveRoom{}, game.now);
        game.run(second);
        EXPECT_EQ(game.server.matches(), 0u);
        EXPECT_NE(game.log().find("итог: прерван"), std::string::npos);
    }
}

// A false server could make the client show a match that its player can't leave.
TEST(NetPlay, GuestsPlayNothingButBattlesOfFriends) {
    for (const auto mode : {qv_match::GameMode::Deathmatch, qv_match::GameMode::MenuBackdrop}) {
        Player player({.server = server_address}, RuleSet::shared(), 1);
        const auto hello = std::get<qv_net::Hello>(*qv_net::read_datagram(player.link.outgoing.front().bytes));
        player.receive(1, server_address, *qv_net::write_datagram(qv_net::Accept{hello.nonce, 7, 1}));
        qv_match::MatchSpec spec{.mode = mode};
        spec.fill(RuleSet::shared(), Pilot::Idle);
        const auto bytes = spec.to_bytes();
        qv_base::Fnv1a hash;
        hash.bytes(bytes);
        player.receive(1, server_address, *qv_net::write_message(7, qv_net::RoomState{.room = 5, .seats = 1}));
        player.receive(
            1, server_address,
            *qv_net::write_message(7, qv_net::MatchStart{.spec_hash = hash.value, .spec = bytes, .room = 5}));
        player.frame(1, {});
        EXPECT_EQ(player.match() != nullptr, mode == qv_match::GameMode::Deathmatch);
        EXPECT_EQ(player.refused.empty(), mode == qv_match::GameMode::Deathmatch);
    }
}

}  // namespace
}  // namespace qv_netplay::test
