#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/app/app.hpp"
#include "engine/render/scene.hpp"
#include "qv_show/post_level.hpp"

// One fighter on a floor, for looking at models and their clips.
namespace qv_show::model_view {

enum class Part : std::uint8_t { lower = 1, upper = 2, whole = 3 };  // of the body: bits

struct Play {
    std::string clip;
    float weight = 1;
    Part part = Part::whole;
};

struct Rules {
    std::string model;  // in the assets folder
    std::uint8_t level = 0;
    std::vector<Play> clips;
    std::string weapon;              // in the right hand; empty: none
    std::optional<float> frozen_at;  // seconds
    std::optional<PostLevel> post;
    engine::render::Smoothing smoothing = engine::render::Smoothing::msaa4;
};

// The program exits with code 1 if the model or a clip is missing; the log says which.
void add_model_view(engine::app::App& app, const Rules& rules);

}  // namespace qv_show::model_view
