#include "qv_game/menu/update.hpp"

#include <algorithm>
#include <fmt/format.h>

#include "qv_base/log.hpp"
#include "qv_base/table.hpp"
#include "qv_game/client_state.hpp"
#include "qv_game/words.hpp"

namespace qv_game {

using qv_update::Failure;
using qv_update::PackageKind;
using qv_update::Stage;
using qv_update::Status;

namespace {

constexpr qv_base::Log log{"qv_game"};

std::string failure_text(Failure failure, PackageKind kind) {
    if (failure == Failure::install_failed) return say("upd.install_failed", qv_update::tool_name(kind));
    constexpr qv_base::Table<qv_update::Failure, std::string_view> keys{
        {"upd.network", "upd.damaged", "upd.disk", "upd.not_authorized", "upd.install_failed", "upd.installer_failed",
         "upd.no_pkexec", "upd.permission", "upd.other"}};
    return say(keys[failure]);
}

UpdateLine download_line(const Status& status) {
    const auto all = static_cast<double>(std::max<std::uint64_t>(status.release.size, 1));
    const double share = std::min(static_cast<double>(status.received) / all, 1.0);
    const auto megabytes = [](std::uint64_t bytes) { return decimal_text(static_cast<double>(bytes) / 1'000'000, 1); };
    return {{.message = say("upd.downloading", status.release.version, static_cast<int>(100 * share),
                            megabytes(status.received), megabytes(status.release.size)),
             .button = say("upd.cancel"),
             .progress = static_cast<float>(share)},
            UpdatePress::cancel};
}

}  // namespace

std::optional<UpdateLine> update_line(const Status& status, PackageKind kind) {
    const std::string& version = status.release.version;
    switch (status.stage) {
        case Stage::idle:
        case Stage::checking:
        case Stage::up_to_date:
        case Stage::check_failed: return std::nullopt;
        case Stage::available:
            return UpdateLine{{.message = say("upd.available", version), .button = say("upd.update_to", version)}};
        case Stage::downloading: return download_line(status);
        case Stage::installing: {
            const std::string_view key = kind == PackageKind::windows   ? "upd.starting"
                                         : kind == PackageKind::android ? "upd.installing.android"
                                                                        : "upd.installing";
            return UpdateLine{{.message = say(key, version), .button = {}}};
        }
        case Stage::installed:
            return UpdateLine{{.message = say("upd.installed", version), .button = say("upd.restart")},
                              UpdatePress::restart};
        case Stage::confirming: return UpdateLine{{.message = say("upd.confirm", version), .button = say("upd.again")}};
        case Stage::dry_run: return UpdateLine{{.message = say("upd.dry_run", version), .button = {}}};
        case Stage::closing:
            return UpdateLine{{.message = say(kind == PackageKind::windows ? "upd.quitting.windows" : "upd.restarting"),
                               .button = {}}};
        case Stage::failed:
            return UpdateLine{{.message = failure_text(status.failure, kind),
                               .button = say(status.failure == Failure::permission ? "upd.again" : "upd.try_again"),
                               .failed = true}};
    }
    return std::nullopt;
}

void prepare_update(ClientState& state, const engine::ecs::View&) {
    constexpr qv_base::Table<cli::UpdateState, std::string_view> choices{
        {"available", "downloading", "installed", "failed"}};
    const cli::Args& args = state.launch.args;
    if (args.menu_update)
        state.update = qv_update::Update::showcase(choices[*args.menu_update]);
    else if (!state.unattended() && !args.no_update_check)
        state.update = qv_update::Update::for_this_copy();
}

void follow_update(ClientState& state, const engine::ecs::View&) {
    if (!state.update) return;
    const bool begins = std::ranges::any_of(
        state.requests, [](const Request& request) { return std::holds_alternative<StartMatch>(request); });
    state.update->menu(state.menu.main() && !begins);  // a match takes a second to build: no questions meanwhile
    const Status status = state.update->status();
    state.menu.update = update_line(status, state.update->kind());
    if (status.stage != Stage::closing || std::exchange(state.closing_for_update, true)) return;
    log.info("update: closing for the new version");
    state.requests.push_back(Quit{});
}

}  // namespace qv_game
