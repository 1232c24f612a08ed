#version 460
#extension GL_GOOGLE_include_directive : require
// Walls bear the mark of their room: what lies on its floor has crept up them, and its light runs down from their top.
//   colour     alpha: how high over the floor, as a share of the wall
//   custom[0]  rgb: what lies on the floor, w: metres of the wall
//   custom[1]  rgb: the light
#include "surface.glsl"
#include "clouds.glsl"

void main() {
    Surface s = read_surface();
    float share = in_colour.a, height = share * custom[0].w;
    vec3 from = in_position - vec3(in_row_x.w, in_row_y.w, in_row_z.w);
    vec3 at = vec3(dot(from, vec3(in_row_x.x, in_row_y.x, in_row_z.x)), dot(from, vec3(in_row_x.y, in_row_y.y, in_row_z.y)),
                   dot(from, vec3(in_row_x.z, in_row_y.z, in_row_z.z)));
    float heap = cloud(at * 0.9), grain = cloud(at * 6);
    float covered = 1 - smoothstep(0.0, 0.3, height - 0.5 * heap * heap - 0.12 * grain);
    s.colour.rgb = mix(s.colour.rgb, custom[0].rgb * (0.7 + 0.6 * grain), 0.92 * covered);
    s.roughness = mix(s.roughness, 0.95, covered);
    s.metallic *= 1 - covered;
    s.colour.rgb *= mix(vec3(1), custom[1].rgb, smoothstep(0.3, 0.95, share));
    pixel = lit(s);
}
