#include <algorithm>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <regex>

#include "qv_game/cli/launch.hpp"
#include "qv_game/cli/options.hpp"
#include "qv_game/cli/parse.hpp"

namespace qv_game::cli {
namespace {

std::expected<Args, Stop> typed(std::vector<const char*> arguments) { return parse(arguments); }

std::string refusal(std::vector<const char*> arguments) {
    auto args = typed(std::move(arguments));
    if (!args) return args.error().text;
    auto launch = check_launch(*args);
    return launch ? "" : launch.error().text;
}

TEST(CommandLine, AbsentOptionsHaveTheirValues) {
    Args args = typed({"--shot", "a.png"}).value();
    EXPECT_EQ(args.frames, 30U);
    EXPECT_EQ(args.timeout, 300U);
    EXPECT_EQ(args.size, (Size{1280, 720}));
    EXPECT_EQ(args.scene, Scene::match);
    EXPECT_FALSE(args.size_given);
    EXPECT_TRUE(typed({"--size=1280x720"})->size_given);
    for (const char* size : {"--size=+640 X 480", "--size=640×480", "--size=640х480"})
        EXPECT_EQ(typed({size})->size, (Size{640, 480})) << size;
    EXPECT_EQ(typed({"--poster", "--slogan=", "--size", "640x360"})->slogan, "");
    EXPECT_EQ(typed({"--volume", "0,5"})->volume, 0.5f);
    EXPECT_EQ(typed({"--benchmark", "--probe", "hdr=off,scale=50,threads=2"})->scale, 50U);
    EXPECT_EQ(typed({"--fx", "bloom,ssao", "--fx", "fog"})->fx, (std::vector<std::string>{"bloom", "ssao", "fog"}));
}

TEST(CommandLine, SaysWhatIsWrong) {
    struct Case {
        std::vector<const char*> typed;
        const char* refusal;
    };
    for (const Case& c : {
             Case{{"--frames", "3"}, "--frames действует только с --shot"},
             Case{{"--shot", "a.png", "--frames", "100001"}, "не целое число от 0 до 100000"},
             Case{{"--shot", "a.png", "--timeout", "0"}, "не целое число"},
             Case{{"--card", "3"}, "--card действует только с --poster"},
             Case{{"--poster", "--card", "5"}, "не целое число от 2 до 4"},
             Case{{"--poster", "--card", "3", "--seat", "2"}, "--seat с ним не сочетается"},
             Case{{"--poster", "--seed", "7", "--net", "--scene", "cube", "--look", "pz"},
                  "--scene с ним не сочетается"},
             Case{{"--poster", "--seed", "7", "--short-match"}, "--net с ним не сочетается"},
             Case{{"--poster", "a.jpg", "--card", "3"}, "только в PNG"},
             Case{{"--poster", "dir/.png"}, "только в PNG"},
             Case{{"--poster", "--slogan", "a\nb"}, "слоган — одна строка без управляющих символов"},
             Case{{"--poster", "--hero", "humans", "--no-text"}, "--hero с --no-text не сочетается"},
             Case{{"--poster", "--facing", "left"}, "--facing действует только с --hero"},
             Case{{"--shot", "a.png", "--window", "--dump-schedule", "x"}, "--dump-schedule с --window не сочетается"},
             Case{{"--size", "1280x"}, "размер «1280x» не разобран"},
             Case{{"--size", "8x8"}, "каждая сторона от 16 до 8192 пикселей"},
             Case{{"--scene", "moon"}, "есть: match, cube, model, sky"},
             Case{{"--no-menu=3"}, "--no-menu: ключ без значения"},
             Case{{"--shot"}, "--shot: нужно значение"},
             Case{{"--probe"}, "--probe: нужно значение"},
             Case{{"--benchmark", "--probe", "scale=20"}, "«20» — не целое число от 25 до 100"},
             Case{{"--benchmark", "--probe", "nosky,scale=50,nosky"}, "проба nosky названа дважды"},
             Case{{"--benchmark", "--probe", "serial=off"}, "«serial=off»: у этого рендера такой пробы нет"},
             Case{{"--poster", "--slogan=\xff"}, "слоган — не текст в UTF-8"},
             Case{{"nonsense"}, "нет такого ключа: nonsense\n"},
             Case{{"--sot=a.png"}, "нет такого ключа: --sot=a.png; похожие: --shot, "},
             Case{{"--shot", "a.jpg"}, "имя файла «a.jpg» не оканчивается на .png"},
             Case{{"--adapter", ""}, "--adapter: пустое имя видеокарты"},
             Case{{"--backend", "dx12"}, "--backend dx12: DirectX 12 есть только под Windows"},
             Case{{"--fx", "bloom"}, "--fx: список эффектов — только для сцены cube"},
             Case{{"--fx", "low,high"}, "--fx: назван больше чем один уровень"},
             Case{{"--fx", "low", "--scene", "cube"}, "сцене cube нужен список эффектов"},
             Case{{"--fx", "glitter", "--scene", "cube"}, "неизвестный эффект «glitter»; уровни: off"},
             Case{{"--fx", "all,msaa", "--scene", "cube"}, "эффекты msaa и taa вместе не работают"},
             Case{{"--fx", "msaa,ssr", "--scene", "cube"}, "эффекты msaa и deferred вместе"},
             Case{{"--clip", "run"}, "--clip действует только со --scene model"},
             Case{{"--weapon", "pistol"}, "--weapon действует только со --scene model"},
             Case{{"--scene", "model", "--clip", "idle", "--upper", "idle"}, "--upper idle совпадает с --clip"},
             Case{{"--scene", "model", "--clip", "run-fire", "--upper", "idle"}, "уже складывает два клипа"},
             Case{{"--scene", "model", "--clip", "run", "--blend", "idle,run,1"}, "--clip с --blend не сочетается"},
             Case{{"--scene", "model", "--blend", "idle,idle,0.5"}, "клип idle смешивается сам с собой"},
             Case{{"--scene", "model", "--blend", "idle,run"}, "нужен вид КЛИП,КЛИП,ВЕС"},
             Case{{"--scene", "model", "--blend", "idle,run,1.5"}, "вес «1.5» должен быть числом от 0 до 1"},
             Case{{"--scene", "model", "--anim-time", "3601"}, "вне допустимого: от 0 до 3600 с"},
             Case{{"--scene", "cube", "--race", "humans"}, "--race действует только со --scene match"},
             Case{{"--at-tick", "5"}, "--at-tick действует только с --shot или --print-events"},
             Case{{"--mode", "chess"}, "--mode chess: нет такого типа игры; в настройках есть: br, dm"},
             Case{{"--mode", "training", "--cube", "3"}, "играется только на Кубе 2×2×2"},
             Case{{"--mode", "tutorial", "--arena", "3"}, "--arena 3: тип игры Tutorial играется только на Кубе 2×2×2"},
             Case{{"--mode", "dm", "--stage", "duo-crawl"},
                  "--stage duo-crawl: тип игры Deathmatch играется командами"},
             Case{{"--cube", "7"},
                  "--mode br --cube 7: тип игры Battle Royale играется только на Кубе 2×2×2 или 3×3×3"},
             Case{{"--mode", "dm", "--teams", "2"}, "тип игры Deathmatch играется командами только по 1 (Duo"},
             Case{{"--mode", "tutorial", "--chapter", "O9"}, "--chapter O9 --step 0: нет главы O9; есть: "},
             Case{{"--chapter", "O1"}, "--chapter O1: только с --mode tutorial"},
             Case{{"--shot", "a.png", "--hold", "run,walk"}, "не больше одного"},
             Case{{"--shot", "a.png", "--hold", "dance"}, "«dance» — не действие"},
             Case{{"--follow", "24"}, "--follow 24: в матче 24 бойцов, номера от 0 до 23"},
             Case{{"--film", "/nowhere"}, "--film: the film /nowhere: "},
             Case{{"--film", "a.json", "--seed", "7"}, "--film с --seed не сочетается"},
             Case{{"--replay", "/nowhere"}, "--replay: не прочитать /nowhere"},
             Case{{"--config", "/nowhere"}, "--config /nowhere: match.ron"},
             Case{{"--look", "hole"}, "--look действует только со --scene sky"},
             Case{{"--scene", "cube", "--sky-fov", "90"}, "--sky-fov действует только со --scene sky"},
             Case{{"--scene", "sky", "--look", "up"}, "«up» — не направление; есть px"},
             Case{{"--scene", "sky", "--look", "0,0,0"}, "«0,0,0» — не направление"},
             Case{{"--scene", "sky", "--look", "1,2,3,4"}, "«1,2,3,4» — не направление"},
             Case{{"--scene", "sky", "--sky-fov", "4"}, "поле зрения 4 вне допустимого: от 5 до 150 градусов"},
             Case{{"--scene", "sky", "--sky-fov", "wide"}, "«wide» — не число градусов"},
         })
        EXPECT_NE(refusal(c.typed).find(c.refusal), std::string::npos) << refusal(c.typed);
}

TEST(CommandLine, BeginsAMatchOrTheMenu) {
    const auto play = [](std::vector<const char*> arguments) {
        return *check_launch(typed(std::move(arguments)).value()).value().play();
    };
    EXPECT_TRUE(play({"--seed", "7", "--pilots", "hard"}).menu);
    for (const char* beginning :
         {"--no-menu", "--mode=single", "--scene=match", "--pilots=gunner", "--follow=3", "--autopilot=easy"})
        EXPECT_FALSE(play({beginning}).menu) << beginning;

    const Play shot = play({"--shot", "a.png", "--at-tick", "9", "--hold", "run,fire", "--race", "random"});
    EXPECT_TRUE(shot.unattended);
    EXPECT_EQ(shot.scenario.seed, 1u);
    EXPECT_EQ(shot.scenario.play_to, 9u);
    EXPECT_EQ(shot.scenario.autopilot, Pilot::Wander);
    EXPECT_TRUE(shot.scenario.hold.fire);
    EXPECT_FALSE(shot.scenario.race);
    EXPECT_EQ(play({"--shot", "a.png"}).scenario.race, qv_sim::config::Race::Humans);
    EXPECT_EQ(play({"--no-menu", "--race", "plants"}).scenario.race, qv_sim::config::Race::Plants);
}

// The message about any other number names the least and the most.
TEST(CommandLine, TakesNumbersWithinTheirLimits) {
    const std::regex range("от (\\d+) до (\\d{1,10})$");
    int ranges = 0;
    for (const Option& option : all_options()) {
        const auto told = [&](auto typed) {
            Args args;
            return option.read(args, fmt::format("{}", typed));
        };
        std::smatch limits;
        const std::string refusal = told("x");
        if (!std::regex_search(refusal, limits, range)) continue;
        ++ranges;
        const std::int64_t least = std::stoll(limits[1]), most = std::stoll(limits[2]);
        EXPECT_EQ(told(least) + told(most), "") << option.id;
        EXPECT_NE(told(least - 1), "") << option.id;
        EXPECT_NE(told(most + 1), "") << option.id;
    }
    EXPECT_GT(ranges, 20);
}

// A value that the option accepts, found by trying.
std::string sample(const Option& option) {
    if (option.value_name.empty()) return "";
    if (!option.words.empty()) return std::string(option.words.front().word);
    for (const char* value : {"1", "2", "0.5", "a.png", "left:10", "crouch", "idle", "idle,run,0.5", "64x64", "aa=off",
                              "10.0.0.1", "123456", "900:8"}) {
        Args args;
        if (option.read(args, value).empty()) return value;
    }
    ADD_FAILURE() << "no value for --" << option.id;
    return "";
}

TEST(CommandLine, KeepsEveryNeedAndEveryConflictOfItsTable) {
    const std::vector<Option> options = all_options();
    const auto find = [&](std::string_view id) {
        const auto found = std::ranges::find(options, id, &Option::id);
        return found != options.end() ? &*found : nullptr;
    };
    std::vector<std::string> line;
    const auto type = [&](const Option& option) {
        std::string name = "--" + std::string(option.id);
        std::ranges::replace(name, '_', '-');
        const std::string value = sample(option);
        line.push_back(value.empty() ? name : name + "=" + value);
    };
    const auto refused = [&] {
        std::vector<const char*> raw;
        for (const std::string& word : line) raw.push_back(word.c_str());
        auto args = parse(raw);
        return args ? std::string() : args.error().text;
    };
    for (const Option& option : options) {
        if (option.fits != OptionScene::all && option.fits != OptionScene::match) continue;
        line.clear();
        type(option);
        if (!option.needs.empty()) {
            EXPECT_NE(refused().find(" действует только с "), std::string::npos) << option.id;
            for (const Option* need = find(option.needs.front()); need != nullptr;
                 need = need->needs.empty() ? nullptr : find(need->needs.front()))
                type(*need);
        }
        EXPECT_EQ(refused(), "") << option.id;
        const std::vector<std::string> alone = line;
        for (std::string_view other : option.conflicts) {
            if (find(other) == nullptr) continue;  // not built yet
            line = alone;
            type(*find(other));
            EXPECT_NE(refused(), "") << option.id << " and " << other;
            std::ranges::reverse(line);
            EXPECT_NE(refused(), "") << other << " and " << option.id;
        }
    }
}

TEST(CommandLine, LooksAtThingsAndAlongVectors) {
    const auto look = [](const char* text) { return typed({"--scene", "sky", "--look", text})->look; };
    EXPECT_EQ(std::get<SkyObject>(*look("galaxy2")), SkyObject::galaxy2);
    EXPECT_EQ(std::get<qv_base::Vec3>(*look("ny")), (qv_base::Vec3{0, -1, 0}));
    EXPECT_EQ(std::get<qv_base::Vec3>(*look("-1,0.5,2e1")), (qv_base::Vec3{-1, 0.5f, 20}));
}

TEST(CommandLine, HelpAndVersionAreNotErrors) {
    Stop help = typed({"--help"}).error();
    EXPECT_EQ(help.exit_code, 0);
    EXPECT_NE(help.text.find("\n  --size ШxВ=1280x720\n      Размер кадра и окна в пикселях\n"), std::string::npos);
    EXPECT_LT(help.text.find("\nИгроку:\n"), help.text.find("  --shot ФАЙЛ.png\n"));
    EXPECT_EQ(typed({"--version"}).error().text, "quarvel 0.8.43\n");
    EXPECT_EQ(typed({"--frames", "x"}).error().exit_code, 2);
}

TEST(Effects, BringWhatTheyNeed) {
    auto text = [](std::vector<std::string> words) { return text_of(read_effects(words).value()); };
    EXPECT_EQ(text({"bloom"}), "hdr,bloom");
    EXPECT_EQ(text({"fog", "ssr"}), "shadows,fog,deferred,ssr");
    EXPECT_EQ(text({"none"}), "none");
}

}  // namespace
}  // namespace qv_game::cli
