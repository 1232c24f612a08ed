#version 460
#extension GL_GOOGLE_include_directive : require
// Caps that glow from within: more where the flesh is thin, in a slow breath that differs from mushroom to mushroom.
//   custom[0]  x: seconds, y: light of the room, z: share of the glow that breathes
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    vec3 origin = vec3(in_row_x.w, in_row_y.w, in_row_z.w);
    float breath = 1 + custom[0].z * sin(custom[0].x * 0.9 + dot(origin, vec3(1.7, 2.3, 1.1)));
    float thin = 1 - abs(dot(s.normal, normalize(view.eye.xyz - in_position)));
    // The glow takes the hue of the vertex colours and never turns white.
    s.emission *= s.colour.rgb / max(max(s.colour.r, max(s.colour.g, s.colour.b)), 0.05);
    s.emission *= (0.55 + 0.9 * thin * thin) * breath;
    pixel = lit(s);
}
