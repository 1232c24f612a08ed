#include <fmt/format.h>

#include "qv_base/build.hpp"
#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

constexpr std::uint16_t default_port = 46224;

constexpr Word place_words[] = {{"internet", "интернет-игра"}, {"own", "своя сеть"}};
constexpr Word shot_words[] = {{"rejoining", "The link lost, the seat being taken back"},
                               {"back", "Caught up: the notice of how long a bot played"},
                               {"seat-news", "A line of the news of another seat"},
                               {"missed", "The room, with the line of a battle missed"},
                               {"refused", "The error of a seat refused"},
                               {"rejoin-failed", "The error of a way back that got no answer"}};

Read address(std::optional<qv_net::Address> Args::*field) {
    return [field](Args& args, std::string_view typed) -> std::string {
        const bool has_port = typed.find(':') != typed.npos;
        const auto read =
            qv_net::read_address(has_port ? std::string(typed) : fmt::format("{}:{}", typed, default_port));
        if (!read || read->v6)
            return fmt::format("ожидался адрес IPv4, например 192.168.1.20 или 192.168.1.20:{}", default_port);
        args.*field = *read;
        return {};
    };
}

std::string read_code(Args& args, std::string_view typed) {
    if (!whole(&Args::net_code, 100'000u, 999'999u)(args, typed).empty())
        return "код комнаты — шесть цифр, от 100000 до 999999";
    return {};
}

std::string read_cut(Args& args, std::string_view typed) {
    constexpr float shortest = 0.1f, longest = 600;
    const auto colon = typed.find(':');
    Args tick;
    const auto seconds = colon == typed.npos ? std::nullopt : decimal(typed.substr(colon + 1));
    if (!seconds || !whole(&Args::net_freeze, 0u, UINT32_MAX)(tick, typed.substr(0, colon)).empty())
        return "ожидалось ТАКТ:СЕКУНДЫ, например 900:8 или 900:3.5";
    if (!(*seconds >= shortest && *seconds <= longest)) return "обрыв — от 0,1 до 600 секунд";
    args.net_cut = {*tick.net_freeze, static_cast<std::uint64_t>(static_cast<double>(*seconds) * 1e6)};
    return {};
}

const std::string& place_help() {
    const std::string_view host = qv_base::build::online_host;
    static const std::string help = fmt::format(
        "С --net: переключатель лобби на этот запуск, не сохраняется: internet — интернет-игра{}, own — своя сеть "
        "(адрес, создать игру, найденные игры). Без ключа — как в settings.ron, впервые — internet",
        host.empty() ? "" : fmt::format(" на {}", host));
    return help;
}

}  // namespace

