#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace qv_base {

// The step of a SplitMix64 counter: its n-th output for a seed is mix64(seed + n * splitmix_step).
inline constexpr std::uint64_t splitmix_step = 0x9E3779B97F4A7C15;

constexpr std::uint64_t mix64(std::uint64_t z) {
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EB;
    return z ^ (z >> 31);
}

// FNV-1a, 64 bits wide, fed byte by byte.
struct Fnv1a {
    static constexpr std::uint64_t prime = 0x100000001B3;

    std::uint64_t value = 0xCBF29CE484222325;

    constexpr void byte(std::uint8_t b) { value = (value ^ b) * prime; }

    // Records are mostly zeros, and four of them take a single multiplication.
    constexpr void bytes(std::span<const std::uint8_t> all) {
        constexpr std::uint64_t prime_4 = prime * prime * prime * prime;
        for (; all.size() >= 4; all = all.subspan(4)) {
            if ((all[0] | all[1] | all[2] | all[3]) == 0)
                value *= prime_4;
            else
                for (std::size_t i = 0; i < 4; ++i) byte(all[i]);
        }
        for (auto b : all) byte(b);
    }
};

}  // namespace qv_base
