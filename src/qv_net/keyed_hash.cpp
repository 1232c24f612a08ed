#include "qv_net/keyed_hash.hpp"

#include <sodium.h>

#include "qv_base/invariant.hpp"

namespace qv_net {

static_assert(crypto_shorthash_KEYBYTES == sizeof(Key) && crypto_shorthash_BYTES == sizeof(std::uint64_t));

KeyedHash::KeyedHash(const std::optional<Key>& key) {
    qv_base::invariant(sodium_init() >= 0, "the system gives random numbers");
    if (key)
        key_ = *key;
    else
        randombytes_buf(key_.data(), sizeof(key_));
}

std::uint64_t KeyedHash::operator()(std::initializer_list<std::uint64_t> words) const {
    std::uint64_t hash = 0;
    crypto_shorthash(reinterpret_cast<unsigned char*>(&hash), reinterpret_cast<const unsigned char*>(words.begin()),
                     words.size() * sizeof(std::uint64_t), reinterpret_cast<const unsigned char*>(key_.data()));
    return hash;
}

}  // namespace qv_net
