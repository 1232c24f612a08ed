#include "qv_game/menu/menu.hpp"

#include <algorithm>

#include "engine/text/font.hpp"
#include "qv_game/words.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_game {

using qv_show::Page;

namespace {

constexpr std::pair<Control, Act> keys[] = {{Control::page_up, Act::up},     {Control::page_down, Act::down},
                                            {Control::page_left, Act::left}, {Control::page_right, Act::right},
                                            {Control::enter, Act::enter},    {Control::leave, Act::back},
                                            {Control::clear, Act::clear},    {Control::overview, Act::look}};

// Pages that fill the window hide the others. Dialogs stand over them.
struct Kind {
    Page page;
    bool fills = false;
};
constexpr Kind kinds[] = {{Page::main_list, true}, {Page::play_setup, true}, {Page::heroes, true},
                          {Page::chapters, true},  {Page::network, true},    {Page::settings, true},
                          {Page::pause},           {Page::exit_question},    {Page::cards},
                          {Page::turns},           {Page::arrange}};
static_assert(std::size(kinds) == std::variant_size_v<Menu::AnyPage>);
bool fills(const Menu::AnyPage& page) { return kinds[page.index()].fills; }

void draw_page(engine::ui::Tree& tree, const auto& page, const Choices& choices) {
    qv_show::draw(tree, view(page, choices));
}
void draw_page(engine::ui::Tree&, const Arrange&, const Choices&) {}  // only a touch screen has buttons to move

}  // namespace

void add(Reply& all, Reply one) {
    if (!one.sound.empty()) all.sound = one.sound;
    all.requests.insert(all.requests.end(), one.requests.begin(), one.requests.end());
    if (one.ability) all.ability = one.ability;
    if (one.twist) all.twist = one.twist;
}

float menu_unit(Vec2 pixels) { return std::max(std::min(pixels.x / 1280, pixels.y / 720), 0.5f); }

float hud_unit(Vec2 pixels) {
    const float unit = menu_unit(pixels);
    return unit < 1 ? unit : std::max(unit / 1.5f, 1.0f);
}

void Menu::open_page(Page kind) {
    switch (kind) {
        case Page::play_setup: pages.emplace_back(PlaySetup{}); break;
        case Page::settings:
            pages.emplace_back(SettingsPage{.over_match = std::holds_alternative<Pause>(pages.back())});
            break;
        case Page::arrange: pages.emplace_back(Arrange{}); break;
        case Page::pause: pages.emplace_back(Pause{}); break;
        case Page::exit_question: pages.emplace_back(ExitQuestion{}); break;
        case Page::chapters: pages.emplace_back(Chapters{}); break;
        case Page::network: pages.emplace_back(NetworkPage{}); break;
        case Page::heroes: {
            // What it leads to depends on where the player comes from.
            HeroSelect next = hero_select(choices, choices.modes[choices.mode]);
            if (auto* play = std::get_if<PlaySetup>(&pages.back())) play->row = qv_show::PlayRow::start;
            if (const auto* list = std::get_if<MainList>(&pages.back()))
                next.mode = list->focus == MainList::campaign ? GameMode::Single : GameMode::Training;
            if (const auto* course = std::get_if<Chapters>(&pages.back())) {
                const CourseStart start = start_of(*course, choices);
                next = hero_select(choices, GameMode::Tutorial);
                next.chapter = start.chapter;
                next.step = start.step;
            }
            next.in_room = std::holds_alternative<NetworkPage>(pages.back());
            pages.emplace_back(next);
            break;
        }
        default: break;
    }
}

bool Menu::has_update(const AnyPage& page) const {
    return update && (std::holds_alternative<MainList>(page) || std::holds_alternative<PlaySetup>(page));
}

std::optional<qv_show::OfferView> Menu::offer_on(const AnyPage& page) const {
    if (!choices.net.offer || !std::holds_alternative<MainList>(page)) return {};
    return qv_show::OfferView{.heading = say("net.offer.heading"),
                              .line = offer_line(*choices.net.offer),
                              .button = say("net.item.rejoin"),
                              .hovered = hovered == Page::offer,
                              .below = has_update(page)};
}

std::optional<Reply> Menu::handle_update_button(MainList& list, Act act) {
    const bool there = list.focus == MainList::update, has_button = update && !update->shown.button.empty();
    if (there && has_button && act == Act::enter) return take({.act = Act::click, .at = {.page = Page::update}});
    const bool comes = !there && has_button && act == Act::right;
    const bool leaves = there && (act == Act::left || act == Act::enter);
    if (!comes && !leaves) return {};
    list = {.focus = comes ? MainList::update : MainList::play};
    return Reply{.sound = move_sound};
}

