#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "qv_film/film.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"

namespace qv_film {

// Finds the solid thing that a point of a room lies in: one of the match, or one that only the film shows.
struct Solids {
    Solids(const Film& film, const qv_sim::config::Config& config);

    std::optional<PropKind> around(const qv_sim::arena::Arena& arena, Room room, Vec3 at) const;
    std::vector<std::pair<PropKind, qv_sim::geom::Solid>> own(Room room) const;  // of the film

  private:
    struct Placed {
        Room room = 0;
        PropKind kind{};
        qv_sim::geom::Solid solid;
    };
    std::vector<Placed> placed_;
};

// The arena as it is drawn: with the film's own things, which the match doesn't know.
std::shared_ptr<const qv_sim::arena::Arena> shown_arena(const std::shared_ptr<const qv_sim::arena::Arena>& arena,
                                                        const Film& film, const qv_sim::config::Config& config);

// Who stands in a solid thing, and for how long.
struct SolidWatch {
    struct Stay {
        std::size_t who = 0;  // as the caller counts
        PropKind kind{};
        Room room = 0;
        Tick from = 0;
    };

    // `thing`: what it stands in now. Returns a stay that has just ended.
    std::optional<Stay> see(std::size_t who, std::optional<PropKind> thing, Room room, Tick tick);
    std::vector<Stay> stays;  // that have not ended yet
};

}  // namespace qv_film
