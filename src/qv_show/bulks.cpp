#include "qv_show/bulks.hpp"

namespace qv_show {

namespace {

using engine::Affine;
using engine::Quat;
using engine::render::Bulk;

// Boxes that fit inside the Cube with its rounded edges and corners: one that reaches equally far on all axes, and
// three that nearly reach the floors of two faces each. As shares of the edge radius.
constexpr float evenly = 0.57f, far = 0.95f, aside = 0.22f;

Bulk between(std::size_t axis, float from, float to, float half, Quat turned) {
    Bulk bulk{.half = {half, half, half}};
    Vec3 middle;
    middle[axis] = (from + to) / 2;
    bulk.half[axis] = (to - from) / 2;
    bulk.place = engine::Transform{rotate(turned, middle), turned}.affine();
    return bulk;
}

}  // namespace

decltype(engine::render::Camera::bulks) bulks_of(const TapeFrame& frame) {
    const auto& shape = frame.shape;
    const float half = shape.flat_half + evenly * shape.edge_radius;
    decltype(engine::render::Camera::bulks) bulks;
    if (!frame.turning) {
        bulks[3] = Bulk{.half = {half, half, half}};
        for (std::size_t axis = 0; axis < 3; ++axis) {
            Bulk& bulk = bulks[axis].emplace();
            for (std::size_t a = 0; a < 3; ++a)
                bulk.half[a] = shape.flat_half + (a == axis ? far : aside) * shape.edge_radius;
        }
        return bulks;
    }
    const std::size_t axis = frame.turning->move.axis;
    const int layer = frame.turning->move.layer;
    const float from = layer == 0 ? -half : cut(shape, layer),
                to = layer + 1 == shape.size ? half : cut(shape, layer + 1);
    bulks[0] = between(axis, from, to, half, rotation(*frame.turning));
    if (layer > 0) bulks[1] = between(axis, -half, from, half, {});
    if (layer + 1 < shape.size) bulks[2] = between(axis, to, half, half, {});
    return bulks;
}

}  // namespace qv_show
