// The vertex stage of the standard material. The game's own stages change the corner between `read_corner` and
// `write_corner`.
#include "view.glsl"

layout(constant_id = 0) const int skinned = 0;
// What the fragment stage doesn't read isn't computed.
layout(constant_id = 1) const int pictures = 0;
layout(constant_id = 3) const int is_lit = 1;
layout(constant_id = 11) const int depth_alone = 0;
layout(constant_id = 12) const int own_fragment = 0;
layout(constant_id = 15) const int joined_lamps = 0;
layout(constant_id = 16) const int through_walls = 0;
layout(constant_id = 2) const int alpha_mode = 0;
layout(constant_id = 17) const int even = 0;

layout(set = 0, binding = 3, std140) uniform Joints { vec4 rows[4096]; } joints;

layout(location = 0) in vec3 in_position;
layout(location = 1) in vec3 in_normal;
layout(location = 2) in vec4 in_colour;
layout(location = 3) in vec2 in_uv0;
layout(location = 4) in vec2 in_uv1;
layout(location = 5) in vec4 in_tangent;
layout(location = 6) in uvec4 in_joints;
layout(location = 7) in vec4 in_weights;
// One instance: the rows of its place, its colour, then x: whether shadows fall on it, y: its first joint.
layout(location = 8) in vec4 in_row_x;
layout(location = 9) in vec4 in_row_y;
layout(location = 10) in vec4 in_row_z;
layout(location = 11) in vec4 in_tint;
layout(location = 12) in vec2 in_instance;

layout(location = 0) out vec3 out_position;
layout(location = 1) out vec3 out_normal;
layout(location = 2) out vec4 out_colour;
layout(location = 3) out vec4 out_uv;
layout(location = 4) out vec4 out_tangent;
layout(location = 5) out flat vec4 out_tint;
layout(location = 6) out flat vec4 out_row_x;
layout(location = 7) out flat vec4 out_row_y;
layout(location = 8) out flat vec4 out_row_z;
layout(location = 9) out flat float out_shadowed;
layout(location = 10) out flat vec4 out_lamps;
layout(location = 11) out flat vec4 out_lamplight;

invariant gl_Position;

struct Corner {
    vec3 position, normal;  // in the world
    vec4 colour, tangent, uv;
    vec4 row_x, row_y, row_z;
};

Corner read_corner() {
    Corner c;
    c.row_x = in_row_x;
    c.row_y = in_row_y;
    c.row_z = in_row_z;
    if (skinned != 0) {
        c.row_x = c.row_y = c.row_z = vec4(0);
        uint first = uint(in_instance.y);
        for (int i = 0; i < 4; ++i) {
            uint row = (first + in_joints[i]) * 3;
            c.row_x += joints.rows[row] * in_weights[i];
            c.row_y += joints.rows[row + 1] * in_weights[i];
            c.row_z += joints.rows[row + 2] * in_weights[i];
        }
    }
    vec4 p = vec4(in_position, 1);
    c.position = vec3(dot(c.row_x, p), dot(c.row_y, p), dot(c.row_z, p));
    // Normals are transformed by the cofactor matrix, which is right for non-uniform scales, too.
    vec3 x = c.row_x.xyz, y = c.row_y.xyz, z = c.row_z.xyz;
    c.normal = vec3(dot(cross(y, z), in_normal), dot(cross(z, x), in_normal), dot(cross(x, y), in_normal));
    if (dot(cross(x, y), z) < 0) c.normal = -c.normal;
    c.tangent = vec4(dot(x, in_tangent.xyz), dot(y, in_tangent.xyz), dot(z, in_tangent.xyz), in_tangent.w);
    c.colour = in_colour;
    c.uv = vec4(in_uv0, in_uv1);
    return c;
}

void write_corner(Corner c) {
    gl_Position = view.clip_from_world * vec4(c.position, 1);
    // As deep as if it were 0.39 m from the eye: nearer than any wall, but behind what the player holds.
    if (through_walls != 0) gl_Position.z *= max(distance(c.position, view.eye.xyz) / 0.39, 1);
    if (depth_alone != 0) return;
    out_colour = c.colour;
    if (even != 0) {
        out_colour *= material.base_colour;
        if (alpha_mode < 2) out_colour.a = 1;
        out_colour *= in_tint;
        out_colour.rgb += material.emission.rgb * in_tint.rgb;
        return;
    }
    out_tint = in_tint;
    if (pictures != 0 || own_fragment != 0) out_uv = c.uv;
    if (is_lit != 0 || own_fragment != 0) out_position = c.position;
    if (is_lit == 0 && own_fragment == 0) return;
    out_normal = normalize(c.normal);
    out_shadowed = in_instance.x;
    if (joined_lamps != 0) {
        uint row = uint(in_instance.y) * 3 - 3;
        out_lamps = joints.rows[row];
        out_lamplight = joints.rows[row + 1];
    }
    if ((pictures & 8) != 0 || own_fragment != 0) out_tangent = c.tangent;
    if (own_fragment == 0) return;
    out_row_x = c.row_x;
    out_row_y = c.row_y;
    out_row_z = c.row_z;
}
