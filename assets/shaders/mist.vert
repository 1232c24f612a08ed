#version 460
#extension GL_GOOGLE_include_directive : require
// Puffs of mist that always face the eye and drift a little. All corners of one are at its middle.
//   uv         the offset of a corner; metres from the middle to the thing next to it
//   tangent    the direction away from that thing
//   custom[0]  up in the thing's own frame; w: how high the floor lies in it
//   custom[1]  the floor's first axis; w: seconds
//   custom[3…] the feet of fighters who stand in it, in the world; w: 1, or 0 for an unused entry
#include "vertex.glsl"
layout(set = 1, binding = 11, std140) uniform Custom { vec4 custom[8]; };

// Fades out puffs that would cut through a body with a hard edge.
float beside_bodies(vec3 middle, vec3 to_eye, vec3 up, float radius) {
    float left = 1;
    for (int i = 3; i < 8; ++i) {
        vec3 way = custom[i].xyz - middle;
        way -= up * dot(way, up);
        float before = dot(way, to_eye), aside = length(way - to_eye * before);
        left *= 1 - custom[i].w * (1 - smoothstep(0.25, 0.6, abs(before))) * (1 - smoothstep(0.8, 1.1, aside / radius));
    }
    return left;
}

void main() {
    Corner c = read_corner();
    vec3 x = vec3(c.row_x.x, c.row_y.x, c.row_z.x), y = vec3(c.row_x.y, c.row_y.y, c.row_z.y);
    vec3 z = vec3(c.row_x.z, c.row_y.z, c.row_z.z);
    vec3 up = x * custom[0].x + y * custom[0].y + z * custom[0].z, u = x * custom[1].x + y * custom[1].y + z * custom[1].z;
    vec3 middle = c.position;
    float time = 0.3 * custom[1].w + dot(in_position, vec3(3.1, 2.3, 4.7));
    c.position += u * (0.15 * sin(time)) + cross(up, u) * (0.15 * cos(0.7 * time));
    vec3 to_eye = normalize(view.eye.xyz - c.position), side = cross(up, to_eye);
    side = normalize(dot(side, side) > 0.001 ? side : u);
    c.colour.a *= beside_bodies(c.position, to_eye, up, abs(c.uv.x));
    // Denser swirls drift through it.
    vec3 at = c.position * 2.1 + custom[1].w * 0.2;
    c.colour.rgb *= 0.88 + 0.2 * sin(at.x + 1.7 * sin(at.y + 0.7 * at.z)) * sin(at.z + 1.3 * sin(at.x));
    c.position += side * c.uv.x + cross(to_eye, side) * c.uv.y;
    c.uv = vec4(sign(c.uv.xy), c.uv.z + dot(c.position - middle, c.tangent.xyz), 0);
    write_corner(c);
}