Reply Menu::take(const Action& action) {
    if (pages.empty() || waits) return {};
    if (action.at.page == Page::offer) {
        if (action.act != Act::click || !offer_on(pages.back())) return {};
        pages.emplace_back(NetworkPage{qv_show::NetRow::rejoin});
        return take(Action{.act = Act::enter});
    }
    if (action.at.page == Page::update) {
        if (action.act != Act::click || !has_update(pages.back()) || update->shown.button.empty()) return {};
        if (update->press == UpdatePress::restart && choices.net.serves_friends) {
            pages.emplace_back(ExitQuestion{.restarts = true});
            return {.sound = select_sound};
        }
        return {.sound = select_sound, .requests = {update->press}};
    }
    if (auto* list = std::get_if<MainList>(&pages.back()))
        if (auto reply = handle_update_button(*list, action.act)) return std::move(*reply);
    auto reply = std::visit([&](auto& page) { return qv_game::take(page, choices, action); }, pages.back());
    if (!reply) return {};
    if (reply->closes) pages.pop_back();
    if (reply->opens != Page::none) open_page(reply->opens);
    waits =
        std::ranges::any_of(reply->requests, [](const Request& r) { return std::holds_alternative<StartMatch>(r); });
    return std::move(*reply);
}

Reply Menu::take_keys(Controls& controls) {
    Reply all;
    // While the player turns the Cube, the stick still makes him walk.
    const bool walks = !pages.empty() && std::holds_alternative<Turns>(pages.back());
    if (controls.tilts && !walks) controls.all.pressed[Controls::index(*controls.tilt)] = true;
    for (const auto& [control, act] : keys)
        if (controls.take(control)) add(all, take(Action{.act = act}));
    const bool first = !pages.empty() &&
                       (std::holds_alternative<MainList>(pages.back()) || std::holds_alternative<Cards>(pages.back()));
    if (controls.take(Control::page_back) && !first) add(all, take(Action{.act = Act::back}));
    for (std::string_view rest = controls.text; !rest.empty();)
        if (const char32_t letter = engine::text::take_character(rest); letter == '\b')
            add(all, take(Action{.act = Act::erase}));
        else if (letter >= ' ')
            add(all, take(Action{.act = Act::type, .letter = letter}));
    return all;
}

Reply Menu::take(Act act, engine::ui::Id on, float share) {
    const Action action{.act = act, .at = qv_show::element_of(on), .share = share};
    // A page only reacts to its own elements, so that nothing is clicked through a dialog.
    const bool own = !pages.empty() && action.at.page == kinds[pages.back().index()].page;
    const bool beside = action.at.page == Page::update || action.at.page == Page::offer;
    return own || beside ? take(action) : Reply{};
}

Reply Menu::take(Controls& controls) {
    const bool turning = !pages.empty() && std::holds_alternative<Turns>(pages.back());
    const Controls rest = after_page(controls);
    Reply all = take_keys(controls);
    const bool clicked = controls.take(Control::click);
    constexpr int settled = 5;
    hovered = controls.pointer ? qv_show::element_of(tree->under(*controls.pointer)).page : Page::none;
    const bool stands = ++frames > settled;
    if (!pages.empty() && controls.pointer && ((controls.pointer_moved && stands) || clicked)) {
        const engine::ui::Id id = tree->under(*controls.pointer);
        if (const auto place = tree->where(id))
            add(all, take(clicked ? Act::click : Act::point, id,
                          std::clamp((controls.pointer->x - place->left) / place->width, 0.0f, 1.0f)));
    }
    // A player who turns the Cube can still walk, but the mouse points instead of turning the view. On a pad, the
    // buttons that choose here do nothing else meanwhile.
    if (turning) {
        using enum Control;
        controls.turn = {};
        controls.forget(fire);
        controls.spent[Controls::index(fire)] = rest.spent[Controls::index(fire)];
        if (current_hands() != Hands::pad) return all;
        controls.spent = rest.spent;
        for (const Control one : {jump, crouch, previous_weapon, next_weapon, ultimate, wave}) controls.forget(one);
        return all;
    }
    controls = rest;
    return all;
}

void Menu::draw(Vec2 pixels) {
    tree->begin(pixels, menu_unit(pixels));
    const auto front = std::find_if(pages.rbegin(), pages.rend(), fills);
    const std::size_t first = front == pages.rend() ? 0 : static_cast<std::size_t>(pages.rend() - front) - 1;
    for (std::size_t i = first; i < pages.size(); ++i) {
        // Only the front dialog is drawn.
        if (i + 1 < pages.size() && !fills(pages[i])) continue;
        std::visit([&](const auto& page) { draw_page(*tree, page, choices); }, pages[i]);
        if (const auto offer = offer_on(pages[i])) qv_show::draw(*tree, *offer);
        if (!has_update(pages[i])) continue;
        qv_show::UpdateView shown = update->shown;
        const auto* list = std::get_if<MainList>(&pages[i]);
        shown.hovered = hovered == Page::update || (list && list->focus == MainList::update);
        qv_show::draw(*tree, shown);
    }
    tree->end();
}

}  // namespace qv_game
