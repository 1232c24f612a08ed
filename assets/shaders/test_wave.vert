#version 460
#extension GL_GOOGLE_include_directive : require
// A stage of a game's own, for the tests: bends a surface by `custom[0]`.
#include "vertex.glsl"
layout(set = 1, binding = 11, std140) uniform Custom { vec4 custom[8]; };

void main() {
    Corner c = read_corner();
    c.position.y += custom[0].x * sin(c.position.x * custom[0].y);
    write_corner(c);
}
