#include <algorithm>
#include <gtest/gtest.h>

#include "qv_base/log.hpp"
#include "qv_film/scenario.hpp"
#include "qv_film/stage/run.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"

namespace qv_film::stage {

namespace {

using qv_sim::sim::Fighter;
using qv_sim::sim::ShieldPhase;
using qv_sim::sim::Sim;

const qv_match::RuleSet& rules() { return qv_match::RuleSet::shared(); }

Scenario scenario_of(Scene scene) {
    const SceneMatch match = match_of(scene);
    return {.size = match.size, .team_size = match.team_size, .race = match.race, .script = scene};
}

Started staged(const Scenario& scenario) {
    auto started = start(scenario, rules()).value();
    while (!started.stage->plan && started.stage->fault.empty()) started.host.step();
    return started;
}

void play_to(Started& started, Tick tick) {
    while (started.stage->tick_of(started.host.sim) < tick) started.host.step();
}

auto dead(const Sim& match) {
    return std::ranges::count_if(match.fighters, [](const Fighter& fighter) { return fighter.died_at.has_value(); });
}

bool another_is_hurt(const Sim& match, const Fighter& player) {
    return std::ranges::any_of(match.fighters, [&](const Fighter& fighter) {
        return fighter.hurt_at.has_value() && fighter.number != player.number;
    });
}

bool hides_in_the_open(const Sim& match) {
    return std::ranges::any_of(match.fighters,
                               [](const Fighter& fighter) { return fighter.concealed && !fighter.zone; });
}

auto flying(const Sim& match) { return match.flying.size() + match.lying.size(); }

}  // namespace

TEST(Scenes, HaveAPlaceInOneOfTheFirstMatches) {
    for (std::size_t i = 0; i < scene_count; ++i) {
        const auto scene = static_cast<Scene>(i);
        Scenario scenario = scenario_of(scene);
        auto started = staged(scenario);
        for (scenario.seed = 2; !started.stage->plan && scenario.seed <= 6; ++scenario.seed) started = staged(scenario);
        EXPECT_TRUE(started.stage->plan) << qv_base::name_of(scene) << ": " << started.stage->fault;
        EXPECT_FALSE(hides_in_the_open(started.host.sim)) << qv_base::name_of(scene);
    }
}

TEST(Scenes, ShowWhatTheyPromise) {
    const struct {
        Scene scene;
        Tick tick;
        bool (*shown)(const Sim& match, const Fighter& player);
    } cases[] = {
        {Scene::death, 60, [](const Sim& match, const Fighter&) { return dead(match) == 1; }},
        {Scene::rebound, 60, [](const Sim&, const Fighter& player) { return player.hurt_at.has_value(); }},
        {Scene::grass_self, 140, [](const Sim&, const Fighter& player) { return player.concealed && !player.exposed; }},
        {Scene::grass_self, 200, [](const Sim&, const Fighter& player) { return player.exposed; }},
        {Scene::grass_self, 330, [](const Sim&, const Fighter& player) { return player.concealed && !player.exposed; }},
        {Scene::shield, 60, [](const Sim&, const Fighter& player) { return player.shield.phase == ShieldPhase::open; }},
        {Scene::grenade, 50, [](const Sim&, const Fighter& player) { return player.hand.is_live(); }},
        {Scene::grenade, 100, [](const Sim& match, const Fighter&) { return flying(match) == 1; }},
        {Scene::grenade, 340, [](const Sim& match, const Fighter&) { return flying(match) == 0; }},
        {Scene::guardian, 425, another_is_hurt},
        {Scene::guardian, 500,
         [](const Sim& match, const Fighter&) { return match.guardians->all.at(0).shield.phase == ShieldPhase::open; }},
        {Scene::guardian, 730, [](const Sim& match, const Fighter&) { return match.guardians->all.empty(); }},
        {Scene::guardian_beam, 270, another_is_hurt},
        {Scene::duo_own_down, 29, [](const Sim&, const Fighter& player) { return player.is_standing(); }},
        {Scene::duo_own_down, 35, [](const Sim&, const Fighter& player) { return player.fall.has_value(); }},
    };
    for (const auto& test : cases) {
        auto started = staged(with_fitting_seed(scenario_of(test.scene), rules()));
        ASSERT_TRUE(started.stage->plan);
        play_to(started, test.tick);
        EXPECT_TRUE(test.shown(started.host.sim, started.host.sim.fighters[started.stage->player]))
            << qv_base::name_of(test.scene) << " at tick " << test.tick;
    }
}

TEST(Scenes, LogOnceWhoDoesWhat) {
    static int lines;  // the log keeps its listeners
    qv_base::add_log_sink([](qv_base::LogLevel, std::string_view target, std::string_view) {
        if (target == "qv_film::stage") ++lines;
    });
    const Scenario found = with_fitting_seed(scenario_of(Scene::duel), rules());
    EXPECT_EQ(lines, 0);
    staged(found);
    EXPECT_EQ(lines, 1);
}

TEST(Scenes, WithoutAPlaceLeaveTheMatchAlone) {
    const struct {
        Scenario scenario;
        std::string_view fault;
    } cases[] = {
        {{.script = Scene::duo_down}, "the scenes of Duo need a match of pairs"},
        {{.script = Scene::edge_room}, "the Cube 2×2×2 has no such room"},
    };
    for (const auto& test : cases) {
        auto started = staged(test.scenario);
        EXPECT_TRUE(started.stage->fault.starts_with(test.fault)) << started.stage->fault;
        EXPECT_FALSE(started.stage->plan);
    }
}

}  // namespace qv_film::stage
