#include <algorithm>
#include <cmath>
#include <limits>

#include "fmt/format.h"
#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

constexpr Word scene_words[] = {
    {"match", "матч: игрок и 23 бота"},
    {"cube", "Куб-арена из космоса"},
    {"model", "модель бойца с анимацией, на полу: --model, --lod, --clip, --upper, --blend"},
    {"sky", "небо матча без боя, из центра Куба: --seed, --look, --sky-fov"},
};

constexpr Word race_words[] = {
    {"humans", "люди, Лес"},
    {"reptilians", "рептилоиды, Лагуна"},
    {"robots", "роботы, Горнило"},
    {"geodes", "геоды, Кристальный каньон"},
    {"mycelians", "мицелиане, Грибница"},
    {"selenites", "селениты, Реголит"},
    {"plants", "растения, Цветущий сад"},
    {"quantums", "квантовые, Квантовое поле"},
    {"cybers", "кибернетические, Серверная"},
    {"isotopes", "изотопы, Реактор"},
    {"cult", "отступники, Обитель"},
    {"minotaurs", "минотавры, Лабиринт"},
    {"random", "случайная от зерна матча"},
};

constexpr Word running_words[] = {
    {"tick", "такт на кадр"},
    {"half", "полтакта на кадр: через кадр — смесь двух тактов пополам"},
};

std::string read_creation(Args& args, std::string_view typed) {
    const auto share = decimal(typed);
    if (!share) return fmt::format("«{}» — не число", typed);
    if (!(*share >= 0 && *share <= 1)) return fmt::format("доля {} вне допустимого: от 0 до 1", typed);
    args.creation = share;
    return {};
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

}  // namespace

std::span<const Word> race_choices() { return race_words; }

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
        {.id = "race",
         .value_name = "RACE",
         .read = one_of(&Args::race, race_words),
         .help =
             "Сцена match: раса игрока. random — выбрать от зерна матча, так что то же --seed даёт ту же расу; раса, "
             "которую режим не играет, — тоже от зерна среди рас режима. Без ключа в обычной игре — random; с "
             "--shot, --replay, --print-events, --print-timeline, --stage и --at-tick — люди. Меню не пропускает: в "
             "нём на экране выбора героя уже выбрана эта раса",
         .words = race_words,
         .fits = OptionScene::match},
        {.id = "seat",
         .value_name = "1..4",
         .read = whole(&Args::seat, std::uint8_t{1}, std::uint8_t{4}),
         .help =
             "Сцена match: место игрока среди бойцов его расы, от 1. Без ключа в обычной игре — от зерна матча, как "
             "раса; с --shot, --replay, --print-events, --print-timeline, --stage и --at-tick — 1",
         .fits = OptionScene::match,
         .skips_menu = true},
        {.id = "seed_entry",
         .value_name = "ЦИФРЫ",
         .read = read_seed_entry,
         .help = "Сцена match, только для --shot: на экране итогов открыта строка ввода зерна с этими цифрами (до 10), "
                 "как после S и набора — для кадров",
         .needs = {"shot"},
         .fits = OptionScene::match,
         .skips_menu = true},
        {.id = "running",
         .value_name = "ШАГ",
         .read = one_of(&Args::running, running_words),
         .help =
             "Сцена match, только для --shot без окна: матч не стоит на --at-tick, а идёт от него по ручным часам — "
             "tick (по умолчанию): каждый кадр ровно один такт, half: полтакта на кадр (через кадр — смесь двух "
             "тактов пополам), как бы долго кадр ни рисовался; сглаживание включено, как в игре. Пока сцена "
             "грузится, часы и матч стоят; затем отсчитываются --frames кадров и сохраняются три кадра подряд: "
             "ФАЙЛ.png, ФАЙЛ+1.png, ФАЙЛ+2.png. Свои решения прогон пишет в журнал строками decision. Для сверки "
             "кадров двух сборок: кадр идущего матча ловит систему, сдвинутую на кадр",
         .needs = {"shot"},
         .conflicts = {"menu", "net", "net_host", "net_join", "net_create", "net_rooms", "net_rejoin", "window"},
         .words = running_words,
         .fits = OptionScene::match,
         .implicit_value = "tick"},
        {.id = "creation",
         .value_name = "ДОЛЯ",
         .read = read_creation,
         .help = "Сцена match, только для --shot: кадр создания мира перед перемешиванием в этот момент — доля его "
                 "длительности от 0 до 1 (0,5 — середина); матч стоит на такте 0. Без ключа в снимке создания нет",
         .needs = {"shot"},
         .conflicts = {"at_tick", "running", "stage", "replay", "menu"},
         .fits = OptionScene::match},
        {.id = "damage_flash",
         .value_name = "СТОРОНА:HP",
         .read = read_flash,
         .help =
             "Сцена match, только для --shot: в кадре во всю силу красный засвет урона бойца, за которым идёт "
             "камера, — урон HP со СТОРОНЫ экрана: left, right, front (верх), back (низ), угол в градусах по часовой "
             "от верха или round (круговой — урон без стороны), например left:10, back:60, round:10. Только вид: "
             "урона матчу нет",
         .needs = {"shot"},
         .conflicts = {"menu"},
         .fits = OptionScene::match},
    };
}

}  // namespace qv_game::cli
