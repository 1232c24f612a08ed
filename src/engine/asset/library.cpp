#include "engine/asset/library.hpp"

#include <algorithm>

#include "qv_base/log.hpp"

namespace engine::asset {

namespace {
constexpr qv_base::Log log{"engine::asset"};
}

Library::Library(std::filesystem::path folder)
    : folder_(std::move(folder)),
      inside_(std::make_shared<Inside>()),
      workers_(std::make_unique<Workers>(std::clamp(std::thread::hardware_concurrency() / 2, 1U, 4U))) {}

void Library::use_threads(unsigned count) { workers_ = std::make_unique<Workers>(count); }

std::expected<std::string, std::string> Library::read_bytes(const std::string& path) const {
    auto file = qv_base::read_file(folder_ / path);
    if (!file) return std::unexpected(path + ": " + file.error().message());
    return std::move(*file);
}

void Library::Inside::finish(std::move_only_function<void()> placing) {
    std::lock_guard lock(mutex);
    finished.push_back(std::move(placing));
    job_finished.notify_one();
}

void Library::deliver() {
    std::vector<std::move_only_function<void()>> finished;
    {
        std::unique_lock lock(inside_->mutex);
        if (blocking) inside_->job_finished.wait(lock, [&] { return inside_->finished.size() == loading_; });
        finished.swap(inside_->finished);
    }
    for (auto& place : finished) place();
    loading_ -= finished.size();
}

void Library::report(const std::string& error) { log.error("{}", error); }

namespace {

void deliver_assets(const ecs::View& view) {
    if (auto library = view.write<Library>()) library->unmarked().deliver();
}

}  // namespace

void add_library(app::App& app, std::filesystem::path folder) {
    app.world.insert(Library(std::move(folder)));
    app.add<deliver_assets>(app::Phase::first);
}

}  // namespace engine::asset
