#pragma once

#include <vector>

#include "engine/asset/handle.hpp"
#include "engine/ecs/view.hpp"
#include "engine/scene/model.hpp"
#include "qv_show/scene.hpp"

// The models of the races that fight. One that is missing or wrong never ends a battle.
namespace qv_show::fighters {

std::string model_of(qv_sim::config::Race race);  // its file

// Why a model that was read draws no fighter; empty if it does.
std::string fault_of(const engine::asset::Model& model);

bool needs_stand_in(const engine::asset::Handle<engine::scene::Model>& model);

// Tells once a run how the model of each race came out.
void report_models(const engine::ecs::View& view, const Scene& scene);

// Once all stand: how many do, and who of them is so far away that the simpler body does.
void report_levels(std::size_t models, std::vector<int> far);

}  // namespace qv_show::fighters
