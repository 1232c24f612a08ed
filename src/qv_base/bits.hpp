#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <iterator>
#include <span>
#include <type_traits>

#include "qv_base/invariant.hpp"

namespace qv_base {

// A set of the numbers 0 to N - 1, or of ids (id.hpp), iterated in ascending order: for (auto fighter : fighters) …
template <std::size_t N, class Member = std::conditional_t<N <= 256, std::uint8_t, std::uint16_t>>
struct BitSet {
    static_assert(N % 64 == 0 && N <= 65536);
    using value_type = Member;
    using Asked = std::conditional_t<std::is_integral_v<Member>, std::size_t, Member>;

    std::array<std::uint64_t, N / 64> words{};

    constexpr BitSet() = default;
    constexpr BitSet(std::initializer_list<value_type> numbers) {
        for (auto number : numbers) add(number);
    }

    constexpr bool has(Asked member) const { return words[word_of(member)] >> (member % 64) & 1; }
    constexpr void add(Asked member) { words[word_of(member)] |= std::uint64_t{1} << (member % 64); }
    constexpr void remove(Asked member) { words[word_of(member)] &= ~(std::uint64_t{1} << (member % 64)); }

    constexpr bool empty() const { return *this == BitSet{}; }
    constexpr std::size_t size() const {
        std::size_t count = 0;
        for (auto word : words) count += static_cast<std::size_t>(std::popcount(word));
        return count;
    }
    constexpr bool intersects(const BitSet& other) const { return !(*this & other).empty(); }
    constexpr bool contains(const BitSet& other) const { return (other - *this).empty(); }

    constexpr BitSet& operator|=(const BitSet& other) {
        for (std::size_t i = 0; i < words.size(); ++i) words[i] |= other.words[i];
        return *this;
    }
    constexpr BitSet& operator&=(const BitSet& other) {
        for (std::size_t i = 0; i < words.size(); ++i) words[i] &= other.words[i];
        return *this;
    }
    constexpr BitSet& operator-=(const BitSet& other) {
        for (std::size_t i = 0; i < words.size(); ++i) words[i] &= ~other.words[i];
        return *this;
    }
    friend constexpr BitSet operator|(BitSet a, const BitSet& b) { return a |= b; }
    friend constexpr BitSet operator&(BitSet a, const BitSet& b) { return a &= b; }
    friend constexpr BitSet operator-(BitSet a, const BitSet& b) { return a -= b; }
    friend constexpr bool operator==(const BitSet&, const BitSet&) = default;

    // Number n is bit n % 8 of byte n / 8.
    std::array<std::uint8_t, N / 8> bytes() const { return std::bit_cast<std::array<std::uint8_t, N / 8>>(words); }
    static BitSet from_bytes(std::span<const std::uint8_t, N / 8> bytes) {
        BitSet set;
        std::memcpy(set.words.data(), bytes.data(), bytes.size());
        return set;
    }

    struct Iterator {
        using value_type = BitSet::value_type;
        using difference_type = std::ptrdiff_t;

        const BitSet* set = nullptr;
        std::size_t word = 0;
        std::uint64_t rest = 0;  // the numbers of this word that are still to come

        constexpr void skip_empty_words() {
            while (rest == 0 && ++word < N / 64) rest = set->words[word];
        }
        constexpr value_type operator*() const {
            return value_type(word * 64 + static_cast<std::size_t>(std::countr_zero(rest)));
        }
        constexpr Iterator& operator++() {
            rest &= rest - 1;
            skip_empty_words();
            return *this;
        }
        constexpr Iterator operator++(int) {
            auto before = *this;
            ++*this;
            return before;
        }
        friend constexpr bool operator==(const Iterator& a, const Iterator& b) {
            return a.word == b.word && a.rest == b.rest;
        }
    };
    constexpr Iterator begin() const {
        Iterator first{this, 0, words[0]};
        first.skip_empty_words();
        return first;
    }
    constexpr Iterator end() const { return {this, N / 64, 0}; }

  private:
    static constexpr std::size_t word_of(std::size_t number) {
        invariant(number < N, "a number lies within its set");
        return number / 64;
    }
};

static_assert(std::endian::native == std::endian::little);
static_assert(std::is_trivially_copyable_v<BitSet<256>>);
static_assert(std::forward_iterator<BitSet<256>::Iterator>);

}  // namespace qv_base
