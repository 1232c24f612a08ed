#include "qv_update/release.hpp"

#include <algorithm>
#include <cstdlib>
#include <fmt/format.h>

#include "qv_base/build.hpp"
#include "qv_base/table.hpp"
#include "qv_base/text.hpp"
#include "qv_update/description.hpp"
#include "qv_update/trust.hpp"

namespace qv_update {

namespace {

struct Kind {
    std::string_view name, suffix;
};
constexpr qv_base::Table<PackageKind, Kind> kinds{
    {{"debian", ".deb"}, {"fedora", ".rpm"}, {"archlinux", ".pkg.tar.zst"}, {"windows", ".exe"}, {"android", ".apk"}}};

#if defined(__x86_64__)
constexpr std::string_view processor = "x86_64", architecture = "x64";
#elif defined(__aarch64__)
constexpr std::string_view processor = "aarch64", architecture = "arm64";
#elif defined(__arm__)
constexpr std::string_view processor = "arm", architecture = "armv7";
#else
constexpr std::string_view processor = "this processor", architecture = "";
#endif

constexpr std::string_view file = "latest.json";

const Kind& row(PackageKind kind) { return kinds[kind]; }

std::optional<std::string> variable(const char* name) {
    const char* value = std::getenv(name);
    const std::string_view text = value ? qv_base::trimmed(value) : "";
    return text.empty() || qv_base::utf8_fault(text) ? std::nullopt : std::optional<std::string>(text);
}

bool all_of(std::string_view text, auto&& fits) { return std::ranges::all_of(text, fits); }
bool digit(char c) { return c >= '0' && c <= '9'; }
bool letter_or_digit(char c) { return digit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool hex_digit(char c) { return digit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }

std::string_view authority_of(std::string_view rest) { return rest.substr(0, rest.find_first_of("/?#")); }

struct Host {
    std::string_view name, port;
    bool has_port = false, bracketed = false;
};

std::optional<Host> split_host(std::string_view authority) {
    Host host{.bracketed = authority.starts_with('[')};
    const std::size_t end = authority.find(host.bracketed ? ']' : ':');
    if (host.bracketed && end == authority.npos) return std::nullopt;
    host.name = authority.substr(host.bracketed, end - host.bracketed);
    const std::string_view rest = end == authority.npos ? "" : authority.substr(end + host.bracketed);
    if (rest.empty()) return host;
    if (rest.front() != ':') return std::nullopt;
    host.has_port = true;
    host.port = rest.substr(1);
    return host;
}

bool is_valid(const Host& host) {
    if (host.has_port && (host.port.empty() || host.port.size() > 5 || !all_of(host.port, digit))) return false;
    if (host.bracketed)
        return host.name.contains(':') &&
               all_of(host.name, [](char c) { return hex_digit(c) || c == ':' || c == '.'; });
    return !host.name.empty() && host.name.front() != '-' && host.name.front() != '.' &&
           all_of(host.name, [](char c) { return letter_or_digit(c) || c == '-' || c == '.'; });
}

bool is_loopback(const Host& host) {
    if (host.name == "localhost" || host.name == "::1") return true;
    const auto numbers = host.name.size() <= 15 ? parse_version(host.name) : std::nullopt;
    return numbers && numbers->size() == 4 && numbers->front() == 127 &&
           std::ranges::all_of(*numbers, [](std::uint64_t number) { return number <= 255; });
}

// Hides the user name and password that an address may contain.
std::string without_user(std::string_view address) {
    const std::size_t scheme = address.find("://");
    const std::size_t begin = scheme == address.npos ? 0 : scheme + 3;
    const std::size_t at = authority_of(address.substr(begin)).rfind('@');
    if (at == address.npos) return std::string(address);
    return fmt::format("{}***{}", address.substr(0, begin), address.substr(begin + at));
}

bool is_plain_name(std::string_view name) {
    return !name.empty() && name.size() <= 200 && letter_or_digit(name.front()) &&
           all_of(name, [](char c) { return letter_or_digit(c) || std::string_view("%+-._~").contains(c); });
}

std::optional<std::string> folder_of(std::string_view host) {
    const auto folder = host.empty() ? std::nullopt : normalize_folder(fmt::format("https://{}/downloads", host));
    return folder;
}

}  // namespace

std::string Plan::package() const { return fmt::format("{}-{}", row(kind).name, architecture); }

Overrides environment_overrides() {
    return {.package = variable("QUARVEL_PACKAGE"),
            .folder = variable("QUARVEL_UPDATE_URL"),
            .version = variable("QUARVEL_UPDATE_VERSION"),
            .dry_run = variable("QUARVEL_UPDATE_DRY_RUN") == "1"};
}

std::expected<Plan, std::string> plan_for(std::optional<std::string> package, const Overrides& overrides) {
    using namespace qv_base::build;
    return plan_for(std::move(package), overrides, version, online_host, update_key);
}

std::expected<Plan, std::string> plan_for(std::optional<std::string> package, const Overrides& overrides,
                                          std::string_view version, std::string_view host, std::string_view key) {
    if (overrides.package) package = overrides.package;
    if (!package) return std::unexpected("no package file (a portable copy): no updates");
    const std::string_view name = qv_base::trimmed(*package);
    const auto kind = std::ranges::find(kinds, name, &Kind::name);
    if (kind == kinds.end())
        return std::unexpected(fmt::format("unknown kind of package {}: no updates", escaped(name)));
    if (architecture.empty()) return std::unexpected(fmt::format("no packages for {}: no updates", processor));

    Plan plan{.kind = static_cast<PackageKind>(kind - kinds.begin()),
              .version = std::string(version),
              .key = std::string(key),
              .dry_run = overrides.dry_run};
    if (overrides.version && parse_version(*overrides.version))
        plan.version = *overrides.version;
    else if (overrides.version)
        plan.notes.push_back(
            fmt::format("QUARVEL_UPDATE_VERSION {} is not a version, ignored", escaped(*overrides.version)));

    auto folder = folder_of(host);
    if (overrides.folder) {
        const auto wished = normalize_folder(*overrides.folder);
        const std::string named = fmt::format("QUARVEL_UPDATE_URL {} is not https", without_user(*overrides.folder));
        if (!wished && !folder) return std::unexpected(named + ": no updates");
        if (!wished) plan.notes.push_back(named + ", ignored");
        if (wished) folder = wished;
    }
    if (!folder) return std::unexpected("no update folder: no updates");
    if (key.empty()) return std::unexpected("no update key: no updates");
    plan.folder = std::move(*folder);
    return plan;
}

std::optional<std::string> normalize_folder(std::string_view text) {
    text = qv_base::trimmed(text);
    while (text.ends_with('/')) text.remove_suffix(1);
    const bool https = text.starts_with("https://");
    if (!https && !text.starts_with("http://")) return std::nullopt;
    const std::string_view rest = text.substr(https ? 8 : 7);
    if (!all_of(text, [](char c) { return c >= '!' && c <= '~' && c != '\\' && c != '?' && c != '#'; }))
        return std::nullopt;
    const auto host = split_host(authority_of(rest));
    if (!host || !is_valid(*host) || (!https && !is_loopback(*host))) return std::nullopt;
    return std::string(text);
}

std::expected<std::optional<Release>, std::string> read_release(std::string_view description, const Plan& plan) {
    const auto refuse = [](std::string why) { return std::unexpected(fmt::format("{} {}", file, why)); };
    if (description.size() > largest_description) return refuse(fmt::format("is {} bytes long", description.size()));
    auto read = read_description(description, plan.package());
    if (!read) return refuse("is not valid: " + read.error());
    if (read->app != "quarvel") return refuse(fmt::format("is of {}, not of quarvel", escaped(read->app)));
    if (!read->entry) return std::nullopt;

    Entry& entry = *read->entry;
    if (!parse_version(entry.version)) return refuse("offers version " + escaped(entry.version));
    if (!is_newer(plan.version, entry.version)) return std::nullopt;
    if (!is_plain_name(entry.name)) return refuse("offers the file " + escaped(entry.name));
    if (!entry.name.ends_with(row(plan.kind).suffix))
        return refuse(fmt::format("offers the file {} of another package type", escaped(entry.name)));
    if (entry.sha256.size() != 64 || !all_of(entry.sha256, hex_digit)) return refuse("has no SHA-256 for the package");
    entry.sha256 = qv_base::lowered(entry.sha256);
    if (entry.size == 0) return refuse("has no size for the package");
    if (entry.size > largest_package)
        return refuse(fmt::format("offers {} bytes, more than {}", entry.size, largest_package));

    std::string_view signatures = qv_base::trimmed(entry.signatures);
    if (signatures.size() > 4096) signatures = "";
    switch (verify_signature(signatures, plan.key, plan.package(), entry.version, entry.size, entry.sha256)) {
        case SignatureCheck::unsigned_: return std::unexpected("the release is not signed");
        case SignatureCheck::wrong: return std::unexpected("the release signature does not match");
        case SignatureCheck::good: break;
    }
    return Release{.version = std::move(entry.version),
                   .name = entry.name,
                   .url = fmt::format("{}/{}", plan.folder, entry.name),
                   .sha256 = std::move(entry.sha256),
                   .signature = std::string(signatures),
                   .size = entry.size};
}

std::string escaped(std::string_view text) {
    std::string line;
    for (const char c : text.substr(0, 40)) {
        if (c >= ' ' && c <= '~' && c != '\\')
            line += c;
        else
            fmt::format_to(std::back_inserter(line), "\\x{:02x}", static_cast<unsigned char>(c));
    }
    return line;
}

}  // namespace qv_update
