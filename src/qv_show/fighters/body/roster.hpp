#pragma once

#include <vector>

#include "engine/asset/handle.hpp"
#include "engine/ecs/view.hpp"
#include "engine/scene/model.hpp"
#include "qv_show/scene.hpp"

// The models of the races that fight. A missing or faulty one never ends a battle.
namespace qv_show::fighters {

std::string fighter_model_path(qv_sim::config::Race race);  // its file

// Why a loaded model can't be used for a fighter; empty if it can.
std::string fault_of(const engine::asset::Model& model);

bool needs_stand_in(const engine::asset::Handle<engine::scene::Model>& model);

// Logs once a run how each race's model has loaded.
void report_models(const engine::ecs::View& view, const Scene& scene);

// Logs how many fighters have their models, and which of them are far enough away for the simpler body.
void report_levels(std::size_t models, std::vector<int> far);

}  // namespace qv_show::fighters
