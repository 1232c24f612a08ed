#version 460
#extension GL_GOOGLE_include_directive : require
// Light or darkness that fades close to the camera.
//   custom[0]  x, y: metres between which it fades, z: the share that is left
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    float left = mix(custom[0].z, 1, smoothstep(custom[0].x, custom[0].y, 1 / gl_FragCoord.w));
    if (alpha_mode == 2)
        s.colour.a *= left;
    else
        s.colour.rgb *= left;
    pixel = lit(s);
}
