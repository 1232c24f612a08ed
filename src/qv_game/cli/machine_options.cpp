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
    {"bloom=off", [](qv_show::Quality& quality) { quality.bloom = false; }},
    {"hdr=off", [](qv_show::Quality& quality) { quality.hdr = quality.bloom = false; }},
    {"prepass", [](qv_show::Quality& quality) { quality.lit_once = true; }},
    {"order=off", [](qv_show::Quality& quality) { quality.lit_once = false; }},
    {"unlit", [](qv_show::Quality& quality) { quality.lit_structure = quality.baked_light = false; }},
    {"nosky", [](qv_show::Quality& quality) { quality.sky = false; }},
    {"sight=off", [](qv_show::Quality& quality) { quality.hides = false; }},
    {"cpuclusters", [](qv_show::Quality&) {}},  // so it always is
    {"foliage=two", [](qv_show::Quality&) {}},  // and so are leaves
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
                 "у комнат вне нужных, сколько с начала; печатается в журнал, когда комнаты матча встали, когда встал "
                 "вид Куба целиком и снова у бойца, и в конце матча",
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
        {.id = "no_update_check",
         .read = flag(&Args::no_update_check),
         .help = "Не проверять обновления игры. Проверка и так идёт только в копии, поставленной пакетом, и только "
                 "когда человек открыл стартовое меню; прогоны без человека в сеть не ходят"},
    };
}

}  // namespace qv_game::cli
