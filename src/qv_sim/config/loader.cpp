#include "qv_sim/config/loader.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <map>

#include "qv_base/files.hpp"
#include "qv_base/invariant.hpp"
#include "qv_base/ron/read.hpp"
#include "qv_sim/config/files.hpp"
#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

namespace {

// A document and the record that it is read into.
struct Target {
    std::string_view file;
    const qv_base::Type& type;
    void* record;

    template <class Record>
    Target(std::string_view name, Record& into) : file(name), type(qv_base::type_of<Record>), record(&into) {}
};

}  // namespace

std::expected<Documents, ConfigError> read(const Texts& texts) {
    Documents config;
    auto course = std::make_shared<CourseConfig>();
    std::vector<Target> targets = {
        {match_file, config.flow},
        {arena_file, config.arena},
        {fighter_file, config.fighter},
        {weapons_file, config.weapons},
        {biomes_file, config.biomes},
        {races_file, config.races},
        {perception_file, config.perception},
    };
    for (std::size_t i = 0; i < biome_count; ++i) targets.emplace_back(layout_files[i], config.templates[i]);
    targets.emplace_back(modes_file, config.modes);
    targets.emplace_back(guardian_file, config.guardian);
    targets.emplace_back(tutorial_file, *course);

    for (const auto& [file, type, record] : targets)
        if (auto fault = qv_base::ron::read_into(texts(file), type, record))
            return std::unexpected(ConfigError{.file = std::string(file),
                                               .line = fault->line,
                                               .column = fault->column,
                                               .message = std::move(fault->message)});
    config.modes.tutorial.course = std::move(course);
    if (auto broken = validate(config)) return std::unexpected(std::move(*broken));
    return config;
}

std::expected<Documents, ConfigError> read_folder(const std::filesystem::path& folder) {
    std::map<std::string_view, std::string> texts;
    std::optional<ConfigError> fault;
    auto take = [&](std::string_view file, std::string_view blamed) {
        auto text = qv_base::read_text_file(folder / file);
        if (text)
            texts[file] = std::move(*text);
        else
            fault = ConfigError{
                .file = std::string(blamed),
                .message = fmt::format("cannot read {}: {}", (folder / file).string(), text.error().message())};
        return text.has_value();
    };
    // The layouts belong to the biomes, so one that can't be read is reported as an error of biomes.ron.
    if (!std::ranges::all_of(document_files, [&](auto file) { return take(file, file); }) ||
        !std::ranges::all_of(layout_files, [&](auto file) { return take(file, biomes_file); }))
        return std::unexpected(std::move(*fault));
    return read([&](std::string_view file) -> std::string_view { return texts.at(file); });
}

Documents embedded() {
    auto config = read(embedded_document);
    if (!config)
        qv_base::invariant_broken(fmt::format("embedded assets/config is invalid: {}", to_text(config.error())));
    return std::move(*config);
}

std::shared_ptr<const Config> share(Documents documents) {
    struct Kept {
        Documents documents;
        Config config = documents;
    };
    const auto kept = std::make_shared<const Kept>(std::move(documents));
    return {kept, &kept->config};
}

std::shared_ptr<const Config> shared() {
    static const auto config = share(embedded());
    return config;
}

}  // namespace qv_sim::config
