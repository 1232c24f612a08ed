#include "qv_game/cli/parse.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <ranges>

#include "qv_base/build.hpp"
#include "qv_base/table.hpp"
#include "qv_film/things.hpp"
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

std::string long_name(std::string_view id) {
    std::string name = "--" + std::string(id);
    std::ranges::replace(name, '_', '-');
    return name;
}

std::string long_names(std::span<const std::string_view> ids, std::string_view between) {
    std::vector<std::string> names;
    std::ranges::transform(ids, std::back_inserter(names), long_name);
    return fmt::format("{}", fmt::join(names, between));
}

std::string help_of(const Option& option) {
    std::string help(option.help);
    for (const Word& word : option.words) help += fmt::format("\n{}\t{}", word.word, word.help);
    return help;
}

// Reads every typed value; the first fault ends the parse.
void add(CLI::App& app, const Option& option, Args& args) {
    std::string name = long_name(option.id);
    const std::string heading(option.heading);
    if (option.value_name.empty()) {
        app.add_flag_callback(
               name, [&] { option.read(args, ""); }, help_of(option))
            ->disable_flag_override()
            ->group(heading);
        return;
    }
    CLI::callback_t read = [&option, &args, name](const CLI::results_t& typed) {
        for (const std::string& value : typed) {
            const std::string_view meant =
                value.empty() && !option.implicit_value.empty() ? option.implicit_value : value;
            if (std::string fault = option.read(args, meant); !fault.empty()) throw CLI::ValidationError(name, fault);
        }
        return true;
    };
    CLI::Option* added = app.add_option(name, read, help_of(option));
    added->type_name(std::string(option.value_name))->group(heading);
    if (!option.otherwise.empty()) added->default_str(std::string(option.otherwise));
    if (option.list) added->delimiter(',')->expected(1, CLI::detail::expected_max_vector_size);
    if (!option.list)
        added->expected(option.implicit_value.empty() ? 1 : 0, 1)
            ->multi_option_policy(CLI::MultiOptionPolicy::TakeLast);
}

std::string_view word_of(Scene scene) {
    constexpr qv_base::Table<Scene, std::string_view> words{{"match", "cube", "model", "sky"}};
    return words[scene];
}

using Given = std::function<bool(std::string_view id)>;

// The first option that lacks one it needs, or that conflicts with another.
std::string fault_between(const std::vector<Option>& options, const Given& given) {
    for (const Option& option : options) {
        if (!given(option.id)) continue;
        if (!option.needs.empty() && std::ranges::none_of(option.needs, given))
            return fmt::format("{} действует только с {}", long_name(option.id), long_names(option.needs, " или "));
        for (std::string_view other : option.conflicts)
            if (given(other)) return fmt::format("{} с {} не сочетается", long_name(option.id), long_name(other));
    }
    return {};
}

// --poster brings its own scene. Returns the first option that asks for another one.
std::string conflict_with_poster(const std::vector<Option>& options, const Given& given) {
    for (const std::string_view id : {"scene", "model", "look", "sky_fov"})
        if (given(id)) return long_name(id);
    const auto is_of_network = [](const Option& option) {
        return option.id.starts_with("net") || option.id == "short_match";
    };
    if (std::ranges::any_of(options, [&](const Option& option) { return is_of_network(option) && given(option.id); }))
        return "--net";
    for (const std::string_view id : {"volume", "audio_log", "seed"})
        if (given(id)) return long_name(id);
    const auto found = std::ranges::find_if(
        options, [&](const Option& option) { return option.fits != OptionScene::all && given(option.id); });
    return found == options.end() ? "" : long_name(found->id);
}

std::string wrong_scene(const std::vector<Option>& options, const Given& given, Scene scene) {
    for (const Option& option : options)
        if (option.fits != OptionScene::all && static_cast<Scene>(option.fits) != scene && given(option.id))
            return fmt::format("{} действует только со --scene {}", long_name(option.id),
                               word_of(static_cast<Scene>(option.fits)));
    return {};
}

std::string fault_in(const CLI::App& app, const std::vector<Option>& options, Scene scene) {
    const Given given = [&](std::string_view id) { return app.count(long_name(id)) > 0; };
    if (std::string fault = fault_between(options, given); !fault.empty()) return fault;
    if (const std::string other = given("poster") ? conflict_with_poster(options, given) : ""; !other.empty())
        return fmt::format("--poster рисует свою сцену; {} с ним не сочетается", other);
    return wrong_scene(options, given, scene);
}

