#include <limits>

#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

constexpr Word scene_words[] = {
    {"match", "матч: игрок и 23 бота"},
    {"cube", "Куб-арена из космоса"},
    {"model", "модель бойца с анимацией, на полу: --model, --lod, --clip, --upper, --blend"},
    {"sky", "небо матча без боя, из центра Куба: --seed, --look, --sky-fov"},
};

}  // namespace

std::vector<Option> scene_options() {
    return {
        {.id = "scene",
         .value_name = "SCENE",
         .read = one_of(&Args::scene, scene_words),
         .help = "Что показать",
         .otherwise = "match",
         .words = scene_words},
        {"seed", "ЧИСЛО", whole(&Args::seed, std::uint64_t{0}, std::numeric_limits<std::uint64_t>::max()),
         "Сцены match и sky: зерно матча (от него и небо матча) — любое число до 10 цифр; Enter после конца начинает "
         "матч с зерном на 1 больше. Без ключа в обычной игре — случайное от 1 до 65536, и каждый новый матч — новое "
         "случайное, не то, что сыграно; с --shot, --print-events, --print-timeline, --stage и --at-tick — 1. Меню не "
         "пропускает: зерно стоит в его поле на первый матч, после матча поле получает новое случайное"},
    };
}

}  // namespace qv_game::cli
