#include "engine/asset/handle.hpp"

#include <map>
#include <mutex>

namespace engine::asset {

namespace {

struct Living {
    std::mutex mutex;
    std::uint64_t last = 0;
    std::map<std::uint64_t, const AnyAsset*> all;
};
Living& living() {
    static Living* assets = new Living;  // never destroyed: it outlives every asset
    return *assets;
}

std::uint64_t enlist(const AnyAsset* asset) {
    std::lock_guard lock(living().mutex);
    living().all.emplace(++living().last, asset);
    return living().last;
}

}  // namespace

AnyAsset::AnyAsset() : number(enlist(this)) {}

AnyAsset::~AnyAsset() {
    std::lock_guard lock(living().mutex);
    living().all.erase(number);
}

void visit_assets(const std::function<void(const AnyAsset&)>& visit) {
    std::lock_guard lock(living().mutex);
    for (auto [number, asset] : living().all) visit(*asset);
}

}  // namespace engine::asset
