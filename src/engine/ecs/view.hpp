#pragma once

#include <bit>
#include <functional>
#include <optional>
#include <tuple>
#include <utility>
#include <vector>

#include "engine/ecs/world.hpp"

namespace engine::ecs {

// Query terms besides plain components, which are passed as `const T&`.
template <class T>
struct Maybe {};  // const T*, nullptr where the entity has none
template <class T>
struct With {};
template <class T>
struct Without {};
template <class T>
struct Added {};  // since this reader looked last
template <class T>
struct Changed {};

namespace terms {

// One term of a query: which entities of a page match, and what the visitor is passed.
template <class T>
struct Term {
    Pool<T>* pool;
    Page<T>* page = nullptr;

    explicit Term(World& world) : pool(world.find_pool<T>()) {}
    std::uint64_t enter(std::size_t number, Tick) {
        std::uint64_t bits = pool != nullptr ? pool->bits(number) : 0;
        if (bits != 0) page = &pool->page(number);
        return bits;
    }
    bool passes(std::uint32_t, Tick) const { return true; }
    std::tuple<const T&> item(std::uint32_t slot, Tick) const { return {page->at(slot)}; }
};

template <class T>
struct Term<Write<T>> : Term<T> {
    using Term<T>::Term;
    std::tuple<Write<T>> item(std::uint32_t slot, Tick now) const {
        return {Write<T>(this->page->at(slot), this->page->ticks[slot], this->page->latest_change, now)};
    }
};

template <class T>
struct Term<With<T>> : Term<T> {
    using Term<T>::Term;
    std::tuple<> item(std::uint32_t, Tick) const { return {}; }
};

template <class T>
struct Term<Without<T>> : Term<With<T>> {
    using Term<With<T>>::Term;
    std::uint64_t enter(std::size_t number, Tick) {
        return this->pool != nullptr ? ~this->pool->bits(number) : ~std::uint64_t{0};
    }
};

template <class T>
struct Term<Maybe<T>> : Term<T> {
    std::uint64_t present = 0;

    using Term<T>::Term;
    std::uint64_t enter(std::size_t number, Tick since) {
        present = Term<T>::enter(number, since);
        return ~std::uint64_t{0};
    }
    std::tuple<const T*> item(std::uint32_t slot, Tick) const {
        return {(present >> slot & 1) != 0 ? &this->page->at(slot) : nullptr};
    }
};

template <class T>
struct Term<Changed<T>> : Term<With<T>> {
    using Term<With<T>>::Term;
    std::uint64_t enter(std::size_t number, Tick since) {
        std::uint64_t bits = Term<T>::enter(number, since);
        return bits != 0 && this->page->latest_change > since ? bits : 0;
    }
    bool passes(std::uint32_t slot, Tick since) const { return this->page->ticks[slot].changed > since; }
};

template <class T>
struct Term<Added<T>> : Term<Changed<T>> {
    using Term<Changed<T>>::Term;
    bool passes(std::uint32_t slot, Tick since) const { return this->page->ticks[slot].added > since; }
};

}  // namespace terms

using Command = std::move_only_function<void(World&)>;

// Something that looks at the world repeatedly, such as a system. It remembers when it last looked, and queues changes
// that `apply` makes in order.
struct Reader {
    Tick last_look = 0;
    std::vector<Command> commands;

    void apply(World& world);
};

// One look of a reader at the world. On the first look everything counts as added and changed.
//
// Values change at once; entities and components are added and removed when the reader's commands are applied. Commands
// for entities that no longer exist do nothing.
class View {
  public:
    View(World& world, Reader& reader)
        : world_(&world),
          reader_(&reader),
          since_(std::exchange(reader.last_look, world.tick())),
          now_(world.begin_look()) {}

    World& world() const { return *world_; }

    // ---- queries
    // Calls `visit` with what the terms ask for, preceded by the entity if it takes one. Entities come in the order of
    // their indices.
    template <class... Terms, class Visit>
    void each(Visit&& visit) const {
        walk<Terms...>([&](Entity entity, auto&&... items) {
            if constexpr (std::is_invocable_v<Visit&, Entity, decltype(items)...>)
                visit(entity, std::forward<decltype(items)>(items)...);
            else
                visit(std::forward<decltype(items)>(items)...);
            return true;
        });
    }
    // The first entity that matches all terms, or none.
    template <class... Terms>
    Entity first() const {
        Entity found;
        walk<Terms...>([&](Entity entity, auto&&...) {
            found = entity;
            return false;
        });
        return found;
    }
    template <class... Terms>
    std::size_t count() const {
        std::size_t all = 0;
        walk<Terms...>([&](Entity, auto&&...) { return ++all != 0; });
        return all;
    }

