#include "qv_base/ron/value.hpp"

#include "qv_base/ron/number.hpp"
#include "qv_base/ron/scanner.hpp"
#include "qv_base/text.hpp"

namespace qv_base::ron {
namespace {

bool read_number(Scanner& scanner, Value& value) {
    const std::size_t place = scanner.place();
    const auto number = scanner.number();
    if (!number) return scanner.fail("Expected a value");
    if (!number->whole) {
        const auto real = real_of<double>(*number);
        return real ? (value.is = *real, true) : scanner.fail_at(place, real.error());
    }
    if (number->negative) {
        const auto whole = whole_of(*number, Kind::i64);
        return whole ? (value.is = static_cast<std::int64_t>(*whole), true) : scanner.fail_at(place, whole.error());
    }
    const auto whole = whole_of(*number, Kind::u64);
    return whole ? (value.is = *whole, true) : scanner.fail_at(place, whole.error());
}

bool read_list(Scanner& scanner, char close, Value& value) {
    auto& list = value.is.emplace<Value::List>();
    return scanner.entries(close, [&] { return read_value(scanner, list.emplace_back()); });
}

bool read_record(Scanner& scanner, Value& value) {
    auto& entries = value.is.emplace<Value::Entries>();
    return scanner.entries(')', [&] {
        const std::string name(scanner.take_word());
        if (name.empty()) return scanner.fail("Expected identifier");
        if (!scanner.expect(':', "Expected colon")) return false;
        entries[name] = {};
        return read_value(scanner, entries[name]);
    });
}

std::string key_text(const Value& key) {
    if (const auto* text = std::get_if<std::string>(&key.is)) return *text;
    if (const auto* whole = std::get_if<std::uint64_t>(&key.is)) return std::to_string(*whole);
    if (const auto* negative = std::get_if<std::int64_t>(&key.is)) return std::to_string(*negative);
    if (const auto* real = std::get_if<double>(&key.is)) return number_text(*real);
    if (const auto* yes = std::get_if<bool>(&key.is)) return *yes ? "true" : "false";
    return {};
}

bool read_map(Scanner& scanner, Value& value) {
    auto& entries = value.is.emplace<Value::Entries>();
    return scanner.entries('}', [&] {
        Value key, entry;
        if (!read_value(scanner, key) || !scanner.expect(':', "Expected colon") || !read_value(scanner, entry))
            return false;
        entries.insert_or_assign(key_text(key), std::move(entry));
        return true;
    });
}

// What follows an opening parenthesis: nothing, a record or a tuple.
bool read_parentheses(Scanner& scanner, Value& value) {
    if (scanner.take(')')) return value.is = std::monostate{}, true;
    return scanner.word_then_colon() ? read_record(scanner, value) : read_list(scanner, ')', value);
}

bool read_word(Scanner& scanner, Value& value) {
    const auto word = scanner.take_word();
    if (word == "None") return value.is = std::monostate{}, true;
    if (word == "true" || word == "false") return value.is = word == "true", true;
    if (!scanner.take('(')) return value.is = std::string(word), true;
    if (word != "Some") return read_parentheses(scanner, value);
    if (!read_value(scanner, value)) return false;
    scanner.take(',');
    return scanner.expect(')', "Expected closing `)`");
}

}  // namespace

bool read_value(Scanner& scanner, Value& value) {
    Scanner::Level level(scanner);
    if (level.too_deep()) return false;
    if (scanner.take('(')) return read_parentheses(scanner, value);
    if (scanner.take('[')) return read_list(scanner, ']', value);
    if (scanner.take('{')) return read_map(scanner, value);

    if (auto text = scanner.string()) return value.is = std::move(*text), true;
    if (const auto character = scanner.character()) {
        append_utf8(value.is.emplace<std::string>(), *character);
        return true;
    }
    if (scanner.error) return false;
    const auto word = scanner.peek_word();
    if (!word.empty() && word != "inf" && word != "NaN") return read_word(scanner, value);
    return read_number(scanner, value);
}

}  // namespace qv_base::ron
