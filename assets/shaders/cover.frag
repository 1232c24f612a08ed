#version 460
#extension GL_GOOGLE_include_directive : require
// Only the depth, for surfaces with holes.
#include "surface.glsl"

void main() { read_surface(); }
