#include "fmt/format.h"
#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

std::string read_volume(Args& args, std::string_view typed) {
    args.volume = decimal(typed);
    if (!args.volume) return fmt::format("«{}» — не число", typed);
    if (!(*args.volume >= 0 && *args.volume <= 1)) return fmt::format("{} — вне 0..1", typed);
    return {};
}

}  // namespace

std::vector<Option> sound_options() {
    return {
        {.id = "mute",
         .read = flag(&Args::mute),
         .help =
             "Без звука: звуковое устройство не открывается вовсе. Звуковая логика при этом работает, и --audio-log "
             "печатает её решения. В снимках, сценах кроме match, с --print-events и под --autopilot (если не задан "
             "--volume) звука нет и без этого ключа"},
        {.id = "census",
         .read = flag(&Args::census),
         .help = "Сцена match: перепись сущностей движка по видам и хозяевам — сколько живо, создано, убрано, сколько "
                 "у комнат вне нужных, сколько с начала; печатается в журнал, когда комнаты матча встали, когда встал "
                 "вид Куба целиком и снова у бойца, и в конце матча",
         .fits = OptionScene::match},
        {.id = "volume",
         .value_name = "0..1",
         .read = read_volume,
         .help = "Общая громкость звука, от 0 до 1; по умолчанию 0,6. Под --autopilot звук включается только с этим "
                 "ключом"},
        {.id = "audio_log",
         .read = flag(&Args::audio_log),
         .help =
             "Печатать в stdout каждое решение звуковой логики: такт, звук, вариант, громкость, место источника "
             "относительно слушателя, разовый или цикл, начало и конец цикла. Работает и с --mute; с --print-events "
             "печатает журнал звука матча без окна вместо событий"},
    };
}

}  // namespace qv_game::cli
