#include "qv_update/release.hpp"

#include <gtest/gtest.h>

#include "qv_base/build.hpp"
#include "qv_update/signing.hpp"
#include "qv_update/trust.hpp"

namespace qv_update {

namespace {

const std::string digest(64, 'a');

Plan plan() { return plan_for("debian", {}).value(); }

std::string signed_for(std::string_view version, std::uint64_t size = 500, std::string_view package = "debian-x64") {
    return signature_of(fmt::format("quarvel {} {} {} {}\n", package, version, size, digest));
}

struct Offer {
    std::string version = "1.2.0", name = "quarvel_1.2.0-1_amd64.deb", size = "500", sha256 = digest;
    std::string signature = signed_for("1.2.0");

    std::string json() const {
        return fmt::format(R"({{"app": "quarvel", "updated": null, "packages": {{"fedora-x64": [7], "debian-x64":
            {{"version": "{}", "name": "{}", "size": {}, "sha256": "{}", "date": null, "sig": "{}", "new": {{}}}}}}}})",
                           version, name, size, sha256, signature);
    }
};

// The outcome of a description, in one line.
std::string verdict(std::string_view description) {
    const auto release = read_release(description, plan());
    if (!release) return release.error();
    return *release ? "offers " + (*release)->version : "nothing newer";
}

}  // namespace

TEST(Releases, AreOfferedOnlyWhenSignedNewerAndForThisCopy) {
    const std::array<unsigned char, 32> stranger{};
    const struct {
        Offer offer;
        std::string_view verdict;
    } cases[]{
        {{}, "offers 1.2.0"},
        {{.signature = "AAAA " + signed_for("1.2.0")}, "offers 1.2.0"},
        {{.sha256 = std::string(64, 'A')}, "offers 1.2.0"},
        {{.version = "1.0"}, "nothing newer"},
        {{.version = "1.2.x"}, "latest.json offers version 1.2.x"},
        {{.name = "../q.deb"}, "latest.json offers the file ../q.deb"},
        {{.name = "q.rpm"}, "latest.json offers the file q.rpm of another package type"},
        {{.size = "0"}, "latest.json has no size for the package"},
        {{.size = "2147483649"}, "latest.json offers 2147483649 bytes, more than 2147483648"},
        {{.size = "-1"}, "latest.json is not valid: invalid type: a negative number, expected a whole number"},
        {{.sha256 = digest.substr(1)}, "latest.json has no SHA-256 for the package"},
        {{.signature = ""}, "the release is not signed"},
        {{.signature = std::string(4097, 'A')}, "the release is not signed"},
        {{.signature = signed_for("1.3.0")}, "the release signature does not match"},
        {{.signature = signed_for("1.2.0", 501)}, "the release signature does not match"},
        {{.signature = signed_for("1.2.0", 500, "fedora-x64")}, "the release signature does not match"},
        {{.signature = signature_of(fmt::format("quarvel debian-x64 1.2.0 500 {}\n", digest), stranger)},
         "the release signature does not match"},
    };
    for (const auto& [offer, expected] : cases) EXPECT_EQ(verdict(offer.json()), expected) << offer.json();
}

