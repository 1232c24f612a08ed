#include "brenic/dumps.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <map>
#include <vector>

#include "qv_base/files.hpp"
#include "qv_base/hash.hpp"
#include "qv_base/log.hpp"

namespace brenic::dumps {

namespace {

using engine::app::App;
using engine::app::Phase;
using engine::ecs::Entity;
using engine::ecs::Tick;
using engine::ecs::World;

constexpr qv_base::Log log{"brenic::dumps"};

constexpr std::string_view schedules[] = {"PreStartup",  "Startup", "PostStartup", "PreUpdate", "RunFixedMainLoop",
                                          "FixedUpdate", "Update",  "PostUpdate",  "Last"};

std::string joined(const std::vector<std::string>& names) { return fmt::format("{}", fmt::join(names, ", ")); }

std::string label_of(std::string_view text) {
    qv_base::Fnv1a hash;
    for (char c : text) hash.byte(static_cast<std::uint8_t>(c));
    hash.byte(0xFF);
    return fmt::format("#{:08x}", hash.value >> 32);
}

struct Record {
    Entity entity;
    Tick created = 0;
    std::string components;

    std::size_t frame = 0;  // 0: before the first one, n: in frame n - 1
    std::string label;
};

std::string frame_text(std::size_t frame) { return frame == 0 ? "build" : std::to_string(frame - 1); }

std::vector<Record> records_of(const World& world, std::span<const Tick> frame_ticks) {
    std::vector<Record> all;
    for (Entity entity : world.entities()) {
        Record record{.entity = entity, .created = world.created(entity)};
        record.components = joined(world.component_names(entity));
        if (record.components.empty()) record.components = "(no components)";
        record.label = label_of(record.components);
        record.frame =
            static_cast<std::size_t>(std::ranges::lower_bound(frame_ticks, record.created) - frame_ticks.begin());
        all.push_back(std::move(record));
    }
    std::ranges::sort(all, {}, [](const Record& r) { return std::pair(r.created, r.entity); });
    return all;
}

}  // namespace

std::string schedule_text(const App& app) {
    std::string out;
    for (std::string_view schedule : schedules) {
        std::string order;
        std::vector<std::string> sets;
        for (std::size_t i = 0; i < engine::app::phase_count; ++i) {
            auto phase = static_cast<Phase>(i);
            if (engine::app::name_of(phase).schedule != schedule) continue;
            std::vector<std::string> names = app.systems(phase);
            for (const std::string& name : names) order += name + "\n";
            std::ranges::sort(names);
            sets.push_back(fmt::format("{}: {}\n", engine::app::name_of(phase).name, joined(names)));
        }
        std::ranges::sort(sets);
        // All systems run in one fixed order, so no two can conflict.
        out += fmt::format("# {}\n## order\n{}## sets\n{}## conflicts\n", schedule, order, fmt::join(sets, ""));
    }
    return out;
}

std::string entity_text(const World& world, std::span<const Tick> frame_ticks) {
    std::vector<Record> records = records_of(world, frame_ticks);
    std::map<std::string, std::size_t> sets;
    std::map<std::pair<std::size_t, std::string>, std::size_t> frames;
    for (const Record& record : records) {
        ++sets[record.components];
        ++frames[{record.frame, record.label}];
    }

    std::string out = fmt::format("entities {}\n# sets\n", records.size());
    for (const auto& [text, count] : sets) out += fmt::format("{} ×{}: {}\n", label_of(text), count, text);
    out += "# frames\n";
    for (const auto& [key, count] : frames) out += fmt::format("{} {} ×{}\n", frame_text(key.first), key.second, count);
    out += "# order\n";
    for (std::size_t from = 0, to = 0; from < records.size(); from = to) {
        const Record& first = records[from];
        while (to < records.size() && records[to].frame == first.frame && records[to].label == first.label) ++to;
        out += fmt::format("{} {} ×{}\n", frame_text(first.frame), first.label, to - from);
    }
    out += "# numbers\n";
    for (const Record& r : records)
        out += fmt::format("{} {} {}v{}\n", frame_text(r.frame), r.label, r.entity.index, r.entity.generation);
    return out;
}

bool write(std::string_view name, const std::filesystem::path& path, std::string_view text) {
    if (auto fault = qv_base::replace_file(path, text)) {
        log.error("{}: cannot write {}: {}", name, path.string(), fault.message());
        return false;
    }
    log.info("{}: written to {}", name, path.string());
    return true;
}

}  // namespace brenic::dumps
