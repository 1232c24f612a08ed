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
    };
}

}  // namespace qv_game::cli
