#version 460
// One triangle that covers the whole target.
layout(location = 0) out vec2 out_uv;

void main() {
    vec2 corner = vec2(gl_VertexIndex & 1, gl_VertexIndex >> 1) * 2;
    out_uv = corner;
    gl_Position = vec4(corner * 2 - 1, 0, 1);
}
