#include <limits>

#include "fmt/format.h"
#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

constexpr Word fog_words[] = {{"on", "туман: видно до 35 м"}, {"off", "без тумана, как прежде"}};

constexpr Word limit_words[] = {
    {"off", "без синхронизации и без предела: сколько успеет"},
    {"vsync", "вертикальная синхронизация: частота экрана"},
    {"100", "без синхронизации, не более 100 кадров в секунду"},
    {"75", "без синхронизации, не более 75 кадров в секунду"},
    {"60", "без синхронизации, не более 60 кадров в секунду"},
    {"30", "без синхронизации, не более 30 кадров в секунду"},
};

constexpr Word preset_words[] = {
    {"low", "низкие"},
    {"medium", "средние"},
    {"high", "высокие"},
    {"ultra", "ультра: картинка игры до экрана настроек"},
};

constexpr Word surface_words[] = {
    {"plain", "The plain materials, as `--old-surfaces`"},
    {"shader", "Their shaders, even where the renderer would not get them"},
};
constexpr Word ground_words[] = {
    {"plain", "Plain grounds and small parts in the room of the camera only, as on a software renderer"},
    {"detailed", "Detail textures and small parts in the rooms around, as on a video card"},
};
constexpr Word prop_words[] = {
    {"models", "The models of the prop kits of the biomes"},
    {"primitives", "The primitives of the grey box"},
};
constexpr Word effect_words[] = {
    {"basic", "Flashes, sparks, splashes and the veil"},
    {"full", "Also the particles of the biomes, marks of hits and the particles of fighters in zones"},
};
constexpr Word language_words[] = {{"en", "английский"}, {"ru", "русский"}};

std::span<const Word> stage_words() {
    using qv_film::stage::Scene;
    static const std::vector<Word> all = [] {
        std::vector<Word> words;
        for (std::size_t i = 0; i < qv_film::stage::scene_count; ++i)
            words.push_back({qv_base::name_of(static_cast<Scene>(i)), help_of(static_cast<Scene>(i))});
        return words;
    }();
    return all;
}

std::string read_phone(Args& args, std::string_view typed) {
    const auto scale = decimal(typed);
    if (!scale) return fmt::format("не число: {}", typed);
    if (!(*scale >= 1 && *scale <= 4)) return fmt::format("масштаб от 1 до 4, а не {}", typed);
    args.phone = scale;
    return {};
}

constexpr Word camera_words[] = {
    {"shoulder", "из-за плеча бойца"},
    {"first", "от первого лица, из глаз бойца"},
    {"orbit", "облёт снаружи: виден весь Куб"},
    {"overview", "обзор издали над гранью бойца, как по Tab"},
};

// The rows of the settings page that have a word.
std::span<const Word> settings_words() {
    static const std::vector<Word> words = [] {
        std::vector<Word> found;
        for (std::size_t i = 0; i < settings_row_count; ++i)
            if (const auto& rule = rule_of(static_cast<SettingsRow>(i)); !rule.word.empty())
                found.push_back({rule.word, rule.about});
        return found;
    }();
    return words;
}

std::string read_settings_row(Args& args, std::string_view typed) {
    for (std::size_t i = 0; i < settings_row_count; ++i)
        if (const auto row = static_cast<SettingsRow>(i); !typed.empty() && rule_of(row).word == typed) {
            args.settings = row;
            return {};
        }
    return not_a_word(typed, settings_words());
}

}  // namespace

