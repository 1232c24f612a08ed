#include "engine/ui/tree.hpp"

#include <gtest/gtest.h>
#include <map>

namespace engine::ui {
namespace {

constexpr Words plain{.size = 10};
float wide(std::string_view words) { return text::sans().width(words, 10); }

// Where the named boxes of a 200 × 100 screen are placed, before edges are rounded by less than half a pixel.
template <class Draw>
std::map<Id, Rect> placed(Draw draw, float unit = 1) {
    Tree tree;
    tree.begin(Vec2{200, 100} * unit, unit);
    draw(tree);
    tree.end();
    std::map<Id, Rect> found;
    for (Id id = 1; id < 10; ++id)
        if (const auto rect = tree.where(id)) found[id] = *rect;
    return found;
}
using Places = std::map<Id, Rect>;

TEST(Layout, SharesSpaceLikeABrowser) {
    // Growing by weight, from nothing and from what is inside; limits are kept and the rest is shared again.
    EXPECT_EQ(placed([](Tree& t) {
                  t.box({.width = all, .padding = sides(10), .gap = 5}, [&] {
                      t.box({.basis = units(0), .grow = 1}, 1);
                      t.box({.width = units(30), .grow = 2}, 2);
                      t.box({.max_width = units(20), .basis = units(10), .grow = 5}, 3);
                  });
              }),
              (Places{{1, {10, 10, 40, 80}}, {2, {55, 10, 110, 80}}, {3, {170, 10, 20, 80}}}));
    // Shrinking by size, but not below what is inside; what must not shrink keeps its size.
    EXPECT_EQ(placed([](Tree& t) {
                  t.box({.width = units(100), .height = units(20)}, [&] {
                      t.box({.width = units(100), .shrink = 0}, 1);
                      t.box(
                          {.width = units(100)}, [&] { t.box({.width = units(30), .shrink = 0}); }, 2);
                  });
              }),
              (Places{{1, {0, 0, 100, 20}}, {2, {100, 0, 30, 20}}}));
    // Places along and across, margins, and a share of the parent.
    EXPECT_EQ(placed([](Tree& t) {
                  t.box({.flow = Flow::column, .width = all, .along = Place::between, .across = Place::centre}, [&] {
                      t.box({.width = share(0.5f), .height = units(10), .margin = sides(4, 2)}, 1);
                      t.box({.width = units(20), .height = units(10), .self = Place::end}, 2);
                      t.box({.height = units(10), .self = Place::stretch}, 3);
                  });
              }),
              (Places{{1, {50, 2, 100, 10}}, {2, {180, 47, 20, 10}}, {3, {0, 90, 200, 10}}}));
}

TEST(Layout, PinsBoxesToEdges) {
    EXPECT_EQ(
        placed([](Tree& t) {
            t.box({.width = units(100),
                   .height = units(50),
                   .padding = sides(10),
                   .border = sides(2),
                   .along = Place::centre,
                   .across = Place::end},
                  [&] {
                      t.box({.width = units(10), .height = units(10), .pin = Pin{.top = units(-3), .right = units(5)}},
                            1);
                      t.box({.pin = Pin{units(1), units(1), units(1), units(1)}}, 2);
                      t.box({.width = units(10), .height = units(10), .pin = Pin{}}, 3);
                  });
        }),
        (Places{{1, {83, 0, 10, 9}}, {2, {3, 3, 94, 44}}, {3, {45, 28, 10, 10}}}));
}

TEST(Layout, WrapsTextAndMakesRoomForIt) {
    // The label keeps its words whole, the text beside it breaks, and the row grows with it.
    const float room = std::ceil(wide("two three"));
    const auto found = placed([&](Tree& t) {
        t.box({.flow = Flow::column, .width = units(std::ceil(wide("label")) + room), .self = Place::start}, [&] {
            t.box(
                {},
                [&] {
                    t.box({.shrink = 0}, [&] { t.text("label", plain, {}, 1); });
                    t.text("two three four", plain, {}, 2);
                },
                3);
            t.box({.height = units(5)}, 4);
        });
    });
    EXPECT_NEAR(found.at(1).width, wide("label"), 1);
    EXPECT_EQ(found.at(2).height, 20);
    EXPECT_EQ(found.at(3).height, 20);
    EXPECT_EQ(found.at(4).top, 20);
}

TEST(Layout, KnowsHowWideTextsGrowBeforeItAsksTheirHeight) {
    const auto found = placed([](Tree& t) {
        t.box({.flow = Flow::column, .width = all}, [&] {
            t.box({}, [&] {
                t.box({.basis = units(0), .grow = 1}, [&] { t.text("one two", plain, {}, 1); });
                t.box({.basis = units(0), .grow = 1}, 2);
            });
            t.box({.height = units(5)}, 3);
        });
    });
    EXPECT_EQ(found.at(1).height, 10);
    EXPECT_EQ(found.at(2), (Rect{100, 0, 100, 10}));
    EXPECT_EQ(found.at(3).top, 10);
}

TEST(Layout, StandsTextsOfAllSizesOnOneLine) {
    Tree tree;
    tree.begin({200, 100}, 1);
    tree.box({.width = all, .across = Place::baseline}, [&] {
        tree.text("big", {.size = 40}, {}, 1);
        tree.text("small", {.size = 10}, {.padding = sides(0, 3)}, 2);
    });
    tree.end();
    const text::Font& font = text::sans();
    EXPECT_NEAR(tree.where(1)->top + font.baseline(40), tree.where(2)->top + 3 + font.baseline(10), 1);
}

TEST(Layout, ShowsWhatIsSeen) {
    Tree tree;
    tree.begin({400, 200}, 2);
    tree.box(
        {.flow = Flow::column, .width = units(50), .height = units(40), .scrolled = 15},
        [&] {
            for (Id id = 1; id <= 4; ++id) tree.box({.height = units(20), .fill = {1, 1, 1, 1}}, id);
        },
        8);
    tree.box(
        {.width = units(10), .height = units(10), .pin = Pin{units(100), units(50)}, .shift = {5, 0}, .scale = 2},
        [&] { tree.box({.width = units(5)}, 6); }, 5);
    tree.end();
    EXPECT_EQ(tree.where(1), (Rect{0, 0, 100, 10}));  // its upper part is cut off
    EXPECT_EQ(tree.where(2), (Rect{0, 10, 100, 40}));
    EXPECT_EQ(tree.where(3), (Rect{0, 50, 100, 30}));
    EXPECT_EQ(tree.where(5), (Rect{200, 90, 40, 40}));  // twice as large about its moved middle
    EXPECT_EQ(tree.where(6), (Rect{200, 90, 20, 40}));
    EXPECT_FALSE(tree.where(7));

    EXPECT_EQ(tree.under({10, 60}), 3U);
    EXPECT_EQ(tree.under({10, 90}), 0U);  // scrolled away
    EXPECT_EQ(tree.overflow(8), 40);
    EXPECT_EQ(tree.under({210, 100}), 6U);
    EXPECT_EQ(tree.under({230, 100}), 5U);
}

}  // namespace
}  // namespace engine::ui
