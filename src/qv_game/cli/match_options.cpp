#include <algorithm>
#include <limits>

#include "fmt/format.h"
#include "qv_game/cli/options.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/traits.hpp"

namespace qv_game::cli {

namespace {

constexpr Word pilot_words[] = {
    {"idle", "манекен: стоит на месте"},
    {"wander", "манекен: бродит и подпрыгивает"},
    {"gunner", "манекен: бродит и стреляет очередями наугад"},
    {"easy", "бот, лёгкий"},
    {"normal", "бот, обычный"},
    {"hard", "бот, сложный"},
};

constexpr Word ability_words[] = {
    {"shield", "фотонный щит"},
    {"heal", "лечение-аура"},
    {"scan", "сканер комнат"},
    {"ammo", "магазин на E"},
    {"ascetic", "аскет"},
    {"eraser", "квантовый ластик"},
    {"world-twist", "поворот слоя Куба"},
};

std::span<const Word> mode_words() {
    static const std::vector<Word> all = [] {
        const auto& modes = qv_sim::config::shared()->modes;
        std::vector<Word> words;
        for (const auto mode : modes_with(&qv_sim::config::GameTraits::playable))
            words.push_back({modes.key(mode), modes.name(mode)});
        return words;
    }();
    return all;
}

struct HoldWord {
    std::string_view word;
    void (*hold)(qv_film::HeldKeys&);
    bool is_pace = false;
};
constexpr HoldWord hold_words[] = {
    {"crouch", [](qv_film::HeldKeys& hold) { hold.crouch = true; }},
    {"run", [](qv_film::HeldKeys& hold) { hold.pace = qv_film::Pace::run; }, true},
    {"walk", [](qv_film::HeldKeys& hold) { hold.pace = qv_film::Pace::walk; }, true},
    {"stand", [](qv_film::HeldKeys& hold) { hold.pace = qv_film::Pace::stand; }, true},
    {"fire", [](qv_film::HeldKeys& hold) { hold.fire = true; }},
    {"jump", [](qv_film::HeldKeys& hold) { hold.jump = true; }},
    {"scope", [](qv_film::HeldKeys& hold) { hold.scope = true; }},
    {"ability", [](qv_film::HeldKeys& hold) { hold.use_ability = true; }},
    {"ult", [](qv_film::HeldKeys& hold) { hold.ultimate = true; }},
    {"strike", [](qv_film::HeldKeys& hold) { hold.strike = true; }},
    {"grenade", [](qv_film::HeldKeys& hold) { hold.grenade = true; }},
};

std::string read_hold(Args& args, std::string_view typed) {
    qv_film::HeldKeys hold;
    while (true) {
        const std::string_view word = typed.substr(0, typed.find(','));
        const auto* found = std::ranges::find(hold_words, word, &HoldWord::word);
        if (found == std::end(hold_words))
            return fmt::format(
                "«{}» — не действие; есть такие: crouch, run, walk, stand, fire, jump, scope, ability, "
                "ult, strike, grenade",
                word);
        if (found->is_pace && hold.pace != qv_film::Pace::unchanged) return "из run, walk и stand — не больше одного";
        found->hold(hold);
        if (word.size() == typed.size()) break;
        typed.remove_prefix(word.size() + 1);
    }
    args.hold = hold;
    return {};
}

std::string read_chapter(Args& args, std::string_view typed) {
    args.chapters_done.emplace_back(typed);
    return {};
}

}  // namespace

std::vector<Option> match_options() {
    return {
        {.id = "pilots",
         .value_name = "PILOTS",
         .read = one_of(&Args::pilots, pilot_words),
         .help =
             "Сцена match: кто управляет остальными бойцами — манекены idle, wander, gunner или боты easy, normal, "
             "hard. Без ключа — normal. Боты становятся уровнем ботов стартового меню; манекенов в меню нет, с ними "
             "бой начинается сразу",
         .conflicts = {"replay"},
         .words = pilot_words,
         .fits = OptionScene::match},
        {.id = "mode",
         .value_name = "ТИП",
         .read = text(&Args::mode),
         .help = "Сцена match: тип игры по короткому имени из настроек (assets/config/modes.ron): br — королевская "
                 "битва, dm — Deathmatch (убитый возрождается, побеждает первый с 10 убийствами). Без ключа — первый "
                 "тип настроек, королевская битва. С меню — его начальное значение, с --no-menu и ключами прогонов без "
                 "человека — тип боя",
         .conflicts = {"replay"},
         .words = mode_words(),
         .fits = OptionScene::match},
        {.id = "cube",
         .value_name = "N",
         .read = whole(&Args::cube, std::uint8_t{2}, std::uint8_t{10}),
         .help =
             "Сцена match: размер Куба — ребро 2 (Куб 2×2×2, по умолчанию), 3 (Куб 3×3×3) или 4 (Куб 4×4×4), если "
             "эта сборка уже строит его карту; иначе запуск отказывается и называет причину. Размеры от 5 до 10 — "
             "только там, где их играет тип игры: сейчас это --mode single (одиночный бой без ботов на любом Кубе "
             "от 2×2×2 до 10×10×10, сразу, без меню); в меню таких размеров нет. С меню — его начальное значение, с "
             "--no-menu и ключами прогонов без человека — мир боя",
         .conflicts = {"replay"},
         .fits = OptionScene::match},
        {.id = "teams",
         .value_name = "N",
         .read = whole(&Args::teams, std::uint8_t{1}, std::uint8_t{2}),
         .help =
             "Сцена match: размер команды — 1 (соло, по умолчанию) или 2 (Duo: бойцы играют парами, "
             "упавшего поднимает напарник). Duo есть только в королевской битве; для типа игры, который его не "
             "играет, запуск отказывается и называет причину. С меню — его начальное значение (переключатель Solo / "
             "Duo), с --no-menu и ключами прогонов без человека — бой",
         .conflicts = {"replay"},
         .fits = OptionScene::match},
        {.id = "chapter",
         .value_name = "ГЛАВА",
         .read = text(&Args::chapter),
         .help =
             "Сцена match, только с --mode tutorial: глава обучения по её имени из assets/config/tutorial.ron (O1 — "
             "движение, O2 — укрытие). Без ключа — первая глава",
         .conflicts = {"replay"},
         .fits = OptionScene::match},
        {.id = "step",
         .value_name = "N",
         .read = whole(&Args::step, std::uint16_t{0}, std::numeric_limits<std::uint16_t>::max()),
         .help = "С --chapter: шаг главы, с которого начать, от 0. Без ключа — 0",
         .needs = {"chapter"},
         .fits = OptionScene::match},
        {.id = "chapters_done",
         .value_name = "ГЛАВЫ",
         .read = read_chapter,
         .help = "Сцена match, с --menu: главы обучения, пройденные до конца, по именам через запятую (O1,O2) — вместо "
                 "записанных в настройках; для съёмки экрана Tutorial с --shot",
         .needs = {"menu"},
         .list = true,
         .fits = OptionScene::match},
        {.id = "arena",
         .value_name = "N",
         .read = whole(&Args::arena, std::uint8_t{2}, std::uint8_t{4}),
         .help =
             "Сцена match, для разработчика: бой на Кубе с ребром N сразу, без меню. Все три размера, 2, 3 и 4, "
             "играются, поэтому это то же, что --cube N --no-menu; на размере, на котором эта сборка ещё не играет "
             "матч, ключ открыл бы арену без ботов (бойцами, кроме своего, никто не управляет, расписание поворотов "
             "и затемнения идёт как в матче). С --shot, --at-tick, --camera и --stage — кадры арены",
         .conflicts = {"replay", "cube", "menu"},
         .fits = OptionScene::match,
         .skips_menu = true},
        {.id = "at_tick",
         .value_name = "N",
         .read = whole(&Args::at_tick, 0U, std::numeric_limits<std::uint32_t>::max()),
         .help = "Сцена match: перед снимком довести симуляцию без отрисовки до такта N. Без ключа — 0. С "
                 "--print-events — до какого такта печатать события, без ключа — до конца матча",
         .needs = {"shot", "print_events"},
         .fits = OptionScene::match,
         .skips_menu = true},
        {.id = "autopilot",
         .value_name = "AUTOPILOT",
         .read = one_of(&Args::autopilot, pilot_words),
         .help =
             "Сцена match: бойцом игрока управляет пилот (те же имена, что у --pilots), а не клавиатура. Для --shot "
             "и --print-events без ключа — wander",
         .conflicts = {"replay"},
         .words = pilot_words,
         .fits = OptionScene::match,
         .skips_menu = true},
        {.id = "follow",
         .value_name = "НОМЕР",
         .read = whole(&Args::follow, std::uint8_t{0}, std::uint8_t{255}),
         .help = "Сцена match: за каким бойцом следит камера, от 0. Без ключа — за бойцом игрока. Когда ведомый боец "
                 "погиб, камера через 1,5 с переходит к его убийце или к другому живому, как наблюдатель; в снимке так "
                 "можно навести камеру наблюдателя на нужного бойца",
         .fits = OptionScene::match,
         .skips_menu = true},
    };
}

std::vector<Option> player_options() {
    return {
        {.id = "hold",
         .value_name = "ДЕЙСТВИЯ",
         .read = read_hold,
         .help =
             "Сцена match, для --shot и --print-events: к команде бойца игрока под автопилотом добавить удерживаемые "
             "действия через запятую: crouch (присед), run (бег), walk (шаг), stand (стоять на месте), fire (огонь), "
             "jump (прыгать, едва коснувшись пола), scope (держать правую кнопку: прицел ×2 снайперской винтовки — "
             "только вид, без автопилота тоже, например со --stage aim-rifle), ability (один раз нажать E — умение: "
             "поднять щит, включить ауру или одно сканирование; какое — --ability, без него щит), ult (жать Q: ульта "
             "включается, едва шкала полна; заряд с начала матча — --ult-charge), strike (жать колёсико мыши: удар "
             "оружием в руках, едва прежний удар кончился; со --stage тоже), grenade (с гранатой нажать G — граната "
             "берётся в руку, оружие опускается, видна линия броска; затем нажать огонь — граната включается, идёт "
             "отсчёт, замах; огонь держится секунду прицеливания и отпускается — бросок, и так, пока гранаты есть). Из "
             "run, walk и stand — не больше одного; run и walk без движения у автопилота ведут бойца вперёд",
         .needs = {"shot", "print_events"},
         .conflicts = {"replay"},
         .fits = OptionScene::match,
         .skips_menu = true},
        {.id = "ability",
         .value_name = "УМЕНИЕ",
         .read = one_of(&Args::ability, ability_words),
         .help =
             "Сцена match, для --shot и --print-events: каким умением играет боец игрока под автопилотом или в "
             "сцене --stage (выбирает его первой командой) — shield (фотонный щит), heal (лечение-аура), scan "
             "(сканер комнат), ammo (магазин на E), ascetic (аскет: E ничего не делает), eraser (квантовый ластик) "
             "или world-twist (поворот слоя Куба, E открывает диалог). С --hold ability оно и включается: щит и аура "
             "— один раз, сканер — одно сканирование, патроны — один магазин, ластик — одно кольцо. Без ключа — "
             "щит, как у ботов",
         .needs = {"shot", "print_events"},
         .conflicts = {"replay"},
         .words = ability_words,
         .fits = OptionScene::match},
        {.id = "ult_charge",
         .value_name = "ПРОЦЕНТЫ",
         .read = whole(&Args::ult_charge, std::uint8_t{0}, std::uint8_t{100}),
         .help = "Сцена match, для --shot и --print-events: с каким зарядом шкалы ульты боец игрока начинает матч, "
                 "проценты от 0 до 100 (100 — шкала полна, на экране круглая клавиша Q). С --hold ult автопилот "
                 "включает ульту, едва шкала полна",
         .needs = {"shot", "print_events"},
         .conflicts = {"replay"},
         .fits = OptionScene::match},
        {.id = "show_crosshair",
         .read = flag(&Args::show_crosshair),
         .help = "Сцена match: показывать перекрестие и тогда, когда бойцом игрока управляет автопилот, — для снимков",
         .fits = OptionScene::match},
    };
}

std::vector<Option> replay_options() {
    return {
        {.id = "replay",
         .value_name = "ФАЙЛ",
         .read = text(&Args::replay),
         .help = "Сцена match: показать реплей — спецификацию матча и записанные команды. Реплей с другими настройками "
                 "не показывается",
         .conflicts = {"seed"},
         .fits = OptionScene::match,
         .skips_menu = true},
        {.id = "config",
         .value_name = "КАТАЛОГ",
         .read = text(&Args::config),
         .help = "Сцена match: взять настройки матча из файлов *.ron этого каталога и шаблоны комнат из его "
                 "подкаталога layouts/ вместо встроенных assets/config — для проверок",
         .conflicts = {"replay"},
         .fits = OptionScene::match},
        {.id = "plain",
         .read = flag(&Args::plain),
         .help = "Сцена match: испытательная арена — прежние комнаты-заглушки без зон, особенности биомов выключены "
                 "(layouts: Plain, biome_features: false); с --config — поверх его настроек",
         .conflicts = {"replay"},
         .fits = OptionScene::match},
    };
}

}  // namespace qv_game::cli
