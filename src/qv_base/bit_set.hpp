#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>

#include "qv_base/fields.hpp"

namespace qv_base {

// A set of small numbers below `limit`: rooms, fighters. for (auto room : set) walks them in ascending order.
template <std::size_t limit>
struct BitSet {
    std::array<std::uint64_t, (limit + 63) / 64> words{};

    constexpr bool has(std::size_t i) const { return i < limit && (words[i / 64] >> (i % 64) & 1) != 0; }
    constexpr void add(std::size_t i) { words[i / 64] |= std::uint64_t{1} << (i % 64); }
    constexpr void remove(std::size_t i) { words[i / 64] &= ~(std::uint64_t{1} << (i % 64)); }
    constexpr void set(std::size_t i, bool in) { in ? add(i) : remove(i); }
    constexpr void clear() { words = {}; }

    constexpr bool empty() const { return *this == BitSet{}; }
    constexpr std::size_t size() const {
        std::size_t count = 0;
        for (auto word : words) count += static_cast<std::size_t>(std::popcount(word));
        return count;
    }

    friend constexpr bool operator==(const BitSet&, const BitSet&) = default;
    constexpr BitSet& operator|=(const BitSet& other) {
        for (std::size_t i = 0; i < words.size(); ++i) words[i] |= other.words[i];
        return *this;
    }
    constexpr BitSet& operator&=(const BitSet& other) {
        for (std::size_t i = 0; i < words.size(); ++i) words[i] &= other.words[i];
        return *this;
    }
    friend constexpr BitSet operator|(BitSet a, const BitSet& b) { return a |= b; }
    friend constexpr BitSet operator&(BitSet a, const BitSet& b) { return a &= b; }

    struct Iterator {
        const BitSet* set;
        std::size_t word;
        std::uint64_t left;

        constexpr std::size_t operator*() const { return word * 64 + static_cast<std::size_t>(std::countr_zero(left)); }
        constexpr Iterator& operator++() {
            left &= left - 1;
            return skip_empty();
        }
        constexpr Iterator& skip_empty() {
            while (left == 0 && ++word < set->words.size()) left = set->words[word];
            return *this;
        }
        constexpr bool operator==(const Iterator& other) const { return word == other.word && left == other.left; }
    };
    constexpr Iterator begin() const { return Iterator{this, 0, words[0]}.skip_empty(); }
    constexpr Iterator end() const { return {this, words.size(), 0}; }
};

template <std::size_t limit>
struct Container<BitSet<limit>> {
    static consteval Type describe() { return type_of<decltype(BitSet<limit>::words)>; }
};

}  // namespace qv_base
