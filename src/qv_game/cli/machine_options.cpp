#include <algorithm>
#include <fmt/format.h>
#include <limits>

#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

std::string read_volume(Args& args, std::string_view typed) {
    args.volume = decimal(typed);
    if (!args.volume) return fmt::format("«{}» — не число", typed);
    if (!(*args.volume >= 0 && *args.volume <= 1)) return fmt::format("{} — вне 0..1", typed);
    return {};
}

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
    {"bloom=off", [](qv_show::Quality& quality) { quality.post = qv_show::Quality::Post::off; }},
    {"unlit", [](qv_show::Quality& quality) { quality.lamps = false; }},
};

std::string read_probe(Args& args, std::string_view typed) {
    const std::string_view kind = typed.substr(0, typed.find('='));
    const auto* probe = std::ranges::find(probes, typed, &ProbeWord::word);
    if (probe == std::end(probes)) return fmt::format("«{}»: у этого рендера такой пробы нет", typed);
    for (const Probe& before : args.probes)
        if (before.kind == kind) return fmt::format("проба {} названа дважды", kind);
    args.probes.push_back({std::string(kind), probe->change});
    return {};
}

}  // namespace

std::vector<Option> machine_options() {
    return {
        {.id = "mute",
         .read = flag(&Args::mute),
         .help =
             "Без звука: звуковое устройство не открывается вовсе. Звуковая логика при этом работает, и --audio-log "
             "печатает её решения. В снимках, сценах кроме match, с --print-events и под --autopilot (если не задан "
             "--volume) звука нет и без этого ключа"},
        {.id = "volume",
         .value_name = "0..1",
         .read = read_volume,
         .help = "Общая громкость звука, от 0 до 1; по умолчанию 0,6. Под --autopilot звук включается только с этим "
                 "ключом"},
        {.id = "census",
         .read = flag(&Args::census),
         .help = "Сцена match: перепись сущностей движка по видам и хозяевам — сколько живо, создано, убрано, сколько "
                 "у комнат вне "
                 "нужных, сколько с начала; печатается в журнал, когда комнаты матча встали, когда встал вид Куба "
                 "целиком и снова у бойца, и в конце матча",
         .fits = Runs::match},
        {.id = "audio_log",
         .read = flag(&Args::audio_log),
         .help =
             "Печатать в stdout каждое решение звуковой логики: такт, звук, вариант, громкость, место источника "
             "относительно слушателя, разовый или цикл, начало и конец цикла. Работает и с --mute; с --print-events "
             "печатает журнал звука матча без окна вместо событий"},
        {.id = "benchmark",
         .value_name = "СЕКУНДЫ",
         .read = whole(&Args::benchmark, 1U, std::numeric_limits<std::uint32_t>::max()),
         .help = "Сцена match: замер кадра — бой сразу, без меню, бойцом игрока играет автопилот (normal, или "
                 "--autopilot), камера на нём; после 3 с разогрева столько секунд (без числа — 60), затем игра "
                 "закрывается и печатает таблицу частей кадра. Зерно — --seed (без ключа — 1)",
         .conflicts = {"shot", "replay", "menu", "print_timeline", "print_events", "at_tick", "stage"},
         .fits = Runs::match,
         .begins = true,
         .alone = "60",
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
         .help = "Только с --benchmark: пробы замера через запятую, каждая меняет одно — aa=off|fxaa|msaa2|msaa4, "
                 "shadows=0|1|2, bloom=off, unlit. Каждая проба — не больше раза",
         .needs = {"benchmark"},
         .list = true,
         .hidden = true},
        {.id = "no_update_check",
         .read = flag(&Args::no_update_check),
         .help = "Не проверять обновления игры. Проверка и так идёт только в копии, поставленной пакетом, и только "
                 "когда человек открыл стартовое меню; прогоны без человека в сеть не ходят"},
    };
}

}  // namespace qv_game::cli
