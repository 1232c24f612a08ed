#include "qv_base/text.hpp"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdint>

namespace qv_base {
namespace {

// std::to_chars gives the fewest digits only with an exponent; this puts the point where the exponent says.
template <class F>
std::string shortest(F value) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-inf" : "inf";
    std::array<char, 32> buffer;
    const auto end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), value, std::chars_format::scientific);
    const std::string_view written(buffer.data(), end.ptr);

    const std::size_t e = written.find('e');
    int exponent = 0;
    std::from_chars(written.data() + e + (written[e + 1] == '+' ? 2 : 1), end.ptr, exponent);
    std::string digits;
    for (const char c : written.substr(0, e))
        if (c != '-' && c != '.') digits += c;

    if (exponent < 0) digits.insert(0, static_cast<std::size_t>(-exponent), '0');
    const auto whole = static_cast<std::size_t>(std::max(exponent, 0)) + 1;
    if (digits.size() < whole) digits.append(whole - digits.size(), '0');
    if (digits.size() > whole) digits.insert(whole, 1, '.');
    return (written[0] == '-' ? "-" : "") + digits;
}

// How many bytes follow the first byte of a character, and the range of the next one.
struct Lead {
    std::size_t more;
    std::uint8_t low, high;
};
std::optional<Lead> lead_of(std::uint8_t byte) {
    if (byte < 0x80) return Lead{0, 0x80, 0xBF};
    if (byte < 0xC2) return std::nullopt;
    if (byte < 0xE0) return Lead{1, 0x80, 0xBF};
    if (byte == 0xE0) return Lead{2, 0xA0, 0xBF};
    if (byte == 0xED) return Lead{2, 0x80, 0x9F};
    if (byte < 0xF0) return Lead{2, 0x80, 0xBF};
    if (byte == 0xF0) return Lead{3, 0x90, 0xBF};
    if (byte < 0xF4) return Lead{3, 0x80, 0xBF};
    if (byte == 0xF4) return Lead{3, 0x80, 0x8F};
    return std::nullopt;
}

}  // namespace

std::string number_text(float value) { return shortest(value); }
std::string number_text(double value) { return shortest(value); }

std::optional<std::size_t> utf8_fault(std::string_view text) {
    for (std::size_t at = 0; at < text.size();) {
        const auto lead = lead_of(static_cast<std::uint8_t>(text[at]));
        if (!lead || at + lead->more >= text.size()) return at;
        for (std::size_t i = 1; i <= lead->more; ++i) {
            const auto byte = static_cast<std::uint8_t>(text[at + i]);
            if (byte < (i == 1 ? lead->low : 0x80) || byte > (i == 1 ? lead->high : 0xBF)) return at;
        }
        at += lead->more + 1;
    }
    return std::nullopt;
}

void append_utf8(std::string& text, char32_t c) {
    const auto tail = [&](int shift) { text += static_cast<char>(0x80 | (c >> shift & 0x3F)); };
    if (c < 0x80) {
        text += static_cast<char>(c);
    } else if (c < 0x800) {
        text += static_cast<char>(0xC0 | c >> 6);
        tail(0);
    } else if (c < 0x10000) {
        text += static_cast<char>(0xE0 | c >> 12);
        tail(6), tail(0);
    } else {
        text += static_cast<char>(0xF0 | c >> 18);
        tail(12), tail(6), tail(0);
    }
}

std::string_view trimmed(std::string_view text) {
    static constexpr std::string_view spaces[] = {" ",      "\t",     "\n",     "\v",     "\f",     "\r",     "\u0085",
                                                  "\u00A0", "\u1680", "\u2000", "\u2001", "\u2002", "\u2003", "\u2004",
                                                  "\u2005", "\u2006", "\u2007", "\u2008", "\u2009", "\u200A", "\u2028",
                                                  "\u2029", "\u202F", "\u205F", "\u3000"};
    for (bool again = true; again;) {
        again = false;
        for (const auto space : spaces) {
            if (text.starts_with(space)) text.remove_prefix(space.size()), again = true;
            if (text.ends_with(space)) text.remove_suffix(space.size()), again = true;
        }
    }
    return text;
}

std::string lowered(std::string_view text) {
    std::string out(text);
    std::ranges::transform(out, out.begin(), lower);
    return out;
}

std::vector<std::string_view> pieces_around_placeholders(std::string_view text) {
    std::vector<std::string_view> pieces;
    for (std::size_t at; (at = text.find("{}")) != text.npos; text.remove_prefix(at + 2))
        pieces.push_back(text.substr(0, at));
    pieces.push_back(text);
    return pieces;
}

}  // namespace qv_base
