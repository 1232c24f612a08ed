#include "qv_game/touch/pages.hpp"

#include <gtest/gtest.h>

#include "qv_game/input/device.hpp"
#include "qv_show/phone/pages.hpp"

namespace qv_game {
namespace {

using engine::ui::Piece;
using engine::ui::Rect;
using qv_show::id_of;
using qv_show::NetRow;
using qv_show::Page;
using qv_show::PlayRow;
using enum Touch::Stage;

// Somebody with a phone in landscape, and nothing but fingers.
class Fingertips : public testing::Test {
  protected:
    Fingertips() {
        menu.choices.rules = std::make_shared<qv_match::RuleSet>(qv_match::RuleSet::shared());
        menu.pages.emplace_back(MainList{});
        use_phone_pages(menu, true);
        draw(phone, menu, pixels);
    }
    std::string frame(std::vector<Touch> touches, float seconds = 0.016f) {
        Controls controls;
        controls.touches = std::move(touches);
        Reply reply = take(phone, menu, controls, seconds);
        std::ranges::move(reply.requests, std::back_inserter(requests));
        if (menu.open()) draw(phone, menu, pixels);
        return reply.sound.empty() ? "" : std::string(1, reply.sound[3]);
    }
    std::string tap(Vec2 at) {
        frame({{1, began, at}});
        return frame({{1, ended, at}});
    }
    template <class Row>
    std::string tap(Page page, Row row, std::size_t index = 0) {
        const Id id = id_of(page, static_cast<std::size_t>(row), index);
        frame({}, 0.4f);  // to see the page first
        for (int i = 0; i < 40 && !is_whole(id); ++i) swipe(-100);
        const auto place = menu.tree->where(id);
        if (!place) return "?";
        return tap(Vec2{place->left + place->width / 2, place->top + place->height / 2});
    }
    // Where lists lie.
    void swipe(float way) {
        frame({{1, began, {1100, 800}}});
        frame({{1, moved, {1100, 800 + way / 2}}});
        frame({{1, moved, {1100, 800 + way}}});
        frame({{1, ended, {1100, 800 + way}}});
    }
    bool is_whole(Id id) const {
        const auto place = menu.tree->where(id);
        return place && place->height > 44 * phone.scale;
    }
    void type(std::string_view keys) {
        for (const char key : keys) tap(Page::keyboard, key);
    }

