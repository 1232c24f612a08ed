#version 460
#extension GL_GOOGLE_include_directive : require
// Light that is gone right before the eye.
//   custom[0]  x, y: metres between which it goes
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    s.colour.rgb *= smoothstep(custom[0].x, custom[0].y, 1 / gl_FragCoord.w);
    pixel = lit(s);
}
