#include "qv_base/ron/scanner.hpp"

#include <charconv>

#include "qv_base/text.hpp"

namespace qv_base::ron {
namespace {

bool is_digit(char c) { return c >= '0' && c <= '9'; }
bool starts_word(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }
bool in_word(char c) { return starts_word(c) || is_digit(c); }
bool is_hex(char c) { return is_digit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }

}  // namespace

std::string to_string(const Error& error) {
    return std::to_string(error.line) + ':' + std::to_string(error.column) + ": " + error.message;
}

bool Scanner::fail_at(std::size_t place, std::string message) {
    if (error) return false;
    error.emplace().message = std::move(message);
    for (const char c : text_.substr(0, place)) {
        if (c == '\n') {
            ++error->line;
            error->column = 1;
        } else if ((c & 0xC0) != 0x80) {  // the first byte of a character
            ++error->column;
        }
    }
    return false;
}

std::size_t Scanner::place() {
    skip_space();
    return at_;
}

bool Scanner::skip_space() {
    for (;;) {
        const char c = here();
        if (at_ == text_.size()) return true;
        if (c == ' ' || (c >= '\t' && c <= '\r')) {
            ++at_;
        } else if (starts("//")) {
            at_ = std::min(text_.find('\n', at_), text_.size());
        } else if (starts("/*")) {
            if (!skip_block_comment()) return false;
        } else {
            return true;
        }
    }
}

bool Scanner::skip_block_comment() {
    const std::size_t start = at_;
    std::size_t open = 0;
    do {
        if (at_ == text_.size()) return fail_at(start, "Unclosed block comment");
        const bool opens = starts("/*"), closes = starts("*/");
        open += opens;
        open -= closes;
        at_ += opens || closes ? 2 : 1;
    } while (open != 0);
    return true;
}

bool Scanner::header() {
    while (take('#')) {
        if (!expect('!', "Expected `#![enable(…)]`") || !expect('[', "Expected opening `[`")) return false;
        if (!take_word("enable")) return fail("Expected `enable`");
        if (!expect('(', "Expected opening `(`")) return false;
        const bool known = entries(')', [this] {
            if (!take_word("implicit_some")) return fail("Unknown extension, expected `implicit_some`");
            return implicit_some = true;
        });
        if (!known || !expect(']', "Expected closing `]`")) return false;
    }
    return !error;
}

bool Scanner::next_is(char c) { return place() < text_.size() && here() == c; }

bool Scanner::take(char c) {
    if (!next_is(c)) return false;
    ++at_;
    return true;
}

bool Scanner::expect(char c, std::string_view complaint) { return take(c) || fail(std::string(complaint)); }

std::size_t Scanner::word_length(std::size_t from) const {
    if (from >= text_.size() || !starts_word(text_[from])) return 0;
    std::size_t end = from;
    while (end < text_.size() && in_word(text_[end])) ++end;
    return end - from;
}

std::string_view Scanner::peek_word() {
    place();
    return text_.substr(at_, word_length(at_));
}

std::string_view Scanner::take_word() {
    const auto word = peek_word();
    at_ += word.size();
    return word;
}

bool Scanner::take_word(std::string_view word) {
    if (peek_word() != word) return false;
    at_ += word.size();
    return true;
}

bool Scanner::word_then_colon() {
    const auto word = peek_word();
    if (word.empty()) return false;
    const std::size_t start = at_;
    at_ += word.size();
    const bool colon = next_is(':');
    at_ = start;
    return colon;
}

std::optional<Number> Scanner::number() {
    std::size_t at = place();
    const auto char_at = [this](std::size_t i) { return i < text_.size() ? text_[i] : '\0'; };

    Number number;
    number.negative = char_at(at) == '-';
    if (char_at(at) == '-' || char_at(at) == '+') ++at;
    const auto word = text_.substr(at, word_length(at));
    if (word == "inf" || word == "NaN") {
        number.whole = false;
        number.digits = word;
        at_ = at + word.size();
        return number;
    }
    if (char_at(at) == '0' && (char_at(at + 1) == 'x' || char_at(at + 1) == 'b' || char_at(at + 1) == 'o')) {
        number.base = char_at(at + 1) == 'x' ? 16 : char_at(at + 1) == 'b' ? 2 : 8;
        at += 2;
    } else if (!is_digit(char_at(at)) && !(char_at(at) == '.' && is_digit(char_at(at + 1)))) {
        return std::nullopt;
    }
    for (; at < text_.size(); ++at) {
        const char c = text_[at];
        if (c == '_') continue;
        const bool point = number.base == 10 && c == '.';
        const bool exponent = number.base == 10 && (c == 'e' || c == 'E');
        if (!(number.base == 16 ? is_hex(c) : is_digit(c)) && !point && !exponent) break;
        number.whole = number.whole && !point && !exponent;
        number.digits += c;
        if (exponent && (char_at(at + 1) == '-' || char_at(at + 1) == '+')) number.digits += text_[++at];
    }
    number.suffix = text_.substr(at, word_length(at));
    if (number.suffix.starts_with('f')) number.whole = false;
    at_ = at + number.suffix.size();
    return number;
}

std::optional<std::string> Scanner::string() {
    const std::size_t start = place();
    if (starts("r\"") || starts("r#")) return raw_string();
    if (!take('"')) return std::nullopt;
    std::string text;
    while (here() != '"') {
        if (at_ >= text_.size()) {
            fail_at(start, "Unclosed string");
            return std::nullopt;
        }
        if (here() != '\\') {
            text += text_[at_++];
        } else if (!escape(text)) {
            return std::nullopt;
        }
    }
    ++at_;
    return text;
}

std::optional<std::string> Scanner::raw_string() {
    std::size_t quote = at_ + 1;
    while (quote < text_.size() && text_[quote] == '#') ++quote;
    const std::string end = '"' + std::string(quote - at_ - 1, '#');
    const std::size_t close = quote < text_.size() && text_[quote] == '"' ? text_.find(end, quote + 1) : text_.npos;
    if (close == text_.npos) {
        fail("Unclosed string");
        return std::nullopt;
    }
    at_ = close + end.size();
    return std::string(text_.substr(quote + 1, close - quote - 1));
}

std::optional<char32_t> Scanner::character() {
    if (!take('\'')) return std::nullopt;
    std::string text;
    if (here() == '\\') {
        if (!escape(text)) return std::nullopt;
    } else {
        while (at_ < text_.size() && (text.empty() || (text.size() < 4 && (here() & 0xC0) == 0x80)))
            text += text_[at_++];
    }
    if (text.empty() || here() != '\'') {
        fail("Expected closing `'`");
        return std::nullopt;
    }
    ++at_;

    const auto lead = static_cast<unsigned char>(text[0]);
    char32_t c = text.size() == 1 ? lead : lead & (0x7Fu >> text.size());
    for (const char more : text.substr(1)) c = c << 6 | (more & 0x3F);
    return c;
}

bool Scanner::escape(std::string& into) {
    const std::size_t start = at_++;
    constexpr std::string_view names = "nrt0\\\"'", meanings{"\n\r\t\0\\\"'", 7};
    const char c = here();
    if (const auto i = names.find(c); i != names.npos && at_ < text_.size()) {
        ++at_;
        into += meanings[i];
        return true;
    }
    const bool braces = starts("u{");
    if (c != 'x' && !braces) return fail_at(start, "Unknown escape in a string");
    at_ += braces ? 2 : 1;
    std::size_t end = at_;
    while (end < text_.size() && end - at_ < (braces ? 6 : 2) && is_hex(text_[end])) ++end;
    std::uint32_t value = 0;
    std::from_chars(text_.data() + at_, text_.data() + end, value, 16);
    const bool complete = braces ? end > at_ && end < text_.size() && text_[end] == '}' : end - at_ == 2;
    if (!complete || value > 0x10FFFF || (value >= 0xD800 && value < 0xE000))
        return fail_at(start, "This escape names no character");
    at_ = end + braces;
    append_utf8(into, value);
    return true;
}

}  // namespace qv_base::ron
