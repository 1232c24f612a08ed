#include "qv_film/json_text.hpp"

#include <cmath>
#include <fmt/format.h>

#include "qv_base/numbers.hpp"
#include "qv_base/text.hpp"

namespace qv_film {
namespace {

std::string number_text(float value) {
    if (!std::isfinite(value)) return "null";
    const auto number = qv_base::number_text(value);
    return number.find('.') == std::string::npos ? number + ".0" : number;
}

std::string quoted(std::string_view value) {
    std::string text;
    for (const char c : value) {
        if (c == '"' || c == '\\') text += '\\';
        text += c;
    }
    return '"' + one_line(text) + '"';
}

}  // namespace

std::string one_line(std::string_view text) {
    std::string line;
    for (const char c : text)
        if (static_cast<unsigned char>(c) < 0x20 || c == 0x7f)
            line += fmt::format("\\u{:04x}", static_cast<int>(c));
        else
            line += c;
    return line;
}

float to_hundredths(float value) {
    const float hundredths = value * 100;
    return std::isfinite(hundredths) ? qv_base::round_half_away(hundredths) / 100 + 0.0f : value;
}

void JsonText::begin(std::string_view key) {
    if (!first_) text += ',';
    if (depth_ > 0) text += '\n' + std::string(2 * depth_, ' ');
    first_ = false;
    if (!key.empty()) text += quoted(key) + ": ";
}

void JsonText::open(std::string_view key, char bracket) {
    begin(key);
    text += bracket;
    ++depth_;
    first_ = true;
}

void JsonText::close(char bracket) {
    --depth_;
    if (!first_) text += '\n' + std::string(2 * depth_, ' ');
    text += bracket;
    first_ = false;
}

void JsonText::raw(std::string_view key, std::string_view value) {
    begin(key);
    text += value;
}

void JsonText::put(std::string_view key, std::string_view value) { raw(key, quoted(value)); }

void JsonText::put(std::string_view key, float value) { raw(key, number_text(value)); }

void JsonText::numbers(std::string_view key, std::initializer_list<float> values) {
    std::string all;
    for (const float value : values) all += (all.empty() ? "" : ", ") + number_text(to_hundredths(value));
    raw(key, '[' + all + ']');
}

}  // namespace qv_film
