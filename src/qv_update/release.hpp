#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Which releases this copy of the program may be offered, and what a server offers. Server, line and disk may lie: only
// the key that the program was built with is believed.
namespace qv_update {

enum class PackageKind : std::uint8_t { debian, fedora, archlinux, windows, android };

struct Plan {
    PackageKind kind{};
    std::string version;             // releases must be newer
    std::string folder;              // where latest.json and the packages lie
    std::string key;                 // whose signature counts
    bool dry_run = false;            // download and check, install nothing
    std::vector<std::string> notes;  // wishes of the environment that can't be fulfilled

    std::string package() const;  // "debian-x64", as latest.json and the signatures name it
};

// What the environment changes: all of it can be tried at home, since a release needs its signature from anywhere.
struct Wishes {
    std::optional<std::string> package, folder, version;
    bool dry_run = false;
};
Wishes wishes_of_environment();

// `package`: what the file beside the program names; none for a portable copy. The error says why there are no updates.
std::expected<Plan, std::string> plan_for(std::optional<std::string> package, const Wishes& wishes);
std::expected<Plan, std::string> plan_for(std::optional<std::string> package, const Wishes& wishes,
                                          std::string_view version, std::string_view host, std::string_view key);

// The address of a folder in its normal form. None: it isn't https (or http of this very machine), or could smuggle
// something into the addresses that are built from it.
std::optional<std::string> normalize_folder(std::string_view text);

// Only `read_release` makes one: signed, newer, for this copy.
struct Release {
    std::string version, name, url, sha256, signature;
    std::uint64_t size = 0;
};

inline constexpr std::uint64_t largest_description = 1048576;  // bytes

// From the text of latest.json. Nothing: it offers nothing newer. The error says why it is refused.
std::expected<std::optional<Release>, std::string> read_release(std::string_view description, const Plan& plan);

// For the log: what somebody else wrote, without a way to break out of its line.
std::string shown(std::string_view text);

}  // namespace qv_update
