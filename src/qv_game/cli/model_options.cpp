#include <algorithm>
#include <cstdlib>
#include <fmt/format.h>

#include "qv_base/table.hpp"
#include "qv_base/text.hpp"
#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

constexpr qv_base::Table<FighterModel, Word> model_words{{
    {"humans", "Человек: models/fighters/humans.glb, все 29 клипов, два уровня детализации"},
    {"reptilians", "Рептилоид: models/fighters/reptilians.glb"},
    {"robots", "Робот: models/fighters/robots.glb"},
    {"geodes", "Геод: models/fighters/geodes.glb"},
    {"mycelians", "Мицелианин: models/fighters/mycelians.glb"},
    {"selenites", "Селенит: models/fighters/selenites.glb"},
    {"spike", "проба конвейера M0: models/spike/testbot.glb, только idle, run, fire"},
}};

constexpr Word clip_words[] = {
    {"idle", "Idle: стойка"},
    {"walk", "Walk_F: шаг вперёд, 3 м/с"},
    {"run", "Run_F: бег вперёд, 6 м/с"},
    {"run-back", "Run_B: бег назад, 4,8 м/с"},
    {"strafe-left", "Strafe_L: бег влево"},
    {"strafe-right", "Strafe_R: бег вправо"},
    {"crouch", "Crouch_Idle: присед на месте"},
    {"crouch-walk", "Crouch_Walk: шаг в приседе, 3 м/с"},
    {"jump", "Jump: отталкивание"},
    {"fall", "Fall: в воздухе"},
    {"land", "Land: приземление"},
    {"pistol", "Fire_Pistol: выстрел из пистолета"},
    {"fire", "Fire_Rifle: выстрел из винтовки"},
    {"shotgun", "Fire_Shotgun: выстрел из дробовика"},
    {"reload", "Reload: перезарядка"},
    {"melee", "Melee: удар мечом"},
    {"hit", "Hit: попадание"},
    {"death", "Death: гибель"},
    {"walk-back", "Walk_B: шаг назад, 2,4 м/с"},
    {"crouch-strafe-left", "Crouch_Strafe_L: шаг влево в приседе, 3 м/с"},
    {"crouch-strafe-right", "Crouch_Strafe_R: шаг вправо в приседе, 3 м/с"},
    {"aim-pistol", "Aim_Pistol: пистолет в двух руках перед лицом, ствол по взгляду"},
    {"aim-rifle", "Aim_Rifle: винтовка или ружьё у плеча, обе руки на оружии"},
    {"hold-sword", "Hold_Sword: меч в правой руке остриём вперёд и вверх"},
    {"downed", "Downed: упавший в Duo на четвереньках, рука тянется за помощью"},
    {"downed-crawl", "Downed_Crawl: упавший в Duo ползёт на коленях и руках, 1,5 м/с"},
    {"strike-pistol", "Strike_Pistol: удар основанием рукояти пистолета, касание на 0,25 с"},
    {"strike-rifle", "Strike_Rifle: удар прикладом длинного оружия, касание на 0,45 с"},
    {"wave", "Wave: приветствие — левая рука машет над головой, 1,5 с"},
    {"run-fire", "бег ногами и выстрел корпусом и руками, то же, что --clip run --upper fire"},
};
// The last word is no clip of its own.
constexpr std::span<const Word> single_clips{clip_words, std::size(clip_words) - 1};

constexpr qv_base::Table<WeaponModel, Word> weapon_words{{
    {"sword", "меч: models/items/sword.glb"},
    {"pistol", "пистолет: models/items/pistol.glb"},
    {"rifle", "снайперская винтовка: models/items/rifle.glb"},
    {"shotgun", "ружьё: models/items/shotgun.glb"},
    {"assault", "штурмовая винтовка: models/items/assault_rifle.glb"},
}};

std::string trimmed_lower(std::string_view text) { return qv_base::lowered(qv_base::trimmed(text)); }

std::optional<Clip> single_clip(std::string_view typed) {
    auto found = std::ranges::find(single_clips, trimmed_lower(typed), &Word::word);
    if (found == single_clips.end()) return {};
    return static_cast<Clip>(found - single_clips.begin());
}

std::string unknown_clip(std::string_view typed) {
    std::vector<std::string_view> words;
    for (const Word& word : single_clips) words.push_back(word.word);
    return fmt::format("неизвестный клип «{}»; есть такие: {}", trimmed_lower(typed), fmt::join(words, ", "));
}

std::string read_upper(Args& args, std::string_view typed) {
    args.upper = single_clip(typed);
    return args.upper ? "" : unknown_clip(typed);
}

