#pragma once

#include "qv_show/menu/cards.hpp"
#include "qv_show/menu/dialogs.hpp"
#include "qv_show/menu/heroes.hpp"
#include "qv_show/menu/main_list.hpp"
#include "qv_show/menu/network.hpp"
#include "qv_show/menu/settings.hpp"
#include "qv_show/menu/turns.hpp"
#include "qv_show/menu/update.hpp"
#include "qv_show/phone/kit.hpp"

// The pages as a phone shows them.
namespace qv_show::phone {

void draw(const Kit& kit, const MainListView& view);
void draw(const Kit& kit, const PlaySetupView& view);
void draw(const Kit& kit, const HeroesView& view);
void draw(const Kit& kit, const ChaptersView& view);
void draw(const Kit& kit, const NetworkView& view);
void draw(const Kit& kit, const SettingsView& view);
void draw(const Kit& kit, const PauseView& view);
void draw(const Kit& kit, const ExitView& view);
void draw(const Kit& kit, const CardsView& view);
void draw(const Kit& kit, const TurnsView& view);
void draw(const Kit& kit, const UpdateView& view);  // beside the main list
void draw(const Kit& kit, const OfferView& view);   // there, too

// Covers everything while the player types.
struct KeyboardView {
    std::string title, done;
    Entry entry;
    bool digits = false;  // only
    bool capitals = false;
};
void draw(const Kit& kit, const KeyboardView& view);
// Rows of Page::keyboard: a letter, or one of these.
inline constexpr std::size_t key_erase = 1, key_shift = 2, key_done = 3, beside_keys = 4;

}  // namespace qv_show::phone
