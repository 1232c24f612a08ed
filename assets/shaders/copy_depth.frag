#version 460
// Fills a depth picture with another.
layout(set = 0, binding = 4) uniform sampler2D depth;
layout(location = 0) in vec2 in_uv;

void main() { gl_FragDepth = texture(depth, in_uv).r; }
