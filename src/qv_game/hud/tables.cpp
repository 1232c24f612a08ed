#include "qv_game/hud/tables.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/table.hpp"
#include "qv_game/camera/podium.hpp"
#include "qv_game/hud/feed.hpp"
#include "qv_game/menu/after_match.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_game {

namespace {

constexpr Vec4 cyan{0.55f, 0.9f, 1, 1}, mint{0.35f, 1, 0.8f, 1};

struct Standing {  // relation to the player
    bool own = false, mate = false, wins = false;
};

bool are_mates(const Sim& sim, FighterId one, FighterId other) {
    return one == other || (sim.team_size > 1 && sim.fighters[one].team == sim.fighters[other].team);
}

Standing standing_of(const Scene& scene, FighterId fighter) {
    const Sim& sim = scene.sim;
    const bool own = fighter == scene.player;
    const bool wins = sim.results && sim.results->winner && are_mates(sim, *sim.results->winner, fighter);
    return {own, !own && are_mates(sim, fighter, scene.player), wins};
}

BoardView::Row row_of(const Standing& standing, const std::string& name, std::string place,
                      std::vector<std::string> numbers) {
    constexpr Vec4 own_fill{1, 0.8f, 0.2f, 0.22f}, mate_fill{0.35f, 1, 0.8f, 0.14f}, win_fill{0.4f, 0.8f, 1, 0.16f};
    BoardView::Row row{.cells = {std::move(place), standing.own ? say("battle.you_dot", name) : name}};
    if (standing.own)
        row = {std::move(row.cells), parts::gold, own_fill};
    else if (standing.mate)
        row = {std::move(row.cells), mint, mate_fill};
    else if (standing.wins)
        row = {std::move(row.cells), cyan, win_fill};
    std::ranges::move(numbers, std::back_inserter(row.cells));
    return row;
}

bool counts_deaths(const Battle& battle) { return qv_sim::config::traits_of(battle.scenario.mode).by_kills; }

// Members of a team are listed together.
std::vector<ResultRow> rows_of(const Sim& sim) {
    std::vector<ResultRow> rows = sim.results->rows;
    if (sim.team_size > 1)
        std::ranges::stable_sort(rows, {}, [&](const ResultRow& row) {
            return std::tuple(row.place, sim.fighters[row.fighter].team, row.fighter);
        });
    return rows;
}

HudLine title_of(const Scene& scene, const Battle& battle) {
    constexpr Vec4 lost{1, 0.35f, 0.3f, 1};
    const Sim& sim = scene.sim;
    const Results& results = *sim.results;
    if (!results.winner) return {say("end.draw")};
    const bool team = sim.team_size > 1;
    if (are_mates(sim, *results.winner, scene.player)) return {say(team ? "end.team_won" : "end.victory"), parts::gold};
    const auto mine = std::ranges::find(results.rows, scene.player, &ResultRow::fighter);
    const int place = mine == results.rows.end() ? 0 : mine->place;
    return {say(team ? "end.team_place" : counts_deaths(battle) ? "end.place" : "end.died_place", place), lost};
}

// A fighter's race, and his number among those of that race.
std::string race_tag(const Sim& sim, FighterId fighter) {
    constexpr qv_base::Table<Race, std::string_view> races{{"Human", "Reptilian", "Robot", "Geode", "Mycelian",
                                                            "Selenite", "Plant", "Quantum", "Cyber", "Isotope",
                                                            "Cult Keeper", "Minotaur"}};
    const auto race = sim.fighters[fighter].race;
    const auto before = std::ranges::count_if(
        sim.fighters, [&](const Fighter& other) { return other.number < fighter && other.race == race; });
    return fmt::format("{} {}", named("race", races[race]), before + 1);
}

}  // namespace

BoardView board_of(const Battle& battle, const Scene& scene, const Names& names, std::string title) {
    constexpr std::size_t most = 24;
    BoardView board{.title = std::move(title),
                    .columns = {"#", say("col.fighter"), say("col.kills"), say("col.status")}};
    const bool deaths = counts_deaths(battle);
    if (deaths) board.columns.push_back(say("col.deaths"));
    std::vector<const Fighter*> order;
    for (const Fighter& fighter : scene.sim.fighters) order.push_back(&fighter);
    std::ranges::stable_sort(order, std::greater(), [&](const Fighter* fighter) {
        const Tick in_play = fighter->in_play, kills = fighter->kills;
        if (deaths) return std::pair(kills, in_play);
        return std::pair(in_play, fighter->in_play ? kills : fighter->died_at.value_or(0));
    });
    for (std::size_t i = 0; i < order.size(); ++i) {
        const Fighter& fighter = *order[i];
        if (i >= most && fighter.number != scene.player) continue;
        if (board.rows.size() == most) board.rows.pop_back();
        std::vector<std::string> numbers{fmt::to_string(fighter.kills), say(fighter.fall      ? "board.down"
                                                                            : fighter.in_play ? "board.alive"
                                                                                              : "board.dead")};
        if (deaths) numbers.push_back(fmt::to_string(fighter.deaths));
        board.rows.push_back(row_of(standing_of(scene, fighter.number), names(fighter.number), fmt::to_string(i + 1),
                                    std::move(numbers)));
    }
    return board;
}

ResultView result_of(const ClientState& state, const Scene& scene, const Names& names, std::string subtitle) {
    const Sim& sim = scene.sim;
    const Battle& battle = *state.battle;
    ResultView shown{.title = title_of(scene, battle), .subtitle = std::move(subtitle), .hovered = state.hovered};
    for (Choice& choice : choices_after(state)) shown.choices.push_back(std::move(choice.text));
    shown.tag = say("hud.match_tag", sim.seed, names(scene.player), race_tag(sim, scene.player));
    if (battle.scenario.mode == qv_film::GameMode::Tutorial) {
        shown.title = {std::exchange(shown.subtitle, {}), parts::gold};
        return shown;
    }
    if (sim.results->winner && !state.seed_entry && !state.is_still_picture())
        shown.table = table_share(battle.seconds_since_end);
    shown.headshots = say("battle.headshot_kills", battle.headshots);
    if (state.seed_entry) shown.seed_entry = say("hud.seed_entry", *state.seed_entry);
    if (!sim.fighters[scene.player].in_play) {
        shown.death = death_reason(battle);
        const auto own = std::ranges::find(sim.results->rows, scene.player, &ResultRow::fighter);
        if (own != sim.results->rows.end()) shown.place = place_of(sim, *own);
    }
    const bool deaths = counts_deaths(battle);
    shown.board.columns = {say("col.place"), say("col.fighter"), say("col.kills"),
                           say(deaths ? "col.deaths" : "col.damage"), say(deaths ? "col.damage" : "col.time")};
    for (const ResultRow& row : rows_of(sim)) {
        const std::string damage = fmt::to_string((row.damage + 50) / 100);
        const Standing standing = standing_of(scene, row.fighter);
        shown.board.rows.push_back(row_of(standing, names(row.fighter),
                                          standing.wins ? fmt::format("★ {}", row.place) : fmt::to_string(row.place),
                                          {fmt::to_string(row.kills), deaths ? fmt::to_string(row.deaths) : damage,
                                           deaths ? damage : clock_text(row.time / 60 * 60)}));
    }
    return shown;
}

}  // namespace qv_game
