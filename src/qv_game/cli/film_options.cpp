#include <fmt/format.h>

#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

constexpr std::uint32_t ten_minutes = 600'000;  // in milliseconds

std::string read_step(Args& args, std::string_view typed) {
    args.film_step = decimal(typed);
    if (!args.film_step || !(*args.film_step >= 0)) return fmt::format("«{}» — не число секунд", typed);
    return {};
}

}  // namespace

std::vector<Option> film_options() {
    std::vector<Option> options{
        {.id = "print_timeline",
         .read = flag(&Args::print_timeline),
         .help = "Сцена match: напечатать расписание матча с этим зерном и типом игры (--mode): такты поворотов, "
                 "затемнения, внезапной смерти или предела времени; у Куба, который поворачивается случайно, — старт и "
                 "интервал, без слоёв: их матч решает по ходу. И выйти",
         .conflicts = {"shot", "replay"},
         .skips_menu = true},
        {.id = "print_events",
         .read = flag(&Args::print_events),
         .help = "Сцена match: без окна сыграть матч с этими --seed, --pilots и --autopilot до --at-tick, как для "
                 "снимка, напечатать события боя по тактам (выстрелы, попадания, удары, урон, гибель, подбор, "
                 "выпадение, смена оружия) и выйти",
         .conflicts = {"shot", "replay", "print_timeline"},
         .skips_menu = true},
        {.id = "film",
         .value_name = "ФАЙЛ.json",
         .read = text(&Args::film),
         .help = "Сцена match: сыграть ролик по сценарию JSON (docs/FILMS.md) — в окне в настоящем времени со звуком и "
                 "выйти по его концу. С --film-frames — кадры в каталог и film.mp4, с --shot — один кадр в "
                 "миллисекунду --film-ms, с --film-json — JSON мира без окна",
         .conflicts = {"replay",  "stage",     "menu",   "print_timeline", "print_events", "running", "creation",
                       "at_tick", "autopilot", "follow", "hold",           "benchmark",    "poster",  "seed",
                       "race",    "seat",      "pilots", "mode",           "cube",         "teams",   "arena"},
         .skips_menu = true},
        {.id = "film_frames",
         .value_name = "КАТАЛОГ",
         .read = text(&Args::film_frames),
         .help = "Ролик: без окна и не в настоящем времени отрисовать кадры PNG с ровным шагом в этот каталог "
                 "(frame_00000.png…) и собрать из них там же film.mp4 со звуком через ffmpeg; без ffmpeg — напечатать "
                 "команду. Размер — --size, без него из сценария или 1920x1080. С --mute — без звука",
         .needs = {"film"},
         .conflicts = {"shot", "window", "film_json"}},
        {.id = "film_fps",
         .value_name = "N",
         .read = whole(&Args::film_fps, 1U, 240U),
         .help = "Ролик: кадров в секунду для --film-frames; без ключа — из сценария или 60",
         .needs = {"film_frames"}},
        {.id = "film_sheet",
         .value_name = "ФАЙЛ.png",
         .read = text(&Args::film_sheet),
         .help =
             "Ролик: лист кадров — одна картинка PNG с уменьшенными кадрами через равный шаг (--film-sheet-step), под "
             "каждым его время; кадры — в каталоге рядом с листом (ИМЯ.frames). Нужен ffmpeg; без него печатается "
             "команда",
         .needs = {"film"},
         .conflicts = {"shot", "window", "film_json", "film_frames"}},
        {.id = "film_sheet_step",
         .value_name = "МС",
         .read = whole(&Args::film_sheet_step, 1U, ten_minutes),
         .help = "Ролик: шаг кадров листа в миллисекундах; без ключа — 500",
         .needs = {"film_sheet"}},
        {.id = "film_from",
         .value_name = "МС",
         .read = whole(&Args::film_from, 0U, ten_minutes),
         .help = "Ролик: начало показываемого отрезка в миллисекундах — для окна, кадров, листа, JSON мира и ленты; "
                 "мир до него проигрывается без отрисовки и без звука",
         .needs = {"film"}},
        {.id = "film_to",
         .value_name = "МС",
         .read = whole(&Args::film_to, 1U, ten_minutes),
         .help = "Ролик: конец показываемого отрезка в миллисекундах; без ключа — конец ролика",
         .needs = {"film"}},
        {.id = "film_check",
         .read = flag(&Args::film_check),
         .help = "Ролик: проверить сценарий без проигрывания и без окна — ошибки и предупреждения списком со строками "
                 "файла; код выхода 1 при ошибках",
         .needs = {"film"},
         .conflicts = {"shot", "window", "film_json", "film_events", "film_map", "film_frames", "film_sheet"}},
        {.id = "film_events",
         .value_name = "ФАЙЛ",
         .read = text(&Args::film_events),
         .help = "Ролик без окна: лента событий текстом, строка на событие со временем — команды сценария и что из них "
                 "вышло, выстрелы и попадания, умения, ульты, гранаты, гибели, повороты слоя, предупреждения — в ФАЙЛ; "
                 "без имени — в стандартный вывод",
         .needs = {"film"},
         .conflicts = {"shot", "window", "film_json", "film_map", "film_frames", "film_sheet"},
         .implicit_value = "-"},
        {.id = "film_map",
         .value_name = "ФАЙЛ.svg",
         .read = text(&Args::film_map),
         .help =
             "Ролик без окна: вид сверху схемой в SVG — контуры комнат, обстановка с именами, пути актёров и камеры "
             "с отметками времени, взгляд камеры, места звуков",
         .needs = {"film"},
         .conflicts = {"shot", "window", "film_json", "film_frames", "film_sheet"}},
        {.id = "film_ms",
         .value_name = "МС",
         .read = whole(&Args::film_ms, 0U, ten_minutes),
         .help = "Ролик: момент в миллисекундах от начала — с --shot кадр в этот момент, с --film-json снимок всего "
                 "мира в этот момент вместо шагов; без ключа — 0 для --shot. Между тактами — ближайший такт",
         .needs = {"film"}},
        {.id = "film_json",
         .value_name = "ФАЙЛ",
         .read = text(&Args::film_json),
         .help = "Ролик без окна и без отрисовки: сыграть и записать JSON мира по шагам времени и в моменты команд — "
                 "актёры, камера, комнаты, события, предупреждения — в ФАЙЛ; без имени — в стандартный вывод",
         .needs = {"film"},
         .conflicts = {"shot", "window"},
         .implicit_value = "-"},
        {.id = "film_step",
         .value_name = "СЕК",
         .read = read_step,
         .help = "Ролик: шаг JSON мира в секундах; без ключа — 0,5",
         .needs = {"film_json"}},
        {.id = "film_things",
         .read = flag(&Args::film_things),
         .help = "Напечатать имена вещей для своей обстановки комнат ролика по биомам и выйти",
         .conflicts = {"film", "shot", "poster"}},
    };
    for (Option& option : options) option.fits = OptionScene::match;
    return options;
}

}  // namespace qv_game::cli
