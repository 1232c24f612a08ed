#include "qv_show/menu/update.hpp"

namespace qv_show {

using namespace parts;

void draw(Tree& tree, const UpdateView& view) {
    constexpr Vec4 warning{1, 0.62f, 0.5f, 1}, idle{0.3f, 0.62f, 0.95f, 0.55f}, hovered{0.36f, 0.7f, 1, 0.85f};
    const Box box{.flow = Flow::column,
                  .width = units(460),
                  .padding = sides(10),
                  .border = sides(1),
                  .gap = 6,
                  .pin = Pin{.top = units(24), .right = units(24)},
                  .fill = panel_fill,
                  .edge = faded(blue, 0.45f),
                  .corner = 6};
    tree.box(box, [&] {
        tree.box({.gap = 10, .along = Place::between, .across = Place::centre}, [&] {
            tree.text(view.message, {.size = 15, .colour = view.failed ? warning : ink, .leading = 3});
            if (view.button.empty()) return;
            tree.box(
                {.height = units(32),
                 .padding = sides(14, 0),
                 .shrink = 0,
                 .along = Place::centre,
                 .across = Place::centre,
                 .fill = view.hovered ? hovered : idle,
                 .corner = 5},
                [&] { tree.text(view.button, {.size = 16}, {.shrink = 0}); }, id_of(Page::update, 0));
        });
        if (!view.progress) return;
        tree.box({.height = units(4), .fill = white(0.1f), .corner = 2},
                 [&] { tree.box({.width = share(*view.progress), .height = all, .fill = blue, .corner = 2}, [] {}); });
    });
}

void draw(Tree& tree, const OfferView& view) {
    const Box box{.flow = Flow::column,
                  .max_width = units(460),
                  .padding = sides(18, 14),
                  .border = sides(1),
                  .gap = 8,
                  .pin = Pin{.top = units(view.below ? 124.0f : 28.0f), .right = units(28)},
                  .fill = panel_fill,
                  .edge = faded(blue, 0.85f),
                  .corner = 10};
    tree.box(box, [&] {
        tree.text(view.heading, {.size = 14, .colour = blue, .leading = 3});
        tree.text(view.line, {.size = 15, .colour = dim, .leading = 3});
        tree.box(
            {.height = units(40),
             .padding = sides(16, 0),
             .border = sides(2),
             .along = Place::centre,
             .across = Place::centre,
             .fill = view.hovered ? Vec4{0.36f, 0.7f, 1, 0.85f} : Vec4{0.3f, 0.62f, 0.95f, 0.55f},
             .edge = white(0.9f),
             .corner = 6},
            [&] { tree.text(view.button, {.size = 20}); }, id_of(Page::offer, 0));
    });
}

}  // namespace qv_show
