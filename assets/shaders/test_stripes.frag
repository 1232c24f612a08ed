#version 460
#extension GL_GOOGLE_include_directive : require
// A stage of a game's own, for the tests: stripes across the thing's own x in the colour `custom[1]`.
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    float own_x = dot(vec3(in_row_x.x, in_row_y.x, in_row_z.x), in_position - vec3(in_row_x.w, in_row_y.w, in_row_z.w));
    if (fract(own_x * 4) < 0.5) s.colour.rgb = custom[1].rgb * texture(custom_picture, in_uv.xy).rgb;
    pixel = lit(s);
}
