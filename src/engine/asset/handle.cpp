#include "engine/asset/handle.hpp"

#include <map>
#include <mutex>

namespace engine::asset {

namespace {

struct Registry {
    std::mutex mutex;
    std::uint64_t last = 0;
    std::map<std::uint64_t, const AnyAsset*> all;
};
Registry& registry() {
    static Registry* assets = new Registry;  // never destroyed: it outlives every asset
    return *assets;
}

std::uint64_t enlist(const AnyAsset* asset) {
    std::lock_guard lock(registry().mutex);
    registry().all.emplace(++registry().last, asset);
    return registry().last;
}

}  // namespace

AnyAsset::AnyAsset() : number(enlist(this)) {}

AnyAsset::~AnyAsset() {
    std::lock_guard lock(registry().mutex);
    registry().all.erase(number);
}

void visit_assets(const std::function<void(const AnyAsset&)>& visit) {
    std::lock_guard lock(registry().mutex);
    for (auto [number, asset] : registry().all) visit(*asset);
}

}  // namespace engine::asset