    template <class T>
    const T* get(Entity entity) const {
        return world_->get<T>(entity);
    }
    template <class T>
    std::optional<Write<T>> write(Entity entity) const {
        if (!world_->has<T>(entity)) return {};
        Page<T>& page = world_->find_pool<T>()->page(entity.index / AnyPool::page_size);
        std::uint32_t slot = entity.index % AnyPool::page_size;
        return Write<T>(page.at(slot), page.ticks[slot], page.latest_change, now_);
    }
    template <class T>
    bool changed(Entity entity) const {
        return world_->has<T>(entity) && world_->find_pool<T>()->ticks(entity.index).changed > since_;
    }

    template <class T>
    const T* get() const {
        return world_->get<T>();
    }
    template <class T>
    std::optional<Write<T>> write() const {
        Ticks* ticks = world_->resource_ticks<T>();
        if (ticks == nullptr) return {};
        return Write<T>(const_cast<T&>(*world_->get<T>()), *ticks, ticks->changed, now_);
    }
    template <class T>
    bool added() const {
        Ticks* ticks = world_->resource_ticks<T>();
        return ticks != nullptr && ticks->added > since_;
    }
    template <class T>
    bool changed() const {
        Ticks* ticks = world_->resource_ticks<T>();
        return ticks != nullptr && ticks->changed > since_;
    }

    // ---- queued changes
    template <class... T>
    Entity spawn(T... components) const {
        Entity entity = world_->reserve();
        later([entity, ... all = std::move(components)](World& world) mutable {
            world.begin(entity);
            (world.put(entity, std::move(all)), ...);
        });
        return entity;
    }
    template <class... T>
    Entity spawn_child(Entity parent, T... components) const {
        Entity entity = spawn(std::move(components)...);
        adopt(parent, entity);
        return entity;
    }
    void adopt(Entity parent, Entity child) const {
        later([parent, child](World& world) { world.adopt(parent, child); });
    }
    void despawn(Entity entity) const {
        later([entity](World& world) { world.despawn(entity); });
    }
    template <class... T>
    void put(Entity entity, T... components) const {
        later([entity, ... all = std::move(components)](World& world) mutable {
            (world.put(entity, std::move(all)), ...);
        });
    }
    template <class... T>
    void remove(Entity entity) const {
        later([entity](World& world) { (world.remove<T>(entity), ...); });
    }
    template <class T>
    void insert(T resource) const {
        later([value = std::move(resource)](World& world) mutable { world.insert(std::move(value)); });
    }
    template <class T>
    void remove() const {
        later([](World& world) { world.remove<T>(); });
    }
    void later(Command command) const { reader_->commands.push_back(std::move(command)); }

  private:
    // Continues until `visit` returns false.
    template <class... Terms, class Visit>
    void walk(Visit&& visit) const {
        World::Walk walk(*world_);
        std::tuple<terms::Term<Terms>...> all{terms::Term<Terms>(*world_)...};
        for (std::size_t page = 0; page < world_->living().size(); ++page) {
            std::uint64_t bits = world_->living()[page];
            std::apply([&](auto&... term) { ((bits &= bits != 0 ? term.enter(page, since_) : 0), ...); }, all);
            for (; bits != 0; bits &= bits - 1) {
                auto slot = static_cast<std::uint32_t>(std::countr_zero(bits));
                bool wanted = std::apply([&](auto&... term) { return (term.passes(slot, since_) && ...); }, all);
                if (!wanted) continue;
                Entity entity = world_->entity_at(static_cast<std::uint32_t>(page) * AnyPool::page_size + slot);
                auto items = std::apply(
                    [&](auto&... term) { return std::tuple_cat(std::tuple(entity), term.item(slot, now_)...); }, all);
                if (!std::apply(visit, std::move(items))) return;
            }
        }
    }

    World* world_;
    Reader* reader_;
    Tick since_, now_;
};

}  // namespace engine::ecs
