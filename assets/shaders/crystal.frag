#version 460
#extension GL_GOOGLE_include_directive : require
// Amber crystals: every facet has a shade of its own, and light runs along the edges between facets. The mesh tells how
// far the three nearest edges are (colour.rgb), how sharp each is (colour.a, uv.zw), how high on the crystal a place lies
// (uv.x) and the facet's number (uv.y).
//   custom[0]  x: pixels that an edge is wider than one, yzw: the colour of the light in the edges
//   custom[1]  xyz: the tint of the whole crystal
#include "surface.glsl"

float edge(float distance_, float sharpness) {
    float pixels = distance_ / max(fwidth(distance_), 1e-6);
    return sharpness * (1 - smoothstep(custom[0].x + 0.5, custom[0].x + 1.8, pixels));
}

void main() {
    Surface s = read_surface();
    float line = max(edge(in_colour.r, in_colour.a), max(edge(in_colour.g, in_uv.z), edge(in_colour.b, in_uv.w)));
    float height = clamp(in_uv.x, 0, 1), shade = in_uv.y;

    // Deep honey at the foot, clear gold at the tips; light gathers where one looks through the most of it.
    vec3 amber = mix(vec3(0.30, 0.07, 0.008), vec3(1.0, 0.66, 0.18), height * height * (3 - 2 * height));
    float across = 1 - abs(dot(s.normal, normalize(view.eye.xyz - in_position)));
    amber *= custom[1].xyz * (0.62 + 0.55 * shade);
    s.colour = vec4(amber, 1);
    s.roughness = mix(0.06, 0.22, shade);
    vec3 glow = material.emission.rgb;
    s.emission = glow * amber * (0.05 + 0.22 * height + 0.30 * across * across * across) + glow * custom[0].yzw * (line * 0.55);
    pixel = lit(s);
}
