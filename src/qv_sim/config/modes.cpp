#include "qv_sim/config/modes.hpp"

#include <algorithm>
#include <cmath>

#include "qv_base/invariant.hpp"
#include "qv_base/text.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

bool TutorialConfig::operator==(const TutorialConfig& other) const {
    bool same_course = course == other.course || (course && other.course && *course == *other.course);
    return same_course && key == other.key && name == other.name && shot_every == other.shot_every &&
           shot_damage == other.shot_damage;
}

namespace {

constexpr Ticks longest_deathmatch{24 * 60 * 60 * ticks_per_second};

struct Title {
    std::string_view section;  // of the document
    std::string_view key;
    std::string_view name;
};

Title title_of(const ModesConfig& modes, GameMode mode) {
    switch (mode) {
        case GameMode::BattleRoyale: return {"battle_royale", modes.battle_royale.key, modes.battle_royale.name};
        case GameMode::Deathmatch: return {"deathmatch", modes.deathmatch.key, modes.deathmatch.name};
        case GameMode::Single: return {"single", modes.single.key, modes.single.name};
        case GameMode::Tutorial: return {"tutorial", modes.tutorial.key, modes.tutorial.name};
        case GameMode::Training: return {"training", modes.training.key, modes.training.name};
        case GameMode::MenuBackdrop:
        case GameMode::CardBackdrop: break;
    }
    return {qv_base::name_of(mode), traits_of(mode).key, traits_of(mode).name};
}

bool is_short_name(std::string_view key) {
    return !key.empty() && std::ranges::all_of(key, [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-';
    });
}

bool check_titles(const ModesConfig& modes, Rules& rules) {
    for (auto mode : modes_with(&GameTraits::playable)) {
        auto [section, key, name] = title_of(modes, mode);
        auto first = title_of(modes, *modes.find_by_key(key));
        if (!rules.holds(is_short_name(key), fmt::format("{}.key", section),
                         "`{}` is not a short name: lowercase Latin letters, digits and hyphens (R-MODE-11)", key) ||
            !rules.holds(first.section == section, fmt::format("{}.key", section),
                         "`{}` is the short name of {} already", key, first.section) ||
            !rules.holds(!qv_base::trimmed(name).empty(), fmt::format("{}.name", section),
                         "a mode needs a name to be shown by"))
            return false;
    }
    return true;
}

bool check(const FallenConfig& fallen, Rules& rules) {
    const auto& stamina = fallen.raised_stamina;
    auto speed = [&](std::string_view field, float share, std::string_view of_what) {
        return rules.holds(std::isfinite(share) && share >= 0, field, "{} is no share of a {} (R-DUO-05)", share,
                           of_what);
    };
    return rules.longer_than_zero("battle_royale.fallen.term", fallen.term, "R-DUO-08") &&
           rules.above_zero("battle_royale.fallen.reserve", fallen.reserve, "R-DUO-06") &&
           rules.holds(fallen.reserve <= most_health, "battle_royale.fallen.reserve",
                       "{} HP do not fit the health of the engine (R-DUO-06)", fallen.reserve) &&
           rules.holds(std::isfinite(fallen.raise_radius) && fallen.raise_radius > 0,
                       "battle_royale.fallen.raise_radius", "{} is no distance above zero (R-DUO-07)",
                       fallen.raise_radius) &&
           rules.longer_than_zero("battle_royale.fallen.raise_time", fallen.raise_time, "R-DUO-07") &&
           rules.above_zero("battle_royale.fallen.raised_health", fallen.raised_health, "R-DUO-07") &&
           rules.holds(stamina.whole > 0 && stamina.part <= stamina.whole, "battle_royale.fallen.raised_stamina",
                       "({}, {}) is no share from 0 to 1 (R-DUO-07)", stamina.part, stamina.whole) &&
           speed("battle_royale.fallen.crawl", fallen.crawl, "walk") &&
           speed("battle_royale.fallen.crawl_lava", fallen.crawl_lava, "crawl");
}

bool check(const TutorialConfig& tutorial, Rules& rules) {
    return rules.holds(tutorial.shot_every > 0, "tutorial.shot_every",
                       "a scripted shooter needs a pause between its shots") &&
           rules.holds(tutorial.shot_damage >= 1 && tutorial.shot_damage <= 100, "tutorial.shot_damage",
                       "a share of the damage from 1 to 100 percent");
}

bool check(const PlayerTurnConfig& turn, Rules& rules) {
    return rules.longer_than_zero("player_turn.longest", turn.longest, "R-PTWIST-08") &&
           rules.longer_than_zero("player_turn.shortest_interval", turn.shortest_interval, "R-PTWIST-08") &&
           rules.longer_than_zero("player_turn.rest", turn.rest, "R-ABIL-10");
}

bool check(const DeathmatchConfig& deathmatch, Rules& rules) {
    return rules.holds(deathmatch.fighters_per_race >= 1 && deathmatch.fighters_per_race <= 2,
                       "deathmatch.fighters_per_race",
                       "must be from 1 to 2, got {}: the fighters of the 12 races fill 24 start rooms at most "
                       "(R-FTR-01, R-FTR-02)",
                       deathmatch.fighters_per_race) &&
           rules.above_zero("deathmatch.kills", deathmatch.kills, "R-MODE-03") &&
           rules.longer_than_zero("deathmatch.time_limit", deathmatch.time_limit, "R-MODE-04") &&
           rules.holds(deathmatch.time_limit <= longest_deathmatch, "deathmatch.time_limit",
                       "{} is longer than the longest match, {} (R-MODE-04)", deathmatch.time_limit,
                       longest_deathmatch) &&
           rules.longer_than_zero("deathmatch.respawn", deathmatch.respawn, "R-MODE-05") &&
           rules.above_zero("deathmatch.start_twists", deathmatch.start_twists, "R-MODE-08") &&
           rules.longer_than_zero("deathmatch.start_time", deathmatch.start_time, "R-MODE-08") &&
           rules.holds(deathmatch.start_time % deathmatch.start_twists == 0, "deathmatch.start_time",
                       "{} does not split into {} whole-tick twists (R-TWIST-06, R-MODE-08)", deathmatch.start_time,
                       deathmatch.start_twists) &&
           rules.longer_than_zero("deathmatch.restock", deathmatch.restock, "R-MODE-10") &&
           rules.longer_than_zero("deathmatch.drop_lifetime", deathmatch.drop_lifetime, "R-MODE-10");
}

}  // namespace

std::string_view ModesConfig::key(GameMode mode) const { return title_of(*this, mode).key; }

std::string_view ModesConfig::name(GameMode mode) const { return title_of(*this, mode).name; }

std::string_view ModesConfig::bots_key(GameMode mode) const {
    return traits_of(mode).by_kills ? std::string_view(deathmatch.key) : key(mode);
}

std::optional<GameMode> ModesConfig::find_by_key(std::string_view wanted) const {
    const auto modes = modes_with(&GameTraits::playable);
    auto found = std::ranges::find(modes, wanted, [&](GameMode mode) { return key(mode); });
    return found == modes.end() ? std::nullopt : std::optional(*found);
}

bool check(const ModesConfig& modes, Rules& rules) {
    return check_titles(modes, rules) && check(modes.battle_royale.fallen, rules) && check(modes.tutorial, rules) &&
           check(modes.player_turn, rules) && check(modes.deathmatch, rules);
}

}  // namespace qv_sim::config
