#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "engine/ecs/view.hpp"

// How the game's plain code reaches the engine's world. Every place in the code that looks at the world has a number,
// and sees as new what came since that very place looked last. What it asks for happens when the code has returned.
namespace brenic {

class Sites {
  public:
    engine::ecs::View at(engine::ecs::World& world, std::uint32_t site) {
        if (site >= readers_.size()) readers_.resize(site + 1);
        if (!readers_[site]) readers_[site] = std::make_unique<engine::ecs::Reader>();
        if (used_.empty() || used_.back() != site) used_.push_back(site);
        return {world, *readers_[site]};
    }

    // In the order in which the sites were first used.
    void apply(engine::ecs::World& world) {
        for (std::uint32_t site : std::exchange(used_, {})) readers_[site]->apply(world);
    }

  private:
    std::vector<std::unique_ptr<engine::ecs::Reader>> readers_;  // by site
    std::vector<std::uint32_t> used_;
};

// What a plain function is given beside its state.
struct Access {
    engine::ecs::World& world;
    Sites& sites;

    engine::ecs::View at(std::uint32_t site) const { return sites.at(world, site); }
};

// Keeps a game's state in the world between its runs. A resource; empty while the state runs.
template <class State>
struct Lent {
    struct Box {
        State state;
        Sites sites;
    };
    std::unique_ptr<Box> box;

    explicit Lent(State state) : box(std::make_unique<Box>(std::move(state))) {}
};

// Runs a function with the state that the world keeps; nothing happens while that is missing or at work.
template <class State, class Run>
void run_lent(engine::ecs::World& world, Run run) {
    auto* holder = world.edit<Lent<State>>();
    if (holder == nullptr || !holder->box) return;
    auto box = std::move(holder->box);
    run(box->state, Access{world, box->sites});
    box->sites.apply(world);
    if (auto* still_there = world.edit<Lent<State>>()) still_there->box = std::move(box);
}

}  // namespace brenic
