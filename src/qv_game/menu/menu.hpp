#pragma once

#include <memory>
#include <variant>
#include <vector>

#include "engine/ui/tree.hpp"
#include "qv_game/input/controls.hpp"
#include "qv_game/menu/network/net_page.hpp"
#include "qv_game/menu/pages/cards.hpp"
#include "qv_game/menu/pages/dialogs.hpp"
#include "qv_game/menu/pages/heroes.hpp"
#include "qv_game/menu/pages/main_list.hpp"
#include "qv_game/menu/pages/settings.hpp"
#include "qv_game/menu/pages/turns.hpp"
#include "qv_game/menu/update.hpp"
#include "qv_game/touch/arrange.hpp"

namespace qv_game {

// The pages that are open over a match, or instead of one. The last is in front and hears of everything.
struct Menu {
    using AnyPage = std::variant<MainList, PlaySetup, HeroSelect, Chapters, NetworkPage, SettingsPage, Pause,
                                 ExitQuestion, Cards, Turns, Arrange>;

    Choices choices;
    std::vector<AnyPage> pages;
    std::unique_ptr<engine::ui::Tree> tree = std::make_unique<engine::ui::Tree>();
    bool waits = false;                // for a match that is being made: until then nothing more is asked for
    int ability = 0;                   // the card that he took last
    int frames = 0;                    // since the menu opened: the pointer finds its place first, then it counts
    std::optional<UpdateLine> update;  // beside the main list and the set-up of a match
    qv_show::Page pointed{};           // what stands beside the page, if the pointer is on it

    bool open() const { return !pages.empty(); }
    // Instead of a match, not over one.
    bool main() const { return open() && std::holds_alternative<MainList>(pages.front()); }
    // Makes actions of the controls and gives them to the page in front; the controls are empty afterwards.
    Reply take(Controls& controls);
    Reply take_keys(Controls& controls);  // from these alone
    // Of an element of the page in front, by a pointer or a finger.
    Reply take(Act act, engine::ui::Id on, float share = 0);
    Reply take(const Action& action);
    void draw(Vec2 pixels);
    bool has_update(const AnyPage& page) const;
    // The way back to a battle, over the main list.
    std::optional<qv_show::OfferView> offer_on(const AnyPage& page) const;

  private:
    void open_page(qv_show::Page kind);
    // Keys get from the main list to the button of the update, which may be gone when they are used next.
    std::optional<Reply> go_beside(MainList& list, Act act);
};

// What came of one thing after another.
void add(Reply& all, Reply one);

// How many pixels a unit of the menus has: there is always room for 1280 × 720.
float menu_unit(Vec2 pixels);
// As large as the menus on small windows; large ones give the fight more room.
float hud_unit(Vec2 pixels);

}  // namespace qv_game
