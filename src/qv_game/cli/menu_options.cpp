#include <algorithm>
#include <limits>

#include "fmt/format.h"
#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

constexpr Word focus_words[] = {
    {"name", "главное меню, поле имени игрока"},
    {"play", "главное меню, раздел Play"},
    {"network", "главное меню, раздел Network"},
    {"campaign", "главное меню, раздел Campaign"},
    {"tutorial", "главное меню, раздел Tutorial"},
    {"chapters", "экран Tutorial: главы обучения, в фокусе Continue"},
    {"training", "главное меню, раздел Training"},
    {"settings", "главное меню, раздел Settings"},
    {"quit", "главное меню, раздел Quit"},
    {"cube", "экран Play, карточки Кубов (выбрана карточка --cube)"},
    {"cube3", "экран Play, карточки Кубов, выбран 3×3×3"},
    {"cube4", "экран Play, карточки Кубов, выбран 4×4×4"},
    {"mode", "экран Play, тип игры"},
    {"teams",
     "экран Play, переключатель Solo / Duo рядом с типом игры (только для типа, который играет Duo; Duo выбран "
     "с --teams 2)"},
    {"bots", "экран Play, уровень ботов"},
    {"seed", "экран Play, поле зерна"},
    {"start", "экран Play, кнопка Start"},
    {"back", "экран Play, кнопка Back"},
};

constexpr Word fighter_words[] = {
    {"none", "ни одна"},           {"humans", "люди"},      {"reptilians", "рептилоиды"},
    {"robots", "роботы"},          {"geodes", "геоды"},     {"mycelians", "мицелиане"},
    {"selenites", "селениты"},     {"plants", "растения"},  {"quantums", "квантовые"},
    {"cybers", "кибернетические"}, {"isotopes", "изотопы"}, {"cult", "отступники"},
    {"minotaurs", "минотавры"},
};

constexpr Word update_words[] = {
    {"available", "вышла новая версия: кнопка Update"},
    {"downloading", "идёт скачивание"},
    {"installed", "Linux: новая версия поставлена, кнопка Restart"},
    {"failed", "ошибка скачивания, кнопка Try again"},
};

// One change of the picture each, by its word.
struct ProbeWord {
    std::string_view word;
    void (*change)(qv_show::Quality&);
};
constexpr ProbeWord probes[] = {
    {"aa=off", [](qv_show::Quality& quality) { quality.smoothing = engine::render::Smoothing::none; }},
    {"aa=fxaa", [](qv_show::Quality& quality) { quality.smoothing = engine::render::Smoothing::fxaa; }},
    {"aa=msaa2", [](qv_show::Quality& quality) { quality.smoothing = engine::render::Smoothing::msaa2; }},
    {"aa=msaa4", [](qv_show::Quality& quality) { quality.smoothing = engine::render::Smoothing::msaa4; }},
    {"shadows=0", [](qv_show::Quality& quality) { quality.shadows = qv_show::Quality::Shadows::off; }},
    {"shadows=1", [](qv_show::Quality& quality) { quality.shadows = qv_show::Quality::Shadows::low; }},
    {"shadows=2", [](qv_show::Quality& quality) { quality.shadows = qv_show::Quality::Shadows::high; }},
    {"bloom=off", [](qv_show::Quality& quality) { quality.bloom = false; }},
    {"hdr=off", [](qv_show::Quality& quality) { quality.hdr = quality.bloom = false; }},
    {"prepass", [](qv_show::Quality& quality) { quality.depth_prepass = true; }},
    {"order=off", [](qv_show::Quality& quality) { quality.depth_prepass = false; }},
    {"unlit", [](qv_show::Quality& quality) { quality.lit_structure = quality.baked_light = false; }},
    {"nosky", [](qv_show::Quality& quality) { quality.sky = false; }},
    {"sight=off", [](qv_show::Quality& quality) { quality.occlusion_culling = false; }},
    {"cpuclusters", [](qv_show::Quality&) {}},  // always the case
    {"foliage=two", [](qv_show::Quality&) {}},  // always so for leaves
};

std::string read_probe(Args& args, std::string_view typed) {
    const std::string_view kind = typed.substr(0, typed.find('='));
    for (const Probe& before : args.probes)
        if (before.kind == kind) return fmt::format("проба {} названа дважды", kind);
    const Read number = kind == "scale"     ? whole(&Args::scale, 25U, 100U)
                        : kind == "threads" ? whole(&Args::threads, 1U, 64U)
                                            : Read();
    if (number) {
        args.probes.push_back({.kind = std::string(kind)});
        return number(args, typed.substr(std::min(kind.size() + 1, typed.size())));
    }
    const auto* probe = std::ranges::find(probes, typed, &ProbeWord::word);
    if (probe == std::end(probes)) return fmt::format("«{}»: у этого рендера такой пробы нет", typed);
    args.probes.push_back({std::string(kind), probe->change});
    return {};
}

}  // namespace

