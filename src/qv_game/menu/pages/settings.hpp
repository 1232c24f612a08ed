#pragma once

#include <optional>

#include "qv_game/menu/action.hpp"
#include "qv_game/menu/choices.hpp"
#include "qv_show/menu/settings.hpp"

namespace qv_game {

struct SettingsPage {
    std::size_t tab = 0;  // picture, game; on a phone picture, screen, game
    SettingsRow row = SettingsRow::preset;
    bool over_match = false;
};
std::optional<Reply> take(SettingsPage& page, Choices& choices, const Action& action);
qv_show::SettingsView view(const SettingsPage& page, const Choices& choices);

}  // namespace qv_game
