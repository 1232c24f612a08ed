#include "qv_base/ron/number.hpp"

#include <charconv>
#include <limits>

namespace qv_base::ron {
namespace {

struct Whole {
    std::string_view suffix;
    std::uint64_t below_zero;  // how far
    std::uint64_t largest;
};

Whole whole_kind(Kind kind) {
    switch (kind) {
        case Kind::u8: return {"u8", 0, 0xFF};
        case Kind::u16: return {"u16", 0, 0xFFFF};
        case Kind::u32: return {"u32", 0, 0xFFFF'FFFF};
        case Kind::u64: return {"u64", 0, 0xFFFF'FFFF'FFFF'FFFF};
        case Kind::i8: return {"i8", 0x80, 0x7F};
        case Kind::i16: return {"i16", 0x8000, 0x7FFF};
        case Kind::i32: return {"i32", 0x8000'0000, 0x7FFF'FFFF};
        default: return {"i64", 0x8000'0000'0000'0000, 0x7FFF'FFFF'FFFF'FFFF};
    }
}

std::string written(const Number& number) { return (number.negative ? "-" : "") + number.digits; }

}  // namespace

std::expected<std::uint64_t, std::string> whole_of(const Number& number, Kind kind) {
    if (!number.whole) return std::unexpected("Expected integer, found " + written(number));
    const auto [suffix, below_zero, largest] = whole_kind(kind);
    if (!number.suffix.empty() && number.suffix != suffix)
        return std::unexpected("Expected integer of type `" + std::string(suffix) + "`, found one of type `" +
                               std::string(number.suffix) + '`');

    std::uint64_t value = 0;
    const char* end = number.digits.data() + number.digits.size();
    const auto [stop, fault] = std::from_chars(number.digits.data(), end, value, number.base);
    if (fault == std::errc::invalid_argument || stop != end) return std::unexpected("Expected integer");
    if (fault != std::errc{} || value > (number.negative ? below_zero : largest)) {
        const std::string lowest = (below_zero ? "-" : "") + std::to_string(below_zero);
        return std::unexpected("Integer " + written(number) + " is out of bounds, from " + lowest + " to " +
                               std::to_string(largest));
    }
    return number.negative ? 0 - value : value;
}

template <class Real>
std::expected<Real, std::string> real_of(const Number& number) {
    const auto sign = [&](Real value) { return number.negative ? -value : value; };
    if (number.digits == "inf") return sign(std::numeric_limits<Real>::infinity());
    if (number.digits == "NaN") return std::numeric_limits<Real>::quiet_NaN();
    const std::string_view own_suffix = sizeof(Real) == 4 ? "f32" : "f64";
    if (number.base != 10 || (!number.suffix.empty() && number.suffix != own_suffix))
        return std::unexpected("Expected float");

    Real value = 0;
    const char* end = number.digits.data() + number.digits.size();
    const auto [stop, fault] = std::from_chars(number.digits.data(), end, value);
    if (stop != end) return std::unexpected("Expected float, found " + written(number));
    if (fault != std::errc{}) return std::unexpected("Float " + written(number) + " is out of bounds");
    return sign(value);
}

template std::expected<float, std::string> real_of<float>(const Number&);
template std::expected<double, std::string> real_of<double>(const Number&);

}  // namespace qv_base::ron