std::string read_blend(Args& args, std::string_view typed) {
    std::size_t first = typed.find(','), second = typed.find(',', first + 1);
    if (first == typed.npos || second == typed.npos || typed.find(',', second + 1) != typed.npos)
        return fmt::format("«{}» не разобрано: нужен вид КЛИП,КЛИП,ВЕС, например idle,run,0.5", typed);
    std::string_view a = typed.substr(0, first), b = typed.substr(first + 1, second - first - 1),
                     share = typed.substr(second + 1);
    for (std::string_view clip : {a, b})
        if (!single_clip(clip)) return unknown_clip(clip);
    if (single_clip(a) == single_clip(b)) return fmt::format("клип {} смешивается сам с собой", trimmed_lower(a));
    auto weight = decimal(trimmed_lower(share));
    if (!weight || !(*weight >= 0 && *weight <= 1)) return fmt::format("вес «{}» должен быть числом от 0 до 1", share);
    args.blend = ClipBlend{*single_clip(a), *single_clip(b), *weight};
    return {};
}

std::string read_time(Args& args, std::string_view typed) {
    constexpr float longest = 3600;
    args.anim_time = decimal(typed);
    if (!args.anim_time) return fmt::format("«{}» — не число секунд", typed);
    if (!(*args.anim_time >= 0 && *args.anim_time <= longest))
        return fmt::format("время {} вне допустимого: от 0 до {} с", typed, longest);
    return {};
}

}  // namespace

std::string clip_name(Clip clip) {
    std::string_view help = clip_words[static_cast<std::size_t>(clip)].help;
    return std::string(help.substr(0, help.find(':')));
}

std::string_view word_of(Clip clip) { return clip_words[static_cast<std::size_t>(clip)].word; }
std::string_view word_of(FighterModel model) { return model_words[model].word; }

std::string model_file(WeaponModel weapon) {
    const std::string_view help = weapon_words[weapon].help;
    return std::string(help.substr(help.find(": ") + 2));
}

std::optional<WeaponModel> weapon_for(Clip upper_body) {
    using enum WeaponModel;
    constexpr std::pair<std::string_view, WeaponModel> armed[] = {
        {"aim-pistol", pistol}, {"pistol", pistol},   {"reload", pistol},    {"aim-rifle", rifle},
        {"fire", rifle},        {"shotgun", shotgun}, {"hold-sword", sword}, {"melee", sword},
    };
    const auto found = std::ranges::find(armed, word_of(upper_body), &std::pair<std::string_view, WeaponModel>::first);
    return found == std::end(armed) ? std::nullopt : std::optional(found->second);
}

std::vector<Option> model_options() {
    std::vector<Option> options{
        {.id = "model",
         .value_name = "MODEL",
         .read = one_of(&Args::model, model_words),
         .help = "Сцена model: какая модель. Без ключа — humans",
         .words = model_words},
        {"lod", "0|1", whole(&Args::lod, std::uint8_t{0}, std::uint8_t{1}),
         "Сцена model: уровень детализации модели бойца: 0 — ближний, 1 — дальний. Без ключа — 0"},
        {.id = "clip",
         .value_name = "CLIP",
         .read = one_of(&Args::clip, clip_words),
         .help = "Сцена model: какой клип играть. Без ключа — бег",
         .conflicts = {"blend"},
         .words = clip_words},
        {"upper",
         "КЛИП",
         read_upper,
         "Сцена model: верхняя половина тела (поясница, грудь, голова, руки) — от этого клипа, ноги и таз — от --clip; "
         "например --clip walk --upper reload. Имена — как у --clip",
         "",
         {},
         {"blend"}},
        {"blend", "А,Б,ВЕС", read_blend,
         "Сцена model: смешать два клипа; ВЕС — доля второго от 0 до 1, например idle,run,0.5. Имена — как у --clip"},
        {"anim_time", "СЕК", read_time,
         "Сцена model: остановить анимацию на этом времени от начала клипов, в секундах. Для --shot без ключа — 0: "
         "поза не зависит от часов"},
        {.id = "weapon",
         .value_name = "WEAPON",
         .read = one_of(&Args::weapon, weapon_words),
         .help = "Сцена model: какое оружие в правой руке — модель из models/items. Без ключа — оружие клипа верхней "
                 "половины тела (пистолет у aim-pistol, pistol и reload, винтовка у aim-rifle и fire, ружьё у "
                 "shotgun, меч у hold-sword и melee), у других клипов — никакого",
         .words = weapon_words},
    };
    for (Option& option : options) option.fits = OptionScene::model;
    return options;
}

}  // namespace qv_game::cli
