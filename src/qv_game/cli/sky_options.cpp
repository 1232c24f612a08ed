#include <array>
#include <fmt/format.h>

#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

using Look = std::variant<qv_base::Vec3, SkyObject>;

struct LookWord {
    std::string_view word;
    Look look;
};
constexpr LookWord look_words[] = {
    {"px", qv_base::Vec3{1, 0, 0}},  {"nx", qv_base::Vec3{-1, 0, 0}}, {"py", qv_base::Vec3{0, 1, 0}},
    {"ny", qv_base::Vec3{0, -1, 0}}, {"pz", qv_base::Vec3{0, 0, 1}},  {"nz", qv_base::Vec3{0, 0, -1}},
    {"hole", SkyObject::hole},       {"galaxy1", SkyObject::galaxy1}, {"galaxy2", SkyObject::galaxy2},
    {"galaxy3", SkyObject::galaxy3}, {"jet", SkyObject::jet},         {"comet", SkyObject::comet},
};

std::optional<qv_base::Vec3> read_vector(std::string_view typed) {
    qv_base::Vec3 out;
    for (std::size_t axis = 0; axis < 3; ++axis) {
        const std::size_t comma = typed.find(',');
        if ((comma == typed.npos) != (axis == 2)) return {};
        const auto number = decimal(typed.substr(0, comma));
        if (!number) return {};
        out[axis] = *number;
        if (axis < 2) typed.remove_prefix(comma + 1);
    }
    const float magnitude = length(out);
    if (!(magnitude > 0 && std::isfinite(magnitude))) return {};
    return out;
}

std::string read_look(Args& args, std::string_view typed) {
    for (const LookWord& one : look_words)
        if (one.word == typed) {
            args.look = one.look;
            return {};
        }
    if (const auto vector = read_vector(typed)) {
        args.look = *vector;
        return {};
    }
    return fmt::format(
        "«{}» — не направление; есть px, nx, py, ny, pz, nz, hole, galaxy1, galaxy2, galaxy3, jet, comet или вектор "
        "X,Y,Z не нулевой длины",
        typed);
}

std::string read_angle(Args& args, std::string_view typed) {
    constexpr float smallest = 5, largest = 150;
    args.sky_fov = decimal(typed);
    if (!args.sky_fov) return fmt::format("«{}» — не число градусов", typed);
    if (!(*args.sky_fov >= smallest && *args.sky_fov <= largest))
        return fmt::format("поле зрения {} вне допустимого: от {} до {} градусов", typed, smallest, largest);
    return {};
}

}  // namespace

std::vector<Option> sky_options() {
    std::vector<Option> options{
        {"look", "КУДА", read_look,
         "Сцена sky: куда смотрит камера из центра Куба: px, nx, py, ny, pz, nz — вдоль осей мира (py — вверх; px, pz, "
         "nx, nz — четыре стороны горизонта), hole — на чёрную дыру, galaxy1..galaxy3 — на галактику (первая — самая "
         "большая), jet — на галактику с джетом, comet — на комету, или вектор X,Y,Z. Без ключа — pz"},
        {"sky_fov", "ГРАДУСЫ", read_angle,
         "Сцена sky: поле зрения камеры по вертикали, от 5 до 150 градусов. Без ключа — 90 для направления вдоль оси "
         "или вектора, а для hole, galaxyN, jet, comet — столько, чтобы объект поместился целиком"},
    };
    for (Option& option : options) option.fits = OptionScene::sky;
    return options;
}

}  // namespace qv_game::cli
