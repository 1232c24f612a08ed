#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>

namespace engine::asset {

enum class LoadState : std::uint8_t { loading, loaded, failed };

// What every asset has, whatever it holds.
struct AnyAsset {
    const std::uint64_t number;  // in order of creation
    std::string path;            // in the assets folder; empty for assets made by code

    AnyAsset();
    virtual ~AnyAsset();
    AnyAsset(const AnyAsset&) = delete;
    AnyAsset& operator=(const AnyAsset&) = delete;
};
// Visits all existing assets in order of their numbers. `visit` must not create or destroy any.
void visit_assets(const std::function<void(const AnyAsset&)>& visit);

// A shared mesh, picture, model… It lives as long as someone holds a handle.
template <class T>
struct Asset final : AnyAsset {
    LoadState state = LoadState::loaded;
    std::string error;
    T value{};
    std::uint32_t version = 1;  // grows with every change

    // The card's copy, managed by the code that draws the asset.
    struct OnCard {
        std::shared_ptr<const void> copy;
        std::uint64_t made_from = 0;  // the asset's version plus those of the assets it uses
        std::uint64_t seen_in = 0;    // the last frame that used it
    } on_card;
};

template <class T>
class Handle {
  public:
    Handle() = default;
    explicit Handle(T value) : asset_(std::make_shared<Asset<T>>()) { asset_->value = std::move(value); }
    explicit Handle(std::shared_ptr<Asset<T>> asset) : asset_(std::move(asset)) {}

    explicit operator bool() const { return asset_ != nullptr; }
    // nullptr until it is loaded.
    const T* get() const { return asset_ && asset_->state == LoadState::loaded ? &asset_->value : nullptr; }
    // Changes it for everything that uses the asset.
    T& edit() const {
        ++asset_->version;
        return asset_->value;
    }
    Asset<T>& asset() const { return *asset_; }

    // Two handles are equal when they mean the same asset.
    friend bool operator==(const Handle& a, const Handle& b) { return a.asset_ == b.asset_; }
    friend auto operator<=>(const Handle& a, const Handle& b) { return a.number() <=> b.number(); }

  private:
    std::uint64_t number() const { return asset_ ? asset_->number : 0; }

    std::shared_ptr<Asset<T>> asset_;
};

}  // namespace engine::asset
