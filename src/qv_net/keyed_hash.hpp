#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <optional>

namespace qv_net {

using Key = std::array<std::uint64_t, 2>;

// Numbers that nobody can predict without the key: cookies, tokens, room codes, the secrets of seats.
class KeyedHash {
  public:
    // Without a key it draws a random one. With a given key a server's run can be reproduced exactly.
    explicit KeyedHash(const std::optional<Key>& key);

    std::uint64_t operator()(std::initializer_list<std::uint64_t> words) const;

  private:
    Key key_{};
};

}  // namespace qv_net
