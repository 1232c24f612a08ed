#include "qv_show/rooms/things/crystal.hpp"

#include <algorithm>
#include <array>

#include "qv_show/rooms/convex.hpp"

namespace qv_show::rooms {

using engine::Vec3;
using engine::Vec4;

namespace {

constexpr float dark = 0.55f;  // share of its height

CrystalPiece on_one_side(const CrystalPiece& piece, Vec3 way, float from) {
    return clip_convex(piece, [&](const Vec4& corner) { return dot(engine::xyz(corner), way) - from; });
}

float doubled_area(const CrystalPiece& facet) {
    Vec3 sum;
    for (std::size_t i = 1; i + 1 < facet.size(); ++i)
        sum += cross(engine::xyz(facet[i] - facet[0]), engine::xyz(facet[i + 1] - facet[0]));
    return length(sum);
}

}  // namespace

float clearness(float height) { return std::clamp((height - dark) / (1 - dark), 0.0f, 1.0f); }

std::vector<std::pair<CrystalPiece, float>> split_facet(CrystalPiece facet, float shade) {
    constexpr float large = 0.04f;
    constexpr std::array<std::pair<Vec3, float>, 4> planes{{{{0.5f, 0.6f, 0.45f}, 0.3f},
                                                            {{-0.7f, 0.5f, 0.35f}, 0.2f},
                                                            {{0.3f, 0.7f, -0.8f}, 0.5f},
                                                            {{0.1f, 0.6f, 0.8f}, 0.25f}}};
    const bool is_large = doubled_area(facet) > large;
    if (!is_large) return {{std::move(facet), shade}};
    std::vector<std::pair<CrystalPiece, float>> pieces;
    for (const float side : {1.0f, -1.0f})  // colours are interpolated, so it needs corners at this height
        if (CrystalPiece part = clip_convex(facet, [&](const Vec4& corner) { return side * (corner.w - dark); });
            part.size() > 2)
            pieces.emplace_back(std::move(part), shade);
    for (const auto& [way, far] : planes) {
        std::vector<std::pair<CrystalPiece, float>> halves;
        for (const auto& [piece, tone] : pieces)
            for (const float side : {1.0f, -1.0f})
                if (CrystalPiece half = on_one_side(piece, way * side, far * side); half.size() > 2)
                    halves.emplace_back(std::move(half), (1 + 0.22f * side) * tone);
        pieces = std::move(halves);
    }
    return pieces;
}

}  // namespace qv_show::rooms
