#version 460
#extension GL_GOOGLE_include_directive : require
// Behind everything else: depth 0 is infinitely far.
#include "sky.glsl"

layout(location = 0) out vec3 out_way;

void main() {
    vec2 corner = vec2(gl_VertexIndex & 1, gl_VertexIndex >> 1) * 4 - 1;
    gl_Position = vec4(corner, 0, 1);
    out_way = sky.ahead.xyz + sky.right.xyz * corner.x + sky.down.xyz * corner.y;
}
