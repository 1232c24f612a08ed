// Whether a match flashes so fast that it could harm people:
//
//     bench_qv_game_flashes FIRST_TICK LAST_TICK [OPTIONS OF THE GAME, like --stage veil]
//
// Draws these ticks, watches how bright each part of the picture is, and prints the largest share of it that flashed
// more than three times within a second, and when. A quarter is too much. What moves through the picture counts as
// well, so look at what it was: FLASHES_PNG=FOLDER writes every picture.
#include "qv_show/flashes.hpp"

#include <charconv>
#include <cstdlib>
#include <fmt/core.h>
#include <string_view>
#include <vector>

#include "brenic/program.hpp"
#include "playing.hpp"
#include "qv_base/build.hpp"
#include "qv_game/cli/parse.hpp"

namespace {

using namespace qv_game;
using engine::scene::Canvas;

constexpr std::uint32_t part = 8, columns = 40, rows = 22;  // pixels along a part's side, and parts of the picture

int first = 0, last = 0;  // ticks

// Of the pixels' encoded values: like the eye, they are more sensitive in the dark.
float brightness(std::span<const std::byte> pixels, std::uint32_t column, std::uint32_t row) {
    float sum = 0;
    for (std::uint32_t y = row * part; y < (row + 1) * part; ++y)
        for (std::uint32_t x = column * part; x < (column + 1) * part; ++x) {
            const std::byte* pixel = &pixels[(std::size_t{y} * columns * part + x) * 4];
            const auto light = [&](int channel) { return static_cast<float>(std::to_integer<int>(pixel[channel])); };
            sum += 0.2126f * light(0) + 0.7152f * light(1) + 0.0722f * light(2);
        }
    return sum / (255 * part * part);
}

int draw_all(engine::app::App& app) {
    app.world.need<engine::app::Clock>().longest_delta = 60 * one_tick;
    play_to(app, first, columns * part, rows * part);
    const Canvas& canvas = app.world.need<Canvas>();
    std::vector<qv_show::Flashes> parts(columns * rows);
    std::size_t most = 0;
    for (int tick = first; tick < last && !app.exit_code(); ++tick) {
        step(app, one_tick);
        const std::vector<std::byte> pixels = canvas.device->read(canvas.screen);
        std::size_t harmful = 0;
        for (std::uint32_t i = 0; i < parts.size(); ++i) {
            parts[i].see(tick, brightness(pixels, i % columns, i / columns));
            harmful += parts[i].harms(tick);
        }
        if (harmful > most) {
            most = harmful;
            fmt::print("{:5.1f} % of the picture until tick {}\n",
                       100 * static_cast<double>(most) / static_cast<double>(parts.size()), tick);
        }
        if (const char* folder = std::getenv("FLASHES_PNG"))
            save_picture(canvas, fmt::format("{}/{:05}.png", folder, tick));
    }
    fmt::print("at most {:.1f} % of the picture flashed more than three times a second\n",
               100 * static_cast<double>(most) / static_cast<double>(parts.size()));
    return 4 * most >= parts.size();
}

}  // namespace

int main(int count, char** arguments) {
    std::vector<const char*> typed{"--no-menu"};
    const auto number = [&](int i, int& into) {
        const std::string_view text = i < count ? arguments[i] : "";
        return std::from_chars(text.data(), text.data() + text.size(), into).ec == std::errc();
    };
    if (!number(1, first) || !number(2, last)) {
        fmt::print(stderr, "usage: {} FIRST_TICK LAST_TICK [OPTIONS OF THE GAME]\n", arguments[0]);
        return 2;
    }
    typed.insert(typed.end(), arguments + 3, arguments + count);
    const auto args = cli::parse(typed);
    if (!args) {
        fmt::print(stderr, "{}", args.error().text);
        return args.error().exit_code;
    }
    const auto launch = cli::check_launch(*args).value();
    brenic::ProgramSpec spec{
        .title = "Quarvel",
        .version = std::string(qv_base::build::version),
        .name = "flashes",
        .settings_name = "quarvel-bench",
        .prefix = "QUARVEL",
        .shot = brenic::shot::Options{.frames = 1'000'000, .count = 0, .timeout = std::chrono::hours(1)}};
    return brenic::run_program(spec, [&](engine::app::App& app) {
        add_game(app, {.launch = launch});
        app.runner = draw_all;
    });
}
