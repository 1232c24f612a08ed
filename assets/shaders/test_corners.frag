#version 460
layout(set = 1, binding = 12) uniform sampler2D picture;
layout(location = 0) in vec4 shade;
layout(location = 0) out vec4 pixel;
void main() { pixel = shade * texture(picture, gl_FragCoord.xy / 64.0); }
