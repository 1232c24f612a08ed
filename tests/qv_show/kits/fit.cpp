#include "qv_show/kits/fit.hpp"

#include <algorithm>
#include <cmath>

namespace qv_show::kits {

namespace {

using engine::Vec3;

// The distance from the form's surface; negative inside. The form stands in the middle of a cube from -0.5 to 0.5.
float distance(Form form, Vec3 p) {
    auto over = [](float a) { return std::abs(a) - 0.5f; };
    switch (form) {
        case Form::post: return std::max(std::hypot(p.x, p.z) - 0.5f, over(p.y));
        case Form::log: return std::max(std::hypot(p.y, p.z) - 0.5f, over(p.x));
        case Form::ball: return length(p) - 0.5f;
        default: return std::max({over(p.x), over(p.y), over(p.z)});
    }
}

// Below its middle a ball may stand on a foot that goes straight down.
float beyond(Form form, Vec3 p) { return distance(form == Form::ball && p.y < 0 ? Form::post : form, p); }

struct Crossing {
    float at;
    int way;  // 1: into the body
};

// Where a line along axis `a` crosses the body's surface.
std::vector<Crossing> crossings(const std::vector<std::array<Vec3, 3>>& triangles, int a, float u, float v) {
    auto axis = [](Vec3 p, int i) { return i % 3 == 0 ? p.x : i % 3 == 1 ? p.y : p.z; };
    std::vector<Crossing> out;
    for (const auto& t : triangles) {
        std::array<float, 3> x{}, y{};
        for (std::size_t i = 0; i < 3; ++i) x[i] = axis(t[i], a + 1) - u, y[i] = axis(t[i], a + 2) - v;
        std::array<float, 3> area{x[1] * y[2] - x[2] * y[1], x[2] * y[0] - x[0] * y[2], x[0] * y[1] - x[1] * y[0]};
        bool all_left = area[0] > 0 && area[1] > 0 && area[2] > 0,
             all_right = area[0] < 0 && area[1] < 0 && area[2] < 0;
        if (!all_left && !all_right) continue;
        float sum = area[0] + area[1] + area[2];
        float at = (area[0] * axis(t[0], a) + area[1] * axis(t[1], a) + area[2] * axis(t[2], a)) / sum;
        out.push_back({at, all_left ? -1 : 1});
    }
    std::ranges::sort(out, {}, &Crossing::at);
    return out;
}

}  // namespace

Fit fit_of(const Part& body, Form form, int grid) {
    Vec3 middle{0, form == Form::ball ? 0.0f : 0.5f, 0};
    Fit fit;
    std::vector<std::array<Vec3, 3>> triangles;
    for (const Primitive& primitive : body.primitives) {
        const auto& mesh = primitive.mesh;
        for (Vec3 p : mesh.positions) fit.outside = std::max(fit.outside, beyond(form, p - middle));
        for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3)
            triangles.push_back({mesh.positions[mesh.indices[i]] - middle, mesh.positions[mesh.indices[i + 1]] - middle,
                                 mesh.positions[mesh.indices[i + 2]] - middle});
    }
    // A little off the middle, so that no line runs along an edge.
    auto place = [&](int i, float off) {
        return (static_cast<float>(i) + 0.5f + off) / static_cast<float>(grid) - 0.5f;
    };
    int filled = 0, whole = 0;
    for (int a = 0; a < 3; ++a) {
        int covered = 0, outline = 0;
        for (int i = 0; i < grid; ++i)
            for (int j = 0; j < grid; ++j) {
                float u = place(i, 0.0137f), v = place(j, -0.0071f);
                auto at = [&](float w) { return a == 0 ? Vec3{w, u, v} : a == 1 ? Vec3{v, w, u} : Vec3{u, v, w}; };
                if (distance(form, at(0)) > 0) continue;
                ++outline;
                auto skin = crossings(triangles, a, u, v);
                covered += skin.empty() ? 0 : 1;
                if (a != 1) continue;
                for (int k = 0; k < grid; ++k) {
                    float w = place(k, 0);
                    if (distance(form, at(w)) > 0) continue;
                    ++whole;
                    int depth = 0;
                    for (Crossing c : skin) depth += c.at < w ? c.way : 0;
                    filled += depth > 0 ? 1 : 0;
                }
            }
        fit.silhouette[static_cast<std::size_t>(a)] = static_cast<float>(covered) / static_cast<float>(outline);
    }
    fit.volume = static_cast<float>(filled) / static_cast<float>(whole);
    return fit;
}

}  // namespace qv_show::kits
