#include "qv_film/json.hpp"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>

#include "qv_base/text.hpp"

namespace qv_film::json {
namespace {

constexpr bool is_digit(char c) { return c >= '0' && c <= '9'; }

struct Reader {
    std::string_view text;
    std::size_t at = 0;
    std::uint32_t line = 1;
    std::size_t line_start = 0;

    [[noreturn]] void fail(std::string message) const {
        const auto begun = text.substr(line_start, at - line_start);
        const auto characters = std::ranges::count_if(begun, [](char c) { return (c & 0xC0) != 0x80; });
        throw SyntaxError{line, static_cast<std::uint32_t>(characters + 1), std::move(message)};
    }

    char next() const { return at < text.size() ? text[at] : '\0'; }
    bool take(char c) {
        if (next() != c || at == text.size()) return false;
        ++at;
        return true;
    }
    void skip_blanks() {
        for (; at < text.size() && std::string_view(" \t\r\n").find(text[at]) != std::string_view::npos; ++at)
            if (text[at] == '\n') {
                ++line;
                line_start = at + 1;
            }
    }

    char32_t hex() {
        std::uint32_t code = 0;
        const auto digits = text.substr(at, 4);
        const auto end = std::from_chars(digits.data(), digits.data() + digits.size(), code, 16).ptr;
        if (digits.size() < 4 || end != digits.data() + 4) fail("\\u needs four hexadecimal digits");
        at += 4;
        return code;
    }

    char32_t escaped_character() {
        const char32_t first = hex();
        if (first < 0xD800 || first > 0xDFFF) return first;
        if (first > 0xDBFF || !take('\\') || !take('u')) fail("half of a character");
        const char32_t second = hex();
        if (second < 0xDC00 || second > 0xDFFF) fail("half of a character");
        return 0x10000 + ((first - 0xD800) << 10) + (second - 0xDC00);
    }

    std::string string() {
        std::string result;
        while (!take('"')) {
            if (at == text.size() || text[at] == '\n') fail("the text has no closing quote");
            if (static_cast<unsigned char>(text[at]) < 0x20) fail("a control character in a text");
            if (!take('\\')) {
                result += text[at++];
                continue;
            }
            constexpr std::string_view letters = "\"\\/bfnrt", meanings = "\"\\/\b\f\n\r\t";
            if (take('u')) {
                qv_base::append_utf8(result, escaped_character());
            } else if (const auto which = letters.find(next()); which != std::string_view::npos && at < text.size()) {
                result += meanings[which];
                ++at;
            } else {
                fail("no such escape in a text");
            }
        }
        return result;
    }

    void digits() {
        if (!is_digit(next())) fail("a digit was expected");
        while (is_digit(next())) ++at;
    }

    Number number() {
        const std::size_t start = at;
        take('-');
        if (!take('0')) digits();
        if (take('.')) digits();
        if (take('e') || take('E')) {
            if (!take('-')) take('+');
            digits();
        }
        return {text.substr(start, at - start)};
    }

    List list(int depth) {
        List list;
        skip_blanks();
        if (take(']')) return list;
        do {
            list.push_back(value(depth));
            skip_blanks();
        } while (take(','));
        if (!take(']')) fail("a comma or \"]\" was expected");
        return list;
    }

    Object object(int depth) {
        Object object;
        skip_blanks();
        if (take('}')) return object;
        do {
            skip_blanks();
            const Reader start = *this;
            if (!take('"')) fail("a name in quotes was expected");
            std::string key = string();
            if (std::ranges::find(object, key, &Member::key) != object.end())
                start.fail(fmt::format("\"{}\" stands here twice", key));
            skip_blanks();
            if (!take(':')) fail("a colon was expected");
            Value held = value(depth);
            object.emplace_back(std::move(key), std::move(held));
            skip_blanks();
        } while (take(','));
        if (!take('}')) fail("a comma or \"}\" was expected");
        return object;
    }

    bool take_word(std::string_view word) {
        if (!text.substr(at).starts_with(word)) return false;
        at += word.size();
        return true;
    }

    Value value(int depth) {
        skip_blanks();
        if (depth == deepest_nesting) fail(fmt::format("nested deeper than {}", deepest_nesting));
        Value value{.line = line, .held = {}};
        if (take('{'))
            value.held = object(depth + 1);
        else if (take('['))
            value.held = list(depth + 1);
        else if (take('"'))
            value.held = string();
        else if (next() == '-' || is_digit(next()))
            value.held = number();
        else if (take_word("true"))
            value.held = true;
        else if (take_word("false"))
            value.held = false;
        else if (!take_word("null"))
            fail("a value was expected");
        return value;
    }
};

}  // namespace

const Value* Value::find(std::string_view key) const {
    const auto* object = std::get_if<Object>(&held);
    if (!object) return nullptr;
    const auto entry = std::ranges::find(*object, key, &Member::key);
    return entry == object->end() ? nullptr : &entry->value;
}

std::expected<Value, SyntaxError> read(std::string_view text) {
    Reader reader{.text = text};
    try {
        if (const auto fault = qv_base::utf8_fault(text)) {
            reader.line += static_cast<std::uint32_t>(std::ranges::count(text.substr(0, *fault), '\n'));
            reader.line_start = text.substr(0, *fault).rfind('\n') + 1;
            reader.at = *fault;
            reader.fail("no UTF-8");
        }
        Value value = reader.value(0);
        reader.skip_blanks();
        if (reader.at != text.size()) reader.fail("something stands after the end");
        return value;
    } catch (SyntaxError& error) {
        return std::unexpected(std::move(error));
    }
}

}  // namespace qv_film::json
