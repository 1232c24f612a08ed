#include "qv_game/every_screen.hpp"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <map>
#include <regex>

#include "qv_game/touch/pages.hpp"

namespace qv_game {
namespace {

using engine::ui::Piece;
using engine::ui::Rect;

constexpr Vec2 sizes[] = {{800, 600}, {1280, 720}, {1920, 1080}};

engine::asset::Handle<engine::asset::Image> no_picture(const std::string&) { return {}; }

bool covers(const Rect& outer, const Rect& inner, float slack) {
    return inner.left >= outer.left - slack && inner.top >= outer.top - slack &&
           inner.right() <= outer.right() + slack && inner.bottom() <= outer.bottom() + slack;
}
float shared(const Rect& a, const Rect& b) {
    const float width = std::min(a.right(), b.right()) - std::max(a.left, b.left);
    const float height = std::min(a.bottom(), b.bottom()) - std::max(a.top, b.top);
    return std::max(width, 0.0f) * std::max(height, 0.0f);
}

// Whole in its list, or in no list at all. What is scrolled away is not seen.
bool is_shown(const engine::ui::Tree& tree, const Piece& piece) {
    const bool in_list = piece.cut.height < tree.pixels().y;
    return !in_list || (piece.place.top >= piece.cut.top && piece.place.bottom() <= piece.cut.bottom());
}

struct Layout {
    const engine::ui::Tree& tree;
    std::string where;

    // A text stays inside the window, and inside the innermost box in which it begins.
    void expect_nothing_cut() const {
        static const std::regex key("[a-z_]+(\\.[a-z_]+)+");
        const Vec2 pixels = tree.pixels();
        const auto pieces = tree.pieces();
        for (std::size_t i = 0; i < pieces.size(); ++i) {
            const Piece& text = pieces[i];
            if (text.kind != Piece::Kind::words || text.words.empty() || text.turn != 0 || !is_shown(tree, text))
                continue;
            EXPECT_TRUE(covers({0, 0, pixels.x, pixels.y}, text.place, 1)) << where << ": outside: " << text.words;
            const Piece* box = nullptr;
            for (std::size_t j = 0; j < i; ++j) {
                const bool seen = pieces[j].kind == Piece::Kind::box && (pieces[j].fill.w > 0 || pieces[j].edge.w > 0);
                const Vec2 begin{text.place.left + 1, text.place.top + text.size / 2};
                const bool begins_in = pieces[j].place.holds(begin) && pieces[j].cut.holds(begin);
                // Bars grow under their texts.
                if (seen && begins_in && pieces[j].place.height >= text.size * 0.9f && !is_fill(pieces, j))
                    box = &pieces[j];
            }
            EXPECT_FALSE(std::regex_match(text.words.begin(), text.words.end(), key))
                << where << ": assets/lang has no words for " << text.words;
            if (box) {
                EXPECT_LE(text.place.right(), box->place.right() + 2) << where << ": cut: " << text.words;
            }
        }
    }
    // The part of a bar that is full has its frame right before it.
    static bool is_fill(std::span<const Piece> pieces, std::size_t at) {
        return at > 0 && pieces[at - 1].kind == Piece::Kind::box && pieces[at].edge.w == 0 &&
               covers(pieces[at - 1].place, pieces[at].place, 0) &&
               std::abs(pieces[at].place.height + 2 - pieces[at - 1].place.height) < 2.1f;
    }
    void expect_nothing_covered() const {
        std::vector<const Piece*> texts;
        for (const Piece& piece : tree.pieces())
            if (piece.kind == Piece::Kind::words && !piece.words.empty() && is_shown(tree, piece))
                texts.push_back(&piece);
        for (std::size_t i = 0; i < texts.size(); ++i)
            for (std::size_t j = i + 1; j < texts.size(); ++j) {
                const Rect &a = texts[i]->place, &b = texts[j]->place;
                const float least = std::min(a.width * a.height, b.width * b.height);
                EXPECT_LT(shared(a, b), 0.15f * least + 1)
                    << where << ": '" << texts[i]->words << "' lies over '" << texts[j]->words << "'";
            }
        // Nor does a later box hide a part of a text.
        for (const Piece* text : texts)
            for (const Piece* box = text; box != std::to_address(tree.pieces().end()); ++box) {
                const bool hides = box->kind == Piece::Kind::box && box->fill.w > 0.3f;
                EXPECT_LT(hides ? shared(text->place, box->place) : 0,
                          0.05f * text->place.width * text->place.height + 1)
                    << where << ": hidden: " << text->words;
            }
    }
    void expect_free(const Rect& place) const {
        for (const Piece& piece : tree.pieces())
            if (piece.kind == Piece::Kind::words && !piece.words.empty()) {
                EXPECT_EQ(shared(place, piece.place), 0) << where << ": under a thumb: " << piece.words;
            }
    }
};

bool holds_words(TouchButton button) {
    using enum TouchButton;
    return button == weapons || button == map || button == grenade || button == ultimate;
}

class EveryScreen : public testing::TestWithParam<Language> {
  protected:
    void SetUp() override { speak(GetParam()); }
    void TearDown() override {
        speak(Language::english);
        play_with(Hands::keys);
    }
};

std::string at(const std::string& name, Vec2 pixels) {
    return name + " at " + std::to_string(static_cast<int>(pixels.x));
}

// The names of a pad's buttons are longer than those of keys.
constexpr Hands at_a_computer[] = {Hands::keys, Hands::pad};

TEST_P(EveryScreen, OfTheMenuHasRoomForItsLongestTexts) {
    for (const Hands hands : at_a_computer) {
        play_with(hands);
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
                const Layout layout{*menu.tree, at(screen.name, pixels)};
                layout.expect_nothing_cut();
                layout.expect_nothing_covered();
            }
    }
}

std::map<engine::ui::Id, Rect> places_of(const engine::ui::Tree& tree) {
    std::map<engine::ui::Id, Rect> places;
    for (const Piece& piece : tree.pieces())
        if (piece.id != 0) places[piece.id] = piece.place;  // a row may have the name of what stands in it
    return places;
}
bool same(const Rect& a, const Rect& b) { return covers(a, b, 0.5f) && covers(b, a, 0.5f); }

// Pointing moves nothing, so that a click meets what one points at. What was clicked can be clicked again.
TEST_P(EveryScreen, OfTheMenuStandsStillUnderThePointer) {
    for (const MenuScreen& screen : every_menu_screen()) {
        const auto opened = [&](Menu& menu) {
            speak(GetParam());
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
                    return arrow.id != 0 && covers(arrow.place, text.place, 0);
                };
                if (text.words == note) EXPECT_TRUE(std::ranges::any_of(pieces, holds)) << note << ", " << size;
            }
        }
}

