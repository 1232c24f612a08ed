#include "qv_game/menu/pages/cards.hpp"

#include <fmt/format.h>

#include "qv_base/table.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/game/ability_card.hpp"

namespace qv_game {

using qv_sim::config::Ability;

namespace {

constexpr int count = qv_sim::config::ability_count, columns = 3;
constexpr qv_base::Table<Ability, std::string_view> points{{"abil.point.shield", "abil.point.heal", "abil.point.scan",
                                                            "abil.point.ammo", "abil.point.ascetic",
                                                            "abil.point.eraser", "abil.point.twist"}};

bool is_of_use(const Cards& page, int card) {
    return !page.cube_is_fixed || card != static_cast<int>(Ability::WorldTwist);
}

Reply choose(const Cards& page) {
    if (!is_of_use(page, page.focus)) return {.sound = error_sound};
    return {.sound = select_sound, .ability = static_cast<Ability>(page.focus), .closes = true};
}

}  // namespace

std::optional<Reply> take(Cards& page, Choices&, const Action& action) {
    switch (action.act) {
        case Act::left:
        case Act::right: page.focus = stepped(page.focus, way_of(action.act), count); return Reply{.sound = move_sound};
        case Act::up:
        case Act::down: {
            const int next = page.focus + way_of(action.act) * columns;
            if (next < 0 || next >= count) return Reply{.sound = error_sound};
            page.focus = next;
            return Reply{.sound = move_sound};
        }
        case Act::type:
            if (action.letter < '1' || action.letter >= '1' + count) return std::nullopt;
            page.focus = static_cast<int>(action.letter - '1');
            return choose(page);
        case Act::enter: return choose(page);
        case Act::back: return Reply{.sound = select_sound, .opens = qv_show::Page::pause};
        case Act::point:
        case Act::click: {
            const bool moved = std::exchange(page.focus, action.at.row) != action.at.row;
            if (action.act == Act::click) return choose(page);
            return Reply{.sound = moved ? move_sound : ""};
        }
        default: return std::nullopt;
    }
}

qv_show::CardsView view(const Cards& page, const Choices& choices) {
    const std::string_view key = choices.fingers ? "phone.cards" : "abil.hint";
    std::string hint(words(key));
    if (page.time_left) hint.append(" · ").append(words(fmt::format("{}.time", key)));
    qv_show::CardsView shown{.title = say("abil.title"),
                             .hint = std::move(hint),
                             .numbered = current_hands() == Hands::keys,
                             .focus = static_cast<std::size_t>(page.focus),
                             .time_left = page.time_left};
    for (int i = 0; i < count; ++i) {
        const auto ability = static_cast<Ability>(i);
        const auto card = qv_sim::game::ability_card(*choices.rules->config, ability);
        const bool useless = !is_of_use(page, i);
        const std::string_view point = useless ? "turn.why.not_here" : points[ability];
        shown.cards.push_back({translate(card.title), say(point), translate(card.text),
                               choices.picture(std::string(card.icon)), useless});
    }
    return shown;
}

}  // namespace qv_game
