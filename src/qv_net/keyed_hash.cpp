#include "qv_net/keyed_hash.hpp"

#include <cstring>
#include <sodium.h>

#include "qv_base/hash.hpp"
#include "qv_base/invariant.hpp"

namespace qv_net {

static_assert(crypto_shorthash_KEYBYTES == 16 && crypto_shorthash_BYTES == sizeof(std::uint64_t));

KeyedHash::KeyedHash(std::uint64_t seed, bool random) {
    qv_base::invariant(sodium_init() >= 0, "the system gives random numbers");
    if (random) {
        randombytes_buf(key_.data(), key_.size());
        return;
    }
    const std::uint64_t halves[] = {qv_base::mix64(seed + qv_base::splitmix_step),
                                    qv_base::mix64(seed + 2 * qv_base::splitmix_step)};
    std::memcpy(key_.data(), halves, key_.size());
}

std::uint64_t KeyedHash::operator()(std::initializer_list<std::uint64_t> words) const {
    std::uint64_t hash = 0;
    crypto_shorthash(reinterpret_cast<unsigned char*>(&hash), reinterpret_cast<const unsigned char*>(words.begin()),
                     words.size() * sizeof(std::uint64_t), key_.data());
    return hash;
}

}  // namespace qv_net
