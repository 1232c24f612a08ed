#version 460
#extension GL_GOOGLE_include_directive : require
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    // Broad enough to light the diagonal neighbours of its middle pixel, too: without them it would be a cross.
    float inside = max(1 - dot(in_uv.xy, in_uv.xy), 0);
    s.colour.rgb *= inside * inside;
    pixel = lit(s);
}
