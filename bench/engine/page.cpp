// A page of text in both languages at four sizes, to see how well they read: bench_engine_page FILE.png [vulkan|gl]
#include <cstdio>
#include <string_view>

#include "engine/ui/sheet.hpp"

using namespace engine;

int main(int count, char** arguments) {
    if (count < 2) return std::fputs("bench_engine_page FILE.png [vulkan|gl]\n", stderr), 2;
    const bool gl = count > 2 && std::string_view(arguments[2]) == "gl";
    ui::Sheet sheet(gl ? gpu::Backend::opengl : gpu::Backend::vulkan);
    ui::Tree tree;
    tree.begin({1280, 720}, 1);
    const std::string_view texts[] = {
        "The Cube turns, and the room next door is another one. Whoever stands on the seam falls. 0123456789 · 12 / 24",
        "Куб поворачивается, и за стеной уже другая комната. Кто стоит на шве, тот падает. Ещё 0:12 — «слой 2», №7"};
    tree.box({.flow = ui::Flow::column, .width = ui::all, .padding = ui::sides(40, 30), .gap = 24}, [&] {
        for (const float size : {13.0f, 15.0f, 19.0f, 26.0f})
            tree.box({.gap = 40}, [&] {
                for (const std::string_view text : texts)
                    tree.box({.basis = ui::units(0),
                              .padding = ui::sides(16),
                              .border = ui::sides(1),
                              .grow = 1,
                              .fill = {0.02f, 0.03f, 0.07f, 0.82f},
                              .edge = {1, 1, 1, 0.1f},
                              .corner = 10},
                             [&] { tree.text(text, {.size = size, .leading = size * 0.3f}); });
            });
        tree.box({.height = ui::units(110), .gap = 24, .across = ui::Place::centre}, [&] {
            const Vec4 blue{0.45f, 0.76f, 1, 1};
            tree.box(
                {.width = ui::units(90), .height = ui::units(60), .border = ui::sides(2), .edge = blue, .corner = 12});
            tree.box({.width = ui::units(90),
                      .height = ui::units(60),
                      .border = {3, 0, 0, 0},
                      .fill = {0.45f, 0.76f, 1, 0.12f},
                      .edge = blue,
                      .corner = 4});
            tree.box({.width = ui::units(90),
                      .height = ui::units(60),
                      .border = ui::sides(2),
                      .fill = {0.93f, 0.52f, 0.16f, 0.86f},
                      .edge = {1, 1, 1, 0.6f},
                      .corner = 8,
                      .turn = 0.3f},
                     [&] { tree.text("Turned", {.size = 19}); });
            tree.box({.width = ui::units(60), .height = ui::units(60), .fill = blue, .corner = 30});
        });
    });
    tree.end();
    sheet.save(arguments[1], tree);
}
