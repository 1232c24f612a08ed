#include "qv_game/menu/hero_texts.hpp"

#include <fmt/format.h>

#include "qv_base/log.hpp"
#include "qv_base/ron/read.hpp"
#include "qv_base/text.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/loader.hpp"

namespace qv_game {

struct Heroes {
    std::vector<Hero> heroes;
};
QV_LENIENT(Heroes, heroes)

namespace {

constexpr qv_base::Log log{"qv_game::documents"};

}  // namespace

const std::string& HeroText::now() const { return current_language() == Language::russian ? ru : en; }

std::expected<std::vector<Hero>, std::string> read_heroes(std::string_view text) {
    auto read = qv_base::ron::read<Heroes>(text);
    if (!read) return std::unexpected(to_string(read.error()));
    std::vector<Hero>& heroes = read->heroes;
    if (heroes.size() != qv_sim::config::race_count)
        return std::unexpected(fmt::format("{} heroes, not {}", heroes.size(), qv_sim::config::race_count));
    for (std::size_t i = 0; i < heroes.size(); ++i) {
        const Hero& hero = heroes[i];
        const auto expected = static_cast<Race>(i);
        if (hero.race != expected)
            return std::unexpected(
                fmt::format("{} stands where {} should", qv_base::name_of(hero.race), qv_base::name_of(expected)));
        for (const HeroText* words :
             {&hero.name, &hero.title, &hero.about, &hero.strengths, &hero.ult_name, &hero.ult, &hero.home})
            if (qv_base::trimmed(words->en).empty() || qv_base::trimmed(words->ru).empty())
                return std::unexpected(fmt::format("{}: an empty line", qv_base::name_of(hero.race)));
    }
    return std::move(heroes);
}

const Hero& hero_of(Race race) {
    static const std::vector<Hero> heroes = [] {
        auto read = read_heroes(qv_sim::config::embedded_document("heroes.ron"));
        if (!read) log.error("heroes: assets/config/heroes.ron does not read: {}", read.error());
        return read.value_or(std::vector<Hero>{});
    }();
    static const Hero nobody;
    const auto number = static_cast<std::size_t>(race);
    return number < heroes.size() ? heroes[number] : nobody;
}

}  // namespace qv_game
