#version 460
#extension GL_GOOGLE_include_directive : require
// Points of light far behind everything. Their size is a share of the picture, but at least some pixels.
#include "vertex.glsl"

void main() {
    const float far = 1e5, least = 1.9, share = 0.0012;  // the last two: a star's radius in pixels, and in pictures
    float radius = max(least, share / view.fog_start.w);
    Corner c = read_corner();
    c.position = view.eye.xyz + normalize(c.position - view.eye.xyz) * far;
    c.uv.xy *= 1 + 1.4 / radius;  // in radii; covers the pixels around it as well, so that smoothing skips them
    write_corner(c);
    gl_Position.xy += c.uv.xy * (2 * radius) * view.fog_start.zw * gl_Position.w;
    gl_Position.z = exp2(-30) * gl_Position.w;  // the same for all, or they would hide each other
}