    const Vec2 pixels{2400, 1080};
    PhonePages phone{.scale = 2.75f, .margin = 24};
    Menu menu;
    std::vector<Request> requests;
};

TEST_F(Fingertips, StartAMatchWithAHeroInAnotherLook) {
    EXPECT_EQ(tap(Page::main_list, 1), "s");
    EXPECT_EQ(tap(Page::play_setup, PlayRow::cube, 2), "s");
    EXPECT_EQ(tap(Page::play_setup, PlayRow::seed, qv_show::seed_field), "m");
    EXPECT_TRUE(phone.is_typing);
    type("42");
    EXPECT_EQ(tap(Page::keyboard, qv_show::phone::key_done), "s");
    EXPECT_EQ(tap(Page::play_setup, PlayRow::start), "s");
    EXPECT_EQ(tap(Page::heroes, Race::Mycelians), "m");
    EXPECT_EQ(tap(Page::heroes, qv_show::hero_looks), "s");
    EXPECT_EQ(tap(Page::heroes, qv_show::hero_slot, 2), "s");
    EXPECT_EQ(tap(Page::heroes, qv_show::hero_looks), "b");
    EXPECT_EQ(tap(Page::heroes, qv_show::hero_fight), "s");
    const auto& match = std::get<qv_film::Scenario>(std::get<StartMatch>(requests.back()).match);
    EXPECT_EQ(match.size, 3);
    EXPECT_EQ(match.seed, 42u);
    EXPECT_EQ(match.race, Race::Mycelians);
    EXPECT_FALSE(menu.choices.settings.looks.empty());
}

TEST_F(Fingertips, TypeOnTheKeyboardAndLeaveItBesideTheKeys) {
    tap(Page::main_list, 0);
    tap(Page::keyboard, qv_show::phone::key_shift);
    type("ann");
    tap(Page::keyboard, qv_show::phone::key_erase);
    EXPECT_EQ(menu.choices.settings.name, "An");
    tap({2395, 5});
    EXPECT_FALSE(phone.is_typing);
    // A code has only digits.
    menu.pages.emplace_back(NetworkPage{});
    frame({});
    tap(Page::network, NetRow::code);
    EXPECT_EQ(tap(Page::keyboard, 'a'), "?");
    type("123456");
    EXPECT_EQ(menu.choices.net.code, "123456");
    // The address of the online service is not typed.
    tap(Page::keyboard, qv_show::phone::key_done);
    menu.choices.net.online_host = "play-1.example";
    tap(Page::network, NetRow::address);
    EXPECT_FALSE(phone.is_typing);
    EXPECT_EQ(menu.choices.net.screen, NetGame::Screen::rooms);
}

TEST_F(Fingertips, PressNothingOnAPageThatHasJustOpened) {
    const auto middle = [&](Id id) {
        const Rect at = *menu.tree->where(id);
        return Vec2{at.left + at.width / 2, at.top + at.height / 2};
    };
    tap(Page::main_list, 1);
    const Vec2 start = middle(id_of(Page::play_setup, static_cast<std::size_t>(PlayRow::start)));
    EXPECT_EQ(tap(start), "") << "the second of two quick taps";
    frame({{1, began, start}});
    frame({}, 1);
    EXPECT_EQ(frame({{1, ended, start}}), "") << "however long the finger stays";
    EXPECT_TRUE(std::holds_alternative<PlaySetup>(menu.pages.back()));
    for (const std::size_t cube : {3u, 1u, 2u})
        EXPECT_EQ(tap(middle(id_of(Page::play_setup, static_cast<std::size_t>(PlayRow::cube), cube))), "s")
            << "the same page takes quick taps";

    tap(Page::play_setup, PlayRow::seed, qv_show::seed_field);
    EXPECT_EQ(tap(middle(id_of(Page::keyboard, '7'))), "") << "nor on a keyboard";
    frame({}, 0.4f);
    for (const char digit : {'4', '2', '2'}) tap(middle(id_of(Page::keyboard, static_cast<std::size_t>(digit))));
    EXPECT_EQ(menu.choices.seed, "422");
}

TEST_F(Fingertips, MoveListsAndSliders) {
    menu.pages = {SettingsPage{}};
    frame({});
    const Id list = id_of(Page::list, 0);
    const auto offset = [&] { return std::ranges::find(phone.taps.lists, list, &Scroll::list)->offset; };
    const Levels before = menu.choices.settings.now();
    swipe(-300);
    const float moved_to = offset();
    EXPECT_GT(moved_to, 100);
    frame({});
    EXPECT_GT(offset(), moved_to) << "it glides on";
    EXPECT_EQ(menu.choices.settings.now(), before) << "what lay under the finger was not chosen";
    swipe(5000);
    EXPECT_EQ(offset(), 0);

    tap(Page::settings, qv_show::settings_tab_row, 2);
    const Rect track = *menu.tree->where(
        id_of(Page::settings, static_cast<std::size_t>(SettingsRow::sensitivity), qv_show::settings_slider));
    const Vec2 begin{track.left + track.width / 2, track.top + track.height / 2};
    frame({{1, began, begin}});
    frame({{1, moved, {track.right() + 50, begin.y + 30}}});
    EXPECT_EQ(menu.choices.settings.now().sensitivity, 30) << "at once";
    frame({{1, ended, {track.left - 50, begin.y}}});
    EXPECT_EQ(menu.choices.settings.now().sensitivity, 0);
}

TEST_F(Fingertips, MoveAndResizeTheButtonsOfAMatch) {
    menu.pages = {SettingsPage{.tab = 2}, Arrange{}};
    frame({});
    const auto place = [&](TouchButton button) {
        const TouchArea area = touch_area(phone, pixels);
        return place_of(area, current_arrangement(menu.choices.settings.touch, area), button);
    };
    const auto middle = [&](TouchButton button) {
        const Rect at = place(button);
        return Vec2{at.left + at.width / 2, at.top + at.height / 2} * phone.scale;
    };
    const Vec2 jump = middle(TouchButton::jump), up{0, -275};
    const auto drag_jump = [&] {
        frame({{1, began, jump}});
        frame({{1, moved, jump + up}});
        frame({{1, ended, jump + up}});
    };
    drag_jump();
    EXPECT_EQ(middle(TouchButton::jump), jump) << "the built-in arrangement stays";
    EXPECT_EQ(tap(Page::arrange, 2), "s");
    drag_jump();
    EXPECT_NEAR(middle(TouchButton::jump).y, jump.y - 275, 2);
    EXPECT_FALSE(menu.choices.settings.touch.own[0]);

    const float width = place(TouchButton::jump).width;
    const Vec2 there = jump + up;
    frame({{1, began, there}, {2, began, there + Vec2{-100, 0}}});
    frame({{2, moved, there + Vec2{-150, 0}}});
    frame({{2, ended, there + Vec2{-150, 0}}, {1, ended, there}});
    EXPECT_NEAR(place(TouchButton::jump).width, 1.5f * width, 1);
    EXPECT_EQ(tap(Page::arrange, 7), "b");
    EXPECT_EQ(menu.pages.size(), 1u);
}

TEST_F(Fingertips, AndKeysTakeTurnsOnATouchScreen) {
    Device device;
    use_phone_pages(menu, false);
    menu.pages = {SettingsPage{}};
    engine::window::Input heard;
    const auto follow = [&] { switch_device(device, menu, heard, 1.4f, 0.6f); };
    heard.touches = {{1, began, {}}};
    follow();
    ASSERT_TRUE(std::holds_alternative<Phone>(device));
    EXPECT_TRUE(menu.choices.fingers);
    menu.pages = {SettingsPage{.tab = 2}, Arrange{}};

    heard.touches.clear();
    heard.buttons.set(0, true);
    follow();
    EXPECT_TRUE(std::holds_alternative<Phone>(device)) << "the system's echo of the touch";
    follow();
    EXPECT_TRUE(std::holds_alternative<Computer>(device));
    EXPECT_EQ(std::get<SettingsPage>(menu.pages.back()).tab, 0u);

    device = Phone{.emulated = true};
    for (int i = 0; i < 3; ++i) follow();
    EXPECT_TRUE(std::holds_alternative<Phone>(device));
}

TEST_F(Fingertips, HintsFollowWhateverMoves) {
    Device device = Phone{.untouched = 5};
    engine::window::Input heard;
    const auto now = [&] {
        switch_device(device, menu, heard, 1, 0.02f);
        heard.next_frame();
        return hands_of(device);
    };
    heard.pads.resize(1);
    EXPECT_EQ(now(), Hands::fingers);
    heard.pads[0].left = {0, -0.6f};
    EXPECT_EQ(now(), Hands::pad) << "a stick";
    heard.pads[0].left = {};
    heard.motion = {12, 0};
    EXPECT_EQ(now(), Hands::keys) << "a moved mouse";
    heard.pads[0].buttons.set(static_cast<std::size_t>(engine::window::PadButton::right_trigger), true);
    EXPECT_EQ(now(), Hands::pad);
    heard.motion = {1, 0};
    EXPECT_EQ(now(), Hands::pad) << "the table was bumped";
    heard.pads.clear();
    EXPECT_EQ(now(), Hands::keys) << "its buttons are gone";
    heard.pads.resize(1);
    EXPECT_EQ(now(), Hands::pad) << "a pad that is plugged in will be used";
    heard.touches = {{1, began, {}}};
    EXPECT_EQ(now(), Hands::fingers);
}

// On every screen and page, whatever can be touched is as large as a finger, and nothing sticks out.
TEST_F(Fingertips, FindEverythingLargeEnough) {
    const std::vector<Menu::AnyPage> pages{
        MainList{},     PlaySetup{},    HeroSelect{},           HeroSelect{.slot = 0},  Chapters{},
        NetworkPage{},  SettingsPage{}, SettingsPage{.tab = 1}, SettingsPage{.tab = 2}, Pause{},
        ExitQuestion{}, Cards{}};
    for (const Language language : {Language::english, Language::russian})
        for (const auto& [size, scale] :
             {std::pair{Vec2{800, 600}, 1.0f}, {Vec2{1280, 720}, 1.0f}, {Vec2{1920, 1080}, 1.0f}, {pixels, 2.75f}})
            for (const auto& page : pages) {
                set_language(language);
                menu.pages = {page};
                phone.scale = scale;
                draw(phone, menu, size);
                draw(phone, menu, size);
                const std::string where = fmt::format("page {} at {}×{}", page.index(), size.x, size.y);
                for (const Piece& piece : menu.tree->pieces()) {
                    const Rect& at = piece.place;
                    EXPECT_GE(at.left, -1) << where << " " << piece.words;
                    EXPECT_LE(at.right(), size.x + 1) << where << " " << piece.words;
                    const auto answers = qv_show::element_of(piece.id).page;
                    if (piece.kind != Piece::Kind::box || answers == Page::none || answers == Page::list) continue;
                    EXPECT_GE(at.width / scale, 44) << where;
                    EXPECT_GE(at.height / scale, 44) << where;
                }
            }
    set_language(Language::english);
}

}  // namespace
}  // namespace qv_game
