#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <optional>

namespace qv_net {

using Key = std::array<std::uint64_t, 2>;

// Numbers that nobody can foretell without the key: cookies, tokens, room codes, the secrets of seats.
class KeyedHash {
  public:
    // None: one from the system. With a key of its own a server can be played again exactly.
    explicit KeyedHash(const std::optional<Key>& key);

    std::uint64_t operator()(std::initializer_list<std::uint64_t> words) const;

  private:
    Key key_{};
};

}  // namespace qv_net
