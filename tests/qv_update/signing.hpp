#pragma once

#include <array>
#include <fmt/format.h>
#include <sodium.h>
#include <string>
#include <string_view>

namespace qv_update {

inline std::string base64(const void* bytes, std::size_t count) {
    std::string text(sodium_base64_ENCODED_LEN(count, sodium_base64_VARIANT_ORIGINAL), '\0');
    sodium_bin2base64(text.data(), text.size(), static_cast<const unsigned char*>(bytes), count,
                      sodium_base64_VARIANT_ORIGINAL);
    text.pop_back();
    return text;
}

// The public half of this key is in build_of_tests.cpp.
constexpr std::array<unsigned char, 32> seed_of_tests = [] {
    std::array<unsigned char, 32> seed{};
    seed.fill('q');
    return seed;
}();

inline std::string signature_of(std::string_view line, std::array<unsigned char, 32> seed = seed_of_tests) {
    std::array<unsigned char, crypto_sign_PUBLICKEYBYTES> open{};
    std::array<unsigned char, crypto_sign_SECRETKEYBYTES> secret{};
    crypto_sign_seed_keypair(open.data(), secret.data(), seed.data());
    std::array<unsigned char, crypto_sign_BYTES> signature{};
    crypto_sign_detached(signature.data(), nullptr, reinterpret_cast<const unsigned char*>(line.data()), line.size(),
                         secret.data());
    return base64(signature.data(), signature.size());
}

// The same key as openssl reads it.
inline std::string key_file() {
    std::string der = "\x30\x2e\x02\x01";
    der += std::string("\0\x30\x05\x06\x03\x2b\x65\x70\x04\x22\x04\x20", 12);
    der.append(seed_of_tests.begin(), seed_of_tests.end());
    return fmt::format("-----BEGIN PRIVATE KEY-----\n{}\n-----END PRIVATE KEY-----\n", base64(der.data(), der.size()));
}

}  // namespace qv_update
