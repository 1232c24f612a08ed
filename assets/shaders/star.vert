#version 460
#extension GL_GOOGLE_include_directive : require
// Points of light at the end of the world: they have a size in pixels, whatever the picture's.
#include "vertex.glsl"

void main() {
    const float far = 1e5, least = 0.65, share = 0.0006;  // the latter two: of a point's radius, in pixels and pictures
    Corner c = read_corner();
    c.position = view.eye.xyz + normalize(c.position - view.eye.xyz) * far;
    write_corner(c);
    float radius = max(least, share / view.fog_start.w);
    gl_Position.xy += c.uv.xy * (2 * 2.5 * radius) * view.fog_start.zw * gl_Position.w;
}
