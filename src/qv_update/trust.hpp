#pragma once

#include <cstdint>
#include <optional>
#include <sodium/crypto_hash_sha256.h>
#include <string>
#include <string_view>
#include <vector>

// The checks that a package must pass both in the game and in the program that runs as root.
namespace qv_update {

inline constexpr std::uint64_t largest_package = 2147483648;  // bytes

// "1.10.2" as its numbers; none: not a version.
std::optional<std::vector<std::uint64_t>> parse_version(std::string_view text);

// 1.10 is newer than 1.9, and 1.2.0 is no newer than 1.2. An invalid version is neither newer nor older than any.
bool is_newer(std::string_view current, std::string_view candidate);

enum class SignatureCheck { good, unsigned_, wrong };

// `signatures`: Ed25519 in base64, separated by spaces, so that a key can be replaced; one must match. They sign the
// line "quarvel debian-x64 1.2.0 26401620 SHA256" including its line feed.
SignatureCheck verify_signature(std::string_view signatures, std::string_view key, std::string_view package,
                                std::string_view version, std::uint64_t size, std::string_view sha256);

// An incremental SHA-256.
class Sha256 {
  public:
    Sha256();
    void feed(const void* bytes, std::size_t count);
    std::string finish();  // 64 lower-case hex digits

  private:
    crypto_hash_sha256_state state_;
};

}  // namespace qv_update
