#include "qv_update/description.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <nlohmann/json.hpp>
#include <set>

#include "qv_update/release.hpp"

namespace qv_update {

namespace {

using Json = nlohmann::json;

// Follows the events of the JSON parser and knows where they belong. A method that returns false ends the parsing.
class Walk final : public nlohmann::json_sax<Json> {
  public:
    explicit Walk(std::string_view text, std::string_view package) : text_(text), package_(package) {}

    Description found;
    std::string fault;
    bool packages_seen = false;

    bool null() override { return scalar("null", nullptr, nullptr); }
    bool boolean(bool) override { return scalar("a boolean", nullptr, nullptr); }
    bool number_integer(std::int64_t) override { return scalar("a negative number", nullptr, nullptr); }
    bool number_unsigned(std::uint64_t value) override { return scalar("a number", nullptr, &value); }
    bool number_float(double, const std::string&) override { return scalar("a fraction", nullptr, nullptr); }
    bool string(std::string& value) override { return scalar("a text", &value, nullptr); }
    bool binary(Json::binary_t&) override { return false; }

    bool start_object(std::size_t) override { return enter("an object"); }
    bool start_array(std::size_t) override { return enter("a list"); }
    bool end_object() override { return leave(); }
    bool end_array() override { return leave(); }

    bool key(std::string& name) override {
        if (skipped_ > 0) return true;
        key_ = name;
        if (place_ == Place::top && !top_keys_.insert(name).second) return fail("duplicate key " + escaped(name));
        if (place_ == Place::packages && !package_keys_.insert(name).second)
            return fail("duplicate package " + escaped(name));
        if (place_ == Place::entry && is_field(name) && !fields_.insert(name).second)
            return fail(fmt::format("duplicate field `{}`", name));
        return true;
    }

    bool parse_error(std::size_t position, const std::string&, const Json::exception& error) override {
        const std::string_view before = text_.substr(0, std::min(position, text_.size()));
        std::string_view why = error.what();
        // What follows may quote the document.
        why = why.substr(0, std::min({why.find(';'), why.find(" '"), why.find(": '")}));
        why.remove_prefix(why.find_last_of("]:") + 2);
        fault = fmt::format("{} at line {} column {}", why, 1 + std::ranges::count(before, '\n'),
                            before.size() - (before.rfind('\n') + 1));
        return false;
    }

  private:
    enum class Place { outside, top, packages, entry };

    static bool is_field(std::string_view name) {
        constexpr std::string_view fields[]{"version", "name", "size", "sha256", "date", "sig"};
        return std::ranges::find(fields, name) != std::end(fields);
    }

    bool fail(std::string why) {
        fault = std::move(why);
        return false;
    }
    bool mistyped(std::string_view found_type, std::string_view expected) {
        return fail(fmt::format("invalid type: {}, expected {}", found_type, expected));
    }

    // What is required here instead of a plain value; empty: nothing special.
    std::string_view structure_expected() const {
        if (place_ == Place::outside) return "the object of latest.json";
        if (place_ == Place::top && key_ == "packages") return "the object of packages";
        if (place_ == Place::packages && key_ == package_) return "struct Entry";
        return "";
    }

    bool scalar(std::string_view type, std::string* text, const std::uint64_t* number) {
        if (skipped_ > 0) return true;
        if (const std::string_view expected = structure_expected(); !expected.empty()) return mistyped(type, expected);
        const bool absent = type == "null";
        if (place_ == Place::top && key_ == "app") return text ? take(found.app, *text) : mistyped(type, "a text");
        if (place_ == Place::top && key_ == "updated") return text || absent || mistyped(type, "a text");
        if (place_ != Place::entry || !is_field(key_)) return true;
        if (key_ == "size") return number ? (found.entry->size = *number, true) : mistyped(type, "a whole number");
        if (key_ == "date") return text || absent || mistyped(type, "a text");
        if (key_ == "sig" && absent) return true;
        if (!text) return mistyped(type, "a text");
        if (key_ == "version") return take(found.entry->version, *text);
        if (key_ == "name") return take(found.entry->name, *text);
        return take(key_ == "sha256" ? found.entry->sha256 : found.entry->signatures, *text);
    }
    static bool take(std::string& field, std::string& text) {
        field = std::move(text);
        return true;
    }

    bool enter(std::string_view type) {
        if (skipped_ > 0) return ++skipped_, true;
        const std::string_view expected = structure_expected();
        if (expected.empty()) {
            const bool plain = (place_ == Place::top && (key_ == "app" || key_ == "updated")) ||
                               (place_ == Place::entry && is_field(key_));
            return plain ? mistyped(type, key_ == "size" ? "a whole number" : "a text") : (skipped_ = 1, true);
        }
        if (type != "an object") return mistyped(type, expected);
        place_ = static_cast<Place>(static_cast<int>(place_) + 1);
        if (place_ == Place::packages) packages_seen = true;
        if (place_ == Place::entry) found.entry.emplace();
        return true;
    }
    bool leave() {
        if (skipped_ > 0)
            --skipped_;
        else
            place_ = static_cast<Place>(static_cast<int>(place_) - 1);
        return true;
    }

    std::string_view text_, package_;
    Place place_ = Place::outside;
    std::size_t skipped_ = 0;  // how deep we are inside an ignored list or object
    std::string key_;
    std::set<std::string, std::less<>> top_keys_, package_keys_, fields_;
};

}  // namespace

std::expected<Description, std::string> read_description(std::string_view json, std::string_view package) {
    Walk walk(json, package);
    if (!Json::sax_parse(json.begin(), json.end(), &walk)) return std::unexpected(std::move(walk.fault));
    if (!walk.packages_seen) return std::unexpected("missing field `packages`");
    return std::move(walk.found);
}

}  // namespace qv_update
