#version 460
#extension GL_GOOGLE_include_directive : require
// A fighter seen through walls: one colour all over, brightest along his outline.
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    float across = 1 - abs(dot(s.normal, normalize(view.eye.xyz - in_position)));
    s.colour = material.base_colour * vec4(vec3(0.45 + 1.1 * across * across), 0.7 + 0.9 * across * across);
    pixel = lit(s);
}
