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

// The pages that are open over a match, or instead of one. The last one is in front and gets all input.
struct Menu {
    using AnyPage = std::variant<MainList, PlaySetup, HeroSelect, Chapters, NetworkPage, SettingsPage, Pause,
                                 ExitQuestion, Cards, Turns, Arrange>;

    Choices choices;
    std::vector<AnyPage> pages;
    std::unique_ptr<engine::ui::Tree> tree = std::make_unique<engine::ui::Tree>();
    bool waits = false;                // for a match that is being built: until then the pages ignore all input
    int ability = 0;                   // the card that the player took last
    int frames = 0;                    // since the menu opened: the pointer's motion is ignored in the first ones
    std::optional<UpdateLine> update;  // beside the main list and the set-up of a match
    qv_show::Page hovered{};           // what the pointer is on: the page, or the update or offer beside it

    bool open() const { return !pages.empty(); }
    // Instead of a match, not over one.
    bool main() const { return open() && std::holds_alternative<MainList>(pages.front()); }
    // Turns the controls into actions of the page in front, which uses them up.
    Reply take(Controls& controls);
    Reply take_keys(Controls& controls);  // only from keys and letters
    // An action on an element of the page in front, by pointer or finger.
    Reply take(Act act, engine::ui::Id on, float share = 0);
    Reply take(const Action& action);
    void draw(Vec2 pixels);
    bool has_update(const AnyPage& page) const;
    // The offer to return to a battle, shown over the main list.
    std::optional<qv_show::OfferView> offer_on(const AnyPage& page) const;

  private:
    void open_page(qv_show::Page kind);
    // Moves the focus by keys between the main list and the update's button, which may be gone at the next key press.
    std::optional<Reply> handle_update_button(MainList& list, Act act);
};

// Merges the reply to one more action into `all`.
void add(Reply& all, Reply one);

// Pixels per unit of the menus, which have room for at least 1280 × 720 units.
float menu_unit(Vec2 pixels);
// As large as the menus on small windows; large ones give the fight more room.
float hud_unit(Vec2 pixels);

}  // namespace qv_game
