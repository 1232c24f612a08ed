#include "qv_show/kits/contract.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <limits>
#include <nlohmann/json.hpp>
#include <span>

#include "engine/asset/glb.hpp"
#include "qv_base/table.hpp"

namespace qv_show::kits {

std::string_view embedded_file(std::string_view path);

namespace {

using Json = nlohmann::json;
using Error = std::unexpected<std::string>;
using engine::asset::index_in;
using qv_sim::config::Biome;

constexpr qv_base::Table<Form, std::string_view> form_words{{"box", "post", "log", "ball", "deco"}};
constexpr qv_base::Table<Role, std::string_view> role_words{{"body", "overlay", "crown", "base", "detail"}};
constexpr qv_base::Table<Biome, std::string_view> biome_words{{"forest", "lagoon", "forge", "crystal_canyon",
                                                               "mycelium", "regolith", "garden", "quantum_field",
                                                               "server_room", "reactor", "abode", "labyrinth"}};

template <class T>
std::optional<T> enum_from_word(std::span<const std::string_view> words, std::string_view word) {
    auto found = std::ranges::find(words, word);
    if (found == words.end()) return {};
    return static_cast<T>(found - words.begin());
}

// The text of a member; none when it is missing or something else.
std::optional<std::string> text_in(const Json& object, const char* name) {
    if (!object.is_object() || !object.contains(name) || !object[name].is_string()) return {};
    return object[name].get<std::string>();
}

std::vector<Role> roles_in(const Json& object, const char* name) {
    std::vector<Role> roles;
    if (object.contains(name) && object[name].is_array())
        for (const Json& word : object[name])
            if (auto role = word.is_string() ? role_of(word.get<std::string>()) : std::nullopt) roles.push_back(*role);
    return roles;
}

std::expected<Kind, std::string> read_kind(const Json& json) {
    auto name = text_in(json, "kind");
    if (!name) return Error("a kind without a name");
    auto form = form_of(text_in(json, "form").value_or(""));
    if (!form) return Error(*name + ": no known form");
    auto variants = index_in(json, "variants");
    if (!variants || *variants == 0 || *variants > std::numeric_limits<std::uint32_t>::max())
        return Error(fmt::format("{}.{}: no variants", *name, name_of(*form)));
    auto home = text_in(json, "home");
    if (!home) return Error(*name + ": no home");

    Kind kind{.name = *name, .variants = static_cast<std::uint32_t>(*variants), .form = *form};
    if (*home != "common") {
        auto biome = enum_from_word<std::uint8_t>(biome_words, *home);
        if (!biome) return Error(*name + ": unknown home " + *home);
        kind.home = *biome;
    }
    kind.roles = roles_in(json, "roles");
    kind.gives_way = roles_in(json, "gives_way");
    return kind;
}

std::string line_and_column(std::string_view text, std::size_t byte) {
    std::string_view before = text.substr(0, byte > 0 ? byte - 1 : 0);
    auto line = 1 + std::ranges::count(before, '\n');
    std::size_t column =
        before.size() - (before.rfind('\n') == std::string_view::npos ? 0 : before.rfind('\n') + 1) + 1;
    return fmt::format(" at line {} column {}", line, column);
}

}  // namespace

std::optional<Form> form_of(std::string_view word) { return enum_from_word<Form>(form_words, word); }
std::string_view name_of(Form form) { return form_words[form]; }
std::optional<Role> role_of(std::string_view word) { return enum_from_word<Role>(role_words, word); }
std::string_view name_of(Role role) { return role_words[role]; }
std::string_view biome_word(std::uint8_t biome) { return biome_words[static_cast<Biome>(biome)]; }

bool allows(Form form, Role role) {
    if (form == Form::deco) return role == Role::body;
    if (form == Form::log || form == Form::ball) return role != Role::crown && role != Role::base;
    return true;
}

std::expected<Contract, std::string> read_contract(std::string_view text) {
    Json json;
    try {
        json = Json::parse(text);
    } catch (const Json::parse_error& fault) {
        return Error(fault.what() + line_and_column(text, fault.byte));
    }
    if (!json.is_object() || !json.contains("kinds") || !json["kinds"].is_array()) return Error("no list «kinds»");
    Contract contract;
    for (const Json& entry : json["kinds"]) {
        auto kind = read_kind(entry);
        if (!kind) return Error(kind.error());
        contract.kinds.push_back(std::move(*kind));
    }
    auto version = index_in(json, "version");
    if (!version) return Error("no version");
    contract.version = *version;
    const Json budgets = json.value("budgets", Json());
    for (auto [name, field] : {std::pair{"prop_max_triangles", &Contract::prop_max_triangles},
                               std::pair{"deco_max_triangles", &Contract::deco_max_triangles}}) {
        auto budget = index_in(budgets, name);
        if (!budget) return Error(std::string("no budget ") + name);
        contract.*field = *budget;
    }
    return contract;
}

std::expected<Contract, std::string> read_contract() { return read_contract(embedded_file("contract.json")); }

}  // namespace qv_show::kits
