#include "qv_game/menu/pages/dialogs.hpp"

#include <utility>

#include "qv_game/hud/hints.hpp"
#include "qv_game/words.hpp"

namespace qv_game {

using qv_show::Page;

namespace {

// Moves through the items of a dialog, by pointer or by keys.
std::optional<std::string_view> moved(int& item, int count, const Action& action) {
    if (action.act == Act::point || action.act == Act::click)
        return std::exchange(item, action.at.row) != action.at.row ? move_sound : "";
    if (action.act > Act::right) return std::nullopt;
    item = stepped(item, way_of(action.act), count);
    return move_sound;
}

}  // namespace

std::optional<Reply> take(Pause& page, Choices&, const Action& action) {
    const auto sound = action.act == Act::left || action.act == Act::right ? std::nullopt : moved(page.item, 3, action);
    if (sound && action.act != Act::click) return Reply{.sound = *sound};
    if (action.act == Act::back) return Reply{.sound = back_sound, .closes = true};
    if (action.act != Act::enter && action.act != Act::click) return std::nullopt;
    if (page.item == 0) return Reply{.sound = back_sound, .closes = true};
    if (page.item == 1) return Reply{.sound = select_sound, .opens = Page::settings};
    return Reply{.sound = select_sound, .requests = {LeaveMatch{}}, .closes = true};
}

qv_show::PauseView view(const Pause& page, const Choices& choices) {
    return {.title = say("pause.title"),
            .note = say("pause.note"),
            .hint = non_breaking(say("pause.hint")),
            .items = {say("pause.resume"), say("pause.settings"), say("pause.leave")},
            .leaving = std::string(choices.net.fights ? words("pause.seat") : ""),
            .focus = page.item};
}

std::optional<Reply> take(ExitQuestion& page, Choices&, const Action& action) {
    const auto sound = moved(page.item, 2, action);
    if (sound && action.act != Act::click) return Reply{.sound = *sound};
    if (action.act == Act::back) return Reply{.sound = back_sound, .closes = true};
    if (action.act != Act::enter && action.act != Act::click) return std::nullopt;
    Reply reply{.sound = back_sound, .closes = true};
    if (page.item == 0) reply.requests.push_back(page.restarts ? Request(UpdatePress::restart) : Quit{});
    return reply;
}

qv_show::ExitView view(const ExitQuestion& page, const Choices& choices) {
    return {.title = say("exit.title"),
            .note = std::string(choices.net.serves_friends ? words("exit.friends") : ""),
            .items = {say(page.restarts ? "upd.restart" : "exit.exit"), say("exit.stay")},
            .focus = page.item};
}

}  // namespace qv_game
