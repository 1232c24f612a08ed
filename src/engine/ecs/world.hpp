#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/ecs/entity.hpp"
#include "engine/ecs/pool.hpp"
#include "qv_base/invariant.hpp"

namespace engine::ecs {

// The entity tree: a child moves, hides and despawns with its parent. Change it through World::adopt alone.
struct ChildOf {
    Entity parent;
};
struct Children {
    std::vector<Entity> all;  // in the order of their adoption
};

std::uint32_t next_type_number();
template <class T>
std::uint32_t type_number() {
    static const std::uint32_t number = next_type_number();
    return number;
}

// Entities with their components, and resources: single values that belong to no entity. Both record when they were
// added and changed. Game code reads and writes through a View, which queues what would disturb a query.
class World {
  public:
    using Hook = std::function<void(World&, Entity)>;

    World() = default;
    World(const World&) = delete;
    World& operator=(const World&) = delete;
    ~World();

    Tick tick() const { return tick_; }
    // Returns the tick of a new look; whatever changes afterwards is newer.
    Tick begin_look() { return tick_++; }

    // ---- entities
    template <class... T>
    Entity spawn(T... components) {
        Entity entity = reserve();
        begin(entity);
        (put(entity, std::move(components)), ...);
        return entity;
    }
    // Reserves an entity that can be referred to at once, but exists only from `begin` on.
    Entity reserve();
    void begin(Entity reserved);
    void despawn(Entity entity);  // with all its descendants
    bool exists(Entity entity) const;
    std::size_t size() const { return size_; }
    Tick created(Entity entity) const { return lives_[entity.index].created; }
    std::vector<Entity> entities() const;
    // The names of its components, sorted.
    std::vector<std::string> component_names(Entity entity) const;

    // Makes `child` the last child of `parent`; without a parent it becomes a root.
    void adopt(Entity parent, Entity child);
    Entity parent(Entity entity) const;
    std::span<const Entity> children(Entity entity) const;

    // ---- components; nullptr where the entity has none
    template <class T>
    void put(Entity entity, T component) {
        invariant_shape_may_change();
        if (!exists(entity)) return;
        Pool<T>& all = pool<T>();
        bool is_new = !all.has(entity.index);
        all.put(entity.index, std::move(component), tick_);
        if (is_new) run_hooks(added_hooks_, type_number<T>(), entity);
    }
    template <class T>
    void remove(Entity entity) {
        remove(type_number<T>(), entity);
    }
    template <class T>
    bool has(Entity entity) const {
        const Pool<T>* all = find_pool<T>();
        return all != nullptr && exists(entity) && all->has(entity.index);
    }
    template <class T>
    const T* get(Entity entity) const {
        return has<T>(entity) ? &const_cast<World*>(this)->find_pool<T>()->at(entity.index) : nullptr;
    }
    template <class T>
    T* edit(Entity entity) {
        if (!has<T>(entity)) return nullptr;
        find_pool<T>()->mark_changed(entity.index, tick_);
        return &find_pool<T>()->at(entity.index);
    }

    // ---- resources
    template <class T>
    T& insert(T value) {
        std::unique_ptr<AnyResource>& place = resource_place(type_number<T>());
        if (auto* old = static_cast<Resource<T>*>(place.get())) {
            old->value = std::move(value);
            old->ticks.changed = tick_;
            return old->value;
        }
        place = std::make_unique<Resource<T>>(std::move(value));
        place->ticks = {tick_, tick_};
        return static_cast<Resource<T>&>(*place).value;
    }
    template <class T>
    void remove() {
        resource_place(type_number<T>()).reset();
    }
    template <class T>
    const T* get() const {
        const Resource<T>* found = find_resource<T>();
        return found != nullptr ? &found->value : nullptr;
    }
    template <class T>
    T* edit() {
        auto* found = const_cast<Resource<T>*>(find_resource<T>());
        if (found == nullptr) return nullptr;
        found->ticks.changed = tick_;
        return &found->value;
    }
    // For a resource that must exist; throws InvariantBroken if it doesn't.
    template <class T>
    T& need() {
        T* found = edit<T>();
        if (found == nullptr) qv_base::invariant_broken("the world holds " + short_type_name(typeid(T)));
        return *found;
    }
    template <class T>
    Ticks* resource_ticks() {
        auto* found = const_cast<Resource<T>*>(find_resource<T>());
        return found != nullptr ? &found->ticks : nullptr;
    }

    // ---- hooks run immediately: after a component is added, before it is removed
    template <class T>
    void on_add(Hook hook) {
        hooks_of(added_hooks_, type_number<T>()).push_back(std::move(hook));
    }
    template <class T>
    void on_remove(Hook hook) {
        hooks_of(removed_hooks_, type_number<T>()).push_back(std::move(hook));
    }

    // ---- for walks over many entities; see view.hpp
    template <class T>
    Pool<T>* find_pool() {
        std::uint32_t number = type_number<T>();
        return number < pools_.size() ? static_cast<Pool<T>*>(pools_[number].get()) : nullptr;
    }
    template <class T>
    const Pool<T>* find_pool() const {
        return const_cast<World*>(this)->find_pool<T>();
    }
    std::span<const std::uint64_t> living() const { return living_; }
    Entity entity_at(std::uint32_t index) const { return {index, lives_[index].generation}; }

    // While one exists, no entity or component may be added or removed.
    class Walk {
      public:
        explicit Walk(World& world) : world_(world) { ++world_.walks_; }
        ~Walk() { --world_.walks_; }
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;

      private:
        World& world_;
    };

  private:
    struct Life {
        std::uint32_t generation = 0;
        Tick created = 0;
    };
    struct AnyResource {
        Ticks ticks;
        virtual ~AnyResource() = default;
    };
    template <class T>
    struct Resource final : AnyResource {
        T value;
        explicit Resource(T v) : value(std::move(v)) {}
    };
    using Hooks = std::vector<std::vector<Hook>>;  // by type number

    template <class T>
    Pool<T>& pool() {
        std::uint32_t number = type_number<T>();
        if (number >= pools_.size()) pools_.resize(number + 1);
        if (!pools_[number]) pools_[number] = std::make_unique<Pool<T>>();
        return static_cast<Pool<T>&>(*pools_[number]);
    }
    template <class T>
    const Resource<T>* find_resource() const {
        std::uint32_t number = type_number<T>();
        return number < resources_.size() ? static_cast<const Resource<T>*>(resources_[number].get()) : nullptr;
    }
    std::unique_ptr<AnyResource>& resource_place(std::uint32_t number);
    static std::vector<Hook>& hooks_of(Hooks& hooks, std::uint32_t number);
    void run_hooks(const Hooks& hooks, std::uint32_t number, Entity entity);
    void remove(std::uint32_t type, Entity entity);
    void leave_parent(Entity child);
    void end(Entity entity);
    void invariant_shape_may_change() const {
        qv_base::invariant(walks_ == 0, "nothing comes or goes while the world is walked over");
    }

    Tick tick_ = 1;
    std::vector<Life> lives_;
    std::vector<std::uint64_t> living_;  // a bit for each index
    std::vector<std::uint32_t> free_;
    std::size_t size_ = 0;
    std::uint32_t walks_ = 0;
    std::vector<std::unique_ptr<AnyPool>> pools_;          // by type number
    std::vector<std::unique_ptr<AnyResource>> resources_;  // by type number
    Hooks added_hooks_, removed_hooks_;
};

}  // namespace engine::ecs
