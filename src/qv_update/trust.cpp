#include "qv_update/trust.hpp"

#include <algorithm>
#include <array>
#include <charconv>
#include <fmt/format.h>
#include <ranges>
#include <sodium.h>

namespace qv_update {

namespace {

template <std::size_t size>
std::optional<std::array<unsigned char, size>> from_base64(std::string_view text) {
    std::array<unsigned char, size> bytes{};
    std::size_t length = 0;
    const int fault = sodium_base642bin(bytes.data(), bytes.size(), text.data(), text.size(), nullptr, &length, nullptr,
                                        sodium_base64_VARIANT_ORIGINAL);
    return fault == 0 && length == size ? std::optional(bytes) : std::nullopt;
}

}  // namespace

std::optional<std::vector<std::uint64_t>> parse_version(std::string_view text) {
    std::vector<std::uint64_t> numbers;
    for (const auto part : std::views::split(text, '.')) {
        const std::string_view digits(part.begin(), part.end());
        const bool plain = !digits.empty() && digits.find_first_not_of("0123456789") == digits.npos;
        std::uint64_t number = 0;
        if (!plain || std::from_chars(digits.begin(), digits.end(), number).ec != std::errc{}) return std::nullopt;
        numbers.push_back(number);
    }
    return numbers.empty() ? std::nullopt : std::optional(std::move(numbers));
}

bool is_newer(std::string_view current, std::string_view candidate) {
    auto old = parse_version(current), offered = parse_version(candidate);
    if (!old || !offered) return false;
    const std::size_t parts = std::max(old->size(), offered->size());
    old->resize(parts);
    offered->resize(parts);
    return *offered > *old;
}

SignatureCheck verify_signature(std::string_view signatures, std::string_view key, std::string_view package,
                                std::string_view version, std::uint64_t size, std::string_view sha256) {
    if (signatures.empty()) return SignatureCheck::unsigned_;
    const auto public_key = from_base64<crypto_sign_PUBLICKEYBYTES>(key);
    if (!public_key) return SignatureCheck::wrong;
    const std::string line = fmt::format("quarvel {} {} {} {}\n", package, version, size, sha256);
    for (const auto part : std::views::split(signatures, ' ')) {
        const auto signature = from_base64<crypto_sign_BYTES>(std::string_view(part.begin(), part.end()));
        if (signature &&
            crypto_sign_verify_detached(signature->data(), reinterpret_cast<const unsigned char*>(line.data()),
                                        line.size(), public_key->data()) == 0)
            return SignatureCheck::good;
    }
    return SignatureCheck::wrong;
}

Sha256::Sha256() { crypto_hash_sha256_init(&state_); }

void Sha256::feed(const void* bytes, std::size_t count) {
    crypto_hash_sha256_update(&state_, static_cast<const unsigned char*>(bytes), count);
}

std::string Sha256::finish() {
    std::array<unsigned char, crypto_hash_sha256_BYTES> digest{};
    crypto_hash_sha256_final(&state_, digest.data());
    std::string text;
    for (const unsigned char byte : digest) fmt::format_to(std::back_inserter(text), "{:02x}", byte);
    return text;
}

}  // namespace qv_update