std::vector<Option> view_options() {
    std::vector<Option> options{
        {.id = "debug_bots",
         .read = flag(&Args::debug_bots),
         .help = "Сцена match: показывать отладочную отрисовку решений ботов (намерения, линии к точкам пути и к "
                 "целям), как по F3 — для снимков"},
        {.id = "fog",
         .value_name = "FOG",
         .read = one_of(&Args::fog, fog_words),
         .help = "Сцена match: туман — бойцы, вещи комнат и предметы видны до 35 м от камеры и тают в дымке (on) или "
                 "видны на любом расстоянии, как прежде (off). Без ключа — как в настройках графики (по умолчанию on); "
                 "ключ действует на этот запуск и не сохраняется",
         .words = fog_words},
        {.id = "fps_limit",
         .value_name = "FPS_LIMIT",
         .read = one_of(&Args::fps_limit, limit_words),
         .help =
             "Как размерять кадры окна. Без ключа — как в настройках графики, по умолчанию вертикальная "
             "синхронизация (частота экрана); off — без неё и без предела; иначе без неё, не более указанного числа "
             "кадров в секунду. Ключ действует на этот запуск и не сохраняется",
         .words = limit_words},
        {.id = "graphics",
         .value_name = "НАБОР",
         .read = one_of(&Args::graphics, preset_words),
         .help = "Сцена match: набор настроек графики на этот запуск — low, medium, high или ultra (ultra — картинка "
                 "игры до экрана настроек); поверх файла настроек, не сохраняется. Без ключа — как в настройках, а без "
                 "файла настроек игра выбирает по видеокарте, как прежде",
         .words = preset_words},
        {.id = "settings",
         .value_name = "СТРОКА",
         .read = read_settings_row,
         .help =
             "Сцена match: открыть экран настроек со строкой в фокусе (без значения — набор; camera — строка камеры на "
             "вкладке Game): с --menu — поверх стартового меню, иначе — поверх боя из меню Esc. Для съёмки с --shot",
         .words = settings_words(),
         .implicit_value = "preset"},
        {.id = "pause",
         .read = flag(&Args::pause),
         .help = "Сцена match: открыть меню Esc поверх боя (Resume, Settings, Leave match). Для съёмки с --shot",
         .conflicts = {"settings"}},
        {.id = "ability_cards",
         .read = flag(&Args::ability_cards),
         .help = "Сцена match: открыть поверх боя окно карточек умений, как в начале матча (без срока). Для съёмки с "
                 "--shot",
         .conflicts = {"settings", "pause", "menu"}},
        {.id = "turn_dialog",
         .read = flag(&Args::turn_dialog),
         .help = "Сцена match: открыть поверх боя диалог поворота слоя Куба игроком, как по способности. Для "
                 "съёмки с --shot",
         .conflicts = {"settings", "pause", "menu", "ability_cards"}},
        {.id = "fast",
         .read = flag(&Args::fast),
         .help = "Сцена match: ускоренный досмотр ×8 после гибели игрока включён заранее, как будто нажата F, — для "
                 "снимков"},
        {.id = "capsules",
         .read = flag(&Args::capsules),
         .help = "Сцена match: бойцы — капсулы серой коробки, без моделей рас и анимаций; для сравнения и замеров"},
        {.id = "old_light",
         .read = flag(&Args::old_light),
         .help =
             "Сцена match: прежний свет комнат — точечный источник и светящийся шар над каждой комнатой, постоянный "
             "рассеянный свет, без теней и дымки — на любом уровне --fx; для сравнения и замеров"},
        {.id = "wide_light",
         .read = flag(&Args::wide_light),
         .help = "Сцена match: прежний, дорогой набор прожекторов комнат — широкие конусы и дальности 20–30 м — "
                 "вместо нынешнего; для сравнения картинки и замеров",
         .conflicts = {"old_light"}},
        {.id = "old_surfaces",
         .read = flag(&Args::old_surfaces),
         .help = "Сцена match: прежние поверхности — вода, лава, трава, кристаллы и свечение грибов обычными "
                 "материалами без особых шейдеров, как под OpenGL и на программном рендере; для сравнения картинки и "
                 "замеров"},
        {.id = "surfaces",
         .value_name = "ЧЕМ",
         .read = one_of(&Args::surfaces, surface_words),
         .help = "Сцена match, для проверок: чем рисовать воду, лаву, траву, кристаллы и свечение грибов — shader (их "
                 "собственными шейдерами, как на видеокарте через Vulkan, — даже на программном рендере и под OpenGL) "
                 "или plain (обычными материалами, как --old-surfaces). Без ключа решают уровень --fx и видеокарта",
         .conflicts = {"old_surfaces"},
         .words = surface_words},
        {.id = "grounds",
         .value_name = "КАКИЕ",
         .read = one_of(&Args::grounds, ground_words),
         .help =
             "Сцена match, для проверок: грунты комнат — detailed (с текстурами деталей, и мелкие части моделей "
             "видны и в соседних комнатах, как на видеокарте, — даже на программном рендере) или plain (ровные, как "
             "на программном рендере). Без ключа решает видеокарта",
         .words = ground_words},
        {.id = "props",
         .value_name = "ЧЕМ",
         .read = one_of(&Args::props, prop_words),
         .help = "Сцена match: чем рисовать препятствия и декорации комнат — models (модели наборов биомов из "
                 "models/kits) или primitives (примитивы серой коробки). Без ключа — модели, а на программном рендере "
                 "(llvmpipe) — примитивы; для сравнения и замеров",
         .words = prop_words},
        {.id = "show_forms",
         .read = flag(&Args::show_forms),
         .help = "Сцена match: поверх предметов комнат рисовать каркасы форм столкновения движка — видно, совпадает ли "
                 "модель с тем, обо что упирается боец и бьётся пуля"},
        {.id = "effects",
         .value_name = "НАБОР",
         .read = one_of(&Args::effects, effect_words),
         .help =
             "Сцена match: эффекты боя — basic (вспышки, искры, всплески, завеса) или full (вдобавок частицы "
             "биомов, следы попаданий на стенах и полу, частицы бойцов в зонах). Без ключа — full, а на уровне --fx "
             "low и off (программный рендер) — basic; для сравнения и замеров",
         .words = effect_words},
    };
    for (Option& option : options) option.fits = OptionScene::match;
    return options;
}

