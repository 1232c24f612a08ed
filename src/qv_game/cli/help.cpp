#include "qv_game/cli/help.hpp"

#include <algorithm>
#include <sstream>
#include <string>

namespace qv_game::cli {

namespace {

constexpr std::size_t width = 100;

std::size_t letters_in(std::string_view text) {
    return static_cast<std::size_t>(std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }));
}

// Breaks a line at its spaces; every part starts at `indent`.
std::string wrapped(const std::string& line, std::size_t indent) {
    std::string out, word;
    std::size_t column = 0;
    for (std::istringstream words(line); words >> word; column += letters_in(word)) {
        if (column != 0 && column + 1 + letters_in(word) <= width) {
            out += ' ';
            ++column;
        } else {
            out += (column != 0 ? "\n" : "") + std::string(indent, ' ');
            column = indent;
        }
        out += word;
    }
    return out + "\n";
}

class Format : public CLI::Formatter {
  public:
    std::string make_description(const CLI::App* app) const override { return wrapped(app->get_description(), 0); }

    std::string make_option(const CLI::Option* option, bool is_positional) const override {
        std::string out = "  " + make_option_name(option, is_positional) + make_option_opts(option) + "\n", line;
        for (std::istringstream lines(option->get_description()); std::getline(lines, line);)
            out += wrapped(line, line.starts_with(' ') ? 10 : 6);
        return out;
    }
};

}  // namespace

std::shared_ptr<CLI::FormatterBase> help_format() { return std::make_shared<Format>(); }

}  // namespace qv_game::cli
