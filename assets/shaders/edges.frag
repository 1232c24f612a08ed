#version 460
#extension GL_GOOGLE_include_directive : require
// Finds visible edges between neighbouring pixels: red above a pixel, green to its left.
#include "brightness.glsl"
layout(set = 0, binding = 4) uniform sampler2D picture;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

ivec2 last;
float at(ivec2 place) { return seen(texelFetch(picture, clamp(place, ivec2(0), last), 0)); }

void main() {
    last = textureSize(picture, 0) - 1;
    ivec2 p = ivec2(gl_FragCoord.xy);
    float here = at(p), above = at(p - ivec2(0, 1)), left = at(p - ivec2(1, 0));
    vec2 step = abs(here - vec2(above, left));
    // A weak edge isn't visible next to a much stronger one.
    float strongest = max(max(step.x, step.y), max(abs(here - at(p + ivec2(1, 0))), abs(here - at(p + ivec2(0, 1)))));
    strongest = max(strongest, max(abs(above - at(p - ivec2(0, 2))), abs(left - at(p - ivec2(2, 0)))));
    pixel = vec4(step.x > 0.05 && step.x * 2 >= strongest, step.y > 0.05 && step.y * 2 >= strongest, 0, 1);
}