std::vector<Option> net_options() {
    const std::vector<std::string_view> owner = {"net_host", "net_create"};
    std::vector<Option> options{
        {.id = "net",
         .read = flag(&Args::net),
         .help = "Открыть экран сетевой игры поверх стартового меню (поиск игр в локальной сети идёт сам)"},
        {.id = "net_place",
         .value_name = "ГДЕ",
         .read = one_of(&Args::net_place, place_words),
         .help = place_help(),
         .needs = {"net"},
         .words = place_words},
        {.id = "net_host",
         .value_name = "ПОРТ",
         .read = whole<std::optional<std::uint16_t>, std::uint16_t>(&Args::net_host, 0, UINT16_MAX),
         .help = "Сетевая игра: создать игру (сервер внутри приложения) на этом UDP-порту, по умолчанию 46224; занят — "
                 "следующий",
         .conflicts = {"net_join", "net_create"},
         .implicit_value = "46224"},
        {.id = "net_room_size",
         .value_name = "1..24",
         .read = whole<std::optional<std::uint8_t>, std::uint8_t>(&Args::net_room_size, 1, 24),
         .help =
             "С --net-host или --net-create: сколько живых игроков вмещает комната (по умолчанию 8; сервер с меньшим "
             "пределом — вдвое меньше, пока не согласится)",
         .needs = owner},
        {.id = "net_join",
         .value_name = "АДРЕС[:ПОРТ]",
         .read = address(&Args::net_join),
         .help = "Сетевая игра: подключиться к игре по адресу IPv4 (порт по умолчанию 46224)"},
        {.id = "net_code",
         .value_name = "КОД",
         .read = read_code,
         .help = "С --net-join: войти в комнату с этим шестизначным кодом. Без него поле кода ждёт ввода",
         .needs = {"net_join"}},
        {.id = "net_create",
         .value_name = "АДРЕС[:ПОРТ]",
         .read = address(&Args::net_create),
         .help =
             "Сетевая игра: создать свою комнату на сервере по адресу IPv4 (порт по умолчанию 46224) — например, на "
             "консольном quarvel-server; эта игра — хозяин комнаты",
         .conflicts = {"net_join"}},
        {.id = "net_rooms",
         .value_name = "АДРЕС[:ПОРТ]",
         .read = address(&Args::net_rooms),
         .help = "Сетевая игра: показать комнаты сервера по адресу IPv4 (порт по умолчанию 46224), ждущие игроков; с "
                 "--net-wait N снимок ждёт N комнат",
         .conflicts = {"net_join", "net_create", "net_host"}},
        {.id = "net_pick_room",
         .read = flag(&Args::net_pick_room),
         .help =
             "С --net-rooms: войти в первую комнату списка, как только она в нём появится (щелчок по ней, без кода)",
         .needs = {"net_rooms"}},
        {.id = "net_name",
         .value_name = "ИМЯ",
         .read = text(&Args::net_name),
         .help =
             "Имя игрока на этот запуск вместо сохранённого в настройках (не сохраняется): в поле имени главного меню "
             "и сетевых экранов, у своего бойца в бою с ботами; латинские буквы, цифры, _ - . и пробел, до 16 знаков"},
        {.id = "net_private",
         .read = flag(&Args::net_private),
         .help =
             "С --net-host или --net-create: закрытая комната — её нет в списке комнат сервера, вход только по коду",
         .needs = owner},
        {.id = "net_race",
         .value_name = "РАСА",
         .read = one_of(&Args::net_race, race_choices()),
         .help = "Сетевая игра: выбрать в комнате эту расу",
         .words = race_choices()},
        {.id = "net_start_at",
         .value_name = "N",
         .read = whole<std::optional<std::uint8_t>, std::uint8_t>(&Args::net_start_at, 1, 24),
         .help = "С --net-host или --net-create: начать бой, как только в комнате наберётся N игроков",
         .needs = owner},
        {.id = "net_wait",
         .value_name = "N",
         .read = whole<std::optional<std::uint8_t>, std::uint8_t>(&Args::net_wait, 0, 24),
         .help =
             "Для снимка: ждать, пока в комнате не будет N игроков; 0 — снять экран подключения, не дожидаясь ответа"},
        {.id = "net_build",
         .value_name = "N",
         .read = whole<std::optional<std::uint64_t>, std::uint64_t>(&Args::net_build, 0, UINT64_MAX),
         .help = "Для проверки экранов ошибок: назваться другой сборкой (число), чтобы сервер отказал по версии"},
        {.id = "short_match",
         .read = flag(&Args::short_match),
         .help =
             "Сетевая игра: короткие бои проверок (у сервера и проверочного клиента — тот же ключ, иначе отпечатки не "
             "совпадут)"},
        {.id = "net_freeze",
         .value_name = "ТАКТ",
         .read = whole<std::optional<std::uint32_t>, std::uint32_t>(&Args::net_freeze, 0, UINT32_MAX),
         .help = "Для снимка боя по сети: остановить бой на этом такте (кадр двух экземпляров на одном такте)"},
        {.id = "net_shot_waiting",
         .read = flag(&Args::net_shot_waiting),
         .help = "Для снимка боя по сети: ждать значка «ждём сервер» (такты не приходят дольше полсекунды)"},
        {.id = "net_shot_results",
         .read = flag(&Args::net_shot_results),
         .help = "Для снимка боя по сети: ждать экрана итогов"},
        {.id = "net_shot_host",
         .read = flag(&Args::net_shot_host),
         .help =
             "Для снимка комнаты: ждать, пока хозяин не уйдёт и комната не перейдёт к этой игре (и бой, если идёт, не "
             "кончится)"},
        {.id = "net_rejoin",
         .read = flag(&Args::net_rejoin),
         .help =
             "Сетевая игра: сразу вернуться в бой по сохранённому билету (игра была закрыта посреди боя); без билета "
             "остаётся экран сетевой игры",
         .conflicts = {"net_host", "net_join", "net_create", "net_rooms"}},
        {.id = "net_ticket",
         .value_name = "ФАЙЛ",
         .read = text(&Args::net_ticket),
         .help =
             "Где хранить билет возврата в бой вместо каталога настроек quarvel (две игры на одной машине, проверки)"},
        {.id = "net_cut",
         .value_name = "ТАКТ:СЕКУНДЫ",
         .read = read_cut,
         .help = "Для проверки возврата: на этом такте боя оборвать связь на столько секунд (все пакеты в обе стороны "
                 "теряются), например 900:8"},
        {.id = "net_quit_at",
         .value_name = "ТАКТ",
         .read = whole<std::optional<std::uint32_t>, std::uint32_t>(&Args::net_quit_at, 0, UINT32_MAX),
         .help =
             "Для проверки возврата после перезапуска: на этом такте боя закрыть игру сразу, не прощаясь с сервером "
             "(как при сбое); билет остаётся"},
        {.id = "net_rejoin_timeout",
         .value_name = "СЕКУНДЫ",
         .read = whole<std::optional<std::uint32_t>, std::uint32_t>(&Args::net_rejoin_timeout, 1, 3600),
         .help = "Для проверки: сколько секунд пробовать вернуться в бой (по умолчанию 120)"},
        {.id = "net_shot_state",
         .value_name = "СОСТОЯНИЕ",
         .read = one_of(&Args::net_shot_state, shot_words),
         .help = "Для снимка возврата в бой: ждать этого состояния",
         .words = shot_words},
    };
    for (Option& option : options) option.fits = OptionScene::match;
    return options;
}

}  // namespace qv_game::cli
