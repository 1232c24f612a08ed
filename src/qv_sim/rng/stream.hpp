#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <limits>

#include "qv_base/hash.hpp"
#include "qv_base/invariant.hpp"

namespace qv_sim::rng {

// The seeded random numbers of a match. A rule makes its own stream on the spot, from the match seed, a domain number
// that no other rule uses and an index, and draws from it in a fixed order. Every draw advances the stream, so a draw
// is made even where its result is not needed.
//
// Underneath is a 128-bit linear congruential generator. Its halves are xored, and the result rotated (PCG XSL RR).
struct Stream {
    static constexpr Stream from_seed(std::uint64_t seed, std::uint64_t n) {
        return Stream(qv_base::mix64(seed + n * qv_base::splitmix_step));
    }
    static constexpr Stream keyed(std::uint64_t seed, std::uint64_t domain, std::uint64_t index) {
        return from_seed(qv_base::mix64(seed + domain * qv_base::splitmix_step), index + 1);
    }
    static constexpr Stream seeded(std::uint64_t seed, std::uint32_t a, std::uint8_t b) {
        return keyed(seed, 5, std::uint64_t{a} * 256 + b);
    }

    constexpr std::uint64_t next_u64() {
        step();
        const auto high = static_cast<std::uint64_t>(state_ >> 64);
        const auto low = static_cast<std::uint64_t>(state_);
        return std::rotr(high ^ low, static_cast<int>(high >> 58));
    }

    // 0 to n - 1, each equally likely.
    constexpr std::uint32_t below(std::uint32_t n) {
        qv_base::invariant(n != 0, "Stream::below needs a non-empty range");
        for (;;) {
            const std::uint64_t scaled = (next_u64() >> 32) * n;
            const auto low = static_cast<std::uint32_t>(scaled);
            // Rejects low parts under 2^32 mod n, which would bias the result. The division is rarely needed.
            if (low >= n || low >= (0 - n) % n) return static_cast<std::uint32_t>(scaled >> 32);
        }
    }

    // A multiple of 2^-24 in [0, 1).
    constexpr float unit() { return static_cast<float>(next_u64() >> 40) * 0x1p-24f; }
    constexpr float range(float low, float high) { return (high - low) * unit() + low; }
    constexpr bool coin() { return next_u64() >> 63 != 0; }

    // Any element of a list, each equally likely.
    template <class List>
    constexpr auto& pick(List&& from) {
        const std::size_t count = std::size(from);
        qv_base::invariant(count <= std::numeric_limits<std::uint32_t>::max(),
                           "Stream::pick: slice longer than u32::MAX");
        qv_base::invariant(count != 0, "Stream::pick needs a non-empty slice");
        return std::data(from)[below(static_cast<std::uint32_t>(count))];
    }

  private:
    __extension__ using Wide = unsigned __int128;

    static constexpr Wide multiplier = Wide{0x2360ED051FC65DA4} << 64 | 0x4385DF649FCCF645;
    static constexpr Wide increment = Wide{0x14057B7EF767814F} << 64 | 0x5851F42D4C957F2D;

    explicit constexpr Stream(std::uint64_t first)
        : state_((Wide{qv_base::mix64(first ^ qv_base::splitmix_step)} << 64 | first) + increment) {
        step();
    }
    constexpr void step() { state_ = state_ * multiplier + increment; }

    Wide state_;
};

}  // namespace qv_sim::rng
