#include "qv_game/cli/parse.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/build.hpp"
#include "qv_game/cli/help.hpp"
#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

namespace {

constexpr const char* about =
    "Quarvel: клиент игры. Открывает окно со стартовым меню; --seed, --race, --pilots и --first-person становятся его "
    "начальными значениями. Бой сразу, без меню, — с --no-menu и с ключами прогонов без человека: --shot, --scene, "
    "--at-tick, --autopilot, --follow, --hold, --stage, --seat, --seed-entry, --replay, --print-timeline, "
    "--print-events, а также --pilots с манекенами.\n";

constexpr const char* examples =
    "Примеры:\n"
    "  quarvel --no-menu --mode dm --seed 7       сразу бой: Deathmatch с зерном 7\n"
    "  quarvel --stage duel                       посмотреть на одну сцену\n"
    "  quarvel --shot a.png --at-tick 900         кадр матча\n"
    "  quarvel --poster                           обложка игры\n"
    "  quarvel --film duel.json --film-events     что происходит в ролике\n"
    "  quarvel --net-join 192.168.0.7             к друзьям";

// The options of a table that stand together begin with these.
struct Section {
    std::string_view first, heading;
};
constexpr Section sections[] = {{"shot", "Окно, кадры и обложка"},
                                {"scene", "Что показать"},
                                {"dump_schedule", "Сверка двух сборок"},
                                {"race", "Матч"},
                                {"debug_bots", "Как рисуется матч"},
                                {"phone", "Телефон"},
                                {"show_fps", "Как рисуется матч"},
                                {"stage", "Матч"},
                                {"seed_entry", "Меню и экраны"},
                                {"print_timeline", "Ролики и печать"},
                                {"net", "Сеть"},
                                {"mute", "Звук и обновления"},
                                {"model", "Просмотр моделей и неба"}};

std::string long_name(std::string_view id) {
    std::string name = "--" + std::string(id);
    std::ranges::replace(name, '_', '-');
    return name;
}

std::string help_of(const Option& option) {
    std::string help(option.help);
    for (const Word& word : option.words) help += fmt::format("\n  {}: {}", word.word, word.help);
    return help;
}

// Reads every typed value; the first fault ends the parse.
void add(CLI::App& app, const Option& option, Args& args) {
    std::string name = long_name(option.id);
    if (option.value_name.empty()) {
        app.add_flag_callback(
            name, [&] { option.read(args, ""); }, help_of(option));
        return;
    }
    CLI::callback_t read = [&option, &args, name](const CLI::results_t& typed) {
        for (const std::string& value : typed) {
            const std::string_view meant = value.empty() && !option.alone.empty() ? option.alone : value;
            if (std::string fault = option.read(args, meant); !fault.empty()) throw CLI::ValidationError(name, fault);
        }
        return true;
    };
    CLI::Option* added = app.add_option(name, read, help_of(option));
    added->type_name(std::string(option.value_name));
    if (!option.otherwise.empty()) added->default_str(std::string(option.otherwise));
    if (option.list) added->delimiter(',')->expected(1, CLI::detail::expected_max_vector_size);
    if (!option.list)
        added->expected(option.alone.empty() ? 1 : 0, 1)->multi_option_policy(CLI::MultiOptionPolicy::TakeLast);
    if (option.hidden) added->group("");
}

std::string_view word_of(Scene scene) {
    constexpr std::string_view words[] = {"match", "cube", "model", "sky"};
    return words[static_cast<std::size_t>(scene)];
}

// What is of another picture than that of --poster.
bool has_own_scene(const Option& option) {
    constexpr std::string_view others[] = {"scene", "seed", "volume", "audio_log"};
    return option.fits != Runs::all || std::ranges::find(others, option.id) != std::end(others);
}

std::string fault_between(const CLI::App& app, const std::vector<Option>& options, Scene scene) {
    auto given = [&](std::string_view id) {
        const CLI::Option* found = app.get_option_no_throw(long_name(id));
        return found != nullptr && found->count() > 0;
    };
    for (const Option& option : options) {
        if (!given(option.id)) continue;
        if (given("poster") && has_own_scene(option))
            return fmt::format("--poster рисует свою сцену; {} с ним не сочетается", long_name(option.id));
        if (option.fits != Runs::all && static_cast<Scene>(option.fits) != scene)
            return fmt::format("{} действует только со --scene {}", long_name(option.id),
                               word_of(static_cast<Scene>(option.fits)));
        if (!option.needs.empty() && std::ranges::none_of(option.needs, given))
            return fmt::format("{} needs {}", long_name(option.id), long_name(option.needs.front()));
        for (std::string_view other : option.conflicts)
            if (given(other)) return fmt::format("{} does not go with {}", long_name(option.id), long_name(other));
    }
    return {};
}

Stop stop_of(const CLI::App& app, const CLI::ParseError& reason) {
    std::ostringstream out, err;
    bool asked_for = app.exit(reason, out, err) == 0;
    return {out.str() + err.str(), asked_for ? 0 : 2};
}

}  // namespace

Stop usage_error(std::string_view message) {
    return {fmt::format("{}\n\nUsage: quarvel [OPTIONS]\nRun with --help for more information.\n", message), 2};
}

std::expected<Args, Stop> parse(std::span<const char* const> arguments) {
    CLI::App app(about, "quarvel");
    app.formatter(help_format());
    app.set_help_flag("-h,--help", "Показать эту справку");
    app.set_version_flag("-V,--version", fmt::format("quarvel {}", qv_base::build::version), "Показать версию");
    const std::vector<Option> options = all_options();
    Args args;
    app.footer(examples);
    std::string heading;
    for (const Option& option : options) {
        if (!option.otherwise.empty()) option.read(args, option.otherwise);
        add(app, option, args);
        const auto* section = std::ranges::find(sections, option.id, &Section::first);
        if (section != std::end(sections)) heading = section->heading;
        if (!option.hidden) app.get_option(long_name(option.id))->group(heading);
    }
    // The parser takes them from the last to the first.
    std::vector<std::string> backwards(arguments.rbegin(), arguments.rend());
    try {
        app.parse(backwards);
    } catch (const CLI::ParseError& reason) {
        if (stop_of(app, reason).exit_code == 0) return std::unexpected(stop_of(app, reason));
        return std::unexpected(usage_error(reason.what()));
    }
    if (std::string fault = fault_between(app, options, args.scene); !fault.empty())
        return std::unexpected(usage_error(fault));
    args.scene_given = app.count("--scene") > 0;
    args.size_given = app.count("--size") > 0;
    args.begins = std::ranges::any_of(
        options, [&](const Option& option) { return option.begins && app.count(long_name(option.id)) > 0; });
    return args;
}

}  // namespace qv_game::cli
