#version 460
#extension GL_GOOGLE_include_directive : require
// The glow around a rod: brightest in front of its middle, gone at its edge.
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    // Only the direction across the rod counts, even when the camera looks along it.
    vec3 rod = normalize(vec3(in_row_x.z, in_row_y.z, in_row_z.z)), eye = view.eye.xyz - in_position;
    float facing = abs(dot(s.normal, normalize(eye - rod * dot(eye, rod))));
    s.colour.rgb *= facing * facing * facing;
    pixel = lit(s);
}
