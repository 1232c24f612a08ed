#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <optional>
#include <type_traits>

#include "qv_base/bytes.hpp"
#include "qv_cube/move.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fighter_parts.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/struck.hpp"
#include "qv_sim/state/soundness.hpp"

// Records of the network with a fixed layout. A layout is one function over a `Wire`, which either writes the fields
// that it is given or reads them:
//
//     void lay_out(Wire& wire, Turret& turret) {
//         wire.fighter(turret.owner);
//         wire.vector(turret.point);
//     }
//
// When reading, a wire fails at the first invalid value and returns zeros from then on; check `ok` once, at the end.
namespace qv_sim::state {

using PackedDirection = std::array<std::int16_t, 2>;
PackedDirection pack_direction(Vec3 direction);
Vec3 unpack_direction(PackedDirection packed);

class Wire {
  public:
    static Wire writing(qv_base::Bytes& out) { return Wire(&out, {}, {}); }
    static Wire reading(std::span<const std::uint8_t> in, const Limits& limits) { return Wire(nullptr, in, limits); }

    bool reads() const { return !out_; }
    bool ok() const { return reader_.ok(); }
    bool done() const { return ok() && reader_.rest().empty(); }
    void require(bool holds) {
        if (!holds) reader_.fail(qv_base::ByteFault::refused);
    }
    template <class T>
    void require_valid(const T& value) {
        if (reads()) require(is_valid(limits_, value));
    }

    // Numbers as they are in memory.
    template <class T>
    void fixed(T& value) {
        if (reads())
            value = reader_.fixed<T>();
        else
            qv_base::ByteWriter{*out_}.fixed(value);
    }
    template <class Thing, class Number>
    void fixed(qv_base::Id<Thing, Number>& id) {
        fixed(id.value);
    }
    void fixed(Rounds& value) {
        fixed(value.loaded);
        fixed(value.reserve);
    }
    // A number that the match keeps in a smaller or larger type.
    template <class As, class T>
    void as(T& value) {
        As number = static_cast<As>(value);
        fixed(number);
        if (!reads()) return;
        value = static_cast<T>(number);
        require(static_cast<As>(value) == number);
    }
    void flag(bool& value) { as<std::uint8_t>(value); }
    // An enumeration with a field list.
    template <class E>
    void kind(E& value) {
        auto number = static_cast<std::uint8_t>(value);
        fixed(number);
        if (!reads()) return;
        require(!qv_base::type_of<E>.enumeration->name_of(number).empty());
        if (ok()) value = static_cast<E>(number);
    }
    // Up to eight flags in one byte, the first in the lowest bit. Bits without a flag stay 0.
    void bits(std::initializer_list<bool*> flags);
    // The same for optional values: whether each is there. Their values follow later, by optional().
    template <class... T>
    void presence(std::optional<T>&... values) {
        std::array<bool, sizeof...(T)> present{values.has_value()...};
        std::size_t at = 0;
        std::uint8_t byte = 0;
        for (std::size_t i = 0; i < present.size(); ++i) byte |= static_cast<std::uint8_t>(present[i] << i);
        fixed(byte);
        if (!reads()) return;
        require(byte >> sizeof...(T) == 0);
        (set_presence(values, byte >> at++ & 1), ...);
    }
    // An absent value is written as zeros.
    template <class T>
    void optional(std::optional<T>& value) {
        T held = value.value_or(T{});
        fixed(held);
        if (!reads()) return;
        if (value)
            value = held;
        else
            require(held == T{});
    }

    // Number + 1, or 0 for none, in the low five bits of a byte, with `flags` above. Returns the flags; only those in
    // `allowed` may be set.
    template <class E>
    std::uint8_t kind_and_flags(std::optional<E>& kind, std::uint8_t allowed, std::uint8_t flags = 0) {
        constexpr std::uint8_t kind_bits = 0x1F;
        auto byte = static_cast<std::uint8_t>((kind ? static_cast<std::uint8_t>(*kind) + 1 : 0) | flags);
        fixed(byte);
        if (!reads()) return flags;
        const std::uint8_t number = byte & kind_bits;
        require(number == 0 || !qv_base::type_of<E>.enumeration->name_of(number - 1u).empty());
        flags = byte & static_cast<std::uint8_t>(~kind_bits);
        require((flags & ~allowed) == 0);
        kind.reset();
        if (number > 0) kind = static_cast<E>(number - 1);
        return flags;
    }

    // A layout of variable size, padded with zeros to `size`.
    template <class Layout>
    void padded(std::size_t size, const Layout& layout) {
        if (reads()) {
            auto inner = reading(reader_.take(size), limits_);
            layout(inner);
            require(inner.ok() && std::ranges::none_of(inner.reader_.rest(), [](auto byte) { return byte != 0; }));
            return;
        }
        const std::size_t end = out_->size() + size;
        layout(*this);
        out_->resize(end);
    }

    // A layout of variable size, prefixed with its size as one byte.
    template <class Layout>
    void length_prefixed(const Layout& layout) {
        std::uint8_t size = 0;
        const std::size_t start = reads() ? 0 : out_->size();
        fixed(size);
        if (reads()) {
            auto inner = reading(reader_.take(size), limits_);
            layout(inner);
            return require(inner.done());
        }
        layout(*this);
        (*out_)[start] = static_cast<std::uint8_t>(out_->size() - start - 1);
    }

    void number(float& value);  // finite
    void vector(Vec3& value);
    void hundredths(Vec3& value);       // within ±327.67
    void direction(Vec3& value);        // a unit vector in four bytes
    void tenths(Vec3& value);           // three bytes, within ±12.7
    void hundredths(float& value);      // 0 to 655.35
    void unit_component(float& value);  // -1 to 1

    void fighter(FighterId& value);  // one of the match
    void optional_fighter(std::optional<FighterId>& value);
    void room(Room& value);
    void move(qv_cube::Move& value);
    void fighters(FighterSet& value);  // 32 bytes
    void cause(Cause& value);
    void struck(Struck& value);
    void shield(Shield& value);

    std::uint8_t next() const { return reader_.rest().empty() ? 0 : reader_.rest().front(); }  // still to be read

  private:
    Wire(qv_base::Bytes* out, std::span<const std::uint8_t> in, const Limits& limits)
        : out_(out), reader_(in), limits_(limits) {}

    template <class T>
    static void set_presence(std::optional<T>& value, bool present) {
        if (!present)
            value.reset();
        else if (!value)
            value.emplace();
    }

    qv_base::Bytes* out_;
    qv_base::ByteReader reader_;
    Limits limits_;
};

// Whole records by their layout: written, written in a known size, and read onto `record`.
template <class Record, class Layout>
qv_base::Bytes write_record(Record record, const Layout& lay_out) {
    qv_base::Bytes bytes;
    bytes.reserve(256);
    auto wire = Wire::writing(bytes);
    lay_out(wire, record);
    return bytes;
}

template <std::size_t size, class Record, class Layout>
std::array<std::uint8_t, size> write_record(const Record& record, const Layout& lay_out) {
    const auto bytes = write_record(record, lay_out);
    qv_base::invariant(bytes.size() == size, "a record has its size");
    std::array<std::uint8_t, size> fixed;
    std::ranges::copy(bytes, fixed.begin());
    return fixed;
}

template <class Record, class Layout>
std::optional<Record> read_record(std::span<const std::uint8_t> bytes, const Limits& limits, Record record,
                                  const Layout& lay_out) {
    auto wire = Wire::reading(bytes, limits);
    lay_out(wire, record);
    if (!wire.done()) return std::nullopt;
    return record;
}

}  // namespace qv_sim::state
