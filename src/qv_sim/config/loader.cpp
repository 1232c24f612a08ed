#include "qv_sim/config/loader.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <map>

#include "qv_base/files.hpp"
#include "qv_base/invariant.hpp"
#include "qv_base/ron/read.hpp"
#include "qv_sim/config/documents.hpp"
#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

namespace {

// Reads one document after another, until the first that has a fault.
struct Reader {
    const Texts& texts;
    std::optional<ConfigError> fault;

    template <class Document>
    bool read(std::string_view file, Document& document) {
        auto error = qv_base::ron::read_into(texts(file), qv_base::type_of<Document>, &document);
        if (error)
            fault = ConfigError{.file = std::string(file),
                                .line = error->line,
                                .column = error->column,
                                .field = {},
                                .message = std::move(error->message)};
        return !error;
    }

    bool read_layouts(std::array<BiomeTemplates, biome_count>& templates) {
        for (std::size_t i = 0; i < biome_count; ++i)
            if (!read(layout_files[i], templates[i])) return false;
        return true;
    }
};

}  // namespace

std::expected<Config, ConfigError> read(const Texts& texts) {
    Config config;
    auto course = std::make_shared<CourseConfig>();
    Reader reader{texts, {}};
    bool all_read = reader.read(match_file, config.flow) &&             //
                    reader.read(arena_file, config.arena) &&            //
                    reader.read(fighter_file, config.fighter) &&        //
                    reader.read(weapons_file, config.weapons) &&        //
                    reader.read(biomes_file, config.biomes) &&          //
                    reader.read(races_file, config.races) &&            //
                    reader.read(perception_file, config.perception) &&  //
                    reader.read_layouts(config.templates) &&            //
                    reader.read(modes_file, config.modes) &&            //
                    reader.read(guardian_file, config.guardian) &&      //
                    reader.read(tutorial_file, *course);
    if (!all_read) return std::unexpected(std::move(*reader.fault));
    config.modes.tutorial.course = std::move(course);
    if (auto broken = validate(config)) return std::unexpected(std::move(*broken));
    return config;
}

std::expected<Config, ConfigError> read_folder(const std::filesystem::path& folder) {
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
    // The layouts belong to the biomes, so biomes.ron answers for one that can't be read.
    if (!std::ranges::all_of(document_files, [&](auto file) { return take(file, file); }) ||
        !std::ranges::all_of(layout_files, [&](auto file) { return take(file, biomes_file); }))
        return std::unexpected(std::move(*fault));
    return read([&](std::string_view file) -> std::string_view { return texts.at(file); });
}

Config embedded() {
    auto config = read(embedded_document);
    if (!config)
        qv_base::invariant_broken(fmt::format("embedded assets/config is invalid: {}", to_text(config.error())));
    return std::move(*config);
}

std::shared_ptr<const Config> shared() {
    static const auto config = std::make_shared<const Config>(embedded());
    return config;
}

}  // namespace qv_sim::config
