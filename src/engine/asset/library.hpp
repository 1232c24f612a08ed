#pragma once

#include <condition_variable>
#include <cstdint>
#include <expected>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/app/app.hpp"
#include "engine/asset/gltf.hpp"
#include "engine/asset/handle.hpp"
#include "engine/asset/png.hpp"
#include "engine/workers.hpp"
#include "qv_base/files.hpp"

namespace engine::asset {

inline std::span<const std::uint8_t> bytes_of(const std::string& file) {
    return {reinterpret_cast<const std::uint8_t*>(file.data()), file.size()};
}

// How a file becomes a T: `static std::expected<T, std::string> read(std::span<const std::uint8_t> file)`.
template <class T>
struct AssetReader;
template <>
struct AssetReader<Image> {
    static auto read(std::span<const std::uint8_t> file) { return read_png(file); }
};
template <>
struct AssetReader<Model> {
    static auto read(std::span<const std::uint8_t> file) { return read_model(file); }
};

// The assets folder. Files are read and decoded on worker threads; finished assets become available at the start of the
// next frame. A resource.
class Library {
  public:
    explicit Library(std::filesystem::path folder);

    const std::filesystem::path& folder() const { return folder_; }
    void use_threads(unsigned count);  // before anything is loaded

    // The whole file at once, on this thread. The error names the path.
    std::expected<std::string, std::string> read_bytes(const std::string& path) const;

    // The same path gives the same asset while someone holds it.
    template <class T>
    Handle<T> load(const std::string& path) {
        std::weak_ptr<void>& known = known_[{typeid(T), path}];
        if (auto asset = std::static_pointer_cast<Asset<T>>(known.lock())) return Handle<T>(std::move(asset));
        auto asset = std::make_shared<Asset<T>>();
        asset->path = path;
        asset->state = LoadState::loading;
        known = asset;
        work_on(asset, [file_path = folder_ / path]() -> std::expected<T, std::string> {
            auto file = qv_base::read_file(file_path);
            return file ? AssetReader<T>::read(bytes_of(*file)) : std::unexpected(file.error().message());
        });
        return Handle<T>(std::move(asset));
    }
    // An asset that `work` makes on a worker thread. `work` must own everything that it uses.
    template <class T, class Work>
    Handle<T> make(Work work) {
        auto asset = std::make_shared<Asset<T>>();
        asset->state = LoadState::loading;
        work_on(asset, [work = std::move(work)]() mutable -> std::expected<T, std::string> { return work(); });
        return Handle<T>(std::move(asset));
    }

    // Makes the assets available that were finished since the last call. If `blocking`, it first waits for all pending
    // ones: then no frame depends on how busy the machine is.
    void deliver();
    bool blocking = false;
    std::size_t loading() const { return loading_; }

  private:
    // What the threads share with the library.
    struct Inside {
        std::mutex mutex;
        std::condition_variable job_finished;
        std::vector<std::move_only_function<void()>> finished;

        void finish(std::move_only_function<void()> placing);
    };

    template <class T, class Work>
    void work_on(std::shared_ptr<Asset<T>> asset, Work work) {
        ++loading_;
        workers_->add([inside = inside_, asset = std::move(asset), work = std::move(work)]() mutable {
            // `deliver` drops this reference: it may be the last, and the card's copy must not end on this thread.
            inside->finish([asset = std::move(asset), result = work()]() mutable { place(*asset, result); });
        });
    }
    template <class T>
    static void place(Asset<T>& asset, std::expected<T, std::string>& result) {
        if (!result) {
            asset.state = LoadState::failed;
            asset.error = result.error();
            report(asset.path + ": " + asset.error);
            return;
        }
        asset.value = std::move(*result);
        asset.state = LoadState::loaded;
        ++asset.version;
    }
    static void report(const std::string& error);

    std::filesystem::path folder_;
    std::shared_ptr<Inside> inside_;
    std::map<std::pair<std::type_index, std::string>, std::weak_ptr<void>> known_;
    std::size_t loading_ = 0;
    std::unique_ptr<Workers> workers_;
};

void add_library(app::App& app, std::filesystem::path folder);

}  // namespace engine::asset
