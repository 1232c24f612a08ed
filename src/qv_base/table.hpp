#pragma once

#include <array>
#include <cstddef>
#include <utility>

#include "qv_base/count.hpp"

namespace qv_base {

// A row for each value of an enumeration, in their order: `Table<Weapon, Kick> kicks{{…}}` is read as `kicks[weapon]`.
// It doesn't compile while a value has none.
template <class Key, class Row>
class Table {
  public:
    template <std::size_t count>
    constexpr Table(const Row (&rows)[count]) : Table(rows, std::make_index_sequence<count>()) {
        static_assert(count == count_of<Key>(), "a row for each value");
    }

    constexpr const Row& operator[](Key key) const { return rows_[static_cast<std::size_t>(key)]; }
    // All rows, as of an array.
    constexpr auto begin() const { return rows_.begin(); }
    constexpr auto end() const { return rows_.end(); }
    constexpr const Row* data() const { return rows_.data(); }
    constexpr std::size_t size() const { return rows_.size(); }

  private:
    template <std::size_t... numbers>
    constexpr Table(const Row (&rows)[sizeof...(numbers)], std::index_sequence<numbers...>) : rows_{rows[numbers]...} {}

    std::array<Row, count_of<Key>()> rows_;
};

}  // namespace qv_base
