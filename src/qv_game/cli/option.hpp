#pragma once

#include <charconv>
#include <concepts>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "qv_game/cli/args.hpp"

namespace qv_game::cli {

// Parses a typed text into the arguments. Returns what is wrong with it, or nothing.
using Read = std::function<std::string(Args&, std::string_view text)>;

struct Word {
    std::string_view word, help;
};

// The scene that an option is for.
enum class OptionScene : std::uint8_t { match, cube, model, sky, all };

// One row of the option table. The long name is the id with hyphens.
struct Option {
    std::string_view id;
    std::string_view value_name;  // none: a flag
    Read read;
    std::string_view help;
    std::string_view otherwise{};           // the default value
    std::vector<std::string_view> needs{};  // at least one of these ids
    std::vector<std::string_view> conflicts{};
    std::span<const Word> words{};  // all that it accepts, for the help
    bool list = false;              // takes several values, separated by commas or by repeating it
    OptionScene fits = OptionScene::all;
    bool skips_menu = false;
    std::string_view implicit_value{};  // its value if it is typed without one
    bool hidden = false;                // not in the help
    std::string_view heading{};         // under which the help lists it
};

// ---- ways to read a value

template <class T>
struct Inside {
    using type = T;
};
template <class T>
struct Inside<std::optional<T>> {
    using type = T;
};

template <class Field>
Read text(Field Args::*field) {
    return [field](Args& args, std::string_view typed) {
        args.*field = typename Inside<Field>::type(typed);
        return std::string();
    };
}

inline Read flag(bool Args::*field) {
    return [field](Args& args, std::string_view) {
        args.*field = true;
        return std::string();
    };
}

// A decimal number with a point or a comma, and without spaces around it.
std::optional<float> decimal(std::string_view typed);

bool is_png(const std::filesystem::path& file);  // by its name

std::string not_in_range(std::string_view typed, std::string_view lowest, std::string_view highest);

template <class Field, class Number = typename Inside<Field>::type>
Read whole(Field Args::*field, Number lowest, Number highest) {
    return [=](Args& args, std::string_view typed) {
        std::string_view digits = typed.starts_with('+') ? typed.substr(1) : typed;
        Number number{};
        auto [end, fault] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
        if (fault != std::errc() || end != digits.data() + digits.size() || number < lowest || number > highest)
            return not_in_range(typed, std::to_string(lowest), std::to_string(highest));
        args.*field = number;
        return std::string();
    };
}

std::string not_a_word(std::string_view typed, std::span<const Word> words);

// The words are in the order of the enumeration.
template <class Field, class Value = typename Inside<Field>::type>
Read one_of(Field Args::*field, std::span<const Word> words) {
    return [=](Args& args, std::string_view typed) {
        for (std::size_t i = 0; i < words.size(); ++i)
            if (words[i].word == typed) {
                args.*field = static_cast<Value>(i);
                return std::string();
            }
        return not_a_word(typed, words);
    };
}

}  // namespace qv_game::cli