std::vector<Option> phone_options() {
    std::vector<Option> options{
        {.id = "phone",
         .value_name = "МАСШТАБ",
         .read = read_phone,
         .help = "Сцена match, для разработчика: телефон на компьютере — бой со всем, что у телефона своё: сенсорные "
                 "кнопки, раскладка экрана с полями у коротких сторон, слова вместо клавиш; размер окна — --size, "
                 "МАСШТАБ — во сколько раз интерфейс крупнее пикселей кадра, как на экране телефона (от 1 до 4, без "
                 "числа — 1; Xiaomi 12: --size 2400x1080 --phone 2.75). Кнопки видны и в кадре --shot; пальцев у "
                 "компьютера нет, в окне играют клавиатура и мышь. Игре у игроков ключ не нужен",
         .implicit_value = "1"},
        {.id = "arrange",
         .read = flag(&Args::arrange),
         .help = "Сцена match, с --phone: открыть поверх боя редактор раскладки сенсорных кнопок, как его открывает "
                 "кнопка Touch controls экрана настроек. Для съёмки с --shot",
         .needs = {"phone"},
         .conflicts = {"settings", "pause", "ability_cards", "menu_exit"}},
        {.id = "touch_layout",
         .value_name = "ФАЙЛ",
         .read = text(&Args::touch_layout),
         .help = "Сцена match, с --phone: раскладки сенсорных кнопок и выбранная из них — из раздела touch этого файла "
                 "настроек, на этот запуск; файл не меняется. Для съёмки с --shot",
         .needs = {"phone"}},
        {.id = "phone_scroll",
         .value_name = "ПИКСЕЛИ",
         .read = whole(&Args::phone_scroll, std::uint16_t{0}, std::numeric_limits<std::uint16_t>::max()),
         .help = "Сцена match, с --phone: списки экрана меню телефона прокручены на столько логических пикселей (до "
                 "конца, если короче). Для съёмки с --shot",
         .needs = {"phone"}},
        {.id = "phone_keyboard",
         .read = flag(&Args::phone_keyboard),
         .help = "Сцена match, с --phone: клавиатура телефона открыта на первом поле экрана меню (имя, зерно, адрес). "
                 "Для съёмки с --shot",
         .needs = {"phone"}},
    };
    for (Option& option : options) option.fits = OptionScene::match;
    return options;
}

std::vector<Option> camera_options() {
    std::vector<Option> options{
        {.id = "show_fps",
         .read = flag(&Args::show_fps),
         .help = "Сцена match: счётчик кадров виден и в кадре --shot, где его обычно нет"},
        {.id = "camera",
         .value_name = "CAMERA",
         .read = one_of(&Args::camera, camera_words),
         .help =
             "Сцена match: камера из-за плеча (shoulder), из глаз бойца (first), облёт всего Куба (orbit) или обзор "
             "над гранью бойца (overview, как по Tab). Без ключа — облёт при перемешивании, в бою — из-за плеча или "
             "из глаз (--first-person, клавиша V)",
         .words = camera_words},
        {.id = "first_person",
         .read = flag(&Args::first_person),
         .help = "Сцена match: бой начинается с вида от первого лица, из глаз бойца; клавиша V переключает вид, облёт "
                 "при перемешивании и обзор по Tab — как обычно"},
        {.id = "lang",
         .value_name = "LANG",
         .read = one_of(&Args::lang, language_words),
         .help = "Сцена match: язык интерфейса на этот запуск (en, ru); не сохраняется. Без ключа — из настроек, при "
                 "первом запуске — язык системы",
         .words = language_words},
        {.id = "stage",
         .value_name = "STAGE",
         .read = one_of(&Args::stage, stage_words()),
         .help = "Сцена match, инструмент съёмки: в первый такт боя поставить сцену редактором сценариев движка — "
                 "расставить бойцов, выдать оружие — и держать её: актёры каждый такт смотрят и стреляют туда же, "
                 "остальные стоят без дела в дальней комнате. Боец игрока — глаза сцены; номера других актёров для "
                 "--follow печатаются в журнал. --at-tick с этим ключом считается от постановки сцены. Не игровое "
                 "правило: что делают команды, решает движок",
         .conflicts = {"replay"},
         .words = stage_words(),
         .skips_menu = true},
    };
    for (Option& option : options) option.fits = OptionScene::match;
    return options;
}

}  // namespace qv_game::cli
