#version 460
#extension GL_GOOGLE_include_directive : require
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    // So broad that the pixels across from its middle one shine, too: without them it would be a cross.
    float inside = max(1 - dot(in_uv.xy, in_uv.xy), 0);
    s.colour.rgb *= inside * inside;
    pixel = lit(s);
}
