#version 460
#extension GL_GOOGLE_include_directive : require
#include "sky.glsl"

layout(location = 0) in vec3 in_way;
layout(location = 0) out vec4 pixel;

void main() { pixel = vec4(texture(picture, in_way * vec3(1, 1, -1)).rgb * sky.light.rgb, 1); }
