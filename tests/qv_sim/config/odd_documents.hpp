#pragma once

#include <filesystem>
#include <fstream>
#include <memory>

#include "qv_base/altered.hpp"
#include "qv_sim/config/files.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

inline std::vector<qv_base::Place> places_of(Documents& it, CourseConfig& course, std::size_t document) {
    using qv_base::places_in;
    switch (document) {
        case 0: return places_in(it.flow, "match.ron");
        case 1: return places_in(it.arena, "arena.ron");
        case 2:
        case 3: return places_in(it.fighter, "fighter.ron");
        case 4:
        case 5: return places_in(it.weapons, "weapons.ron");
        case 6: return places_in(it.biomes, "biomes.ron");
        case 7: return places_in(it.races, "races.ron");
        case 8: return places_in(it.perception, "perception.ron");
        case 9: return places_in(it.modes, "modes.ron");
        case 10: return places_in(it.guardian, "guardian.ron");
        case 11: return places_in(course, "tutorial.ron");
        default:
            const std::size_t biome = document % biome_count;
            return places_in(it.templates[biome], std::string(layout_files[biome]));
    }
}

// The built-in documents with random changes to numbers, words and lists, each of which is a choice. Changes that the
// checks refuse are left out.
inline Documents odd_documents(trials::Trial& trial) {
    Documents documents = embedded();
    const std::size_t changes = std::size_t{1} << trials::below(trial.draws, 9);
    const std::size_t only = trials::below(trial.draws, 28);  // half the time, only one document
    for (std::size_t i = 0; i < changes; ++i) {
        auto draws = trial.choice();
        if (!draws) continue;
        Documents changed = documents;
        const auto course = std::make_shared<CourseConfig>(*changed.modes.tutorial.course);
        changed.modes.tutorial.course = course;
        const auto places = places_of(changed, *course, only < 14 ? only : trials::below(*draws, 14));
        const auto& place = trials::any_of(*draws, places);
        const std::string change =
            trials::once_in(*draws, 6) ? exchange(*draws, places, place) : qv_base::alter(*draws, place);
        if (const auto fault = validate(changed)) {
            trials::require(!fault->file.empty() && !fault->field.empty() && !fault->message.empty(),
                            fmt::format("refused without a reason: {}\n{}", change, to_text(*fault)));
            continue;
        }
        documents = std::move(changed);
        trial.tell(change);
    }
    return documents;
}

// Writes them into a folder that read_folder accepts.
inline void write_folder(const Documents& it, const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder / "layouts");
    const auto write = [&](std::string_view file, const auto& record) {
        std::ofstream(folder / file) << qv_base::ron::write(record);
    };
    write(match_file, it.flow);
    write(arena_file, it.arena);
    write(fighter_file, it.fighter);
    write(weapons_file, it.weapons);
    write(biomes_file, it.biomes);
    write(races_file, it.races);
    write(perception_file, it.perception);
    write(modes_file, it.modes);
    write(guardian_file, it.guardian);
    write(tutorial_file, *it.modes.tutorial.course);
    for (std::size_t i = 0; i < biome_count; ++i) write(layout_files[i], it.templates[i]);
}

}  // namespace qv_sim::config
