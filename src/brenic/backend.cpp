#include "brenic/backend.hpp"

#include <algorithm>
#include <cctype>
#include <fmt/format.h>
#include <system_error>

#include "brenic/run_files.hpp"
#include "qv_base/files.hpp"
#include "qv_base/table.hpp"
#include "qv_base/text.hpp"

namespace brenic::backend {

namespace {

using engine::gpu::Backend;

std::string remembered_word(const std::optional<std::filesystem::path>& file) {
    if (!file) return {};
    std::string word = qv_base::read_file(*file).value_or("");
    while (!word.empty() && std::isspace(static_cast<unsigned char>(word.back())) != 0) word.pop_back();
    return word;
}

void forget(const std::filesystem::path& file, std::vector<std::string>& notes) {
    std::string word = remembered_word(file);
    std::string_view what = word == "gl" ? "OpenGL" : word == "vulkan" ? "Vulkan" : "DirectX 12";
    std::error_code fault;
    if (std::filesystem::remove(file, fault))
        notes.push_back(
            fmt::format("--backend vulkan: the remembered {} is forgotten ({} removed)", what, file.string()));
    else if (fault)
        notes.push_back(fmt::format("--backend vulkan: cannot forget the remembered {} in {}: {}", what, file.string(),
                                    fault.message()));
}

// The names in a list like "vulkan, gl".
std::vector<std::string> names_in(std::string_view list) {
    std::vector<std::string> names(1);
    for (char c : list) {
        if (c == ',')
            names.emplace_back();
        else if (std::isspace(static_cast<unsigned char>(c)) == 0)
            names.back() += qv_base::lower(c);
    }
    return names;
}

}  // namespace

std::string_view name_of(Option option) {
    constexpr qv_base::Table<Option, std::string_view> names{{"auto", "vulkan", "gl", "dx12"}};
    return names[option];
}

Choice choose(Option option, const std::optional<std::filesystem::path>& remembered, bool started_again,
              const std::optional<std::string>& variable) {
    Choice choice{.option = option, .source = Source::option};
    if (option == Option::vulkan && remembered) forget(*remembered, choice.notes);
    if (option == Option::none) {
        std::string word = remembered_word(remembered);
        choice.source = variable ? Source::variable : Source::nobody;
        if (!variable && (word == "gl" || word == "vulkan")) {
            choice.source = Source::remembered;
            choice.option = word == "gl" ? Option::gl : Option::vulkan;
        }
        return choice;
    }
    if (!started_again) return choice;
    choice.source = Source::after_other;
    choice.notes.push_back(
        fmt::format("started again on {} because the other backend failed: no frame in the window, or no renderer",
                    name_of(option)));
    return choice;
}

std::string text_of(const Choice& choice, std::string_view prefix, const std::optional<std::string>& variable) {
    std::string_view name = name_of(choice.option);
    switch (choice.source) {
        case Source::option: return fmt::format("{} (--backend)", name);
        case Source::variable: return fmt::format("{}_BACKEND={}", prefix, variable.value_or(""));
        case Source::remembered: return fmt::format("{} (remembered after the other showed no frame)", name);
        case Source::after_other: return fmt::format("{} (started again after the other failed)", name);
        case Source::nobody: break;
    }
    return std::string(name);
}

std::expected<std::vector<Backend>, std::string> plan(const Choice& choice, std::string_view program,
                                                      std::string_view prefix,
                                                      const std::optional<std::string>& variable) {
    std::vector<std::string> asked{std::string(name_of(choice.option))};
    if (choice.option == Option::none) {
        // Vulkan first; a card that speaks only OpenGL should still show the game.
        if (!variable) return std::vector{Backend::vulkan, Backend::opengl};
        asked = names_in(*variable);
        std::erase_if(asked, [](const std::string& name) {
            return name != "vulkan" && name != "gl" && name != "metal" && name != "dx12";
        });
    }
    auto asks = [&](std::string_view name) { return std::ranges::find(asked, name) != asked.end(); };
    auto asks_only = [&](std::string_view name) {
        return !asked.empty() && std::ranges::all_of(asked, [&](const std::string& a) { return a == name; });
    };
    if (asked.empty())
        return std::unexpected(
            fmt::format("{}_BACKEND names no graphics backend; the names are vulkan, gl, metal and dx12", prefix));
    if (asks_only("dx12"))
        return std::unexpected(fmt::format(
            "{}_BACKEND=dx12: DirectX 12 exists only on Windows; here the names are vulkan and gl", prefix));
    if (asks_only("gl")) return std::vector{Backend::opengl};
    if (asks("gl"))
        run_files::say(fmt::format(
            "{}: {}", program, "OpenGL is used only if it is the only backend asked for; it is left out of this run"));
    return asks("vulkan") ? std::vector{Backend::vulkan} : std::vector<Backend>{};
}

}  // namespace brenic::backend
