#version 460
#extension GL_GOOGLE_include_directive : require
// Ground whose picture doesn't visibly repeat: each place samples it with another offset.
//   custom[0]  x: slabs along a side of the picture, 0 for ground without joints; y: whether it ends stone by stone
#define LOOKS_UP
#define SUN_BREADTH 0.2  // the sky of a match shows no sun that a polished floor could mirror
#include "surface.glsl"

float chance(vec2 cell) {
    vec3 p = fract(vec3(cell.xyx) * 0.1031);
    p += dot(p, p.yzx + 33.33);
    return fract((p.x + p.y) * p.z);
}

float hills(vec2 at) {
    vec2 cell = floor(at), t = smoothstep(0, 1, at - cell);
    return mix(mix(chance(cell), chance(cell + vec2(1, 0)), t.x), mix(chance(cell + vec2(0, 1)), chance(cell + 1), t.x),
               t.y);
}

vec2 elsewhere(float number) { return vec2(chance(vec2(number, 3)), chance(vec2(7, number))); }

vec4 look_up(sampler2D picture) {
    vec2 at = picture_uv(), right = dFdx(at), down = dFdy(at);
    float slabs = custom[0].x;
    if (slabs > 0) {
        vec2 from = floor(slabs * elsewhere(chance(floor(at * slabs)) * 64)) / slabs;
        return textureGrad(picture, at + from, right, down);
    }
    // Patches blend into each other.
    float way = hills(at * 1.1) * 6, number = floor(way);
    return mix(textureGrad(picture, at + elsewhere(number), right, down),
               textureGrad(picture, at + elsewhere(number + 1), right, down), smoothstep(0.3, 0.7, way - number));
}

void main() {
    Surface s = read_surface();
    if (alpha_mode == 2 && custom[0].y > 0) {
        float grains = 0.6 * hills(in_uv.xy * 30) + 0.4 * hills(in_uv.xy * 90);
        s.colour.a = smoothstep(0, 0.15, 1.15 * s.colour.a - grains);
    }
    pixel = lit(s);
}
