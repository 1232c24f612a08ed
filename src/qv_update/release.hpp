#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Which releases this copy of the program accepts, and what a server offers. Server, network and disk may all be
// compromised: only the key that the program was built with is trusted.
namespace qv_update {

enum class PackageKind : std::uint8_t { debian, fedora, archlinux, windows, android };

struct Plan {
    PackageKind kind{};
    std::string version;             // releases must be newer
    std::string folder;              // where latest.json and the packages lie
    std::string key;                 // whose signature counts
    bool dry_run = false;            // download and check, install nothing
    std::vector<std::string> notes;  // for the log: overrides that were ignored, and why

    std::string package() const;  // "debian-x64", as latest.json and the signatures name it
};

// Overrides from the environment, for testing. They are harmless: a release needs its signature anyway.
struct Overrides {
    std::optional<std::string> package, folder, version;
    bool dry_run = false;
};
Overrides environment_overrides();

// `package`: the content of the file "package" next to the program; none for a portable copy. The error says why there
// are no updates.
std::expected<Plan, std::string> plan_for(std::optional<std::string> package, const Overrides& overrides);
std::expected<Plan, std::string> plan_for(std::optional<std::string> package, const Overrides& overrides,
                                          std::string_view version, std::string_view host, std::string_view key);

// Normalises the address of a folder. None: it isn't https (or http on this machine), or could inject something into
// the addresses that are built from it.
std::optional<std::string> normalize_folder(std::string_view text);

// What `read_release` returns is signed, newer, and for this copy.
struct Release {
    std::string version, name, url, sha256, signature;
    std::uint64_t size = 0;
};

inline constexpr std::uint64_t largest_description = 1048576;  // bytes

// Reads the text of latest.json. None: it offers nothing newer. The error says why it is refused.
std::expected<std::optional<Release>, std::string> read_release(std::string_view description, const Plan& plan);

// Shortens and escapes untrusted text for the log, so that it can't break out of its line.
std::string escaped(std::string_view text);

}  // namespace qv_update
