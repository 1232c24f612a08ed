#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "qv_base/id.hpp"

// Numbers as bytes: fixed ones in little-endian order, and varints: groups of seven bits, the lowest first, with the
// top bit set on all but the last.
namespace qv_base {

static_assert(std::endian::native == std::endian::little);

using Bytes = std::vector<std::uint8_t>;

// 0, -1, 1, -2, 2 … become 0, 1, 2, 3, 4 …
template <std::signed_integral T>
constexpr auto zigzag(T value) {
    using U = std::make_unsigned_t<T>;
    return static_cast<U>(static_cast<U>(value) << 1 ^ static_cast<U>(value >> (sizeof(T) * 8 - 1)));
}
template <std::unsigned_integral U>
constexpr auto unzigzag(U value) {
    return static_cast<std::make_signed_t<U>>((value >> 1) ^ (U{0} - (value & 1)));
}

// Appends to `bytes`.
struct ByteWriter {
    Bytes& bytes;

    void raw(const void* data, std::size_t size) {
        const auto* from = static_cast<const std::uint8_t*>(data);
        bytes.insert(bytes.end(), from, from + size);
    }
    template <class T>
    void fixed(T value) {
        static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
        raw(&value, sizeof(T));
    }
    template <class Kind, class Number>
    void fixed(Id<Kind, Number> id) {
        fixed(id.value);
    }
    void varint(std::uint64_t value) {
        for (; value >= 0x80; value >>= 7) bytes.push_back(static_cast<std::uint8_t>(value | 0x80));
        bytes.push_back(static_cast<std::uint8_t>(value));
    }
    template <std::signed_integral T>
    void signed_varint(T value) {
        varint(zigzag(value));
    }
    void text(std::string_view value) {
        varint(value.size());
        raw(value.data(), value.size());
    }
};

enum class ByteFault : std::uint8_t {
    none,
    end,              // the bytes end inside a value
    overlong_varint,  // longer than its value needs; only a strict reader minds
    varint_overflow,  // carries bits above its width
    varint_too_long,  // goes on after its last possible byte
    bad_option,       // neither 0 (absent) nor 1
    bad_boolean,      // neither 0 nor 1
    bad_enumeration,  // a number that names nothing
    bad_text,         // not UTF-8
    refused,          // a value that its own type refuses
};

enum class Varints : std::uint8_t { any_length, shortest };

// Reads untrusted bytes: never past the end, and nothing but zeros after the first fault. So a whole record can be read
// before `fault` is checked once.
class ByteReader {
  public:
    explicit ByteReader(std::span<const std::uint8_t> bytes, Varints varints = Varints::any_length)
        : rest_(bytes), varints_(varints) {}

    bool ok() const { return fault_ == ByteFault::none; }
    ByteFault fault() const { return fault_; }
    std::size_t missing_width() const { return missing_width_; }  // of the value that ran past the end
    std::span<const std::uint8_t> rest() const { return rest_; }
    bool fail(ByteFault fault);  // keeps the first one; returns false

    template <class T>
    T fixed() {
        static_assert(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>);
        T value{};
        if (const auto from = take(sizeof(T)); !from.empty()) std::memcpy(&value, from.data(), sizeof(T));
        return value;
    }
    template <std::unsigned_integral T>
    T varint() {
        return static_cast<T>(varint_of(sizeof(T) * 8));
    }
    template <std::signed_integral T>
    T signed_varint() {
        return unzigzag(varint<std::make_unsigned_t<T>>());
    }
    bool boolean() { return flag(ByteFault::bad_boolean); }
    bool present() { return flag(ByteFault::bad_option); }  // the byte in front of an optional value

    // The next `size` bytes, or none at all when there are fewer.
    std::span<const std::uint8_t> take(std::size_t size);

    // The number of elements that follow, each of at least one byte.
    std::size_t count();
    std::string_view text();

  private:
    std::uint64_t varint_of(int bits);
    bool flag(ByteFault fault);

    std::span<const std::uint8_t> rest_;
    std::size_t missing_width_ = 0;
    Varints varints_;
    ByteFault fault_ = ByteFault::none;
};

}  // namespace qv_base
