#include "engine/asset/library.hpp"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstring>
#include <fmt/format.h>
#include <fstream>

namespace engine::asset {

std::uint64_t next_asset_number() {
    static std::atomic<std::uint64_t> last = 0;
    return ++last;
}

Library::Library(std::filesystem::path folder)
    : inside_(std::make_shared<Inside>()),
      workers_(std::make_unique<Workers>(std::clamp(std::thread::hardware_concurrency() / 2, 1U, 4U))) {
    inside_->folder = std::move(folder);
}

std::expected<std::vector<std::uint8_t>, std::string> Library::read_file(const std::filesystem::path& file) {
    errno = 0;
    std::ifstream stream(file, std::ios::binary | std::ios::ate);
    std::streamoff size = stream ? static_cast<std::streamoff>(stream.tellg()) : -1;
    // A folder opens like a file, with the largest size there is.
    if (size < 0 || std::filesystem::is_directory(file))
        return std::unexpected(std::strerror(errno != 0 ? errno : EISDIR));
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(size));
    stream.seekg(0);
    if (!stream.read(reinterpret_cast<char*>(bytes.data()), size)) return std::unexpected(std::strerror(errno));
    return bytes;
}

std::expected<std::vector<std::uint8_t>, std::string> Library::read_bytes(const std::string& path) const {
    auto bytes = read_file(folder() / path);
    if (!bytes) return std::unexpected(path + ": " + bytes.error());
    return bytes;
}

void Library::Inside::finish(std::move_only_function<void()> placing) {
    std::lock_guard lock(mutex);
    finished.push_back(std::move(placing));
}

void Library::deliver() {
    std::vector<std::move_only_function<void()>> finished;
    {
        std::lock_guard lock(inside_->mutex);
        finished.swap(inside_->finished);
    }
    for (auto& place : finished) place();
    loading_ -= finished.size();
}

void Library::report(const std::string& error) { fmt::print(stderr, "{}\n", error); }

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
