#include <algorithm>
#include <limits>

#include "fmt/format.h"
#include "qv_base/text.hpp"
#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

constexpr Word backend_words[] = {
    {"vulkan", "Vulkan"},
    {"gl", "OpenGL: запасной путь, работает только часть эффектов"},
    {"dx12", "DirectX 12, только под Windows"},
};

constexpr Word view_words[] = {
    {"front", "угол красной, белой и зелёной граней"},
    {"back", "противоположный угол: оранжевая, жёлтая и синяя грани"},
};

constexpr Word ability_words[] = {
    {"shield", "фотонный щит перед бойцом (сцена shield)"},
    {"heal", "аура лечения вокруг бойца (сцена pistol: игрок на открытом месте)"},
    {"ammo", "груда ящиков с магазинами на полу перед бойцом (сцена pistol)"},
    {"ascetic", "боец без оружия в руках, стоит спокойно, вокруг свечение цвета шкалы ульты (сцена pistol)"},
};

constexpr Word hero_words[] = {
    {"humans", "человек со штурмовой винтовкой"},
    {"reptilians", "рептилоид с ружьём"},
    {"robots", "робот с рейлганом"},
    {"geodes", "геод с мечом"},
    {"mycelians", "мицелианин с пистолетом"},
    {"selenites", "селенит со снайперской винтовкой"},
    {"plants", "растение со снайперской винтовкой"},
    {"quantums", "квантовый с рейлганом"},
    {"cybers", "кибернетический со штурмовой винтовкой"},
    {"isotopes", "изотоп с пистолетом"},
    {"cult", "отступник с мечом"},
    {"minotaurs", "минотавр с ружьём"},
};

constexpr Word facing_words[] = {
    {"left", "к левому краю кадра"},
    {"right", "к правому краю кадра"},
};

std::string read_slogan(Args& args, std::string_view typed) {
    constexpr std::size_t longest = 60;
    if (qv_base::utf8_fault(typed)) return "слоган — не текст в UTF-8";
    if (std::ranges::any_of(typed, [](char c) { return static_cast<unsigned char>(c) < 32 || c == 127; }))
        return "слоган — одна строка без управляющих символов";
    const auto letters = std::ranges::count_if(typed, [](char c) { return (c & 0xC0) != 0x80; });
    if (letters > static_cast<std::ptrdiff_t>(longest)) return fmt::format("слоган длиннее {} знаков", longest);
    args.slogan = typed;
    return {};
}

// The two numbers are separated by an x, which may be a Cyrillic one or a multiplication sign.
std::optional<Size> size_in(std::string_view typed) {
    Size size;
    std::uint32_t* side = &size.width;
    for (const std::string_view separator : {"x", "X", "×", "х", "Х"}) {
        const std::size_t at = typed.find(separator);
        if (at == typed.npos) continue;
        for (std::string_view number : {typed.substr(0, at), typed.substr(at + separator.size())}) {
            while (number.starts_with(' ')) number.remove_prefix(1);
            while (number.ends_with(' ')) number.remove_suffix(1);
            if (number.starts_with('+')) number.remove_prefix(1);
            const char* end = number.data() + number.size();
            const auto read = std::from_chars(number.data(), end, *side);
            if (read.ec != std::errc() || read.ptr != end) return {};
            side = &size.height;
        }
        return size;
    }
    return {};
}

std::string read_size(Args& args, std::string_view typed) {
    constexpr std::uint32_t smallest = 16, largest = 8192;
    const auto size = size_in(typed);
    if (!size) return fmt::format("размер «{}» не разобран: нужен вид ШИРИНАxВЫСОТА, например 1280x720", typed);
    for (std::uint32_t side : {size->width, size->height})
        if (side < smallest || side > largest)
            return fmt::format("размер «{}» вне допустимого: каждая сторона от {} до {} пикселей", typed, smallest,
                               largest);
    args.size = *size;
    return {};
}

std::string read_effect(Args& args, std::string_view typed) {
    args.fx.emplace_back(typed);
    return {};
}

}  // namespace

