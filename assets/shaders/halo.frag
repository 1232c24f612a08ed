#version 460
#extension GL_GOOGLE_include_directive : require
// Light round a rod: thickest before its middle, gone at its edge.
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    float facing = abs(dot(s.normal, normalize(view.eye.xyz - in_position)));
    s.colour.rgb *= facing * facing * facing;
    pixel = lit(s);
}