// The window and how many pixels a unit of the phone has.
constexpr std::pair<Vec2, float> phones[] = {{sizes[0], 1.0f},      {sizes[1], 1.0f},      {sizes[2], 1.0f},
                                             {{2400, 1080}, 2.75f}, {{1280, 720}, 2},      {{1280, 590}, 1.55f},
                                             {{1334, 750}, 1.67f},  {{2732, 2048}, 1.65f}, {{1080, 2400}, 2.75f}};

TEST_P(EveryScreen, OfAPhoneHasRoomForItsLongestTexts) {
    play_with(Hands::fingers);
    for (const MenuScreen& screen : every_menu_screen())
        for (const auto& [pixels, scale] : phones) {
            Menu menu;
            menu.choices.rules = std::make_shared<qv_match::RuleSet>(qv_match::RuleSet::shared());
            use_fingers(menu, true);
            menu.pages = {screen.pages.back()};
            screen.prepare(menu.choices);
            PhonePages phone{.scale = scale, .margin = 24};
            draw(phone, menu, pixels);
            const Layout layout{*menu.tree, "a phone's " + at(screen.name, pixels)};
            layout.expect_nothing_cut();
            layout.expect_nothing_covered();
            draw(phone, menu, pixels * 0.2f);  // a window can be made as small as one likes
        }
}

TEST_P(EveryScreen, OfAMatchHasRoomForItsLongestTexts) {
    const qv_show::HudImages images = qv_show::paint_hud_images();
    engine::ui::Tree tree;
    for (const Hands hands : at_a_computer) {
        play_with(hands);
        for (const HudScreen& screen : every_hud_screen(no_picture))
            for (const Vec2 pixels : sizes) {
                tree.begin(pixels, hud_unit(pixels));
                qv_show::draw(tree, screen.view, images);
                tree.end();
                const Layout layout{tree, at(screen.name, pixels)};
                layout.expect_nothing_cut();
                layout.expect_nothing_covered();
            }
    }
}

// Its thumbs lie on the buttons: no word stands under them.
TEST_P(EveryScreen, OfAPhonesMatchHasRoomForItsLongestTexts) {
    play_with(Hands::fingers);
    const qv_show::HudImages images = qv_show::paint_hud_images();
    engine::ui::Tree tree;
    for (const auto& [pixels, scale] : phones)
        for (HudScreen& screen : every_hud_screen(no_picture)) {
            const auto buttons = put_on_phone(screen.view, touch_area({.scale = scale, .margin = 24}, pixels), scale);
            tree.begin(pixels, scale * buttons.unit);
            qv_show::phone::draw(tree, screen.view, buttons, images);
            tree.end();
            const Layout layout{tree, "a phone's " + at(screen.name, pixels)};
            layout.expect_nothing_cut();
            layout.expect_nothing_covered();
            for (std::size_t i = 0; i < buttons.places.size(); ++i)
                if (const auto& there = buttons.places[i]; there && !holds_words(static_cast<TouchButton>(i)))
                    layout.expect_free({there->left * tree.unit(), there->top * tree.unit(), there->width * tree.unit(),
                                        there->height * tree.unit()});
        }
}

// Though the buttons leave more room on one side of it.
TEST_P(EveryScreen, OfAPhonesMatchTellsInTheMiddleWhatStandsAtTheTop) {
    play_with(Hands::fingers);
    const auto& [pixels, scale] = phones[3];
    HudScreen fight = every_hud_screen(no_picture).front();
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
