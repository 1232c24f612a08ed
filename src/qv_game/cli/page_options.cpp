#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <limits>
#include <span>
#include <vector>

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

std::string read_seed_entry(Args& args, std::string_view typed) {
    if (typed.size() > 10 || !std::ranges::all_of(typed, [](char c) { return c >= '0' && c <= '9'; }))
        return "не больше 10 цифр";
    args.seed_entry = typed;
    return {};
}

std::string read_flash(Args& args, std::string_view typed) {
    const std::size_t colon = typed.find(':');
    if (colon == std::string_view::npos) return fmt::format("«{}» — нужно СТОРОНА:HP, например left:10", typed);
    const std::string_view side = typed.substr(0, colon), amount = typed.substr(colon + 1);
    constexpr std::pair<std::string_view, float> sides[] = {
        {"front", 0.0f}, {"right", 90.0f}, {"back", 180.0f}, {"left", 270.0f}};
    DamageFlash flash;
    const auto* word = std::ranges::find(sides, side, &std::pair<std::string_view, float>::first);
    if (word != std::end(sides))
        flash.angle = word->second;
    else if (side != "round")
        flash.angle = decimal(side);
    if (side != "round" && !(flash.angle && *flash.angle >= 0 && *flash.angle < 360))
        return fmt::format("сторона «{}» — left, right, front, back, round или градусы от 0 до 359", side);
    const auto hp = decimal(amount);
    if (!hp || !(*hp >= 1 && *hp <= 1000) || *hp != std::floor(*hp))
        return fmt::format("урон «{}» — целое HP от 1 до 1000", amount);
    flash.hp = static_cast<std::uint16_t>(*hp);
    args.damage_flash = flash;
    return {};
}

std::string read_chapter(Args& args, std::string_view typed) {
    args.chapters_done.emplace_back(typed);
    return {};
}

}  // namespace

std::vector<Option> page_options() {
    std::vector<Option> options{
        {.id = "seed_entry",
         .value_name = "ЦИФРЫ",
         .read = read_seed_entry,
         .help = "Сцена match, только для --shot: на экране итогов открыта строка ввода зерна с этими цифрами (до 10), "
                 "как после S и набора — для кадров",
         .needs = {"shot"},
         .begins = true},
        {.id = "damage_flash",
         .value_name = "СТОРОНА:HP",
         .read = read_flash,
         .help =
             "Сцена match, только для --shot: в кадре во всю силу красный засвет урона бойца, за которым идёт "
             "камера, — урон HP со СТОРОНЫ экрана: left, right, front (верх), back (низ), угол в градусах по часовой "
             "от верха или round (круговой — урон без стороны), например left:10, back:60, round:10. Только вид: "
             "урона матчу нет",
         .needs = {"shot"},
         .conflicts = {"menu"}},
        {.id = "menu",
         .read = flag(&Args::menu),
         .help =
             "Сцена match: открыть стартовое меню и с ключами, которые иначе начинают бой сразу (--shot, "
             "--autopilot, --stage и другие). С --shot снимается меню над Кубом выбранного размера (--cube), стоящим "
             "на такте --at-tick: экран и пункт в фокусе — --menu-focus, экран выбора бойца — --menu-fighters",
         .conflicts = {"no_menu", "print_events", "print_timeline", "replay", "running", "creation", "arena"}},
        {.id = "menu_focus",
         .value_name = "MENU_FOCUS",
         .read = one_of(&Args::menu_focus, focus_words),
         .help =
             "Сцена match, с --menu: экран меню и пункт в фокусе — поле имени (name) или раздел главного меню (play, "
             "network, campaign, tutorial, training, settings, quit), или экран Tutorial (chapters) или пункт экрана "
             "Play (cube — карточки, cube3 и cube4 — с выбранным Кубом 3×3×3 или 4×4×4, mode, bots, race, seed, "
             "start, back). Без ключа — главное меню, раздел Play",
         .needs = {"menu"},
         .words = focus_words},
        {.id = "menu_fighters",
         .value_name = "БОЕЦ",
         .read = one_of(&Args::menu_fighters, fighter_words),
         .help = "Сцена match, с --menu: открыть экран выбора героя перед боем экрана Play; имя расы — выбран этот "
                 "герой, none — последний выбранный или первый. Для съёмки с --shot",
         .needs = {"menu"},
         .words = fighter_words},
        {.id = "menu_look",
         .read = flag(&Args::menu_look),
         .help = "Сцена match, с --menu-fighters: открыть поверх экрана выбора героя окно его внешнего вида (если у "
                 "героя оно есть). Для съёмки с --shot",
         .needs = {"menu_fighters"}},
        {.id = "menu_update",
         .value_name = "СОСТОЯНИЕ",
         .read = one_of(&Args::menu_update, update_words),
         .help = "Сцена match, с --menu: строка обновления игры в меню в этом состоянии, без обращения к сайту — для "
                 "съёмки с --shot",
         .needs = {"menu"},
         .words = update_words},
        {.id = "menu_exit",
         .read = flag(&Args::menu_exit),
         .help = "Сцена match, с --menu: открыть поверх главного меню вопрос о выходе из игры (Exit / Stay), как его "
                 "открывает кнопка «назад» телефона. Для съёмки с --shot",
         .needs = {"menu"},
         .conflicts = {"settings", "pause", "menu_fighters", "menu_focus"}},
        {.id = "chapters_done",
         .value_name = "ГЛАВЫ",
         .read = read_chapter,
         .help = "Сцена match, с --menu: главы обучения, пройденные до конца, по именам через запятую (O1,O2) — вместо "
                 "записанных в настройках; для съёмки экрана Tutorial с --shot",
         .needs = {"menu"},
         .list = true},
        {.id = "settings",
         .value_name = "СТРОКА",
         .read = read_settings_row,
         .help =
             "Сцена match: открыть экран настроек со строкой в фокусе (без значения — набор; camera — строка камеры на "
             "вкладке Game): с --menu — поверх стартового меню, иначе — поверх боя из меню Esc. Для съёмки с --shot",
         .words = settings_words(),
         .alone = "preset"},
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
    };
    for (Option& option : options) option.fits = Runs::match;
    return options;
}

}  // namespace qv_game::cli
