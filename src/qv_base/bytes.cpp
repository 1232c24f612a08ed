#include "qv_base/bytes.hpp"

#include "qv_base/text.hpp"

namespace qv_base {

bool ByteReader::fail(ByteFault fault) {
    if (ok()) fault_ = fault;
    rest_ = {};
    return false;
}

std::span<const std::uint8_t> ByteReader::take(std::size_t size) {
    if (size > rest_.size()) {
        if (ok()) missing_width_ = size;
        fail(ByteFault::end);
        return {};
    }
    const auto taken = rest_.first(size);
    rest_ = rest_.subspan(size);
    return taken;
}

std::uint64_t ByteReader::varint_of(int bits) {
    std::uint64_t value = 0;
    for (int shift = 0;; shift += 7) {
        const auto next = take(1);
        if (next.empty()) return 0;
        const std::uint64_t group = next[0] & 0x7F;
        const bool goes_on = next[0] & 0x80;
        const int room = bits - shift;  // bits that this group may carry
        if (room < 7 && group >> room != 0) return fail(ByteFault::varint_overflow);
        value |= group << shift;
        if (room <= 7 && goes_on) return fail(ByteFault::varint_too_long);
        if (goes_on) continue;
        if (varints_ == Varints::shortest && shift != 0 && group == 0) return fail(ByteFault::overlong_varint);
        return value;
    }
}

bool ByteReader::flag(ByteFault fault) {
    const auto byte = fixed<std::uint8_t>();
    return byte <= 1 ? byte == 1 : fail(fault);
}

std::size_t ByteReader::count() {
    const auto count = varint<std::uint64_t>();
    if (count <= rest_.size()) return count;
    fail(ByteFault::end);
    return 0;
}

std::string_view ByteReader::text() {
    const auto bytes = take(count());
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (!utf8_fault(text)) return text;
    fail(ByteFault::bad_text);
    return {};
}

}  // namespace qv_base