std::string unknown(std::string_view typed, const std::vector<Option>& options) {
    constexpr std::size_t told = 3;
    std::string fault = fmt::format("нет такого ключа: {}", typed);
    if (!typed.starts_with("--")) return fault;
    std::string id(typed.substr(2, typed.find('=') - 2));
    std::ranges::replace(id, '-', '_');
    std::vector<std::string_view> ids;
    for (const Option& option : options)
        if (!option.hidden) ids.push_back(option.id);
    const std::vector<std::string_view> nearest = qv_film::nearest_names(id, ids);
    return fault + "; похожие: " + long_names(std::span(nearest).first(told), ", ");
}

std::string text_of(const CLI::App& app, const std::vector<Option>& options, const CLI::ParseError& reason) {
    if (const std::vector<std::string> extra = app.remaining(); !extra.empty()) return unknown(extra.front(), options);
    const std::string told = reason.what();
    if (dynamic_cast<const CLI::ArgumentMismatch*>(&reason) == nullptr) return told;
    std::string name = told.substr(0, told.find_first_of(": "));
    if (!name.starts_with('-')) name.insert(0, "--");
    const CLI::Option* option = app.get_option_no_throw(name);
    return fmt::format("{}: {}", name,
                       option != nullptr && option->get_type_name().empty() ? "ключ без значения" : "нужно значение");
}

Stop stop_of(const CLI::App& app, const CLI::ParseError& reason) {
    std::ostringstream out, err;
    bool asked_for = app.exit(reason, out, err) == 0;
    return {out.str() + err.str(), asked_for ? 0 : 2};
}

// The parser takes arguments in reverse order, and an empty value only as an argument of its own: otherwise --slogan=
// would swallow the option after it.
std::vector<std::string> for_parser(const CLI::App& app, std::span<const char* const> arguments) {
    std::vector<std::string> backwards;
    for (const std::string_view typed : std::views::reverse(arguments)) {
        const std::string name(typed.substr(0, typed.find('=')));
        const CLI::Option* option = name.size() + 1 == typed.size() ? app.get_option_no_throw(name) : nullptr;
        if (option != nullptr && option->get_items_expected_max() > 0)
            backwards.insert(backwards.end(), {"", name});
        else
            backwards.emplace_back(typed);
    }
    return backwards;
}

}  // namespace

Stop usage_error(std::string_view message) {
    return {fmt::format("{}\n\nЗапуск: quarvel [КЛЮЧИ]\nВсе ключи: quarvel --help\n", message), 2};
}

std::expected<Args, Stop> parse(std::span<const char* const> arguments) {
    CLI::App app(about, "quarvel");
    app.formatter(help_format());
    app.set_help_flag("-h,--help", "Показать эту справку")->group("Общее");
    app.set_version_flag("-V,--version", fmt::format("quarvel {}", qv_base::build::version), "Показать версию")
        ->group("Общее");
    const std::vector<Option> options = all_options();
    Args args;
    app.footer(examples);
    for (const Option& option : options) {
        if (!option.otherwise.empty()) option.read(args, option.otherwise);
        add(app, option, args);
    }
    std::vector<std::string> backwards = for_parser(app, arguments);
    try {
        app.parse(backwards);
    } catch (const CLI::ParseError& reason) {
        for (const Option& option : options)  // only now: the parser's errors don't name options without a group
            if (option.hidden) app.get_option(long_name(option.id))->group("");
        if (stop_of(app, reason).exit_code == 0) return std::unexpected(stop_of(app, reason));
        return std::unexpected(usage_error(text_of(app, options, reason)));
    }
    if (std::string fault = fault_in(app, options, args.scene); !fault.empty())
        return std::unexpected(usage_error(fault));
    args.scene_given = app.count("--scene") > 0;
    args.size_given = app.count("--size") > 0;
    args.skips_menu = std::ranges::any_of(
        options, [&](const Option& option) { return option.skips_menu && app.count(long_name(option.id)) > 0; });
    return args;
}

}  // namespace qv_game::cli
