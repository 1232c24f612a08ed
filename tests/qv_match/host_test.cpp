#include "qv_match/host.hpp"

#include <gtest/gtest.h>
#include <stdexcept>

#include "qv_match/journal.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/state/digest.hpp"

namespace qv_match {

namespace {

MatchSpec spec_of(GameMode mode, std::vector<Seat> seats = {{}}, Pilot bots = Pilot::Gunner) {
    MatchSpec spec{.seed = 11, .mode = mode, .seats = std::move(seats)};
    spec.fill(RuleSet::shared(), bots);
    return spec;
}

Host host_of(MatchSpec spec) {
    auto host = Host::make(std::move(spec), RuleSet::shared());
    if (!host) throw std::runtime_error(host.error().text);
    return std::move(*host);
}

void play(Host& host, int ticks) {
    for (int i = 0; i < ticks; ++i) host.step();
}

// A player who runs about and fires.
sim::Command restless(Tick tick) {
    return {.wish = {0, 1}, .jump = tick % 90 == 0, .fire = tick % 50 < 20, .use_ability = tick % 300 == 0};
}

}  // namespace

TEST(Host, BotsPlayAMatchToItsEnd) {
    Host host = host_of(spec_of(GameMode::BattleRoyale, {}));
    const sim::Results* results = nullptr;
    while (!results && host.sim.tick < 60 * 60 * 30) results = host.step();
    ASSERT_TRUE(results);
    EXPECT_EQ(results->rows.size(), host.sim.fighters.size());
    const Tick end = host.sim.tick;
    EXPECT_EQ(host.step(), results);
    EXPECT_EQ(host.sim.tick, end);
    EXPECT_TRUE(host.events.empty());
}

TEST(Host, ACommandCountsInItsTickOnly) {
    Host host = host_of(spec_of(GameMode::Training));
    const auto& player = host.sim.fighters[host.seat_fighters[0]];
    play(host, 400);  // the scramble is over
    const auto bend = [&](Tick tick) { host.put_input(0, tick, {.crouch = true}); };
    const auto bent = [&] {
        host.step();
        return player.crouched;
    };
    const Tick now = host.sim.tick;
    bend(now - 1);
    EXPECT_FALSE(bent());
    bend(now + 1);
    bend(now + 3);
    EXPECT_TRUE(bent());
    EXPECT_FALSE(bent());
    EXPECT_TRUE(bent());
}

TEST(Host, ABotPlaysOnForAPlayerWhoIsGone) {
    Host host = host_of(spec_of(GameMode::BattleRoyale, {{}, {.kind = SeatKind::remote}}));
    const auto fighter = host.seat_fighters[1];
    const auto& body = host.sim.fighters[fighter];
    EXPECT_TRUE(body.played_by_person);
    play(host, 400);
    const auto stood = body.motion.position;
    play(host, 60);
    EXPECT_EQ(body.motion.position, stood);

    host.hand_to_bot(1, Pilot::Wander);
    EXPECT_FALSE(body.played_by_person);
    play(host, 60);
    EXPECT_NE(body.motion.position, stood);

    host.take_back(1);
    EXPECT_TRUE(body.played_by_person && !host.brains[fighter]);
    host.take_back(2);  // a bot's own seat
    EXPECT_TRUE(host.brains[host.seat_fighters[2]]);
}

TEST(Host, SaysWhyASpecIsNotPlayed) {
    const auto refusal = [](auto change) {
        MatchSpec spec = spec_of(GameMode::BattleRoyale);
        change(spec);
        spec.fingerprint = RuleSet::shared().settings_fingerprint(spec.mode, spec.size, spec.team_size);
        const auto host = Host::make(spec, RuleSet::shared());
        return host ? "" : host.error().text;
    };
    EXPECT_EQ(refusal([](MatchSpec& spec) { spec.mode = GameMode{99}; }),
              fmt::format("there is no game mode number 99: there are {}", qv_sim::config::game_modes));
    EXPECT_EQ(refusal([](MatchSpec& spec) { spec.mode = GameMode::Tutorial, spec.size = 3; }),
              "the game mode number 3 plays on the Cube 2×2×2 only, not on the Cube 3×3×3");
    EXPECT_EQ(refusal([](MatchSpec& spec) { spec.team_size = 3; }),
              "the game mode number 0 is not played in teams of 3, only of [1, 2]");
    EXPECT_EQ(refusal([](MatchSpec& spec) { spec.size = 11; }),
              "the map of the spec cannot be played: no map with a Cube of edge 11: the edge is from 2 to 10 blocks");
    EXPECT_EQ(refusal([](MatchSpec& spec) { spec.size = 5; }),
              "the map of the spec cannot be played: a match on the map Cube 5×5×5 cannot be played yet (not playable "
              "yet): the map is built, but this build plays matches on the Cubes up to 4×4×4 only");
    EXPECT_EQ(refusal([](MatchSpec& spec) { spec.seats.pop_back(); }), "23 seats for 24 fighters");

    MatchSpec spec = spec_of(GameMode::BattleRoyale);
    spec.fingerprint = 15;
    const auto error = Host::make(spec, RuleSet::shared()).error();
    EXPECT_TRUE(error.text.starts_with("the settings differ from those of the spec: 000000000000000f instead of "));
}

TEST(Journal, PlaysEveryGameModeAgain) {
    for (const auto mode : modes_with(&qv_sim::config::GameTraits::playable)) {
        Host host = host_of(spec_of(mode, {{.race = Race::Robots}}));
        host.records = true;
        std::vector<std::uint64_t> digests;
        for (Tick tick = 0; tick < 1500; ++tick) {
            if (tick == 900) host.hand_to_bot(0, Pilot::Wander);
            host.put_input(0, tick, restless(tick));
            host.step();
            digests.push_back(qv_sim::state::digest(host.sim));
        }

        auto journal = Journal::from_bytes(Journal::of(host).to_bytes());
        ASSERT_TRUE(journal) << journal.error();
        Host again = host_of(journal->spec);
        again.journal = std::make_shared<Journal>(std::move(*journal));
        for (const auto digest : digests) {
            // A journal doesn't say who sat there.
            if (again.sim.tick == 900) again.sim.fighters[again.seat_fighters[0]].played_by_person = false;
            again.step();
            ASSERT_EQ(qv_sim::state::digest(again.sim), digest) << qv_base::name_of(mode) << " " << again.sim.tick;
        }
        again.step();  // nothing is left to play
        EXPECT_EQ(again.sim.tick, digests.size());
    }
}

TEST(Journal, SaysWhatIsWrongWithBytes) {
    const auto fault = [](const qv_base::Bytes& bytes) {
        const auto read = Journal::from_bytes(bytes);
        return read ? "" : read.error();
    };
    Journal journal{.spec = {.seats = {{}}}, .seats = {0}, .commands = {{}, {}}, .ticks = 2};
    const auto good = journal.to_bytes();
    EXPECT_EQ(fault(good), "");
    EXPECT_EQ(fault({}), "no mark of a replay");
    auto bad = good;
    bad[4] = 15;
    EXPECT_EQ(fault(bad), "replay format 15, this build reads 14");
    EXPECT_EQ(fault({good.begin(), good.end() - 1}), "unexpected end");
    journal.ticks = 4'000'000'000;
    EXPECT_EQ(fault(journal.to_bytes()), "2 commands for 4000000000 ticks of 1 seats");
    journal.commands[0].look.x = std::numeric_limits<float>::infinity();
    EXPECT_EQ(fault(journal.to_bytes()), "bad value");

    // Bots alone leave no commands behind, however long they played.
    const Journal bots{.spec = {.seats = {{.kind = SeatKind::bot}}}, .ticks = 4'000'000'000};
    EXPECT_EQ(Journal::from_bytes(bots.to_bytes())->ticks, bots.ticks);
}

}  // namespace qv_match
