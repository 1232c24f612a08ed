#include "qv_show/fighters/body/roster.hpp"

#include <algorithm>
#include <fmt/ranges.h>
#include <set>

#include "engine/asset/library.hpp"
#include "qv_base/log.hpp"
#include "qv_film/words.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::asset::LoadState;
using qv_sim::config::Race;
namespace scene = engine::scene;

constexpr qv_base::Log log{"qv_show::fighters"}, decision{"decision"};

std::string_view word_of(std::string_view path) {
    path.remove_prefix(path.rfind('/') + 1);
    return path.substr(0, path.rfind('.'));
}

bool has_node(const engine::asset::Model& model, std::string_view end) {
    return std::ranges::any_of(model.nodes, [&](const auto& node) { return node.name.ends_with(end); });
}

void report(const engine::asset::Asset<scene::Model>& model) {
    const std::string_view word = word_of(model.path);
    const std::string fault = model.state == LoadState::loaded ? fault_of(model.value.data) : "";
    if (model.state == LoadState::failed)
        log.warning("characters: cannot load {}: {}; a stand-in is shown", model.path, model.error);
    else if (!fault.empty())
        log.warning("characters: {} is not a fighter file: {}; a stand-in is shown", model.path, fault);
    else
        log.info("characters: {} ready", model.path);
    const bool stands = model.state == LoadState::loaded && fault.empty();
    decision.info("characters {}={}", word, stands ? "model" : "stand-in");
}

}  // namespace

std::string fighter_model_path(qv_sim::config::Race race) {
    return "models/fighters/" + std::string(qv_film::word_of(race)) + ".glb";
}

std::string fault_of(const engine::asset::Model& model) {
    if (!has_node(model, "_lod0")) return "no mesh node of the near body";
    if (!has_node(model, "socket_hand_r")) return "no socket_hand_r";
    return {};
}

bool needs_stand_in(const engine::asset::Handle<scene::Model>& model) {
    return model.asset().state == LoadState::failed || (model.get() != nullptr && !fault_of(model.get()->data).empty());
}

void report_levels(std::size_t models, std::vector<int> far) {
    std::ranges::sort(far);
    log.info("characters: {} models stand; the far level of detail on fighters [{}]", models, fmt::join(far, ", "));
}

void report_models(const engine::ecs::View& view, const Scene& scene) {
    static std::set<Race> logged;
    std::set<Race> coming;
    for (const Fighter& fighter : scene.sim.fighters)
        if (!logged.contains(fighter.race)) coming.insert(fighter.race);
    if (coming.empty()) return;
    auto& library = view.write<engine::asset::Library>()->unmarked();
    std::vector<engine::asset::Handle<scene::Model>> models;
    for (const Race race : coming) {
        models.push_back(library.load<scene::Model>(fighter_model_path(race)));
        if (models.back().asset().state == LoadState::loading) return;
    }
    for (const auto& model : models) report(model.asset());
    logged.merge(coming);
}

}  // namespace qv_show::fighters
