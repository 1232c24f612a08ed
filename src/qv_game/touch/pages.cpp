#include "qv_game/touch/pages.hpp"

#include <algorithm>
#include <cmath>

#include "qv_game/touch/arrange.hpp"
#include "qv_game/words.hpp"
#include "qv_show/phone/pages.hpp"

namespace qv_game {

using engine::ui::Tree;
using qv_show::element_of;
using qv_show::id_of;
using qv_show::NetRow;
using qv_show::Page;
using qv_show::PlayRow;
using qv_show::phone::Kit;

namespace {

constexpr float long_touch = 0.4f;  // seconds: only asks what something does
constexpr float second_tap = 0.3f;  // seconds: so soon it is meant for what was there before the page

// ---- typing

struct Field {
    std::string_view title;
    const std::string* text = nullptr;
    std::string_view empty;
    bool digits = false;
};

std::optional<Field> field_of(const MainList& page, const Choices& choices) {
    if (page.focus >= 0) return {};
    return Field{"menu.name", &choices.settings.name, "net.name.placeholder"};
}
std::optional<Field> field_of(const PlaySetup& page, const Choices& choices) {
    if (page.row != PlayRow::seed) return {};
    return Field{"kbd.seed", &choices.seed, "menu.seed.random", true};
}
std::optional<Field> field_of(const NetworkPage& page, const Choices& choices) {
    if (!takes_letters(page.row, choices)) return {};
    switch (page.row) {
        case NetRow::name: return Field{"phone.net.name", &choices.settings.name, "net.name.placeholder"};
        case NetRow::address: return Field{"phone.net.address", &choices.net.address, "net.address.placeholder"};
        case NetRow::code: return Field{"phone.net.keys", &choices.net.code, "net.code.placeholder", true};
        case NetRow::seed: return Field{"kbd.seed", &choices.seed, "menu.seed.random", true};
        default: return {};
    }
}
std::optional<Field> field_of(const auto&, const Choices&) { return {}; }

// The field on the front page that takes letters.
std::optional<Field> field_in(const Menu& menu) {
    if (!menu.open()) return {};
    return std::visit([&](const auto& page) { return field_of(page, menu.choices); }, menu.pages.back());
}

// Whether the element is a field.
bool is_field(qv_show::Element at) {
    const auto row = static_cast<NetRow>(at.row);
    if (at.page == Page::main_list) return at.row == 0;
    if (at.page == Page::play_setup)
        return static_cast<PlayRow>(at.row) == PlayRow::seed && at.index == qv_show::seed_field;
    return at.page == Page::network && at.index != qv_show::step_forward &&
           (row == NetRow::name || row == NetRow::address || row == NetRow::code || row == NetRow::seed);
}

Reply press_key(PhonePages& phone, Menu& menu, std::size_t key) {
    using namespace qv_show::phone;
    if (key == key_done || key == beside_keys) {
        phone.is_typing = false;
        // A whole address leads to the rooms there.
        const auto* network = std::get_if<NetworkPage>(&menu.pages.back());
        const bool asks = key == key_done && network && network->row == NetRow::address;
        return asks && !menu.choices.net.address.empty() ? menu.take(Action{.act = Act::enter})
                                                         : Reply{.sound = select_sound};
    }
    if (key == key_shift) return phone.capital = !phone.capital, Reply{.sound = digit_sound};
    if (key == key_erase) return menu.take(Action{.act = Act::erase});
    if (key < ' ') return {};
    auto letter = static_cast<char32_t>(key);
    if (std::exchange(phone.capital, false) && letter >= 'a' && letter <= 'z') letter -= 'a' - 'A';
    return menu.take(Action{.act = Act::type, .letter = letter});
}

// ---- tapping

bool is_slider(Id id) {
    const auto at = element_of(id);
    return at.page == Page::settings && at.index == qv_show::settings_slider;
}

// Touching an arrow of the Cube shows what it would do; a short tap makes the turn.
Reply answer_turns(Menu& menu, const Tap& tap) {
    auto& page = std::get<Turns>(menu.pages.back());
    const auto at = element_of(tap.on);
    if (at.page != Page::turns) return tap.ended ? menu.take(Action{.act = Act::back}) : Reply{};
    if (at.row >= page.arrows.size()) return {};
    if (!tap.ended) return page.shown.focus == at.row ? Reply{} : menu.take(Act::point, tap.on);
    return tap.held < long_touch ? menu.take(Act::click, tap.on) : Reply{};
}

Reply answer(PhonePages& phone, Menu& menu, const Tap& tap) {
    const auto at = element_of(tap.on);
    if (!menu.open() || phone.open - tap.held < second_tap) return {};
    if (std::holds_alternative<Turns>(menu.pages.back())) return answer_turns(menu, tap);
    if (!tap.ended) return {};
    if (at.page == Page::keyboard) return press_key(phone, menu, at.row);
    Reply reply = menu.take(Act::click, tap.on, tap.share);
    if (is_field(at) && field_in(menu)) phone.is_typing = true;
    return reply;
}

// Separates fingers that move buttons from those on the menu between them.
void arrange(PhonePages& phone, Menu& menu, std::vector<Touch>& touches) {
    auto* page = menu.open() ? std::get_if<Arrange>(&menu.pages.back()) : nullptr;
    if (!page) return;
    const TouchArea area = touch_area(phone, menu.tree->pixels());
    std::vector<Touch> taps, drags;
    for (Touch touch : touches) {
        const bool on_menu = touch.stage == Touch::Stage::began && menu.tree->under(touch.position) != 0;
        const bool taken = std::ranges::find(taps, touch.finger, &Touch::finger) != taps.end();
        if (on_menu || taken || phone.taps.finger == touch.finger) {
            taps.push_back(touch);
        } else {
            touch.position = touch.position * (1 / area.scale);
            drags.push_back(touch);
        }
    }
    drag(*page, menu.choices, drags, area);
    touches = std::move(taps);
}

// ---- the picture

// What Enter would choose.
Id focus_of(const MainList& page) {
    if (page.focus == MainList::update) return id_of(Page::update, 0);
    return id_of(Page::main_list, static_cast<std::size_t>(page.focus + 1));
}
Id focus_of(const PlaySetup& page, const Choices& choices) {
    const std::size_t chosen[] = {0, choices.cube, choices.mode, choices.duo, choices.bots};
    const auto row = static_cast<std::size_t>(page.row);
    const bool chooses = row > 0 && row < std::size(chosen);
    return id_of(Page::play_setup, row,
                 chooses                     ? chosen[row] + 1
                 : page.row == PlayRow::seed ? qv_show::seed_field
                                             : 0);
}
Id focus_of(const SettingsPage& page, const Choices& choices) {
    const auto row = static_cast<std::size_t>(page.row);
    if (page.row >= SettingsRow::reset) return id_of(Page::settings, row);
    if (page.row == SettingsRow::sensitivity) return id_of(Page::settings, row, qv_show::settings_slider);
    return id_of(Page::settings, row, value_of(choices.settings.now(), page.row) + 1u);
}
Id focus_of(const NetworkPage& page, const Choices& choices) {
    const NetworkPage at = valid_focus(page, choices);
    return id_of(Page::network, static_cast<std::size_t>(at.row), at.index);
}
Id focus_of(const HeroSelect& page) {
    return page.slot ? id_of(Page::heroes, qv_show::hero_slot + *page.slot, 2) : id_of(Page::heroes, page.race);
}
Id focus_of(const Chapters& page) { return id_of(Page::chapters, static_cast<std::size_t>(page.row)); }
Id focus_of(const Pause& page) { return id_of(Page::pause, static_cast<std::size_t>(page.item)); }
Id focus_of(const ExitQuestion& page) { return id_of(Page::exit_question, static_cast<std::size_t>(page.item)); }
Id focus_of(const Cards& page) { return id_of(Page::cards, static_cast<std::size_t>(page.focus)); }
Id focus_of(const auto&) { return 0; }

Id focus_in(const Menu& menu) {
    return std::visit(
        [&](const auto& page) {
            if constexpr (requires { focus_of(page, menu.choices); })
                return focus_of(page, menu.choices);
            else
                return focus_of(page);
        },
        menu.pages.back());
}

// Identifies the lists that are shown: those of another page begin at their top.
constexpr int details = 16;
int kind_of(const Menu& menu) {
    const auto& page = menu.pages.back();
    int detail = 0;
    if (const auto* settings = std::get_if<SettingsPage>(&page)) detail = static_cast<int>(settings->tab);
    if (std::holds_alternative<NetworkPage>(page)) detail = static_cast<int>(menu.choices.net.screen);
    return static_cast<int>(page.index()) * details + detail;
}

// A row of a phone's pages is an eighth of the screen, but always large enough for a finger. In portrait it is smaller,
// so that things which belong side by side still fit.
float row_of(const PhonePages& phone, Vec2 pixels) {
    constexpr float narrowest = 720;
    const Vec2 screen = pixels * (1 / phone.scale);
    return std::min(std::clamp((screen.y - 8) / 8, 48.0f, 64.0f), screen.x * qv_show::phone::row / narrowest);
}

void draw_page(const Kit& kit, const auto& page, const Choices& choices, const TouchArea&) {
    qv_show::phone::draw(kit, view(page, choices));
}
void draw_page(const Kit& kit, const Arrange& page, const Choices& choices, const TouchArea& area) {
    draw(kit, view(page, choices, area));
}

void draw_once(PhonePages& phone, Menu& menu, Vec2 pixels) {
    Tree& tree = *menu.tree;
    const bool arranges = std::holds_alternative<Arrange>(menu.pages.back());
    const TouchArea area = touch_area(phone, pixels);
    const float grown = arranges ? area.scale / phone.scale : row_of(phone, pixels) / qv_show::phone::row;
    const Id pressed = phone.taps.pressed(tree);
    tree.begin(pixels, phone.scale * grown);
    const Kit kit{tree, phone.taps.lists, pressed, phone.keys ? focus_in(menu) : 0, phone.margin / grown};
    // The question before quitting is drawn over the main list, all other pages alone.
    const std::size_t count = menu.pages.size();
    const bool asks = count > 1 && std::holds_alternative<ExitQuestion>(menu.pages.back());
    for (std::size_t i = count - (asks ? 2 : 1); i < count; ++i) {
        std::visit([&](const auto& page) { draw_page(kit, page, menu.choices, area); }, menu.pages[i]);
        if (const auto offer = menu.offer_on(menu.pages[i])) qv_show::phone::draw(kit, *offer);
        if (menu.has_update(menu.pages[i]) && std::holds_alternative<MainList>(menu.pages[i]))
            qv_show::phone::draw(kit, menu.update->shown);
    }
    if (const auto field = field_in(menu); field && phone.is_typing) {
        qv_show::phone::KeyboardView keys{.title = say(field->title),
                                          .done = say("kbd.done"),
                                          .entry = {*field->text + "_"},
                                          .digits = field->digits,
                                          .capitals = phone.capital};
        if (field->text->empty()) keys.entry = {say(field->empty), true};
        qv_show::phone::draw(kit, keys);
    }
    tree.end();
    measure(phone.taps.lists, tree);
}

}  // namespace

TouchArea touch_area(const PhonePages& phone, Vec2 pixels) {
    // On a small phone the buttons shrink, so that they leave each other room.
    const float scale = phone.scale * std::clamp(pixels.x / phone.scale / 850, 0.75f, 1.0f);
    const Vec2 screen = pixels * (1 / scale);
    const float margin = std::min(phone.margin * phone.scale / scale, screen.x / 4);
    return {{margin, 0, screen.x - 2 * margin, screen.y}, screen, scale};
}

Reply take(PhonePages& phone, Menu& menu, Controls& controls, float seconds) {
    const std::size_t open = menu.pages.size();
    const bool typed = phone.is_typing;
    phone.open += seconds;
    const Controls rest = after_page(controls);
    Reply all = menu.take_keys(controls);
    if (!all.sound.empty() || menu.pages.size() != open) phone.keys = true;
    if (!controls.touches.empty()) phone.keys = false;
    arrange(phone, menu, controls.touches);
    for (const Tap& tap : follow(phone.taps, controls.touches, *menu.tree, seconds, is_slider))
        add(all, answer(phone, menu, tap));
    if (!field_in(menu)) phone.is_typing = false;
    if (phone.is_typing != typed) phone.open = 0;
    controls = rest;
    return all;
}

void draw(PhonePages& phone, Menu& menu, Vec2 pixels) {
    const int kind = kind_of(menu), before = std::exchange(phone.shown, kind);
    if (before != kind) {
        phone.taps.lists.clear();
        // The tabs of the settings stay where they are, so they can be tapped through quickly.
        if (!std::holds_alternative<SettingsPage>(menu.pages.back()) || before / details != kind / details)
            phone.open = 0;
    }
    draw_once(phone, menu, pixels);
    if (!phone.scrolled) return;
    for (Scroll& list : phone.taps.lists)
        list.offset = std::min(*phone.scrolled * qv_show::phone::row / row_of(phone, pixels), list.most);
    draw_once(phone, menu, pixels);
}

void use_phone_pages(Menu& menu, bool fingers) {
    menu.choices.fingers = fingers;
    if (!fingers && menu.open() && std::holds_alternative<Arrange>(menu.pages.back())) menu.pages.pop_back();
    if (auto* settings = menu.open() ? std::get_if<SettingsPage>(&menu.pages.back()) : nullptr)
        *settings = {.over_match = settings->over_match};
}

void open_keyboard(PhonePages& phone, Menu& menu) {
    if (!menu.open()) return;
    auto& front = menu.pages.back();
    if (auto* list = std::get_if<MainList>(&front)) list->focus = -1;
    if (auto* play = std::get_if<PlaySetup>(&front)) play->row = PlayRow::seed;
    if (auto* network = std::get_if<NetworkPage>(&front))
        network->row = menu.choices.net.screen == NetGame::Screen::lobby   ? NetRow::address
                       : menu.choices.net.screen == NetGame::Screen::rooms ? NetRow::code
                                                                           : NetRow::seed;
    phone.is_typing = field_in(menu).has_value();
}

}  // namespace qv_game
