#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "brenic/material.hpp"
#include "engine/ecs/view.hpp"

namespace brenic {

// The parts of a spawned model that the game works with, and the model's own copies of its materials.
struct PreparedModel {
    struct OwnMaterial {
        Material plain;  // without any look
        Handle<Material> applied;
        Handle<Material> loaded;  // the shared material that it was copied from
    };
    struct Part {
        engine::ecs::Entity entity;
        std::uint32_t material = 0;
    };

    std::vector<engine::ecs::Entity> bones, sockets;  // in the order of the names asked for; none where one is missing
    std::array<std::vector<engine::ecs::Entity>, 2> levels;  // of detail
    std::vector<OwnMaterial> materials;
    std::vector<Part> parts;
    engine::ecs::Entity animated;
};

struct Tint {
    Colour colour;
    float strength = 0.7f;
};

// None while the model isn't spawned yet, or if nothing in it is animated: try again in a later frame.
std::optional<PreparedModel> prepare(const engine::ecs::View& view, engine::ecs::Entity root,
                                     const std::optional<Tint>& tint, std::span<const std::string_view> bones,
                                     std::span<const std::string_view> sockets);

void show(const PreparedModel& model, const Look& look);

}  // namespace brenic