std::vector<Option> picture_options() {
    return {
        {"shot", "ФАЙЛ.png", text(&Args::shot),
         "Отрисовать --frames кадров, сохранить кадр и выйти. Код возврата 0, только если кадр сохранён"},
        {"frames", "N", whole(&Args::frames, 0U, 100000U), "Сколько кадров отрисовать перед снимком", "30", {"shot"}},
        {"window", "", flag(&Args::window),
         "Снимать через настоящее окно. Без этого ключа --shot рисует в текстуру и окна не открывает"},
        {"size", "ШxВ", read_size, "Размер кадра и окна в пикселях", "1280x720"},
        {.id = "fx",
         .value_name = "СПИСОК",
         .read = read_effect,
         .help = "Постобработка. Сцены match, model и sky: уровень off (без неё), low (свечение облегчённое) или high "
                 "(полная); без ключа — high, а на программном рендере low. Сцена cube: эффекты через запятую: hdr, "
                 "bloom, msaa, taa, smaa, fxaa, ssao, shadows, contact-shadows, fog, envmap, deferred, ssr; all — все "
                 "совместимые сразу, none — ни одного",
         .list = true},
        {.id = "backend",
         .value_name = "BACKEND",
         .read = one_of(&Args::backend, backend_words),
         .help = "Графический бэкенд. Без ключа — под Windows DirectX 12, на macOS Metal, иначе Vulkan; если выбранный "
                 "бэкенд не отдаёт окну кадр, игра сама перезапускается на другом и запоминает его (--backend vulkan "
                 "этот выбор забывает); то же задаёт переменная QUARVEL_BACKEND",
         .words = backend_words},
        {"adapter", "ИМЯ", text(&Args::adapter),
         "Видеокарта: часть её имени без учёта регистра, например nvidia, intel или llvmpipe"},
        {.id = "view",
         .value_name = "VIEW",
         .read = one_of(&Args::view, view_words),
         .help = "Какой стороной Куб повёрнут к камере",
         .otherwise = "front",
         .words = view_words},
        {"timeout",
         "СЕК",
         whole(&Args::timeout, std::uint64_t{1}, std::numeric_limits<std::uint64_t>::max()),
         "Предел времени на снимок. Когда он истёк, программа завершается с кодом 124",
         "300",
         {"shot"}},
    };
}

std::vector<Option> poster_options() {
    return {
        {.id = "poster",
         .value_name = "ФАЙЛ.png",
         .read = text(&Args::poster),
         .help = "Нарисовать обложку игры и выйти: шесть бойцов шести рас с шестью видами оружия на фоне неба и Куба в "
                 "повороте слоя, название QUARVEL и слоган. Без окна и без звука; без имени файла — quarvel-poster.png "
                 "в текущем каталоге. Размер — --size, без него 2560x1440; раскладка следует соотношению сторон: в "
                 "портретном кадре Куб сверху, бойцы снизу. С --hero — вместо обложки портрет одного бойца",
         .conflicts = {"shot", "window", "replay", "print_timeline", "print_events", "menu", "no_menu"},
         .implicit_value = "quarvel-poster.png"},
        {"slogan",
         "ТЕКСТ",
         read_slogan,
         "Обложка: слоган под названием, печатается заглавными; пустая строка — без слогана. Без ключа — SURVIVE EVERY "
         "TURN",
         "",
         {"poster"}},
        {"no_text",
         "",
         flag(&Args::no_text),
         "Обложка без названия и слогана: чистая картинка для форматов, где текст кладут отдельно",
         "",
         {"poster"},
         {"slogan"}},
        {.id = "hero",
         .value_name = "РАСА",
         .read = one_of(&Args::hero, hero_words),
         .help =
             "Обложка: вместо неё портрет одного бойца этой расы в полный рост, с оружием своей расы и в позе бойца "
             "обложки с тем же оружием, на палубе с тенью, в её свете, на фоне её неба, за ним — чёрная дыра; без "
             "Куба, названия и слогана. Фигура с оружием целиком в кадре при любом --size; без --size — 640x1000",
         .needs = {"poster"},
         .conflicts = {"slogan", "no_text"},
         .words = hero_words},
        {.id = "facing",
         .value_name = "СТОРОНА",
         .read = one_of(&Args::facing, facing_words),
         .help = "Портрет --hero: в какую сторону кадра боец повёрнут — на 30° от взгляда в камеру. Без ключа — right",
         .needs = {"hero"},
         .words = facing_words},
        {.id = "card",
         .value_name = "N",
         .read = whole(&Args::card, std::uint8_t{2}, std::uint8_t{4}),
         .help =
             "Обложка: вместо неё картинка карточки Куба экрана Play — Куб с ребром N (2, 3 или 4) один, собранный, "
             "стоит, вид в три четверти с облёта, тот же для трёх размеров, на фоне неба обложки (зерно 7), без "
             "бойцов и тумана. Рисует сама игра (матч на этом Кубе за меню, панели скрыты); без --size — 768x480. "
             "Карточки меню: assets/menu/cubeN.png",
         .needs = {"poster"},
         .conflicts = {"hero", "slogan", "no_text"}},
        {.id = "ability_picture",
         .value_name = "УМЕНИЕ",
         .read = one_of(&Args::ability_picture, ability_words),
         .help = "Обложка: вместо неё рисунок карточки умения — кадр боя из сцены --stage, где умение включено, без "
                 "интерфейса боя, камера перед бойцом игрока; без --size — 512x512. Рисунки окна умений: "
                 "assets/menu/abilities/shield.png, heal.png, ammo.png и ascetic.png",
         .needs = {"poster"},
         .conflicts = {"hero", "card", "slogan", "no_text"},
         .words = ability_words},
    };
}

}  // namespace qv_game::cli
