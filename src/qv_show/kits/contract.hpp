#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "qv_sim/config/kinds.hpp"

// What every prop kit contains: assets/models/kits/contract.json, which the scripts that make the kits read as well.
namespace qv_show::kits {

// The collision shape that a model dresses.
enum class Form : std::uint8_t { box, post, log, ball, deco };
enum class Role : std::uint8_t { body, overlay, crown, base, detail };

std::optional<Form> form_of(std::string_view word);
std::string_view name_of(Form form);
std::optional<Role> role_of(std::string_view word);
std::string_view name_of(Role role);
bool allows(Form form, Role role);

inline constexpr std::uint8_t biome_count = qv_sim::config::biome_count;
inline constexpr std::uint8_t every_kit = 255;
std::string_view biome_word(std::uint8_t biome);

struct Kind {
    std::string name;
    std::vector<Role> roles;      // that every variant has
    std::vector<Role> gives_way;  // that fade when the camera comes near
    std::uint32_t variants = 1;
    Form form = Form::box;
    std::uint8_t home = every_kit;  // the biome whose kit draws the kind where the room's own does not
};

struct Contract {
    std::vector<Kind> kinds;
    std::uint64_t version = 0;
    std::uint64_t prop_max_triangles = 0, deco_max_triangles = 0;  // of one variant with all its parts
};

std::expected<Contract, std::string> read_contract(std::string_view json);
// The one embedded in the program.
std::expected<Contract, std::string> read_contract();

}  // namespace qv_show::kits
