#include "qv_game/every_screen.hpp"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <map>

#include "qv_game/layout.hpp"
#include "qv_game/touch/pages.hpp"

namespace qv_game {
namespace {

using engine::ui::Piece;
using engine::ui::Rect;

constexpr Vec2 sizes[] = {{800, 600}, {1280, 720}, {1920, 1080}};

// Takes as much room as a real one.
engine::asset::Handle<engine::asset::Image> square_picture(const std::string&) {
    static const engine::asset::Handle<engine::asset::Image> it(engine::asset::Image{.width = 60, .height = 60});
    return it;
}

void expect_readable(const engine::ui::Tree& tree, const std::string& where) {
    EXPECT_EQ(test::missing_text(tree), "") << where;
    EXPECT_EQ(test::cut_text(tree), "") << where;
    EXPECT_EQ(test::covered_text(tree), "") << where;
}

bool holds_words(TouchButton button) {
    using enum TouchButton;
    return button == weapons || button == map || button == grenade || button == ultimate;
}

class EveryScreen : public testing::TestWithParam<Language> {
  protected:
    void SetUp() override { set_language(GetParam()); }
    void TearDown() override {
        set_language(Language::english);
        set_hands(Hands::keys);
    }
};

std::string at(const std::string& name, Vec2 pixels) {
    return name + " at " + std::to_string(static_cast<int>(pixels.x));
}

// The names of a pad's buttons are longer than those of keys.
constexpr Hands at_a_computer[] = {Hands::keys, Hands::pad};

TEST_P(EveryScreen, OfTheMenuHasRoomForItsLongestTexts) {
    for (const Hands hands : at_a_computer) {
        set_hands(hands);
        for (const MenuScreen& screen : every_menu_screen())
            for (const Vec2 pixels : sizes) {
                Menu menu;
                menu.choices.rules = std::make_shared<qv_match::RuleSet>(qv_match::RuleSet::shared());
                menu.choices.card = "a card with a long name, as some have (256 bits) · Vulkan";
                menu.choices.idle_card = {engine::gpu::Maker::amd};
                menu.pages = screen.pages;
                screen.prepare(menu.choices);
                // What lies under a dialog may be covered.
                if (menu.pages.size() > 1) menu.pages.erase(menu.pages.begin());
                menu.draw(pixels);
                expect_readable(*menu.tree, at(screen.name, pixels));
            }
    }
}

std::map<engine::ui::Id, Rect> places_of(const engine::ui::Tree& tree) {
    std::map<engine::ui::Id, Rect> places;
    for (const Piece& piece : tree.pieces())
        if (piece.id != 0) places[piece.id] = piece.place;  // a row may have the id of what is in it
    return places;
}
bool same(const Rect& a, const Rect& b) { return test::covers(a, b, 0.5f) && test::covers(b, a, 0.5f); }

// Pointing moves nothing, so that a click hits what the pointer is on. What was clicked can be clicked again.
TEST_P(EveryScreen, OfTheMenuStandsStillUnderThePointer) {
    for (const MenuScreen& screen : every_menu_screen()) {
        const auto opened = [&](Menu& menu) {
            set_language(GetParam());
            menu.choices.rules = std::make_shared<qv_match::RuleSet>(qv_match::RuleSet::shared());
            menu.choices.settings.levels.emplace().language = static_cast<std::uint8_t>(GetParam());
            menu.choices.card = "a card";
            menu.choices.idle_card = {engine::gpu::Maker::amd};
            menu.pages = screen.pages;
            screen.prepare(menu.choices);
            menu.draw(sizes[1]);
            return places_of(*menu.tree);
        };
        Menu untouched;
        for (const auto& [id, place] : opened(untouched)) {
            const auto at = qv_show::element_of(id);
            SCOPED_TRACE(fmt::format("{}, element {}.{}", screen.name, at.row, at.index));
            Menu menu;
            const auto before = opened(menu);
            menu.take(Act::point, id);
            menu.draw(sizes[1]);
            for (const auto& [other, now] : places_of(*menu.tree))
                if (const auto old = before.find(other); old != before.end()) EXPECT_TRUE(same(old->second, now));
            const auto shown = menu.choices.net.screen;
            menu.take(Act::click, id);
            if (menu.pages.size() != screen.pages.size() || menu.choices.net.screen != shown) continue;
            menu.draw(sizes[1]);
            EXPECT_TRUE(same(places_of(*menu.tree)[id], place)) << "when it is clicked";
        }
    }
}

TEST_P(EveryScreen, OfTheTurnsSaysOnEachArrowWhyItIsRefused) {
    engine::ui::Tree tree;
    for (const std::string_view why : {"no_layer", "dead", "down", "stasis", "turning", "phase", "too_long", "grenade",
                                       "ended", "resting", "stamina"})
        for (const std::size_t size : {2, 3, 4}) {
            const std::string note(words(fmt::format("turn.no.{}", why)));
            tree.begin({1280, 720}, 1);
            qv_show::draw(tree, qv_show::TurnsView{.layers{size, std::string(words("turn.cap.far"))},
                                                   .size = static_cast<int>(size),
                                                   .arrows{6 * size, {.note = note}}});
            tree.end();
            const auto pieces = tree.pieces();
            for (const Piece& text : pieces) {
                const auto holds = [&](const Piece& arrow) {
                    return arrow.id != 0 && test::covers(arrow.place, text.place, 0);
                };
                if (text.words == note) EXPECT_TRUE(std::ranges::any_of(pieces, holds)) << note << ", " << size;
            }
        }
}

// The size of the window, and how many pixels a unit of the phone has.
constexpr std::pair<Vec2, float> phones[] = {{sizes[0], 1.0f},      {sizes[1], 1.0f},      {sizes[2], 1.0f},
                                             {{2400, 1080}, 2.75f}, {{1280, 720}, 2},      {{1280, 590}, 1.55f},
                                             {{1334, 750}, 1.67f},  {{2732, 2048}, 1.65f}, {{1080, 2400}, 2.75f}};

TEST_P(EveryScreen, OfAPhoneHasRoomForItsLongestTexts) {
    set_hands(Hands::fingers);
    for (const MenuScreen& screen : every_menu_screen())
        for (const auto& [pixels, scale] : phones) {
            Menu menu;
            menu.choices.rules = std::make_shared<qv_match::RuleSet>(qv_match::RuleSet::shared());
            use_phone_pages(menu, true);
            menu.pages = {screen.pages.back()};
            screen.prepare(menu.choices);
            PhonePages phone{.scale = scale, .margin = 24};
            draw(phone, menu, pixels);
            expect_readable(*menu.tree, "a phone's " + at(screen.name, pixels));
            draw(phone, menu, pixels * 0.2f);  // a window can be made tiny
        }
}

TEST_P(EveryScreen, OfAMatchHasRoomForItsLongestTexts) {
    const qv_show::HudImages images = qv_show::paint_hud_images();
    engine::ui::Tree tree;
    for (const Hands hands : at_a_computer) {
        set_hands(hands);
        for (const HudScreen& screen : every_hud_screen(square_picture))
            for (const Vec2 pixels : sizes) {
                tree.begin(pixels, hud_unit(pixels));
                qv_show::draw(tree, screen.view, images);
                tree.end();
                expect_readable(tree, at(screen.name, pixels));
            }
    }
}

// The player's thumbs lie on the buttons, so no text may be under them.
TEST_P(EveryScreen, OfAPhonesMatchHasRoomForItsLongestTexts) {
    set_hands(Hands::fingers);
    const qv_show::HudImages images = qv_show::paint_hud_images();
    engine::ui::Tree tree;
    for (const auto& [pixels, scale] : phones)
        for (HudScreen& screen : every_hud_screen(square_picture)) {
            const auto buttons = put_on_phone(screen.view, touch_area({.scale = scale, .margin = 24}, pixels), scale);
            tree.begin(pixels, scale * buttons.unit);
            qv_show::phone::draw(tree, screen.view, buttons, images);
            tree.end();
            const std::string where = "a phone's " + at(screen.name, pixels);
            expect_readable(tree, where);
            for (std::size_t i = 0; i < buttons.places.size(); ++i)
                if (const auto& there = buttons.places[i]; there && !holds_words(static_cast<TouchButton>(i)))
                    EXPECT_EQ(test::text_in(tree, {there->left * tree.unit(), there->top * tree.unit(),
                                                   there->width * tree.unit(), there->height * tree.unit()}),
                              "")
                        << where << ", under a thumb";
        }
}

// Even though the buttons leave more room on one side.
TEST_P(EveryScreen, OfAPhonesMatchCentresWhatIsAtTheTop) {
    set_hands(Hands::fingers);
    const auto& [pixels, scale] = phones[3];
    HudScreen fight = every_hud_screen(square_picture).front();
    const auto buttons = put_on_phone(fight.view, touch_area({.scale = scale, .margin = 24}, pixels), scale);
    engine::ui::Tree tree;
    tree.begin(pixels, scale * buttons.unit);
    qv_show::phone::draw(tree, fight.view, buttons, qv_show::paint_hud_images());
    tree.end();
    for (const std::string& text : {fight.view.banner->text, fight.view.dark->title}) {
        const auto line = std::ranges::find(tree.pieces(), text, &Piece::words);
        ASSERT_NE(line, tree.pieces().end()) << text;
        EXPECT_NEAR(line->place.left + line->place.width / 2, pixels.x / 2, 2) << text;
    }
}

INSTANTIATE_TEST_SUITE_P(Languages, EveryScreen, testing::Values(Language::english, Language::russian),
                         [](const auto& language) {
                             return language.param == Language::english ? "English" : "Russian";
                         });

}  // namespace
}  // namespace qv_game