std::vector<Option> menu_options() {
    return {
        {.id = "menu",
         .read = flag(&Args::menu),
         .help =
             "Сцена match: открыть стартовое меню и с ключами, которые иначе начинают бой сразу (--shot, "
             "--autopilot, --stage и другие). С --shot снимается меню над Кубом выбранного размера (--cube), стоящим "
             "на такте --at-tick: экран и пункт в фокусе — --menu-focus, экран выбора бойца — --menu-fighters",
         .conflicts = {"no_menu", "print_events", "print_timeline", "replay", "running", "creation", "arena"},
         .fits = OptionScene::match},
        {.id = "no_menu",
         .read = flag(&Args::no_menu),
         .help = "Сцена match: без стартового меню, сразу бой — с зерном, расой и ботами из ключей",
         .fits = OptionScene::match,
         .skips_menu = true},
        {.id = "benchmark",
         .value_name = "СЕКУНДЫ",
         .read = whole(&Args::benchmark, 1U, std::numeric_limits<std::uint32_t>::max()),
         .help = "Сцена match: замер кадра — бой сразу, без меню, бойцом игрока играет автопилот (normal, или "
                 "--autopilot), камера на нём; после 3 с разогрева столько секунд (без числа — 60), затем игра "
                 "закрывается и печатает таблицу частей кадра. Зерно — --seed (без ключа — 1)",
         .conflicts = {"shot", "replay", "menu", "print_timeline", "print_events", "at_tick", "stage"},
         .fits = OptionScene::match,
         .skips_menu = true,
         .implicit_value = "60",
         .hidden = true},
        {.id = "no_fps_limit",
         .read = flag(&Args::no_fps_limit),
         .help = "Только с --benchmark: окно без вертикальной синхронизации и без ожидания между кадрами — сколько "
                 "успеет; настройки не меняются",
         .needs = {"benchmark"},
         .conflicts = {"fps_limit"},
         .hidden = true},
        {.id = "probe",
         .value_name = "СПИСОК",
         .read = read_probe,
         .help =
             "Только с --benchmark: пробы замера через запятую, каждая меняет одно — aa=off|fxaa|msaa2|msaa4 "
             "(сглаживание; msaa2 на видеокарте без ×2 — ×4), shadows=0|1|2 (в скольких комнатах главная лампа "
             "бросает тень), bloom=off (без свечения), hdr=off (без HDR и свечения), prepass (проход глубины перед "
             "основным), scale=25…100 (основной проход в доле разрешения окна, %), unlit (пол и стены комнат без "
             "освещения), nosky (без неба), cpuclusters (кластеры света на процессоре: так и без пробы), threads=N "
             "(потоков, которые загружают и строят вещи рядом с кадром), sight=off (вещи всех комнат рисуются, и "
             "закрытых телом Куба), foliage=two (вся листва наборов с двух сторон: так и без пробы), order=off (без "
             "прохода глубины перед основным, и там, где рисует процессор). Каждая проба — не больше раза",
         .needs = {"benchmark"},
         .list = true,
         .hidden = true},
        {.id = "menu_focus",
         .value_name = "MENU_FOCUS",
         .read = one_of(&Args::menu_focus, focus_words),
         .help =
             "Сцена match, с --menu: экран меню и пункт в фокусе — поле имени (name) или раздел главного меню (play, "
             "network, campaign, tutorial, training, settings, quit), или экран Tutorial (chapters) или пункт экрана "
             "Play (cube — карточки, cube3 и cube4 — с выбранным Кубом 3×3×3 или 4×4×4, mode, bots, race, seed, "
             "start, back). Без ключа — главное меню, раздел Play",
         .needs = {"menu"},
         .words = focus_words,
         .fits = OptionScene::match},
        {.id = "menu_fighters",
         .value_name = "БОЕЦ",
         .read = one_of(&Args::menu_fighters, fighter_words),
         .help = "Сцена match, с --menu: открыть экран выбора героя перед боем экрана Play; имя расы — выбран этот "
                 "герой, none — последний выбранный или первый. Для съёмки с --shot",
         .needs = {"menu"},
         .words = fighter_words,
         .fits = OptionScene::match},
        {.id = "menu_look",
         .read = flag(&Args::menu_look),
         .help = "Сцена match, с --menu-fighters: открыть поверх экрана выбора героя окно его внешнего вида (если у "
                 "героя оно есть). Для съёмки с --shot",
         .needs = {"menu_fighters"},
         .fits = OptionScene::match},
        {.id = "menu_update",
         .value_name = "СОСТОЯНИЕ",
         .read = one_of(&Args::menu_update, update_words),
         .help = "Сцена match, с --menu: строка обновления игры в меню в этом состоянии, без обращения к сайту — для "
                 "съёмки с --shot",
         .needs = {"menu"},
         .words = update_words,
         .fits = OptionScene::match},
        {.id = "menu_exit",
         .read = flag(&Args::menu_exit),
         .help = "Сцена match, с --menu: открыть поверх главного меню вопрос о выходе из игры (Exit / Stay), как его "
                 "открывает кнопка «назад» телефона. Для съёмки с --shot",
         .needs = {"menu"},
         .conflicts = {"settings", "pause", "menu_fighters", "menu_focus"},
         .fits = OptionScene::match},
        {.id = "no_update_check",
         .read = flag(&Args::no_update_check),
         .help = "Не проверять обновления игры. Проверка и так идёт только в копии, поставленной пакетом, и только "
                 "когда человек открыл стартовое меню; прогоны без человека в сеть не ходят"},
    };
}

}  // namespace qv_game::cli
