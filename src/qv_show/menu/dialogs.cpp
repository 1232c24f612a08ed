#include "qv_show/menu/dialogs.hpp"

namespace qv_show {

using namespace parts;

namespace {

template <class Inside>
void dialog(Tree& tree, Box box, Inside inside) {
    box.flow = Flow::column;
    box.max_width = share(0.96f);
    box.fill = dialog_fill;
    tree.box({.width = all,
              .height = all,
              .along = Place::centre,
              .across = Place::centre,
              .pin = Pin{},
              .fill = black(0.5f)},
             [&] { tree.box(panel(box), inside); });
}

}  // namespace

void draw(Tree& tree, const PauseView& view) {
    dialog(tree, {.width = units(380), .padding = sides(24, 18), .gap = 8}, [&] {
        tree.text(view.title, {.size = 26});
        tree.text(view.note, {.size = 14, .colour = dim}, {.margin = {0, 0, 0, 6}});
        for (std::size_t i = 0; i < view.items.size(); ++i)
            button(tree, view.items[i], state(static_cast<int>(i) == view.focus), id_of(Page::pause, i));
        if (!view.leaving.empty()) note(tree, view.leaving);
        note(tree, view.hint, {.margin = {0, 6, 0, 0}});
    });
}

void draw(Tree& tree, const ExitView& view) {
    dialog(tree, {.width = units(400), .padding = sides(24, 22), .gap = 18, .across = Place::centre}, [&] {
        tree.text(view.title, {.size = 26});
        if (!view.note.empty())
            tree.text(view.note, {.size = 15, .colour = gold, .align = Place::centre, .leading = 3});
        tree.box({.width = all, .gap = 14}, [&] {
            for (std::size_t i = 0; i < view.items.size(); ++i)
                button(tree, view.items[i], state(static_cast<int>(i) == view.focus), id_of(Page::exit_question, i),
                       {.height = units(48), .basis = units(0), .grow = 1, .along = Place::centre});
        });
    });
}

}  // namespace qv_show
