#include "engine/ecs/world.hpp"

#include <algorithm>
#include <atomic>

namespace engine::ecs {

std::uint32_t next_type_number() {
    static std::atomic<std::uint32_t> next = 0;
    return next++;
}

World::~World() {
    // Components may depend on resources, so these go last, in reverse order of their type numbers.
    pools_.clear();
    while (!resources_.empty()) resources_.pop_back();
}

Entity World::reserve() {
    if (!free_.empty()) {
        std::uint32_t index = free_.back();
        free_.pop_back();
        return {index, lives_[index].generation};
    }
    lives_.emplace_back();
    return {static_cast<std::uint32_t>(lives_.size() - 1), 0};
}

void World::begin(Entity reserved) {
    invariant_shape_may_change();
    std::uint32_t page = reserved.index / AnyPool::page_size;
    if (page >= living_.size()) living_.resize(page + 1);
    living_[page] |= std::uint64_t{1} << (reserved.index % AnyPool::page_size);
    lives_[reserved.index].created = tick_;
    ++size_;
}

bool World::exists(Entity entity) const {
    std::uint32_t page = entity.index / AnyPool::page_size;
    return page < living_.size() && (living_[page] >> (entity.index % AnyPool::page_size) & 1) != 0 &&
           lives_[entity.index].generation == entity.generation;
}

void World::despawn(Entity entity) {
    invariant_shape_may_change();
    if (!exists(entity)) return;
    leave_parent(entity);
    end(entity);
}

void World::end(Entity entity) {
    // Hooks may have despawned the entity meanwhile, or given it more children.
    while (!children(entity).empty()) {
        Entity child = children(entity).back();
        leave_parent(child);
        end(child);
    }
    for (std::uint32_t type = 0; type < pools_.size(); ++type)
        if (pools_[type] && exists(entity) && pools_[type]->has(entity.index)) remove(type, entity);
    if (!exists(entity)) return;
    living_[entity.index / AnyPool::page_size] &= ~(std::uint64_t{1} << (entity.index % AnyPool::page_size));
    ++lives_[entity.index].generation;
    free_.push_back(entity.index);
    --size_;
}

void World::remove(std::uint32_t type, Entity entity) {
    invariant_shape_may_change();
    if (type >= pools_.size() || !pools_[type] || !exists(entity) || !pools_[type]->has(entity.index)) return;
    run_hooks(removed_hooks_, type, entity);
    if (exists(entity)) pools_[type]->erase(entity.index);
}

void World::leave_parent(Entity child) {
    Entity old = parent(child);
    if (!old) return;
    if (Children* siblings = edit<Children>(old)) {
        // Searches from the back: when all siblings are despawned, the last one goes first.
        auto found = std::find(siblings->all.rbegin(), siblings->all.rend(), child);
        if (found != siblings->all.rend()) siblings->all.erase(std::next(found).base());
    }
    remove<ChildOf>(child);
}

void World::adopt(Entity new_parent, Entity child) {
    if (!exists(child)) return;
    for (Entity above = new_parent; above; above = parent(above))
        qv_base::invariant(above != child, "nothing is its own ancestor");
    leave_parent(child);
    if (!exists(new_parent)) return;
    if (!has<Children>(new_parent)) put(new_parent, Children{});
    edit<Children>(new_parent)->all.push_back(child);
    put(child, ChildOf{new_parent});
}

Entity World::parent(Entity entity) const {
    const ChildOf* link = get<ChildOf>(entity);
    return link != nullptr ? link->parent : Entity{};
}

std::span<const Entity> World::children(Entity entity) const {
    const Children* found = get<Children>(entity);
    return found != nullptr ? std::span<const Entity>(found->all) : std::span<const Entity>();
}

std::vector<Entity> World::entities() const {
    std::vector<Entity> all;
    all.reserve(size_);
    for (std::uint32_t index = 0; index < lives_.size(); ++index)
        if (exists(entity_at(index))) all.push_back(entity_at(index));
    return all;
}

std::vector<std::string> World::component_names(Entity entity) const {
    std::vector<std::string> names;
    for (const auto& pool : pools_)
        if (pool && exists(entity) && pool->has(entity.index)) names.push_back(pool->name());
    std::ranges::sort(names);
    return names;
}

std::unique_ptr<World::AnyResource>& World::resource_place(std::uint32_t number) {
    if (number >= resources_.size()) resources_.resize(number + 1);
    return resources_[number];
}

std::vector<World::Hook>& World::hooks_of(Hooks& hooks, std::uint32_t number) {
    if (number >= hooks.size()) hooks.resize(number + 1);
    return hooks[number];
}

void World::run_hooks(const Hooks& hooks, std::uint32_t number, Entity entity) {
    if (number >= hooks.size()) return;
    for (const Hook& hook : hooks[number]) hook(*this, entity);
}

}  // namespace engine::ecs
