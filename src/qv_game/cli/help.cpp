#include "qv_game/cli/help.hpp"

#include <algorithm>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

namespace qv_game::cli {

namespace {

constexpr std::size_t width = 100;

std::size_t letters_in(std::string_view text) {
    return static_cast<std::size_t>(std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }));
}

// The few options that players look for.
constexpr std::string_view for_players =
    "Игроку:\n"
    "  --no-menu              сразу в бой; --mode dm, --cube 3, --teams 2 — какой\n"
    "  --race robots          за кого играть\n"
    "  --pilots hard          сила ботов: easy, normal, hard\n"
    "  --first-person         вид из глаз бойца\n"
    "  --lang ru              язык: en, ru\n"
    "  --graphics low         если игра идёт рывками: low, medium, high, ultra\n"
    "  --size 1920x1080       размер окна\n"
    "  --mute                 без звука\n"
    "  --net-join 192.168.0.7 к другу, который создал игру\n\n";

// Wraps a line at its spaces. Every part starts at `indent`, the first one after `begun`.
std::string wrapped(const std::string& line, std::size_t indent, std::string begun = "") {
    std::string out = std::move(begun), word;
    out.resize(out.size() + indent - letters_in(out), ' ');
    std::size_t column = indent;
    for (std::istringstream words(line); words >> word; column += letters_in(word)) {
        const std::size_t gap = column > indent ? 1 : 0;
        if (gap > 0 && column + gap + letters_in(word) > width) {
            out += "\n" + std::string(indent, ' ');
            column = indent;
        } else {
            out.append(gap, ' ');
            column += gap;
        }
        out += word;
    }
    return out + "\n";
}

class Format : public CLI::Formatter {
  public:
    std::string make_description(const CLI::App* app) const override {
        return wrapped(app->get_description(), 0) + "\n";
    }

    std::string make_usage(const CLI::App* app, std::string name) const override {
        return CLI::Formatter::make_usage(app, std::move(name)) + "\n" + std::string(for_players);
    }

    std::string make_group(std::string name, bool is_positional,
                           std::vector<const CLI::Option*> options) const override {
        return CLI::Formatter::make_group(std::move(name), is_positional, std::move(options)).substr(1);
    }

    // The parser's own shows a default differently from version to version.
    std::string make_option_opts(const CLI::Option* option) const override {
        if (option->get_type_name().empty()) return "";  // a flag
        std::string out = " " + option->get_type_name();
        if (!option->get_default_str().empty()) out += "=" + option->get_default_str();
        return option->get_expected_max() > 1 ? out + " ..." : out;
    }

    // The values that an option takes are listed below its text, each with its own.
    std::string make_option(const CLI::Option* option, bool is_positional) const override {
        constexpr std::size_t text_at = 6, words_at = 10;
        std::string out = "  " + make_option_name(option, is_positional) + make_option_opts(option) + "\n", line;
        std::istringstream lines(option->get_description());
        std::getline(lines, line);
        out += wrapped(line, text_at);
        std::vector<std::pair<std::string, std::string>> words;
        std::size_t longest = 0;
        for (std::string word; std::getline(lines, word, '\t') && std::getline(lines, line);) {
            longest = std::max(longest, word.size());
            words.emplace_back(std::string(words_at, ' ') + word, line);
        }
        for (const auto& [word, help] : words) out += wrapped(help, words_at + longest + 2, word);
        return out;
    }
};

}  // namespace

std::shared_ptr<CLI::FormatterBase> help_format() {
    auto format = std::make_shared<Format>();
    format->label("Usage", "Запуск");
    format->label("OPTIONS", "КЛЮЧИ");
    return format;
}

}  // namespace qv_game::cli
