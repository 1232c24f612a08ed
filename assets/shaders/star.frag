#version 460
#extension GL_GOOGLE_include_directive : require
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    s.colour.rgb *= max(exp2(-0.72 * dot(in_uv.xy, in_uv.xy)) - 0.044, 0);
    pixel = lit(s);
}
