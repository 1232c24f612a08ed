#version 460
#extension GL_GOOGLE_include_directive : require
// Light that fades right before the eye.
//   custom[0]  x, y: metres between which it does, z: the share that is left
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    s.colour.rgb *= mix(custom[0].z, 1, smoothstep(custom[0].x, custom[0].y, 1 / gl_FragCoord.w));
    pixel = lit(s);
}
