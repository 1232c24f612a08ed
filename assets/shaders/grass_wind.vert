#version 460
#extension GL_GOOGLE_include_directive : require
// Blades that bend in the wind of their room. A blade's foot stays; its tip moves aside with the square of its height,
// and sinks so that the blade keeps its length.
//   custom[0]  up in the thing's own frame; w: how high the floor lies in it
//   custom[1]  the floor's first axis; w: seconds
//   custom[2]  its second axis; w: metres that the tip of a blade of one metre sways at most
#include "vertex.glsl"
layout(set = 1, binding = 11, std140) uniform Custom { vec4 custom[8]; };

void main() {
    Corner c = read_corner();
    vec3 x = vec3(c.row_x.x, c.row_y.x, c.row_z.x), y = vec3(c.row_x.y, c.row_y.y, c.row_z.y);
    vec3 z = vec3(c.row_x.z, c.row_y.z, c.row_z.z);
    vec3 up = normalize(x * custom[0].x + y * custom[0].y + z * custom[0].z);
    vec3 u = normalize(x * custom[1].x + y * custom[1].y + z * custom[1].z);
    vec3 v = normalize(x * custom[2].x + y * custom[2].y + z * custom[2].z);

    float time = custom[1].w, height = max(dot(in_position, custom[0].xyz) - custom[0].w, 0);
    vec2 at = vec2(dot(c.position, u), dot(c.position, v));
    // Gusts run over the floor; each blade trembles a little in its own time.
    float gust = 0.6 + 0.4 * sin(dot(at, vec2(0.35, 0.21)) - time * 1.3);
    vec2 sway = gust * vec2(sin(at.x * 0.9 + time * 1.9), cos(at.y * 1.1 + time * 1.6)) * vec2(0.7, 0.45);
    sway += 0.1 * vec2(sin(time * 7.1 + at.y * 9), cos(time * 6.3 + at.x * 8));
    vec2 aside = sway * (custom[2].w * height * height);
    float sunk = 0.5 * dot(aside, aside) / max(height, 0.05);
    c.position += u * aside.x + v * aside.y - up * sunk;
    write_corner(c);
}
