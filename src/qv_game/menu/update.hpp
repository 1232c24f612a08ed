#pragma once

#include <optional>

#include "engine/ecs/view.hpp"
#include "qv_game/request.hpp"
#include "qv_show/menu/update.hpp"
#include "qv_update/update.hpp"

namespace qv_game {

struct ClientState;

struct UpdateLine {
    qv_show::UpdateView shown;
    UpdatePress press{};  // what its button does
};
// None while there is nothing to show.
std::optional<UpdateLine> update_line(const qv_update::Status& status, qv_update::PackageKind kind);

// Once, before the first frame.
void prepare_update(ClientState& state, const engine::ecs::View& view);
// Every frame.
void follow_update(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game
