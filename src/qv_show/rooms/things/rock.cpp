#include "qv_show/rooms/things/rock.hpp"

#include <algorithm>
#include <cmath>

#include "qv_base/hash.hpp"
#include "qv_show/rooms/convex.hpp"
#include "qv_show/share.hpp"

namespace qv_show::rooms {

using engine::Vec3;

namespace {

using Face = std::vector<Vec3>;

struct Cut {  // all of the rock lies behind it
    Vec3 normal;
    float distance = 0;
};

class Mason {
  public:
    explicit Mason(std::uint64_t seed) : seed_(seed) {}

    float chance() { return random_share(seed_ += qv_base::splitmix_step); }

    void cut(Vec3 way, float stray, float distance) {
        for (std::size_t i = 0; i < 3; ++i) way[i] += stray * (chance() - 0.5f);
        cuts_.push_back({engine::normalized(way), distance});
    }

    std::vector<Face> faces() const {
        std::vector<Face> all;
        for (const Cut& cut : cuts_) {
            Face face = wide(cut);
            for (const Cut& other : cuts_)
                if (&other != &cut)
                    face = clip_convex(face, [&](Vec3 at) { return other.distance - dot(other.normal, at); });
            if (face.size() > 2) all.push_back(std::move(face));
        }
        return all;
    }

  private:
    static Face wide(const Cut& cut) {
        constexpr float far = 3;
        const Vec3 hint = std::abs(cut.normal.y) < 0.9f ? Vec3{0, 1, 0} : Vec3{1, 0, 0};
        const Vec3 side = engine::normalized(cross(cut.normal, hint)), other = cross(cut.normal, side);
        const Vec3 middle = cut.normal * cut.distance;
        return {middle + (side + other) * far, middle + (side - other) * far, middle - (side + other) * far,
                middle - (side - other) * far};
    }

    std::uint64_t seed_;
    std::vector<Cut> cuts_;
};

}  // namespace

std::vector<Face> hewn_box(std::uint64_t seed, bool coarse) {
    Mason mason(seed);
    for (const float side : {-1.0f, 1.0f})
        for (const Vec3 way : {Vec3{side, 0, 0}, {0, side, 0}, {0, 0, side}}) mason.cut(way, 0.12f, 0.97f);
    if (coarse) return mason.faces();
    // A second cut splits each upright side.
    constexpr float aslant = 0.14f;
    for (const Vec3 way : {Vec3{1, aslant, aslant}, {-1, aslant, -aslant}, {aslant, -aslant, 1}, {-aslant, aslant, -1}})
        mason.cut(way, 0.16f, 0.95f + 0.04f * mason.chance());
    for (const float x : {-1.0f, 1.0f})
        for (const float z : {-1.0f, 1.0f})
            for (const float y : {0.0f, 1.0f}) {  // its upright edges, and its upper corners
                const Vec3 way{x, y, z};
                mason.cut(way, 0.7f, (0.78f + 0.14f * mason.chance()) * length(way));
            }
    return mason.faces();
}

std::vector<Face> hewn_ball(std::uint64_t seed, int cuts) {
    constexpr float golden = 0.618034f;  // spreads them evenly
    Mason mason(seed);
    mason.cut({0, -1, 0}, 0, 0.97f);
    for (int i = 0; i + 1 < cuts; ++i) {
        // The lowest cuts are almost upright, or it would balance on a tip.
        const float up = std::max(1 - (2 * static_cast<float>(i) + 1) / static_cast<float>(cuts), -0.15f);
        const float out = std::sqrt(1 - up * up), angle = 2 * engine::pi * golden * static_cast<float>(i);
        mason.cut({out * std::cos(angle), up, out * std::sin(angle)}, 0.4f, 0.86f + 0.1f * mason.chance());
    }
    return mason.faces();
}

}  // namespace qv_show::rooms
