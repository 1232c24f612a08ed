#version 460
#extension GL_GOOGLE_include_directive : require
// Mist on the floor. It thins out upwards and towards the floor, things and the camera, so that it has no hard edges.
//   uv         shares of the way from the middle of a puff to its rim; metres to the thing next to it
//   custom[0]  up in the thing's own frame; w: how high the floor lies in it
//   custom[2]  x: its height in metres
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    vec3 up = vec3(dot(in_row_x.xyz, custom[0].xyz), dot(in_row_y.xyz, custom[0].xyz), dot(in_row_z.xyz, custom[0].xyz));
    float height = dot(in_position - vec3(in_row_x.w, in_row_y.w, in_row_z.w), up) - custom[0].w;
    float out2 = dot(in_uv.xy, in_uv.xy), metres = 1 / gl_FragCoord.w;
    s.colour.a *= max(exp2(-3 * out2) - 0.125, 0) * smoothstep(0, 0.12, height) *
                  smoothstep(0, 0.4, in_uv.z) *
                  (1 - smoothstep(0.55, 1, height / custom[2].x)) * smoothstep(0.3, 1.5, metres);
    pixel = lit(s);
}