TEST(Releases, RefuseDescriptionsThatAreSomethingElse) {
    const std::pair<std::string, std::string_view> cases[]{
        {R"({"app": "quarvel", "packages": {}} )", "nothing newer"},
        {R"({"packages": {}})", "latest.json is of , not of quarvel"},
        {R"({"app": "other\n", "packages": {}})", "latest.json is of other\\x0a, not of quarvel"},
        {R"({"app": "quarvel"})", "latest.json is not valid: missing field `packages`"},
        {"[]", "latest.json is not valid: invalid type: a list, expected the object of latest.json"},
        {R"({"packages": {}, "packages": {}})", "latest.json is not valid: duplicate key packages"},
        {R"({"packages": {"a": 1, "a": 2}})", "latest.json is not valid: duplicate package a"},
        {R"({"\u001b[31m\nupdate: 1": 1, "\u001b[31m\nupdate: 1": 1})",
         "latest.json is not valid: duplicate key \\x1b[31m\\x0aupdate: 1"},
        {"{\"app\": \"quarvel; ' x: y", "latest.json is not valid: missing closing quote at line 1 column 24"},
        {R"({"app": "\user"})",
         "latest.json is not valid: syntax error while parsing value - invalid string at line 1 column 12"},
        {"{\"size\": 1e999}", "latest.json is not valid: number overflow parsing at line 1 column 14"},
        {R"({"packages": {"debian-x64": {"size": 1, "size": 1}}})", "latest.json is not valid: duplicate field `size`"},
        {R"({"packages": {"debian-x64": []}})",
         "latest.json is not valid: invalid type: a list, expected struct Entry"},
        {R"({"updated": 5, "packages": {}})", "latest.json is not valid: invalid type: a number, expected a text"},
        {std::string(largest_description + 1, ' '), "latest.json is 1048577 bytes long"},
    };
    for (const auto& [description, expected] : cases) EXPECT_EQ(verdict(description), expected);
    EXPECT_TRUE(verdict("{\"app\": \"quarvel\",\n oops}").starts_with("latest.json is not valid: ")) << "syntax";
    EXPECT_TRUE(verdict("{\"app\": \"quarvel\",\n oops}").contains(" at line 2 column ")) << "syntax";
}

TEST(Releases, AreSoughtOnlyByCopiesThatCanBeUpdated) {
    const struct {
        std::optional<std::string> package;
        Overrides overrides;
        std::string_view host, key, expected;
    } cases[]{
        {" debian\n", {}, "host", "key", "debian-x64 1.0.0 https://host/downloads"},
        {"windows", {.version = "0.1"}, "host", "key", "windows-x64 0.1 https://host/downloads"},
        {"debian", {.folder = "http://127.0.0.1:80/x/"}, "", "key", "debian-x64 1.0.0 http://127.0.0.1:80/x"},
        {"debian",
         {.folder = "http://a:b@far/x"},
         "host",
         "key",
         "debian-x64 1.0.0 https://host/downloads; QUARVEL_UPDATE_URL http://***@far/x is not https, ignored"},
        {std::nullopt, {}, "host", "key", "no package file (a portable copy): no updates"},
        {"Debian", {}, "host", "key", "unknown kind of package Debian: no updates"},
        {"debian", {}, "", "key", "no update folder: no updates"},
        {"debian", {.folder = "ftp://x"}, "", "key", "QUARVEL_UPDATE_URL ftp://x is not https: no updates"},
        {"debian", {}, "host", "", "no update key: no updates"},
        {"debian",
         {.version = "new"},
         "host",
         "key",
         "debian-x64 1.0.0 https://host/downloads; QUARVEL_UPDATE_VERSION new is not a version, ignored"},
    };
    for (const auto& each : cases) {
        const auto made = plan_for(each.package, each.overrides, "1.0.0", each.host, each.key);
        std::string text = made ? fmt::format("{} {} {}", made->package(), made->version, made->folder) : made.error();
        if (made)
            for (const std::string& note : made->notes) text += "; " + note;
        EXPECT_EQ(text, each.expected);
    }
}

TEST(Releases, LieInFoldersWhoseAddressSmugglesNothing) {
    for (const char* good :
         {"https://a.b/c", "https://a:99999", "http://localhost/x", "http://[::1]:80", "http://127.0.0.1"})
        EXPECT_EQ(normalize_folder(fmt::format(" {}// ", good)), good);
    for (const char* bad : {"", "https://", "https:///x", "https://a/b?c", "https://a#b", "https://a\\b", "https://a b",
                            "https://-a", "https://a_b", "https://a:123456", "https://a:", "https://[a]", "https://u@h",
                            "http://far", "http://127.0.0.256", "http://127.0.0.1.evil", "ftp://a", "https://é"})
        EXPECT_EQ(normalize_folder(bad), std::nullopt) << bad;
}

TEST(Versions, AreComparedNumberByNumber) {
    const struct {
        std::string_view current, candidate;
        bool newer;
    } cases[]{{"0.8.9", "0.8.43", true}, {"1.9", "1.10", true},
              {"1.2", "1.2.0", false},   {"1.2.0", "1.2.0.1", true},
              {"2.0", "1.9", false},     {"1.0", "1.x", false},
              {"", "1", false},          {"1", "2.", false},
              {"1", "+2", false},        {"1", "99999999999999999999", false}};
    for (const auto& each : cases) EXPECT_EQ(is_newer(each.current, each.candidate), each.newer) << each.candidate;
}

}  // namespace qv_update
