#include <array>

#include "qv_show/phone/pages.hpp"

namespace qv_show::phone {

namespace {

// ⌫ erases, ⇧ makes the next letter a capital, ✓ ends.
constexpr std::array<std::u32string_view, 4> numbers{U"123", U"456", U"789", U"⌫0✓"},
    letters{U"1234567890", U"qwertyuiop", U"asdfghjkl⌫", U"⇧zxcvbnm.-"};

std::size_t row_of(char32_t key) {
    return key == U'⌫' ? key_erase : key == U'⇧' ? key_shift : key == U'✓' ? key_done : key;
}

std::string text_of(char32_t key) {
    if (key < 0x80) return {static_cast<char>(key)};
    return key == U'⌫' ? "⌫" : key == U'⇧' ? "⇧" : "✓";
}

}  // namespace

void draw(const Kit& kit, const KeyboardView& view) {
    Tree& tree = kit.tree;
    const float room = kit.size().x - 2 * 4;
    const float width = view.digits ? std::clamp(0.55f * room, 300.0f, 520.0f) : std::min(room, 900.0f);
    const auto key = [&](char32_t sign, float grow = 1) {
        const Id id = id_of(Page::keyboard, row_of(sign));
        const bool letter = sign >= U'a' && sign <= U'z';
        const std::string shown = sign == U' ' ? "" : text_of(letter && view.capitals ? sign - 32 : sign);
        const Style look = sign == U'✓'                    ? Style::primary
                           : sign == U'⇧' && view.capitals ? Style::chosen
                                                           : Style::normal;
        Box box{.height = units(row), .basis = units(0), .padding = sides(1, 0), .grow = grow};
        box.min_width = units(0);
        button(kit, shown, look, id, box, 20);
    };
    tree.box({.pin = Pin{units(0), units(0), units(0), units(0)}, .fill = {0.01f, 0.015f, 0.04f, 1}},
             id_of(Page::keyboard, beside_keys));
    tree.box({.along = Place::centre, .across = Place::end, .pin = Pin{units(0), units(0), units(0), units(0)}}, [&] {
        tree.box({.flow = Flow::column, .width = units(width), .padding = sides(0, 8), .gap = 6}, [&] {
            tree.text(view.title, {.size = 16, .colour = dim});
            tree.box({.margin = {0, 0, 0, 4}, .gap = gap}, [&] {
                field(kit, view.entry, id_of(Page::keyboard, 0), {.basis = units(0), .grow = 1});
                button(kit, view.done, Style::primary, id_of(Page::keyboard, key_done), {.shrink = 0});
            });
            for (const std::u32string_view keys : view.digits ? numbers : letters)
                tree.box({.gap = 6}, [&] {
                    for (const char32_t sign : keys) key(sign);
                });
            if (view.digits) return;
            tree.box({.gap = 6}, [&] {
                key(U'_');
                key(U':');
                key(U' ', 7);
                key(U'✓');
            });
        });
    });
}

}  // namespace qv_show::phone
