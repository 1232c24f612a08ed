#version 460
#extension GL_GOOGLE_include_directive : require
// Depth alone of what has holes.
#include "surface.glsl"

void main() { read_surface(); }
