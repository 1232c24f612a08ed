#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>

namespace qv_net {

// Numbers that nobody can foretell without the key: cookies, tokens, room codes, the secrets of seats.
class KeyedHash {
  public:
    // Of a key from the system, or of one that follows from the seed: then a server can be played again exactly.
    KeyedHash(std::uint64_t seed, bool random);

    std::uint64_t operator()(std::initializer_list<std::uint64_t> words) const;

  private:
    std::array<std::uint8_t, 16> key_{};
};

}  // namespace qv_net
